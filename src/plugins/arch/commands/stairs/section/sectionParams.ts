/*
 * Defines the parameters of a stair in section, keeps them consistent while they are edited, and
 * turns them into flights and landing panels. An edited field goes through linkSection, which
 * gives back a complete new set of parameters or a refusal and doesn't alter the set it was given.
 * For drawing, footOf finds where the lowest flight begins for a pointer position, flightsOf
 * stacks the flights from there, and panelsOf adds the landings that seen flights at the ends
 * don't bring themselves. The field lists build on one another by position, so their order
 * matters.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, sub } from '#geometry/base/vec.ts'
import { panelPlace, panelType } from '../../../objects/stairs/section/joints.ts'
import type { FlightEnd } from '../../../objects/stairs/section/outline.ts'
import { topOf } from '../../../objects/stairs/section/profile.ts'
import {
  defaultFlight,
  type FlightProps,
  isCutFlight,
  isFlightCount,
  opposite,
  type PanelProps,
  RailingType,
  riseOf,
  StairDirection,
  StairType,
} from '../../../objects/stairs/section/sectionProps.ts'
import { isRefusal, NO_STAIR } from '../../../objects/stairs/refusal.ts'
import { countField, lengthField, type Link, switchField } from '../linked.ts'

/** Which point of the stair the pointer holds: an end of the lowest or the highest flight, or of the landing there. */
export const BasePtType = {
  BOTTOM_OUTER: 'BOTTOM_OUTER',
  BOTTOM_INNER: 'BOTTOM_INNER',
  TOP_INNER: 'TOP_INNER',
  TOP_OUTER: 'TOP_OUTER',
} as const
export type BasePtType = keyof typeof BasePtType
const basePoints = Object.values(BasePtType)
/**
 * Goes round: TOP_OUTER is followed by BOTTOM_OUTER.
 */
export const nextBasePoint = (type: BasePtType): BasePtType =>
  basePoints[(basePoints.indexOf(type) + 1) % basePoints.length]

type FlightKeys =
  | ('stairsType' | 'direction' | 'stairwayHeight' | 'stairwayLength' | 'stepCount' | 'stepWidth' | 'stepHeight')
  | ('leftPlatformWidth' | 'rightPlatformWidth' | 'hasLeftPlatform' | 'hasRightPlatform' | 'plateThickness')
  | ('surfaceLayerThickness' | 'stairStringer' | 'stringerHeight' | 'stringerWidth')
  | ('armrestHeight' | 'armrestThickness' | 'armrestExtensionDistance' | 'railing')

/**
 * One flat set for the whole stair. The flight values in it are copied into every flight, while
 * the others steer the number of flights, the hatches, the panel and the placing.
 */
export interface SectionParams extends Required<Pick<FlightProps, FlightKeys>> {
  runCount: number
  hasHatch: boolean
  hatchScale: number
  basePtType: BasePtType
  /** Whether the panel shows them all. */
  hasDetails: boolean
  /** The next stair goes on where this one ends. */
  automaticSteering: boolean
}

type Key = Extract<keyof SectionParams, string>
/**
 * The first name is the default, so the order of the names decides what a new stair starts with.
 */
const choice = (field: Key, message: string, names: readonly string[]): ParamField<SectionParams> => ({
  ...{ field, message, kind: 'select', default: names[0] },
  options: names.map((value) => ({ value, message: `arch.section.${value}` })),
})
/**
 * Lengths are at least 1 unless told otherwise; the finish and the reach of the armrest may be 0.
 */
const length = (field: Key, message: string, value: number, min = 1) => ({
  ...lengthField<SectionParams>(field, message, value),
  min,
})
const toggle = (field: Key, message: string, value = false) => switchField<SectionParams>(field, message, value)

const { stairwayHeight, stairwayLength, stepCount, stepWidth, stepHeight, plateThickness } = defaultFlight
const { leftPlatformWidth, rightPlatformWidth } = defaultFlight
const hasBeam = ({ stairStringer }: SectionParams) => stairStringer
const hasArmrest = ({ railing }: SectionParams) => railing !== RailingType.NONE

/** What a flight that stands in the drawing can be given as well. */
export const flightFields: readonly ParamField<SectionParams>[] = [
  choice('stairsType', 'arch.section.flightType', Object.values(StairType)),
  choice('direction', 'arch.section.direction', Object.values(StairDirection)),
  length('stairwayHeight', 'arch.section.flightHeight', stairwayHeight),
  length('stairwayLength', 'arch.section.stairwayLengthField', stairwayLength),
  countField('stepCount', 'arch.stair.stepNum', stepCount),
  length('stepWidth', 'arch.stair.stepWidth', stepWidth),
  length('stepHeight', 'arch.stair.stepHeight', stepHeight),
  toggle('hasLeftPlatform', 'arch.section.leftLanding', true),
  length('leftPlatformWidth', 'arch.section.itsDepth', leftPlatformWidth),
  toggle('hasRightPlatform', 'arch.section.rightLanding', true),
  length('rightPlatformWidth', 'arch.section.itsDepth', rightPlatformWidth),
  length('plateThickness', 'arch.sectionStair.slab', plateThickness),
  length('surfaceLayerThickness', 'arch.sectionStair.finish', 0, 0),
  toggle('stairStringer', 'arch.section.beams'),
  { ...length('stringerHeight', 'arch.sectionStair.beamHeight', 350), when: hasBeam },
  { ...length('stringerWidth', 'arch.sectionStair.beamWidth', 200), when: hasBeam },
]

/**
 * Taken apart by position: the type is left out because sectionFields has its own with another
 * label, and the direction is put before the switch for details. A field added at the front of
 * flightFields would shift both.
 */
const [, direction, ...steps] = flightFields
const details: readonly ParamField<SectionParams>[] = [
  ...steps,
  choice('railing', 'arch.section.railing', Object.values(RailingType)),
  { ...length('armrestHeight', 'arch.section.armrestHeight', 900), when: hasArmrest },
  { ...length('armrestThickness', 'arch.section.armrestThickness', 60), when: hasArmrest },
  { ...length('armrestExtensionDistance', 'arch.section.armrestReach', 0, 0), when: hasArmrest },
  toggle('hasHatch', 'arch.section.hatch', true),
  { ...countField<SectionParams>('hatchScale', 'arch.section.hatchScale', 20), when: ({ hasHatch }) => hasHatch },
]

export const sectionFields: readonly ParamField<SectionParams>[] = [
  countField('runCount', 'arch.section.runCount', 2),
  choice('stairsType', 'arch.section.stairsType', Object.values(StairType)),
  direction,
  toggle('hasDetails', 'arch.section.details', true),
  ...details.map((field) => ({
    ...field,
    // A field without a condition of its own yields undefined here, which counts as shown; only an
    // explicit false hides it.
    when: (params: SectionParams) => params.hasDetails && field.when?.(params) !== false,
  })),
  choice('basePtType', 'arch.section.basePoint', basePoints),
  toggle('automaticSteering', 'arch.section.automaticSteering'),
]

/** More steps than a tower has only keep the program busy. */
const MOST_STEPS = 5000
/**
 * Least depth of a tread that may result when a new height is spread over an unchanged length.
 */
const NARROWEST = 10

const landings = (params: SectionParams) => params.leftPlatformWidth + params.rightPlatformWidth
/**
 * A flight has one tread less than it has steps: 10 steps of 300 with landings of 1200 on both
 * sides give 9 * 300 + 2400 = 5100.
 */
const withLength = (params: SectionParams): SectionParams => ({
  ...params,
  stairwayLength: (params.stepCount - 1) * params.stepWidth + landings(params),
})

/** What isn't taken by the steps is shared by the landings. Nothing when they would be narrower than a tread. */
export function withStairwayLength(params: SectionParams, typed: number): SectionParams | undefined {
  const { stepCount: count, stepWidth: tread } = params
  const whole = Math.floor(typed)
  // Room for count - 1 treads and two landings of at least one tread each.
  if (whole < (count + 1) * tread) return undefined
  // With 10 steps of 300, a typed 5000.7 becomes 5000, and each landing gets (5000 - 2700) / 2 =
  // 1150.
  const width = Math.floor((whole - (count - 1) * tread) / 2)
  return { ...params, stairwayLength: whole, leftPlatformWidth: width, rightPlatformWidth: width }
}

export const linkSection: Link<SectionParams> = (params, field, value) => {
  const next = linked(params, field, value)
  // Checked on the result, so it covers a change of runCount as well as one of the steps: 2
  // flights of 2500 steps still pass, 2 of 2501 don't.
  const isTooMuch = !isRefusal(next) && (next.runCount ?? 1) * next.stepCount > MOST_STEPS
  return isTooMuch ? { refused: 'arch.section.tooMany' } : next
}

/** Steps are whole millimetres high and deep. */
const linked: Link<SectionParams> = (params, field, value) => {
  // Not a number for fields such as the type or the direction; those end in the default case,
  // which stores the value itself.
  const number = Number(value)
  const { stairwayHeight: height, stairwayLength: whole } = params
  switch (field) {
    case 'stairwayLength':
      return withStairwayLength(params, number) ?? { refused: 'arch.section.tooShort' }
    // The length and the landings stay, the steps adapt. From steps of 150 and a length of 5100
    // with 2400 of landings, a height of 1600 gives 11 steps, treads of 2700 / 10 = 270 and risers
    // of 145.
    case 'stairwayHeight': {
      // The small amount taken off keeps a division that comes out a hair above a whole number
      // from adding a step.
      const count = Math.ceil(number / params.stepHeight - 1e-9)
      if (!isFlightCount(count)) return NO_STAIR
      // A single step has no tread between landings, and dividing by count - 1 would fail, so the
      // old depth stays.
      const tread = count > 1 ? Math.floor((whole - landings(params)) / (count - 1)) : params.stepWidth
      if (tread < NARROWEST) return { refused: 'arch.section.tooShort' }
      const rise = Math.max(1, Math.round(number / count))
      return { ...params, stairwayHeight: number, stepCount: count, stepHeight: rise, stepWidth: tread }
    }
    case 'stepCount':
    case 'stepHeight': {
      // The height stays and the length follows. For a height of 1500, a typed riser of 170 gives
      // 9 steps, and the riser is stored as 167, not as typed.
      const count = field === 'stepCount' ? number : Math.ceil(height / number - 1e-9)
      // Risers under one millimetre are refused along with counts that isFlightCount rejects.
      if (!isFlightCount(count) || height / count < 1) return NO_STAIR
      return withLength({ ...params, stepCount: count, stepHeight: Math.round(height / count) })
    }
    case 'stepWidth':
    case 'leftPlatformWidth':
    case 'rightPlatformWidth':
      // The number of steps stays, so the stairwell gets longer or shorter.
      return withLength({ ...params, [field]: number })
    default:
      return { ...params, [field]: value }
  }
}

const otherType = (type: StairType): StairType =>
  type === StairType.CUTTING_STAIRS ? StairType.VISIBLE_STAIRS : StairType.CUTTING_STAIRS

/** The stair that goes on from this one: after an odd number of flights it rises the other way. */
export const steered = (params: SectionParams): Partial<SectionParams> =>
  params.automaticSteering && params.runCount % 2
    ? { stairsType: otherType(params.stairsType), direction: opposite(params.direction) }
    : {}

/** In the order in which they are climbed; cut and seen ones by turns. Only cut ones bring landings along. */
export function flightsOf(params: SectionParams, foot: Point, surfaceLayerId: string): FlightProps[] {
  // These belong to the stair as a whole and are taken out so that they don't end up in the
  // properties of a flight.
  const {
    runCount,
    hasHatch: _h,
    hatchScale: _s,
    basePtType: _b,
    hasDetails: _d,
    automaticSteering: _a,
    ...own
  } = params
  const flights: FlightProps[] = []
  for (let i = 0; i < runCount; i++) {
    // Each flight begins where the one before it ends, so they have to be made from the bottom up.
    const last = flights.at(-1)
    // Three flights that start with a cut one are cut, seen and cut again, and the middle one
    // rises the other way.
    const stairsType = i % 2 ? otherType(params.stairsType) : params.stairsType
    const isCut = stairsType === StairType.CUTTING_STAIRS
    flights.push({
      ...defaultFlight,
      ...own,
      surfaceLayerId,
      stairsType,
      direction: i % 2 ? opposite(params.direction) : params.direction,
      position: last ? topOf(last) : foot,
      hasLeftPlatform: isCut && params.hasLeftPlatform,
      hasRightPlatform: isCut && params.hasRightPlatform,
      connectIds: [],
    })
  }
  return flights
}

/** Depth of the landing at an end of a flight, towards the side on which it lies; 0 when there is none. */
function landingAt(params: SectionParams, flight: FlightProps, end: FlightEnd): number {
  // The foot of a flight that rises to the right lies on the left, and so does the top of one that
  // rises to the left.
  const isLeft = (riseOf(flight) === 1) === (end === 'foot')
  if (isLeft) return params.hasLeftPlatform ? -params.leftPlatformWidth : 0
  return params.hasRightPlatform ? params.rightPlatformWidth : 0
}

/** Where the lowest flight begins when the pointer is at a place. */
export function footOf(params: SectionParams, pointer: Point): Point {
  // Laid out from the origin first, to learn how far the held point is from the foot; that offset
  // is then taken off the pointer.
  const flights = flightsOf(params, { x: 0, y: 0 }, '')
  const { basePtType: type } = params
  const isTop = type === BasePtType.TOP_INNER || type === BasePtType.TOP_OUTER
  const isOuter = type === BasePtType.BOTTOM_OUTER || type === BasePtType.TOP_OUTER
  const flight = isTop ? flights[flights.length - 1] : flights[0]
  const inner = isTop ? topOf(flight) : flight.position
  const depth = isOuter ? landingAt(params, flight, isTop ? 'top' : 'foot') : 0
  // A landing of 1200 to the left of the foot has depth -1200, so with BOTTOM_OUTER the foot lies
  // 1200 to the right of the pointer.
  return sub(pointer, add(inner, { x: depth, y: 0 }))
}

/** Below and above the stair, beside flights that bring none of their own. */
export function panelsOf(params: SectionParams, flights: readonly FlightProps[]): { props: PanelProps; at: number }[] {
  // With a single flight both entries mean that flight, once at each end.
  const ends: [number, FlightEnd][] = [
    [0, 'foot'],
    [flights.length - 1, 'top'],
  ]
  return ends.flatMap(([at, end]) => {
    const flight = flights[at]
    const depth = Math.abs(landingAt(params, flight, end))
    // A cut flight draws its own landings, and a landing that is switched off needs no panel.
    if (isCutFlight(flight) || !depth) return []
    const { drawingRatio, surfaceLayerThickness, surfaceLayerId, plateThickness } = flight
    const props: PanelProps = {
      ...{ drawingRatio, surfaceLayerThickness, surfaceLayerId, plateThickness, platformWidth: depth },
      position: panelPlace(flight, end),
      stairConnectType: panelType(flight, end),
      hasRelatedSectionStaircase: true,
      connectIds: [],
    }
    // The index tells the caller which flight the panel has to be joined to.
    return [{ props, at }]
  })
}
