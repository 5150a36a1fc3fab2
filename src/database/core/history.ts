import { EventManager } from '#common/events.ts'
import type { ObjectAttrs } from './record.ts'

/** One object change that undo or redo replays. */
export interface Patch {
  action: 'create' | 'update' | 'destroy'
  /** Local type name, `setEntityMatrix` for a matrix, or empty for a patch that only runs `operation`. */
  type: string
  payload: ObjectAttrs
  /** Run in place of a database change: a zoom, a setting. */
  operation?: () => void
}

export interface HistoryAction {
  commandName: string
  undoPatches: Patch[]
  redoPatches: Patch[]
}

type Replay = (patches: Patch[], commandName: string) => Promise<unknown>

/** The steps of this window. Each window undoes its own; a step moves only when its batch was accepted. */
export class OperationHistory {
  readonly actions: HistoryAction[] = []
  private readonly undone: HistoryAction[] = []
  private running: Promise<unknown> = Promise.resolve()
  readonly onChanged = new EventManager<[{ canUndo: boolean; canRedo: boolean }]>('historyChanged')

  get canUndo(): boolean {
    return this.actions.length > 0
  }

  get canRedo(): boolean {
    return this.undone.length > 0
  }

  private changed(): void {
    this.onChanged.dispatch({ canUndo: this.canUndo, canRedo: this.canRedo })
  }

  recordOperationPatches(commandName: string, undoPatches: Patch[], redoPatches: Patch[]): HistoryAction | undefined {
    if (!undoPatches.length && !redoPatches.length) return undefined
    const action = { commandName, undoPatches, redoPatches }
    this.actions.push(action)
    this.undone.length = 0
    this.changed()
    return action
  }

  /** A refused batch leaves no step behind. */
  forget(action: HistoryAction): void {
    for (const list of [this.actions, this.undone]) {
      const at = list.indexOf(action)
      if (at >= 0) list.splice(at, 1)
    }
    this.changed()
  }

  undo(replay: Replay): Promise<boolean> {
    return this.step(this.actions, this.undone, (a) => replay(a.undoPatches, a.commandName))
  }

  redo(replay: Replay): Promise<boolean> {
    return this.step(this.undone, this.actions, (a) => replay(a.redoPatches, a.commandName))
  }

  /** Takes the last step back in this window only; `undoLastAction` drops it from the list. */
  async localUndo(replay: Replay, undoLastAction = true): Promise<boolean> {
    const last = this.actions.at(-1)
    if (!last) return false
    await replay(last.undoPatches, last.commandName)
    if (undoLastAction) this.forget(last)
    return true
  }

  /** One at a time: a second press waits for the first answer. */
  private step(
    from: HistoryAction[],
    to: HistoryAction[],
    run: (action: HistoryAction) => Promise<unknown>,
  ): Promise<boolean> {
    const next = this.running.then(async () => {
      const action = from.at(-1)
      if (!action) return false
      await run(action)
      const at = from.lastIndexOf(action)
      if (at >= 0) from.splice(at, 1)
      to.push(action)
      this.changed()
      return true
    })
    this.running = next.catch(() => undefined)
    return next
  }

  clear(): void {
    this.actions.length = 0
    this.undone.length = 0
    this.changed()
  }
}
