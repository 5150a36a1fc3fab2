import type { HistoryAction, Patch } from '#database/core/history.ts'
import type { CommitResult } from './batch.ts'
import { type Change, toPatches } from './changes.ts'

/** What takes a commit back and does it again. The patches are made when somebody asks: most steps are never undone. */
export class Step implements HistoryAction, CommitResult {
  private changes?: readonly Change[]
  private patches?: { undoPatches: Patch[]; redoPatches: Patch[] }

  constructor(readonly commandName: string) {}

  /** The server has the commit. */
  complete(changes: readonly Change[]): void {
    this.changes = changes
    // Somebody has the lists already.
    if (this.patches) this.fill(this.patches)
  }

  private fill(lists: NonNullable<Step['patches']>): void {
    const { undoPatches, redoPatches } = toPatches(this.changes ?? [])
    this.changes = undefined
    for (const patch of undoPatches) lists.undoPatches.push(patch)
    for (const patch of redoPatches) lists.redoPatches.push(patch)
  }

  private get lists(): NonNullable<Step['patches']> {
    if (!this.patches) {
      this.patches = { undoPatches: [], redoPatches: [] }
      this.fill(this.patches)
    }
    return this.patches
  }
  get undoPatches(): Patch[] {
    return this.lists.undoPatches
  }
  get redoPatches(): Patch[] {
    return this.lists.redoPatches
  }
}
