import type { DbEntity } from '#database/core/entity.ts'
import type { Point } from '#geometry/types.ts'
import { distance, samePoint } from '#geometry/vec.ts'
import { BaseJig } from '../../framework/baseJig.ts'

type Gripped = DbEntity & {
  /** Where lengths at the cursor count from while this grip moves. */
  getStartGripPoint?(index: number, originEntity: DbEntity, isDynamic: boolean): Point | undefined
  /** A prompt of its own for a grip. */
  moveGripPointSetInfo?(index: number): string | undefined
}

/** An entity with the grips that stand at the place of the pressed one. */
interface Dragged {
  entity: Gripped
  preview: Gripped
  indices: number[]
}

export interface MoveVertexData {
  changed: { entity: DbEntity; preview: DbEntity }[]
  /** The originals stay, and the result comes beside them. */
  newEntity: boolean
}

/** A press that moves farther, in pixels, is a drag, and ends with its release. */
const DRAG_DISTANCE = 4

/** Drags a grip, and with it the grips of other selected entities at the same place. */
export class MoveVertexJig extends BaseJig<MoveVertexData> {
  private dragged: Dragged[] = []
  private isCopying = false
  /** Where the button went down, until it comes up. */
  private pressedAt?: Point

  private get gripPoint(): Point {
    return this.attrs.gripPoint
  }

  override onPrepare(): void {
    const { entity, index } = this.attrs as { entity: Gripped; index: number; cmd: any }
    const { selectSet } = this.drawing
    this.maxStage = 1
    const press = this.view.cachedMouseEvent
    this.pressedAt = press && { x: press.clientX, y: press.clientY }
    this.isCopying = Boolean(this.attrs.tabCtrl)
    const others = selectSet.data.filter((other) => other !== entity && !other.locked)
    this.dragged = [
      this.copyOf(entity, [index]),
      ...others.flatMap((other) => {
        const indices = other.getGripPoints().flatMap((grip, i) => (samePoint(grip, this.gripPoint) ? [i] : []))
        return indices.length ? [this.copyOf(other, indices)] : []
      }),
    ]
    this.associatedDimensions.collect(this.dragged.map((one) => one.entity))
  }

  private copyOf(entity: Gripped, indices: number[]): Dragged {
    const preview = entity.clone()
    preview.status = 'preview'
    return { entity, preview, indices }
  }

  override onStartStage(): void {
    const { entity, index } = this.attrs
    const info = (entity as Gripped).moveGripPointSetInfo?.(index)
    this.setMessage(this.text(info ?? 'cmd.moveVertex.specify'))
  }

  override onUpdate(): void {
    const { entity, index, kind } = this.attrs
    const isDynamic = this.inputViewController.dynamicInput()
    const base = (entity as Gripped).getStartGripPoint?.(index, entity, isDynamic) ?? this.gripPoint
    const point = this.acquirePoint(base)?.point
    if (!point) return
    for (const one of this.dragged) this.moveGrips(one.preview, one, point, kind)
    this.drawing.updateEntity(this.dragged.map(({ preview }) => preview))
    this.associatedDimensions.preview((copy, origin) => {
      const one = this.dragged.find(({ entity: other }) => other === origin)
      if (one) this.moveGrips(copy, one, point, kind)
    }, true)
    this.data = { changed: this.dragged, newEntity: this.isCopying }
  }

  /** From where the entity stands, not from where it was shown last. */
  private moveGrips(copy: DbEntity, { entity, indices }: Dragged, point: Point, kind: unknown): void {
    const { id: _id, cid: _cid, ...attrs } = entity.attrs
    copy.replaceAttrs(attrs)
    for (const index of indices) copy.moveGripPointsAt(index, point, kind, entity)
  }

  /** The press on the grip came before the command: a release elsewhere ends the drag. */
  override leftRelease(event: PointerEvent): void {
    const { pressedAt } = this
    this.pressedAt = undefined
    if (pressedAt && distance(pressedAt, { x: event.clientX, y: event.clientY }) > DRAG_DISTANCE) this.takePoint(event)
    else super.leftRelease(event)
  }

  override onCtrl(released: boolean): void {
    this.isCopying = !released
    this.update()
  }

  override cleanup(): void {
    const shown = this.dragged.map(({ preview }) => preview)
    if (shown.length) this.drawing.events.onDestroyEntity.dispatch(shown)
    super.cleanup()
  }
}
