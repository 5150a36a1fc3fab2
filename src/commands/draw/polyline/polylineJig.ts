import { ObjectNameEnum } from '#common/objectTypes.ts'
import { sessionTexts } from '#common/page/storage.ts'
import { unitAt } from '#geometry/base/angle.ts'
import { arcCenter } from '#geometry/arc/arcMath.ts'
import { savePreDirectPoints } from '#geometry/arc/arcRecords.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { ChainJig } from '../chainJig.ts'
import type { Continuation } from '../continueFrom.ts'
import { stageClasses } from './stageClasses.ts'
import type { PolylineChildStage } from './stages.ts'
import { drawnLook } from '../drawnLook.ts'

export interface PolylineData {
  dataArray: PolylineItem[]
  closed: boolean
}

/** Width at the start and at the end of the next segment. */
export type LineWidth = [start: number, end: number]

const WIDTH_KEY = 'polylineWidth'

/** A chain of straight and round segments with widths. Enter ends it; keywords change how the next segment is given. */
export class PolylineJig extends ChainJig<PolylineData> {
  declare data: PolylineData
  protected readonly firstPoint = 'noun.point.startPos'
  declare currentChildStage?: PolylineChildStage
  /** The kind of the last segment, to which the stages for one segment lead back. */
  lastGeometryType: 'line' | 'arc' = 'line'
  private directPoints?: [Point, Point]

  override onPrepare(): void {
    this.data = { dataArray: [], closed: false }
    this.changeStage('line')
  }

  // ----- what the next segment begins with -----

  /** Stays from one polyline to the next while the window is open. */
  get lineWidth(): LineWidth {
    return lastUsed.get<LineWidth>(WIDTH_KEY, [0, 0], sessionTexts)
  }
  set lineWidth(width: LineWidth) {
    lastUsed.set(WIDTH_KEY, width, sessionTexts)
  }

  /** Two points in the direction in which the next arc sets out. */
  get arcDirectPoints(): [Point, Point] {
    const last = this.data.dataArray.at(-1)
    if (last?.type === 'line') return [{ ...last.startPoint }, { ...last.endPoint }]
    const { x, y } = this.startPos ?? { x: 0, y: 0 }
    this.directPoints ??= [
      { x, y },
      { x: x + 2, y },
    ]
    return this.directPoints
  }
  set arcDirectPoints(points: [Point, Point] | undefined) {
    this.directPoints = points
  }

  /** The direction of the last segment at its end; of the first one the user's x axis. */
  get onwards(): Point {
    const last = this.data.dataArray.at(-1)
    if (!last) return unitAt(this.view.coordinate.currentAngle)
    const [from, to] = last.type === 'arc' ? tangentAfter(last) : [last.startPoint, last.endPoint]
    return sub(to, from)
  }

  // ----- child stages -----

  override createChildStage(type: string): PolylineChildStage {
    const stage: PolylineChildStage = new stageClasses[type](this, this.view, this.intl, {
      onEndStage: () => {
        this.addItem(stage.lastData)
        if (stage.status === 'stopped') this.changeStage(this.lastGeometryType)
      },
      onClosePolyline: () => this.close(),
    })
    return stage
  }

  override changeStage(type: string): void {
    if (type === 'line' || type === 'arc') this.lastGeometryType = type
    super.changeStage(type)
  }

  private addItem(item?: PolylineItem): void {
    if (!item || samePoint(item.startPoint, item.endPoint)) return
    this.data.dataArray.push(item)
    this.lineWidth = [item.endWidth, item.endWidth]
    this.startPos = item.endPoint
    this.arcDirectPoints = item.type === 'arc' ? tangentAfter(item) : undefined
    this.itemsChanged()
  }

  private itemsChanged(): void {
    this.offerToSnap(this.data.dataArray)
    this.showItems()
  }

  showItems(next?: PolylineItem): void {
    const dataArray = next ? [...this.data.dataArray, next] : [...this.data.dataArray]
    const look = drawnLook(this.drawing)
    const record = { ...look, typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: false }
    this.setPreviewEntity('polyline', dataArray.length ? record : undefined)
  }

  override confirmed(): PolylineData | undefined {
    return this.data.dataArray.length ? this.data : undefined
  }

  override undo(): void {
    const last = this.data.dataArray.pop()
    if (!last) return
    this.lineWidth = [last.startWidth, last.endWidth]
    this.startPos = last.startPoint
    const before = this.data.dataArray.at(-1)
    this.arcDirectPoints = before?.type === 'arc' ? tangentAfter(before) : undefined
    this.itemsChanged()
    this.changeStage(before?.type ?? 'line')
  }

  /** Out of a way of giving one segment first, then out of the polyline. */
  override onEsc(): void {
    if (this.currentStage < this.ownStages || this.childStageType === this.lastGeometryType) this.cancel()
    else this.changeStage(this.lastGeometryType)
  }

  /** Turns the next arc to its other side. */
  override onCtrl(released: boolean): void {
    const stage = this.currentChildStage
    if (released || !stage) return
    stage.isReverseSweep = !stage.isReverseSweep
    this.update()
  }

  protected override goOnFrom({ directPoints }: Continuation): void {
    this.arcDirectPoints = directPoints
  }
}

function tangentAfter(item: Extract<PolylineItem, { type: 'arc' }>): [Point, Point] {
  const { startPoint: start, endPoint: end, isLargeArc, isSweep } = item
  return savePreDirectPoints(start, end, arcCenter({ ...item, start, end }), isLargeArc, isSweep)
}
