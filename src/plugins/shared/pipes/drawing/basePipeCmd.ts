import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { tell } from '#common/program/notify.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { DbBaseWaterPipe, PipeParams } from '../baseWaterPipe.ts'
import type { BasePipeJig, PipeSegment } from './basePipeJig.ts'
import { goOn } from './goingOn.ts'
import type { PipeKind } from './kind.ts'
import { missingAlong } from './missing.ts'
import { riseTo } from './rising.ts'

/** Every segment is a step of its own, with all that it changes in the pipes that it meets. */
export abstract class BasePipeCmd<P extends PipeParams> extends BaseCmd<PipeSegment<P>> {
  declare jig?: BasePipeJig<any, P>
  /** What undo calls the step. */
  protected abstract readonly label: string
  protected abstract readonly kind: PipeKind
  /** Layer and look of a new pipe. */
  protected abstract looksOf(props: P, transaction: BatchRequestTransaction): Partial<ObjectAttrs>
  /** In metres. */
  protected heightOf({ startElevation = 0 }: P): number {
    return startElevation
  }
  /** What belongs to the first pipe of a drawing. */
  protected prepareDrawing(_transaction: BatchRequestTransaction): void {}

  override onEnd(segment?: PipeSegment<P>): Promise<unknown> | undefined {
    if (!segment) return undefined
    const { drawing, view, kind, label } = this
    const { props, points } = segment
    const { type: system, drawingRatio } = props
    const height = this.heightOf(props)
    const drawingRotate = view.coordinate.currentRotate
    const whole = new GeoLine(...points)
    const missing = missingAlong(whole, { type: system, height }, drawing, kind)
    const grown = missing[0] === whole ? goOn(segment, drawing, kind) : undefined
    const committed = commitChanges(this, label, grown ? [grown.pipe] : [], (transaction) => {
      this.prepareDrawing(transaction)
      for (const point of points) riseTo({ point, system, height, drawingRatio, drawingRotate }, transaction, kind)
      if (grown) {
        grown.pipe.setByGeoLine(grown.axis)
        transaction.updateEntity(grown.pipe)
        return
      }
      if (!missing.length) tell('wsd.pipe.isThere', {}, 'info')
      for (const piece of missing) {
        const pipe = transaction.newEntity<DbBaseWaterPipe<any>>(kind.pipeType, {
          ...newEntityAttrs(drawing),
          ...this.looksOf(props, transaction),
          position: { x: 0, y: 0 },
          customedProps: props,
        })
        if (piece !== whole) pipe.setByGeoLine(piece)
      }
    })
    view.snapUtil.clearViewBbox?.()
    return committed
  }

  override undo(): void {
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
