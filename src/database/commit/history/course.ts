import type { Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import type { Container } from '#database/core/objects/showing.ts'
import { type Altered, touchedBy } from './altered.ts'
import { changesInside } from '../records/contentInside.ts'
import { broughtTo, decisionOf, isHere } from '../records/carryOver.ts'
import type { Change } from '../records/changes.ts'
import type { DoAgain } from '../records/decision.ts'
import { contentOf, known as presentOf } from '../records/batchItems.ts'
import type { Naming } from '../records/naming.ts'
import type { DrawAnew } from '../records/renewal.ts'
import { isTorn } from '../records/patches.ts'
import type { Retold } from '../records/retoldSteps.ts'
import { Seen } from './linesSeen.ts'
import { decidedOf, successorsIn } from './successors.ts'
import type { Entry } from './timeline.ts'

export interface Tools {
  drawing: DbDrawing
  naming: Naming
  show(changes: Change[]): void
  doAgain: DoAgain
  drawAnew: DrawAnew
}

/** Changes one after the other, of which only the difference counts in the end. */
export class Course {
  private readonly was = new Map<string, { object: DbObject; record?: ObjectAttrs }>()
  /** As somebody has left them, before passes went on. */
  private readonly left = new Map<string, ObjectAttrs | undefined>()

  /** As each object was left. What it shows may have gone along with it by itself. */
  private readonly present = new Map<string, ObjectAttrs | undefined>()
  /** What the steps that were done again do now. */
  readonly steps: Retold[] = []

  constructor(private readonly tools: Tools) {}

  show(changes: Change[]): void {
    for (const { action, object, before } of changes)
      if (!this.was.has(object.selId))
        this.was.set(object.selId, {
          object,
          record: action === 'create' ? undefined : (before ?? object.originAttrs),
        })
    for (const { object, after, own } of changes) if (own !== null) this.left.set(object.selId, own ?? after)
    this.tools.show(changes)
    for (const { action, object, after } of changes)
      this.present.set(object.selId, action === 'destroy' ? undefined : (after ?? object.attrs))
  }

  private showNew(changes: Change[]): void {
    for (const change of changes) {
      if (change.action !== 'create') change.before ??= change.object.originAttrs
      if (change.action !== 'destroy') change.after ??= change.object.attrs
    }
    this.show(changes)
  }

  *takeBack(steps: readonly Entry[]): Parts<void> {
    for (const { changes } of steps.toReversed()) {
      this.bring(changes.toReversed().map(({ object, before }) => ({ object, record: before })))
      yield
    }
  }

  bring(records: readonly { object: DbObject; record?: ObjectAttrs }[]): void {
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

  /** A step is there as it was: nothing that it had to do with is another thing now. */
  private putBack({ changes }: Entry): void {
    this.bring(
      changes.map(({ action, object, after }) => ({ object, record: action === 'destroy' ? undefined : after })),
    )
  }

  /**
   * `done` is what has changed before them, also for those that were made without the turned step. What isn't as it was
   * grows by what comes out otherwise. Answers what they have changed.
   */
  *doAgain(
    steps: readonly Entry[],
    done: readonly Change[],
    { turned, altered }: { turned?: Entry; altered?: Altered } = {},
  ): Parts<Change[]> {
    const { drawing, naming, doAgain } = this.tools
    const seen = new Seen(drawing, done)
    const successors = successorsIn(done)
    const all: Change[] = []
    for (const step of steps) {
      yield
      const { commandName, revision, changes, idle, without } = step
      const isTurned = !turned || !without.has(turned.revision)
      const own = [...changes, ...idle].flatMap((change) => decisionOf(change, naming) ?? [])
      const decisions = decidedOf(own, successors)
      if (altered && !altered.meets(step, touchedBy(drawing, [...changes, ...idle]))) {
        this.putBack(step)
        seen.goOn(decisions, changes)
        continue
      }
      try {
        const theirs = isTurned ? seen.theirs : seen.theirsAnew
        const { changes: anew, reads } = doAgain(commandName, decisions, { theirs, shapes: seen.shapes, isTurned })
        // What it had made before it was done again isn't there to be deleted.
        const isGone = ({ action, object }: Change) => action === 'destroy' && !isHere(drawing, object)
        const known = anew
          .filter((change) => !isGone(change))
          .map((change) => ({ change, before: this.present.get(change.object.selId) }))
        this.showNew(anew)
        this.steps.push({
          revision,
          changes: known.map(({ change, before }) => ({ ...change, before: before ?? change.before })),
          reads,
        })
        altered?.addDifference(changes, anew)
        seen.goOn(decisions, anew)
        all.push(...anew)
      } catch (error) {
        console.error(`${commandName} could not be done again`, error)
      }
    }
    return all
  }

  /** Some reach as far as their neighbours, which were elsewhere when they were measured. Answers all that has changed. */
  private measureAgain(): DbEntity[] {
    const { drawing } = this.tools
    const { was } = this
    // Marks have texts with content of their own.
    const hasChanged = (one: DbEntity): boolean =>
      was.has(one.selId) || was.has(one.attrs.extractId ?? '') || one.childEntities().some(hasChanged)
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
    return changed
  }

  /** What objects had shown for a while only. */
  private get unshown(): DbObject[] {
    const { drawing } = this.tools
    const blocks = [...this.was].flatMap(([id, { record }]) => {
      const object = record ? undefined : presentOf(drawing, id)
      return object?.attrs.anonymous && !object.isDestroyed() ? object : []
    })
    if (!blocks.length) return []
    const shown = new Set<string | undefined>()
    for (const object of drawing.dataStore.objects()) if (!object.isDestroyed()) shown.add(object.attrs.extractId)
    return blocks.filter(({ id, cid }) => !shown.has(id) && !shown.has(cid))
  }

  /** All that has been changed on the way. */
  get touched(): Iterable<string> {
    return this.was.keys()
  }

  giveUp(): void {
    this.bring([...this.was.values()])
    this.measureAgain()
  }

  difference(): Change[] {
    const { drawing } = this.tools
    // Steps may have left or taken away what others had drawn: what counts are the parameters.
    const torn = this.measureAgain()
      .flatMap((one) => [one, ...one.childEntities()])
      .filter((one) => isParametric(one) && isTorn(one)) as ParametricEntity[]
    if (torn.length) this.showNew(this.tools.drawAnew(torn))
    this.bring(this.unshown.map((object) => ({ object })))
    const lists: Record<Change['action'], Change[]> = { create: [], update: [], destroy: [] }
    const same: Change[] = []
    for (const [id, { object: former, record: before }] of this.was) {
      const object = presentOf(drawing, id)
      const after = object?.isDestroyed() === false ? object.originAttrs : undefined
      if (object && after && before) {
        const isSame = sameData(before, after)
        ;(isSame ? same : lists.update).push({ action: 'update', object, before, after })
      } else if (object && after) {
        const own = this.left.get(id)
        lists.create.push({ action: 'create', object, after, own: own && !sameData(own, after) ? own : undefined })
      } else if (before) lists.destroy.push({ action: 'destroy', object: former, before })
    }
    // What an object shows belongs to it.
    const renewed = new Set(
      [...lists.create, ...lists.destroy].map(({ before, after }) => (after ?? before)?.parent_id),
    )
    lists.update.push(...same.filter(({ object: { attrs } }) => attrs.extractId && renewed.has(attrs.extractId)))
    return [...lists.create, ...lists.update, ...lists.destroy]
  }
}
