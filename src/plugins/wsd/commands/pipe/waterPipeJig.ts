/*
 * Turns an axis and the panel's parameters into pipe props, ranks a segment by its two points, and
 * builds the records that show it. Parameters and settings are read at each call, so a change in
 * either shows in the next result.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { Point } from '#geometry/base/types.ts'
import type { GeoLine } from '#geometry/line/line.ts'
import { BasePipeJig } from '#plugins/shared/pipes/drawing/basePipeJig.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { pipeContent } from '../../objects/pipe/content.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { getPipelineLayer, getPipelineSetting } from '../../settings/pipelineSetting.ts'
import { type PipeDrawingParams, pipeFields, pipeOf, rankOf } from './pipeParams.ts'

/** Draws pipes in a chain, a segment for each click. What the panel says counts from the next segment on. */
export class WaterPipeJig extends BasePipeJig<PipeDrawingParams, WaterPipeProps> {
  readonly fields = pipeFields
  protected override readonly panelKey: string = 'waterPanel'

  protected propsAlong(axis: GeoLine, shelter: number): WaterPipeProps {
    const { drawing, params } = this
    return pipeOf(params, axis, { drawing, shelter, drawingRatio: symbolRatio(this) })
  }
  protected rankOf(points: readonly [Point, Point], before: number): number {
    return rankOf(this.params, { drawing: this.drawing, points, before })
  }
  protected pipeRecords(props: WaterPipeProps) {
    const { drawing } = this
    // The defaults stand in both when the type has no layer and when its layer leaves a field
    // undefined.
    const { color = DEFAULT_COLOR.previewColor, lineType = 'Continuous' } =
      getPipelineLayer('管线', props.type, drawing) ?? {}
    // With widths shown, a lineWeight of 0.5 at a drawingRatio of 100 gives 50. A missing ratio
    // gives 0.
    const width = getPipelineSetting(drawing).isShowPipeWidth ? props.lineWeight * (props.drawingRatio ?? 0) : 0
    return pipeContent(props, width, []).map((record) => ({ ...record, color, lineType }))
  }
}
