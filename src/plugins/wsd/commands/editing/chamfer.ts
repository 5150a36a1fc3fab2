import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, negate, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, carrierCrossings } from '#plugins/shared/joints/axis.ts'

/** How a branch meets its main pipe: what is left of it, and the piece that leads on. */
export interface Chamfered {
  branch: GeoLine
  piece: Axis
  /** Where both met. */
  corner: Point
}

export interface ChamferSize {
  /** From the corner, or the radius of a bend. */
  size: number
  isRound: boolean
}

/** Where the line of a branch reaches that of the main pipe. */
export const cornerOf = (main: Axis, branch: GeoLine): Point | undefined => carrierCrossings(main, branch)[0]

/**
 * The branch turns towards a point, along the main pipe. Nothing when it runs along that pipe or is too short for it; the
 * main pipe may be in pieces, so its length says nothing.
 */
export function chamfered(
  main: GeoLine,
  branch: GeoLine,
  towards: Point,
  { size, isRound }: ChamferSize,
): Chamfered | undefined {
  const corner = cornerOf(main, branch)
  if (!corner || !(size > 0)) return undefined
  const isStartNear = distance(branch.start, corner) < distance(branch.end, corner)
  const far = isStartNear ? branch.end : branch.start
  const back = unit(sub(far, corner))
  const along1 = unit(sub(main.end, main.start))
  const way = dot(sub(towards, corner), along1) < 0 ? negate(along1) : along1
  const angle = Math.acos(Math.max(-1, Math.min(1, dot(back, way))))
  // A bend touches both lines as far from the corner as its radius asks for.
  const cut = isRound ? size / Math.tan(angle / 2) : size
  if (!Number.isFinite(cut) || cut >= distance(far, corner)) return undefined
  const [from, to] = [along(corner, back, cut), along(corner, way, cut)]
  const piece = isRound ? new GeoArc(from, to, size, false, cross(negate(back), way) < 0) : new GeoLine(from, to)
  return { branch: isStartNear ? new GeoLine(from, far) : new GeoLine(far, from), piece, corner }
}
