/*
 * Keeps executed changes on two stacks, so that the newest can be taken back and done again;
 * `changed` is dispatched after the stacks have been updated.
 */
import { EventManager } from '#common/events.ts'

export interface CommandSteps {
  executeFn(): void
  undoFn(): void
}

/** A change of what is shown that can be taken back. */
export class Command {
  constructor(private readonly steps: CommandSteps) {}

  execute(): void {
    this.steps.executeFn()
  }

  undo(): void {
    this.steps.undoFn()
  }
}

export class CommandManager {
  readonly undoStack: Command[] = []
  readonly redoStack: Command[] = []
  readonly changed = new EventManager()

  execute(command: Command): void {
    command.execute()
    this.undoStack.push(command)
    // A new change makes what was undone unreachable: after A, B and one undo, executing C leaves
    // A and C to undo and nothing to redo.
    this.redoStack.length = 0
    this.changed.dispatch()
  }

  undo(): void {
    const command = this.undoStack.pop()
    if (!command) return
    command.undo()
    this.redoStack.push(command)
    this.changed.dispatch()
  }

  redo(): void {
    const command = this.redoStack.pop()
    if (!command) return
    command.execute()
    this.undoStack.push(command)
    this.changed.dispatch()
  }

  /** For a newly loaded model. */
  clear(): void {
    this.undoStack.length = this.redoStack.length = 0
    this.changed.dispatch()
  }
}
