import type { Point } from '#geometry/base/types.ts'
import { midPoint, samePoint } from '#geometry/base/vec.ts'
import { areParallel, distanceToLine, linesCrossing } from '#geometry/line/lineMath.ts'
import { type DbBridge, isPtOnBridge } from '../../objects/trays/bridge.ts'

/** Whether trays lie so that a fitting can join them. */

type Trays = readonly DbBridge[]

/** What they may lie beside the line of another one and still go on in it. */
const IN_LINE = 0.01

export const crossingOf = (a: DbBridge, b: DbBridge): Point | undefined => linesCrossing(a.start, a.end, b.start, b.end)
export const areInLine = (a: DbBridge, b: DbBridge): boolean =>
  areParallel({ p1: a.start, p2: a.end }, { p1: b.start, p2: b.end }) &&
  distanceToLine(a.start, a.end, midPoint(b.start, b.end)) < IN_LINE

/** The line of one of them meets the other one inside, and not the other way round. */
export function checkTwoBridgeAuth([a, b]: Trays): boolean {
  const place = crossingOf(a, b)
  return place !== undefined && isPtOnBridge(a, place) !== isPtOnBridge(b, place)
}

/** Those in line first, the branch last; nothing when they form no tee. */
export function findParalellTwoBridge([a, b, c]: Trays): [DbBridge, DbBridge, DbBridge] | undefined {
  const orders = [[a, b, c] as const, [a, c, b] as const, [b, c, a] as const]
  const found = orders.find(([first, second]) => areInLine(first, second))
  return found && crossingOf(found[0], found[2]) ? [...found] : undefined
}
export const checkThreeCrossAuth = (trays: Trays): boolean => findParalellTwoBridge(trays) !== undefined

/** The centre of a cross of two pairs in line. */
export function checkFourCrossByFourBridgeAuth(trays: Trays): Point | false {
  if (trays.length !== 4) return false
  const pairs = trays.flatMap((a, i) => trays.slice(i + 1).flatMap((b) => (areInLine(a, b) ? [[a, b] as const] : [])))
  if (pairs.length !== 2) return false
  const [[a, b], [c, d]] = pairs
  const [first, second] = [crossingOf(a, c), crossingOf(b, d)]
  return first && second && samePoint(first, second, 1) ? first : false
}
