/*
 * Draws condensate, water and refrigerant pipes with one command class and one jig, told apart by
 * the command name. The jig turns the panel values and the segment being drawn into pipe
 * properties through `pipeOf` and previews them as strokes, while the command supplies the undo
 * label, the height and the layer. A name that `commands` lacks gets the refrigerant fields in the
 * jig and the refrigerant label in the command, so the two lookups have to stay alike.
 */
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { GeoLine } from '#geometry/line/line.ts'
import { BasePipeCmd } from '#plugins/shared/pipes/drawing/basePipeCmd.ts'
import { BasePipeJig } from '#plugins/shared/pipes/drawing/basePipeJig.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { DlgKeyEnum, PipelineLayerCategories, PiplelineSmallCategories } from '../../names.ts'
import { pipeStrokes } from '../../objects/pipes/condensatePipe.ts'
import type { CondensatePipeProps } from '../../objects/pipes/props.ts'
import { hvacPipes, rankAbove } from '../../objects/pipes/searching.ts'
import { getPipelineLayerSetting, isShowHvacPipeWidth, pipeLayerId } from '../../settings/pipelineSetting.ts'
import { pipeOf } from './pipeOf.ts'
import { type PipeDrawingParams, refrigerantFields, waterFields } from './pipeParams.ts'

const { CONDENSATE_WATER, COLD_WATER_SUPPLY } = PiplelineSmallCategories
const { CONDENSATE_PIPE, WATER_PIPE_LINE } = DlgKeyEnum

/** What each command begins with, and what undo calls its steps. */
const commands: Record<string, { fields: readonly ParamField<PipeDrawingParams>[]; label: string }> = {
  [CONDENSATE_PIPE]: { fields: waterFields(CONDENSATE_WATER), label: 'CondensatePipeCmd' },
  [WATER_PIPE_LINE]: { fields: waterFields(COLD_WATER_SUPPLY), label: 'WaterPipeLineCmd' },
}
const refrigerant = { fields: refrigerantFields, label: 'RefrigerantPipeDrawCmd' }

/** About the start of a refrigerant pipe, on paper: as long as the pointer is in there, a circle shows it. */
const START = 5
const LETTERS = 14

/** Draws pipes in a chain. New ones pass over all that they cross. */
class HvacPipeJig extends BasePipeJig<PipeDrawingParams, CondensatePipeProps> {
  /**
   * Looked up once, while the jig is constructed. `onUpdate` compares this list by identity with
   * `refrigerantFields`, so handing out a copy of that array would lose the circle at the start.
   */
  readonly fields = (commands[this.attrs.cmd?.attrs.cmdName ?? ''] ?? refrigerant).fields
  protected override readonly panelKey: string = 'hvacPipePanel'
  /**
   * Enter ends the chain but not the command: the next click starts another chain, and Enter
   * without one ends the command.
   */
  protected override readonly beginsAgain = true

  protected propsAlong({ start, end }: GeoLine, shelter: number): CondensatePipeProps {
    const { drawing, params } = this
    return pipeOf(params, [start, end], { drawing, shelter, drawingRatio: symbolRatio(this) })
  }
  protected rankOf(points: readonly [Point, Point]): number {
    return rankAbove(points, this.drawing)
  }
  protected pipeRecords(props: CondensatePipeProps) {
    const { drawing } = this
    // A kind without a layer setting is still previewed, in the default preview color and with a
    // continuous line.
    const { color = DEFAULT_COLOR.previewColor, lineType = 'Continuous' } =
      getPipelineLayerSetting(props.type, PipelineLayerCategories.PIPELINE, drawing) ?? {}
    // The line weight is a width on paper, so it grows with the drawing ratio: 0.35 at a ratio of
    // 100 gives 35 in the drawing. Zero stands in while widths are switched off.
    const width = isShowHvacPipeWidth(drawing) ? (props.lineWeight ?? 0) * (props.drawingRatio ?? 0) : 0
    return pipeStrokes(props, width, []).map((record) => ({ ...record, color, lineType }))
  }

  override onUpdate(): void {
    super.onUpdate()
    if (this.fields === refrigerantFields) this.setPreviewEntities('start', this.startRecords())
  }
  /** About the place from which it goes on, with its height, as long as the pointer is there. */
  private startRecords(): TemplateRecord[] {
    const { from, view, params } = this
    const point = this.acquirePoint()?.point
    const ratio = symbolRatio(this)
    // At a ratio of 100 the circle has a radius of 500, and a pointer exactly 500 away still
    // counts as inside.
    if (!from || !point || distance(from, point) > START * ratio) return []
    const { previewColor: color } = DEFAULT_COLOR
    const circle = { typeName: ObjectNameEnum.Circle, cx: from.x, cy: from.y, radius: START * ratio, color }
    const fontSize = pixelsInDrawing(view, LETTERS)
    // A height of 0 is falsy, so there the circle stays without text. Otherwise the pointer must
    // also be within half the font size, which is what 7 pixels cover at the current zoom.
    if (!params.elevation || distance(from, point) > fontSize / 2) return [circle]
    const text = { typeName: ObjectNameEnum.MultiText, fontFamily: 'simsun', color, fontSize }
    // Where neither the fields nor the hint at the cursor lie.
    const position = { x: from.x - fontSize / 2, y: from.y + 1.5 * fontSize }
    return [circle, { ...text, position, alignment: 'end', verticalMode: 1, delta: deltaOf(`${params.elevation}m`) }]
  }
}

export default class HvacPipeCmd extends BasePipeCmd<CondensatePipeProps> {
  protected readonly label = (commands[this.attrs.cmdName ?? ''] ?? refrigerant).label
  protected readonly kind = hvacPipes

  override initJig(attrs: this['attrs']) {
    return new HvacPipeJig(attrs)
  }
  protected override heightOf({ elevation }: CondensatePipeProps): number {
    return elevation
  }
  protected looksOf({ type }: CondensatePipeProps, transaction: BatchRequestTransaction) {
    return { layerId: pipeLayerId(type, transaction) }
  }
}
