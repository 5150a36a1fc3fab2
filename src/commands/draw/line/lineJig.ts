/*
 * Collects a chain of lines in memory until the command commits it. Each finished stage hands over
 * one segment, whose end becomes the start of the next; undo goes the same way back. After either
 * step the whole chain is previewed and offered to the snap again, so both match the collected
 * data.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { lineRecord } from '#database/entities/line/edit.ts'
import type { Point } from '#geometry/base/types.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import type { BaseChildStage } from '../../framework/stages/loopStage.ts'
import { ChainJig } from '../chainJig.ts'
import type { Continuation } from '../continueFrom.ts'
import { LineChildStage, LineChildStageArc } from './lineStages.ts'
import { drawnLook } from '../drawnLook.ts'

export interface LineSegment {
  p1: Point
  p2: Point
  /** As the drawing had them when the line was drawn. */
  defaultAttrs: Record<string, unknown>
}

export interface LineData {
  lines: LineSegment[]
  closed: boolean
}

/** A chain of lines, point by point. */
export class LineJig extends ChainJig<LineData> {
  /**
   * Narrows the type only; no field is created that could reset what the base class holds under
   * this name.
   */
  declare data: LineData
  protected readonly firstPoint = 'noun.point.first'
  directPoints: [Point, Point] = [
    { x: 0, y: 0 },
    { x: 1, y: 0 },
  ]

  override onPrepare(): void {
    this.data = { lines: [], closed: false }
    this.changeStage('line')
  }

  get lineLength(): number {
    return this.data.lines.length
  }

  override createChildStage(type: string): BaseChildStage {
    const Stage = type === 'arc' ? LineChildStageArc : LineChildStage
    const stage = new Stage(this, this.view, this.intl, { onEndStage: () => this.addLine(stage) })
    return stage
  }

  private addLine({ lastData }: LineChildStage): void {
    if (!lastData) return
    const defaultAttrs = drawnLook(this.drawing)
    // Cloned so that later changes to the stage's data cannot move a finished line. The look is
    // taken now, and a later change of it affects only the lines that follow.
    this.data.lines.push({ ...structuredClone(lastData), defaultAttrs })
    this.startPos = lastData.p2
    this.showLines()
    // An arc stage serves for one segment; the chain then goes on with ordinary lines.
    if (this.childStageType !== 'line') this.changeStage('line')
  }

  private showLines(): void {
    const lines = this.data.lines.map(({ p1, p2, defaultAttrs }) => ({
      ...defaultAttrs,
      typeName: ObjectNameEnum.Line,
      ...lineRecord(p1, p2),
    }))
    this.setPreviewEntities('drawn', lines)
    this.offerToSnap(this.data.lines.map(({ p1, p2 }) => lineItem({ ...p1 }, { ...p2 })))
  }

  protected override goOnFrom({ directPoints, isArc }: Continuation): void {
    // A continuation without directions keeps the previous ones.
    this.directPoints = directPoints ?? this.directPoints
    if (isArc) this.changeStage('arc')
  }

  override confirmed(): LineData | undefined {
    // With no lines there is no result to confirm.
    return this.data.lines.length ? this.data : undefined
  }

  override undo(): void {
    const last = this.data.lines.pop()
    if (!last) return
    // After 0,0 to 100,0 and 100,0 to 500,500, undo leaves the first line and starts again at
    // 100,0.
    this.startPos = last.p1
    this.showLines()
    this.changeStage('line')
  }
}
