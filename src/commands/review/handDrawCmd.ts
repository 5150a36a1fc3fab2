/*
 * Draws free strokes, or with the sub-type `leadDimension` one leader with a text, and sends the
 * strokes as a single `handDraw` item. A finished stroke becomes a piece in the inherited history.
 * A leader then asks for its text, from the panel or else in a typed line, and either answer
 * confirms the comment, whose content is gathered by `items`. When the command ends with a comment
 * it starts again with the same sub-type.
 */
import type { CommentItem, CommentRecord } from '#common/protocol/comments.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import { BaseCommentJig } from './baseCommentJig.ts'
import type { Comment } from './comments.ts'
import { type Piece, strokeList } from './pieces.ts'
import { FreeStroke, LeadLine, PRECISION, type StrokeTool } from './strokeTools.ts'

/** Pixels. */
const LANDING = 50

/** Strokes, or a leader with a text. They are one drawing in the comment. */
export class HandDrawJig extends BaseCommentJig {
  private readonly isLeadDimension = this.attrs.subType === 'leadDimension'
  protected override fields?: Partial<CommentRecord>
  /** What the panel has written beside the leader. */
  private written: readonly CommentItem[] = []

  protected get prompt(): string {
    if (!this.isLeadDimension) return 'arch.noun.afterSelectingColorAndThicknessThenCanDrawFreely'
    return this.createData.length ? 'cmd.comment.sendLeader' : 'arch.noun.specifyStartingPointForLeadAnnotation'
  }

  protected override readonly strokeTip = this.isLeadDimension ? 'noun.postil.selectEnd' : undefined

  /**
   * A comment holds one leader: once a piece exists there is no tool, and as this jig has no
   * `place` either, a further press draws nothing.
   */
  protected strokeTool(): StrokeTool | undefined {
    const step = pixelsInDrawing(this.view, PRECISION)
    if (!this.isLeadDimension) return new FreeStroke(step)
    return this.createData.length ? undefined : new LeadLine(pixelsInDrawing(this.view, LANDING), step)
  }

  protected takeStroke(line: NonNullable<Piece['line']>): void {
    this.drawPreviewData({ type: this.isLeadDimension ? 'leadDimension' : 'HandDrawCmd', line })
    if (!this.isLeadDimension) return
    // A typed text goes where the second item of the leader begins, while the panel opens where
    // that item ends.
    const { startPoint: pos, endPoint: point } = line.dataArray[1]
    // Drops the panel's answer to an earlier leader that was taken away, so that its text isn't
    // sent with this one.
    this.fields = undefined
    this.written = []
    if (this.askPanel({ point })) {
      this.showTip(this.text('noun.postil.input'))
      return
    }
    this.write({
      ask: 'noun.postil.input',
      take: (content) => {
        this.drawPreviewData({ type: 'textComment', text: { content, pos } })
        this.confirm()
      },
    })
  }

  protected accept({ content, geometry, ...fields }: CommentRecord): void {
    // The leader may have been taken away while the panel was open.
    if (!this.createData.length) return
    // This and `fields` are set before `confirm`, because sending reads both: `written` through
    // `items`, and `fields` to replace values of the record.
    this.written = JSON.parse(content)
    // Without a place of its own it stands where the leader begins.
    this.fields = { ...fields, ...(geometry && { geometry }) }
    this.confirm()
  }

  protected items(): CommentItem[] {
    const texts = this.createData.flatMap(({ text }) => text?.content ?? [])
    return [
      { type: 'handDraw', disable: this.isLeadDimension, info: strokeList(this.createData) },
      ...texts,
      ...this.written,
    ]
  }
}

export default class HandDrawCmd extends BaseCmd<Comment> {
  override initJig(attrs: this['attrs']) {
    return new HandDrawJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override redo(): void {
    ;(this.jig as HandDrawJig | undefined)?.redo()
  }
  /** One goes on drawing. */
  override onEnd(comment?: Comment): void {
    if (comment) this.restartCmd('HandDrawCmd', { subType: this.attrs.subType })
  }
}
