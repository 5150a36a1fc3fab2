/*
 * Turns the props of a pipe into the records it is drawn with. The axis is cut wherever something
 * hides it, where a pair of break marks opens it and where its own label stands in the line; what
 * remains becomes strokes. The flow arrow and the label are added after that and are not cut.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { arrowRecords } from '#database/entities/dimension/arrowModels.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { type Span, shownPieces, spanAbout } from '#plugins/shared/lines/gaps.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { labelText, LETTER_WIDTH, letterHeight } from './label.ts'
import { curveOf, isDrawn, openingsOf, ratioOf, type WaterPipeProps } from './props.ts'

/** The tip of the flow, on paper. */
const ARROW = 5

/** A label that stands in the line itself opens it. */
function spanOfLabel(props: WaterPipeProps, axis: Axis): Span | undefined {
  // Only a label nearer to the axis than a quarter of its letter height opens the line. The gap is
  // one letter wider than the text: DN100 in letters of 350 takes 6 × 0.7 × 350 = 1470.
  const { labelPipeDim, text } = props
  if (!labelPipeDim || !text) return undefined
  const { snapPos, minDist } = axis.getNearest(text.position)
  const letter = text.fontSize ?? letterHeight(props)
  if (minDist > letter / 4) return undefined
  const count = labelText(props).length
  return spanAbout(axis, snapPos, (count + 1) * LETTER_WIDTH * letter)
}

/** What a pipe is drawn with: its strokes, the flow with its arrow, its label. */
export function pipeContent(props: WaterPipeProps, width: number, hidden: readonly Span[]): TemplateRecord[] {
  if (!isDrawn(props)) return []
  const axis = curveOf(props)
  const opened = openingsOf(props).map(({ start, end }): Span => {
    const [from, to] = [spanAbout(axis, start, 0)[0], spanAbout(axis, end, 0)[0]]
    return from < to ? [from, to] : [to, from]
  })
  const written = spanOfLabel(props, axis)
  if (written) opened.push(written)
  // Letters in the line are as large as on paper.
  const lineTypeScale = ratioOf(props)
  const pieces = shownPieces(axis, [...hidden, ...opened])
  const records: TemplateRecord[] = pieces.map((piece) => ({ ...stroke(piece, width), lineTypeScale }))

  const { pipeFlowLine = [], dimensionLayerId, pipeFlowColor, arrowSize = ARROW * ratioOf(props) } = props
  // Without a flow line there is no tip, and the arrow is left out.
  const [tail, tip] = pipeFlowLine
  if (props.showPipeFlow && tip) {
    const look = { ...(dimensionLayerId && { layerId: dimensionLayerId }), color: pipeFlowColor ?? 'ByLayer' }
    const arrow = arrowRecords('closedFilled', { tip, angle: directionAngle(tail, tip), size: arrowSize })
    const parts = [
      stroke(new GeoLine(tail, tip), width),
      ...arrow.map(({ typeName, attrs }) => ({ ...attrs, typeName })),
    ]
    // The look is spread last, so that it wins over what the strokes and the arrow bring along.
    records.push(...parts.map((part) => ({ ...part, ...look, lineType: 'Continuous' })))
  }
  if (props.labelPipeDim && props.text) {
    // The layout only says how the label is read, so it is kept out of the record. Alignment
    // stands before the text and is a mere default; layer and colour stand after it and win.
    const { layout: _read, ...text } = props.text
    const layerId = text.layerId || props.textLayer
    const look = { ...(layerId && { layerId }), ...(props.textColor && { color: props.textColor }) }
    records.push({ alignment: 'middle', verticalMode: 2, ...text, ...look, typeName: ObjectNameEnum.MultiText })
  }
  return records
}
