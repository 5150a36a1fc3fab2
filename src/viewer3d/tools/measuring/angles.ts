import type { Vector3 } from 'three'
import { getIntersectionBetweenLineAndLine } from './closestPair.ts'
import { across } from './surfaces.ts'

/** A straight edge, an axis or a flat face, with the place where it was picked. */
export type Slope = { picked: Vector3; at: Vector3 } & ({ line: Vector3 } | { normal: Vector3 })

/** Two arms from a corner. */
export interface AngleRecord {
  /** Degrees. */
  angle: number
  corner: Vector3
  arms: [Vector3, Vector3]
}

/** Degrees; what is less leaning counts as parallel. */
const LEAST = 0.01
/** A place that is nearer to the corner tells no direction. */
const BESIDE = 0.01

/** The angle on the side where both were picked, as a protractor between them would show it; nothing for parallel ones. */
export function angleBetween(a: Slope, b: Slope): AngleRecord | undefined {
  if ('normal' in a && 'line' in b) {
    const turned = angleBetween(b, a)
    return turned && { ...turned, arms: [turned.arms[1], turned.arms[0]] }
  }
  const found = 'normal' in a ? ofPlanes(a, b as PlaneSlope) : 'normal' in b ? ofLineAndPlane(a, b) : ofLines(a, b)
  if (!found) return undefined
  const [u, v] = found.arms
  const angle = (u.angleTo(v) * 180) / Math.PI
  if (angle <= LEAST || 180 - angle <= LEAST) return undefined
  return { angle, corner: found.corner, arms: [u, v] }
}

type LineSlope = Extract<Slope, { line: Vector3 }>
type PlaneSlope = Extract<Slope, { normal: Vector3 }>
type Corner = Omit<AngleRecord, 'angle'>

/** Along a line from a point on it to beside the picked place. */
function armAlong({ picked, line }: LineSlope, from: Vector3): Vector3 {
  const length = picked.clone().sub(from).dot(line)
  return line.clone().multiplyScalar(Math.abs(length) > BESIDE ? length : 1)
}

function ofLines(a: LineSlope, b: LineSlope): Corner | undefined {
  const ends = (slope: LineSlope) => [slope.at, slope.at.clone().add(slope.line)]
  const corner = getIntersectionBetweenLineAndLine([...ends(a), ...ends(b)])
  const other = getIntersectionBetweenLineAndLine([...ends(b), ...ends(a)])
  return corner && other && { corner, arms: [armAlong(a, corner), armAlong(b, other)] }
}

function ofLineAndPlane(a: LineSlope, { at, normal }: PlaneSlope): Corner | undefined {
  const slope = a.line.dot(normal)
  if (Math.abs(slope) < 1e-6) return undefined
  const corner = a.at.clone().addScaledVector(a.line, at.clone().sub(a.at).dot(normal) / slope)
  const arm = armAlong(a, corner)
  const inPlane = arm.clone().addScaledVector(normal, -arm.dot(normal))
  // A line that stands upright has no shadow.
  if (inPlane.length() < 1e-6 * arm.length()) inPlane.copy(across(normal)).setLength(arm.length())
  return { corner, arms: [arm, inPlane] }
}

function ofPlanes(a: PlaneSlope, b: PlaneSlope): Corner | undefined {
  const common = a.normal.clone().cross(b.normal)
  if (common.length() < 1e-6) return undefined
  common.normalize()
  // Down the first plane to the second one.
  const down = a.normal.clone().cross(common)
  const way = b.at.clone().sub(a.picked).dot(b.normal) / down.dot(b.normal)
  const corner = a.picked.clone().addScaledVector(down, way)
  const armIn = ({ picked, at, normal }: PlaneSlope) => {
    const inward = normal.clone().cross(common)
    const [length, spare] = [picked, at].map((place) => place.clone().sub(corner).dot(inward))
    const reach = Math.abs(length) > BESIDE ? length : Math.abs(spare) > BESIDE ? spare : 1
    return inward.multiplyScalar(reach)
  }
  return { corner, arms: [armIn(a), armIn(b)] }
}
