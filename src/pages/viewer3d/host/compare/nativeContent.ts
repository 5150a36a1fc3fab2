/*
 * Brings a loaded model into one common form, a structure tree with triangles and edges, so that
 * two models can be compared. Binary or text mesh files are parsed into a scene group, and its
 * meshes become parts under one compound; content that already has a structure passes through as
 * it is. A second step copies such content with a prefix on its keys, which keeps the ids of two
 * models apart in one tree.
 */
import { type BufferGeometry, type Color, type Group, type Material, type Matrix4, Mesh, Vector3 } from 'three'
import type { MeasureData, NativeContent, StructureNode } from '#common/protocol/models.ts'
import type { TriangulationRun } from '#common/protocol/solids.ts'
import type { ModelContent } from '#viewer3d/viewer/host.ts'
import { type FilePlace, parseGlb, parseObj, parseStl } from '#viewer3d/viewer/loading/meshFiles.ts'
import { edgesOfAll } from '#viewer3d/viewer/loading/sharpEdges.ts'
import { materialsOf } from '#viewer3d/viewer/materials.ts'

/** Content in the system's own form, whatever a model came as. Each mesh of a file becomes a part without faces. */
export async function nativeContent(content: ModelContent, place?: FilePlace): Promise<NativeContent | undefined> {
  if (content.glbData) return contentOfFile(await parseGlb(content.glbData, place))
  if (content.objData) return contentOfFile(await parseObj(content.objData, place))
  if (content.stlData) return contentOfFile(await parseStl(content.stlData, place))
  // Undefined when there is neither a file nor a structure.
  return content.structure && { ...content, structure: content.structure }
}

const countTo = (length: number) => Uint32Array.from({ length }, (_, i) => i)

function pointsOf(geometry: BufferGeometry, place: Matrix4): Float32Array {
  const positions = geometry.getAttribute('position')
  const points = new Float32Array(3 * positions.count)
  const point = new Vector3()
  for (let i = 0; i < positions.count; i++)
    point
      .fromBufferAttribute(positions, i)
      .applyMatrix4(place)
      .toArray(points, 3 * i)
  return points
}

/** Lines and points have nothing that could be compared. */
function contentOfFile(file: Group): NativeContent | undefined {
  // The points below are placed by `matrixWorld`, which three.js doesn't refresh by itself when a
  // parent or a position changes.
  file.updateMatrixWorld(true)
  const subShapes: StructureNode[] = []
  const meshes: Mesh[] = []
  file.traverse((object) => {
    if (object instanceof Mesh) meshes.push(object)
  })
  if (!meshes.length) return undefined
  const known = edgesOfAll(meshes.map(({ geometry }) => geometry))
  for (const object of meshes) {
    const { geometry, matrixWorld, name } = object
    const points = pointsOf(geometry, matrixWorld)
    // Without an index each three points in a row make a triangle: 6 points fill 18 numbers and
    // give the corners 0 to 5.
    const triangles = geometry.index?.array ?? countTo(points.length / 3)
    const edges = known.get(geometry)
    // Edges take the same matrix as the triangles, so both stay in world coordinates. A geometry
    // without edges leaves the edge fields out.
    const ends = edges && pointsOf(edges, matrixWorld)
    const index = subShapes.length + 1
    const id = `part-${index}`
    // A part has one colour, so of several materials the first decides.
    const [material] = materialsOf(object) as (Material & { color?: Color })[]
    subShapes.push({
      ...{ id, index, name: name || id, type: 'tSolid', color: material?.color?.getHexString() },
      faces: [[{ id: `${id}-all`, count: triangles.length }]],
      triangulations: [{ points, triangles }],
      ...(ends && {
        edges: [{ id: `${id}-edges`, count: ends.length / 3 }],
        edgeTriangulations: [{ points: ends, triangles: countTo(ends.length / 3) }],
      }),
    })
  }
  return { structure: { id: 'file', type: 'tCompound', name: 'file', subShapes } }
}

/** The same content with keys of its own, so that it can stand beside another. */
export function withPrefix(prefix: string, content: NativeContent): NativeContent {
  // An absent key stays absent, or it would become a text ending in "undefined".
  const own = (key: string | undefined) => (key === undefined ? undefined : prefix + key)
  const runs = (list: readonly TriangulationRun[]) => list.map((run) => ({ ...run, id: prefix + run.id }))
  // Goes down the whole tree. The triangulations are shared with the given content, not copied.
  const node = (shape: StructureNode): StructureNode => ({
    ...shape,
    id: prefix + shape.id,
    occId: own(shape.occId),
    refId: own(shape.refId),
    faces: shape.faces?.map(runs),
    edges: shape.edges && runs(shape.edges),
    subShapes: shape.subShapes?.map(node),
  })
  const records = (list: readonly MeasureData[] = []) =>
    list.map((record) => ({ ...record, occId: own(record.occId), solidId: own(record.solidId) }))
  const { faces, edges, solids, measureData = {}, structure } = content
  // Only these five fields are carried over. Missing lists come out empty.
  return {
    structure: node(structure),
    faces: records(faces),
    edges: records(edges),
    solids: records(solids),
    measureData: Object.fromEntries(Object.entries(measureData).map(([key, record]) => [prefix + key, record])),
  }
}
