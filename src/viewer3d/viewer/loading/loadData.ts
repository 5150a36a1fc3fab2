import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Group,
  LineBasicMaterial,
  LineSegments,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
} from 'three'
import type { MeasureData, SplitFile, StructureNode, Triangulation } from '#common/protocol/models.ts'
import type { TriangulationRun } from '#common/protocol/solids.ts'
import { DEFAULT_FACE_COLOR, DEFAULT_LINE_COLOR, parseColor } from '../../model/colors.ts'
import {
  type ColorIndex,
  type EdgeLine,
  type FaceMesh,
  MeshData,
  type StructureMeshData,
} from '../../model/meshData.ts'
import { placedKey, placeMeasure } from './placeMeasure.ts'

/** Deals the numbers by which faces and edges are found again in a picture. 0 is its background. */
export class PickNumbers {
  private next = 1

  take(count: number): number {
    this.next += count
    return this.next - count
  }
}

export interface LoadOptions {
  /** Measures by face, edge and solid; those of parts that are placed again are added. */
  measureDataDict?: Map<string, MeasureData>
  splitFiles?: Record<string, SplitFile>
  zip?: string[]
  levelData?: string[][]
  /** Those of the viewer, where several structures are shown together. */
  numbers?: PickNumbers
}

const containers = new Set(['tShell', 'tSolid', 'tCompSolid', 'tCompound'])

export const matrixOf = (columns?: readonly (readonly number[])[]): Matrix4 =>
  columns ? new Matrix4().fromArray(columns.flat()) : new Matrix4()

/**
 * Makes a record of every solid with triangles and of every node that shows one of them again. The objects share
 * geometry and materials; the scene view draws them in batches.
 */
export function loadData(structure: StructureNode, options: LoadOptions = {}): StructureMeshData {
  const { splitFiles, zip, levelData, measureDataDict, numbers = new PickNumbers() } = options
  const meshDataMap = new Map<string, MeshData>()
  const materials = new Materials()
  const group = new Group()
  let color: string | undefined
  let index = 0

  const root = initMap(structure)
  meshDataMap.set(root.id, root)
  const register = (node: StructureNode) => {
    const known = meshDataMap.get(node.id)
    // The root's record waits for the triangles of its only part.
    if (known && !known.mergedMeshes.length && !known.mergedEdges.length && !node.matrix) return known
    const made = new MeshData(node.id, node.index ?? index, matrixOf(node.matrix), node.references)
    meshDataMap.set(node.id, made)
    return made
  }

  const walk = (node: StructureNode) => {
    if (containers.has(node.type)) {
      color = parseColor(node.color)?.color
      index = node.index ?? 0
    }
    if (node.refId !== undefined) {
      const source = meshDataMap.get(node.refId)
      const part = register(node)
      if (source) {
        createRefMesh(source, part, numbers)
        if (measureDataDict) placeMeasures(source, part, measureDataDict)
      }
    } else if (node.triangulations?.length || node.edgeTriangulations?.length) {
      createMeshes(node, register(node), numbers, materials, color)
    } else if (node.references) register(node)
    for (const child of node.subShapes ?? []) walk(child)
  }
  walk(structure)
  if (!root.mergedMeshes.length && !root.mergedEdges.length && !root.references) meshDataMap.delete(root.id)

  return { meshDataMap, topoMeshes: new Map(), group, splitFiles, zip, levelData }
}

/** The record of the root. An unnamed one stands for its first sub-node. */
export function initMap({ id, index = 0, name, subShapes }: StructureNode): MeshData {
  const first = name ? undefined : subShapes?.[0]
  return new MeshData(first?.id ?? id, first?.index || index)
}

/** The same geometry at another place, with numbers and keys of its own. */
export function createRefMesh(source: MeshData, part: MeshData, numbers: PickNumbers): void {
  const shift = numbers.take(countOf(source)) - source.pickNumber
  part.pickNumber = source.pickNumber + shift
  const again = (record: ColorIndex): ColorIndex => ({
    ...record,
    colorIndex: record.colorIndex + shift,
    id: `${part.id}-${record.id}`,
    parentId: part.id,
  })
  source.refCount++
  source.mergedMeshes.forEach((mesh, i) => {
    const copy = tag(new Mesh(mesh.geometry, mesh.material) as FaceMesh, part.id, mesh.originColor)
    part.addMesh(copy, source.faceColorIndex[i].map(again))
  })
  source.mergedEdges.forEach((lines, i) => {
    const copy = tag(new LineSegments(lines.geometry, lines.material) as EdgeLine, part.id, lines.originColor)
    part.addEdges(copy, i === 0 ? source.edgeColorIndex.map(again) : [])
  })
}

function placeMeasures(source: MeshData, part: MeshData, measures: Map<string, MeasureData>): void {
  const way = source.matrix.clone().invert().premultiply(part.matrix)
  for (const id of [
    source.id,
    ...source.faceColorIndex.flat().map(({ id }) => id),
    ...source.edgeColorIndex.map(({ id }) => id),
  ]) {
    const record = measures.get(id)
    if (record) measures.set(placedKey(part.id, id, record), placeMeasure(record, way))
  }
}

/** What a part is found by; one that says nothing of its faces needs a number as well. */
const countOf = (part: MeshData) =>
  Math.max(1, part.faceColorIndex.reduce((sum, faces) => sum + faces.length, 0) + part.edgeColorIndex.length)

export function createMeshes(
  node: StructureNode,
  part: MeshData,
  numbers: PickNumbers,
  materials = new Materials(),
  color = parseColor(node.color)?.color,
): void {
  const faceCount = (node.faces ?? []).reduce((sum, faces) => sum + faces.length, 0)
  part.pickNumber = numbers.take(Math.max(1, faceCount + (node.edges?.length ?? 0)))
  let done = 0
  const recordsOf = (runs: readonly TriangulationRun[], subIndex: number, isEdge: boolean) => {
    let offset = 0
    return runs.map(({ id, count }, i): ColorIndex => {
      const record = {
        colorIndex: part.pickNumber + done + i,
        id,
        parentId: part.id,
        index: done + i,
        subIndex,
        isEdge,
        offset,
        count,
      }
      offset += count
      return record
    })
  }
  node.triangulations?.forEach((triangulation, i) => {
    const runs = node.faces?.[i] ?? []
    const mesh = createMergedMesh(createMeshGeo(triangulation, runs, done), materials, color)
    part.addMesh(tag(mesh, part.id, mesh.originColor), recordsOf(runs, i, false))
    done += runs.length
  })
  const [lines] = node.edgeTriangulations ?? []
  if (!lines) return
  const edges = createLineSegments(createMeshGeo(lines, node.edges ?? [], done, true), materials)
  part.addEdges(tag(edges, part.id, edges.originColor), recordsOf(node.edges ?? [], 0, true))
}

function tag<T extends FaceMesh | EdgeLine>(object: T, solidId: string, originColor?: string): T {
  return Object.assign(object, { solidId, originColor })
}

/** Parts of one colour share their material. */
export class Materials {
  private readonly faces = new Map<string, MeshStandardMaterial>()
  readonly edges = new LineBasicMaterial({ color: DEFAULT_LINE_COLOR })

  face(color: string): MeshStandardMaterial {
    let material = this.faces.get(color)
    if (!material) this.faces.set(color, (material = createMeshMaterial(color)))
    return material
  }
}

export const createMeshMaterial = (color: string): MeshStandardMaterial =>
  new MeshStandardMaterial({ color, side: DoubleSide, roughness: 0.35, metalness: 0.15 })

export function createMergedMesh(geometry: BufferGeometry, materials: Materials, color = DEFAULT_FACE_COLOR): FaceMesh {
  return Object.assign(new Mesh(geometry, materials.face(color)), { originColor: color }) as FaceMesh
}

export function createLineSegments(geometry: BufferGeometry, materials: Materials): EdgeLine {
  const edges = Object.assign(new LineSegments(geometry, materials.edges), { originColor: DEFAULT_LINE_COLOR })
  edges.renderOrder = 1
  return edges as EdgeLine
}

const floats = (values: ArrayLike<number>) => (values instanceof Float32Array ? values : new Float32Array(values))

/**
 * Triangles or segments with the number of its face or edge at every vertex, which is how a picture tells what is
 * where. `firstFace` is that of the first run within its part.
 */
export function createMeshGeo(
  { points, triangles, normals }: Triangulation,
  runs: readonly TriangulationRun[] = [],
  firstFace = 0,
  isLines = false,
): BufferGeometry {
  const vertexCount = points.length / 3
  const owners = new Float32Array(vertexCount).fill(-1)
  const index = new Uint32Array(triangles)
  // Vertices that a second face uses too, as pairs: where they come from, and whose they are.
  const copies: number[] = []
  const copyOf = new Map<number, number>()
  let at = 0
  runs.forEach(({ count }, i) => {
    const face = firstFace + i
    copyOf.clear()
    for (const end = Math.min(at + count, index.length); at < end; at++) {
      const vertex = index[at]
      if (owners[vertex] === -1) owners[vertex] = face
      if (owners[vertex] === face) continue
      let copy = copyOf.get(vertex)
      if (copy === undefined) {
        copy = vertexCount + copies.length / 2
        copyOf.set(vertex, copy)
        copies.push(vertex, face)
      }
      index[at] = copy
    }
  })
  const spread = (values: Float32Array, size: number) => {
    if (!copies.length) return values
    const all = new Float32Array(values.length + (copies.length / 2) * size)
    all.set(values)
    for (let i = 0; i < copies.length; i += 2)
      for (let c = 0; c < size; c++) all[values.length + (i / 2) * size + c] = values[copies[i] * size + c]
    return all
  }
  const numbers = spread(owners, 1)
  for (let i = 0; i < copies.length; i += 2) numbers[vertexCount + i / 2] = copies[i + 1]

  const geometry = new BufferGeometry()
  geometry.setAttribute('position', new BufferAttribute(spread(floats(points), 3), 3))
  geometry.setAttribute('faceNumber', new BufferAttribute(numbers, 1))
  const isShort = numbers.length <= 65535
  geometry.setIndex(new BufferAttribute(isShort ? new Uint16Array(index) : index, 1))
  if (isLines) return geometry
  if (normals?.length) geometry.setAttribute('normal', new BufferAttribute(spread(floats(normals), 3), 3))
  // Round within a face and sharp between two, since they share no vertex.
  else geometry.computeVertexNormals()
  return geometry
}
