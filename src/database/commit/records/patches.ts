import { isCid, isId } from '#common/ids.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type BlockDefinition, isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from './changes.ts'
import { changesOfPatches } from './batchItems.ts'

/** A step of the history as it can be taken back or done again now, whatever others have done since. */
export interface Replay {
  patches: Patch[]
  /** Others have changed the parameters as well: what these objects show has to be built anew. */
  outdated: ParametricEntity[]
  /** What the step had made and others use: it stays. */
  kept: DbObject[]
}

export function replayOf(drawing: DbDrawing, patches: Patch[], { isUndo = true } = {}): Replay {
  const content = byOwner(patches)
  if (!content.size) return { patches, outdated: [], kept: [] }
  const outdated = patches.flatMap((patch) => outdatedBy(drawing, patch, content) ?? [])
  const kept = isUndo ? usedByOthers(drawing, patches) : []
  const gone = new Set(patches.flatMap(({ action, payload }) => (action === 'destroy' ? (payload.id ?? []) : [])))
  const stays = within(
    patches,
    [...kept, ...outdated.map(({ attrs }) => ({ selId: attrs.extractId as string }))].map(({ selId }) => selId),
  )
  const made = new Set(patches.flatMap(({ action, payload }) => (action === 'create' ? (payload.id ?? []) : [])))
  const isHere = (id: string | undefined) => drawing.getObject(id)?.isDestroyed() === false
  const canBeMade = ({ id, parent_id: owner }: Patch['payload']) =>
    // Somebody else may have brought it back already, or deleted that in which it was.
    (gone.has(id as string) || !isHere(id)) && (!isObjectId(owner) || made.has(owner) || isHere(owner))
  const isPossible = (patch: Patch) => !stays.has(patch) && (patch.action !== 'create' || canBeMade(patch.payload))
  return { patches: patches.filter(isPossible), outdated, kept }
}

type Content = ReadonlyMap<string | undefined, readonly Patch[]>

/** What is made and deleted, by that in which it is. */
function byOwner(patches: readonly Patch[]): Content {
  const content = new Map<string | undefined, Patch[]>()
  for (const patch of patches) {
    if (patch.action === 'update') continue
    const list = content.get(patch.payload.parent_id)
    if (list) list.push(patch)
    else content.set(patch.payload.parent_id, [patch])
  }
  return content
}

/** Without what a step has made inside something that others have deleted since. */
export function withoutOrphans<P extends Patch>(drawing: DbDrawing, patches: readonly P[]): P[] {
  const made = new Set(patches.flatMap((patch) => (patch.action === 'create' ? (nameOf(patch) ?? []) : [])))
  return patches.filter(({ action, payload: { parent_id: owner } }) => {
    if (action !== 'create' || !(isObjectId(owner) || isCid(owner)) || made.has(owner)) return true
    return drawing.getObject(owner)?.isDestroyed() === false
  })
}

/** Unlike those of drawings and projects, these have a third part. */
const isObjectId = (id: string | undefined): id is string => isId(id) && id.split(':').length === 3

/**
 * Whether a parametric object doesn't show what its parameters say. It may have been deleted before somebody had renewed
 * its content, or whoever was to renew it has closed his window.
 */
export function isTorn(object: DbObject | undefined): boolean {
  if (!isParametric(object) || object.isDestroyed()) return false
  const block = object.drawing.getObject(object.attrs.extractId) as BlockDefinition | undefined
  if (!block?.attrs.anonymous) return false
  const look = (entities: readonly DbEntity[]) =>
    entities
      .map((entity) => `${entity.typeName} ${JSON.stringify([entity.bbox(), entity.attrs.delta ?? entity.attrs.text])}`)
      .sort()
      .join()
  try {
    const fresh = object.getAnonymousBlockEntities(block)
    return fresh.length > 0 && look(fresh) !== look(block.entities())
  } catch {
    // What can't be built can't be built anew.
    return false
  }
}

export const tellStillUsed = (kept: readonly DbObject[]): void =>
  tell('tips.commit.stillUsed', { names: kept.map(({ attrs }) => attrs.name).join(', ') }, 'warning')

/** What waits for its identifier goes by that of this window. */
export const nameOf = ({ payload, object }: Patch & { object?: DbObject }): string | undefined =>
  payload.id ?? object?.selId

/** The creations and deletions of what lies in these owners, and of the owners themselves. */
export function within(patches: readonly Patch[], owners: string[]): Set<Patch> {
  const found = new Set<Patch>()
  const names = new Set<string | undefined>(owners)
  for (let known = -1; names.size && known < found.size; ) {
    known = found.size
    for (const patch of patches) {
      const { action, payload } = patch
      if (action === 'update' || found.has(patch)) continue
      const name = nameOf(patch)
      if (!names.has(name) && !names.has(payload.parent_id)) continue
      found.add(patch)
      names.add(name)
      // An object inside may have a block of its own.
      if (payload.extractId && payload.customedProps) names.add(payload.extractId)
    }
  }
  return found
}

/** The parametric object that a patch changes, when its block no longer holds what the step has left there. */
function outdatedBy(drawing: DbDrawing, { action, payload }: Patch, content: Content): ParametricEntity | undefined {
  const owner = action === 'update' ? drawing.getObject(payload.id) : undefined
  if (!isParametric(owner)) return undefined
  const block = drawing.getObject(owner.attrs.extractId) as BlockDefinition | undefined
  if (!block?.attrs.anonymous) return undefined
  const changed = content.get(block.id)
  if (!changed) return undefined
  const left = new Set(changed.flatMap((patch) => (patch.action === 'destroy' ? (patch.payload.id ?? []) : [])))
  const present = block.entities()
  return present.length === left.size && present.every(({ id }) => left.has(id as string)) ? undefined : owner
}

/** What the step had made and somebody has drawn with since. */
export function usedByOthers(drawing: DbDrawing, patches: readonly Patch[]): DbObject[] {
  const going = new Set<DbObject>()
  for (const { action, payload } of patches) {
    const object = action === 'destroy' ? drawing.getObject(payload.id) : undefined
    if (object) going.add(object)
  }
  if (![...going].some(canBeUsed)) return []
  /** What the rest of the step leaves of the objects that it changed. */
  const left = new Map(
    changesOfPatches(
      drawing,
      patches.filter(({ action }) => action === 'update'),
    ).map(({ object, after }) => [object, after]),
  )
  const staying = [...drawing.dataStore.objects()].filter(
    (object) => !going.has(object) && !object.isDestroyed() && !object.isList,
  )
  return usedAmong(
    going,
    staying.map((object) => left.get(object) ?? object.attrs),
  )
}

/** Layers, blocks, sheets and styles among these objects that the records name, and those that they need themselves. */
function usedAmong(going: ReadonlySet<DbObject>, records: readonly ObjectAttrs[]): DbObject[] {
  const tables = new Map<string, DbObject>()
  for (const object of going) if (object.id && canBeUsed(object)) tables.set(object.id, object)
  const used = new Set<string>()
  const note = (record: ObjectAttrs) => {
    collect(record, tables, used)
    for (const [id, { typeName, attrs }] of tables)
      if (typeName === ObjectNameEnum.LineType && attrs.name === record.lineType) used.add(id)
  }
  if (tables.size) records.forEach(note)
  for (let known = 0; known < used.size; ) {
    known = used.size
    for (const { id, parentId, attrs } of going) if (used.has(id ?? '') || used.has(parentId ?? '')) note(attrs)
  }
  return [...used].map((id) => tables.get(id) as DbObject)
}

/**
 * The deletions of an undo on its way that must not happen, since somebody else has just begun to use what it takes
 * away. `kept` gets the names.
 */
export function deletionsToKeep(changes: readonly Change[], records: readonly ObjectAttrs[], kept: DbObject[]) {
  const going = new Set(changes.flatMap(({ action, object }) => (action === 'destroy' ? object : [])))
  const used = usedAmong(going, records)
  kept.push(...used)
  const names = new Set(used.map(({ selId }) => selId))
  for (let known = 0; known < names.size; ) {
    known = names.size
    for (const { selId, parentId, attrs } of going)
      if (names.has(selId) || names.has(parentId ?? '')) {
        names.add(selId)
        if (attrs.extractId && attrs.customedProps) names.add(attrs.extractId)
      }
  }
  return changes.filter(({ action, object }) => action === 'destroy' && names.has(object.selId))
}

const canBeUsed = (object: DbObject): boolean =>
  !(object instanceof DbEntity) && !object.attrs.anonymous && !object.isList

/** The names among the values of a record, however deep. */
function collect(value: unknown, names: ReadonlyMap<string, unknown>, found: Set<string>): void {
  if (typeof value === 'string') {
    if (names.has(value)) found.add(value)
  } else if (typeof value === 'object' && value !== null)
    for (const key in value) {
      const inner = (value as Record<string, unknown>)[key]
      if (typeof inner !== 'number') collect(inner, names, found)
    }
}
