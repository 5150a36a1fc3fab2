/*
 * Puts snap marks on the screen by dispatching icon events on the drawing. `SnapMark` keeps a
 * single icon and moves it while its type stays the same, whereas `MarkList` keeps several, each
 * with a value, up to a limit. Both remember the icon objects they added, because removal is
 * dispatched with those same objects.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { IconEnum, type IconKind, OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { Point } from '#geometry/base/types.ts'

/**
 * Both centre kinds share an icon, so a change between them moves the mark instead of replacing
 * it.
 */
const iconByMode: { readonly [K in OsnapKind]?: IconKind } = {
  [OsnapEnum.end]: IconEnum.endPointSnap,
  [OsnapEnum.mid]: IconEnum.midPointSnap,
  [OsnapEnum.center]: IconEnum.centerPointSnap,
  [OsnapEnum.geoCenter]: IconEnum.centerPointSnap,
  [OsnapEnum.quadrant]: IconEnum.quadrantSnap,
  [OsnapEnum.intersection]: IconEnum.intersectionSnap,
  [OsnapEnum.guidesIntersection]: IconEnum.guidesIntersectionSnap,
  [OsnapEnum.insert]: IconEnum.insert,
  [OsnapEnum.perpendicular]: IconEnum.dropFeetPointSnap,
  [OsnapEnum.tangentPoint]: IconEnum.tangentPointSnap,
  [OsnapEnum.parallelPoint]: IconEnum.parallePointSnap,
}

/** The mark at the point that the pointer snaps to. */
export class SnapMark {
  private shown?: DbIcon

  constructor(private readonly drawing: DbDrawing) {}

  /** Kinds without a mark only take the last one away. */
  show(mode: OsnapKind, pos: Point): void {
    const type = iconByMode[mode]
    const { shown } = this
    if (shown && shown.type === type) {
      const { x, y } = shown.position
      // Dispatched only for a real move; the icon's position is left to the listeners.
      if (x !== pos.x || y !== pos.y) this.drawing.events.onMoveIcon.dispatch(shown, { x: pos.x, y: pos.y })
      return
    }
    this.hide()
    if (!type) return
    // A scale of 0 or none at all counts as 1.
    const scale = this.drawing.systemVariable.capturePointScale || 1
    const [icon] = DbIcon.createByPoints(this.drawing, type, [{ ...pos, scaleX: scale, scaleY: scale }])
    this.shown = icon
    this.drawing.events.onAddIcon.dispatch([icon])
  }

  hide(): void {
    if (!this.shown) return
    this.drawing.events.onRemoveIcon.dispatch([this.shown])
    this.shown = undefined
  }
}

/** The newest marks of one sort; when there are too many, the oldest goes. */
export class MarkList<T> {
  /**
   * Oldest first, an order on which `remove` relies.
   */
  private readonly items: { value: T; icon: DbIcon }[] = []

  constructor(
    private readonly drawing: DbDrawing,
    private readonly max: number,
  ) {}

  get values(): readonly T[] {
    return this.items.map(({ value }) => value)
  }
  get size(): number {
    return this.items.length
  }

  /** Nothing when a mark stands there already. */
  add(type: IconKind, pos: Point, value: T): boolean {
    // Coordinates must match exactly; a point a hair away gets its own mark.
    if (this.items.some(({ icon: { position: p } }) => p.x === pos.x && p.y === pos.y)) return false
    const icon = new DbIcon(type, { x: pos.x, y: pos.y })
    this.items.push({ value, icon })
    this.drawing.events.onAddIcon.dispatch([icon])
    // Checked after the push: with a `max` of 6 the seventh mark is added, then the first one
    // goes.
    if (this.items.length > this.max) this.remove(1)
    return true
  }

  private remove(count: number): void {
    const gone = this.items.splice(0, count)
    // Clearing an empty list dispatches nothing.
    if (gone.length) this.drawing.events.onRemoveIcon.dispatch(gone.map(({ icon }) => icon))
  }
  clear(): void {
    this.remove(this.items.length)
  }
}
