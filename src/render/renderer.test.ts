/*
 * Checks how the renderer joins lines, cuts geometries with masks, merges the lines of blocks and
 * places blocks within blocks. Most results are read through `cornersOf`, which takes the leaves
 * in drawing order and applies the matrix of each, so the tests compare where lines finally lie
 * and not how the geometries are nested. The last test uses a drawing with real entities, whose
 * two blocks contain each other.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { iterateAllEntities } from '#database/core/objects/walk.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { testDrawing } from '#testing/drawing.ts'
import { renderOptions } from '#testing/recordingRenderer.ts'
import type { GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'
import { partsOf } from './meshes/parts.ts'
import { GpuRenderer } from './renderer.ts'

const p = (x: number, y: number): Point => ({ x, y })
const dashed = { name: 'DASHED', patternLength: 3, shapeItems: [{ dashLength: 2 }, { dashLength: -1 }] }
const renderer = new GpuRenderer('#000000')

/** Where the corners of all lines lie in the drawing, in the order in which they are drawn. */
const cornersOf = (...geometries: RenderGeometry[]) =>
  geometries.flatMap((geometry) =>
    partsOf(geometry as GpuGeometry).flatMap(({ leaf, at }) =>
      (leaf as NormalLineGeometry).runs.map((run) =>
        run.map((corner) => {
          // A leaf without a matrix already has its corners in the coordinates of the drawing.
          const { x, y } = at.matrix ? transform(corner, at.matrix) : corner
          // Rounding removes the small errors that a turn by 90 degrees leaves in the numbers.
          return [Math.round(x), Math.round(y)]
        }),
      ),
    ),
  )

// Each case adds the run from 3 to 4 to its own two. The first two cases have the same points and
// differ in the dashes alone, which keep the runs apart; in the third no ends meet.
test.each([
  ['meeting ends', [p(1, 0), p(2, 0)], [p(3, 0), p(2, 0)], undefined, 1],
  ['each with its own dashes', [p(1, 0), p(2, 0)], [p(3, 0), p(2, 0)], dashed, 3],
  ['apart', [p(1, 0), p(2, 0)], [p(5, 0), p(6, 0)], undefined, 3],
])('runs become one line where they meet: %s', (_, first, second, lineType, count) => {
  const lines = renderer.drawLines([first, second, [p(3, 0), p(4, 0)]], { color: '1', lineType })
  expect(lines).toHaveLength(count)
  // The second run is given from 3 to 2, so it has to be reversed to continue the first one: 1, 2,
  // 3, 4.
  if (count === 1)
    expect(cornersOf(...lines)).toEqual([
      [
        [1, 0],
        [2, 0],
        [3, 0],
        [4, 0],
      ],
    ])
})

test('a mask changes the geometry that it is given, unless it has no outline', () => {
  const line = renderer.drawPoints([p(0, 0), p(9, 9)], {}) as GpuGeometry
  // An empty outline returns the same geometry and sets no mask, instead of cutting everything
  // away.
  expect(renderer.setGeometryMask(line, null, [])).toBe(line)
  expect(line.mask).toBeUndefined()
  expect(renderer.setGeometryMask(line, null, { x: 0, y: 10, width: 5, height: 10 })).toBe(line)
  // The rectangle's y is its upper edge: y 10 with height 10 reaches from 0 to 10.
  expect(line.mask?.bbox).toEqual({ minX: 0, minY: 0, maxX: 5, maxY: 10 })
  // The outline isn't moved with what it cuts.
  const moved = renderer.setGeometryMask(line, { translate: p(100, 0) }, [p(0, 0), p(1, 0), p(1, 1)])
  // With a transform the result is another geometry. Its mask ends at 1 and not at 101, and the
  // line keeps its earlier mask, which ends at 5.
  expect([moved.mask?.bbox.maxX, line.mask?.bbox.maxX]).toEqual([1, 5])
})

/** A letter for each geometry: lines and points in red or blue, and a blue area over a red line in one entity. */
const drawn: Record<string, () => RenderGeometry> = {
  // Entries are functions, so each letter of a case gets a geometry of its own, and G and T can
  // call the entry for a red line.
  r: () => renderer.drawPoints([p(0, 0), p(1, 1)], { color: '1' }),
  b: () => renderer.drawPoints([p(0, 0), p(1, 1)], { color: '5' }),
  P: () => renderer.drawPoint(p(0, 0), '5', 3),
  G: () => renderer.drawSubGeometries([drawn.r(), renderer.drawMeshPoints([p(0, 0), p(1, 0), p(1, 1)], '5')]),
  T: () => renderer.drawSubGeometries([drawn.r()], { translate: p(1, 0) }),
  M: () => renderer.transformGeometry(drawn.r(), { a: 1, b: 0, c: 0, d: 1, tx: 1, ty: 0 }),
}

// Letters stand for geometries in drawing order, and a space in the result separates one geometry
// from the next. In `rGrr` the group is dissolved: its area comes after the first line, and its
// red line joins the two that follow, which gives `r mesh rrr`.
test.each([
  ['rrP', 'r r P', 'few lines stay as they are'],
  ['rrrbb', 'rrr bb', 'one for each colour'],
  ['rrbrr', 'rr b rr', 'what lay above others still does'],
  ['rGrr', 'r mesh rrr', 'areas of an entity lie below its lines'],
  ['rrTr', 'rr T r', 'what has a place of its own keeps it'],
  ['rrMr', 'rr T r', 'and so does a line that was moved'],
])('lines of blocks are merged: %s becomes %s, for %s', (before, after) => {
  const shared = [...before].map((kind) => drawn[kind]())
  const merged = renderer.mergeSameTypeGeometry(shared).map((geometry) => {
    // Asked first, so a moved line shows as T just like a moved group, whatever its colour.
    if (geometry.transform) return 'T'
    if (!(geometry instanceof NormalLineGeometry))
      return geometry.geometryType === 'point' ? 'P' : geometry.geometryType
    // One letter for each run: `rrr` is a single geometry with three runs, while `r r` would be
    // two geometries.
    return (geometry.color === '1' ? 'r' : 'b').repeat(geometry.runs.length)
  })
  expect(merged.join(' ')).toBe(after)
  // Merging must not leave the entity mark on the geometries that it was given.
  expect(shared.some((geometry) => (geometry as LeafGeometry).isEntity)).toBe(false)
})

test('a block in a block is placed by both insertions, what belongs to it by the outer one alone', () => {
  const at = (position: Point, scale: number, rotate = 0) => ({ sx: scale, sy: scale, position, rotate })
  const line = (x: number) => renderer.drawPoints([p(x, 0), p(x + 1, 0)], {})
  renderer.setExtract('inner', [line(0)])
  renderer.setExtract('outer', [renderer.newBlockGeometry('inner', at(p(10, 0), 2), [line(5)])])
  const block = renderer.newBlockGeometry('outer', at(p(100, 0), 1, 90), [])
  // The content line from 0 to 1 is doubled and moved to 10 to 12, then turned upright by the
  // outer insertion. The line from 5 to 6 belongs to the inner insertion and isn't scaled by it,
  // so it ends up at 5 to 6.
  const expected = (x: number) => [
    [
      [x, 10],
      [x, 12],
    ],
    [
      [x, 5],
      [x, 6],
    ],
  ]
  expect(cornersOf(block)).toEqual(expected(100))
  const move = { a: 1, b: 0, c: 0, d: 1, tx: 50, ty: 0 }
  // Both ways of moving the block shift it by 50, and the block itself must stay where it was, as
  // the check after them shows.
  expect(cornersOf(...renderer.drawWithBlockGeometry(block, move))).toEqual(expected(150))
  expect(cornersOf(renderer.useGeometry(block, move))).toEqual(expected(150))
  expect(cornersOf(block)).toEqual(expected(100))
  // Drawn anew, the definition looks different in every insertion.
  renderer.setExtract('inner', [])
  // The inner definition is empty now, and the block that was made earlier follows: its content is
  // looked up when its parts are read. The line beside the content remains.
  expect(cornersOf(block)).toEqual(expected(100).slice(1))
})

test('blocks that hold each other are drawn, whichever is asked for first and at whatever size', () => {
  const drawing = testDrawing([core, line, block])
  // Each block starts with one upright line, at x 1 and at x 2, so the number of runs tells how
  // many blocks were shown.
  const [door, wall] = [1, 2].map((x1) => {
    const nestedEntities = [{ typeName: 'line', x1, y1: 0, x2: x1, y2: 5 }]
    const made = drawing.createExtract<DbExtract>({ name: `${x1}`, nestedEntities })
    drawing.addExtract(made)
    return made
  })
  const insert = (extract: DbExtract, attrs: object = {}) =>
    drawing.createNormalEntity<DbEntity>('blockReference', { extractId: extract.selId, ...attrs })
  // From here on each block contains the other, three times as wide, so following the insertions
  // without a stop would never end.
  door.setChildEntities([...door.entities(), insert(wall, { sx: 3 })])
  wall.setChildEntities([...wall.entities(), insert(door, { sx: 3 })])
  // The wall is drawn before the door at each of the three scales, and the pair of counts has to
  // be the same every time.
  const seen = [1, 2, 8].flatMap((scale) =>
    [wall, door].map((extract) => cornersOf(insert(extract).draw(renderer, { ...renderOptions, scale })).length),
  )
  // One shows the other, the other only itself.
  expect(seen).toEqual([1, 2, 1, 2, 1, 2])
  // Spreading the iterator finishes only if the walk through the nested blocks does.
  expect([...iterateAllEntities([insert(door)])].length).toBeGreaterThan(2)
})
