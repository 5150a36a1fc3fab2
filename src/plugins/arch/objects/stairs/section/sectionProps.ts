import type { Point } from '#geometry/base/types.ts'
import { MAX_STEPS } from '../cut.ts'

/** Whether the plane of the section cuts a flight, or leaves it standing behind. */
export const StairType = { CUTTING_STAIRS: 'CUTTING_STAIRS', VISIBLE_STAIRS: 'VISIBLE_STAIRS' } as const
export type StairType = (typeof StairType)[keyof typeof StairType]

export const StairDirection = {
  LEFT_LOW_AND_RIGHT_HIGH: 'LEFT_LOW_AND_RIGHT_HIGH',
  LEFT_HIGH_AND_RIGHT_LOW: 'LEFT_HIGH_AND_RIGHT_LOW',
} as const
export type StairDirection = (typeof StairDirection)[keyof typeof StairDirection]

/** On which side of its flight a landing lies, and at which end. */
export const StaircaseConnectTypeEnum = {
  LEFT_BOTTOM: 'LEFT_BOTTOM',
  RIGHT_BOTTOM: 'RIGHT_BOTTOM',
  LEFT_TOP: 'LEFT_TOP',
  RIGHT_TOP: 'RIGHT_TOP',
} as const
export type StaircaseConnectType = (typeof StaircaseConnectTypeEnum)[keyof typeof StaircaseConnectTypeEnum]

export const RailingType = { RAILING: 'RAILING', BREAST_BOARD: 'BREAST_BOARD', NONE: 'NONE' } as const
export type RailingType = (typeof RailingType)[keyof typeof RailingType]

/** How a flight is built: as one slab, on a thickened one, or of boards on beams. */
export const StairKind = { L: 'L', DELTA: 'delta', BEAM: 'beam' } as const
export type StairKind = (typeof StairKind)[keyof typeof StairKind]

/** Names of objects by place; an empty place keeps its number. */
export type Slots = readonly (string | null)[]

export interface FlightProps {
  drawingRatio: number
  /** Foot of the first riser. */
  position: Point
  hasLeftPlatform: boolean
  hasRightPlatform: boolean
  stairsType: StairType
  direction: StairDirection
  stairKind: StairKind
  stairwayHeight: number
  stairwayLength: number
  /** Of risers. There is one tread less. */
  stepCount: number
  stepWidth: number
  stepHeight: number
  leftPlatformWidth: number
  rightPlatformWidth: number
  plateThickness: number
  surfaceLayerThickness: number
  surfaceLayerId: string
  /** What it stands on, and what stands at its top. */
  connectIds: Slots
  /** A beam carries the edge of its upper landing. */
  stairStringer?: boolean
  stringerHeight?: number
  stringerWidth?: number
  stairThickness?: number
  stepBoardThickness?: number
  armrestHeight?: number
  armrestThickness?: number
  armrestExtensionDistance?: number
  railing?: RailingType
}

export const defaultFlight: FlightProps = {
  drawingRatio: 100,
  position: { x: 10_000, y: 10_000 },
  ...{ hasLeftPlatform: true, hasRightPlatform: true },
  stairsType: StairType.CUTTING_STAIRS,
  direction: StairDirection.LEFT_LOW_AND_RIGHT_HIGH,
  stairKind: StairKind.L,
  ...{ stairwayHeight: 1500, stairwayLength: 4830, stepCount: 10, stepWidth: 270, stepHeight: 150 },
  ...{ leftPlatformWidth: 1200, rightPlatformWidth: 1200, plateThickness: 120, surfaceLayerThickness: 0 },
  surfaceLayerId: '',
  connectIds: [],
}

export interface PanelProps {
  drawingRatio: number
  /** Left end of the surface. */
  position: Point
  platformWidth: number
  plateThickness: number
  surfaceLayerThickness: number
  /** Not any more once its flight was deleted. */
  hasRelatedSectionStaircase: boolean
  stairConnectType: StaircaseConnectType
  surfaceLayerId: string
  /** Its flight. */
  connectIds: Slots
}

export const defaultPanel: PanelProps = {
  drawingRatio: 100,
  position: { x: 0, y: 0 },
  ...{ platformWidth: 1200, plateThickness: 120, surfaceLayerThickness: 0, hasRelatedSectionStaircase: true },
  stairConnectType: StaircaseConnectTypeEnum.LEFT_BOTTOM,
  surfaceLayerId: '',
  connectIds: [],
}

export const isCutFlight = ({ stairsType }: FlightProps): boolean => stairsType === StairType.CUTTING_STAIRS

/** 1 when the flight rises to the right, else -1. */
export const riseOf = ({ direction }: Pick<FlightProps, 'direction'>): 1 | -1 =>
  direction === StairDirection.LEFT_HIGH_AND_RIGHT_LOW ? -1 : 1

export const opposite = (direction: StairDirection): StairDirection =>
  direction === StairDirection.LEFT_HIGH_AND_RIGHT_LOW
    ? StairDirection.LEFT_LOW_AND_RIGHT_HIGH
    : StairDirection.LEFT_HIGH_AND_RIGHT_LOW

export const isFlightCount = (count: number): boolean => Number.isInteger(count) && count >= 1 && count <= MAX_STEPS

const positive = (value: number, otherwise: number) => (value > 0 && Number.isFinite(value) ? value : otherwise)

/** A stored record may hold steps of no height, or more of them than anybody can draw. */
export function drawable<P extends FlightProps>(props: P): P {
  const { stepCount, stepWidth, stepHeight, plateThickness } = props
  if (isFlightCount(stepCount) && stepWidth > 0 && stepHeight > 0 && plateThickness > 0) return props
  const count = Math.max(1, Math.min(Math.round(positive(stepCount, 1)), MAX_STEPS))
  return {
    ...props,
    stepCount: count,
    stepWidth: positive(stepWidth, defaultFlight.stepWidth),
    stepHeight: positive(stepHeight, defaultFlight.stepHeight),
    plateThickness: positive(plateThickness, defaultFlight.plateThickness),
  }
}

/** Rise and length of the whole follow from the steps and the landings. */
export const withTotals = (props: FlightProps): FlightProps => ({
  ...props,
  stairwayHeight: props.stepCount * props.stepHeight,
  stairwayLength: (props.stepCount - 1) * props.stepWidth + props.leftPlatformWidth + props.rightPlatformWidth,
})
