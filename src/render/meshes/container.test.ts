/*
 * Drives a piece container as a viewer would: geometries are queued in its cache, pushed into
 * meshes, then recoloured, moved, hidden or built in detail for a view, and the outcome is read
 * back from the piece table. `fixture` gives a test its own container, while one renderer with a
 * black background serves the whole run, so glyphs set on it stay set. Hatches and letters keep
 * their fine detail in a second piece, which stays empty until `setGeometryEffectWhenTransform`
 * gets a view in which it is large enough to be seen.
 */
import { expect, test, vi } from 'vitest'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { pathRuns } from '#database/entities/text/outlines.ts'
import { emptyContainer } from '#testing/container.ts'
import { randoms } from '#testing/randoms.ts'
import { NO_BBOX } from './changes.ts'
import type { PieceContainer } from './container.ts'
import type { Mesh } from './mesh.ts'
import { getNumRegion, getPositionRegion } from '../../forPlugins/render/regions.ts'
import { GpuRenderer } from '../renderer.ts'

const renderer = new GpuRenderer('#000000')
/**
 * Red sits in the lowest byte, as in the packed colours of the piece table.
 */
const [BLACK, WHITE, RED, GREEN] = [0x000000, 0xffffff, 0x0000ff, 0x00ff00]

const box = (x: number, y: number, width: number, height = width): Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
]

function fixture() {
  const { container, store } = emptyContainer(renderer)
  // Queues and pushes at once, so the geometry has its pieces when this returns.
  const show = <T extends RenderGeometry>(geometry: T): T => {
    container.addGeometryToCache(geometry)
    container.pushCacheToContainer()
    return geometry
  }
  const pieces = ({ id }: RenderGeometry) => [...container.pieces([id])]
  /** The first colour of a geometry, alpha last, and how much of it is seen. */
  const lookOf = (geometry: RenderGeometry) => {
    // The top byte is alpha. The unsigned shift keeps it positive: 0xff000000 gives 255, where a
    // signed one could give -1.
    const color = store.table.getColor(pieces(geometry)[0])
    return { color: color & 0xffffff, alpha: color >>> 24 }
  }
  return { container, store, show, pieces, lookOf }
}

// The middle one throws while it is built. It ends up without pieces and is reported once, its
// neighbours get theirs, and removing it along with them must still leave the container empty.
test('an object that cannot be shown hides no other, and can be removed', () => {
  const { container, pieces } = fixture()
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const [before, broken, after] = [0, 20, 40].map((x) => renderer.drawPoints(box(x, 0, 10), { color: '1' } as never))
  Object.assign(broken, {
    build() {
      throw new TypeError('This font name is no text')
    },
  })
  for (const geometry of [before, broken, after]) container.addGeometryToCache(geometry)
  container.pushCacheToContainer()
  expect([before, broken, after].map((geometry) => pieces(geometry).length)).toEqual([1, 0, 1])
  expect(told).toHaveBeenCalledOnce()
  container.removeGeometries([before, broken, after])
  expect(container.isEmpty).toBe(true)
})

// `plain` and `fixed` list what a change makes different from the look at the start, for an
// ordinary area and for one with a fixed colour; an empty object means that nothing changes. In
// these cases the fixed one gives way to nothing but another background.
test.for<[name: string, change: (c: PieceContainer, g: RenderGeometry) => void, plain: object, fixed: object]>([
  ['a colour', (c, g) => c.setGeometryColor(g, '1'), { color: RED }, {}],
  ['a colour for everything', (c) => c.setMeshContainerColor(c, '1', 0), { color: RED, alpha: 255 }, {}],
  ['a transparency for everything', (c) => c.setMeshContainerColor(c, undefined, 100), { alpha: 0 }, {}],
  ['opaque for a while', (c, g) => c.setGeometryOpacity(g, 0), { alpha: 255 }, {}],
  [
    'opaque for a while, then as it was',
    (c, g) => {
      c.setGeometryOpacity(g, 0)
      c.initGeometry(g)
    },
    {},
    {},
  ],
  [
    'opaque for good',
    (c, g) => {
      // The last argument makes the new opacity the one to return to, so `initGeometry` brings
      // back alpha 255 and not 102.
      c.setGeometryOpacity(g, 0, true)
      c.initGeometry(g)
    },
    { alpha: 255 },
    {},
  ],
  ['another colour, opaque', (c, g) => c.setMeshUniformColor(g, '1', 0), { color: RED, alpha: 255 }, {}],
  [
    'another colour for a while, opaque for good',
    (c, g) => {
      c.setMeshUniformColor(g, '1', 0, true)
      c.initMeshContainerColor(g)
    },
    { alpha: 255 },
    {},
  ],
  ['another background', (c) => c.adaptiveBackgroundColor(c, '#ffffff'), { color: BLACK }, { color: WHITE }],
  [
    'another background while it is marked',
    (c, g) => {
      // The mark stays green over the new background, whereas the fixed black, which matched the
      // old background, becomes white with the new one.
      c.setGeometryColor(g, '3')
      c.adaptiveBackgroundColor(g, '#ffffff')
    },
    { color: GREEN },
    { color: WHITE },
  ],
])('%s', ([, change, plain, fixed]) => {
  const { container, show, lookOf } = fixture()
  // Opacity counts as transparency in percent: 60 leaves 40 % of 255, which is alpha 102.
  const area = show(renderer.drawMeshPoints(box(0, 0, 10), '7', { opacity: 60 }))
  const cover = show(renderer.drawMeshPoints(box(0, 0, 10), '#000000', { fixColor: true }))
  // Both calls reach the same container, so a change for everything runs twice and must give the
  // same result the second time.
  change(container, area)
  change(container, cover)
  expect(lookOf(area)).toEqual({ color: WHITE, alpha: 102, ...plain })
  expect(lookOf(cover)).toEqual({ color: BLACK, alpha: 255, ...fixed })
})

test('colours stand out from the background, unless they are fixed', () => {
  const { show, lookOf } = fixture()
  const drawn = [false, true].map((fixColor) => show(renderer.drawMeshPoints(box(0, 0, 10), 'black', { fixColor })))
  expect(drawn.map(lookOf)).toMatchObject([{ color: WHITE }, { color: BLACK }])
})

test('the parts of a group can be queued by themselves; what is gone is not known any more', () => {
  const { container, show, lookOf } = fixture()
  const parts = [0, 1].map((i) => show(renderer.drawMeshPoints(box(i, i, 10), '7')))
  const group = renderer.drawSubGeometries(parts)
  // A group has no pieces of its own: the call for itself alone answers false and leaves the parts
  // white, while `setGeometryColor` goes down to them.
  expect(container.setGeometrySelfColor(group, '1')).toBe(false)
  expect(parts.map(lookOf)).toMatchObject([{ color: WHITE }, { color: WHITE }])
  container.setGeometryColor(group, '1')
  expect(parts.map(lookOf)).toMatchObject([{ color: RED }, { color: RED }])
  // Removal takes geometries and bare ids side by side.
  container.removeGeometries([parts[0], parts[1].id])
  expect(parts.map(({ id }) => container.getGeometry(id))).toEqual([undefined, undefined])
  // The group still refers to parts that are gone; colouring it must pass over them without
  // throwing.
  container.setGeometryColor(group, '1')
})

// A mesh that reached from 0.123456 to 1e15 would have no digits left for the small coordinate.
// `moveGeometries` therefore answers with the ids it could not move, which the caller has to
// remove and draw again, and an empty list means that the move was done in place.
test('what goes out of sight, and comes back, leaves its neighbours as fine as they were', () => {
  const { container, show } = fixture()
  const [still, gone] = [0.123456, 3].map((x) => show(renderer.drawMeshPoints(box(x, 0, 1), '7')))
  // Whoever moved it draws it anew there, and again when the step is undone.
  expect(container.moveGeometries([gone.id], { x: 1e15, y: 0 })).toEqual([gone.id])
  container.removeGeometry(gone)
  const far = show(renderer.drawMeshPoints(box(1e15, 0, 1), '7'))
  expect(container.moveGeometries([far.id], { x: -1e15, y: 0 })).toEqual([far.id])
  expect(container.moveGeometries([still.id], { x: 1, y: 0 })).toEqual([])
  expect(container.getGeometryBbox(still)?.minX).toBeCloseTo(1.123456, 6)
})

// 2000 units on 1000 pixels make 2 units a pixel. The lines lie 4.5 and 9 units apart, and a third
// of that, 1.5 or 3, is what a pixel is measured against: the first hatch stays without lines, the
// second gets them.
test('lines of a hatch are built where a pixel covers less than lies between them', () => {
  const { container, store, show, pieces } = fixture()
  const view = { minX: 0, minY: 0, maxX: 2000, maxY: 1000 }
  const hatches = [1.5, 3].map((displayLength) => {
    const family = { angle: 0, base: { x: 0, y: 0 }, offset: { x: 0, y: 3 * displayLength }, dashes: [] }
    const loops = [box(100, 100, 50)]
    return show(renderer.drawHatchPattern({ patterns: [family], loops, bbox: view }, { color: '7' }))
  })
  container.setGeometryEffectWhenTransform(view, 1000, 500)
  expect(hatches.map((hatch) => store.table.count[pieces(hatch)[1]] > 0)).toEqual([false, true])
})

// Random steps look for a change in the drawn meshes that leaves the version as it was, since
// whoever caches by version would then show an old picture. The other way round is allowed: a new
// version without a visible difference costs no more than a redraw.
test('the version tells whoever keeps the meshes of a frame of every change in them', () => {
  const { container, store, show } = fixture()
  const random = randoms(7)
  const patterns = [{ angle: 0, base: { x: 0, y: 0 }, offset: { x: 0, y: 0.1 }, dashes: [] }]
  const shown: RenderGeometry[] = []
  const hatch = () =>
    renderer.drawHatchPattern({ patterns, loops: [box(random(0, 99), 0, 200)], bbox: NO_BBOX }, { color: '7' })
  const ray = () => renderer.drawXLine({ x: 0, y: random(0, 99) }, { x: 1, y: 0 }, '7', 1000)
  const region = () => {
    const [x, y] = [random(-100, 300), random(-100, 300)]
    return { minX: x, minY: y, maxX: x + 100, maxY: y + 100 }
  }
  let time = 0
  // Each look at the clock takes one millisecond, so a deadline up to 6 ahead runs out after a few
  // looks, at the same places in every run.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time++)
  // Where time runs out, gaps that were left are closed by a later frame.
  const build = () => container.setGeometryEffectWhenTransform(region(), 5000, 5000, time + random(0, 6))
  // Removal waits until more than four are shown, so that the meshes don't run empty, and `build`
  // stands twice to come up twice as often.
  const changes = [
    () => shown.push(show(random() < 0.5 ? hatch() : ray())),
    () => shown.length > 4 && container.removeGeometry(shown.splice(Math.floor(random(0, shown.length)), 1)[0]),
    () => container.moveGeometries([shown.at(-1)?.id ?? 0], { x: 1, y: 2 }),
    () => container.cutRays(region()),
    build,
    build,
  ]
  const stateOf = ({ id, indexCount, dead, bbox }: Mesh) => [id, indexCount, dead, bbox]
  // The state is kept as text because a mesh may change its box in place; two references to it
  // would compare as equal.
  const look = () => ({ version: store.version, state: JSON.stringify([...container.drawnMeshes()].map(stateOf)) })
  let kept = 0
  for (let i = 0; i < 400; i++) {
    const before = look()
    changes[Math.floor(random(0, changes.length))]()
    const after = look()
    if (after.version !== before.version) continue
    kept++
    expect(after).toEqual(before)
  }
  clock.mockRestore()
  // Makes sure that the comparison above was really reached, and not skipped by a version that
  // rises at every step.
  expect(kept).toBeGreaterThan(20)
})

// A hundred letters of size 4 reach to about x = 400. In a view 100 wide, 50 pixels make a letter
// 2 pixels high, too small to build, and 500 make it 20. The view at 1000 would be near enough,
// but the text isn't in it.
test('letters are built when they can be read on the screen, and never again wherever the view goes', () => {
  const letter = { advance: 1, areas: [{ points: box(0, 0, 0.5) }] }
  renderer.glyphs = { getGlyph: () => letter }
  const { container, store, show, pieces } = fixture()
  const matrix = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }
  const text = show(renderer.drawLetters([{ text: 'o'.repeat(100), fontFamily: 'any', size: 4, matrix }], {}))
  // Answers whether the letters have indices, and whether this view raised the version. Once built
  // they stay, even when the view goes far out again.
  const look = (x: number, pixels: number) => {
    const { version } = container
    container.setGeometryEffectWhenTransform({ minX: x, minY: 0, maxX: x + 100, maxY: 50 }, pixels, pixels / 2)
    return [store.table.count[pieces(text)[1]] > 0, container.version > version]
  }
  // Too small, then elsewhere, then near; from there along the text, and away from it.
  expect([look(0, 50), look(1000, 500), look(0, 500), look(300, 500), look(300, 50)]).toEqual([
    [false, false],
    [false, false],
    [true, true],
    [true, false],
    [true, false],
  ])
  expect(container.getHatchContainerColor(text)).toBeUndefined()
})

test('letters are round however near the view comes', () => {
  // The middle of this curve lies at y = -1, so the bow is one unit high and takes up `height`
  // pixels in the views below.
  const bow = [
    { type: 'M' as const, x: 0, y: 0 },
    { type: 'Q' as const, x1: 0.5, y1: -2, x: 1, y: 0 },
  ]
  renderer.glyphs = {
    getGlyph: (_, __, fineness) => ({
      advance: 1,
      areas: pathRuns({ commands: bow }, 1, fineness).map((points) => ({ points })),
    }),
  }
  const { container, store, show, pieces } = fixture()
  const matrix = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }
  const text = show(renderer.drawLetters([{ text: 'o', fontFamily: 'any', size: 1, matrix }], {}))
  // The same text is viewed from ever nearer, so outlines built for 20 pixels must give way to
  // finer ones. At 10000 pixels it takes at least 142 segments to stay within half a pixel.
  for (const height of [20, 100, 1000, 10_000]) {
    container.setGeometryEffectWhenTransform({ minX: 0, minY: 0, maxX: 1, maxY: 1 }, height, height)
    // An outline of n segments fills as n - 1 triangles of three indices each, hence the 1 that is
    // added.
    const segments = store.table.count[pieces(text)[1]] / 3 + 1
    // This bow in equal pieces leaves its chords by its height over the square of their number.
    expect(height / segments ** 2).toBeLessThan(0.5)
  }
})

// The answer is the hatch's own red and 35, not the green and 0 it is shown in. A plain area
// doesn't count as a hatch, so before there is one the answer is undefined.
test('the colour of a hatch can be asked for while it is shown in another one', () => {
  const { container, show } = fixture()
  const patterns = [{ angle: 0, base: { x: 0, y: 0 }, offset: { x: 0, y: 1 }, dashes: [] }]
  show(renderer.drawMeshPoints(box(0, 0, 10), '3'))
  expect(container.getHatchContainerColor(container)).toBeUndefined()
  const hatch = renderer.drawHatchPattern(
    { patterns, loops: [box(0, 0, 10)], bbox: NO_BBOX },
    { color: '1', opacity: 35 },
  )
  container.setGeometryColor(show(hatch), '3', 0)
  expect(container.getHatchContainerColor(container)).toEqual({ color: '#ff0000', opacity: 35 })
})

test('nothing stands in for the lines of a hatch that is shown for a moment', () => {
  const { container, store, pieces } = fixture()
  const patterns = [{ angle: 0, base: { x: 0, y: 0 }, offset: { x: 0, y: 1 }, dashes: [] }]
  // Both hatches are alike but for the flag given to the push. The first piece stands in for the
  // lines while they aren't built; the brief hatch leaves it empty, yet gets its lines like the
  // other once a view is set.
  const hatches = [false, true].map((isBrief) => {
    const hatch = renderer.drawHatchPattern({ patterns, loops: [box(0, 0, 10)], bbox: NO_BBOX }, { color: '1' })
    container.addGeometryToCache(hatch)
    container.pushCacheToContainer(isBrief)
    return hatch
  })
  const shown = () => hatches.map((hatch) => pieces(hatch).map((piece) => store.table.count[piece] > 0))
  expect(shown()).toEqual([
    [true, false],
    [false, false],
  ])
  container.setGeometryEffectWhenTransform({ minX: 0, minY: 0, maxX: 10, maxY: 10 }, 500, 500)
  expect(shown()).toEqual([
    [true, true],
    [false, true],
  ])
})

// Marks are told apart by kind and place, not by object: the second at 0 is refused with
// undefined, and a newly made one is enough to remove the first.
test('a mark is shown once, and hidden and removed with its like', () => {
  const { container, store, pieces } = fixture()
  const mark = (x: number) => new DbIcon('vertex', { x, y: 0 })
  const add = (icon: DbIcon) => container.addIcon(icon, renderer.drawIconGeometry(icon))
  const ids = [mark(0), mark(0), mark(5)].map(add)
  expect(ids.map((id) => id !== undefined)).toEqual([true, false, true])
  const hidden = () => [...container.pieces()].map((piece) => store.table.isHidden(piece))
  const { version } = container
  container.zoomIcon()
  expect(container.version).toBeGreaterThan(version)
  container.setAllIconVisible(false)
  expect(hidden()).toEqual([true, true])
  container.setAllIconVisible(true)
  container.removeIcon(mark(0))
  expect(hidden()).toEqual([false])
  expect(pieces({ id: ids[0] as number })).toEqual([])
})

// The way leads through large coordinates back to small ones, where rounding left over from
// 250000.7 would show against a mark drawn freshly at (30.7, 61.4).
test('a mark that was moved lies where one drawn there would', () => {
  const { container } = fixture()
  const icon = new DbIcon('vertex', { x: 100_000.3, y: 7 })
  const add = (one: DbIcon) => container.addIcon(one, renderer.drawIconGeometry(one)) as number
  const moved = add(icon)
  for (const x of [0.1, 250_000.7, 30.7]) container.moveIcon(icon, { x, y: 2 * x })
  // Nothing lies at the first place any more, so this must not take the moved mark away; its box
  // is read right after.
  container.removeIcon(new DbIcon('vertex', { x: 100_000.3, y: 7 }))
  const box = container.getGeometryBbox(moved)
  container.removeIcon(icon)
  expect(container.isEmpty).toBe(true)
  const there = container.getGeometryBbox(add(new DbIcon('vertex', { x: 30.7, y: 61.4 })))
  for (const side of ['minX', 'minY', 'maxX', 'maxY'] as const) expect(box?.[side]).toBeCloseTo(there?.[side] ?? 0, 6)
})

// The result is divided by the scale to get the width in drawing units. Normally a line keeps its
// 2 pixels, which at scale 4 are 0.5 units; a fixed weight of 3 grows with the zoom instead.
test('for print previews lines are as wide in the drawing at any zoom', () => {
  const { container } = fixture()
  const widths = () =>
    [1, 4].map((scale) => {
      const matrix = { a: scale, b: 0, c: 0, d: -scale, tx: 0, ty: 0 }
      return container.weightAt({ matrix, width: 1, height: 1, resolution: 2, weight: 2 }) / scale
    })
  expect(widths()).toEqual([2, 0.5])
  container.setMeshFixedLineWeight(3)
  expect(widths()).toEqual([3, 3])
})

// The limit is 24 indices a group: 10 and 14 fill one exactly, 500 exceeds it and stands alone,
// and the last 10 doesn't go back to an earlier group, so the order is kept.
test.for([
  [
    [10, 14, 500, 10],
    [[10, 14], [500], [10]],
  ],
  [
    [30, 10],
    [[30], [10]],
  ],
  [[], []],
])('indices %j are drawn in groups', ([counts, expected]) => {
  const { container, show } = fixture()
  const lines = (counts as number[]).map((count) => {
    // Each segment takes two indices, so `count` indices need half as many segments and one point
    // more.
    const points = Array.from({ length: count / 2 + 1 }, (_, x) => ({ x, y: x % 2 }))
    return show(renderer.drawPoints(points, { color: '7' }))
  })
  const chunks = container.geosChuck(lines, 24)
  expect(chunks.map((chunk) => chunk.map((line) => counts[lines.indexOf(line as RenderGeometry)]))).toEqual(expected)
})

// With a limit of 100, region 0 runs from above -100 up to and including 100. Each border value
// belongs to the lower region: 100 gives 0, and -100 gives -1.
test('regions of large coordinates lie about the multiples of twice the limit', () => {
  expect([0, 100, 101, -100, -101, 200].map((value) => getNumRegion(value, 100))).toEqual([0, 0, 1, -1, -1, 1])
  expect(getPositionRegion({ x: 4.1e5, y: -10 })).toMatchObject({ key: '2:0', base: { x: 4e5, y: 0 } })
  // The flag makes regions a quarter as wide: 8 steps of 50000 lead to the same base as 2 steps of
  // 200000.
  expect(getPositionRegion({ x: 4.1e5, y: -10 }, true)).toMatchObject({ key: '8:0', base: { x: 4e5, y: 0 } })
})
