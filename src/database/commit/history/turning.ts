import type { Patch } from '#database/core/drawing/history.ts'
import { type Parts, toEnd } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { Altered } from './altered.ts'
import { workAside } from './sameNames.ts'
import { type Change, patchesOf } from '../records/changes.ts'
import { Course, type Tools } from './course.ts'
import { changesOfPatches } from '../records/batchItems.ts'
import { nameOf, usedByOthers, within } from '../records/patches.ts'
import type { Retold } from '../records/retoldSteps.ts'
import type { Entry, Timeline } from './timeline.ts'

/** What more objects show is looked through once they are on the screen. */
const MOST_CHECKED = 300

/** Whether some of them stand in what parametric objects show: that has to fit these in the end. */
const showContent = (drawing: DbDrawing, patches: readonly Patch[]): boolean =>
  patches.some(({ payload }) => drawing.getObject(payload.parent_id)?.attrs.anonymous === true)

export interface Turned {
  changes: Change[]
  /** How the later steps read since. Nothing where nobody has anything to do with it. */
  steps?: readonly Retold[]
  /** They are on the screen already. */
  isShown: boolean
  /** What the step had made and others use: it stays. */
  kept: readonly DbObject[]
}

/** Undo and redo of a window's own steps, in the midst of what others have done. */
export class Turning {
  constructor(
    private readonly timeline: Timeline,
    private readonly tools: Tools,
  ) {}

  /** Others were first, and it is worked out once more. */
  turn(entry: Entry): Turned {
    return toEnd(this.turning(entry, [], true))
  }
  /** In parts. `more` was added to the step afterwards. */
  *turning(entry: Entry, more: readonly Patch[] = [], isAgain = false): Parts<Turned> {
    const { timeline, tools } = this
    const { drawing } = tools
    const isBack = entry.undone === undefined
    const patches = patchesOf(entry.changes, isBack ? 'undo' : 'redo')
    const used = isBack ? usedByOthers(drawing, [...patches, ...more]) : []
    const staying = within(
      patches,
      used.map(({ selId }) => selId),
    )
    const possible = patches.filter((patch) => !staying.has(patch))
    const altered = new Altered(drawing).addStep(entry.changes)
    const isAlone =
      !isAgain &&
      !entry.isOutdated &&
      !timeline.reachedBy(entry, altered, new Set()).length &&
      !timeline.sharesContent(entry) &&
      !(timeline.isShared && patches.length <= MOST_CHECKED && showContent(drawing, patches))
    // Nobody has anything to do with it: then it is as if nobody else were there.
    if (isAlone) return { changes: changesOfPatches(drawing, [...possible, ...more]), isShown: false, kept: used }

    const kept = new Set(Array.from(staying, nameOf))
    const step = { ...entry, changes: entry.changes.filter(({ object }) => !kept.has(object.selId)) }
    const go = function* (course: Course): Parts<Change[]> {
      const present = (one: Change) => ({ ...one, object: drawing.getObject(one.object.selId) ?? one.object })
      const anew = entry.isOutdated ? yield* course.doAgain([step], timeline.changedBefore(entry).map(present)) : []
      const done = changesOfPatches(drawing, entry.isOutdated ? [...more] : [...possible, ...more])
      course.show(done)
      return [...anew, ...done]
    }
    const parts = new Set(more.map(({ payload }) => payload.id))
    const resume = workAside(drawing)
    const turned = yield* drawing.changingQuietly(this.inPlace(entry, altered, go, parts))
    resume()
    // The records may go on naming what a colleague has chosen.
    drawing.choices.follow(
      entry.changes.map(({ object, before, after }) =>
        isBack ? { object, before: after, after: before } : { object, before, after },
      ),
    )
    return { ...turned, kept: used }
  }

  /**
   * Takes a step back, or does it again, exactly where it was made: the later ones that have to do with it are taken back
   * before, and done again after it, as far as anything that they have read is another thing now. `parts` belong to the
   * step, though they were stored by themselves.
   */
  private *inPlace(
    entry: Entry,
    altered: Altered,
    work: (course: Course) => Parts<Change[]>,
    parts: ReadonlySet<string | undefined>,
  ): Parts<Omit<Turned, 'kept'>> {
    const { timeline, tools } = this
    const isPart = ({ changes, idle }: Entry) => [...changes, ...idle].every(({ object }) => parts.has(object.id))
    const others = new Set<Entry>()
    for (;;) {
      const later = timeline.reachedBy(entry, altered, others)
      const course = new Course(tools)
      yield* course.takeBack(later)
      const done = yield* work(course)
      if (entry.undone !== undefined && !entry.isOutdated)
        course.steps.push({ revision: entry.revision, changes: asIn(entry, done) })
      const present = new Altered(tools.drawing).addStep(entry.changes).addStep(done)
      yield* course.doAgain(
        later.filter((one) => !isPart(one)),
        done,
        { turned: entry, altered: present },
      )
      const known = new Set(later)
      const missed = timeline.since(entry).filter((one) => !known.has(one) && timeline.meets(present, one))
      if (!missed.length) {
        const changes = course.difference()
        return { changes, steps: timeline.toldWith(entry, changes, course.steps), isShown: true }
      }
      for (const one of missed) others.add(one)
      course.giveUp()
    }
  }
}

/** What a step does when it is done again, with what of it had only followed. */
const asIn = ({ changes }: Entry, done: readonly Change[]): Change[] => {
  const former = new Map(changes.map((change) => [change.object.selId, change]))
  return done.map((change) => {
    const own = former.get(change.object.selId)?.own
    return { ...change, after: change.action === 'destroy' ? undefined : (change.after ?? change.object.attrs), own }
  })
}
