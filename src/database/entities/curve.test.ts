/*
 * Runs the same checks over one sample of each curve type, and two of the spline, in a drawing
 * built from the features found on disk. Each check makes fresh temporary entities from the
 * sample's plain attributes, so a transformed curve can be compared with an untouched one. Two
 * further tests cover lasso selection of a line and the links between a curve and the annotations
 * attached to it.
 */
import { describe, expect, test } from 'vitest'
import { createRegistries, type Feature } from '#common/feature.ts'
import words from '#common/words/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { DbCurve } from './base/curve.ts'

/**
 * Vite resolves these patterns while it transforms the module, so they must be literals. `eager`
 * loads the modules at once, which makes the features ready before `describe.each` collects its
 * tests.
 */
const found = import.meta.glob<{ default: Feature }>(
  ['./base/feature.ts', './{line,ray,xline,arc,circle,ellipse,ellipseArc,polyline,rect,polygon,spline}/feature.ts'],
  { eager: true },
)
const features = [words, ...Object.values(found).map((module) => module.default)]
const drawing = testDrawing(features)
const p = (x: number, y: number): Point => ({ x, y })

/**
 * The ends lie 20 apart, twice the radius of 10, so this is exactly half a circle about the
 * origin. The elliptical sample reuses it with `rx` 10 for the same reason.
 */
const half = { start: p(10, 0), end: p(-10, 0), isLargeArc: false, isSweep: false }
const wave = [p(0, 0), p(10, 10), p(20, 0), p(30, 10)]
const samples: { type: string; attrs: object }[] = [
  { type: 'line', attrs: { x1: 1, y1: 2, x2: 11, y2: 7 } },
  { type: 'arc', attrs: { ...half, radius: 10 } },
  { type: 'circle', attrs: { cx: 3, cy: 4, radius: 5 } },
  { type: 'ellipse', attrs: { cx: 3, cy: 4, rx: 5, ry: 2, angle: 0.3 } },
  { type: 'ellipseArc', attrs: { ...half, rx: 10, ry: 4, angle: 0 } },
  {
    type: 'polylinePlus',
    attrs: {
      dataArray: [
        { type: 'line', startPoint: p(30, 0), endPoint: p(10, 0), startWidth: 0, endWidth: 0 },
        { ...half, type: 'arc', startPoint: p(10, 0), endPoint: p(-10, 0), radius: 10, startWidth: 0, endWidth: 0 },
      ],
    },
  },
  { type: 'rect', attrs: { x: 1, y: 8, width: 6, height: 3, angle: 0.2 } },
  { type: 'polygon', attrs: { points: wave } },
  { type: 'spline', attrs: { type: 'fitPoint', fitPoints: wave, degree: 3, knotParameterization: 'Chord' } },
  { type: 'spline', attrs: { type: 'controlPoint', controlPoints: wave, degree: 3 } },
  { type: 'ray', attrs: { basePoint: p(1, 2), unitDir: p(0.6, 0.8) } },
  { type: 'xLine', attrs: { basePoint: p(1, 2), unitDir: p(0.6, 0.8) } },
]
/**
 * `more` is spread last and so wins over the sample. The copy is shallow: nested values such as
 * `wave` are handed to each entity as the same objects.
 */
const make = ({ type, attrs }: (typeof samples)[number], more = {}) =>
  drawing.createTempEntity<DbCurve>(type, { ...attrs, ...more })

describe.each(samples)('$type', (sample) => {
  test.each([
    { of: 'turned', tf: { a: 0.6, b: 0.8, c: -0.8, d: 0.6, tx: 5, ty: -7 } },
    { of: 'mirrored and enlarged', tf: { a: -2, b: 0, c: 0, d: 2, tx: 1, ty: 1 } },
    { of: 'stretched', tf: { a: 3, b: 0, c: 0, d: 1, tx: 0, ty: 0 } },
  ] satisfies { of: string; tf: MatrixRecord }[])('$of, it runs through the images of its points', ({ of, tf }) => {
    // The arcs of a polyline stay arcs, which stretched ones are not.
    if (of === 'stretched' && sample.type === 'polylinePlus') return
    // The points come from a curve of its own, since `transformBy` may change the one it is called
    // on.
    const points = make(sample).getTessellationPoints()
    const changed = make(sample)
    // A transform may hand back a replacement entity, for instance when a stretched circle can no
    // longer be a circle; without one, the changed curve itself is the result.
    const result = (changed.transformBy(tf) as DbCurve | undefined) ?? changed
    for (const point of points) expect(result.getNearest(transform(point, tf), 1e-2)?.minDist).toBeLessThan(1e-3)
  })

  test('a move there and back changes nothing', () => {
    const curve = make(sample)
    // Kept as text, so that later changes to the same attribute object cannot alter the snapshot.
    const before = JSON.stringify(curve.attrs)
    curve.translate(p(64, -32))
    expect(JSON.stringify(curve.attrs)).not.toBe(before)
    curve.translate(p(-64, 32))
    // Both sides go through JSON, which drops undefined keys and turns -0 into 0. The sample
    // coordinates are whole numbers, so adding and subtracting 64 and 32 leaves no rounding error
    // to allow for.
    expect(JSON.parse(JSON.stringify(curve.attrs))).toEqual(JSON.parse(before))
  })

  test('every text of its palette exists', () => {
    const { messages } = createRegistries(features)
    const curve = make(sample, { layerId: '7:d:1' })
    for (const { groupIntlId, items } of curve.getProperty()) {
      // The id is wrapped in an array because `toHaveProperty` would read the dots of a plain
      // string such as 'noun.diameter' as a path.
      for (const id of [groupIntlId, ...items.map(({ intlId }) => intlId)]) expect(messages).toHaveProperty([id])
      for (const { name } of items) expect(curve.getPropertyByKey(name), name).toBeDefined()
    }
    for (const { name } of curve.getVertexEditorInfo(1)) expect(messages).toHaveProperty([name])
  })
})

// The first lasso has an edge at x = 5 that cuts the line at (5, 0). The second touches it nowhere
// but holds it entirely, which must count as well. The third begins at x = 50, far beyond the
// line's end at 10.
test.each([
  { of: 'crosses', lasso: [p(5, -5), p(15, -5), p(5, 5)], hit: true },
  { of: 'surrounds', lasso: [p(-100, -100), p(100, -100), p(0, 100)], hit: true },
  { of: 'passes', lasso: [p(50, 0), p(60, 0), p(50, 10)], hit: false },
])('a lasso that $of the line', ({ lasso, hit }) => {
  const line = make({ type: 'line', attrs: { x1: 0, y1: 0, x2: 10, y2: 0 } })
  expect(line.isIntersectedWithPolyline(GeoPolyline.fromPoints(lasso, true))).toBe(hit)
})

test('annotations that name the curve follow it, unless it is copied', () => {
  // A separate drawing keeps these stored entities apart from the shared one.
  const place = testDrawing(features)
  const normal = (attrs: object) => place.createNormalEntity<DbCurve>('line', { x1: 0, y1: 0, x2: 1, y2: 0, ...attrs })
  const datum = normal({ id: '4:d:1' })
  const frame = normal({ id: '4:d:2' })
  // This one refers to the datum and not to the line, so it must stay out of the passive models
  // although the line lists it.
  const other = normal({ id: '4:d:3', customedProps: { refEnt: { id: '4:d:1' } } })
  const line = normal({ id: '4:d:9', customedProps: { datumIds: [datum.cid, other.id], gbFcfIds: [frame.id] } })
  // The references run both ways, so one direction is filled in after all the entities exist.
  datum.updateAttrs((draft) => {
    draft.customedProps = { refEnt: { id: line.id } }
  })
  frame.updateAttrs((draft) => {
    draft.customedProps = { guideLine: { ref: { id: line.id } } }
  })
  expect(line.getPassiveModels()).toEqual([datum, frame])
  expect(line.getPassiveModels('cloneCmd')).toEqual([])
  // The datum was listed by its `cid`, which the map exchanges for its id; the other entry is
  // already an id and stays as it is.
  line.updateAssociateCidToId(new Map([[datum.cid, datum]]))
  expect(line.attrs.customedProps.datumIds).toEqual([datum.id, other.id])
})
