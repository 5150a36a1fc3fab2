/*
 * Keeps the list of pieces together with two stacks of changes, so that a step can be taken back
 * and made again. A change holds the whole list before and after it, so undo and redo just swap
 * `pieces`, which is replaced and not altered in place. The callback runs last, when `pieces`
 * already holds the new list; for undo and redo it also gets the operation concerned.
 */
import type { OperateOption } from './comments.ts'
import type { Piece } from './pieces.ts'

interface Change {
  operate: OperateOption
  data: readonly Piece[]
  before: readonly Piece[]
  after: readonly Piece[]
}

/** The parts of a comment that isn't sent yet, with what was done to them. */
export class PieceHistory {
  pieces: readonly Piece[] = []
  /**
   * Undo doesn't turn it back, so an index isn't given twice: create, undo, create yields 1, then
   * 2.
   */
  private made = 0
  private readonly done: Change[] = []
  private readonly undone: Change[] = []

  constructor(
    private readonly changed: (operate: OperateOption, data: readonly Piece[], subOperate?: OperateOption) => void,
  ) {}

  get canUndo(): boolean {
    return this.done.length > 0
  }

  create(piece: Omit<Piece, 'index'>): void {
    const made = { ...piece, index: ++this.made }
    this.change('CREATE', [made], [...this.pieces, made])
  }
  remove(gone: readonly Piece[]): void {
    const kept = this.pieces.filter((piece) => !gone.includes(piece))
    if (gone.length) this.change('DELETE', gone, kept)
  }
  clear(): void {
    if (this.pieces.length) this.change('CLEAR', this.pieces, [])
  }

  private change(operate: OperateOption, data: readonly Piece[], after: readonly Piece[]): void {
    this.done.push({ operate, data, before: this.pieces, after })
    // A new step makes the undone ones void, as their lists don't contain it.
    this.undone.length = 0
    this.pieces = after
    this.changed(operate, data)
  }

  undo(): void {
    const last = this.done.pop()
    if (!last) return
    this.undone.push(last)
    this.pieces = last.before
    this.changed('UNDO', last.data, last.operate)
  }
  redo(): void {
    const next = this.undone.pop()
    if (!next) return
    this.done.push(next)
    this.pieces = next.after
    this.changed('REDO', next.data, next.operate)
  }
}
