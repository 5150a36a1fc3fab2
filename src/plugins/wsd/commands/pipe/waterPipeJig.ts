import { DEFAULT_COLOR } from '#common/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { textBesideLine } from '#plugins/shared/leaders/textPlaces.ts'
import { OwnSteps } from '#plugins/shared/placing/ownSteps.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { pipeContent } from '../../objects/pipe/content.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { getPipelineLayer, getPipelineSetting } from '../../settings/pipelineSetting.ts'
import { type PipeDrawingParams, pipeFields, pipeOf, rankOf } from './pipeParams.ts'

export interface PipeSegment {
  points: readonly [Point, Point]
  props: WaterPipeProps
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
export class WaterPipeJig extends ParamsJig<PipeDrawingParams, PipeSegment> {
  readonly fields = pipeFields
  protected override readonly panelKey: string = 'waterPanel'
  private from?: Point
  private shelter = 0
  private readonly drawn = new OwnSteps<Begun>(this.drawing)

  override onStartStage(): void {
    const { snapUtil } = this.view
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    snapUtil.enableSnapOptions?.([OsnapEnum.end, OsnapEnum.mid, OsnapEnum.nearest, OsnapEnum.perpendicular])
    if (!this.from) {
      this.setMessage(this.text('wsd.waterPipe.startPoint'))
      return
    }
    const back = { intlId: 'cmd.undo', abbreviation: 'U', skipEnter: true, handle: () => void this.editor.undo() }
    this.setMessage(this.text('wsd.waterPipe.endPoint'), this.drawn.isEmpty ? [] : [back])
  }

  private propsTo(point: Point, shelter = this.shelter): WaterPipeProps | undefined {
    const { from, drawing, params } = this
    if (!from || samePoint(from, point)) return undefined
    return pipeOf(params, new GeoLine(from, point), {
      ...{ drawing, shelter },
      drawingRatio: symbolRatio(this),
    })
  }

  // ----- what is shown -----

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const props = point && this.propsTo(point)
    // The fields at the cursor tell the length as well, and stand in the same place.
    const isMeasured = this.inputViewController.dynamicInput()
    const length = props && !isMeasured ? [this.lengthRecord(props.points)] : []
    this.setPreviewEntities('pipe', props ? [...this.pipeRecords(props), ...length] : [])
  }
  /** As it will be, on a layer that the drawing may not have yet. */
  private pipeRecords(props: WaterPipeProps) {
    const { drawing } = this
    const { color = DEFAULT_COLOR.previewColor, lineType = 'Continuous' } =
      getPipelineLayer('管线', props.type, drawing) ?? {}
    const width = getPipelineSetting(drawing).isShowPipeWidth ? props.lineWeight * (props.drawingRatio ?? 0) : 0
    return pipeContent(props, width, []).map((record) => ({ ...record, color, lineType }))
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
    const point = this.acquirePoint()?.point as Point
    const { from, drawing, params, shelter: before } = this
    const props = from && this.propsTo(point, rankOf(params, { drawing, points: [from, point], before }))
    if (from && props) {
      const isFirst = this.drawn.isEmpty
      this.drawn.add({ from, shelter: before }, () => void this.submit({ points: [from, point], props, isFirst }))
      this.shelter = props.shelter
    }
    this.setPreviewEntities('pipe', [])
    this.goOnFrom(point)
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
