/*
 * Collects the points of a new multileader and then its text, previews it, and ends with the data
 * for a new record. The field `step` decides what the stage hooks do: points repeat, a keyword
 * leads to the landing length and back, and the text comes last. Each stage start reads the style
 * again, and `recordOf` combines it with the points, the landing and the text. Preview and result
 * both go through `recordOf`, so they follow the same rules. Where the command has an external
 * editor, its callbacks take the place of typed text.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbMLeader } from '#database/entities/mleader/mleader.ts'
import type { MLeaderAttrs } from '#database/entities/mleader/record.ts'
import { type LeaderInfo, LeaderType } from '#database/entities/mleader/style.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { deltaOf, deltaText, NO_CONTENT } from '#database/entities/text/delta.ts'
import { findCurrentMLeaderStyle } from '#database/styles/mleaderStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { cleanupStatus, recordText } from '../draw/multiText/editing.ts'
import { withLastLine } from '../draw/multiText/textTarget.ts'
import { isForPrintedModel, paperRatio } from '../draw/paperRatio.ts'
import { newEntityAttrs } from '../framework/commitChanges.ts'
import { InputMode, type Keyword, type StepSource } from '../framework/input/vocabulary.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { relativeText } from './mleaderText.ts'

/** A multileader as it was shown last. */
export interface NewMLeader
  extends Pick<MLeaderAttrs, 'leaders' | 'conectBasePoint' | 'rotate' | 'styleId' | 'leaderInfo'> {
  /** JSON text of its runs. */
  delta: string
  /** False when the command was broken off after the leader had its points. */
  hasDelta: boolean
}

/**
 * `points` lasts until the style's limit or an empty Enter, `landing` returns to `points`, and
 * nothing leads back from `text`.
 */
type Step = 'points' | 'landing' | 'text'

const PREVIEW = 'mleader'
const LEAST_POINTS = 2

/** Takes the points of a leader, its arrow first, and then what is written at its end. */
export class MLeaderJig extends BaseJig<NewMLeader> {
  /**
   * In the order given, arrow first. The last one lies at the text and is not stored among the
   * `leaders`.
   */
  protected points: Point[] = []
  /**
   * Set by `onUpdate`; the check and the storing of a point both read it, so an update has to come
   * before them.
   */
  private next?: Point
  private step: Step = 'points'
  private written: { delta: string; fontSize?: number } = { delta: NO_CONTENT }
  /** Of the landing, when the user has asked for another one than the style has. */
  private landingGap?: number

  // ----- the record -----

  private get styleId(): string | undefined {
    // A style given to the command goes before the current one. The spelling differs: `styleID` in
    // the attributes of the command, `styleId` in the record.
    return this.attrs.styleID ?? findCurrentMLeaderStyle(this.drawing)?.selId
  }
  /** What the style says as the present step began. */
  private info!: LeaderInfo
  /** On a sheet, also in a viewport, a style that is made for the printed model has its sizes on paper there. */
  private isPaperSize = false
  /**
   * A temporary multileader with nothing but the style id yields the merged settings. This has to
   * run before `hasLines`, `maxPoints` or `recordOf` is used, since they read `info`.
   */
  private readStyle(): void {
    const { drawing, styleId } = this
    const info = drawing.createTempEntity<DbMLeader>(ObjectNameEnum.MLeader, { styleId }).mergeLeaderInfo()
    const { leaderStructure } = info
    this.isPaperSize = Boolean(drawing.activeLayout) && isForPrintedModel(drawing, leaderStructure.scale)
    this.info = this.isPaperSize
      ? { ...info, leaderStructure: { ...leaderStructure, scale: paperRatio(drawing) } }
      : info
  }
  /**
   * For other leader types a single point is asked for, and it places the text.
   */
  private get hasLines(): boolean {
    const { leaderType } = this.info.leaderFormat
    return leaderType === LeaderType.line || leaderType === LeaderType.spline
  }
  /**
   * A missing limit or 0 counts as 2, and 1 is raised to 2, because a line needs an arrow and an
   * end.
   */
  private get maxPoints(): number {
    return this.hasLines ? Math.max(this.info.leaderStructure.maxLeaderSegmentsPoints || LEAST_POINTS, LEAST_POINTS) : 1
  }

  /** The text stands where the last point leads, however long it has become. */
  private recordOf(points: readonly Point[]): MLeaderAttrs {
    const { written, landingGap, info } = this
    const { scale } = info.leaderStructure
    const content = relativeText(written.delta)
    // Letter sizes arrive multiplied by the scale, while the record keeps them without it: 100 at
    // scale 50 becomes 2. A size of 0 means that none is known, and the style's height applies.
    const size = (content.fontSize ?? written.fontSize ?? 0) / (scale || 1)
    // A height equal to the style's is not written as an override.
    const textHeight = size && size !== info.leaderContent.textHeight ? size : undefined
    // The landing is typed in drawing units too, so 35 at scale 50 is stored as 0.7. A typed 0 is
    // kept, hence the test for `undefined`.
    const leaderStructure = {
      ...(this.isPaperSize && { scale }),
      ...(landingGap !== undefined && { landingGap: landingGap / (scale || 1) }),
    }
    const leaderInfo = {
      ...(textHeight && { leaderContent: { textHeight } }),
      ...(Object.keys(leaderStructure).length && { leaderStructure }),
    }
    const record: ObjectAttrs = {
      ...newEntityAttrs(this.drawing),
      styleId: this.styleId,
      // The end of the landing follows from the text.
      leaders: this.hasLines ? [[points.slice(0, -1)]] : [[[]]],
      textContent: deltaText(content.delta) ? content.delta : '',
      rotate: this.view.coordinate.currentAngle,
      ...(Object.keys(leaderInfo).length && { leaderInfo }),
    }
    // The base point depends on the text and the landing, so a temporary entity is built without
    // it first, and its geometry then works back from the points. Without lines the given point is
    // the base point itself.
    const geo = this.drawing.createTempEntity<DbMLeader>(ObjectNameEnum.MLeader, record).toMLeaderGeo()
    const end = points[points.length - 1]
    return { ...record, conectBasePoint: this.hasLines ? geo.getBaseconnectPt(points) : end } as MLeaderAttrs
  }
  private resultOf(hasDelta: boolean): NewMLeader {
    const { leaders, conectBasePoint, rotate, styleId, leaderInfo, textContent = '' } = this.recordOf(this.points)
    return { leaders, conectBasePoint, rotate, styleId, leaderInfo, delta: textContent, hasDelta }
  }

  private show(points: readonly Point[]): DbMLeader | undefined {
    // With too few points `undefined` is passed on, so no half-made leader is shown.
    const isDrawn = points.length >= (this.hasLines ? LEAST_POINTS : 1)
    const shown = isDrawn ? { ...this.recordOf(points), typeName: ObjectNameEnum.MLeader } : undefined
    return this.setPreviewEntity(PREVIEW, shown) as DbMLeader | undefined
  }

  // ----- points -----

  override onStartStage(): void {
    const { step, points } = this
    // Comes first because the prompts and the number of points depend on the style.
    this.readStyle()
    if (step === 'text') {
      this.openEditor()
      return
    }
    this.startPos = points.at(-1)
    // A length needs a point to measure from, so the first point and the landing use plain input.
    this.inputViewController.setInputMode(this.startPos && step === 'points' ? InputMode.LENGTH : InputMode.INPUT)
    if (step === 'landing') {
      this.setMessage(this.text('cmd.mleader.landing'), [], this.landingGap ?? this.styledLanding)
      return
    }
    const asked = !this.hasLines ? 'noun.point.insert' : points.length ? 'noun.point.next' : 'cmd.mleader.arrow'
    const keywords = this.hasLines && points.length ? [this.landingKeyword] : []
    this.setMessage(this.text(keywords.length ? 'cmd.specify.Aor' : 'cmd.specify.A', { A: asked }), keywords)
  }
  /**
   * Multiplied by the scale to match what the user types: a gap of 10 at scale 50 is offered as
   * 500.
   */
  private get styledLanding(): number {
    const { landingGap, scale } = this.info.leaderStructure
    return (landingGap ?? 0) * (scale || 1)
  }
  private get landingKeyword(): Keyword {
    const handle = () => {
      // The points stay as they are; only the question changes when the stage starts again.
      this.step = 'landing'
      this.resetStage()
    }
    return { intlId: 'noun.mLeader.landing', abbreviation: 'L', handle }
  }

  override onUpdate(): void {
    if (this.step === 'landing') this.acquireNumber({ clearInput: false })
    else if (this.step === 'text' && !this.hasEditor) this.acquireString(false, true)
    if (this.step !== 'points') return
    this.next = this.acquirePoint()?.point
    this.show(this.next ? [...this.points, this.next] : this.points)
  }

  override canMoveToNextStage(): boolean {
    const { step, next, points, values, nextPos } = this
    // With an external editor, typed text never ends this step; the callback of the editor does.
    if (step === 'text') return !this.hasEditor && values.typed !== undefined
    // A missing number counts as -1 and is refused, whereas 0 is a valid length.
    if (step === 'landing') return (values.typed?.number ?? -1) >= 0
    // `next` also follows the cursor, so a click or a typed value is needed before it counts.
    if (!next || !(nextPos || values.typed)) return false
    const last = points.at(-1)
    if (!last || !samePoint(last, next)) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    if (this.step === 'landing') {
      this.landingGap = this.values.typed?.number ?? this.landingGap
      this.step = 'points'
      return
    }
    if (this.step === 'text') {
      this.take({ delta: deltaOf(this.values.typed?.text ?? '') })
      this.end(this.resultOf(true))
      return
    }
    if (!this.next) return
    // A new object with x and y alone, so later changes to `next` do not reach the stored point.
    this.points.push({ x: this.next.x, y: this.next.y })
    if (this.points.length >= this.maxPoints) this.step = 'text'
  }

  override onEnter(source?: StepSource): void {
    // While the external editor is in use, Enter must not end or advance the step here.
    if (this.step !== 'text' || !this.hasEditor) super.onEnter(source)
  }
  /** A leader may have fewer points than its style allows. */
  override onEnterEmpty(): void {
    // The landing keeps the length it had before.
    if (this.step === 'landing') this.step = 'points'
    else if (this.step === 'text') {
      // An empty text is a valid result, and the leader is stored without words.
      this.end(this.resultOf(true))
      return
    } else if (this.points.length >= LEAST_POINTS) this.step = 'text'
    else {
      this.cancel()
      return
    }
    this.resetStage()
  }

  override undo(): void {
    // Once the text has begun, the points are fixed.
    if (this.step === 'text') return
    this.points.pop()
    this.resetStage()
  }

  // ----- text -----

  private get hasEditor(): boolean {
    return commandOf(this)?.externalUI !== undefined
  }

  private openEditor(): void {
    const command = commandOf(this)
    const leader = this.show(this.points)
    if (!command?.externalUI || !leader) {
      this.setMessage(this.text('noun.inputLeaderText'))
      this.acquireString(false, true)
      return
    }
    cleanupStatus(this)
    // An empty remark may have no text to edit, so one is made at the place where the text would
    // stand.
    const asText = (one: DbMLeader): DbBaseText =>
      one.getEditTexts()[0] ?? one.toMLeaderGeo().newText(NO_CONTENT, one.toMLeaderGeo().multiTextPt())
    const empty = asText(leader)
    const request = {
      isCreatingText: true,
      isSimpleText: false,
      attrs: { ...empty.attrs, delta: NO_CONTENT, fontSize: empty.getFontSize() },
      updatePreview: (attrs: ObjectAttrs) => {
        // The text has to be taken before `show`, which builds the preview from `written`. The
        // text of the new preview is returned, not the one from before.
        this.take(withLastLine(attrs))
        return asText(this.show(this.points) as DbMLeader)
      },
    }
    command.showExternalUI(request, (attrs: ObjectAttrs, type) => {
      // An answer can still come after the jig has ended, and it must not end it again.
      if (!this.isRunning) return
      if (type !== 'apply' && type !== 'confirm') {
        this.cancel()
        return
      }
      recordText(this, attrs)
      this.take(attrs)
      this.end(this.resultOf(true))
    })
  }
  private take({ delta, fontSize }: ObjectAttrs): void {
    // Both values are replaced together, so attributes without a size also clear the earlier one.
    this.written = { delta, fontSize }
  }

  /** Whoever breaks off after the leader was drawn keeps it, with what is written so far. */
  override confirmed(): NewMLeader | undefined {
    return this.points.length >= (this.hasLines ? LEAST_POINTS : 1) ? this.resultOf(false) : undefined
  }
}
