import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity, type GripPoint } from '#database/core/objects/entity.ts'
import { DbGroup } from '#database/core/tables/group.ts'
import { isSitting } from '#database/entities/base/attached.ts'
import type { SnapOptions } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint, sub } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { applyMotions } from '../../framework/previews/motion.ts'
import { putBack } from '../../framework/previews/putBack.ts'
import { withPassives } from '../../framework/withPassives.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { DRAG_DISTANCE } from '../../selection/pickGesture.ts'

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
  dragged: Pick<Dragged, 'entity' | 'indices'>[]
  /** Of what moves as a whole: what sits on the dragged entity, or the members of a group. */
  followers: DbEntity[]
  offset: Point
  /** Where the grip has gone. */
  point: Point
  kind?: string
  group?: DbGroup
  /** The originals stay, and the result comes beside them. */
  newEntity: boolean
}

const letters: Record<string, string> = { ADD: 'A', DEL: 'D', CUS: 'C' }

/** Drags a grip, and with it the grips of other selected entities at the same place; or a group by its grip. */
export class MoveVertexJig extends BaseJig<MoveVertexData> {
  private dragged: Dragged[] = []
  private followers: DbEntity[] = []
  private grip?: GripPoint
  private isCopying = false
  /** Dimensions whose former numbers would lie under the new ones. */
  private hidden: DbEntity[] = []
  /** Where the button went down, until it comes up. */
  private pressedAt?: Point

  private get gripPoint(): Point {
    return this.attrs.gripPoint
  }
  private get group(): DbGroup | undefined {
    return this.attrs.entity instanceof DbGroup ? this.attrs.entity : undefined
  }

  override onPrepare(): void {
    const { entity, index } = this.attrs as { entity: Gripped | DbGroup; index: number; cmd: any }
    this.maxStage = 1
    const press = this.view.cachedMouseEvent
    this.pressedAt = press && { x: press.clientX, y: press.clientY }
    this.isCopying = Boolean(this.attrs.tabCtrl)
    // A length that is typed at once goes in the direction of the grip.
    this.mousePos = { ...this.gripPoint }
    if (entity instanceof DbGroup) {
      const members = entity.entities().filter((member) => !member.locked)
      this.followers = withPassives(members, 'moveVertexCmd')
      this.modelContainer.setChildren(this.followers)
      this.associatedDimensions.collect(this.followers)
      return
    }
    this.grip = entity.getGripPoints()[index]
    this.dragged = [this.copyOf(entity, [index]), ...(this.grip?.clickable ? [] : this.othersAtGrip(entity))]
    const shown = new Set(this.dragged.map((one) => one.entity))
    this.followers = withPassives([entity], 'moveVertexCmd').filter((model) => !shown.has(model))
    this.associatedDimensions.collect([...shown])
  }

  private othersAtGrip(entity: DbEntity): Dragged[] {
    const others = this.drawing.selectSet.data.filter((other) => other !== entity && !other.locked)
    return others.flatMap((other) => {
      const indices = other.getGripPoints().flatMap((grip, i) => (samePoint(grip, this.gripPoint) ? [i] : []))
      return indices.length ? [this.copyOf(other, indices)] : []
    })
  }

  private copyOf(entity: Gripped, indices: number[]): Dragged {
    const preview = entity.clone()
    preview.status = 'preview'
    return { entity, preview, indices }
  }

  override onStartStage(): void {
    const { entity, index } = this.attrs
    const hasLength = entity.typeName === ObjectNameEnum.Line || entity.typeName === ObjectNameEnum.Circle
    this.setUserInputControls({ UseExtendLengthDynamicInput: hasLength && !samePoint(this.base, this.gripPoint) })
    const info = (entity as Gripped).moveGripPointSetInfo?.(index)
    this.setMessage(this.text(info ?? 'cmd.moveVertex.specify'), this.vertexKeywords)
  }

  /** What else can be done with the grip. */
  private get vertexKeywords(): Keyword[] {
    const { entity, index } = this.attrs
    const entries = entity instanceof DbEntity ? entity.getVertexEditorInfo(index) : []
    return entries
      .filter(({ type }) => letters[type])
      .map(({ name, type }) => ({
        intlId: name,
        abbreviation: letters[type],
        handle: () => void this.editor.triggerCmd('vertexEditor', { entity, index, type, gripPoint: this.gripPoint }),
      }))
  }

  override onUpdate(): void {
    if (this.grip?.clickable) {
      // Such a grip acts when it is pressed.
      this.follow(this.gripPoint)
      this.end(this.data)
      return
    }
    const { gripPoint, base } = this
    const point = this.acquirePoint(base, { extendFrom: gripPoint })?.point
    if (point) this.follow(point)
  }

  private hideFormer(): void {
    const { dragged, isCopying, hidden, associatedDimensions, view } = this
    if (isCopying ? !hidden.length : hidden.length) return
    const changing = isCopying ? [] : [...dragged.map(({ entity }) => entity), ...associatedDimensions.all]
    this.hidden = (changing as DbEntity[]).filter((entity) => entity.isDimension)
    if (hidden.length) view.onSetModelRenderOpacity(hidden, 0)
    if (this.hidden.length) view.onSetModelRenderOpacity(this.hidden, 100)
  }

  /** Where lengths and angles count from. Where several entities follow, from the grip. */
  private get base(): Point {
    const { entity, index } = this.attrs
    const isDynamic = this.inputViewController.dynamicInput()
    const own = this.dragged.length === 1 && this.dragged[0].entity.getStartGripPoint?.(index, entity, isDynamic)
    return own || this.gripPoint
  }

  /** On its own line a circle would snap to its centre. */
  override getSnapOptions(): SnapOptions {
    const { entity } = this.attrs
    const isRadius = entity.typeName === ObjectNameEnum.Circle && !samePoint(this.base, this.gripPoint)
    return { ...super.getSnapOptions(), excluded: isRadius ? [entity] : [] }
  }

  private follow(point: Point): void {
    const { dragged, followers, group } = this
    if (!group) this.hideFormer()
    for (const one of dragged) this.moveGrips(one.preview, one, point)
    if (dragged.length) this.drawing.updateEntity(dragged.map(({ preview }) => preview))
    const offset = group ? sub(point, this.gripPoint) : this.offsetOfWhole
    if (group) this.modelContainer.setPosition(offset)
    else
      this.setPreviewEntities(
        'followers',
        followers.map((model) => this.copyOfFollower(model, offset)),
      )
    this.associatedDimensions.preview((copy, origin) => {
      const one = dragged.find(({ entity }) => entity === origin)
      if (one) this.moveGrips(copy, one, point)
      else moved(copy, offset)
    }, true)
    this.data = { dragged, followers, offset, point, kind: this.kind, group, newEntity: this.isCopying }
  }

  private copyOfFollower(model: DbEntity, offset: Point): DbEntity {
    const copy = model.clone()
    const [{ preview, entity }] = this.dragged
    if (!isSitting(copy)) return moved(copy, offset)
    copy.followCurve(preview, entity)
    return copy
  }

  private get kind(): string | undefined {
    return this.attrs.kind ?? this.grip?.kind
  }

  /** How far the dragged entity has moved as a whole; a drag of one end leaves the other where it is. */
  private get offsetOfWhole(): Point {
    const [one] = this.dragged
    const [before, after] = [one.entity, one.preview].map((entity) => entity.getGripPoints()[0])
    return before && after ? sub(after, before) : { x: 0, y: 0 }
  }

  /** From where the entity stands, not from where it was shown last. */
  private moveGrips(copy: DbEntity, { entity, indices }: Dragged, point: Point): void {
    putBack(copy, entity)
    for (const index of indices) copy.moveGripPointsAt(index, point, this.kind, entity)
  }

  /** The press on the grip came before the command: a release elsewhere ends the drag. */
  override leftRelease(event: PointerEvent): void {
    const { pressedAt } = this
    this.pressedAt = undefined
    if (pressedAt && distance(pressedAt, { x: event.clientX, y: event.clientY }) > DRAG_DISTANCE) this.takePoint(event)
    else super.leftRelease(event)
  }

  /** A grip that nobody has moved stays, and there is no step to take back. */
  override onEnterEmpty(source?: StepSource): void {
    if (this.data && samePoint(this.data.point, this.gripPoint)) this.cancel()
    else super.onEnterEmpty(source)
  }

  override onCtrl(released: boolean): void {
    this.isCopying = !released
    this.update()
  }

  override cleanup(): void {
    const shown = this.dragged.map(({ preview }) => preview)
    if (shown.length) this.drawing.events.onDestroyEntity.dispatch(shown)
    if (this.hidden.length) this.view.onSetModelRenderOpacity(this.hidden, 0)
    super.cleanup()
  }
}

function moved(entity: DbEntity, translate: Point): DbEntity {
  applyMotions(entity, [{ translate }])
  return entity
}
