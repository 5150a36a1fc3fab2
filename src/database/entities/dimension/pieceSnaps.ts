/*
 * Finds snap points and perpendicular feet on the pieces of a dimension by asking each piece in
 * turn. The snaps under the pointer take the first piece that answers, whereas `footOn` and
 * `nearestLinePoint` compare the candidates by distance.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, OsnapPoint } from '#database/core/objects/entity.ts'
import type { Point, SnapResult } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { Perpendicular } from '#geometry/curve/curve.ts'
import { leastOf } from '../base/snapResults.ts'

/** Points on the pieces of which a dimension consists. */

export type Piece = DbEntity & {
  getPerpendicularPointAndExtendLine?(point: Point): Perpendicular | undefined
  entities?(): DbEntity[]
}

const isLine = ({ typeName }: DbEntity) =>
  typeName === ObjectNameEnum.Line || typeName === ObjectNameEnum.Arc || typeName === ObjectNameEnum.PolylinePlus

const firstOf = <T>(pieces: readonly Piece[], find: (piece: Piece) => T | undefined): T | undefined => {
  // The order of the pieces decides: a later piece isn't asked, even if it is nearer.
  for (const piece of pieces) {
    const found = find(piece)
    if (found) return found
  }
  return undefined
}

export const nearestOn = (pieces: readonly Piece[], pos: Point, tol: number): SnapResult | undefined =>
  firstOf(pieces, (piece) => piece.getNearest(pos, tol))

export const nearestOnLines = (pieces: readonly Piece[], pos: Point, tol: number): SnapResult | undefined =>
  nearestOn(pieces.filter(isLine), pos, tol)

export const perpendicularOn = (
  pieces: readonly Piece[],
  startPos: Point,
  pos: Point,
  tol: number,
): OsnapPoint | undefined =>
  firstOf(pieces, (piece) => {
    // The pointer must be near the line, but the perpendicular is dropped from `startPos`. A line
    // without one lets the search go on.
    const isNear = piece.typeName === ObjectNameEnum.Line && piece.getNearest(pos, tol)
    return isNear ? piece.getPerpendicular(startPos, pos, tol) : undefined
  })

/** The foot on one of the lines, or else on what a line would be if it went on. */
export function footOn(pieces: readonly Piece[], point: Point): Perpendicular | undefined {
  const feet = pieces.flatMap((piece) => piece.getPerpendicularPointAndExtendLine?.(point) ?? [])
  // A foot without `start` lies on the line itself and wins over extensions: one 8 away is taken
  // before an extended one 2 away.
  const within = feet.filter(({ start }) => !start)
  return leastOf(within.length ? within : feet, (foot) => distance(foot.point, point))
}

/** The nearest point of the lines, with the place of the line among them. */
export function nearestLinePoint(pieces: readonly Piece[], point: Point): SnapResult {
  // Without lines this is returned as it is, so an infinite `minDist` means that nothing was
  // found.
  let best: SnapResult = { snapPos: { x: 0, y: 0 }, minIndex: 0, minDist: Infinity }
  pieces.filter(isLine).forEach((line, minIndex) => {
    const found = line.getNearest(point, Infinity)
    // The index counts the lines alone, not all pieces, and replaces the one in the result. On a
    // tie the earlier line stays.
    if (found && found.minDist < best.minDist) best = { ...found, minIndex }
  })
  return best
}
