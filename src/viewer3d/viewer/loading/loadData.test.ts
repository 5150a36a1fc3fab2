/*
 * Checks how a structure becomes geometry and numbered records, from single colours up to a whole
 * view that reads an archive. Most cases build on one small sheet of two faces and an edge, given
 * directly, shown again by reference, or packed into a zip file. The expected numbers follow from
 * the order in which parts are walked, so another order of nodes or faces changes them.
 */
import { zipSync } from 'fflate'
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import type { ModelContent } from '../host.ts'
import type { StructureNode } from '#common/protocol/models.ts'
import { packModel } from '#common/protocol/packedModels.ts'
import { openTestView } from '#testing/viewer.ts'
import { parseColor } from '../../model/colors.ts'
import { emptyViewerApi } from '#testing/viewer.ts'
import { createMeshGeo, loadData } from './loadData.ts'

// The hash may be missing, and a fourth pair of digits is the opacity: 80 is 128 of 255.
test.each([
  ['FF0000', { color: '#FF0000', opacity: 1 }],
  ['#FF0000', { color: '#FF0000', opacity: 1 }],
  ['#FF000080', { color: '#FF0000', opacity: 128 / 255 }],
  ['0', undefined],
  [undefined, undefined],
])('the colour %s', (text, expected) => expect(parseColor(text)).toEqual(expected))

/** Two triangles that share an edge, each a face. */
const fold = {
  points: new Float32Array([0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 1]),
  triangles: new Uint16Array([0, 1, 2, 1, 3, 2]),
}
/**
 * Counts are corners in the index, not triangles: "a" owns the first three and "b" the next three.
 */
const faces = [
  { id: 'a', count: 3 },
  { id: 'b', count: 3 },
]
const edges = [{ id: 'e', count: 2 }]
const sheet: StructureNode = {
  id: 'sheet',
  type: 'tSolid',
  faces: [faces],
  triangulations: [fold],
  edges,
  edgeTriangulations: [{ points: fold.points, triangles: [1, 2] }],
}
/**
 * Each row here is a column of the matrix, so the last one holds the shift, x along the first
 * axis.
 */
const columns = (x: number) => [
  [1, 0, 0, 0],
  [0, 1, 0, 0],
  [0, 0, 1, 0],
  [x, 0, 0, 1],
]

test('no vertex serves two faces, so that a picture of numbers tells them apart and their edge stays sharp', () => {
  // Vertices 1 and 2 belong to face 4 already when face 5 comes, so they are copied as 4 and 5 and
  // the index becomes 0, 1, 2, 4, 3, 5.
  const geometry = createMeshGeo(fold, faces, 4)
  const corners = [...geometry.index!.array].map((i) => geometry.getAttribute('faceNumber').getX(i))
  expect(corners).toEqual([4, 4, 4, 5, 5, 5])
  const points = [...geometry.index!.array].map((i) => geometry.getAttribute('position').getX(i))
  expect(points).toEqual([0, 1, 0, 1, 1, 0])
  expect(geometry.getAttribute('normal').getZ(0)).toBe(1)
})

test('faces with normals share their corners, but for the last one of each triangle', () => {
  // It only matters that normals are given. Then just the last corner of a triangle has to carry
  // its face's number, so the second triangle is turned from 1, 3, 2 to 3, 2, 1 instead of copying
  // vertex 2.
  const geometry = createMeshGeo({ ...fold, normals: new Float32Array(12) }, faces, 4)
  expect(geometry.getAttribute('position').count).toBe(4)
  expect([...geometry.index!.array]).toEqual([0, 1, 2, 3, 2, 1])
  expect([2, 5].map((corner) => geometry.getAttribute('faceNumber').getX(geometry.index!.getX(corner)))).toEqual([4, 5])
})

test('a part that is shown again has its own numbers and keys, and the same triangles', () => {
  const root: StructureNode = {
    id: 'root',
    type: 'tCompound',
    name: 'Two',
    subShapes: [sheet, { id: 'again', type: 'tSolid', refId: 'sheet', matrix: columns(10) }],
  }
  const { meshDataMap } = loadData(root)
  expect([...meshDataMap.keys()]).toEqual(['sheet', 'again'])
  const records = [...meshDataMap.values()].flatMap((part) => [...part.faceColorIndex.flat(), ...part.edgeColorIndex])
  // The sheet takes the numbers 1 to 3, two faces and an edge, and its repetition the next three.
  // Offsets begin anew for the edges, which have an index of their own.
  expect(records.map(({ colorIndex, id, offset }) => [colorIndex, id, offset])).toEqual([
    [1, 'a', 0],
    [2, 'b', 3],
    [3, 'e', 0],
    [4, 'again-a', 0],
    [5, 'again-b', 3],
    [6, 'again-e', 0],
  ])
  expect(meshDataMap.get('again')?.box.min.x).toBe(10)
})

test('an unnamed root stands for its first part', () => {
  // The part's own index of 0 gives way to the root's 7, and the root's record is filled rather
  // than replaced.
  const inside = { ...sheet, index: 0 }
  const { meshDataMap } = loadData({ id: 'root', index: 7, type: 'tCompound', subShapes: [inside] })
  expect([...meshDataMap.values()].map(({ id, index }) => [id, index])).toEqual([['sheet', 7]])
})

test('parts that lie in archives get their triangles from there, and their measures when somebody asks', async () => {
  // The archive holds the triangles alone; id and type are added again when it is read.
  const { id, type, ...triangles } = sheet
  const measures = { a: { type: 0, totalArea: 0.5, center: { x: 1, y: 0, z: 0 } }, sheet: { volume: 3 } }
  const archive = zipSync({
    'sheet-part.bin': packModel(triangles),
    'sheet-measurement.json': new TextEncoder().encode(JSON.stringify(measures)),
  })
  const placed = (name: string, x: number): StructureNode => ({
    ...{ id: name, type: 'tSolid', references: ['sheet.stp'], matrix: columns(x) },
  })
  const content: ModelContent = {
    structure: { id: 'hall', type: 'tCompound', name: 'Hall', subShapes: [placed('P7', 0), placed('P8', 20)] },
    splitFiles: { 'sheet.stp': { name: 'sheet.stp' } as never },
    zip: ['1.zip'],
    // The second file is missing in the archive, and counts all the same.
    levelData: [['sheet.stp', 'lost.stp']],
  }
  const progress: number[] = []
  const view = await openTestView(content, [], {
    viewerApi: { ...emptyViewerApi, getBin: async () => archive.slice().buffer },
    setFileProgress: (percent) => progress.push(percent),
  })
  // One of two files is 50 percent, both are 100, and the closing 0 is reported even if reading
  // fails.
  expect(progress).toEqual([50, 100, 0])
  expect(view.sceneView.boxOf('P8').min.x).toBe(20)
  // The sheet is 1 wide, so the parts reach from 0 to 1 and from 20 to 21.
  expect(view.sceneView.box.getSize(new Vector3()).x).toBe(21)
  expect(view.sceneView.measureDataLoaded).toBe(false)
  await view.loadMeasurementData()
  expect([...view.sceneView.measureDataMap.keys()]).toEqual(['P7-a', 'P7', 'P8-a', 'P8'])
  // The centre at 1 in the part file moves by the 20 of P8.
  expect(view.sceneView.measureDataMap.get('P8-a')?.center).toEqual({ x: 21, y: 0, z: 0 })
  expect(view.viewerStore.loading).toBe(false)
})
