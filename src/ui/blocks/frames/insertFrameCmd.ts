/*
 * Asks for a point and puts a prepared frame there as a new entity. The jig previews the frame at
 * each point it is given, and the command commits it once the jig has ended. Both compute the
 * record with placedAt and the view's current angle, so the result matches the preview. A command
 * started without a frame gets no jig and inserts nothing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { placedAt } from './frames.ts'

interface PlacedFrame {
  /** As it would stand at the origin. */
  frame: PreviewRecord
  position: Point
}

export class InsertFrameJig extends AskJig<PlacedFrame> {
  readonly questions: readonly Question<PlacedFrame>[] = [
    { key: 'position', kind: 'point', ask: 'cmd.insertFrame.position' },
  ]
  protected override readonly settings = ['frame'] as const

  protected override onPoint(position: Point): void {
    const { frame } = this.answers
    if (!frame) return
    const placed = placedAt(frame, position, this.view.coordinate.currentAngle)
    this.setPreviewEntity('frame', { ...newEntityAttrs(this.drawing), ...placed })
  }
}

/** Puts a title block, or a plain rectangle, around what is drawn. */
export default class InsertFrameCmd extends BaseCmd<PlacedFrame> {
  override initJig(attrs: this['attrs']) {
    return attrs.frame ? new InsertFrameJig(attrs) : undefined
  }

  override onEnd(data?: PlacedFrame): void {
    if (!data?.frame) return
    const { typeName, ...record } = placedAt(data.frame, data.position, this.view.coordinate.currentAngle)
    // The record is spread last, so what placedAt returns wins over attributes of the same name
    // from newEntityAttrs.
    void commitChanges(this, 'InsertFrameCmd', [], (transaction) =>
      transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...record }),
    )
  }
}
