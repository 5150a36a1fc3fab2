import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from './changes.ts'
import { isJoinedLine } from './joinedSince.ts'
import { type PlanMove, planMoveOf } from './planMoves.ts'
import { Seen } from './seen.ts'

/** Beside more objects nobody looks for others' work one by one. */
const MOST_SEARCHED = 500

/** What others have done since the drawing was opened, as far as undo and redo have to know. */
export class OthersWork {
  /** How many of their batches have come. */
  count = 0
  private readonly places = new Map<string, number>()
  /** Of objects that join their neighbours, and what is new beside them. */
  private readonly joined: { at: number; change: Change }[] = []
  /** Of what dimensions follow, as it was before. */
  private readonly moves: PlanMove[] = []
  private readonly measured: { at: number; object: DbObject; before: ObjectAttrs }[] = []

  note(drawing: DbDrawing, changes: readonly Change[]): void {
    this.count++
    const move = planMoveOf(drawing, changes, this.count)
    if (move) this.moves.push(move)
    for (const change of changes) {
      const { action, object, before } = change
      if (action === 'update' && before?.reactorIds?.length) this.measured.push({ at: this.count, object, before })
      this.places.set(object.selId, this.count)
      const isNew = action === 'create' && object instanceof DbEntity && object.parentId === object.drawing.id
      if (isNew || isJoinedLine(object)) this.joined.push({ at: this.count, change })
    }
  }

  /**
   * Lines that only follow, and are there since a step was taken back or done again. The steps before it know them as
   * little as others' work.
   */
  noteFollowed(drawing: DbDrawing, patches: readonly Patch[], changes: readonly Change[]): void {
    if (!this.count) return
    const followed = new Set(patches.flatMap(({ own, payload }) => (own === null && payload.id) || []))
    const gone = new Set(changes.flatMap(({ action, object }) => (action === 'destroy' ? object : [])))
    const made = changes.flatMap(({ action, object, own }) =>
      action === 'create' && (own === null || followed.has(object.selId)) ? object : [],
    )
    const left = patches.flatMap(({ action, own, payload }) =>
      action === 'destroy' && own === null ? (drawing.getObject(payload.id) ?? []) : [],
    )
    for (const object of [...made, ...left])
      if (isJoinedLine(object) && !gone.has(object))
        this.joined.push({ at: this.count, change: { action: 'create', object, after: object.attrs } })
  }

  /** What somebody had before him who knew so many batches, and what has become of it. */
  seenSince(drawing: DbDrawing, count: number): { seen: Seen; moves: PlanMove[] } {
    const seen = new Seen(drawing)
    const moves = this.moves.filter(({ at }) => at > count)
    const later = <T extends { at: number }>(list: readonly T[]) => list.filter(({ at }) => at > count)
    const [joined, measured] = [later(this.joined), later(this.measured)]
    let [i, k] = [0, 0]
    for (const move of [...moves, undefined]) {
      const at = move?.at ?? this.count + 1
      for (; joined[i]?.at < at; i++) seen.see(joined[i].change)
      for (; measured[k]?.at < at; k++) seen.keepShape(measured[k].object, measured[k].before)
      if (!move) break
      seen.follow(move)
      // The move itself has changed nothing in the plan.
      for (; joined[i]?.at === at; i++) if (joined[i].change.action !== 'update') seen.see(joined[i].change)
      while (measured[k]?.at === at) k++
    }
    return { seen, moves }
  }

  /**
   * A step that had moved the plan as a whole was taken back or done again: the steps before it find there what others
   * have done since.
   */
  goAlong(drawing: DbDrawing, patches: readonly Patch[], changes: readonly Change[]): void {
    const since = sinceOf(patches)
    if (since === undefined || this.count <= since) return
    const own = planMoveOf(drawing, changes, this.count)
    if (!own) return
    const there = (object: DbObject, record: ObjectAttrs) =>
      own.moved.has(object.selId) || object.isDestroyed() ? own.move.of(object, record) : record
    for (const one of this.joined)
      if (one.at > since && one.change.before)
        one.change = { ...one.change, before: there(one.change.object, one.change.before) }
    for (const one of this.measured) if (one.at > since) one.before = there(one.object, one.before)
    for (const one of this.moves) if (one.at > since) one.move = one.move.seenAfter(own.move)
  }

  /** Whether others have worked at or beside what a step has changed, since it was made, taken back or done again. */
  hasMet(drawing: DbDrawing, patches: readonly Patch[]): boolean {
    const since = sinceOf(patches)
    if (since === undefined || this.count <= since || drawing.followers.isEmpty || drawing.editingBlockRef) return false
    const isTheirs = (id: string | undefined) => (this.places.get(id ?? '') ?? 0) > since
    if (patches.some(({ payload }) => isTheirs(payload.id))) return true
    const changed = patches.flatMap(({ payload }) => {
      const object = payload.parent_id === drawing.id ? drawing.getObject(payload.id) : undefined
      return object instanceof DbEntity && !object.isDestroyed() ? object : []
    })
    const comesBack = patches.some(({ action, payload }) => action === 'create' && payload.parent_id === drawing.id)
    if (comesBack || changed.length > MOST_SEARCHED) return true
    return changed.some((one) => drawing.searchEntities(expandBbox(one.bbox(), 1)).some(({ id }) => isTheirs(id)))
  }
}

export const sinceOf = (patches: readonly Patch[]): number | undefined =>
  patches.find(({ since }) => since !== undefined)?.since
