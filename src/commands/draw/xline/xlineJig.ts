/*
 * Gathers construction lines in one list: each finished stage adds its line and starts the same
 * way again with part of its answers, until an empty Enter ends the jig.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { RayRecord } from '#geometry/base/types.ts'
import { ShapeJig } from '../shapeJig.ts'
import * as stage from './xlineStages.ts'

export interface XLineData {
  Xlines: RayRecord[]
}

/** Line after line, until Enter. */
export class XLineJig extends ShapeJig<RayRecord, XLineData> {
  declare data: XLineData
  readonly typeName = ObjectNameEnum.XLine
  readonly defaultWay = 'through'
  /**
   * Horizontal and vertical share a class, which tells them apart by the key chosen here.
   */
  readonly ways = {
    through: stage.XLineThroughChildStage,
    hor: stage.XLineHorizontalChildStage,
    ver: stage.XLineHorizontalChildStage,
    ang: stage.XLineAngleChildStage,
    bisect: stage.XLineBisectChildStage,
  }

  override onPrepare(): void {
    this.data = { Xlines: [] }
    super.onPrepare()
  }

  protected override finish({ lastData, kept }: stage.XLineChildStage): void {
    if (lastData) this.data.Xlines.push(lastData)
    this.showDrawn()
    // Cut before the stage starts anew: with 1 kept, the first answer holds and only the second is
    // asked again.
    this.answers.length = kept
    this.changeStage(this.childStageType)
  }
  private showDrawn(): void {
    this.setPreviewEntities(
      'drawn',
      this.data.Xlines.map((line) => this.previewOf(line)),
    )
  }

  override onEnterEmpty(): void {
    this.end(this.data)
  }

  override confirmed(): XLineData | undefined {
    // Once undo has emptied the list, there is nothing to hand over.
    return this.data.Xlines.length ? this.data : undefined
  }

  override undo(): void {
    this.data.Xlines.pop()
    this.showDrawn()
  }
}
