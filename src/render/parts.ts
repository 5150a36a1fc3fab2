import { Matrix } from '#geometry/matrix.ts'
import { transformClip } from './clip.ts'
import { type GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import type { Placement } from './geometry/target.ts'

/** One leaf of a geometry, where it is used. */
export interface Part {
  leaf: LeafGeometry
  at: Placement
  /** Which entity of a block it belongs to. */
  entity: number
}

export const NOWHERE: Placement = { clips: [] }

function placed({ transform, mask }: GpuGeometry, at: Placement): Placement {
  if (!transform && !mask) return at
  const clip = mask && (at.matrix ? transformClip(mask, at.matrix) : mask)
  return {
    matrix: transform && at.matrix ? Matrix.create(at.matrix).append(transform) : (transform ?? at.matrix),
    clips: clip ? [...at.clips, clip] : at.clips,
  }
}

/**
 * The leaves of a geometry from bottom to top. Entities of a block keep their order; the parts of one entity are sorted
 * by kind.
 */
export function partsOf(geometry: GpuGeometry): Part[] {
  const parts: Part[] = []
  let entity = 0
  const visit = (one: GpuGeometry, outer: Placement) => {
    if (one.isEntity) entity++
    const at = placed(one, outer)
    if (one instanceof LeafGeometry) parts.push({ leaf: one, at, entity })
    else for (const child of one.geometries) visit(child, at)
    if (one.isEntity) entity++
  }
  visit(geometry, NOWHERE)
  return parts.sort((a, b) => a.entity - b.entity || a.leaf.rank - b.leaf.rank)
}
