import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity, EntityAttrs, GripPoint } from '#database/core/entity.ts'
import { IconEnum } from '#database/core/enums.ts'
import { DbIcon } from '#database/core/icon.ts'
import type { Point } from '#geometry/types.ts'

/** An entity that shows the result of a command before there is one, and is shaped by its grips. */
export class GripPreview {
  private shown?: DbEntity
  icons: DbIcon[] = []
  editingIndex = -1
  /** As the entity was before the present drag. */
  private origin?: DbEntity
  private grip?: GripPoint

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

  edit(index: number): void {
    const { shown } = this
    if (!shown?.getGripPoints()[index]) return
    this.hideIcons()
    this.origin = shown.clone()
    this.grip = this.origin.getGripPoints()[index]
    this.editingIndex = index
  }

  moveTo(point: Point): void {
    const { shown, origin, editingIndex, grip } = this
    if (!shown || !origin) return
    shown.replaceAttrs(withNames(shown, origin.attrs))
    shown.moveGripPointsAt(editingIndex, point, grip?.kind, origin)
    this.drawing.updateEntity(shown)
  }

  /** Puts the entity back as it was before the drag. False when there is none. */
  cancel(): boolean {
    const { shown, origin } = this
    if (!shown || !origin) return false
    shown.replaceAttrs(withNames(shown, origin.attrs))
    this.refresh()
    return true
  }
}

const withNames = ({ attrs: { id, cid } }: DbEntity, attrs: EntityAttrs): EntityAttrs => ({
  ...attrs,
  ...(id && { id }),
  ...(cid && { cid }),
})
