import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { AreaShape } from './areaShape.ts'
import { LASSO_DELAY } from './pickGesture.ts'
import { SelectionArea, type SelectMode } from './selectionArea.ts'

export interface BoxSelectData {
  startPos: Point
  endPos: Point
  /** The candidates that the jig was given. */
  entities: DbEntity[]
  polygon: Point[]
  rect: Rect
  /** False for a lasso. */
  isRectSelect: boolean
  mode: SelectMode
  /** What an area takes that a release has closed; empty after a click. */
  selectEnt: DbEntity[]
}

/** Asks for an area: two clicks or a short drag give a window, a drag after holding still a lasso. */
export class BoxSelectJig extends BaseJig<BoxSelectData> {
  private area?: SelectionArea
  private shape?: AreaShape
  private pressTime = Number.NaN
  private isReleased = false
  override canMouseMoveWhenInput = true

  override onPrepare(): void {
    const { startPos } = this.attrs as { startPos?: Point; cmd: any }
    this.shape = new AreaShape(this.view)
    this.maxStage = startPos ? 1 : 2
    if (startPos) {
      this.area = new SelectionArea(this.view, startPos)
      // The button went down before the jig began.
      this.pressTime = this.view.cachedMouseEvent?.timeStamp ?? Number.NaN
    }
    this.setIsUseSnapControls(false)
  }

  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
    this.setMessage(this.text('cmd.specify.A', { A: this.area ? 'noun.corner.opposite' : 'noun.corner.first' }))
  }

  override onMouseDown(event: PointerEvent): void {
    this.pressTime = event.timeStamp
    super.onMouseDown(event)
  }
  protected get canBeLasso(): boolean {
    return true
  }
  private get isMoved(): boolean {
    return this.area !== undefined && !samePoint(this.area.startPos, this.area.endPos)
  }

  override onMouseMove(event: PointerEvent): void {
    const isHeld = (event.buttons & 1) === 1 && event.timeStamp - this.pressTime >= LASSO_DELAY
    // Held, but not yet moved: from here on it is a lasso.
    if (this.area && isHeld && !this.isMoved && this.canBeLasso) this.area.isRectSelect = false
    super.onMouseMove(event)
  }
  override leftRelease(event: PointerEvent): void {
    this.isReleased = this.isMoved && event.timeStamp - this.pressTime >= LASSO_DELAY
    if (this.isReleased) this.takePoint(event)
    else super.leftRelease(event)
  }

  override onUpdate(): void {
    const { area } = this
    const point = this.acquirePoint()?.point
    if (!point || !area) return
    area.moveTo(point)
    this.shape?.show(area)
    const { startPos, endPos, polygon, rect, isRectSelect, mode } = area
    const selectEnt = this.isReleased ? area.find(this.view.getSelectUtil().setRequireEditable(false), true) : []
    this.data = { startPos, endPos, polygon, rect, isRectSelect, mode, selectEnt, entities: this.attrs.entities ?? [] }
  }

  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    if (!this.area && point) this.area = new SelectionArea(this.view, point)
  }

  override cleanup(): void {
    this.shape?.hide()
    super.cleanup()
  }
}

/** Lasts as long as the button is held, and always gives a window. */
export class BoxSelectDragJig extends BoxSelectJig {
  override leftRelease(event: PointerEvent): void {
    this.takePoint(event)
  }
  protected override get canBeLasso(): boolean {
    return false
  }
}

type WithCells = DbEntity & { isIntersectedWith(rect: Rect, builtinSelect?: boolean): boolean }

/** A window drawn inside a table selects its cells. */
export class BoxSelectDragCmd extends BaseCmd<BoxSelectData> {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return new BoxSelectDragJig(attrs)
  }

  override onEnd(data?: BoxSelectData): void {
    const [table] = data?.entities ?? []
    if (data?.entities.length !== 1 || !data.isRectSelect || table.typeName !== ObjectNameEnum.Table) return
    // The click alone has selected its cell.
    if (samePoint(data.startPos, data.endPos)) return
    ;(table as WithCells).isIntersectedWith(data.rect, false)
    const { events, selectSet } = this.drawing
    events.onCompleteSelect.dispatch(selectSet.data)
  }
}
