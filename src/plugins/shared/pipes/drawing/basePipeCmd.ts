/*
 * Turns a drawn segment into one commit. Heights at both ends are settled first, then the
 * stretches not yet covered by a pipe of the same system are found. Either a pipe already there is
 * lengthened, or a new pipe is made for each missing stretch, with standpipes prepared at both
 * ends in the same transaction. The end height is remembered for the next segment, and undo goes
 * through the jig before it reaches the drawing.
 */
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
import { fallAt, isOfSystem, pipesAt } from './searching.ts'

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
    const typed = this.heightOf(props)
    const heights = this.heightsOf(segment, typed)
    const [height] = heights
    const drawingRotate = view.coordinate.currentRotate
    const whole = new GeoLine(...points)
    const missing = missingAlong(whole, { type: system, height }, drawing, kind)
    // Compared by identity: a pipe is lengthened only if the first missing piece is the very line
    // built above, so a partly covered segment always gets new pipes.
    const grown = missing[0] === whole ? goOn(segment, drawing, kind) : undefined
    const committed = commitChanges(this, label, grown ? [grown.pipe] : [], (transaction) => {
      this.prepareDrawing(transaction)
      for (const [i, point] of points.entries())
        riseTo({ point, system, height: heights[i], drawingRatio, drawingRotate }, transaction, kind)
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
        // These heights belong to the ends of the whole segment, so they are set before the pipe
        // is cut down to its piece.
        for (const [i, end] of (['start', 'end'] as const).entries())
          if (heights[i] !== typed) pipe.setHeight(end, heights[i])
        if (piece === whole) continue
        pipe.keepStretch(piece.start, piece.end)
        pipe.setByGeoLine(piece)
      }
    })
    this.last = { typed, height: heights[1] }
    view.snapUtil.clearViewBbox?.()
    return committed
  }

  /** The segment before: what was typed, and how high it came to lie at its end. */
  private last?: { typed: number; height: number }
  /** At both ends: as typed, or as a falling run is on which it ends. */
  private heightsOf({ points, props, isFirst }: PipeSegment<P>, typed: number): readonly [number, number] {
    const { drawing, kind, last } = this
    // With 2 typed and the last segment ending at 1.85, the next one starts from 1.85 while 2
    // stays typed; typing 3 gives 3.
    const own = !isFirst && last?.typed === typed ? last.height : typed
    const [start, end] = points.map((point) => {
      const met = pipesAt(point, drawing, kind).filter((pipe) => isOfSystem(pipe, props.type))
      return fallAt(point, own, met, kind)
    })
    // An end without a falling run takes the height found at the other, so one hit at 1.9 gives
    // 1.9 at both ends.
    return [start ?? end ?? own, end ?? start ?? own]
  }

  /**
   * False from the jig means that only a start point was dropped, so the drawing stays as it is.
   * Undefined, also when there is no jig, ends the command and still undoes a step in the drawing.
   */
  override undo(): void {
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
