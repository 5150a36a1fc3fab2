import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { membersOf } from '#database/core/tables/lists.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { workAside } from './again.ts'
import { isHere } from './carrying.ts'
import { type Change, patchesOf } from './changes.ts'
import { Course, type Tools } from './course.ts'
import { changesOfPatches } from './items.ts'
import { nameOf, usedByOthers, within } from './replay.ts'
import type { Retold } from './retold.ts'
import { Stretch } from './stretches.ts'
import { type Entry, type Timeline, waysOf } from './timeline.ts'

/** Beside more objects nobody looks for others' work one by one. */
const MOST_SEARCHED = 500

/** Objects beside these that later steps have changed. */
function* besideThese(drawing: DbDrawing, changes: readonly Change[], theirs: ReadonlySet<string>): Generator<string> {
  let searched = 0
  for (const { object } of changes) {
    if (!(object instanceof DbEntity) || object.parentId !== drawing.id || !isHere(drawing, object)) continue
    if (++searched > MOST_SEARCHED) return
    for (const { selId } of drawing.searchEntities(expandBbox(object.bbox(), 1))) if (theirs.has(selId)) yield selId
  }
}

/** Objects of steps that have moved one side of the plan, where something comes back that stands there. */
function* stretchedSince(drawing: DbDrawing, timeline: Timeline, entry: Entry): Generator<string> {
  const goes = entry.undone === undefined ? 'destroy' : 'create'
  const back = entry.changes.flatMap(({ action, object, before, after }) => {
    const record = before ?? after
    const isBack = action === goes && object instanceof DbEntity && record?.parent_id === drawing.id
    return isBack ? [{ object, record: record as ObjectAttrs }] : []
  })
  if (!back.length || back.length > MOST_SEARCHED) return
  for (const { commandName, changes } of timeline.since(entry)) {
    if (changes.length > MOST_SEARCHED) continue
    const stretch = Stretch.of(commandName, waysOf({ changes }))
    if (stretch && back.some(({ object, record }) => stretch.of(object, record) !== record))
      yield changes[0].object.selId
  }
}

/** Whom groups and other lists of a step name, though later steps have deleted them. */
function* goneSince(drawing: DbDrawing, { changes }: Entry): Generator<string> {
  for (const { object, before, after } of changes)
    for (const record of object.isList ? [before, after] : [])
      for (const id of record ? membersOf(record) : []) if (drawing.getObject(id)?.isDestroyed() !== false) yield id
}

/** More takes a while, and the page has its turn between the parts. Then what others have done there is only kept. */
const MOST_TURNED = 5000
const MANY_CHANGES = 1000
function isLarge(timeline: Timeline, entry: Entry): boolean {
  const size = entry.changes.length
  if (size <= MANY_CHANGES) return false
  const later = timeline.builtOn(entry)
  return !later.length || later.reduce((sum, { changes }) => sum + changes.length, size) > MOST_TURNED
}

interface Turn {
  /** Others were first, and it is worked out once more. */
  isAgain?: boolean
  /** What was added to the step afterwards. */
  more?: readonly Patch[]
}

export interface Turned {
  changes: Change[]
  /** How the later steps read since. */
  steps: readonly Retold[]
}

/** Undo and redo of a window's own steps, in the midst of what others have done. */
export class Turning {
  constructor(
    private readonly sessionId: string,
    private readonly timeline: Timeline,
    private readonly tools: Tools,
  ) {}

  /**
   * The patches of the step that an undo or redo of these objects means, as it is now that others have worked on, and
   * all objects with which it has to do.
   */
  stepFor(commandName: string, ids: ReadonlySet<string>): { patches: Patch[]; ids: ReadonlySet<string> } | undefined {
    const entry = this.timeline.turnedBy(this.sessionId, commandName, ids)
    if (!entry) return undefined
    const { changes, touched } = entry
    const patches = patchesOf(changes, entry.undone === undefined ? 'undo' : 'redo')
    return { patches, ids: touched }
  }

  /** Nothing when the step isn't known here, or nobody has worked since: then its patches do. */
  turn(commandName: string, ids: ReadonlySet<string>, { isAgain, more = [] }: Turn = {}): Turned | undefined {
    const { timeline, tools } = this
    const { drawing } = tools
    const entry = timeline.turnedBy(this.sessionId, commandName, ids)
    const patches = this.stepFor(commandName, ids)?.patches
    if (!entry || !patches || drawing.editingBlockRef) return undefined
    const isSure = !entry.isOutdated && !timeline.changedSince(entry).size
    if (!isAgain && (isSure || isLarge(timeline, entry))) return undefined
    const used = usedByOthers(drawing, [...patches, ...more]).map(({ selId }) => selId)
    const staying = within(patches, used)
    const isBack = entry.undone === undefined
    const possible = patches.filter((patch) => !staying.has(patch))
    const kept = new Set(Array.from(staying, nameOf))
    const step = { ...entry, changes: entry.changes.filter(({ object }) => !kept.has(object.selId)) }
    const go = (course: Course): Change[] => {
      const present = (one: Change) => ({ ...one, object: drawing.getObject(one.object.selId) ?? one.object })
      const anew = entry.isOutdated ? course.doAgain([step], timeline.changedBefore(entry).map(present)) : []
      const done = changesOfPatches(drawing, entry.isOutdated ? [...more] : [...possible, ...more])
      course.show(done)
      return [...anew, ...done]
    }
    const parts = new Set(more.map(({ payload }) => payload.id))
    let turned: Turned | undefined
    const resume = workAside(drawing)
    drawing.changeQuietly(() => {
      turned = this.inPlace(entry, go, parts)
    })
    resume()
    // The records may go on naming what a colleague has chosen.
    drawing.choices.follow(
      entry.changes.map(({ object, before, after }) =>
        isBack ? { object, before: after, after: before } : { object, before, after },
      ),
    )
    return turned
  }

  /**
   * Takes a step back, or does it again, exactly where it was made: what was built on it since is taken back before, and
   * done again after it. `parts` belong to the step, though they were stored by themselves. Answers all that has changed
   * in the end, which is on the screen already.
   */
  private inPlace(entry: Entry, work: (course: Course) => Change[], parts: ReadonlySet<string | undefined>): Turned {
    const { timeline, tools } = this
    const { drawing } = tools
    const theirs = timeline.changedSince(entry)
    const beside = new Set(besideThese(drawing, entry.changes, theirs))
    for (const id of [...stretchedSince(drawing, timeline, entry), ...goneSince(drawing, entry)]) beside.add(id)
    const isPart = ({ changes, idle }: Entry) => [...changes, ...idle].every(({ object }) => parts.has(object.id))
    for (;;) {
      const later = timeline.builtOn(entry, beside)
      const course = new Course(tools)
      course.takeBack(later)
      const done = work(course)
      if (entry.undone !== undefined && !entry.isOutdated)
        course.steps.push({ revision: entry.revision, changes: asIn(entry, done) })
      const again = later.filter((one) => !isPart(one))
      for (const id of besideThese(drawing, done, theirs)) beside.add(id)
      if (timeline.builtOn(entry, beside).length === later.length) {
        course.doAgain(again, done, entry)
        // What they meet now others may have made after them.
        for (const id of course.touched) beside.add(id)
        if (timeline.builtOn(entry, beside).length === later.length) {
          const changes = course.difference()
          return { changes, steps: timeline.toldWith(entry, changes, course.steps) }
        }
      }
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
