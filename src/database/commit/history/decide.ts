import { isCid } from '#common/ids.ts'
import { EspecialTypeEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, IDENTITY } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type BlockDefinition, isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import { type ObjectAttrs, sameData, sharing } from '#database/core/objects/record.ts'
import { moveAlong, moveBetweenLines, partsOf } from './goingAlong.ts'
import { movedRecord, withoutAlike } from '../records/carryOver.ts'
import { type Change, renewContent } from '../records/changes.ts'
import { known } from '../records/batchItems.ts'
import type { Decision, Since } from '../records/decision.ts'
import { dropPoints, type Ends, endsOf, haveSameEnds, isJoinedLine, placeOn } from '../records/joinedLines.ts'
import { lineIn } from '../records/lineEnds.ts'
import { entitiesNamedIn } from '../records/namesInRecords.ts'
import { nameOf, within, withoutOrphans } from '../records/patches.ts'
import { placesIn, STRETCH, Stretch } from './stretches.ts'
import type { DbTransaction } from '../transaction/transaction.ts'
import { hasGone as hasGoneAlong, inPlanAsItLies, movedPlan, type Placed } from './wholeMoves.ts'

/** Whether its class builds what it shows. */
function isBuilt(object: DbObject | undefined): object is ParametricEntity {
  if (!isParametric(object)) return false
  object.needUpdateAnonymous = true
  return object.needUpdateAnonymous
}

const isHost = (object: DbObject): boolean => isJoinedLine(object) && endsOf(object.attrs) !== undefined

/** Also of what a pass has deleted or brought back, though the person had only changed it. */
const isUpdate = ({ action, own }: Decision): boolean => action === 'update' || Boolean(own?.from && own.to)

/** What a thing shows is built by its class. Where nothing is left of what he did to the thing, that stays as it is. */
function withoutLoneContent(drawing: DbDrawing, decisions: readonly Decision[]): readonly Decision[] {
  const shown = new Set(decisions.flatMap(({ payload, from }) => [payload.id, payload.extractId, from?.extractId]))
  const isLone = ({ action, payload: { parent_id: name } }: Decision) =>
    action !== 'update' && !shown.has(name) && drawing.getObject(name)?.attrs.anonymous === true
  const lone = new Set(decisions.flatMap((one) => (isLone(one) ? (one.payload.parent_id ?? []) : [])))
  if (!lone.size) return decisions
  const built = new Set<string | undefined>()
  for (const object of drawing.dataStore.objects())
    if (isParametric(object) && lone.has(object.attrs.extractId ?? '')) built.add(object.attrs.extractId)
  return decisions.filter((one) => !isLone(one) || !built.has(one.payload.parent_id))
}

type Measuring = DbObject & { getAssociatedEntities?(): readonly DbObject[] }
const measuredBy = (object: Measuring): readonly DbObject[] => object.getAssociatedEntities?.() ?? []

/** Neighbours of what was moved are drawn anew, and many of them stay where they are. */
const hasGone = ({ action, from, payload }: Decision): boolean =>
  action !== 'update' || !from || !haveSameEnds(from, payload)

/** Whether it had only gone along with a line, and hangs on another one now, which hasn't gone. */
function hangsOnOther(object: DbObject, from: ObjectAttrs, isMeant: (line: DbObject) => boolean): boolean {
  const linesIn = (record: ObjectAttrs) => [...entitiesNamedIn(object.drawing, record)].filter(isHost)
  const [line, ...others] = isHost(object) ? [] : linesIn(from)
  const present = linesIn(object.attrs)
  return line !== undefined && !others.length && isMeant(line) && present.length > 0 && !present.some(isMeant)
}

/**
 * Queues what a person has decided in a step, on the drawing as it is now. What merely followed is left to the passes,
 * and what parametric objects show to their classes. Answers the step as it would have been made there.
 */
export function decide(
  transaction: DbTransaction,
  decided: readonly Decision[],
  { theirs: others = [], shapes = new Map(), commandName, isTurned }: Since = {},
): readonly Decision[] {
  const { drawing } = transaction
  // What is pulled to one side isn't known by how it lay, but by where it lies.
  const isByPlace = commandName === STRETCH && movedPlan(drawing, others, shapes).isPart === true
  const placed: Placed = isByPlace
    ? { step: decided, theirs: others }
    : inPlanAsItLies(drawing, commandName, decided, others, shapes)
  const { taken, given, turned = given, step, theirs } = placed
  const left = new Map(step.flatMap((one) => (one.action === 'destroy' ? [] : [[nameOf(one), one.payload]])))
  transaction.recalled = (object) => left.get(object.selId) ?? shapes.get(object)
  const decisions = withoutLoneContent(
    drawing,
    withoutOrphans(
      drawing,
      step.filter(({ own }) => own !== null),
    ),
  )
  const made = new Map<Decision, DbObject>()
  for (const one of decisions)
    if (one.action === 'create' && !isUpdate(one) && one.type) {
      const { payload, own } = one
      const object = one.object ?? drawing.createObject(one.type, payload)
      transaction.createAgain(object, { ...(own?.to ?? payload), id: payload.id })
      made.set(one, object)
    }
  // Passes may have taken away at once what the step had made beside others.
  const stored = { has: (name: string) => !isCid(name) || drawing.getObject(name) !== undefined }
  for (const object of made.values()) object.dropLoneRefs(stored)
  if (taken) {
    // An opening may have gone along without its wall, which was not there then.
    const beside = Array.from(shapes).flatMap(([{ attrs }, { position: was }]): Ends[] =>
      was && attrs.position && taken.has({ from: [was, was], to: [attrs.position, attrs.position] })
        ? [[was, was]]
        : [],
    )
    const own = new Set<DbObject>(made.values())
    const moved = new Set(Array.from(shapes.keys(), ({ selId }) => selId))
    const news = theirs.flatMap(({ action, object }) => (action === 'create' ? object : []))
    // What was put onto something stays with that.
    const hasStayed = (host: DbObject) => {
      const shape = shapes.get(host)
      return !own.has(host) && !(shape && hasGoneAlong(taken, host, shape, host.attrs))
    }
    const isLeft = (one: DbObject, { payload }: Decision) =>
      one instanceof DbEntity &&
      (one.isDimension ? measuredBy(one) : [...entitiesNamedIn(drawing, payload)]).some(hasStayed)
    const newcomers = [...made].flatMap(([one, object]) => (one.isThere || isLeft(object, one) ? [] : object))
    taken.take(newcomers, { moved, made: new Set(news), beside, isOne: true })
  }

  // Blocks by name, and whether they come with the step.
  const blocks = new Map<string, boolean>()
  const note = (object: DbObject, isNew: boolean, ...records: (ObjectAttrs | undefined)[]) => {
    const names = records.flatMap((record) => record?.extractId ?? [])
    const own = names.filter((name) => (drawing.getObject(name) as BlockDefinition | undefined)?.attrs.anonymous)
    if (own.length && isParametric(object) && isBuiltNow(object, isNew)) for (const name of own) blocks.set(name, isNew)
  }
  const changed = decisions.flatMap((one) => {
    const object = isUpdate(one) ? known(drawing, nameOf(one) ?? '') : undefined
    return object && !object.isDestroyed() ? [{ one, object }] : []
  })
  const isBuiltNow = (object: ParametricEntity, isNew: boolean): boolean => {
    if (isNew) return isBuilt(object)
    // Only what the step had built is built again.
    const name = object.attrs.extractId
    return decisions.some(({ action, payload }) => action !== 'update' && payload.parent_id === name) && isBuilt(object)
  }
  for (const [, object] of made) note(object, true, object.attrs)
  for (const { one, object } of changed) note(object, false, object.attrs, one.payload, one.from)
  const content = within(decisions, [...blocks.keys()])

  const inside = new Map<DbObject, Change[]>()
  for (const [one, object] of made) {
    if (content.has(one) && !blocks.get(nameOf(one) ?? '')) {
      transaction.createItems.delete(object.cid)
      object.isDestroyed(true)
      drawing.forgetEntity(object)
      continue
    }
    const owner = object instanceof DbEntity ? object.parent : undefined
    if (owner && owner !== drawing) inside.set(owner, [...(inside.get(owner) ?? []), { action: 'create', object }])
  }
  for (const [owner, list] of inside) renewContent(owner as DbEntity, list)

  // What waits for its name may go by a former one.
  const own = new Set([...decisions.map(nameOf), ...changed.map(({ object }) => object.selId)])
  const isFresh = ({ action, object }: Change) =>
    action !== 'destroy' && !own.has(object.selId) && object.parentId === drawing.id
  const fresh = theirs.filter(isFresh).map(({ object }) => object)
  const news = new Set(theirs.flatMap(({ action, object }) => (action === 'create' ? object : [])))
  const moving = new Set([...own, ...fresh.map(({ selId }) => selId)])
  // What has gone may have lain in a plan that was turned since.
  const ways = changed.flatMap(({ one }) => (one.action === 'update' ? partsOf(one) : []))
  const stretch = Stretch.of(commandName, ways)?.beside(drawing, ({ selId }) => !moving.has(selId))
  const isMeant = (line: DbObject) => own.has(line.selId) || ((given ?? stretch) !== undefined && news.has(line))
  // Lines first: what stands in them looks where they are now.
  const inOrder = [...changed].sort((a, b) => Number(isHost(b.object)) - Number(isHost(a.object)))
  for (const { one, object } of inOrder) {
    const present = object.attrs
    const { from, to } = partsOf(one)
    if (from && hangsOnOther(object, from, isMeant)) continue
    const isMet = object.parentId === drawing.id && from && to && !sameData(from, present)
    let next = present
    if (turned && object.parentId === drawing.id && (isMet || one.own)) next = turned.of(object, present)
    else if (one.type === EspecialTypeEnum.setEntityMatrix) {
      const was = (object as DbEntity).tfMatrix ?? IDENTITY
      next = movedRecord(object, present, { x: one.payload.array[4] - was[4], y: one.payload.array[5] - was[5] })
    } else if (one.offset && !one.own) next = movedRecord(object, present, one.offset)
    else if (stretch && from && !sameData(placesIn(from), placesIn(present))) next = stretch.of(object, present)
    else if (from && to) next = object.carriedOver(present, isTurned ? from : withoutAlike(present, from, to), to)
    const keepsBlock = blocks.get(present.extractId) === false
    const record = { ...next, id: present.id, ...(keepsBlock && { extractId: present.extractId }) }
    object.replaceAttrs(sharing(record, object.originAttrs ?? present))
    transaction.updateEntity(object)
  }

  for (const one of decisions) {
    if (one.action !== 'destroy' || isUpdate(one) || content.has(one)) continue
    const object = drawing.getObject(nameOf(one))
    if (object && !object.isDestroyed()) transaction.destroyEntity(object)
  }

  if (given) {
    const made = theirs.flatMap(({ action, object }) => (action === 'create' ? object : []))
    // Pieces into which passes had divided lines stay as they are.
    const pieces = step.flatMap((one) =>
      one.own === null && hasGone(one) ? (drawing.getObject(nameOf(one)) ?? []) : [],
    )
    const done = new Set(changed.map(({ object }) => object))
    const along = new Set([...made, ...pieces.filter(isJoinedLine)])
    const gone = new Set<DbObject | undefined>([
      ...done,
      ...along,
      ...step.filter(hasGone).map((one) => drawing.getObject(nameOf(one))),
    ])
    // What measures something that stays is left to the passes.
    const left = [...along].filter((one) => !done.has(one) && measuredBy(one).every((other) => gone.has(other)))
    const moved = new Set(Array.from(done, ({ selId }) => selId))
    for (const object of given.take(left, { moved })) transaction.updateEntity(object)
    return step
  }
  // In a part that was turned pieces go by where they lie as well.
  if (stretch) stretchAlong(transaction, stretch, { step: isByPlace ? [] : decisions, fresh, theirs, isTurned })
  moveAlong(transaction, changed, theirs)
  moveBetweenLines(transaction, changed, theirs)
  dropPoints(transaction)
  return step
}

interface Beside {
  step: readonly Decision[]
  /** What others have made, or what is there again. */
  fresh: readonly DbObject[]
  theirs: readonly Change[]
  isTurned?: boolean
}

/** What is new on the side that a step has moved. */
function stretchAlong(transaction: DbTransaction, stretch: Stretch, { step, fresh, theirs, isTurned }: Beside): void {
  // What others have divided off a line goes with that.
  const lines = step.flatMap(({ type, own, from }) => {
    const line = lineIn(own?.from ?? from)
    return line ? [{ type, line }] : []
  })
  const isPiece = ({ typeName, attrs }: DbObject) => {
    const ends = lineIn(attrs)
    const has = (line: Ends) => ends?.every((end) => placeOn(line, end) !== undefined)
    return lines.some(({ type, line }) => type === typeName && has(line))
  }
  const isMeant = (one: DbObject): one is DbEntity =>
    one instanceof DbEntity && !one.isDestroyed() && !one.isDimension && !isPiece(one)
  const made = new Set(theirs.flatMap(({ action, object }) => (action === 'create' ? object : [])))
  const meant = fresh.filter(isMeant)
  // What is there again was there when he did it.
  const wasThere = (one: DbObject) => isTurned || !made.has(one)
  for (const object of new Set([...meant.filter(wasThere), ...stretch.among(meant)])) {
    const next = stretch.of(object, object.attrs)
    if (next === object.attrs) continue
    object.replaceAttrs(next)
    const isLine = lineIn(next) !== undefined
    const parts = isLine ? [] : theirs.filter((one) => one.object.parentId === object.selId)
    for (const part of new Set([...(isLine ? [] : object.childEntities()), ...parts.map((one) => one.object)]))
      part.replaceAttrs(stretch.partOf(part))
    transaction.updateEntity(object)
  }
}
