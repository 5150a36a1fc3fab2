import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, sub, unit } from '#geometry/base/vec.ts'
import { SHORTEST } from '#plugins/shared/fittings/links.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import { scaleIn } from '#plugins/shared/placing/scaleIn.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import type { DbBridge } from '../../objects/trays/bridge.ts'
import type { BridgeCornerEnd } from '../../objects/trays/bridgeCorner.ts'
import { bridgeReaches, isFittingFor } from '../../objects/trays/shape.ts'
import { bridgeLayerId, fillLayerId } from '../../settings/trays/bridgeSetting.ts'

/** A tray as it leaves a fitting. */
export interface Leg {
  /** Where it ends otherwise. */
  far: Point
  width: number
  id: string
}
/** Stands for the tray that is made in the same step. */
export const NEW_TRAY = 'new'

export const legTo = (far: Point, { selId: id, width }: DbBridge): Leg => ({ far, width, id })
/** What there is of it beyond the place where it shall end. */
export const legFrom = (tray: DbBridge, center: Point): Leg =>
  legTo(distance(tray.start, center) > distance(tray.end, center) ? tray.start : tray.end, tray)

/** A fitting that names its trays; the pass before the commit brings these to its mouths. */
export interface CornerPlan {
  position: Point
  endPoints: BridgeCornerEnd[]
}

/** In the space where the user draws; or the message that says why there can't be one. */
export function planCorner(position: Point, legs: readonly Leg[], drawing: DbDrawing): CornerPlan | string {
  const arms = legs.map(({ far, width }) => ({ way: unit(sub(far, position)), width }))
  if (!isFittingFor(arms)) return 'electrical.tray.wrongWay'
  const reaches = bridgeReaches(arms, scaleIn(spaceHere(drawing), drawing))
  if (legs.some(({ far }, i) => distance(far, position) < reaches[i] + SHORTEST)) return 'electrical.tray.noRoom'
  const endPoints = legs.map(({ id, width }, i) => ({ id, width, point: along(position, arms[i].way, reaches[i]) }))
  return { position, endPoints }
}

/** What trays of a system are stored with. */
export const trayLook = (system: string, transaction: BatchRequestTransaction) => ({
  ...newEntityAttrs(transaction.drawing),
  layerId: bridgeLayerId(system, transaction),
  hatchLayerId: fillLayerId(transaction),
})

/** It looks like one of its trays. `made` is the one that its plan calls new. */
export function storeCorner(
  { position, endPoints }: CornerPlan,
  { attrs, customedProps: { system, height, hatchLayerId, drawingRatio } }: DbBridge,
  transaction: BatchRequestTransaction,
  made?: DbBridge,
): void {
  const ends = endPoints.map((end) => (end.id === NEW_TRAY ? { ...end, id: made?.selId } : end))
  transaction.newEntity(ElecObjectNameEnum.bridgeCorner, {
    ...newEntityAttrs(transaction.drawing),
    layerId: attrs.layerId,
    customedProps: {
      ...{ position, endPoints: ends, system, height, hatchLayerId, drawingRatio },
      width: Math.max(...ends.map(({ width }) => width)),
    },
  })
}
