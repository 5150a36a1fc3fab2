/*
 * Lists the inputs that edit a pipe's parameters and its look, and folds entered values into new
 * parameters. withPanelValues settles heights and slope first, because the label and the flow
 * arrow are then made from the resulting pipe. The props handed in stay as they were, and the
 * caller gets a fresh object.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { materialOptions } from '../../settings/translated.ts'
import { flowLine, labelBeside, labelText, letterHeight } from './label.ts'
import { withSlope } from './properties.ts'
import type { WaterPipeProps } from './props.ts'

/**
 * In metres, as the heights are stored; the property list shows the same two heights in
 * millimetres.
 */
const height = { min: -10_000, max: 10_000, step: 0.1, unit: 'm' }

/** Of the object, and not of its parameters. */
export interface PipeLook {
  layerId: string
  color: string
  lineType: string
}

/** What the panel of a placed pipe asks for. */
export const pipePanelFields: readonly ParamField<WaterPipeProps & PipeLook>[] = [
  { field: 'prefix', message: 'wsd.waterPipe.prefix', kind: 'text', default: 'DN' },
  {
    ...{ field: 'diameter', message: 'wsd.pipe.diameter', kind: 'select', default: 25 },
    options: nominalDiameters.map((value) => ({ value })),
  },
  {
    ...{ field: 'material', message: 'standpipe.material', kind: 'select', default: '' },
    options: materialOptions,
  },
  { field: 'startElevation', message: 'wsd.startPoint.elevation', kind: 'number', default: 0, ...height },
  { field: 'endElevation', message: 'wsd.endPoint.elevation', kind: 'number', default: 0, ...height },
  { field: 'slope', message: 'wsd.pipeslope.slope', kind: 'number', default: 0, min: -10, max: 10, step: 0.001 },
  { field: 'shelter', message: 'wsd.waterPipe.occlusionPriority', kind: 'int-number', default: 0 },
  {
    ...{ field: 'insulationLayerThickness', message: 'wsd.waterPipe.insulation', kind: 'number', default: 0 },
    ...{ min: 0, max: 1000, unit: 'mm' },
  },
  {
    ...{ field: 'lineWeight', message: 'wsd.lineWeight', kind: 'number', default: 0.5 },
    ...{ min: 0, max: 100, step: 0.1, unit: 'mm' },
  },
  { field: 'labelPipeDim', message: 'wsd.waterPipe.labelPipeDim', kind: 'switch', default: false },
  {
    ...{ field: 'textColor', message: 'wsd.waterPipe.textColor', kind: 'color', default: 'ByLayer' },
    // The colour is asked for only while the label is switched on.
    when: ({ labelPipeDim }) => Boolean(labelPipeDim),
  },
  { field: 'showPipeFlow', message: 'wsd.waterPipe.showPipeFlow', kind: 'switch', default: false },
  { field: 'layerId', message: 'word.layer', kind: 'layer', default: '' },
  { field: 'color', message: 'word.color', kind: 'color', default: 'ByLayer' },
  { field: 'lineType', message: 'noun.lineType', kind: 'line-type', default: 'ByLayer' },
]

const newLabel = { alignment: 'middle', verticalMode: 2, lineSpacingFactor: 1, width: 0, widthFactor: 1 }

/** Label and arrow are made when they are first shown; from then on they keep their places. */
export function withPanelValues(props: WaterPipeProps, changes: Partial<WaterPipeProps>): WaterPipeProps {
  // Slope is taken out because it isn't merely stored: withSlope also works out the end height
  // from it.
  const { slope, ...others } = changes
  // A height entered by hand clears the stored slope, which was given for the former heights.
  const changed = { ...props, ...others, ...(('startElevation' in others || 'endElevation' in others) && { slope: 0 }) }
  // Starts from the changed pipe, so a slope that comes with a new start height falls from that
  // height. An end height in the same change is overwritten.
  const next = slope === undefined ? changed : withSlope(changed, slope)
  // Here next is already a new object, so assigning to it doesn't reach the caller's props.
  if (next.labelPipeDim && !next.text) next.text = { ...labelBeside(next, newLabel), fontSize: letterHeight(next) }
  // A hidden label is rewritten too, so it shows the current size when it is switched on again.
  if (next.text && ('diameter' in changes || 'prefix' in changes))
    next.text = { ...next.text, delta: deltaOf(labelText(next)) }
  if (next.showPipeFlow && !next.pipeFlowLine) next.pipeFlowLine = flowLine(next)
  return next
}
