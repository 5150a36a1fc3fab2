import { Matrix } from '#geometry/matrix.ts'
import { transformClip } from './clip.ts'
import { type GpuGeometry, GroupGeometry, LeafGeometry, type Placement } from './geometry.ts'

/** One leaf of a geometry, where it is used. */
export interface Part {
  leaf: LeafGeometry
  at: Placement
  /** Which entity of a block it belongs to. */
  entity: number
}

export const NOWHERE: Placement = { clips: [] }

/**
 * The leaves of a geometry from bottom to top. Entities of a block keep their order; the parts of one entity are sorted
 * by kind.
 */
export function partsOf(geometry: GpuGeometry): Part[] {
  const parts: Part[] = []
  let entity = 0
  const visit = (one: GpuGeometry, at: Placement) => {
    if (one.isEntity) entity++
    if (one instanceof LeafGeometry) parts.push({ leaf: one, at, entity })
    else if (one instanceof GroupGeometry) {
      const clip = one.clip && (at.matrix ? transformClip(one.clip, at.matrix) : one.clip)
      const inner = {
        matrix: one.matrix && at.matrix ? Matrix.create(at.matrix).append(one.matrix) : (one.matrix ?? at.matrix),
        clips: clip ? [...at.clips, clip] : at.clips,
      }
      for (const child of one.children) visit(child, inner)
    }
    if (one.isEntity) entity++
  }
  visit(geometry, NOWHERE)
  return parts.sort((a, b) => a.entity - b.entity || a.leaf.rank - b.leaf.rank)
}
