/*
 * Asks for a point, then for a text, and sends the two as one comment. The point follows the
 * pointer while the first stage runs and stays fixed in the second, where the text comes either
 * from the panel through `acceptComment` or from the typed line. A command started with a finished
 * comment asks for neither and sends it at once.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import { type Comment, commentRecord } from './comments.ts'
import { SendingJig } from './sendingJig.ts'

const PLACE = 0
const MARK_COLOR = '#FF0000'
/** Pixels. */
const MARK_RADIUS = 6

/** A point, and what is to be said there: in the panel of comments, or else in one line. */
export class CreateCommentJig extends SendingJig {
  private at?: Point
  /** What was typed stays, so that it can be sent again. */
  private said?: string

  private get hasPanel(): boolean {
    return commandOf(this)?.externalUI?.showModal !== undefined
  }

  override onPrepare(): void {
    const { comment } = this.attrs
    if (comment) void this.send(comment)
    else
      this.drawing.events.acceptComment.replaceEventListener(({ data }) => {
        // The panel may answer after the jig has ended; such an answer is dropped.
        if (this.isRunning) void this.send(data)
      })
  }

  override onStartStage(stage: number): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: stage !== PLACE })
    if (this.attrs.comment) this.setMessage(this.text('tips.comment.sending'))
    else if (stage === PLACE) {
      this.setCursor('comment')
      this.setMessage(this.text('cmd.specify.A', { A: 'cmd.comment.locationToAddComment' }))
    } else {
      this.setCursor()
      const { hasPanel } = this
      // Space has to stay a character of the text here instead of ending it.
      this.setUserInputControls({
        TreatSpaceAsEnter: false,
        ReserveMessageOnly: hasPanel,
        FocusUpdateTextDialog: hasPanel,
      })
      this.setMessage(this.text('cmd.comment.text'), [], this.said)
      if (hasPanel) commandOf(this)?.showExternalUI({ point: this.at })
    }
  }

  override onUpdate(stage: number): void {
    if (this.attrs.comment) return
    if (stage === PLACE) this.at = this.acquirePoint()?.point
    else {
      if (!this.hasPanel) this.acquireString(false, true)
      this.showPlace()
    }
  }

  private showPlace(): void {
    // The cast holds because the first stage isn't left before `at` is set.
    const { x: cx, y: cy } = this.at as Point
    const radius = pixelsInDrawing(this.view, MARK_RADIUS)
    this.setPreviewEntity('place', { typeName: ObjectNameEnum.Circle, cx, cy, radius, color: MARK_COLOR })
  }

  /**
   * The text stage never moves on from here: Enter hands the text to `say`, unless it is blank or
   * a sending is still under way, and a failed sending leaves the jig at the same stage.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Enter alone says nothing of a place.
    if (stage === PLACE) return this.at !== undefined && (source === 'click' || this.values.typed !== undefined)
    const text = this.values.typed?.text.trim()
    if (text && !this.isSending) void this.say(text)
    return false
  }

  private async say(text: string): Promise<void> {
    // Set before sending: if the jig still runs afterwards, the restarted stage gets this text
    // back as its input.
    this.said = text
    await this.send(commentRecord(this.drawing, this.at, [text]))
    if (this.isRunning) this.resetStage()
  }

  override onCleanup(): void {
    this.drawing.events.acceptComment.removeAllEventListener()
  }
}

export default class CreateCommentCmd extends BaseCmd<Comment> {
  override initJig(attrs: this['attrs']) {
    return new CreateCommentJig(attrs)
  }
}
