/*
 * Copies the stretch of a merged index that a record names into a geometry of its own, then tags
 * the new object with the record's keys, its measures and the place of the merged one. The result
 * is also put in the part's own list of faces or edges, which is what `clearSingleMesh` walks to
 * free it, so each call adds another entry.
 */
import { BufferAttribute, BufferGeometry, LineBasicMaterial, LineSegments, Mesh } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { DEFAULT_LINE_COLOR } from '../../model/colors.ts'
import { kindName } from '../../model/kinds.ts'
import type { ColorIndex, EdgeLine, FaceMesh, MeshData } from '../../model/meshData.ts'

/** Cuts a single face or edge out of the merged triangles or lines of its part. */
export function createMeshByColorIndex(
  part: MeshData | undefined,
  record: ColorIndex,
  measureData?: MeasureData,
): FaceMesh | EdgeLine | undefined {
  const merged = part && (record.isEdge ? part.mergedEdges : part.mergedMeshes)[record.subIndex]
  if (!merged) return undefined
  const single = record.isEdge
    ? createSingleLine(merged as EdgeLine, record, measureData)
    : createSingleFace(merged as FaceMesh, record, measureData)
  ;(record.isEdge ? part.edges : part.faces).push(single as never)
  return single
}

export function createSingleLine(merged: EdgeLine, record: ColorIndex, measureData?: MeasureData): EdgeLine {
  const line = new LineSegments(cut(merged.geometry, record), new LineBasicMaterial({ color: DEFAULT_LINE_COLOR }))
  line.frustumCulled = false
  return describe(line as EdgeLine, merged, record, measureData, DEFAULT_LINE_COLOR)
}

/**
 * Shares the material of the merged mesh, so a change to it shows on the whole mesh.
 */
const createSingleFace = (merged: FaceMesh, record: ColorIndex, measureData?: MeasureData): FaceMesh =>
  describe(new Mesh(cut(merged.geometry, record), merged.material) as FaceMesh, merged, record, measureData)

/**
 * `offset` and `count` are in index entries, not vertices: offset 6 and count 3 read entries 6, 7
 * and 8 and fill vertices 0 to 2. Corners that triangles share are written once for each use,
 * hence the plain running index. The source must be indexed.
 */
function cut(source: BufferGeometry, { offset, count }: ColorIndex): BufferGeometry {
  const geometry = new BufferGeometry()
  const index = source.index as BufferAttribute
  for (const name of ['position', 'normal']) {
    const from = source.getAttribute(name)
    if (!from) continue
    const values = new Float32Array(count * 3)
    for (let i = 0; i < count; i++)
      for (let c = 0; c < 3; c++) values[3 * i + c] = from.getComponent(index.getX(offset + i), c)
    geometry.setAttribute(name, new BufferAttribute(values, 3))
  }
  geometry.setIndex(Array.from({ length: count }, (_, i) => i))
  geometry.computeBoundingBox()
  geometry.computeBoundingSphere()
  return geometry
}

function describe<T extends FaceMesh | EdgeLine>(
  single: T,
  merged: FaceMesh | EdgeLine,
  record: ColorIndex,
  measureData?: MeasureData,
  originColor = merged.originColor,
): T {
  Object.assign(single, {
    originColor,
    occId: record.id,
    solidId: record.parentId,
    topoIndex: record.index,
    measureData: measureData && structuredClone(measureData),
    specificType: kindName(measureData?.type, record.isEdge),
    vertices: measureData?.vertices,
  })
  // Position, rotation and scale stay at their defaults, so an automatic update would overwrite
  // the copied place.
  single.matrixAutoUpdate = false
  single.matrix.copy(merged.matrixWorld)
  single.matrixWorld.copy(merged.matrixWorld)
  return single
}
