import { enlarge } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** Changes that can be drawn one by one over the kept picture; with more of them it is drawn anew. */
const MAX_PIECES = 2000

export const NO_BBOX: Readonly<Bbox> = {
  minX: Number.POSITIVE_INFINITY,
  minY: Number.POSITIVE_INFINITY,
  maxX: Number.NEGATIVE_INFINITY,
  maxY: Number.NEGATIVE_INFINITY,
}

/** What of a container the kept picture doesn't show yet. */
export class Changes {
  /** Nothing less than all of it must be drawn. */
  all = true
  /** Where something changed, in drawing units, and how far lines reach beyond it, in pixels. */
  region: Readonly<Bbox> = { ...NO_BBOX }
  reach = 0
  /** Pieces that only changed their colour. */
  recolored: number[] = []
  /** The highest translucent piece in the picture. */
  blendedTop = -1
  /** Something in the region must disappear. */
  private erased = false
  /** The lowest level that came in or changed. */
  private lowest = Number.POSITIVE_INFINITY

  private include(box: Readonly<Bbox>, width: number): void {
    // Every piece of a drawing comes by here: a new box for each would take longer than the rest.
    enlarge(this.region, box)
    // Mitred corners reach out twice as far as the line.
    this.reach = Math.max(this.reach, 2 * width)
  }

  add(box: Readonly<Bbox>, width: number): void {
    this.include(box, width)
  }

  addLevel(level: number): void {
    this.lowest = Math.min(this.lowest, level)
  }

  erase(box: Readonly<Bbox>, width: number): void {
    this.include(box, width)
    this.erased = true
  }

  recolor(piece: number, level: number, box: Readonly<Bbox>, width: number): void {
    this.include(box, width)
    this.recolored.push(piece)
    this.addLevel(level)
    if (this.recolored.length > MAX_PIECES) this.all = true
  }

  /** Whether it is enough to draw what is new or has a new colour: nothing translucent may lie over it. */
  get isAddition(): boolean {
    return !this.all && !this.erased && this.lowest > this.blendedTop
  }

  /** The kept picture shows everything. */
  done(blendedTop: number): void {
    this.all = false
    this.region = { ...NO_BBOX }
    this.reach = 0
    this.recolored = []
    this.erased = false
    this.lowest = Number.POSITIVE_INFINITY
    this.blendedTop = blendedTop
  }
}
