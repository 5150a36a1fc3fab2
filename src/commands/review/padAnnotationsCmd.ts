/*
 * Composes one comment from clouds, strokes, texts, pictures and voices, with the current tool
 * deciding what a press does. Clouds and strokes are dragged and arrive in `takeStroke`; for the
 * other tools the base class calls `place`, which asks the panel and, where there is none, falls
 * back to a file, a voice dialog or a typed line. Whichever way is taken, the result becomes a
 * piece in the inherited history, and `items` turns the pieces into content when the comment is
 * sent.
 */
import type { CommentItem, CommentRecord } from '#common/protocol/comments.ts'
import { tell } from '#common/program/notify.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import { loadPicture, pickPicture } from '../reference/placeImage.ts'
import { BaseCommentJig } from './baseCommentJig.ts'
import { CloudLineUtil } from './cloudLineUtil.ts'
import { type Comment, PadCommentCmd, readComment } from './comments.ts'
import { itemOf, type Piece } from './pieces.ts'
import { FreeStroke, PRECISION, type StrokeTool } from './strokeTools.ts'

/** Pixels. */
const CLOUD_CHORD = 28

type Tool = 'drawCloudLine' | 'HandDrawCmd' | 'textComment' | 'image' | 'voice'
const letters: readonly (readonly [tool: Tool, abbreviation: string])[] = [
  ['drawCloudLine', 'C'],
  ['HandDrawCmd', 'F'],
  ['textComment', 'T'],
  ['image', 'P'],
  ['voice', 'V'],
]
const prompts: Readonly<Record<Tool, string>> = {
  drawCloudLine: 'arch.noun.dragToDrawCloudLines',
  HandDrawCmd: 'arch.noun.afterSelectingColorAndThicknessThenCanDrawFreely',
  textComment: 'arch.noun.specifyTextInsertionPoint',
  image: 'arch.noun.specifyInsertionPointForImage',
  voice: 'arch.noun.specifyVoiceInsertionPointAndStartRecordingAfterwards',
}

/** A comment of clouds, strokes, texts and pictures, in any order. */
export class PadAnnotationsJig extends BaseCommentJig {
  /**
   * The keys of `prompts` are the tools known here, so a sub-type such as `members`, or none at
   * all, starts with `HandDrawCmd`.
   */
  private tool = (Object.hasOwn(prompts, this.attrs.subType ?? '') ? this.attrs.subType : 'HandDrawCmd') as Tool
  /** What the panel was asked for; another tool may have been chosen since. */
  private placed = this.tool

  protected get prompt(): string {
    return prompts[this.tool]
  }

  /** A text, a picture or a voice. */
  protected accept(answer: CommentRecord): void {
    const { richContent, position } = readComment(answer)
    // An answer without a place gives no piece, since there is no point to draw it at.
    if (!position) return
    const [first] = richContent
    const { placed: tool } = this
    // What isn't a text is stored in the field named like its tool: an answer for `image` gives a
    // piece of type `image` whose `image` field holds the first item with `pos` added.
    if (tool === 'textComment') this.drawPreviewData({ type: tool, text: { content: String(first), pos: position } })
    else this.drawPreviewData({ type: tool, [tool]: { ...(first as object), pos: position } })
  }

  protected override ownKeywords(): Keyword[] {
    return letters
      .filter(([tool]) => tool !== this.tool)
      .map(([tool, abbreviation]) => ({
        intlId: `cmd.comment.${tool}`,
        abbreviation,
        handle: () => {
          this.tool = tool
          // Leaves the eraser and restarts the stage. It comes after the tool is set, because the
          // new prompt and keywords are read from it.
          this.setCutMode(false)
        },
      }))
  }

  protected strokeTool(): StrokeTool | undefined {
    const [width] = this.lineWeights
    const pixels = (count: number) => pixelsInDrawing(this.view, count)
    if (this.tool === 'drawCloudLine') return new CloudLineUtil(pixels(CLOUD_CHORD), width)
    // Nothing for a text, a picture or a voice, which makes the press call `place` instead.
    return this.tool === 'HandDrawCmd' ? new FreeStroke(pixels(PRECISION), width) : undefined
  }
  protected takeStroke(line: NonNullable<Piece['line']>): void {
    this.drawPreviewData({ type: this.tool, line })
  }

  protected override place(pos: Point): void {
    const { tool } = this
    this.placed = tool
    if (this.askPanel({ point: pos, cmdName: tool })) return
    if (tool === PadCommentCmd.image) void this.placePicture(pos)
    else if (tool === PadCommentCmd.voice)
      this.showDlg(DlgKeyEnum.VOICE_COMMENT, {}, (type, data) => {
        if (type === 'confirm') this.drawPreviewData({ type: tool, voice: { type: tool, ...data, pos } })
      })
    else if (tool === PadCommentCmd.textComment)
      this.write({
        ask: 'cmd.comment.text',
        take: (content) => this.drawPreviewData({ type: tool, text: { content, pos } }),
      })
  }

  private async placePicture(pos: Point): Promise<void> {
    const file = await pickPicture()
    if (!file) return
    try {
      const picture = await loadPicture(URL.createObjectURL(file))
      // The jig may have ended while the file was being chosen or read. The piece has a `file` but
      // no `path` yet, which is how the base class knows that it must be uploaded before the
      // comment is sent.
      if (this.isRunning) this.drawPreviewData({ type: 'image', image: { file, name: file.name, pos, picture } })
    } catch (error) {
      console.warn('A picture could not be read', error)
      tell('tips.image.unreadable', undefined, 'warning')
    }
  }

  protected items(): CommentItem[] {
    // Read when the comment is sent, so the colour and size chosen last are handed over for pieces
    // placed earlier as well.
    const look = { color: this.color, fontSize: this.lineWeights[1] }
    return this.createData.map((piece) => itemOf(piece, look))
  }
}

export default class PadAnnotationsCmd extends BaseCmd<Comment> {
  override initJig(attrs: this['attrs']) {
    return new PadAnnotationsJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override redo(): void {
    ;(this.jig as PadAnnotationsJig | undefined)?.redo()
  }
}
