/*
 * Checks geometries by the numbers they give: vertices, indices, colour bytes, dash lengths and
 * the kinds of mesh they end in. Most cases build small squares or lines with the helpers below
 * and compare whole lists, so a changed order fails as well as a changed value. Where a container
 * or renderer is needed, a fresh one is made within the test.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { emptyContainer } from '#testing/container.ts'
import { Shape } from '../meshes/mesh.ts'
import { GpuRenderer } from '../renderer.ts'
import { getMeshTypeFromShader } from './geometryType.ts'
import { GpuGeometry } from './gpuGeometry.ts'
import { HatchPatternGeometry } from './hatchPatternGeometry.ts'
import type { ImageGeometry } from './imageGeometry.ts'
import { maxLen, setColorBufferFromRange, splitGeosByIndexLength } from './merging.ts'
import { MeshGeometry } from './meshGeometry.ts'
import { NormalLineGeometry } from './normalLineGeometry.ts'
import type { Detail, PieceTarget } from './target.ts'
import { getBufferType } from './vertexList.ts'

const at = (x: number, y: number): Point => ({ x, y })
/**
 * The corners are not closed: a test that needs a closed curve has to repeat the first one.
 */
const square = (min: number, max: number) => [at(min, min), at(max, min), at(max, max), at(min, max)]
const line = (color: string, ...points: Point[]) => new NormalLineGeometry({ color, lineWeight: 1 }, [points])
const numbersOf = (geometry: GpuGeometry) => [geometry.getPositionBuffer(), geometry.getIndexBuffer()]

describe('geometries in numbers', () => {
  test('vertices lie where the geometry is shown; joined ones keep their order', () => {
    const first = line('1', at(0, 0), at(1, 0), at(1, 1))
    // This matrix is a quarter turn, x' = -y and y' = x, so (5, 5) goes to (-5, 5) and (6, 5) to
    // (-5, 6).
    const second = line('2', at(5, 5), at(6, 5)).transformBy({ a: 0, b: 1, c: -1, d: 0, tx: 0, ty: 0 })
    const both = GpuGeometry.merge([first, second])
    // The first line has three vertices, so the indices of the second start at 3. Its vertices
    // come out already turned.
    expect(numbersOf(both)).toEqual([
      [0, 0, 1, 0, 1, 1, -5, 5, -5, 6],
      [0, 1, 1, 2, 3, 4],
    ])
    expect(GpuGeometry.mergerIndex([first, second])).toEqual(both.getIndexBuffer())
    // Merging marks the parts themselves with the number of the group, while a clone drops that
    // mark.
    expect([first, first.clone()].map(({ parentId }) => parentId)).toEqual([both.id, undefined])
    expect([both.bbox, second.getFirstPoint()]).toEqual([{ minX: -5, minY: 0, maxX: 1, maxY: 6 }, at(-5, 5)])
    // A further use somewhere else leaves the first one where it is.
    expect(both.useGeometry({ a: 2, b: 0, c: 0, d: 2, tx: 1, ty: 0 }).getFirstPoint()).toEqual(at(1, 0))
    // useGeometry transforms a clone, so neither the group nor its part may have moved.
    expect([both.getFirstPoint(), first.getFirstPoint()]).toEqual([at(0, 0), at(0, 0)])
  })

  test('a hatch is its lines, cut to what masks it', () => {
    const renderer = new GpuRenderer('#000000')
    // Horizontal lines start at y = 1 and follow every 5 units, so a square from 0 to 10 holds
    // those at 1 and 6; the next, at 11, is outside.
    const patterns = [{ angle: 0, base: at(0, 1), offset: at(0, 5), dashes: [] }]
    const hatch = renderer.drawHatchPattern({ patterns, loops: [square(0, 10)] } as never, {}) as GpuGeometry
    // The mask reaches from -5 to 4 both ways: it shortens the line at y = 1 to end at x = 4 and
    // drops the one at y = 6.
    const masked = renderer.drawSubGeometries([hatch], null, square(-5, 4)) as GpuGeometry
    expect([hatch, masked].map(numbersOf)).toEqual([
      [
        [0, 1, 10, 1, 0, 6, 10, 6],
        [0, 1, 2, 3],
      ],
      [
        [0, 1, 4, 1],
        [0, 1],
      ],
    ])
  })

  test.each([
    ['nothing', new GpuGeometry()],
    ['a point that is nowhere', line('1', at(0, 0), at(Number.NaN, 0))],
    ['a single point', line('1', at(3, 3))],
  ])('%s has no vertices', (_, geometry) => {
    // With no vertices getFirstPoint falls back to the origin, so that result alone does not prove
    // that there is a vertex.
    expect([...numbersOf(geometry), geometry.getFirstPoint()]).toEqual([[], [], at(0, 0)])
  })
})

describe('dashes', () => {
  // A dash of 6 and a gap of 4 make up the pattern length of 10.
  const dashes = { name: '', patternLength: 10, shapeItems: [{ dashLength: 6 }, { dashLength: -4 }] }
  const solid = { lineTypeArrSize: 1, shapeArr: [1] }

  // The sides add up to 105 for a period of 10, and to 210 for one of 20, which is 10.5 patterns
  // both times. The last square is only 8 round, less than one period.
  test.each([
    // 10.5 patterns round the square become 11.
    ['a whole number of them closes a curve', square(0, 26.25), 1, [6, -4].map((length) => (length * 10.5) / 11)],
    ['twice as large', square(0, 52.5), 2, [12, -8].map((length) => (length * 10.5) / 11)],
    ['a curve shorter than one pattern is solid', square(0, 2), 1, undefined],
  ])('%s', (_, corners, lineTypeScale, shapeArr) => {
    const look = { color: '1', lineWeight: 1, lineType: dashes, lineTypeScale }
    // Repeating the first corner closes the curve, which is what makes the count of patterns a
    // whole number.
    const uniforms = new NormalLineGeometry(look, [[...corners, corners[0]]]).getUniforms()
    const rounded = (list: readonly number[] = []) => list.map((length) => length.toFixed(6))
    expect(uniforms.lineTypeArrSize).toBe(shapeArr ? 2 : solid.lineTypeArrSize)
    expect(rounded(uniforms.shapeArr)).toEqual(rounded(shapeArr ?? solid.shapeArr))
  })

  test('of a hatch far from where its pattern begins still have their place', () => {
    const far = 4_000_001
    const loop = square(0, 9).map(({ x, y }) => at(x + far, y))
    // The rows are 20 apart, so just the one at y = 1 crosses the loop, and the shape holds a
    // single line.
    const family = { angle: 0, base: at(0, 1), offset: at(0, 20), dashes: [2, -1] }
    const shapeOf = (dashes: number[]) => {
      let shape = new Shape()
      // Builds the detail at once, with its whole box as the window, and keeps the shape, which
      // build itself does not return.
      const addSimpleGeometry = (_: Shape, __: unknown, ___: number, detail: Detail) => {
        shape = detail.build(0, detail.bbox, new Shape()) as Shape
      }
      const target = { shape: new Shape(), pattern: () => 1, addSimpleGeometry } as unknown as PieceTarget
      new HatchPatternGeometry({ color: '1' }, [{ ...family, dashes }], [loop]).build(target, { clips: [] })
      return shape
    }
    // The period is 3. The line runs from 4,000,001 to 4,000,010, or 1,333,333.6667 to
    // 1,333,336.6667 patterns; with the whole patterns before its start taken off, 0.6667 and
    // 3.6667 remain.
    const { kind, extraFloats } = shapeOf(family.dashes)
    // 4,000,001 is two more than a multiple of three.
    expect([kind, extraFloats[0].toFixed(4), extraFloats[2].toFixed(4)]).toEqual(['dash', '0.6667', '3.6667'])
    // Without dashes in any family the shape is a plain line and needs no way.
    expect(shapeOf([]).kind).toBe('line')
  })
})

describe('colours of joined geometries', () => {
  const run = [at(0, 0), at(1, 0)]
  const [red, white, hex] = ['1', '7', '#ffffff'].map((color) => line(color, ...run))
  const again = line('1', ...run, at(2, 0))

  test('equal neighbours share a range, unless another background tells them apart', () => {
    const geometries = [red, again, new GpuGeometry(), white, hex]
    // The 18 is the count of position numbers: nine vertices of two each, which makes 36 bytes of
    // colour.
    const merged = GpuGeometry.countMergeGeoColorRange(geometries, 18)
    // The two reds have 2 and 3 vertices at 4 bytes each, so they share 0 to 20; the empty
    // geometry adds no range. White comes out the same from '7' and '#ffffff', but '7' depends on
    // the background, so these two stay apart.
    expect(merged.colorRangeArr).toEqual([
      [[255, 0, 0, 255], 0, 20],
      [[255, 255, 255, 255], 20, 28],
      [[255, 255, 255, 255], 28, 36],
    ])
    expect(merged.originColorList).toEqual(['1', '7', '#ffffff'])
    // Bytes 16 to 19 are the last red vertex and 20 to 23 the first white one.
    expect([...merged.colorBuffer.subarray(16, 24)]).toEqual([255, 0, 0, 255, 255, 255, 255, 255])
  })

  test('every vertex keeps its colour, also in groups', () => {
    const moved = GpuGeometry.merge([white, red]).transformBy({ a: 1, b: 0, c: 0, d: 1, tx: 5, ty: 0 })
    const merged = GpuGeometry.mergeGeometriesColorAndPosition([red, new GpuGeometry(), moved])
    expect(merged.positions).toEqual([0, 0, 1, 0, 5, 0, 6, 0, 5, 0, 6, 0])
    // Green alone tells white (255) from red (0). The two red ranges do not join because white
    // lies between them.
    expect(merged.colorRangeArr.map(([[, green], ...bytes]) => [green, ...bytes])).toEqual([
      [0, 0, 8],
      [255, 8, 16],
      [0, 16, 24],
    ])
    expect(merged.colorBuffer).toHaveLength(24)
  })

  test('ranges are written in one colour and back in their own', () => {
    const { colorBuffer, colorRangeArr } = GpuGeometry.countMergeGeoColorRange([red, white], 8)
    // A copy is needed, since the ranges are written into the same buffer.
    const before = [...colorBuffer]
    setColorBufferFromRange(colorBuffer, colorRangeArr, [1, 2, 3, 4])
    expect([...colorBuffer]).toEqual([1, 2, 3, 4, 1, 2, 3, 4, 1, 2, 3, 4, 1, 2, 3, 4])
    setColorBufferFromRange(colorBuffer, colorRangeArr)
    expect([...colorBuffer]).toEqual(before)
  })
})

// A batch must stay below maxLen: 1 and maxLen - 2 fit together, but one more would reach the
// limit and opens the next batch. A geometry that is too large by itself gets its own batch, while
// the open one goes on collecting.
test.each([
  ['one', [maxLen], [[maxLen]]],
  ['a large one goes ahead of the open batch', [1, maxLen, 2], [[maxLen], [1, 2]]],
  ['the limit itself is too much', [1, maxLen - 2, 1], [[1, maxLen - 2], [1]]],
])('batches: %s', (_, counts, expected) => {
  const geometries = counts.map((count) => ({ geometryType: 'line' as const, indexBufferLength: () => count }))
  const batches = splitGeosByIndexLength(geometries)
  expect(batches.map((batch) => batch.map((geometry) => geometry.indexBufferLength()))).toEqual(expected)
})

test('a geometry in another colour than its own goes back to that on another background', () => {
  const { container, store } = emptyContainer(new GpuRenderer('#000000'))
  const marked = line('7', at(0, 0), at(1, 0))
  // Shown in green, but with '7' as its own colour, which is white on black and black on white.
  marked.setColor('#00ff00', '7')
  container.addGeometryToCache(marked)
  container.pushCacheToContainer()
  // The mask leaves out the top byte, so only the three colour bytes are compared.
  const shown = () => [...container.pieces([marked.id])].map((piece) => store.table.getColor(piece) & 0xffffff)
  expect(shown()).toEqual([0x00ff00])
  container.adaptiveBackgroundColor(marked, '#ffffff')
  expect(shown()).toEqual([0x000000])
})

const look = { color: '1', lineWeight: 1 }
const gradient = { type: 'LINEAR', colors: ['1', '2'] }
test.each([
  ['line', line('1', ...square(0, 1))],
  ['meshLine', new NormalLineGeometry({ ...look, lineWeight: 2 }, [square(0, 1)])],
  ['mesh', new MeshGeometry(look, { points: square(0, 1), holes: [] })],
  [
    'textureMesh',
    new MeshGeometry(look, { points: square(0, 1), holes: [] }, gradient, { minX: 0, minY: 0, maxX: 1, maxY: 1 }),
  ],
])('what a container shows of a %s needs its points no more, and is known by its mesh', (kind, geometry) => {
  const { container, store } = emptyContainer(new GpuRenderer('#000000'))
  container.addGeometryToCache(geometry)
  container.pushCacheToContainer()
  // From here on the geometry has no points, so the box and the kind can only come from what the
  // container took over.
  geometry.removeAttr()
  expect(geometry.getPositionBuffer()).toEqual([])
  expect(container.getGeometryBbox(geometry)).toEqual({ minX: 0, minY: 0, maxX: 1, maxY: 1 })
  const [piece] = container.pieces([geometry.id])
  expect(getMeshTypeFromShader(store.meshes.get(store.table.mesh[piece]).kind)).toBe(kind)
})

test('a picture is turned about the corner of its first row, with what it is cut to', () => {
  const picture = new GpuRenderer('#000000').drawImage(
    'md5',
    { position: at(5, 0), width: 4, height: 2 },
    { x: 5, y: 0, width: 1, height: 2 },
  ) as ImageGeometry
  // A quarter turn with a scale of 2: x' = -2y and y' = 2x. The position (5, 0) goes to (0, 10),
  // and both sides double.
  const turned = picture.useGeometry({ a: 0, b: 2, c: -2, d: 0, tx: 0, ty: 0 })
  expect(turned.image).toEqual({ position: at(0, 10), width: 8, height: 4, rotation: Math.PI / 2 })
  // The cut region covers x from 5 to 6 and y from -2 to 0, as rows run downwards from the
  // position. That gives 0 to 4 across and 10 to 12 up.
  expect(turned.bbox).toEqual({ minX: 0, minY: 10, maxX: 4, maxY: 12 })
  expect(picture.image).toEqual({ position: at(5, 0), width: 4, height: 2, rotation: 0 })
})

test('a gradient needs two colours; without any the area is white', () => {
  const mesh = new MeshGeometry({ color: '1' }, { points: square(0, 1), holes: [] })
  const look = (colors: string[]) => {
    // The same mesh is used for all three, so it also has to turn back from a gradient to a plain
    // area.
    mesh.setColor({ type: 'LINEAR', colors })
    return [mesh.geometryType, mesh.color]
  }
  expect([look(['1', '2']), look([]), look(['3'])]).toEqual([
    ['textureMesh', '#ff0000'],
    ['mesh', '#ffffff'],
    ['mesh', '#00ff00'],
  ])
})

test('lists that vertices can be held in', () => {
  // A Node Buffer is a subclass of Uint8Array and has to be reported as one.
  const lists = [new Float32Array(1), new Uint32Array(1), new Int32Array(1), new Uint16Array(1), Buffer.alloc(1)]
  expect([...lists, new Int16Array(1), new Int8Array(1)].map(getBufferType)).toEqual([
    'Float32Array',
    'Uint32Array',
    'Int32Array',
    'Uint16Array',
    'Uint8Array',
    undefined,
    undefined,
  ])
})
