import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { associativeDimensionsIsOpen } from '#database/entities/dimension/association.ts'
import { type ChainItem, measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import type { ChainProps } from '#database/entities/dimension/continued/geoAxisNet.ts'
import { keepTies, type PointTie, tiedNames, withTies } from '#database/entities/dimension/continued/ties.ts'
import { holdAcross, isHeld, withoutMiddles } from '#database/entities/dimension/holds.ts'
import type { Point } from '#geometry/base/types.ts'
import { dot, leftNormal, samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { EditorHost, ViewHost } from '../../framework/host.ts'
import { chosenHolders, measurableAt, nameInMeasured } from '../measured.ts'

/** A measured point of a chain, and what was clicked for it: only its place along the chain counts. */
export interface ChainPick {
  point: Point
  at: Point
  /** What is meant there, before anything else that lies there too. */
  picked?: readonly DbEntity[]
}

/** A chain as it was drawn. */
export interface NewChain extends ChainProps {
  picks: readonly ChainPick[]
}

interface Asker {
  readonly view: ViewHost
  readonly editor: EditorHost
}

const NEAR = 1e-3

/** The chain with ties at the points that were clicked. Others keep those that they have. */
export function tiedItems(
  { view, editor }: Asker,
  items: readonly ChainItem[],
  picks: readonly ChainPick[],
): ChainItem[] {
  if (!items.length || !associativeDimensionsIsOpen(editor)) return [...items]
  const way = direction(items[0].linePoint1, items[items.length - 1].linePoint2)
  const known = keepTies(items, items)
  const ties = measuredPoints(items).map((point, i): PointTie | undefined => {
    const pick = picks.find((one) => samePoint(one.point, point, NEAR))
    if (!pick) return i ? known[i - 1].endTie : known[0].startTie
    const holders = measurableAt(view, [pick.at], pick.picked).flatMap((entity) => {
      const hold = holdAcross(entity, pick.at, way)
      return isHeld(hold) ? [{ entity, hold }] : []
    })
    const meant = pick.picked?.length ? holders : withoutMiddles(holders, pick.at, way)
    const on = chosenHolders(meant, way).map(({ selId }) => selId)
    const away = dot(sub(pick.at, point), leftNormal(way))
    return on.length ? { on, ...(Math.abs(away) > NEAR && { away }) } : undefined
  })
  return withTies(items, ties)
}

/** Lets what a new chain measures know of it. Queues only. */
export function nameChain(transaction: BatchRequestTransaction, chain: DbEntity, items: readonly ChainItem[]): void {
  const measured = tiedNames(items).flatMap(
    (name) => (transaction.drawing.getObject(name) as DbEntity | undefined) ?? [],
  )
  nameInMeasured(transaction, chain, measured)
}
