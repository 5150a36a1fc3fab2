import { type GpuGeometry, LeafGeometry } from '../geometry/gpuGeometry.ts'
import { NOWHERE, placed } from '../geometry/placing.ts'
import type { Placement } from '../geometry/target.ts'

/** One leaf of a geometry, where it is used. */
export interface Part {
  leaf: LeafGeometry
  at: Placement
  /** Which entity of a block it belongs to. */
  entity: number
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
