import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { PointerLike, ViewHost } from '../framework/host.ts'
import { AreaHighlight } from './areaHighlight.ts'
import { AreaShape } from './areaShape.ts'
import { SelectionArea } from './selectionArea.ts'
import type { SelectUtil } from './selectUtil.ts'

export interface PickHost {
  readonly view: ViewHost
  readonly select: SelectUtil
  /** No windows. */
  readonly onlySelectByClick?: boolean
  /** A drag after holding still gives a window too. */
  readonly noLasso?: boolean
  /** What a window would take doesn't light up. */
  readonly isPlain?: boolean
  /** Whether the entity at `pos` can't be taken, which the user hears. No window begins there. */
  isRefused?(pos: Point): boolean
  /** `area` is missing when a single entity was clicked at `pos`. None come of a window without any, or a click beside. */
  onPick(entities: DbEntity[], area?: SelectionArea, pos?: Point): void
}

/** A press that moves farther, in pixels, is a drag. */
export const DRAG_DISTANCE = 4
/** Milliseconds of holding still after which a drag draws a lasso. */
export const LASSO_DELAY = 200

/**
 * Picking with the pointer: a click takes an entity; beside all entities a drag opens a window, two clicks do the same,
 * and a drag after holding still draws a lasso.
 */
export class PickGesture {
  private area?: SelectionArea
  private pressed?: { at: Point; time: number }
  private readonly shape: AreaShape
  private readonly highlight: AreaHighlight

  constructor(private readonly host: PickHost) {
    this.shape = new AreaShape(host.view)
    this.highlight = new AreaHighlight(host.view)
  }

  /** Whether a window is open. */
  get isActive(): boolean {
    return this.area !== undefined
  }

  private at({ clientX, clientY }: PointerLike): Point {
    return { x: clientX, y: clientY }
  }

  press(event: PointerLike & { timeStamp: number }): void {
    const { view, select, onlySelectByClick } = this.host
    const pos = view.getPosInViewportByEvent(event)
    if (this.area) {
      this.finish(pos)
      return
    }
    const entity = select.getEntityByPos(pos)
    if (entity) {
      this.host.onPick([entity], undefined, pos)
      return
    }
    if (this.host.isRefused?.(pos)) return
    if (onlySelectByClick) {
      this.host.onPick([], undefined, pos)
      return
    }
    this.pressed = { at: this.at(event), time: event.timeStamp }
    this.area = new SelectionArea(view, pos)
  }

  move(event: PointerLike & { timeStamp: number }): void {
    const { area, pressed } = this
    if (!area) return
    if (pressed && distance(pressed.at, this.at(event)) > DRAG_DISTANCE) {
      if (!this.host.noLasso && event.timeStamp - pressed.time >= LASSO_DELAY) area.isRectSelect = false
      this.pressed = undefined
      this.isDragged = true
    }
    area.moveTo(this.host.view.getPosInViewportByEvent(event))
    this.shape.show(area)
    if (!this.host.isPlain) this.highlight.follow(area, this.host.select)
  }

  private isDragged = false

  /** The release that ends a drag closes the window; after a click it stays open for the second one. */
  release(event: PointerLike): void {
    this.pressed = undefined
    if (this.area && this.isDragged) this.finish(this.host.view.getPosInViewportByEvent(event))
  }

  private finish(pos: Point): void {
    const area = this.area as SelectionArea
    area.moveTo(pos)
    this.cancel()
    this.host.onPick(area.find(this.host.select), area)
  }

  /** True when there was a window to close. */
  cancel(): boolean {
    const wasActive = this.isActive
    this.area = undefined
    this.pressed = undefined
    this.isDragged = false
    this.shape.hide()
    this.highlight.clear()
    return wasActive
  }
}
