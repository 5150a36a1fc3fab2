import type { Object3D } from 'three'
import type { MeshData } from '../../model/meshData.ts'

/** What shows the parts as their records say. */
export interface PartDisplay {
  /** What the model group holds. */
  readonly objects: readonly Object3D[]
  /** A part whose triangles came later, or come again. */
  add?(part: MeshData): void
  remove?(part: MeshData): void
  /** Finds the edges of a model that came without. Gives what shows them, once. */
  makeEdges?(): Object3D | undefined
  /** Puts a part where its record says. */
  place(part: MeshData): void
  /** Colour and opacity. */
  paint(part: MeshData): void
  /** Whether it is there at all. */
  show(part: MeshData): void
  dispose(): void
}
