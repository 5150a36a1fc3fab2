import { Vector3 } from 'three'
import type { Surface } from '#viewer3d/tools/measuring/surfaces.ts'
import type { Sheet } from './sheet.ts'

export interface Ellipse {
  center: Vector3
  /** The direction of the longer radius. */
  along: Vector3
  major: number
  minor: number
}

/** Less than this the plane leans from a circle, or from the axis. */
const SAME = 1e-4

/** The ellipse in which a plane cuts a cylinder or cone askew. */
export function ellipseIn(surface: Surface, { plane }: Sheet): Ellipse | undefined {
  const { at, axis } = surface
  const lean = axis.dot(plane.normal)
  const along = axis.clone().addScaledVector(plane.normal, -lean)
  const sine = along.length()
  if (sine < SAME || Math.abs(lean) < SAME) return undefined
  along.divideScalar(sine)
  const height = plane.distanceToPoint(at)
  if (surface.type === 'cylindricalSurface') {
    const center = at.clone().addScaledVector(axis, -height / lean)
    return { center, along, major: surface.radius / Math.abs(lean), minor: surface.radius }
  }
  if (surface.type !== 'conicalSurface') return undefined
  // With u along and v across it, from the foot of the tip: v² + a (u - middle)² = square.
  const wide = 1 + Math.tan(surface.semiAngle) ** 2
  const a = 1 - wide * sine ** 2
  if (a < SAME) return undefined
  const middle = (-wide * height * lean * sine) / a
  const square = a * middle ** 2 - height ** 2 * (1 - wide * lean ** 2)
  if (square <= 0) return undefined
  const center = plane.projectPoint(at, new Vector3()).addScaledVector(along, middle)
  return { center, along, major: Math.sqrt(square / a), minor: Math.sqrt(square) }
}
