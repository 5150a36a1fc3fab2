import type { Vector3, Matrix4 } from 'three'

/** A right-handed system of unit vectors. */
export interface Frame {
  loc: Vector3
  x: Vector3
  y: Vector3
  z: Vector3
}

/**
 * The surfaces that a face can have. Round ones turn about the z axis of their frame; their normals point away from the
 * material that they would enclose, and a cone widens along z.
 */
export type Surface = { frame: Frame } & (
  | { type: 'plane' }
  | { type: 'cylindricalSurface'; radius: number }
  | { type: 'conicalSurface'; radius: number; semiAngle: number }
  | { type: 'sphericalSurface'; radius: number }
  | { type: 'toroidalSurface'; majorRadius: number; minorRadius: number }
)

/** The stretch of a round surface that a face covers: angle about the axis, and length or angle along it. */
export type Span = [u0: number, u1: number, v0: number, v1: number]

export const frame = (loc: Vector3, z: Vector3, x: Vector3): Frame => ({
  loc: loc.clone(),
  x: x.clone().normalize(),
  y: z.clone().cross(x).normalize(),
  z: z.clone().normalize(),
})

export const placeFrame = ({ loc, x, y, z }: Frame, matrix: Matrix4): Frame => ({
  loc: loc.clone().applyMatrix4(matrix),
  x: x.clone().transformDirection(matrix),
  y: y.clone().transformDirection(matrix),
  z: z.clone().transformDirection(matrix),
})

/** Distance from the axis and height at `v`, and the normal there in the same two directions. */
function profileAt(surface: Surface, v: number): [radius: number, height: number, normalOut: number, normalUp: number] {
  const [sin, cos] = [Math.sin(v), Math.cos(v)]
  switch (surface.type) {
    case 'plane':
      throw new Error('A plane has no axis')
    case 'cylindricalSurface':
      return [surface.radius, v, 1, 0]
    case 'conicalSurface': {
      const [slant, rise] = [Math.sin(surface.semiAngle), Math.cos(surface.semiAngle)]
      return [surface.radius + v * slant, v * rise, rise, -slant]
    }
    case 'sphericalSurface':
      return [surface.radius * cos, surface.radius * sin, cos, sin]
    case 'toroidalSurface':
      return [surface.majorRadius + surface.minorRadius * cos, surface.minorRadius * sin, cos, sin]
  }
}

export function surfaceAt(surface: Surface, u: number, v: number) {
  const { loc, x, y, z } = surface.frame
  const [radius, height, normalOut, normalUp] = profileAt(surface, v)
  const out = x.clone().multiplyScalar(Math.cos(u)).addScaledVector(y, Math.sin(u))
  return {
    point: loc.clone().addScaledVector(out, radius).addScaledVector(z, height),
    normal: out.multiplyScalar(normalOut).addScaledVector(z, normalUp),
  }
}

/** The surface's normal at a point that lies on it. */
export function normalAt(surface: Surface, point: Vector3): Vector3 {
  const { loc, x, y, z } = surface.frame
  if (surface.type === 'plane') return z.clone()
  const offset = point.clone().sub(loc)
  if (surface.type === 'sphericalSurface') return offset.normalize()
  const u = Math.atan2(offset.dot(y), offset.dot(x))
  if (surface.type !== 'toroidalSurface') return surfaceAt(surface, u, 0).normal
  const out = x.clone().multiplyScalar(Math.cos(u)).addScaledVector(y, Math.sin(u))
  return offset.addScaledVector(out, -surface.majorRadius).normalize()
}

export interface SurfaceMeasure {
  area: number
  /** Integral of (point · normal): three times what the face adds to the volume of the body it bounds. */
  flux: number
}

/** By integrating over the span; all that depends on `u` is the direction away from the axis. */
export function measureSpan(surface: Surface, [u0, u1, v0, v1]: Span): SurfaceMeasure {
  const turn = u1 - u0
  const length = v1 - v0
  const cosines = Math.sin(v1) - Math.sin(v0)
  const sines = Math.cos(v0) - Math.cos(v1)
  const squaredCosines = (length + (Math.sin(2 * v1) - Math.sin(2 * v0)) / 2) / 2
  const mixed = (Math.sin(v1) ** 2 - Math.sin(v0) ** 2) / 2

  // The integrals of the normal away from the axis and along it, and that of the point's own offset from the frame.
  let area: number
  let out: number
  let up: number
  let own: number
  switch (surface.type) {
    case 'plane':
      throw new Error('A plane is measured by its outline')
    case 'cylindricalSurface':
      area = surface.radius * length * turn
      out = surface.radius * length
      up = 0
      own = surface.radius * area
      break
    case 'conicalSurface': {
      const [slant, rise] = [Math.sin(surface.semiAngle), Math.cos(surface.semiAngle)]
      const radii = (surface.radius + (slant * (v0 + v1)) / 2) * length
      area = radii * turn
      out = rise * radii
      up = -slant * area
      own = surface.radius * rise * area
      break
    }
    case 'sphericalSurface':
      area = surface.radius ** 2 * cosines * turn
      out = surface.radius ** 2 * squaredCosines
      up = surface.radius ** 2 * mixed * turn
      own = surface.radius * area
      break
    case 'toroidalSurface': {
      const { majorRadius: major, minorRadius: minor } = surface
      area = minor * (major * length + minor * cosines) * turn
      out = minor * (major * cosines + minor * squaredCosines)
      up = minor * (major * sines + minor * mixed) * turn
      own = minor * (major ** 2 * cosines + major * minor * (squaredCosines + length) + minor ** 2 * cosines) * turn
      break
    }
  }
  const { loc, x, y, z } = surface.frame
  const normal = x
    .clone()
    .multiplyScalar(out * (Math.sin(u1) - Math.sin(u0)))
    .addScaledVector(y, out * (Math.cos(u0) - Math.cos(u1)))
    .addScaledVector(z, up)
  return { area, flux: own + loc.dot(normal) }
}
