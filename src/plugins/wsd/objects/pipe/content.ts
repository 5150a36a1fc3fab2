import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { arrowRecords } from '#database/entities/dimension/arrowModels.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Span, shownPieces, spanAbout } from '#plugins/shared/lines/gaps.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { curveOf, isDrawn, ratioOf, type WaterPipeProps } from './props.ts'

/** What a pipe is drawn with: its strokes, the flow with its arrow, its label. */
export function pipeContent(props: WaterPipeProps, width: number, hidden: readonly Span[]): TemplateRecord[] {
  if (!isDrawn(props)) return []
  const axis = curveOf(props)
  // A copy without its symbols is whole.
  const pairs = props.brokenPipeSymbolPairs.filter(({ startSymbolId, endSymbolId }) => startSymbolId && endSymbolId)
  const opened = pairs.map(({ start, end }): Span => {
    const [from, to] = [spanAbout(axis, start, 0)[0], spanAbout(axis, end, 0)[0]]
    return from < to ? [from, to] : [to, from]
  })
  // Letters in the line are as large as on paper.
  const lineTypeScale = ratioOf(props)
  const pieces = shownPieces(axis, [...hidden, ...opened])
  const records: TemplateRecord[] = pieces.map((piece) => ({ ...stroke(piece, width), lineTypeScale }))

  const { pipeFlowLine = [], dimensionLayerId, pipeFlowColor, arrowSize = 500 } = props
  const [tail, tip] = pipeFlowLine
  if (props.showPipeFlow && tip) {
    const look = { ...(dimensionLayerId && { layerId: dimensionLayerId }), color: pipeFlowColor ?? 'ByLayer' }
    const arrow = arrowRecords('closedFilled', { tip, angle: directionAngle(tail, tip), size: arrowSize })
    const parts = [
      stroke(new GeoLine(tail, tip), width),
      ...arrow.map(({ typeName, attrs }) => ({ ...attrs, typeName })),
    ]
    records.push(...parts.map((part) => ({ ...part, ...look, lineType: 'Continuous' })))
  }
  if (props.labelPipeDim && props.text) {
    const layerId = props.text.layerId || props.textLayer
    const look = { ...(layerId && { layerId }), ...(props.textColor && { color: props.textColor }) }
    records.push({ alignment: 'middle', verticalMode: 2, ...props.text, ...look, typeName: ObjectNameEnum.MultiText })
  }
  return records
}
