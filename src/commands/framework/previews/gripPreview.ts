import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { IconEnum } from '#database/core/objects/enums.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { DRAG_DISTANCE } from '#commands/selection/pickGesture.ts'
import type { PointerLike, ViewHost } from '../host.ts'
import { remembered } from './putBack.ts'

/** An entity that shows the result of a command before there is one, and is shaped by its grips. */
export class GripPreview {
  private shown?: DbEntity
  icons: DbIcon[] = []
  editingIndex = -1
  /** As the entity was before the present drag. */
  private origin?: DbEntity
  private restore?: () => void
  private grip?: GripPoint
  private pressedAt?: Point

  constructor(private readonly drawing: DbDrawing) {}

  get entity(): DbEntity | undefined {
    return this.shown
  }
  set entity(entity: DbEntity | undefined) {
    if (this.shown && this.shown !== entity) this.drawing.events.onDestroyEntity.dispatch([this.shown])
    this.shown = entity
    this.refresh()
  }

  /** After its attributes changed. */
  refresh(): void {
    const { drawing, shown } = this
    this.hideIcons()
    this.origin = undefined
    this.editingIndex = -1
    if (!shown) return
    drawing.updateEntity(shown)
    this.icons = DbIcon.createByPoints(drawing, IconEnum.vertex, shown.getGripPoints())
    drawing.events.onAddIcon.dispatch(this.icons)
  }

  private hideIcons(): void {
    if (this.icons.length) this.drawing.events.onRemoveIcon.dispatch(this.icons)
    this.icons = []
  }

  get isEditing(): boolean {
    return this.editingIndex >= 0
  }
  /** Where the dragged grip stood. */
  get gripPoint(): Point | undefined {
    return this.grip && { x: this.grip.x, y: this.grip.y }
  }
  /** From where lengths count while it moves. */
  get basePoint(): Point | undefined {
    const [first] = this.origin?.getGripPoints() ?? []
    return this.editingIndex > 0 && first ? { x: first.x, y: first.y } : this.gripPoint
  }

  /** Takes up the grip under the pointer. False when there is none. */
  press(view: ViewHost, event: PointerLike): boolean {
    const icons = new Map([['', this.icons]])
    const pos = view.getPosInViewportByEvent(event)
    const hit = view.getSelectUtil().selectGripPoints(pos, view.getTransformInActiveViewport(), icons)
    if (!hit || !this.shown) return false
    this.origin = this.shown.clone()
    this.restore = remembered(this.shown)
    this.editingIndex = this.icons.indexOf(hit.icon)
    this.grip = this.origin.getGripPoints()[this.editingIndex]
    this.pressedAt = view.getOriginPosByEvent(event)
    this.hideIcons()
    return true
  }
  /** Whether this release ends a drag, and not only the click that took up the grip. */
  isDragged(view: ViewHost, event: PointerLike): boolean {
    const { pressedAt } = this
    this.pressedAt = undefined
    return pressedAt !== undefined && distance(pressedAt, view.getOriginPosByEvent(event)) > DRAG_DISTANCE
  }

  moveTo(point: Point): void {
    const { shown, origin, editingIndex, grip } = this
    if (!shown || !origin) return
    this.restore?.()
    shown.moveGripPointsAt(editingIndex, point, grip?.kind, origin)
    this.drawing.updateEntity(shown)
  }

  /** Puts the entity back as it was before the drag. False when there is none. */
  cancel(): boolean {
    if (!this.shown || !this.origin) return false
    this.restore?.()
    this.refresh()
    return true
  }
}
