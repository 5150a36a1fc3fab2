import { beginOf } from '#common/lists.ts'
import { LEVELS, type PieceTable } from './pieces.ts'

/** Levels left free after each geometry, so that others fit between. */
const GAP = 7

/**
 * Deals depth levels to geometries by their order. A geometry is named by its first piece; its pieces hold levels that
 * rise from first to last. Orders themselves can't be depths: they grow without end.
 */
export class DrawOrder {
  private firsts = new Uint32Array(1024)
  private size = 0
  private gap = GAP

  constructor(private readonly table: PieceTable) {}

  private orderOf(first: number): number {
    return this.table.order[first]
  }

  private spanOf(first: number): number {
    return this.table.span[first]
  }

  get highest(): number {
    return this.size ? this.orderOf(this.firsts[this.size - 1]) : Number.NEGATIVE_INFINITY
  }

  private base(first: number): number {
    return this.table.getLevel(first)
  }

  private top(first: number): number {
    return this.table.getLevel(first + this.spanOf(first) - 1)
  }

  private place(first: number, level: number): void {
    const shift = level - this.base(first)
    if (!shift) return
    for (let piece = first + this.spanOf(first) - 1; piece >= first; piece--)
      this.table.setLevel(piece, this.table.getLevel(piece) + shift)
  }

  /** The level from which on lies what has this order or a higher one. */
  levelFrom(order: number): number {
    const at = this.firstFrom(order)
    return at < this.size ? this.base(this.firsts[at]) : LEVELS
  }

  private firstFrom(order: number): number {
    return beginOf(0, this.size, (at) => this.orderOf(this.firsts[at]) >= order)
  }

  /**
   * Takes in geometries whose levels count from 0. Of equal orders the later one lies above. Answers true when all
   * levels were dealt anew.
   */
  insert(added: number[]): boolean {
    if (!added.length) return false
    const fresh = added
      .map((first, i) => ({ first, i, order: this.orderOf(first) }))
      .sort((a, b) => a.order - b.order || a.i - b.i)
    if (this.size + fresh.length > this.firsts.length) {
      const larger = new Uint32Array(2 * (this.size + fresh.length))
      larger.set(this.firsts)
      this.firsts = larger
    }
    const { firsts } = this
    let old = this.size
    let at = this.size + fresh.length
    this.size += fresh.length
    let fits = true
    // From the top down, so that everything is moved once.
    for (let last = fresh.length - 1; last >= 0; ) {
      const { order } = fresh[last]
      const below = beginOf(0, old, (i) => this.orderOf(firsts[i]) > order)
      firsts.copyWithin(at - old + below, below, old)
      at -= old - below
      old = below
      const to = at
      const lowest = old ? this.orderOf(firsts[old - 1]) : Number.NEGATIVE_INFINITY
      while (last >= 0 && fresh[last].order >= lowest) firsts[--at] = fresh[last--].first
      fits = fits && this.deal(at, to, old ? this.top(firsts[old - 1]) : -1, to < this.size)
    }
    if (!fits) this.renumber()
    return !fits
  }

  /** Levels for the new geometries at `from` up to `to`, above the level `below`. */
  private deal(from: number, to: number, below: number, covered: boolean): boolean {
    let need = 0
    for (let i = from; i < to; i++) need += this.top(this.firsts[i]) + 1
    const above = covered ? this.base(this.firsts[to]) : LEVELS
    const room = above - below - 1 - need
    if (room < 0) return false
    // Not more than the others have: of many that come back a part at a time the next ones belong above these.
    const gap = Math.min(covered ? this.gap : GAP, Math.floor(room / (to - from + Number(covered))))
    let level = below + 1 + gap
    for (let i = from; i < to; i++) {
      const height = this.top(this.firsts[i])
      this.place(this.firsts[i], level)
      level += height + 1 + gap
    }
    return true
  }

  private renumber(): void {
    const { firsts, size } = this
    let need = 0
    const heights = new Uint32Array(size)
    for (let i = 0; i < size; i++) {
      heights[i] = this.top(firsts[i]) - this.base(firsts[i]) + 1
      need += heights[i]
    }
    // Half stays free for what will be drawn on top.
    const gap = Math.max(0, Math.min(GAP, Math.floor((LEVELS / 2 - need) / size)))
    this.gap = gap
    // With more pieces than levels neighbours share some.
    const squeeze = Math.min(1, LEVELS / need)
    let level = 0
    for (let i = 0; i < size; i++) {
      this.place(firsts[i], Math.floor(level * squeeze))
      level += heights[i] + gap
    }
  }

  remove(gone: ReadonlySet<number>): void {
    const { firsts, size } = this
    let lowest = Number.POSITIVE_INFINITY
    for (const first of gone) lowest = Math.min(lowest, this.orderOf(first))
    // Most often few go, which lie side by side: the others needn't be looked at.
    let i = this.firstFrom(lowest)
    let kept = i
    for (let left = gone.size; left && i < size; i++) {
      if (gone.has(firsts[i])) left--
      else firsts[kept++] = firsts[i]
    }
    firsts.copyWithin(kept, i, size)
    this.size -= i - kept
  }

  clear(): void {
    this.size = 0
    this.gap = GAP
  }
}
