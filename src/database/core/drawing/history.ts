import { EventManager } from '#common/events.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ObjectAttrs } from '../objects/record.ts'

/** One object change that undo or redo replays. */
export interface Patch {
  action: 'create' | 'update' | 'destroy'
  /** Local type name, `setEntityMatrix` for a matrix, or empty for a patch that only runs `operation`. */
  type: string
  payload: ObjectAttrs
  /** The record from which an update led to the payload: what differs is put onto what others have made of it. */
  from?: ObjectAttrs
  /** The payload is that record, moved by so much. */
  offset?: Point
  /**
   * What the person himself decided, where passes have changed more; null when they alone changed the object. None when
   * all of it is his.
   */
  own?: { from?: ObjectAttrs; to?: ObjectAttrs } | null
  /** Run in place of a database change: a zoom, a setting. */
  operation?: () => void | Promise<unknown>
}

export interface HistoryAction {
  commandName: string
  undoPatches: Patch[]
  redoPatches: Patch[]
}

/** Whether a step has changed no object, so that the server need not be asked. */
const isLocal = ({ undoPatches, redoPatches }: HistoryAction): boolean => {
  const patches = [...undoPatches, ...redoPatches]
  // Until the server has answered, a step has none.
  return patches.length > 0 && patches.every(({ type, operation }) => operation && !type)
}

type Replay = (patches: Patch[], commandName: string) => Promise<unknown> | void

/** The steps of this window. Each window undoes its own; a step moves only when its batch was accepted. */
export class OperationHistory {
  readonly actions: HistoryAction[] = []
  private readonly undone: HistoryAction[] = []
  /** The steps that could be redone before this one came. */
  private readonly cleared = new WeakMap<HistoryAction, HistoryAction[]>()
  private running: Promise<unknown> = Promise.resolve()
  /** Steps that are still being made. */
  private coming?: Promise<unknown>
  private forgotten = 0
  /** Whether there were earlier steps, which can't be taken back any more. */
  hasOutlived = false
  /** The steps from before the present ones, while these have a history of their own. */
  private readonly aside: { actions: HistoryAction[]; undone: HistoryAction[] }[] = []
  /** When a step was made, counted in steps. */
  private readonly numbers = new WeakMap<HistoryAction, number>()
  private made = 0
  readonly onChanged = new EventManager<[{ canUndo: boolean; canRedo: boolean }]>('historyChanged')
  /** Completes when the server has answered every commit; the commit layer sets it. */
  whenSettled: () => Promise<unknown> = () => Promise.resolve()
  /** What the user calls the step of a command; the editor sets it. */
  titleOf: (commandName: string) => string = (commandName) => commandName

  get canUndo(): boolean {
    return this.actions.length > 0
  }

  get canRedo(): boolean {
    return this.undone.length > 0
  }

  private changed(): void {
    this.onChanged.dispatch({ canUndo: this.canUndo, canRedo: this.canRedo })
  }

  recordOperationPatches(redoPatches: Patch[], undoPatches: Patch[], commandName: string): HistoryAction | undefined {
    if (!undoPatches.length && !redoPatches.length) return undefined
    const action = { commandName, undoPatches, redoPatches }
    this.add(action)
    return action
  }

  /** A step that changes only what this window shows. */
  recordOperation(redo: () => void, undo: () => void, commandName = ''): void {
    const patch = (operation: () => void): Patch => ({ action: 'update', type: '', payload: {}, operation })
    this.recordOperationPatches([patch(redo)], [patch(undo)], commandName)
  }

  /** Whether the next undo or redo changes only what this window shows. */
  isLocalNext(kind: 'undo' | 'redo'): boolean {
    const action = (kind === 'undo' ? this.actions : this.undone).at(-1)
    return action !== undefined && isLocal(action)
  }

  /** A step is listed as soon as its command ends; its patches are complete when its batch is answered. */
  add(action: HistoryAction): void {
    this.numbers.set(action, ++this.made)
    this.cleared.set(action, this.undone.splice(0))
    this.actions.push(action)
    this.changed()
  }

  /** A large step may take several turns of the page. Whoever undoes meanwhile has seen his command end, and means it. */
  expect<T>(step: Promise<T>): Promise<T> {
    const coming = Promise.allSettled([this.coming, step]).then(() => {
      if (this.coming === coming) this.coming = undefined
    })
    this.coming = coming
    return step.then((made) => made)
  }

  /** Nobody knows any more what it did among the steps of others. */
  outlive(action: HistoryAction): void {
    for (const list of [this.actions, this.undone, ...this.aside.flatMap(({ actions, undone }) => [actions, undone])]) {
      const at = list.indexOf(action)
      if (at < 0) continue
      list.splice(at, 1)
      this.hasOutlived = true
    }
    this.changed()
  }

  /** A refused batch leaves no step behind. */
  forget(action: HistoryAction): void {
    this.forgotten++
    if (this.actions.at(-1) === action && !this.undone.length) this.undone.push(...(this.cleared.get(action) ?? []))
    for (const list of [this.actions, this.undone, ...this.aside.flatMap(({ actions, undone }) => [actions, undone])]) {
      const at = list.indexOf(action)
      if (at >= 0) list.splice(at, 1)
    }
    this.changed()
  }

  /**
   * False when there is nothing to undo. The step stays where it is when the replay fails, and when the same objects
   * were changed again while it waited for its turn: that work would be lost. `overtaken` is told then.
   */
  undo(replay: Replay, overtaken?: () => void): Promise<boolean> {
    if (this.coming) return this.coming.then(() => this.undo(replay, overtaken))
    const { forgotten, made } = this
    // What was drawn since isn't meant.
    const find = () => this.actions.findLast((one) => (this.numbers.get(one) ?? 0) <= made)
    return this.inTurn(find, async () => {
      // The step that was meant is gone already; the one before it shall not go as well.
      if (forgotten !== this.forgotten) return false
      const action = find()
      if (!action) return false
      const since = this.actions.slice(this.actions.lastIndexOf(action) + 1)
      if (since.some((later) => shareObjects(later, action))) {
        overtaken?.()
        return false
      }
      await replay(action.undoPatches, action.commandName)
      const at = this.actions.lastIndexOf(action)
      if (at < 0) return true
      // What was drawn while the answer was on its way comes after the undo, and ends redoing.
      const isLast = at === this.actions.length - 1
      this.actions.splice(at, 1)
      if (isLast) this.undone.push(action)
      this.changed()
      return true
    })
  }

  redo(replay: Replay): Promise<boolean> {
    if (this.coming) return this.coming.then(() => this.redo(replay))
    const find = () => this.undone.at(-1)
    return this.inTurn(find, async () => {
      const action = find()
      if (!action) return false
      const place = this.actions.length
      await replay(action.redoPatches, action.commandName)
      const at = this.undone.lastIndexOf(action)
      if (at >= 0) this.undone.splice(at, 1)
      this.actions.splice(place, 0, action)
      this.changed()
      return true
    })
  }

  /** Takes the last step back in this window only; `undoLastAction` drops it from the list. */
  localUndo(replay: Replay, undoLastAction = true): Promise<boolean> {
    const find = () => this.actions.at(-1)
    return this.inTurn(find, async () => {
      const last = find()
      if (!last) return false
      await replay(last.undoPatches, last.commandName)
      if (undoLastAction) {
        this.actions.splice(this.actions.lastIndexOf(last), 1)
        this.changed()
      }
      return true
    })
  }

  /** One at a time: a second press waits for the first answer. */
  private inTurn(find: () => HistoryAction | undefined, step: () => Promise<boolean>): Promise<boolean> {
    const next = this.running.then(async () => {
      const action = find()
      // What is done in a block that is being edited never leaves this window.
      if (!this.aside.length && !(action && isLocal(action))) await this.whenSettled()
      return step()
    })
    this.running = next.catch(() => undefined)
    return next
  }

  /** Begins an empty history for as long as a block is edited in place. Returns what brings the steps before back. */
  setAside(): () => void {
    const kept = { actions: this.actions.splice(0), undone: this.undone.splice(0) }
    this.aside.push(kept)
    this.changed()
    return () => {
      this.aside.splice(this.aside.indexOf(kept), 1)
      this.actions.splice(0, this.actions.length, ...kept.actions)
      this.undone.splice(0, this.undone.length, ...kept.undone)
      this.changed()
    }
  }

  clear(): void {
    this.actions.length = 0
    this.undone.length = 0
    this.changed()
  }
}

function shareObjects(one: HistoryAction, other: HistoryAction): boolean {
  const ids = new Set(one.undoPatches.flatMap(({ payload }) => payload.id ?? []))
  return other.undoPatches.some(({ payload }) => ids.has(payload.id ?? ''))
}
