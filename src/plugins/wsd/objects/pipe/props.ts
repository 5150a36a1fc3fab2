import { sameData } from '#database/core/objects/record.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { PipeParams } from '#plugins/shared/pipes/baseWaterPipe.ts'
import { type Axis, isArc } from '#plugins/shared/joints/axis.ts'

/** Stored, as the kinds of drawings are. */
export const FlowDirection = {
  StartPointToEndPoint: 'startPointToEndPoint',
  EndPointToStartPoint: 'endPointToStartPoint',
  Unknown: 'unknown',
} as const
export type FlowDirection = (typeof FlowDirection)[keyof typeof FlowDirection]
export const ModelType = { ModelDiagram: 'ModelDiagram', SystemDiagram: 'SystemDiagram' } as const
export type ModelType = keyof typeof ModelType

/** The pipe is left open between its two symbols. */
export interface BrokenPipeSymbolPair {
  start: Point
  end: Point
  startSymbolId: string
  endSymbolId: string
}

/** Attributes of a multi-line text. */
export interface PipeLabel {
  position: Point
  /** Degrees. */
  rotate: number
  fontSize?: number
  delta?: string
  /** Of the system in which it was written, and is read; degrees. */
  layout?: number
  layerId?: string
  textStyleId?: string
  [attribute: string]: unknown
}

/** What a water pipe stores. */
export interface WaterPipeProps extends PipeParams {
  /** Where it runs, like one piece of a polyline. */
  pipeItem: Partial<PolylineItem>
  /** Its two ends, for those who only ask for them. */
  points: Point[]
  material: string
  diameter: number
  prefix: string
  slope: number
  dimensionType: string
  insulationLayerThickness: number
  brokenPipeSymbolPairs: BrokenPipeSymbolPair[]
  /** Of the drawn band, in millimetres on paper. */
  lineWeight: number
  disToBaseLine: number
  diameterTxtH: number
  labelPipeDim?: boolean
  text?: PipeLabel
  textLayer?: string
  textColor?: string
  dimensionLayerId?: string
  showPipeFlow?: boolean
  pipeFlowLine?: Point[]
  pipeFlowColor?: string
  arrowSize?: number
  flowDirection?: FlowDirection
  modelType?: ModelType
  systemGeneration?: boolean
}

export const defaultPipe: WaterPipeProps = {
  pipeItem: {},
  points: [],
  material: '',
  diameter: 10,
  prefix: 'DN',
  shelter: 0,
  startElevation: 0,
  endElevation: 0,
  slope: 0,
  dimensionType: '标准管径',
  insulationLayerThickness: 0,
  brokenPipeSymbolPairs: [],
  type: '',
  lineWeight: 0,
  connectIds: [],
  disToBaseLine: 0,
  diameterTxtH: 350,
}

export const isDrawn = ({ pipeItem }: WaterPipeProps): boolean => Boolean(pipeItem.startPoint && pipeItem.endPoint)

const NOWHERE: Point = { x: 0, y: 0 }

export function curveOf({ pipeItem }: WaterPipeProps): Axis {
  const { startPoint = NOWHERE, endPoint = NOWHERE } = pipeItem
  if (pipeItem.type !== 'arc') return new GeoLine(startPoint, endPoint)
  const { radius = 0, isLargeArc = false, isSweep = false } = pipeItem
  return new GeoArc(startPoint, endPoint, radius, isLargeArc, isSweep)
}

/** The same pipe elsewhere; what stands beside it stays. */
export function withCurve(props: WaterPipeProps, axis: Axis): WaterPipeProps {
  const { startWidth = 0, endWidth = 0 } = props.pipeItem
  const [startPoint, endPoint] = [copyPoint(axis.start), copyPoint(axis.end)]
  const ends = { startPoint, endPoint, startWidth, endWidth }
  const pipeItem: PolylineItem = isArc(axis)
    ? { type: 'arc', ...ends, radius: axis.radius, isLargeArc: axis.isLargeArc, isSweep: axis.isSweep }
    : { type: 'line', ...ends }
  return { ...props, pipeItem, points: [startPoint, endPoint] }
}

/** How much larger it is drawn than on paper. */
export const ratioOf = ({ drawingRatio }: WaterPipeProps): number => drawingRatio || 100

/** Where it is open between two symbols. A copy without them is whole. */
export const openingsOf = ({ brokenPipeSymbolPairs: pairs }: WaterPipeProps): BrokenPipeSymbolPair[] =>
  pairs.filter(({ startSymbolId, endSymbolId }) => startSymbolId && endSymbolId)

type Openings = readonly BrokenPipeSymbolPair[]

/** What one has opened or closed stays so, wherever the other has taken the pipe. */
export function openingsOfBoth(theirs: Openings, former: Openings, ours: Openings): BrokenPipeSymbolPair[] {
  const find = (list: Openings, { startSymbolId, endSymbolId }: BrokenPipeSymbolPair) =>
    list.find((one) => one.startSymbolId === startSymbolId && one.endSymbolId === endSymbolId)
  return [
    ...theirs.flatMap((pair) => {
      const [was, own] = [find(former, pair), find(ours, pair)]
      if (was && !own) return []
      return own && !sameData(own, was) ? own : pair
    }),
    ...ours.filter((pair) => !find(former, pair) && !find(theirs, pair)),
  ]
}
