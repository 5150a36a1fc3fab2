import type { Vector3 } from 'three'
import { buildVector3, type Coords } from '../../brep/space/vectors.ts'

/** Unit directions in which a part is measured. */
export interface LocalCS {
  x: Vector3
  y: Vector3
  z: Vector3
}

/** From where a view is drawn: origin, view direction, x direction. */
export type ViewAx2 = [
  originX: number,
  originY: number,
  originZ: number,
  viewX: number,
  viewY: number,
  viewZ: number,
  rightX: number,
  rightY: number,
  rightZ: number,
]

export const ORIGIN: Readonly<Coords> = Object.freeze({ x: 0, y: 0, z: 0 })

export const formatAx2 = (origin: Coords, vDir: Coords, vxDir: Coords): ViewAx2 => [
  origin.x,
  origin.y,
  origin.z,
  vDir.x,
  vDir.y,
  vDir.z,
  vxDir.x,
  vxDir.y,
  vxDir.z,
]

/** A direction turned the other way round; the given one stays. */
export const negated = (direction: Coords) => buildVector3(direction).negate()

export function getIsometricAx2(origin: Coords, { x, y, z }: LocalCS, positive = false): ViewAx2 {
  const angle = positive ? Math.PI / 4 : -Math.PI / 4
  const turnedY = y.clone().applyAxisAngle(x, angle).normalize()
  const turnedZ = z.clone().applyAxisAngle(x, angle).normalize()
  return formatAx2(
    origin,
    turnedZ.applyAxisAngle(turnedY, angle).normalize(),
    x.clone().applyAxisAngle(turnedY, angle).normalize(),
  )
}
