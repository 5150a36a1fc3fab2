import type { ColorIndex, MeshData, ModelObject } from '../../model/meshData.ts'

/** Something that can be picked: a face or edge of a part, a part without faces, or an object that a tool shows. */
export interface Pickable {
  part?: MeshData
  record?: ColorIndex
  object?: ModelObject
}

/** How near a pointer has to come to an edge, in pixels. */
export const HALF_THRESHOLD = 5
