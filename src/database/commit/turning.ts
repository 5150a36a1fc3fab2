import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Container } from '#database/core/objects/showing.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { changesInside } from './answers.ts'
import { broughtTo, decisionOf, isHere } from './carrying.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decide.ts'
import { contentOf, known as presentOf } from './items.ts'
import type { Naming } from './naming.ts'
import { Seen } from './seen.ts'
import { Stretch } from './stretches.ts'
import { decidedOf, successorsIn } from './successors.ts'
import type { Entry, Timeline } from './timeline.ts'

interface Tools {
  drawing: DbDrawing
  naming: Naming
  timeline: Timeline
  show(changes: Change[]): void
  doAgain(
    commandName: string,
    decisions: readonly Decision[],
    theirs: readonly Change[],
    shapes?: ReadonlyMap<DbObject, ObjectAttrs>,
  ): Change[]
}

/** Beside more objects nobody looks for others' work one by one. */
const MOST_SEARCHED = 500

/** Objects beside these that later steps have changed. */
function* besideThese({ drawing }: Tools, changes: readonly Change[], theirs: ReadonlySet<string>): Generator<string> {
  let searched = 0
  for (const { object } of changes) {
    if (!(object instanceof DbEntity) || object.parentId !== drawing.id || !isHere(drawing, object)) continue
    if (++searched > MOST_SEARCHED) return
    for (const { selId } of drawing.searchEntities(expandBbox(object.bbox(), 1))) if (theirs.has(selId)) yield selId
  }
}

/** Objects of steps that have moved one side of the plan, where something comes back that stands there. */
function* stretchedSince({ drawing, naming, timeline }: Tools, entry: Entry): Generator<string> {
  const goes = entry.undone === undefined ? 'destroy' : 'create'
  const back = entry.changes.flatMap(({ action, object, before, after }) => {
    const record = before ?? after
    const isBack = action === goes && object instanceof DbEntity && record?.parent_id === drawing.id
    return isBack ? [{ object, record: record as ObjectAttrs }] : []
  })
  if (!back.length || back.length > MOST_SEARCHED) return
  for (const { changes } of timeline.since(entry)) {
    if (changes.length > MOST_SEARCHED) continue
    const stretch = Stretch.of(changes.flatMap((change) => decisionOf(change, naming) ?? []))
    if (stretch && back.some(({ object, record }) => stretch.of(object, record) !== record))
      yield changes[0].object.selId
  }
}

/**
 * Takes a step back, or does it again, exactly where it was made: what was built on it since is taken back before, and
 * done again after it. Answers all that has changed in the end, which is on the screen already.
 */
export function turn(
  tools: Tools,
  entry: Entry,
  work: () => Change[],
  /** What belongs to the step, though it was stored by itself. */
  parts: ReadonlySet<string | undefined> = new Set(),
): Change[] {
  const { timeline } = tools
  const theirs = timeline.changedSince(entry)
  const before = timeline.unsureBefore(entry)
  const beside = new Set(besideThese(tools, entry.changes, theirs))
  for (const id of stretchedSince(tools, entry)) beside.add(id)
  for (const { changes } of before) for (const { object } of changes) beside.add(object.selId)
  for (;;) {
    const later = timeline.builtOn(entry, beside)
    const course = new Course(tools)
    course.takeBack(later)
    let done: Change[] = []
    const go = () => {
      done = work()
      course.show(done)
    }
    if (entry.undone === undefined) go()
    course.takeBack(before)
    course.doAgain(before, [])
    if (entry.undone !== undefined) go()
    const { size } = beside
    for (const id of besideThese(tools, done, theirs)) beside.add(id)
    if (beside.size > size && timeline.builtOn(entry, beside).length > later.length) {
      course.giveUp()
      continue
    }
    const isPart = ({ changes, idle }: Entry) => [...changes, ...idle].every(({ object }) => parts.has(object.id))
    course.doAgain(
      later.filter((one) => !isPart(one)),
      done,
    )
    return course.difference()
  }
}

/** Changes one after the other, of which only the difference counts in the end. */
class Course {
  private readonly was = new Map<string, { object: DbObject; record?: ObjectAttrs }>()

  constructor(private readonly tools: Tools) {}

  show(changes: Change[]): void {
    for (const { action, object, before } of changes)
      if (!this.was.has(object.selId))
        this.was.set(object.selId, {
          object,
          record: action === 'create' ? undefined : (before ?? object.originAttrs),
        })
    this.tools.show(changes)
  }

  takeBack(steps: readonly Entry[]): void {
    for (const { changes } of steps.toReversed())
      this.bring(changes.toReversed().map(({ object, before }) => ({ object, record: before })))
  }

  private bring(records: readonly { object: DbObject; record?: ObjectAttrs }[]): void {
    const { drawing, naming } = this.tools
    const changes = records.flatMap((one): Change[] => {
      const object = presentOf(drawing, one.object.selId) ?? one.object
      const record = one.record && naming.final(object, one.record)
      const back = broughtTo(drawing, object, record)
      if (back) return [back]
      // Its content may be another one.
      const isSame = record && isHere(drawing, object)
      return isSame ? [{ action: 'update', object, before: object.originAttrs, after: record }] : []
    })
    const known = new Set(changes.map(({ object }) => object))
    // What was put into a block meanwhile goes with it.
    for (const { action, object } of [...changes])
      for (const inner of action === 'destroy' ? contentOf(object) : [])
        if (!known.has(inner)) changes.push({ action, object: inner, before: inner.originAttrs })
    this.show(changes)
    // Blocks that come back with their content didn't know it yet.
    const inside = changesInside(drawing, changes).filter(({ object }) => known.has(object))
    if (inside.length) this.show(inside)
  }

  doAgain(steps: readonly Entry[], done: readonly Change[]): void {
    const { drawing, naming, doAgain } = this.tools
    const seen = new Seen(drawing, done)
    const successors = successorsIn(done)
    for (const { commandName, changes, idle } of steps) {
      const own = [...changes, ...idle].flatMap((change) => decisionOf(change, naming) ?? [])
      const decisions = decidedOf(own, successors)
      try {
        const anew = doAgain(commandName, decisions, seen.theirs, seen.shapes)
        for (const change of anew) {
          if (change.action !== 'create') change.before ??= change.object.originAttrs
          if (change.action !== 'destroy') change.after ??= change.object.attrs
        }
        this.show(anew)
        seen.goOn(decisions, anew)
      } catch (error) {
        console.error(`${commandName} could not be done again`, error)
      }
    }
  }

  /** Some reach as far as their neighbours, which were elsewhere when they were measured. */
  private measureAgain(): void {
    const { drawing } = this.tools
    const { was } = this
    const hasChanged = ({ selId, attrs }: DbEntity) => was.has(selId) || (attrs.extractId && was.has(attrs.extractId))
    // What an object shows may have changed without its record.
    for (const { record } of [...was.values()])
      if (record?.parent_id && !was.has(record.parent_id)) {
        const block = drawing.getObject(record.parent_id)
        if (block?.attrs.anonymous) was.set(block.selId, { object: block, record: block.originAttrs })
      }
    const changed = drawing.entities().filter(hasChanged)
    for (const entity of changed) {
      ;(entity as Container).clearExtractCaches?.()
      entity.clearCaches()
    }
    for (const entity of changed) drawing.onSyncItem(entity, 'update')
  }

  giveUp(): void {
    this.bring([...this.was.values()])
  }

  difference(): Change[] {
    const { drawing } = this.tools
    this.measureAgain()
    const lists: Record<Change['action'], Change[]> = { create: [], update: [], destroy: [] }
    const same: Change[] = []
    for (const [id, { object: former, record: before }] of this.was) {
      const object = presentOf(drawing, id)
      const after = object?.isDestroyed() === false ? object.originAttrs : undefined
      if (object && after && before) {
        const isSame = sameData(before, after)
        ;(isSame ? same : lists.update).push({ action: 'update', object, before, after })
      } else if (object && after) lists.create.push({ action: 'create', object, after })
      else if (before) lists.destroy.push({ action: 'destroy', object: former, before })
    }
    // What an object shows belongs to it.
    const renewed = new Set(
      [...lists.create, ...lists.destroy].map(({ before, after }) => (after ?? before)?.parent_id),
    )
    lists.update.push(...same.filter(({ object: { attrs } }) => attrs.extractId && renewed.has(attrs.extractId)))
    return [...lists.create, ...lists.update, ...lists.destroy]
  }
}
