import { type Matrix4, Vector3 } from 'three'
import type { NativeContent } from '#common/protocol/models.ts'
import type { MeshData } from '#viewer3d/model/meshData.ts'
import { loadData } from '#viewer3d/viewer/loading/loadData.ts'

/** With a coordinate system the parts stand as if it were that of the world. */
export function partsOf({ structure }: NativeContent, system?: Matrix4): MeshData[] {
  const parts = [...loadData(structure).meshDataMap.values()]
  if (!system) return parts
  const place = system.clone().invert()
  for (const part of parts) {
    part.placed = part.matrix.clone().premultiply(place)
    part.updatePlace()
  }
  return parts
}

/** The corners of each triangle of a part, where it stands. */
export function* trianglesOf({ mergedMeshes, place }: MeshData): Generator<readonly [Vector3, Vector3, Vector3]> {
  for (const { geometry } of mergedMeshes) {
    const points = geometry.getAttribute('position')
    const count = geometry.index?.count ?? points.count
    const at = (i: number) =>
      new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(place)
    for (let i = 0; i + 2 < count; i += 3) yield [at(i), at(i + 1), at(i + 2)]
  }
}
