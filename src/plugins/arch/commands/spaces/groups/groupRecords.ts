/*
 * Tells which suites and floors a drawing has, how the next one is called, what is still free for
 * it and what a selection would put into it. The functions read the drawing at each call and keep
 * no state, but the test that freeFor returns holds on to what was taken when it was made. Only
 * layerOfGroup writes, and it does so through the transaction it is given.
 */
import { formatMessage } from '#common/program/messages.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { increaseNumber } from '#plugins/shared/numbers.ts'
import type { DbFloor } from '../../../objects/spaces/floor.ts'
import { type DbRoom, isDbRoom } from '../../../objects/spaces/room.ts'
import { type DbSuite, isDbSuite } from '../../../objects/spaces/suite.ts'
import { storeyLayer } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'

/** What is in suites and floors already, and what a selection means for a new one. */

export const roomsOf = (drawing: DbDrawing) => drawing.getModelsByTypeName(ArchObjectNameEnum.Room) as DbRoom[]
export const suitesOf = (drawing: DbDrawing) => drawing.getModelsByTypeName(ArchObjectNameEnum.Suite) as DbSuite[]
export const floorsOf = (drawing: DbDrawing) => drawing.getModelsByTypeName(ArchObjectNameEnum.Floor) as DbFloor[]

export type GroupKind = typeof ArchObjectNameEnum.Suite | typeof ArchObjectNameEnum.Floor

/**
 * Suites get undefined, which leaves the choice of a layer to the caller.
 */
export const layerOfGroup = (typeName: string, transaction: BatchRequestTransaction): string | undefined =>
  typeName === ArchObjectNameEnum.Floor ? upsertLayerByAttrs(transaction, storeyLayer) : undefined

/** How the next one is called in this drawing, whatever was made in another one. */
export function nextGroup(kind: GroupKind, drawing: DbDrawing): { name: string; floorNum?: number } {
  const isFloor = kind === ArchObjectNameEnum.Floor
  // The last in the order of the drawing, not the one with the highest number: floors numbered 1,
  // 5 and 2 give 3 as the next.
  const last = (isFloor ? floorsOf(drawing) : suitesOf(drawing)).at(-1)?.customedProps
  const name = last ? increaseNumber(last.name) : `${formatMessage(`kind.${kind}`)} 1`
  // Without a floor, or with a last one that has no number, counting starts from 0 and gives 1.
  return isFloor ? { name, floorNum: ((last as DbFloor['customedProps'] | undefined)?.floorNum ?? 0) + 1 } : { name }
}

/** Objects that a new suite or floor may take: nothing belongs to two of a kind. */
export function freeFor(kind: GroupKind, drawing: DbDrawing): (entity: DbEntity) => boolean {
  // Each kind looks only at its own: a room on a floor is still free for a suite, and a room in a
  // suite may still be free for a floor.
  if (kind === ArchObjectNameEnum.Suite) {
    const taken = new Set(suitesOf(drawing).flatMap((suite) => suite.getRooms()))
    return (entity) => isDbRoom(entity) && !taken.has(entity)
  }
  const floors = floorsOf(drawing)
  const taken = new Set<DbEntity>(floors.flatMap((floor) => [...floor.getRooms(), ...floor.getSuites()]))
  return (entity) => (isDbRoom(entity) || isDbSuite(entity)) && !taken.has(entity)
}

/** A floor takes whole suites, though only a room of theirs was picked. */
export function membersOf(
  kind: GroupKind,
  drawing: DbDrawing,
  picked: readonly DbEntity[],
): { roomsIds: string[]; suiteId?: string[] } {
  const rooms = picked.filter(isDbRoom)
  const named = (entities: Iterable<DbEntity>) => [...entities].map(({ selId }) => selId)
  // A suite takes rooms alone, so suites among the picked objects are left out.
  if (kind === ArchObjectNameEnum.Suite) return { roomsIds: named(rooms) }
  const wanted = new Set<DbEntity>(rooms)
  const suites = new Set(picked.filter(isDbSuite))
  // With rooms 1 and 2 in suite A and room 3 in none, picking 1 and 3 gives A as the suite and
  // only 3 as a room.
  for (const suite of suitesOf(drawing)) if (suite.getRooms().some((room) => wanted.has(room))) suites.add(suite)
  const inSuites = new Set([...suites].flatMap((suite) => suite.getRooms()))
  // A room that comes with its suite isn't named again on its own. The set keeps a suite single
  // when it was picked together with its rooms.
  return { roomsIds: named(rooms.filter((room) => !inSuites.has(room))), suiteId: named(suites) }
}
