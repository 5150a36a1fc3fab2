import type { Action } from '#common/protocol/records.ts'
import { placeLast } from '#common/lists.ts'
import { isPause, type Parts, toEnd } from '#common/slices.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, IDENTITY } from '#database/core/objects/entity.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type Container, showingContent } from '#database/core/objects/showing.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import { enterTable, leaveTables } from '#database/core/tables/tables.ts'
import type { Point } from '#geometry/base/types.ts'
import { EspecialTypeEnum } from '#common/objectTypes.ts'

/** One object as a commit, a colleague or a refusal changes it. */
export interface Change {
  action: Action
  object: DbObject
  /** The record before; none when the object did not exist. */
  before?: ObjectAttrs
  /** The record after; none when the object was deleted. */
  after?: ObjectAttrs
  /** A move by a stored matrix, which the object carries out itself: the matrices before and after. */
  matrix?: { before: readonly number[]; after: readonly number[] }
  /** The record after is the one before, moved by so much. That is all the server has to know. */
  offset?: Point
  /** The record as the person himself had left it, before passes went on; null when they alone changed the object. */
  own?: ObjectAttrs | null
}

/** Brings changes into the lists, the indexes and onto the screen; views hear of each kind once. */
export function showChanges(drawing: DbDrawing, changes: readonly Change[]): void {
  toEnd(showing(drawing, changes))
}
/** The same in parts, for `drawing.longSteps`. */
export function* showing(drawing: DbDrawing, changes: readonly Change[]): Parts<void> {
  const parts = show(drawing, changes)
  if (changes.length <= MANY_CHANGES) {
    yield* parts
    return
  }
  let isOver: boolean | undefined
  const goOn = () => {
    isOver = parts.next().done
  }
  for (drawing.dataStore.measureLater(goOn); !isOver; drawing.dataStore.measureLater(goOn)) yield
}
/** Measuring more would hold up the page. */
const MANY_CHANGES = 1000

function* show(drawing: DbDrawing, changes: readonly Change[]): Parts<void> {
  const inside = new Map<Container, Change[]>()
  const top: Change[] = []
  const tables: Change[] = []
  const gone: Change[] = []
  const moved: Change[] = []
  // Steps move all their entities alike.
  const way = changes.find((change) => change.offset)?.offset
  // What comes back with its parts isn't known by its name before.
  const coming = new Map<string | undefined, DbObject>()
  for (const { action, object } of changes) if (action === 'create') coming.set(object.selId, object)
  for (const change of changes) {
    const { object, action } = change
    if (way && isMoved(change, way)) {
      moved.push(change)
      continue
    }
    const isTop = object instanceof DbEntity && object.objectNeedRender()
    const isPart = !isTop && object instanceof DbEntity
    const owner = isPart ? ((coming.get(object.parentId) ?? object.parent) as Container | undefined) : undefined
    if (owner && owner !== drawing) {
      const list = inside.get(owner)
      if (list) list.push(change)
      else inside.set(owner, [change])
    }
    if (action === 'destroy') gone.push(change)
    else if (isTop) top.push(change)
    else tables.push(change)
  }

  yield
  // An object may come back under the identifier of one that goes.
  yield* applyEach(drawing, gone)
  leaveTables(
    drawing,
    gone.map(({ object }) => object),
  )
  const goneEntities = entitiesOf(gone)
  yield
  if (goneEntities.length) drawing.destroyEntity(goneEntities)
  yield
  // What stands in the drawing is measured by the content of blocks.
  if (tables.some(({ object }) => object instanceof DbLayer))
    yield* drawing.changeLayersTogether(() => toEnd(applyEach(drawing, tables)))
  else yield* applyEach(drawing, tables)
  for (const [owner, list] of inside) {
    if (!owner.isDestroyed() || coming.has(owner.selId)) renewContent(owner, list)
    yield
  }
  const renewed = new Set([...inside.keys()].map(({ selId }) => selId))
  for (const { object } of renewed.size ? top : [])
    if (renewed.has(object.attrs.extractId)) (object as Container).clearExtractCaches?.()
  // A room reaches as far as its walls.
  const isFirst = ({ object }: Change) => isParametric(object) && object.dependsOnNeighbours === true
  const lines = top.filter(isFirst)
  const others = lines.length ? top.filter((change) => !isFirst(change)) : top
  const shown = [...(yield* applyEach(drawing, lines)), ...(yield* applyEach(drawing, others))]
  rebuildUnstored(shown)
  if (lines.length <= FEW_LINES) measureBeside(drawing, lines)
  if (way) settleMoved(drawing, moved, way)

  const added = entitiesOf(shown.filter((c) => c.action === 'create'))
  const changed = entitiesOf(shown.filter((c) => c.action === 'update'))
  if (added.length) {
    keepOrder(drawing, added)
    linkGroups(drawing, added)
    drawing.tellAdded(added)
  }
  if (inside.size) {
    const fresh = new Set(changes.filter((c) => c.action === 'create').map((c) => c.object))
    const owners = [...inside.keys()].filter((owner) => !fresh.has(owner))
    changed.push(...showingContent(drawing, owners, changed))
  }
  if (moved.length) drawing.updateEntity(entitiesOf(moved), way)
  if (changed.length) drawing.updateEntity([...new Set(changed)])
}

/** Around more lines than these, rooms are measured when somebody changes them. */
const FEW_LINES = 200

/** What reaches as far as its neighbours has another size now, though nobody has changed it, or they came after it. */
function measureBeside(drawing: DbDrawing, lines: readonly Change[]): void {
  const beside = new Set<DbEntity>()
  for (const { object } of lines)
    for (const one of drawing.searchEntities((object as DbEntity).bbox()))
      if (isParametric(one) && one.dependsOnNeighbours === true) beside.add(one)
  for (const one of beside) one.clearCaches()
  for (const one of beside) drawing.dataStore.reindexEntity(one)
}

/** Content that is stored nowhere may have been built before the neighbours on which it depends were there again. */
function rebuildUnstored(changes: readonly Change[]): void {
  for (const { object } of changes) {
    const { extractId, symbolId } = object.attrs
    if (!extractId && !symbolId && isParametric(object)) object.needUpdateAnonymous = true
  }
}

/** Whether a change does no more than move what the canvas shows. There may be thousands of them. */
function isMoved({ object, before, after, offset }: Change, { x, y }: Point): boolean {
  if (offset?.x !== x || offset.y !== y) return false
  const { attrs } = object
  return (attrs === after || attrs === before) && object instanceof DbEntity && object.objectNeedRender()
}

function settleMoved(drawing: DbDrawing, changes: readonly Change[], way: Point): void {
  // What was moved alike before has one matrix.
  let from: readonly number[] | undefined
  let to = matrixAfter(IDENTITY, way)
  for (const { object, before, after } of changes) {
    const entity = object as DbEntity
    if (entity.attrs !== after) entity.replaceAttrs(after as ObjectAttrs)
    const { tfMatrix } = entity
    if (tfMatrix !== from) {
      from = tfMatrix
      to = matrixAfter(from, way)
    }
    entity.noteStored(to)
    entity.setAttrsToOrigin()
    drawing.onSyncItem(entity, 'update', before, way)
  }
}

/** The matrix of an entity that is moved on. Stored matrices do no more than move. */
export const matrixAfter = (matrix: readonly number[] = IDENTITY, { x, y }: Point): readonly number[] => [
  1,
  0,
  0,
  1,
  matrix[4] + x,
  matrix[5] + y,
]

const entitiesOf = (changes: readonly Change[]): DbEntity[] =>
  changes.flatMap(({ object }) => (object instanceof DbEntity ? object : []))

/** Answers those that could be applied. A damaged record must not take the others with it. */
function* applyEach(drawing: DbDrawing, changes: readonly Change[]): Parts<Change[]> {
  const applied: Change[] = []
  let done = 0
  for (const change of changes) {
    try {
      apply(drawing, change)
      applied.push(change)
    } catch (error) {
      const { object } = change
      if (object instanceof DbEntity) drawing.destroyEntity(object)
      drawing.dataStore.leaveOut(object.selId, object.typeName, error)
    }
    if (isPause(++done)) yield
  }
  return applied
}

function apply(drawing: DbDrawing, change: Change): void {
  const { action, object, before, after, matrix } = change
  if (matrix) {
    ;(object as DbEntity).setEntityMatrix(matrix.after)
    object.setAttrsToOrigin()
    change.after = object.attrs
    drawing.onSyncItem(object, 'update', before)
    return
  }
  if (action === 'destroy') {
    object.onDestroy(true)
    drawing.onSyncItem(object, 'destroy', before)
    if (!(object instanceof DbEntity)) drawing.forgetEntity(object)
    return
  }
  if (object instanceof DbEntity) object.noteStored(change.offset && matrixAfter(object.tfMatrix, change.offset))
  if (action === 'create') {
    object.status = 'normal'
    object.onCreate(after, true)
    drawing.commitObject(object)
  } else {
    // The hooks see what really changed, also when a command made the change long ago.
    if (before) object.attrs = before
    object.onUpdate(after, true)
  }
  // What an object shows now is what its next change is compared with.
  object.setAttrsToOrigin()
  if (action === 'create' && !(object instanceof DbEntity)) enterTable(drawing, object)
  if (action === 'update' || !(object instanceof DbEntity)) drawing.onSyncItem(object, action, before)
}

/** What comes back after a deletion takes its old place among the others. */
function keepOrder(drawing: DbDrawing, added: DbEntity[]): void {
  for (const list of new Set(added.map((entity) => drawing.getEntityParent(entity).entities())))
    placeLast(list, Math.min(added.length, list.length), ({ order }) => order)
}

/** A group may still name an entity that is only now there again. */
function linkGroups(drawing: DbDrawing, added: DbEntity[]): void {
  if (!drawing.groups.length) return
  const back = new Map(added.map((entity) => [entity.selId, entity]))
  for (const group of drawing.groups)
    for (const id of (group.attrs.ids as string[] | undefined) ?? []) {
      const entity = back.get(id)
      if (entity) drawing.dataStore.addEntityToGroup(entity, group)
    }
}

/** Definitions and entities with parts list their content themselves. */
export function renewContent(owner: Container, changes: Change[]): void {
  if (owner.setChildEntities) {
    // What an entity shows is more than what belongs to it.
    const own = (owner instanceof DbEntity ? owner.childEntities() : owner.entities?.()) ?? []
    const list = own.filter((entity) => !entity.isDestroyed())
    const listed = new Set(list)
    for (const { action, object } of changes)
      if (action !== 'destroy' && !listed.has(object as DbEntity)) list.push(object as DbEntity)
    owner.setChildEntities(list)
  }
  owner.clearCaches()
}

/** The committed changes as listeners of `onCompleteCommit` get them. */
export const toActions = (changes: readonly Change[]): ActionItem[] =>
  changes.map(({ action, object, before, after, matrix }) => ({
    action,
    type: matrix ? EspecialTypeEnum.setEntityMatrix : object.typeName,
    payload: after ?? before ?? object.attrs,
    entity: object,
    oldEntityAttrs: before,
  }))

const reverse: Record<Action, Action> = { create: 'destroy', update: 'update', destroy: 'create' }

/**
 * The patches that take a commit back or do it again. What is updated stands first: callers look there for the object
 * that they changed.
 */
export function patchesOf(changes: readonly Change[], kind: 'undo' | 'redo'): Patch[] {
  const isUndo = kind === 'undo'
  const lists: Record<Action, Patch[]> = { update: [], create: [], destroy: [] }
  // Steps move all their entities alike.
  let way: Point | undefined
  let offset: Point | undefined
  for (const change of changes) {
    const { object, matrix } = change
    const action = isUndo ? reverse[change.action] : change.action
    if (matrix) {
      const { id, parent_id } = object.attrs
      const payload = { parent_id, id, array: isUndo ? matrix.before : matrix.after }
      lists.update.push({ action: 'update', type: EspecialTypeEnum.setEntityMatrix, payload })
      continue
    }
    const from = isUndo ? change.after : change.before
    const to = isUndo ? change.before : change.after
    const payload = action === 'destroy' ? from : to
    // Somebody else had deleted it first.
    if (!payload) continue
    const patch: Patch = { action, type: object.typeName, payload }
    if (action === 'update') patch.from = from
    const { own } = change
    if (own !== undefined)
      patch.own = own && (isUndo ? { from: own, to: change.before } : { from: change.before, to: own })
    if (change.offset) {
      if (change.offset !== way) {
        way = change.offset
        offset = isUndo ? { x: -way.x, y: -way.y } : way
      }
      patch.offset = offset
    }
    lists[action].push(patch)
  }
  return [...lists.update, ...lists.create, ...lists.destroy]
}
