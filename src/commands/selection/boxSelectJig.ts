import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/entity.ts'
import type { Point, Rect } from '#geometry/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/baseJig.ts'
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
  isRectSelect: boolean
  /** "freedom" is a lasso. */
  mode: SelectMode | 'freedom'
}

/** Asks for an area: two clicks or a short drag give a window, a drag after holding still a lasso. */
export class BoxSelectJig extends BaseJig<BoxSelectData> {
  private area?: SelectionArea
  private shape?: AreaShape
  private pressTime = Number.NaN

  override onPrepare(): void {
    const { startPos } = this.attrs as { startPos?: Point; cmd: any }
    this.shape = new AreaShape(this.view)
    this.maxStage = startPos ? 1 : 2
    if (startPos) this.area = new SelectionArea(this.view, startPos)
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
  override onMouseMove(event: PointerEvent): void {
    // Held, but not yet moved: from here on it is a lasso.
    if (
      event.buttons & 1 &&
      this.area?.endPos === this.area?.startPos &&
      event.timeStamp - this.pressTime >= LASSO_DELAY
    )
      if (this.area) this.area.isRectSelect = false
    super.onMouseMove(event)
  }
  override leftRelease(event: PointerEvent): void {
    const isHeld = event.timeStamp - this.pressTime >= LASSO_DELAY
    if (this.area && isHeld && this.area.endPos !== this.area.startPos) this.takePoint(event)
    else super.leftRelease(event)
  }

  override onUpdate(): void {
    const { area } = this
    const point = this.acquirePoint()?.point
    if (!point || !area) return
    area.moveTo(point)
    this.shape?.show(area)
    const { startPos, endPos, polygon, rect, isRectSelect } = area
    const mode = isRectSelect ? area.mode : 'freedom'
    this.data = { startPos, endPos, polygon, rect, isRectSelect, mode, entities: this.attrs.entities ?? [] }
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

type WithCells = DbEntity & { isIntersectedWith(rect: Rect, builtinSelect?: boolean): boolean }

/** A window drawn inside a table selects its cells. */
export class BoxSelectDragCmd extends BaseCmd<BoxSelectData> {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return new BoxSelectJig(attrs)
  }

  override onEnd(data?: BoxSelectData): void {
    const [table] = data?.entities ?? []
    if (data?.entities.length !== 1 || data.mode === 'freedom' || table.typeName !== ObjectNameEnum.Table) return
    ;(table as WithCells).isIntersectedWith(data.rect, false)
    const { events, selectSet } = this.drawing
    events.onCompleteSelect.dispatch(selectSet.data)
  }
}
