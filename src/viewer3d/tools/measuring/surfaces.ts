import { Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { buildVector3, type Coords } from '../../brep/space/vectors.ts'
import type { PickKind } from '../../model/kinds.ts'

/** The whole surface of which a face is a piece. */
export type Surface = { at: Vector3; axis: Vector3 } & (
  | { type: 'plane' }
  | { type: 'cylindricalSurface'; radius: number }
  /** `at` is its tip; it widens along the axis. */
  | { type: 'conicalSurface'; semiAngle: number }
  | { type: 'sphericalSurface'; radius: number }
  | { type: 'toroidalSurface'; majorRadius: number; minorRadius: number }
)

/** A direction square to another one. */
export function across(direction: Vector3): Vector3 {
  const other = Math.abs(direction.x) < 0.9 ? new Vector3(1, 0, 0) : new Vector3(0, 1, 0)
  return other.cross(direction).normalize()
}

/** The tip of a cone that has this radius at a point of its axis. */
export function getTopPt(center: Coords, radius: number, semiAngle: number, axis: Coords): Vector3 {
  const tip = buildVector3(center)
  return radius ? tip.addScaledVector(axis as Vector3, -radius / Math.tan(semiAngle)) : tip
}

/** The surface that a measuring record tells of, standing at a place. */
export function surfaceAt(
  type: PickKind | undefined,
  { radius, SemiAngle: semiAngle, majorRadius, minorRadius }: MeasureData,
  at: Vector3,
  axis: Vector3,
): Surface | undefined {
  if (type === 'plane') return { type, at, axis }
  if ((type === 'cylindricalSurface' || type === 'sphericalSurface') && radius) return { type, at, axis, radius }
  if (type === 'conicalSurface' && semiAngle)
    return { type, at: getTopPt(at, radius ?? 0, semiAngle, axis), axis, semiAngle }
  if (type === 'toroidalSurface' && majorRadius && minorRadius) return { type, at, axis, majorRadius, minorRadius }
  return undefined
}

/** The point of a surface that is nearest to another one. */
export function nearestOnSurface(surface: Surface, point: Vector3): Vector3 {
  const { at, axis } = surface
  const offset = point.clone().sub(at)
  const height = offset.dot(axis)
  if (surface.type === 'plane') return point.clone().addScaledVector(axis, -height)
  if (surface.type === 'sphericalSurface') return at.clone().addScaledVector(unit(offset, axis), surface.radius)
  const out = offset.addScaledVector(axis, -height)
  const distance = out.length()
  unit(out, axis)
  const onProfile = (radius: number, along: number) =>
    at.clone().addScaledVector(out, radius).addScaledVector(axis, along)
  if (surface.type === 'cylindricalSurface') return onProfile(surface.radius, height)
  if (surface.type === 'conicalSurface') {
    const [sin, cos] = [Math.sin(surface.semiAngle), Math.cos(surface.semiAngle)]
    const along = Math.max(0, distance * sin + height * cos)
    return onProfile(along * sin, along * cos)
  }
  const { majorRadius, minorRadius } = surface
  const away = Math.hypot(distance - majorRadius, height)
  if (!away) return onProfile(majorRadius + minorRadius, 0)
  const share = minorRadius / away
  return onProfile(majorRadius + (distance - majorRadius) * share, height * share)
}

/** On the axis every direction is as near. */
const unit = (vector: Vector3, axis: Vector3) =>
  vector.lengthSq() > 1e-18 ? vector.normalize() : vector.copy(across(axis))
