/*
 * Runs the dialogue that places a dimension. The kind decides from the accepted answers and chosen
 * options which step comes next; each update turns the input into a tentative answer, from which a
 * record is built and previewed. Accepting it adds it to the earlier ones, and when no step is
 * left the last record goes out with the entities picked. A question about the text or its angle,
 * or the in-place editor, interrupts a step without touching the accepted answers, so the same
 * step is asked again afterwards.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { stripUndefined } from '#common/objects.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import type { DbDimensionStyleInfo } from '#database/entities/dimension/styleInfo.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { findMecLayerIdByFunction } from '#database/layers/standards.ts'
import { findCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { normalizeDegrees } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, pointTowards, samePoint } from '#geometry/base/vec.ts'
import { cleanupStatus } from '../draw/multiText/editing.ts'
import { textTargetOf } from '../draw/multiText/textTarget.ts'
import { InputMode, type Keyword, type StepSource } from '../framework/input/vocabulary.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import type { Answer, DimensionKind, DimensionRecord, DimensionStep, NewDimensionStyle } from './kind.ts'
import { currentLetters, paperSizes } from './paperSizes.ts'
import { CurvePicker, type CurveRecord } from './pickCurve.ts'

/** A dimension as it was shown last, and what the user has picked for it. */
export interface NewDimension {
  kind: DimensionKind
  record: DimensionRecord
  picked: DbEntity[]
}

/** Asked in between: the text, or its angle. */
interface Question {
  ask: string
  from?: Point
  /**
   * Runs on each update and again when the stage stops, so it may change the preview but must not
   * store anything.
   */
  read(): unknown
  /**
   * Gets the final read() once the question has been cleared. A missing or empty value has to
   * leave the earlier setting as it was.
   */
  take(value: any): void
}

/** Pixels between a curve and a pointer that rests on it. */
const REST = 4
const PREVIEW = 'dimension'
const PICKED = 'picked'
const MEASURED = '<>'

/** Places one dimension: asks what its kind wants to know, and shows what would come of it. */
export class DimensionJig extends BaseJig<NewDimension> {
  /**
   * Accepted answers only, in the order given. The tentative one stays in answer until onStopStage
   * adds it here.
   */
  protected points: Answer[] = []
  /** What pointer and keyboard say now. */
  protected answer?: Answer
  /** What would come of it. */
  protected made?: DimensionRecord
  protected chosen: Record<string, unknown> = {}
  /**
   * What the user has set for this dimension alone. A dimensionInfo in here replaces the one from
   * paperSizes as a whole; the two are not merged.
   */
  private own: { dimensionText?: string; textRotate?: number; dimensionInfo?: StyleOverrides } = {}
  private question?: Question
  /** An empty Enter has asked for something else. */
  protected instead?: DimensionStep
  private readonly picker = new CurvePicker(this.view)
  /** The curve that is marked. */
  private marked?: CurveRecord
  /** The in-place editor has the word. */
  private isWriting = false

  constructor(
    attrs: ConstructorParameters<typeof BaseJig>[0],
    protected kind: DimensionKind,
  ) {
    super(attrs)
  }

  // ----- what is asked -----

  protected get step(): DimensionStep | undefined {
    // Derived rather than counted: a new answer or a changed option moves the dialogue on by
    // itself. The substitute asked for by an empty Enter goes first until an answer is accepted.
    return this.instead ?? this.kind.next(this.points, this.chosen)
  }

  /** Looked up anew each time: the style may be changed while the command runs. */
  protected get style(): NewDimensionStyle {
    const { drawing, chosen, own, view } = this
    const current = findCurrentDimensionStyle(drawing)
    // A style given with the command goes before the current one, while the alternate sizes come
    // from the current style in either case.
    const styleId: string | undefined = this.attrs.styleID ?? current?.selId
    const alternate = (current?.attrs.alternate ?? {}) as StyleOverrides
    const dimensionInfo = own.dimensionInfo ?? paperSizes(drawing, styleId, alternate)
    const letters = currentLetters(drawing)
    return {
      ...own,
      ...letters,
      drawing,
      styleId,
      dimensionInfo,
      chosen,
      axis: view.coordinate.currentAngle,
      readAxis: view.coordinate.currentRotate || undefined,
      origin: view.coordinate.getWCSPoint({ x: 0, y: 0 }),
      // Takes the sizes and letters settled above, so a kind that measures its text while building
      // sees the same values the record will carry.
      infoOf: (typeName) =>
        drawing
          .getDimensionInfoById<DbDimensionStyleInfo>(styleId, typeName)
          .replace(dimensionInfo)
          .withLetters(letters.textStyleId),
    }
  }

  override onStartStage(): void {
    const { step, question } = this
    // The editor and then a question are looked at before the step, because both interrupt a step
    // that is still open.
    if (this.isWriting) {
      cleanupStatus(this)
      this.setMessage(this.text('noun.inputDimText'))
      return
    }
    if (question) {
      this.startPos = question.from
      // With a point to turn about, the input is an angle; without one it is plain input.
      this.inputViewController.setInputMode(question.from ? InputMode.ANGLE : InputMode.INPUT)
      this.setMessage(this.text(question.ask))
      return
    }
    if (!step) return
    const last = this.points.at(-1)
    // The rubber band starts at the last accepted point. A picking step has none, and neither has
    // the first step, which leaves the input mode at INPUT below.
    this.startPos = step.picks ? undefined : last?.point
    // The tools that bring a style of their own show where a curve is touched.
    const isTouching = Boolean(step.picks && this.attrs.styleID)
    this.view.snapUtil.onlyEnableSomeObjSnap?.(isTouching ? [OsnapEnum.nearest] : [])
    this.setIsUseSnapControls(!step.picks || isTouching)
    this.setCursor(step.picks ? 'rect' : 'cross')
    this.inputViewController.setInputMode(this.startPos ? InputMode.LENGTH : InputMode.INPUT)
    this.setUserInputControls({
      PressEnterToCancelJig: true,
      DrawAcquireInputLine: !step.isPlacing,
      PlaceOnCurve: step.isOnCurve === true,
    })
    this.showPrompt(step)
  }

  protected showPrompt(step: DimensionStep): void {
    const keywords = this.keywordsOf(step)
    const verb = step.picks ? 'cmd.select' : 'cmd.specify'
    // An alternative on Enter takes precedence over keywords in the wording: a picking step that
    // has one reads 'cmd.select.AorB', even if keywords are listed too.
    const id = step.otherwise ? `${verb}.AorB` : keywords.length ? 'cmd.specify.Aor' : `${verb}.A`
    this.setMessage(
      this.text(id, { A: step.ask, B: `<${this.text(step.otherwise?.called ?? 'noun.selectObjects')}>` }),
      keywords,
    )
  }

  protected keywordsOf({ isPlacing, choices = [] }: DimensionStep): Keyword[] {
    const text = { intlId: 'word.text', abbreviation: 'T', handle: () => this.writeText() }
    const angle = { intlId: 'word.angle', abbreviation: 'A', handle: () => this.askAngle() }
    // Text and angle are offered only while the dimension line is being placed, the kind's own
    // choices at whichever step lists them.
    return [
      ...(isPlacing ? [text, angle] : []),
      ...choices.map(({ intlId, abbreviation, choose }) => ({
        intlId,
        abbreviation,
        // The choice is merged first, since resetStage asks again and the step is then worked out
        // from the new options.
        handle: () => {
          Object.assign(this.chosen, choose)
          this.resetStage()
        },
      })),
    ]
  }

  // ----- what is shown -----

  override onUpdate(_stage: number, source?: StepSource): void {
    if (this.isWriting) return
    if (this.question) {
      // Called for its effect on the preview, as with the text angle; the tentative answer is left
      // alone.
      this.question.read()
      return
    }
    const { step } = this
    if (!step) return
    this.answer = step.picks ? this.pick(step) : this.place(step, source)
    this.show()
  }

  protected place({ isPlacing }: DimensionStep, source?: StepSource): Answer | undefined {
    // Kinds that can name a base for the offset are placed by distance, the others by the bare
    // point.
    const point = isPlacing && this.kind.baseOf ? this.acquireOffset(source) : this.acquirePoint()?.point
    return point && { point: { x: point.x, y: point.y }, entity: this.lastSnapModel }
  }

  /** Only the length at the cursor counts, which is that beside the measured line, wherever the pointer is along it. */
  private acquireOffset(source?: StepSource): Point | undefined {
    const { kind, mousePos, values } = this
    const isTyped = values.typed !== undefined || source === 'enter'
    // A trial record at the pointer, needed only to find the base the distance is measured from.
    // Typed input and Enter go without it.
    const there = mousePos && !isTyped && kind.build(this.points, this.style, { point: mousePos })
    const onwards = kind.usualSide?.(this.points, this.view.coordinate.currentAngle)
    const found = this.acquireDistance(there ? kind.baseOf?.(there, mousePos) : undefined, { onwards, isPlace: true })
    // The line may stand anywhere beside what is measured.
    values.snapping = { isUsePolar: false, isUseOrtho: false }
    const { startPos, view } = this
    // A typed place has a distance too.
    const length = values.typed?.point ? undefined : values.typed?.distance
    // Where a curve was picked the pointer rests a little beside it, on either side.
    const isAtRest = startPos && mousePos && distance(startPos, mousePos) < pixelsInDrawing(view, REST)
    // At rest the pointer gives no usable direction, so a typed length goes to the usual side:
    // from (10, 0) with onwards (0, 1), a length of 5 gives (10, 5).
    return isAtRest && onwards && length !== undefined
      ? pointTowards(startPos, add(startPos, onwards), length)
      : found?.point
  }

  private pick({ picks }: DimensionStep): Answer | undefined {
    const pos = this.acquirePoint()?.point
    const picked = pos && this.pickAt(pos, picks)
    // Runs on a miss as well, so the mark goes when the pointer leaves the curve.
    this.mark(picked?.curve)
    return picked
  }
  protected pickAt(pos: Point, picks: DimensionStep['picks']): Answer | undefined {
    return this.picker.pick(pos, picks)
  }
  protected mark(curve?: CurveRecord): void {
    // Compared by identity, which spares a new preview on each move along the same curve.
    if (curve === this.marked) return
    this.marked = curve
    this.setPreviewEntity(PICKED, curve && ({ ...curve, color: DEFAULT_COLOR.selectColor } as PreviewRecord))
  }

  /** The record for the present answers, as it would be stored. */
  protected build(points: readonly Answer[] = this.points, answer = this.answer): DimensionRecord | undefined {
    const { style } = this
    const made = answer && this.kind.build(points, style, answer)
    // No answer yet, or a place the kind can make nothing of, gives no record and so no preview.
    if (!made) return undefined
    const { styleId, dimensionInfo, dimensionText, textRotate, readAxis, textStyleId } = style
    const known = { styleId, dimensionText, textRotate, readAxis, textStyleId }
    // Undefined settings are dropped because the record is later spread over default attributes,
    // where an undefined key would wipe out the default. The kind's own values come last and win.
    return { ...stripUndefined(known), dimensionInfo, ...made }
  }
  protected show(): void {
    this.made = this.build()
    this.showDimension()
  }
  /** That of its own layer, which may not be there yet. */
  private get look(): ObjectAttrs {
    const { drawing, kind } = this
    const look: ObjectAttrs = drawing.defaultAttrsManager.getDefaultAttrs()
    if (!kind.layerFunction) return look
    let color: string | undefined
    const newLayer = (attrs: LayerAttrs) => {
      color = attrs.color
      return null
    }
    const layerId = findMecLayerIdByFunction(kind.layerFunction, drawing, { drawing, newLayer })
    if (layerId) return { ...look, layerId }
    // The noted colour replaces only a default of "by layer"; an explicit default colour stays, as
    // it would on the new layer.
    return look.color === DEFAULT_COLOR.byLayer ? { ...look, color } : look
  }
  /**
   * Changes are laid over the record for display and never reach made, so a trial angle or text
   * leaves no trace unless it is taken into own. The returned preview entity is what the text is
   * read from.
   */
  protected showDimension(changes: ObjectAttrs = {}): DbDimension | undefined {
    const { made, look } = this
    const shown = made && ({ ...look, ...made, ...changes } as PreviewRecord)
    return this.setPreviewEntity(PREVIEW, shown) as DbDimension | undefined
  }

  // ----- answers -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (this.isWriting) return false
    // Enter always closes a question, even an empty one; any other source needs a value that can
    // be read.
    if (this.question) return source === 'enter' || this.question.read() !== undefined
    const { answer, points, values, nextPos } = this
    // What merely follows the pointer is no answer.
    if (!(nextPos || values.typed)) return false
    if (answer) {
      const isLast = !this.kind.next([...points, answer], this.chosen)
      // Refuses the same point twice in a row of origins: after (0, 0), a second (0, 0) is
      // rejected while another step is still to come. Picked curves and the last answer are
      // exempt.
      const isAgain =
        !answer.curve && !isLast && points.some(({ point, curve }) => !curve && samePoint(point, answer.point))
      const isUseful = this.kind.accepts?.([...points, answer], this.chosen) ?? true
      // The last answer also needs a record, since that is what the command stores.
      if (!isAgain && isUseful && (!isLast || this.made)) return true
    }
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    const { question } = this
    if (question) {
      // Cleared before the stage is left, so that the next start finds the interrupted step again.
      // No answer is added.
      this.question = undefined
      question.take(question.read())
      this.startPos = undefined
      return
    }
    const { answer, made } = this
    if (!answer) return
    this.points.push(answer)
    // The substitute step counts for one answer; from here the kind decides again.
    this.instead = undefined
    this.mark()
    if (this.kind.next(this.points, this.chosen)) return
    // Answers without an entity drop out. One entity may appear twice when two points were snapped
    // to it.
    const picked = this.points.flatMap(({ entity }) => entity ?? [])
    this.end(made && { kind: this.kind, record: made, picked })
  }

  /**
   * While the in-place editor is open, Enter belongs to it and must not move the stage on.
   */
  override onEnter(source?: StepSource): void {
    if (!this.isWriting) super.onEnter(source)
  }
  override onEnterEmpty(source: StepSource = 'enter'): void {
    const otherwise = this.question ? undefined : this.step?.otherwise
    // An open question goes first: an empty Enter then closes it and does not switch to the step's
    // alternative.
    if (this.question) this.moveToNextStepIfPossible(source)
    else if (otherwise) {
      this.instead = otherwise
      this.resetStage()
    } else super.onEnterEmpty(source)
  }

  // ----- the text -----

  private ask(question: Question): void {
    // Has to be set before the reset, because onStartStage reads it to choose prompt and input
    // mode.
    this.question = question
    this.resetStage()
  }

  private askAngle(): void {
    const text = this.showDimension()?.getEditTexts()[0]
    const box = text?.bbox()
    // The middle of the text's box, about which the angle is shown. Without a text to measure it
    // stays undefined.
    const from = box && { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 }
    // Adds the rotation of the view and turns 0 into 360, so a level text still has a truthy
    // value: 350 entered in a view turned by 10 gives 360.
    const angleOf = (degrees: number) => normalizeDegrees(degrees + this.view.coordinate.currentRotate) || 360
    this.ask({
      ask: 'cmd.dimension.specifyTextAngle',
      from,
      read: () => {
        const found = this.acquireAngle()
        if (found) this.showDimension({ textRotate: angleOf(found.angle) })
        return found?.angle
      },
      take: (angle?: number) => {
        // Leaving the question empty keeps the angle set before.
        if (angle !== undefined) this.own.textRotate = angleOf(angle)
      },
    })
  }

  /** In the drawing where there is an editor for it, otherwise at the command line. */
  private writeText(): void {
    const command = commandOf(this)
    const target = textTargetOf(this.showDimension())
    if (!command?.externalUI || !target) {
      this.askText()
      return
    }
    // Set before the reset, so that the stage restarts in its writing branch and updates stop
    // following the pointer.
    this.isWriting = true
    this.resetStage()
    const written = (attrs: ObjectAttrs) => {
      // Of what the target would change, only the first entry counts, and of that only the text
      // and its sizes.
      const [[, { dimensionText, dimensionInfo }]] = target.changed(attrs)
      return { dimensionText, dimensionInfo }
    }
    const updatePreview = (attrs: ObjectAttrs) => target.textIn(this.showDimension(written(attrs)) as DbEntity)
    // One line, so that Enter is enough; more is written by a double click later.
    const request = { isCreatingText: false, isSimpleText: true, attrs: target.attrs, updatePreview }
    command.showExternalUI(request, (attrs, type) => {
      // The editor may still report after the command has ended or the writing is over; such a
      // late call is ignored.
      if (!this.isRunning || !this.isWriting) return
      // Any other way of closing drops what was written. Both keys are assigned, so an undefined
      // dimensionInfo brings the sizes from paperSizes back.
      if (type === 'apply' || type === 'confirm') Object.assign(this.own, written(attrs))
      this.isWriting = false
      command.hideExternalUI()
      this.resetStage()
    })
  }

  private askText(): void {
    this.ask({
      ask: 'noun.inputDimText',
      read: () => this.acquireString(false, true),
      take: (text: string) => {
        // Empty input keeps the earlier text. A bare <> removes it, so the measured value shows
        // again, while something like "<> mm" is kept as a text of its own.
        if (text) this.own.dimensionText = text === MEASURED ? undefined : deltaOf(text)
      },
    })
  }
}
