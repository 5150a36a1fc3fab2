import type { HistoryAction, Patch } from '#database/core/drawing/history.ts'
import { type Change, patchesOf } from './changes.ts'

export interface CommitResult {
  undoPatches: Patch[]
  redoPatches: Patch[]
}

/** What takes a commit back and does it again. The patches are made when somebody asks: most steps are never undone. */
export class Step implements HistoryAction, CommitResult {
  private changes?: readonly Change[]
  private undo?: Patch[]
  private redo?: Patch[]

  constructor(readonly commandName: string) {}

  /** What it has done, once the server has it. */
  get made(): readonly Change[] {
    return this.changes ?? []
  }

  /** The server has the commit. */
  complete(changes: readonly Change[]): this {
    this.changes = changes
    // Lists that somebody has already are filled.
    for (const patch of this.undo ? this.patches('undo') : []) this.undo?.push(patch)
    for (const patch of this.redo ? this.patches('redo') : []) this.redo?.push(patch)
    return this
  }

  get undoPatches(): Patch[] {
    this.undo ??= this.patches('undo')
    return this.undo
  }
  get redoPatches(): Patch[] {
    this.redo ??= this.patches('redo')
    return this.redo
  }
  /** Whether these are its own. */
  gave(patches: readonly Patch[]): boolean {
    return patches === this.undo || patches === this.redo
  }
  private patches(kind: 'undo' | 'redo'): Patch[] {
    return patchesOf(this.made, kind)
  }
}
