import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { bboxUnion } from '../clip.ts'
import type { Detail } from '../geometry/target.ts'
import { NO_BBOX } from './changes.ts'

/** Details of one piece, and what is built of them. */
export interface DetailState {
  readonly standIn: number
  readonly parts: number
  readonly detail: Detail
  /** How far the piece has gone since it was drawn. The detail knows nothing of that. */
  readonly moved: Readonly<Point>
  /** The part of the drawing for which they are built, as the detail sees it. */
  readonly window?: Bbox
  /** Where a pixel covers less than this, they have to be built finer. */
  roundLen: number
}

export const UNMOVED: Readonly<Point> = { x: 0, y: 0 }
export const movedBox = (box: Readonly<Bbox>, { x, y }: Readonly<Point>): Bbox => ({
  minX: box.minX + x,
  minY: box.minY + y,
  maxX: box.maxX + x,
  maxY: box.maxY + y,
})

/** So many pieces in a row are looked at together: most often they lie beside each other. */
const GROUP_BITS = 8

const isInside = (inner: Readonly<Bbox>, outer: Readonly<Bbox>): boolean =>
  inner.minX >= outer.minX && inner.minY >= outer.minY && inner.maxX <= outer.maxX && inner.maxY <= outer.maxY

type Writable<T> = { -readonly [K in keyof T]: T[K] }
interface Group {
  readonly states: Map<number, Writable<DetailState>>
  /** They lie within it, and so may what has gone. */
  bbox: Readonly<Bbox>
  /** No detail of theirs shows where a pixel covers more. */
  displayLen: number
  built: number
}

/** The details of all pieces, by their stand-ins. After each change of the view only those in sight are looked at. */
export class Details {
  private readonly groups = new Map<number, Group>()
  size = 0

  private groupOf(piece: number): Group | undefined {
    return this.groups.get(piece >> GROUP_BITS)
  }

  has(piece: number): boolean {
    return this.groupOf(piece)?.states.has(piece) ?? false
  }

  add(state: DetailState): void {
    const { standIn, detail, moved } = state
    let group = this.groupOf(standIn)
    if (!group) {
      group = { states: new Map(), bbox: NO_BBOX, displayLen: 0, built: 0 }
      this.groups.set(standIn >> GROUP_BITS, group)
    }
    if (group.states.has(standIn)) this.delete(standIn)
    group.states.set(standIn, state)
    // A drawing that opens brings thousands of them, and most lie within those that are there.
    const bbox = moved === UNMOVED ? detail.bbox : movedBox(detail.bbox, moved)
    if (!isInside(bbox, group.bbox)) group.bbox = bboxUnion(group.bbox, bbox)
    group.displayLen = Math.max(group.displayLen, detail.displayLen)
    this.size++
  }

  delete(piece: number): void {
    const group = this.groupOf(piece)
    const state = group?.states.get(piece)
    if (!group || !state) return
    if (state.window) group.built--
    group.states.delete(piece)
    this.size--
  }

  clear(): void {
    this.groups.clear()
    this.size = 0
  }

  move(piece: number, offset: Readonly<Point>): void {
    const group = this.groupOf(piece)
    const state = group?.states.get(piece)
    if (!group || !state) return
    state.moved = add(state.moved, offset)
    group.bbox = bboxUnion(group.bbox, movedBox(state.detail.bbox, state.moved))
  }

  /** Without a window nothing is built any more. */
  setWindow(piece: number, window: Bbox | undefined): void {
    const group = this.groupOf(piece)
    const state = group?.states.get(piece)
    if (!group || !state) return
    group.built += Number(Boolean(window)) - Number(Boolean(state.window))
    state.window = window
  }

  /** All that is built, and what may have to be built for this view. */
  *ofView(view: Bbox, pixelSize: number): Generator<DetailState> {
    for (const { states, bbox, displayLen, built } of this.groups.values())
      if (built || (pixelSize <= displayLen && boxesMeet(bbox, view))) yield* states.values()
  }

  *built(): Generator<DetailState> {
    for (const { states, built } of this.groups.values()) if (built) yield* states.values()
  }
}
