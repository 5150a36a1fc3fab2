import { Color } from '#common/colors/color.ts'
import { readDevice } from '#common/page/device.ts'
import { ask, tell, UserError } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'
import type { CommentItem, CommentRecord } from '#common/protocol/comments.ts'
import { sessionTexts } from '#common/page/storage.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbImage } from '#database/entities/image/image.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import type { ViewHost } from '../framework/host.ts'
import { lastUsed } from '../framework/lastUsed.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import { commentRecord, type OperateOption } from './comments.ts'
import { PieceHistory } from './pieceHistory.ts'
import { isTouched, type Piece, startOf } from './pieces.ts'
import { SendingJig } from './sendingJig.ts'
import type { StrokeTool } from './strokeTools.ts'

/** What is typed: a text that belongs to a place, or a colour. */
interface Writing {
  ask: string
  take(text: string): void
}

const COLOR = 'comment.color'
/** Pixels. */
const ERASER_RADIUS = 15
/** Below the bars. */
const TIP_TOP = '136px'

type LineWeights = [stroke: number, text: number]
/** For plans in millimetres. */
const USUAL_WEIGHTS: LineWeights = [60, 1000]

/** The usual sizes, or in a drawing where nobody could read them some that fit what is on the screen. */
export function legibleWeights(view: ViewHost): LineWeights {
  const height = USUAL_WEIGHTS[1] / pixelsInDrawing(view, 1)
  if (height > 8 && height < view.canvasSize.height / 6) return [...USUAL_WEIGHTS]
  const text = Number(pixelsInDrawing(view, 24).toPrecision(1))
  return [(text * USUAL_WEIGHTS[0]) / USUAL_WEIGHTS[1], text]
}

/** Composes a comment on the drawing itself, with mouse, pen or finger. It is sent when the user confirms. */
export abstract class BaseCommentJig extends SendingJig {
  color: string = this.attrs.color ?? lastUsed.get(COLOR, '#FF0000')
  /** Width of strokes and size of texts. */
  lineWeights: LineWeights = this.attrs.lineWeights?.length
    ? this.attrs.lineWeights
    : lastUsed.get(this.widthsKey, legibleWeights(this.view), sessionTexts)
  isCutMode = false
  /** Users who are meant to read it. */
  protected allowedUser: readonly { id: string; displayName: string }[] = []
  private readonly history = new PieceHistory((...change) => {
    this.tellPanel(...change)
    this.show()
    this.resetStage()
  })
  private stroke?: StrokeTool
  private isErasing = false
  private writing?: Writing
  /** False while a panel composes what will stand at a place. */
  private canClickBtn = true
  private readonly isPad = readDevice().isPad || readDevice().isPhone
  /** What the tool under the finger wants next, as it is shown on a tablet. */
  private tip?: string

  /** A size that suits one drawing would be lost in another. */
  private get widthsKey(): string {
    return `comment.lineWeights.${this.drawing.id}`
  }

  /** What the next press draws; nothing where it places something. */
  protected abstract strokeTool(): StrokeTool | undefined
  protected abstract takeStroke(items: NonNullable<Piece['line']>): void
  protected place?(pos: Point): void
  /** What the comment says of its pieces. */
  protected abstract items(): CommentItem[]
  /** Of the comment, where a panel has said more than its content. */
  protected readonly fields?: Partial<CommentRecord>
  protected abstract readonly prompt: string
  /** What to do with the finger that is down. */
  protected readonly strokeTip?: string
  protected ownKeywords(): Keyword[] {
    return []
  }

  // ----- panels -----

  /** Lets the panel of the command compose what stands at a point; false when it has none. */
  protected askPanel(inputs: { point: Point; cmdName?: string }): boolean {
    const command = commandOf(this)
    if (!command?.externalUI?.showModal) return false
    this.canClickBtn = false
    this.setUserInputControls({ FocusUpdateTextDialog: true })
    command.showExternalUI(inputs, (_data, type) => {
      if (type === 'closed' || type === 'cancel') this.canClickBtn = true
    })
    return true
  }
  /** Its answer. */
  protected abstract accept(answer: CommentRecord): void

  private hearPanel(): void {
    const { acceptComment, deleteComment, cancelComment } = this.drawing.events
    acceptComment.replaceEventListener(({ data }) => {
      this.canClickBtn = true
      if (this.isRunning) this.accept(data)
    })
    deleteComment.replaceEventListener(({ data }) => {
      this.canClickBtn = true
      if (!this.isSending) this.history.remove(this.createData.filter(({ index }) => index === data?.index))
    })
    cancelComment.replaceEventListener(() => {
      this.canClickBtn = true
    })
  }

  override onPrepare(): void {
    this.hearPanel()
    this.showDlg(DlgKeyEnum.HAND_DRAW_COMMENT, {}, (type, state) => {
      if (type === 'change') this.operate(state)
    })
    const { color, lineWeights } = this
    this.showDlg(DlgKeyEnum.ANNOTATION_ATTRS_SETTING_VIEW, { color, lineWeights }, (type, state) => {
      if (type === 'change') this.updateCommentDisplayAttrs(JSON.parse(state))
      else if (type === 'closed' && this.isRunning) this.cancel()
    })
  }

  /** Answers of the panel with the operations: one of them, the users who are meant, or a colour. */
  operate(state: string | { type: 'members'; data: { id: string; displayName: string }[] }): void {
    if (typeof state !== 'string') this.allowedUser = state.data
    else if (state === 'cut') this.setCutMode(true)
    else {
      this.isCutMode = false
      if (state === 'confirm') {
        this.takeWritten()
        this.confirm()
      } else if (state === 'clear') this.history.clear()
      else if (state === 'cancel') this.cancel()
      else if (state === 'undo') this.undo()
      else if (state === 'redo') this.redo()
      else this.updateCommentDisplayAttrs({ color: state })
    }
  }

  updateCommentDisplayAttrs({ color, lineWeights }: { color?: string; lineWeights?: LineWeights }): void {
    // A comment is read outside the drawing as well, where an index means nothing.
    if (color) {
      this.color = `#${new Color(color).rgbNumber().toString(16).padStart(6, '0')}`
      lastUsed.set(COLOR, this.color)
    }
    if (lineWeights) {
      this.lineWeights = lineWeights
      lastUsed.set(this.widthsKey, lineWeights, sessionTexts)
    }
    this.show()
  }

  // ----- what is asked -----

  override onStartStage(): void {
    const { writing } = this
    this.setIsUseSnapControls(false)
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: true,
      ReserveMessageOnly: this.isPad && !writing,
      TreatSpaceAsEnter: !writing,
    })
    this.setCursor(writing ? undefined : this.isCutMode ? 'rect' : 'cross')
    const asked = this.text(writing?.ask ?? (this.isCutMode ? 'arch.noun.pleaseRemoveAnnotations' : this.prompt))
    const hasKeys = !this.isPad && !writing && this.createData.length > 0
    const message = hasKeys ? this.text('cmd.comment.thenSend', { A: asked }) : asked
    this.setMessage(message, writing ? [] : this.keywordsNow())
    // The prompt beside the finger would cover what is drawn.
    if (this.isPad && !writing) this.inputViewController.updateDynamicContent('')
    this.showTip(asked)
  }

  protected showTip(message?: string): void {
    if (!this.isPad || message === this.tip) return
    this.tip = message
    const { dialogs } = this.editor
    if (message) dialogs?.showDialog(DlgKeyEnum.IPAD_DIALOG, { message, top: TIP_TOP })
    else dialogs?.closeDialog(DlgKeyEnum.IPAD_DIALOG)
  }

  private keywordsNow(): Keyword[] {
    const eraser = this.isCutMode ? 'cmd.comment.draw' : 'cmd.comment.eraser'
    const all = { intlId: 'cmd.comment.clear', abbreviation: 'CL', handle: () => this.history.clear() }
    const back = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.undo() }
    return [
      ...this.ownKeywords(),
      { intlId: 'cmd.comment.color', abbreviation: 'CO', handle: () => this.askForColor() },
      ...(this.createData.length || this.isCutMode
        ? [{ intlId: eraser, abbreviation: 'E', handle: () => this.setCutMode(!this.isCutMode) }]
        : []),
      ...(this.createData.length ? [all] : []),
      ...(this.history.canUndo ? [back] : []),
    ]
  }
  protected setCutMode(on: boolean): void {
    this.isCutMode = on
    this.resetStage()
  }

  protected write(writing: Writing | undefined): void {
    this.writing = writing
    this.resetStage()
  }
  private askForColor(): void {
    const take = (text: string) => {
      const color = Color.formatColorInput(text) ?? (/^#[\da-f]{6}$/i.test(text) ? text : undefined)
      if (color) this.updateCommentDisplayAttrs({ color })
      else this.setHint(this.text('noun.inputErr'))
    }
    this.write({ ask: 'cmd.comment.whichColor', take })
  }

  override onUpdate(): void {
    if (this.writing) this.acquireString(false, true)
    this.setPreviewEntity('eraser', this.isCutMode && this.mousePos ? this.eraserAt(this.mousePos) : undefined)
  }
  private eraserAt({ x: cx, y: cy }: Point): PreviewRecord {
    return { typeName: ObjectNameEnum.Circle, cx, cy, radius: this.reach, color: '#cccccc', lineType: 'Continuous' }
  }
  private get reach(): number {
    return pixelsInDrawing(this.view, ERASER_RADIUS)
  }

  override canMoveToNextStage(): boolean {
    const text = this.values.typed?.text.trim()
    if (text) this.takeText(text)
    return false
  }
  private takeWritten(): void {
    if (this.writing) this.takeText(this.inputViewController.acquireString(true).trim())
  }
  private takeText(text: string): void {
    const { writing } = this
    if (!writing) return
    this.write(undefined)
    if (text) writing.take(text)
  }
  override onEnterEmpty(): void {
    if (this.writing) this.write(undefined)
    else this.confirm()
  }
  /** Out of what is being typed first. What was drawn isn't thrown away by one key. */
  override onEsc(): void {
    if (this.writing) this.write(undefined)
    else if (!this.createData.length) this.cancel()
    else
      void ask('cmd.handDraw.exitTips', ['cmd.comment.discard', 'cmd.comment.goOn']).then((answer) => {
        if (answer === 'cmd.comment.discard' && this.isRunning) this.cancel()
      })
  }

  // ----- pointer -----

  override leftPress(event: PointerEvent): void {
    if (this.isSending) return
    // A click elsewhere ends a text as Enter does.
    this.takeWritten()
    const pos = this.getPos(event)
    this.isErasing = this.isCutMode
    if (this.isCutMode) this.erase(pos)
    else {
      this.stroke = this.strokeTool()
      if (this.stroke) {
        this.stroke.onTouchStart(pos)
        this.showTip(this.strokeTip && this.text(this.strokeTip))
      } else this.place?.(pos)
    }
  }
  override onMouseMove(event: PointerEvent): void {
    super.onMouseMove(event)
    const { stroke, mousePos: pos } = this
    if (!pos || !this.isRunning) return
    if (this.isErasing) this.erase(pos)
    const dataArray = stroke?.onTouchMove(pos)
    if (dataArray?.length) this.setPreviewEntity('stroke', lineRecord({ dataArray, color: this.color, closed: false }))
  }
  override leftRelease(event: PointerEvent): void {
    const { stroke } = this
    const dataArray = stroke?.onTouchEnd()
    this.stroke = undefined
    this.isErasing = false
    this.setPreviewEntity('stroke')
    if (dataArray) this.takeStroke({ dataArray, color: this.color, closed: false })
    else if (stroke) this.showTip(this.text(this.prompt))
    super.leftRelease(event)
  }
  private erase(pos: Point): void {
    this.history.remove(this.createData.filter((piece) => isTouched(piece, pos, this.reach)))
  }

  // ----- pieces -----

  /** What was created and not taken away again. */
  get createData(): readonly Piece[] {
    return this.history.pieces
  }
  protected drawPreviewData(piece: Omit<Piece, 'index'>): void {
    this.history.create(piece)
  }
  override undo(): void {
    if (this.canClickBtn && !this.isSending) this.history.undo()
  }
  redo(): void {
    if (this.canClickBtn && !this.isSending) this.history.redo()
  }

  /** The panel of comments lists what isn't sent yet. */
  private tellPanel(operate: OperateOption, pieces: readonly Piece[], subOperate?: OperateOption): void {
    const record = { operate, ...(subOperate && { subOperate }), data: pieces }
    this.drawing.events.onChangePreviewComment.dispatch(record)
  }

  private show(): void {
    const shown = this.setPreviewEntities(
      'pieces',
      this.createData.map((piece) => this.recordOf(piece)),
    )
    this.createData.forEach(({ image }, i) => {
      if (!image?.picture) return
      const entity = shown?.[i] as DbImage
      entity.sourceImg = image.picture
      this.view.onUpdateEntity(entity)
    })
  }
  private recordOf(piece: Piece): PreviewRecord {
    const { line, text, image } = piece
    if (line) return lineRecord(line)
    const { color } = this
    const fontSize = this.lineWeights[1]
    if (text) {
      const { pos: position, content } = text
      return { typeName: ObjectNameEnum.MultiText, position, delta: deltaOf(content), fontSize, color }
    }
    const { x, y } = startOf(piece)
    if (!image?.picture) return { typeName: ObjectNameEnum.Circle, cx: x, cy: y, radius: fontSize / 2, color }
    const { width, height } = image.picture
    // Three lines of text high: a picture has no size of its own in a drawing.
    const scale = (3 * fontSize) / height
    return { typeName: ObjectNameEnum.OleImage, x, y, width: width * scale, height: height * scale, angle: 0, href: '' }
  }

  // ----- the end -----

  /** Sends the comment; without a piece there is none. */
  protected confirm(): void {
    if (this.createData.length) void this.sendPieces()
    else this.cancel()
  }

  private async sendPieces(): Promise<void> {
    if (this.isSending || !(await this.storePictures())) return
    const mentions = this.allowedUser.map(({ id, displayName: name }) => ({ type: '@', name, id }))
    const record = commentRecord(this.drawing, startOf(this.createData[0]), [...this.items(), ...mentions])
    await this.send({ ...record, ...this.fields })
  }

  /** Pictures go first, since the comment names where they are kept. */
  private async storePictures(): Promise<boolean> {
    if (!this.createData.some(({ image }) => image?.file && !image.path)) return true
    this.isSending = true
    try {
      this.history.pieces = await Promise.all(
        this.createData.map(async (piece) => {
          const { image } = piece
          if (!image?.file || image.path) return piece
          return {
            ...piece,
            image: { ...image, path: await ApiService.instance.uploadImageToMinIO({ file: image.file }) },
          }
        }),
      )
      return this.isRunning
    } catch (error) {
      console.warn('A picture of a comment was not stored', error)
      const { messageId, values } = error instanceof UserError ? error : new UserError('tips.comment.notStored')
      tell(messageId, values, 'error')
      return false
    } finally {
      this.isSending = false
    }
  }

  override onCleanup(): void {
    this.showTip()
    const { acceptComment, deleteComment, cancelComment } = this.drawing.events
    for (const event of [acceptComment, deleteComment, cancelComment]) event.removeAllEventListener()
    if (this.createData.length) this.tellPanel('CANCEL', this.createData)
  }
}

const lineRecord = (line: NonNullable<Piece['line']>): PreviewRecord => ({
  typeName: ObjectNameEnum.PolylinePlus,
  lineType: 'Continuous',
  ...line,
})
