import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { lineItem } from '#geometry/polyline/items.ts'

/** Draws between press and release. */
export interface StrokeTool {
  onTouchStart(pos: Point): void
  /** What has come of it so far. */
  onTouchMove(pos: Point): PolylineItem[]
  /** Nothing after a touch without movement. */
  onTouchEnd(): PolylineItem[] | undefined
}

/** Pixels between two points of a stroke. */
export const PRECISION = 3

/** Follows the pointer. */
export class FreeStroke implements StrokeTool {
  private items: PolylineItem[] = []
  private last: Point = { x: 0, y: 0 }

  constructor(
    /** The shortest segment, in drawing units. */
    private readonly step: number,
    private readonly width = 0,
  ) {}

  onTouchStart(pos: Point): void {
    this.items = []
    this.last = pos
  }
  onTouchMove(pos: Point): PolylineItem[] {
    if (distance(this.last, pos) < this.step) return this.items
    this.items = [...this.items, lineItem(this.last, pos, this.width, this.width)]
    this.last = pos
    return this.items
  }
  onTouchEnd(): PolylineItem[] | undefined {
    return this.items.length ? this.items : undefined
  }
}

/** A leader from the first point, and a level line at its end on which a text can stand. */
export class LeadLine implements StrokeTool {
  private from: Point = { x: 0, y: 0 }
  private items: PolylineItem[] = []

  constructor(
    private readonly landing: number,
    private readonly step: number,
  ) {}

  onTouchStart(pos: Point): void {
    this.from = pos
    this.items = []
  }
  onTouchMove(pos: Point): PolylineItem[] {
    const isPoint = distance(this.from, pos) < this.step
    this.items = isPoint ? [] : [lineItem(this.from, pos), lineItem(pos, { x: pos.x + this.landing, y: pos.y })]
    return this.items
  }
  onTouchEnd(): PolylineItem[] | undefined {
    return this.items.length ? this.items : undefined
  }
}
