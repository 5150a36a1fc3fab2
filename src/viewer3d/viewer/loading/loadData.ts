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
 * Triangles or segments, each with the number of its face or edge at its last corner, by which a picture tells what is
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
  // A corner that belongs to another face already is copied: where it comes from, and whose it is.
  const sources: number[] = []
  const copyOwners: number[] = []
  const lastCopy = new Int32Array(vertexCount).fill(-1)
  const own = (corner: number, face: number) => {
    const vertex = index[corner]
    if (owners[vertex] === -1) owners[vertex] = face
    if (owners[vertex] === face) return
    let copy = lastCopy[vertex]
    if (copy === -1 || copyOwners[copy] !== face) {
      copy = lastCopy[vertex] = sources.length
      sources.push(vertex)
      copyOwners.push(face)
    }
    index[corner] = vertexCount + copy
  }
  const size = isLines ? 2 : 3
  // Without normals of its own, a part is round within a face and sharp between two: they share no corner.
  const isSharp = !isLines && !normals?.length
  let at = 0
  runs.forEach(({ count }, run) => {
    const face = firstFace + run
    for (const end = Math.min(at + count, index.length); at < end; at += size) {
      if (isSharp) {
        own(at, face)
        own(at + 1, face)
      } else if (!isLines) turnToOwn(index, at, owners, face)
      own(at + size - 1, face)
    }
  })
  const spread = (values: Float32Array) => {
    if (!sources.length) return values
    const all = new Float32Array(values.length + 3 * sources.length)
    all.set(values)
    sources.forEach((vertex, i) => {
      for (let c = 0; c < 3; c++) all[values.length + 3 * i + c] = values[3 * vertex + c]
    })
    return all
  }
  const numbers = new Float32Array(vertexCount + sources.length)
  numbers.set(owners)
  numbers.set(copyOwners, vertexCount)

  const geometry = new BufferGeometry()
  geometry.setAttribute('position', new BufferAttribute(spread(floats(points)), 3))
  geometry.setAttribute('faceNumber', new BufferAttribute(numbers, 1))
  const isShort = numbers.length <= 65535
  geometry.setIndex(new BufferAttribute(isShort ? new Uint16Array(index) : index, 1))
  if (isLines) return geometry
  if (isSharp) geometry.computeVertexNormals()
  else geometry.setAttribute('normal', new BufferAttribute(spread(floats(normals ?? [])), 3))
  return geometry
}

/** Begins a triangle at another corner, so that its last one is its face's, or nobody's yet. */
function turnToOwn(index: Uint32Array, at: number, owners: Float32Array, face: number): void {
  const a = index[at]
  const b = index[at + 1]
  const c = index[at + 2]
  const wanted = owners[a] === face || owners[b] === face || owners[c] === face ? face : -1
  if (owners[c] === wanted) return
  if (owners[a] === wanted) index.set([b, c, a], at)
  else if (owners[b] === wanted) index.set([c, a, b], at)
}
