/*
 * Describes a pipe's entries in the property list, and reads and writes them by key.
 * getPipeProperty turns stored parameters into shown values, and setPipeProperty goes the other
 * way and returns parameters without altering those it was given. Heights, slope and length depend
 * on each other, so a change of one of them may rewrite another. The length is taken from the
 * curve on each request and isn't stored.
 */
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { reversed } from '#plugins/shared/joints/axis.ts'
import { heightAfter, slopeBetween } from '#plugins/shared/pipes/heights.ts'
import { systemLabels } from '../../settings/translated.ts'
import { labelText } from './label.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { curveOf, FlowDirection, ModelType, type WaterPipeProps, withCurve } from './props.ts'

/**
 * The stored value is part of the message key, so renaming a value also needs a new message:
 * ModelDiagram gives wsd.waterPipe.ModelDiagram.
 */
const modelTypes = Object.values(ModelType).map((value) => ({ value, labelIntlId: `wsd.waterPipe.${value}` }))
export const flowDirections = Object.values(FlowDirection).map((value) => ({
  value,
  labelIntlId: `wsd.waterPipe.${value}`,
}))

/**
 * Entries that are disabled here, the system type and the length, are also left unchanged by
 * setPipeProperty.
 */
export const pipeProperties: PropertyGroup = {
  groupIntlId: 'noun.property.data',
  items: [
    { name: 'modelType', intlId: 'wsd.waterPipe.modelType', kind: 'select', options: modelTypes },
    {
      ...{ name: 'type', intlId: 'wsd.waterPipe.systemType', kind: 'select' },
      ...{ options: systemLabels, disabled: true },
    },
    { name: 'startElevation', intlId: 'wsd.startPoint.elevation', kind: 'int-number' },
    { name: 'endElevation', intlId: 'wsd.endPoint.elevation', kind: 'int-number' },
    { name: 'diameter', intlId: 'wsd.pipe.diameter', kind: 'int-number' },
    { name: 'flowDirection', intlId: 'wsd.waterPipe.flowDirection', kind: 'select', options: flowDirections },
    { name: 'slope', intlId: 'wsd.pipeslope.slope', kind: 'number' },
    { name: 'displayLineWeight', intlId: 'wsd.lineWeight', kind: 'number' },
    { name: 'shelter', intlId: 'wsd.waterPipe.occlusionPriority', kind: 'int-number' },
    { name: 'pipeLength', intlId: 'wsd.waterPipe.pipeLength', kind: 'linear-unit', disabled: true },
  ],
}

/** Heights are shown in millimetres and stored in metres. */
const heights = new Set(['startElevation', 'endElevation'])
/**
 * Read and written in the unit in which they are stored, without conversion.
 */
const numbers = new Set(['diameter', 'slope', 'shelter'])

/**
 * Missing heights count as 0. The stored slope is handed on together with the heights and the
 * length of the curve.
 */
function slopeOf(props: WaterPipeProps): number {
  const { startElevation = 0, endElevation = 0, slope } = props
  return slopeBetween([startElevation, endElevation], { length: curveOf(props).getLength(), slope })
}
/** It falls from its start to its end. */
export const withSlope = (props: WaterPipeProps, slope: number): WaterPipeProps => ({
  ...props,
  slope,
  endElevation: heightAfter(props.startElevation ?? 0, { length: curveOf(props).getLength(), slope }),
})

export function getPipeProperty({ customedProps: props }: { customedProps: WaterPipeProps }, key: string): unknown {
  if (key === 'slope') return slopeOf(props)
  // Rounds to a thousandth of a millimetre, which hides floating-point noise: 1.2345678 m becomes
  // 1234568 and is shown as 1234.568.
  if (heights.has(key)) return Math.round((props[key as 'startElevation'] ?? 0) * 1e6) / 1e3
  if (numbers.has(key) || key === 'type') return props[key as 'diameter']
  if (key === 'modelType') return props.modelType ?? ModelType.ModelDiagram
  if (key === 'flowDirection') return props.flowDirection ?? FlowDirection.StartPointToEndPoint
  if (key === 'displayLineWeight') return props.lineWeight
  return key === 'pipeLength' ? curveOf(props).getLength() : undefined
}

/** The parameters after the change; nothing for keys that aren't the pipe's own. */
export function setPipeProperty(props: WaterPipeProps, key: string, value: unknown): WaterPipeProps | undefined {
  if (key === 'modelType') return { ...props, modelType: value as ModelType }
  if (key === 'flowDirection') return withFlowDirection(props, value as FlowDirection)
  if (key === 'type' || key === 'pipeLength') return props
  // An empty text becomes 0 here, while words become NaN and are turned away below.
  const number = Number(value)
  const isOwn = heights.has(key) || numbers.has(key) || key === 'displayLineWeight'
  // Comes before the check of the number, so a foreign key gives undefined even with a bad value,
  // and a bad value for an own key gives the same props back.
  if (!isOwn) return undefined
  if (!Number.isFinite(number)) return props
  // An entered 4000 is stored as 4, and the slope is cleared because it was given for the former
  // heights.
  if (heights.has(key)) return { ...props, [key]: number / 1000, slope: 0 }
  if (key === 'slope') return withSlope(props, number)
  if (key === 'displayLineWeight') return { ...props, lineWeight: Math.max(0, number) }
  const next = { ...props, [key]: number }
  // The label spells out the diameter, so its text is rewritten from next, which already holds the
  // new one.
  return key === 'diameter' && next.text ? { ...next, text: { ...next.text, delta: deltaOf(labelText(next)) } } : next
}

const isWay = (value?: FlowDirection) => value !== undefined && value !== FlowDirection.Unknown

/** A pipe runs the way of its flow: the opposite one turns it round. */
export function withFlowDirection(props: WaterPipeProps, flowDirection: FlowDirection): WaterPipeProps {
  const before = props.flowDirection ?? FlowDirection.StartPointToEndPoint
  // Going to or from Unknown stores the direction but leaves the geometry alone; only a change
  // between the two real directions turns the pipe.
  if (!isWay(before) || !isWay(flowDirection) || before === flowDirection) return { ...props, flowDirection }
  const { startElevation, endElevation, pipeFlowLine } = props
  return {
    ...withCurve(props, reversed(curveOf(props))),
    flowDirection,
    // Each end keeps its height.
    startElevation: endElevation,
    endElevation: startElevation,
    ...(pipeFlowLine && { pipeFlowLine: pipeFlowLine.toReversed() }),
  }
}
