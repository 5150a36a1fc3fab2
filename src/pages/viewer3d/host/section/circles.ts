import { Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { kindName } from '#viewer3d/model/kinds.ts'
import type { Sheet } from './sheet.ts'

export interface Circle {
  center: Vector3
  radius: number
}

/** Angles and lengths that differ less than this are equal. */
const SAME = 1e-4

/** The circle in which a plane cuts a surface, where it is one. `near` is a point of the outline. */
export function circleIn(record: MeasureData, { plane }: Sheet, near: Vector3): Circle | undefined {
  const { loc = record.center, vDir, radius = 0, SemiAngle = 0, majorRadius = 0, minorRadius = 0 } = record
  if (!loc || !vDir) return undefined
  const at = new Vector3().copy(loc as Vector3)
  const axis = new Vector3().copy(vDir as Vector3)
  const height = plane.distanceToPoint(at)
  const kind = kindName(record.type, false)
  if (kind === 'sphericalSurface') return circle(plane.projectPoint(at, new Vector3()), radius ** 2 - height ** 2)

  const lean = Math.abs(axis.dot(plane.normal))
  if (kind === 'toroidalSurface' && lean < SAME && Math.abs(height) < SAME) {
    // Through the axis: the tube on the side where the outline is.
    const out = near.clone().sub(at)
    out.addScaledVector(axis, -out.dot(axis))
    return circle(at.addScaledVector(out.normalize(), majorRadius), minorRadius ** 2)
  }
  if (1 - lean > SAME ** 2) return undefined
  const along = -height / axis.dot(plane.normal)
  at.addScaledVector(axis, along)
  if (kind === 'cylindricalSurface') return circle(at, radius ** 2)
  if (kind === 'conicalSurface') return circle(at, (radius + along * Math.tan(SemiAngle)) ** 2)
  if (kind !== 'toroidalSurface') return undefined
  const half = Math.sqrt(Math.max(0, minorRadius ** 2 - along ** 2))
  const isInside = near.distanceTo(at) < majorRadius
  return circle(at, (majorRadius + (isInside ? -half : half)) ** 2)
}

const circle = (center: Vector3, square: number): Circle | undefined =>
  square > SAME ** 2 ? { center, radius: Math.sqrt(square) } : undefined
