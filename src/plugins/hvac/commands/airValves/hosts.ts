import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, sub, unit } from '#geometry/base/vec.ts'
import { SHORTEST } from '#plugins/shared/fittings/links.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { type DbAirDuct, isDbAirDuct, isPtOnDuct } from '../../objects/ducts/airDuct.ts'
import { type DbStandAirDuct, isDbStandAirDuct } from '../../objects/ducts/standAirDuct.ts'

/** Where a valve comes to lie in a duct. */
export interface Host {
  duct: DbAirDuct | DbStandAirDuct
  position: Point
  /** Degrees; nothing on upright ducts, which leave the valve as it is turned. */
  angle?: number
}
/** Or the message that says why it can't be there. */
export type Found = Host | string | undefined
export const isHost = (found: Found): found is Host => typeof found === 'object'

const NEAR = 1

/** The duct below a damper, which leaves something of it on both sides but at a free end. */
function inDuct(duct: DbAirDuct, point: Point, length: number): Host | string {
  const { start, end } = duct
  const way = unit(sub(end, start))
  const margin = (id: string | undefined) => length / 2 + (id ? 2 * SHORTEST : 0)
  const first = margin(duct.partnerId('start'))
  const last = distance(start, end) - margin(duct.partnerId('end'))
  if (last - first < 2 * SHORTEST) return 'hvac.fitting.noRoom'
  const at = Math.min(Math.max(dot(sub(point, start), way), first), last)
  return { duct, position: along(start, way, at), angle: toDegree(directionAngle(start, end)) }
}

/** What is below the pointer for a damper so long, or for a cap, which goes on upright ducts only. */
export function hostAt(drawing: DbDrawing, point: Point, { length, isCap }: { length: number; isCap: boolean }): Found {
  const below = entitiesHere(drawing, boxAbout(point, NEAR)).filter(({ display, locked }) => display && !locked)
  const upright = below.filter(isDbStandAirDuct).find((duct) => duct.covers(point))
  const duct = below.filter(isDbAirDuct).find((one) => isPtOnDuct(one, point))
  if (isCap && upright) return { duct: upright, position: upright.attrs.position }
  if (!duct) return undefined
  return isCap ? 'hvac.airValve.selectStandDuct' : inDuct(duct, point, length)
}
