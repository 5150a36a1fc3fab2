import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, samePoint, sub } from '#geometry/base/vec.ts'
import { moveBetween, movedRecord, takenAlong } from '../records/carryOver.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { type Ends, endsOf, isJoinedLine, placeOn } from '../records/joinedLines.ts'
import { entitiesNamedIn } from '../records/namesInRecords.ts'
import type { DbTransaction } from '../transaction/transaction.ts'

/** What goes along with a step though whoever has made it didn't see it there. */

/** The records between which the person himself has changed something. */
export function partsOf({ own, from, payload }: Decision): { from?: ObjectAttrs; to?: ObjectAttrs } {
  // What had followed in an object that he has changed himself goes back with it.
  return own && !(from && own.to === payload) ? own : { from, to: payload }
}

/** What a step has changed, as it is told to do it here. */
export interface Changed {
  one: Decision
  object: DbObject
}

/** What others have put onto something that he moves, and he didn't see there. */
export function moveAlong(transaction: DbTransaction, changed: readonly Changed[], theirs: readonly Change[]): void {
  const own = new Set(changed.map(({ object }) => object))
  const made = new Set(theirs.flatMap(({ action, object }) => (action === 'create' && !own.has(object) ? object : [])))
  for (const { one, object } of made.size ? changed : []) {
    const { from, to } = partsOf(one)
    if (!(object instanceof DbEntity) || isJoinedLine(object) || !from || !to) continue
    for (const [along, record] of takenAlong(object, from, to, (entity) => made.has(entity))) {
      along.replaceAttrs(record)
      transaction.updateEntity(along)
    }
  }
  for (const host of made)
    if (host instanceof DbEntity && !isJoinedLine(host)) goWithWhatIsOn(transaction, host, changed)
}

/** A line that others have put between lines which he moves alike, such as the piece that holds two walls together. */
export function moveBetweenLines(
  transaction: DbTransaction,
  changed: readonly Changed[],
  theirs: readonly Change[],
): void {
  const own = new Set(changed.map(({ object }) => object))
  const wayOf = ({ originAttrs, attrs }: DbObject): { from: Ends; by: Point } | undefined => {
    const [from, to] = [endsOf(originAttrs), endsOf(attrs)]
    const by = from && to && sub(to[0], from[0])
    return by && samePoint(add(from[1], by), to[1], 1) ? { from, by } : undefined
  }
  const moved = changed.flatMap(({ object }) => (isJoinedLine(object) ? (wayOf(object) ?? []) : []))
  for (const { action, object } of moved.length ? theirs : []) {
    const ends = action === 'create' && isJoinedLine(object) && !own.has(object) ? endsOf(object.attrs) : undefined
    if (!ends || object.isDestroyed() || object.parentId !== object.drawing.id) continue
    const at = (point: Point) => moved.filter(({ from }) => placeOn(from, point) !== undefined).map(({ by }) => by)
    const ways = ends.map(at)
    const [[by]] = ways
    if (!by || !ways.every((list) => list.length && list.every((one) => samePoint(one, by, 1)))) continue
    const stays = (point: Point) =>
      object.drawing.searchEntities(createByCenterAndDistance(point, 1)).some((one) => {
        const line = !own.has(one) && one !== object && isJoinedLine(one) ? endsOf(one.attrs) : undefined
        return line && placeOn(line, point) !== undefined
      })
    if (ends.some(stays)) continue
    object.replaceAttrs(movedRecord(object, object.attrs, by))
    transaction.updateEntity(object)
  }
}

/** What is there again lies under what he has moved meanwhile. */
function goWithWhatIsOn(transaction: DbTransaction, host: DbEntity, changed: readonly Changed[]): void {
  const { drawing } = host
  const ways = changed.flatMap(({ one, object }) => {
    const { from, to } = partsOf(one)
    const isOn = from && to && object instanceof DbEntity && entitiesNamedIn(drawing, from).has(host)
    return isOn ? [moveBetween(object, from, to)] : []
  })
  const [by] = ways
  if (!by || host.isDestroyed() || !ways.every((way) => way && samePoint(way, by))) return
  for (const one of [host, ...host.childEntities(), ...(host.getPassiveModels?.() ?? [])]) {
    one.replaceAttrs(movedRecord(one, one.attrs, by))
    transaction.updateEntity(one)
  }
}
