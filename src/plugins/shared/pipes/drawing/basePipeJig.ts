import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { textBesideLine } from '../../leaders/textPlaces.ts'
import { OwnSteps } from '../../placing/ownSteps.ts'
import type { PipeParams } from '../baseWaterPipe.ts'

export interface PipeSegment<P extends PipeParams = any> {
  points: readonly [Point, Point]
  props: P
  /** The first of a chain may go on from a pipe that is there, the others begin where the last one ended. */
  isFirst: boolean
}

/** Where a segment began, and with which rank. */
interface Begun {
  from: Point
  shelter: number
}

const LETTERS = 14

/** Draws pipes in a chain, a segment for each click. What the panel says counts from the next segment on. */
export abstract class BasePipeJig<F extends object, P extends PipeParams> extends ParamsJig<F, PipeSegment<P>> {
  // ----- what a discipline says of its pipes -----

  /** The parameters of a pipe along this line. */
  protected abstract propsAlong(axis: GeoLine, shelter: number): P
  /** The rank of a new segment among the pipes that it crosses; `before` is that of the segment before. */
  protected abstract rankOf(points: readonly [Point, Point], before: number): number
  /** A new pipe as it will be, on a layer that the drawing may not have yet. */
  protected abstract pipeRecords(props: P): TemplateRecord[]
  /** What else a segment can be asked, by a letter. */
  protected get letters(): readonly Keyword[] {
    return []
  }
  /** An empty Enter ends the chain alone, and the next one may begin. */
  protected readonly beginsAgain: boolean = false
  protected readonly prompts = { start: 'wsd.waterPipe.startPoint', end: 'wsd.waterPipe.endPoint' }

  // ----- steps -----

  protected from?: Point
  /** Where the chain began. */
  private first?: Point
  private shelter = 0
  private readonly drawn = new OwnSteps<Begun>(this.drawing)

  override onStartStage(): void {
    const { snapUtil } = this.view
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !this.from || !this.beginsAgain })
    snapUtil.enableSnapOptions?.([OsnapEnum.end, OsnapEnum.mid, OsnapEnum.nearest, OsnapEnum.perpendicular])
    if (!this.from) {
      this.setMessage(this.text(this.prompts.start), this.letters)
      return
    }
    const back = { intlId: 'cmd.undo', abbreviation: 'U', skipEnter: true, handle: () => void this.editor.undo() }
    this.setMessage(this.text(this.prompts.end), [...this.letters, ...(this.drawn.isEmpty ? [] : [back])])
  }

  protected propsTo(point: Point, shelter = this.shelter): P | undefined {
    const { from } = this
    return from && !samePoint(from, point) ? this.propsAlong(new GeoLine(from, point), shelter) : undefined
  }

  // ----- what is shown -----

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const { from } = this
    const props = point && this.propsTo(point)
    // The fields at the cursor tell the length as well, and stand in the same place.
    const isMeasured = this.inputViewController.dynamicInput()
    const length = from && props && !isMeasured ? [this.lengthRecord([from, point])] : []
    this.setPreviewEntities('pipe', props ? [...this.pipeRecords(props), ...length] : [])
  }
  private lengthRecord([from, to]: readonly Point[]) {
    const fontSize = pixelsInDrawing(this.view, LETTERS)
    return {
      ...{ typeName: ObjectNameEnum.MultiText, fontFamily: 'simsun', color: DEFAULT_COLOR.previewColor, fontSize },
      ...textBesideLine(from, to, { gap: fontSize }),
      delta: deltaOf(`${(distance(from, to) / 1000).toFixed(2)}m`),
    }
  }

  // ----- segments -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    return point !== undefined && !(this.from && samePoint(this.from, point))
  }
  override onStopStage(): void {
    this.drawTo(this.acquirePoint()?.point as Point)
  }
  /** The segment up to there; without a start the chain begins there. */
  protected drawTo(point: Point): void {
    const { from, shelter: before } = this
    const props = from && this.propsTo(point, this.rankOf([from, point], before))
    if (from && props) {
      const isFirst = from === this.first
      this.drawn.add({ from, shelter: before }, () => void this.submit({ points: [from, point], props, isFirst }))
      this.shelter = props.shelter
    }
    if (!from) this.first = point
    this.setPreviewEntities('pipe', [])
    this.goOnFrom(point)
  }
  override onEnterEmpty(source?: StepSource): void {
    if (!this.from || !this.beginsAgain) {
      super.onEnterEmpty(source)
      return
    }
    this.setPreviewEntities('pipe', [])
    this.goOnFrom(undefined)
  }
  /** The fields at the cursor know by the start that a length is asked for. */
  private goOnFrom(point: Point | undefined): void {
    this.from = point
    this.startPos = point
    this.resetStage(0)
  }

  /**
   * Goes back to where the last segment began. Answers whether a step of the drawing has to be undone; nothing when there
   * is nothing to take back here.
   */
  stepBack(): boolean | undefined {
    const back = this.drawn.back()
    if (!back) {
      if (!this.from) return undefined
      this.goOnFrom(undefined)
      return false
    }
    if (back.before) {
      this.shelter = back.before.shelter
      this.goOnFrom(back.before.from)
    }
    return back.isStored
  }
}
