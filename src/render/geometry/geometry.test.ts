import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/types.ts'
import { emptyContainer } from '#testing/container.ts'
import { GpuRenderer } from '../renderer.ts'
import { GpuGeometry } from './gpuGeometry.ts'
import { maxLen, setColorBufferFromRange, splitGeosByIndexLength } from './merging.ts'
import { MeshGeometry } from './meshGeometry.ts'
import { NormalLineGeometry } from './normalLineGeometry.ts'
import { getBufferType } from './vertexList.ts'

const at = (x: number, y: number): Point => ({ x, y })
const square = (min: number, max: number) => [at(min, min), at(max, min), at(max, max), at(min, max)]
const line = (color: string, ...points: Point[]) => new NormalLineGeometry({ color, lineWeight: 1 }, [points])
const numbersOf = (geometry: GpuGeometry) => [geometry.getPositionBuffer(), geometry.getIndexBuffer()]

describe('geometries in numbers', () => {
  test('vertices lie where the geometry is shown; joined ones keep their order', () => {
    const first = line('1', at(0, 0), at(1, 0), at(1, 1))
    const second = line('2', at(5, 5), at(6, 5)).transformBy({ a: 0, b: 1, c: -1, d: 0, tx: 0, ty: 0 })
    const both = GpuGeometry.merge([first, second])
    expect(numbersOf(both)).toEqual([
      [0, 0, 1, 0, 1, 1, -5, 5, -5, 6],
      [0, 1, 1, 2, 3, 4],
    ])
    expect(GpuGeometry.mergerIndex([first, second])).toEqual(both.getIndexBuffer())
    expect([both.bbox, second.getFirstPoint()]).toEqual([{ minX: -5, minY: 0, maxX: 1, maxY: 6 }, at(-5, 5)])
    // A further use somewhere else leaves the first one where it is.
    expect(both.useGeometry({ a: 2, b: 0, c: 0, d: 2, tx: 1, ty: 0 }).getFirstPoint()).toEqual(at(1, 0))
    expect([both.getFirstPoint(), first.getFirstPoint()]).toEqual([at(0, 0), at(0, 0)])
  })

  test('a hatch is its lines, cut to what masks it', () => {
    const renderer = new GpuRenderer('#000000')
    const patterns = [{ angle: 0, base: at(0, 1), offset: at(0, 5), dashes: [] }]
    const hatch = renderer.drawHatchPattern({ patterns, loops: [square(0, 10)] } as never, {}) as GpuGeometry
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
    expect([...numbersOf(geometry), geometry.getFirstPoint()]).toEqual([[], [], at(0, 0)])
  })
})

describe('colours of joined geometries', () => {
  const run = [at(0, 0), at(1, 0)]
  const [red, white, hex] = ['1', '7', '#ffffff'].map((color) => line(color, ...run))
  const again = line('1', ...run, at(2, 0))

  test('equal neighbours share a range, unless another background tells them apart', () => {
    const geometries = [red, again, new GpuGeometry(), white, hex]
    const merged = GpuGeometry.countMergeGeoColorRange(geometries, 18)
    expect(merged.colorRangeArr).toEqual([
      [[255, 0, 0, 255], 0, 20],
      [[255, 255, 255, 255], 20, 28],
      [[255, 255, 255, 255], 28, 36],
    ])
    expect(merged.originColorList).toEqual(['1', '7', '#ffffff'])
    expect([...merged.colorBuffer.subarray(16, 24)]).toEqual([255, 0, 0, 255, 255, 255, 255, 255])
  })

  test('ranges are written in one colour and back in their own', () => {
    const { colorBuffer, colorRangeArr } = GpuGeometry.countMergeGeoColorRange([red, white], 8)
    const before = [...colorBuffer]
    setColorBufferFromRange(colorBuffer, colorRangeArr, [1, 2, 3, 4])
    expect([...colorBuffer]).toEqual([1, 2, 3, 4, 1, 2, 3, 4, 1, 2, 3, 4, 1, 2, 3, 4])
    setColorBufferFromRange(colorBuffer, colorRangeArr)
    expect([...colorBuffer]).toEqual(before)
  })
})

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
  marked.setColor('#00ff00', '7')
  container.addGeometryToCache(marked)
  container.pushCacheToContainer()
  const shown = () => [...container.pieces([marked.id])].map((piece) => store.table.getColor(piece) & 0xffffff)
  expect(shown()).toEqual([0x00ff00])
  container.adaptiveBackgroundColor(marked, '#ffffff')
  expect(shown()).toEqual([0x000000])
})

test('a gradient needs two colours; without any the area is white', () => {
  const mesh = new MeshGeometry({ color: '1' }, { points: square(0, 1), holes: [] })
  const look = (colors: string[]) => {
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
