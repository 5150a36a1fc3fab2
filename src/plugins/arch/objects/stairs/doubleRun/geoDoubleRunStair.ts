/*
 * Computes the plan of a stair whose two parallel runs meet at a landing, as functions over one
 * set of properties. The frame has x = 0 at the left side of the stairwell and y = 0 at the upper
 * edge of the landing, so runs lie at negative y. `bothRuns` places the runs; the line of cut, the
 * handrails and the walking arrows are derived from them, while `omissions` decides what a first
 * floor leaves out. `changedDoubleRun` turns an edit into new properties or a refusal and leaves
 * its input unaltered.
 */
import type { Point } from '#geometry/base/types.ts'
import { add, clamp, distance, midPoint, pointTowards, sub } from '#geometry/base/vec.ts'
import { type Cut, type CutRatios, isStepCount, type KeptPart, ratiosAtStep, stepsIn } from '../cut.ts'
import type { HandrailProps } from '../handrail/handrail.ts'
import { NO_STAIR, NO_STEPS, type Refusal } from '../refusal.ts'
import { cutOf, defaultLineStair, type LineStairProps, runLength, StoreyType } from '../straight/geoLineStair.ts'

export interface DoubleRunProps {
  storeyType: number
  /**
   * `withBench` keeps this equal to 2 * `benchWidth` + `wellWidth`: 2600 = 2 * 1200 + 200 by
   * default.
   */
  ladderRoomWidth: number
  benchWidth: number
  wellWidth: number
  /**
   * Without it a first floor shows the first run alone, even when the cut lies in the second.
   */
  isOrNoStairLanding: boolean
  platformWidth: number
  /**
   * Depth of the landing at the left run, which sets where that run ends; the right side may
   * differ.
   */
  leftPlatformWidth: number
  rightPlatformWidth: number
  platformThickness: number
  stairLandingType: unknown
  /** Whether the first run is the right one. */
  upStairPosition: boolean
  stairHeight: number
  /**
   * Stays the sum of `oneRunStepNum` and `twoRunStepNum` through the changes of step counts below.
   */
  stepSum: number
  oneRunStepNum: number
  twoRunStepNum: number
  /**
   * Follows from `stairHeight / stepSum`, 3000 / 20 = 150 by default.
   */
  stepHeight: number
  stepWidth: number
  /** From the foot of the first run. */
  numberOfCuttingSteps: number
  /**
   * Counts only together with `rightCutRatio`; if either is missing, both are derived from
   * `numberOfCuttingSteps`.
   */
  leftCutRatio?: number
  rightCutRatio?: number
  handrailWidth: number
  handrailContinue: boolean
  outerHandrail: boolean
  /**
   * How far the handrails reach past the front edge of the landing, over the landing.
   */
  angleHandrailExtension: number
  /**
   * Lengthens the handrails below the feet of the runs.
   */
  handrailExtendsBetweenFloor: number
  /** Whether arrows show the way. */
  upStairDirection: boolean
  upText: string
  downText: string
  textStyleId?: string
  /** Of the arrows, which have the size of paper. */
  drawingRatio?: number
  /** By which they are read, in degrees. */
  drawingRotate?: number
}

export const defaultDoubleRun: DoubleRunProps = {
  ...{ storeyType: StoreyType.MIDDLE, ladderRoomWidth: 2600, benchWidth: 1200, wellWidth: 200 },
  ...{ isOrNoStairLanding: true, platformWidth: 1500, leftPlatformWidth: 1500, rightPlatformWidth: 1500 },
  ...{ platformThickness: 100, stairLandingType: 0, upStairPosition: false },
  ...{ stairHeight: 3000, stepSum: 20, oneRunStepNum: 10, twoRunStepNum: 10, stepHeight: 150, stepWidth: 270 },
  ...{ numberOfCuttingSteps: 6, handrailWidth: 60, handrailContinue: true, outerHandrail: false },
  ...{ angleHandrailExtension: 100, handrailExtendsBetweenFloor: 0, upStairDirection: true },
  ...{ upText: 'UP', downText: 'DN' },
}

export interface PlacedRun {
  isRight: boolean
  /**
   * Lower left corner of the run, in the frame of the stair.
   */
  position: Point
  props: LineStairProps
}
export interface PlacedHandrail {
  position: Point
  props: HandrailProps
}

/**
 * The last step of the first run still belongs to it: with 10 steps there, a cut at 10 lies in the
 * first run and one at 11 in the second.
 */
export const isCutInFirstRun = ({ oneRunStepNum, numberOfCuttingSteps }: DoubleRunProps): boolean =>
  oneRunStepNum >= numberOfCuttingSteps
/** The side of the run with the line of cut. */
export const isCutOnRight = (props: DoubleRunProps): boolean => props.upStairPosition === isCutInFirstRun(props)

/** The second run is climbed from the landing on. */
export function ratiosByStep(props: DoubleRunProps): CutRatios {
  const { oneRunStepNum: one, twoRunStepNum: two, numberOfCuttingSteps: step, stepWidth } = props
  return isCutInFirstRun(props) ? ratiosAtStep(one, step, stepWidth) : ratiosAtStep(two, two + step - one, stepWidth)
}
export function cutRatiosOf(props: DoubleRunProps): CutRatios {
  const { leftCutRatio, rightCutRatio } = props
  return leftCutRatio === undefined || rightCutRatio === undefined
    ? ratiosByStep(props)
    : { leftCutRatio, rightCutRatio }
}

/** What is seen: on a first floor nothing behind the cut. */
export function omissions(props: DoubleRunProps) {
  const { storeyType, upStairPosition, isOrNoStairLanding } = props
  const isFirst = storeyType === StoreyType.FIRST
  // Handrails depend on the cut alone, runs also on the landing: with the cut in the second run
  // and no landing, just the first run is shown while neither inside handrail is left out.
  const isRail = isFirst && isCutInFirstRun(props)
  const isRun = isFirst && (isCutInFirstRun(props) || !isOrNoStairLanding)
  return {
    onlyLeftInsideHandrail: isRail && !upStairPosition,
    onlyRightInsideHandrail: isRail && upStairPosition,
    onlyLeftLineStair: isRun && !upStairPosition,
    onlyRightLineStair: isRun && upStairPosition,
  }
}

/**
 * The second run is climbed away from the landing, so of a cut second run a first floor keeps the
 * upper part in plan, next to the landing. Of a cut first run it keeps the part at the foot. Other
 * storeys keep both sides of the line.
 */
export function handrailCutType(props: DoubleRunProps): KeptPart {
  if (props.storeyType !== StoreyType.FIRST) return 'both'
  return isCutInFirstRun(props) ? 'bottom' : 'top'
}

/** The left and the right run, whether they are seen or not. */
export function bothRuns(props: DoubleRunProps): [PlacedRun, PlacedRun] {
  const { upStairPosition, benchWidth, ladderRoomWidth, handrailWidth, outerHandrail, stepWidth, stepHeight } = props
  const run = (isRight: boolean): PlacedRun => {
    // The first run lies on the right exactly when `upStairPosition` is set, so comparing the two
    // flags picks its step count; the other side gets that of the second run.
    const stepNum = isRight === upStairPosition ? props.oneRunStepNum : props.twoRunStepNum
    // Later spreads win over `defaultLineStair`. Just the run with the line of cut receives ratios
    // and a kept part; spreading `false` for the other adds nothing. The height comes from the
    // run's own steps, 10 * 150 = 1500 by default.
    const flight: LineStairProps = {
      ...defaultLineStair,
      ...{ stepNum, stepWidth, stepHeight, handrailWidth, outerHandrail, width: benchWidth },
      ...{ height: stepNum * stepHeight, type: props.storeyType, relevanceHandrail: true },
      stairType: isRight ? 'two' : 'one',
      // The handrail draws the edge beside the well.
      againstWall: handrailWidth ? (isRight ? 'left' : 'right') : '',
      ...(isRight === isCutOnRight(props) && { ...cutRatiosOf(props), keptPart: handrailCutType(props) }),
    }
    const depth = isRight ? props.rightPlatformWidth : props.leftPlatformWidth
    const x = isRight ? ladderRoomWidth - benchWidth : 0
    // A run hangs below its own side of the landing, so with unequal depths or step counts the two
    // feet may lie at different heights. By default the right run begins at x = 2600 - 1200 =
    // 1400.
    return { isRight, position: { x, y: -depth - runLength(flight) }, props: flight }
  }
  // Left before right: `cutLineOf` and `stepAt` index this pair with `Number(...)` of a flag for
  // the right side, and `walkingPaths` reverses it.
  return [run(false), run(true)]
}

export function shownRuns(props: DoubleRunProps): PlacedRun[] {
  const [left, right] = bothRuns(props)
  const { onlyLeftLineStair, onlyRightLineStair } = omissions(props)
  // A run that is shown alone is the first one, on whichever side it lies.
  if (onlyLeftLineStair) return [left]
  return onlyRightLineStair ? [right] : [left, right]
}

/** In the frame of the stair; none on a top floor. */
export function cutLineOf(props: DoubleRunProps): Cut | undefined {
  const run = bothRuns(props)[Number(isCutOnRight(props))]
  // The cut comes in the frame of the run. Adding the position is enough to move it to that of the
  // stair, as the runs are shifted but not turned.
  const cut = cutOf(run.props)
  return cut && { start: add(run.position, cut.start), end: add(run.position, cut.end) }
}

// ----- handrails -----

/** Where the inside handrails begin, seen from the upper edge. */
export function insideFoot(props: DoubleRunProps): number {
  // Heights are negative, so the minimum is the lowest foot. Both inside handrails start level
  // there, even if one run is shorter; a run that is left out doesn't count.
  const feet = shownRuns(props).map(({ position }) => position.y)
  return Math.min(...feet) - props.handrailExtendsBetweenFloor
}

/**
 * Shared by inside and outside handrails. `position` is the foot and `top` the y of the upper end,
 * both in the frame of the stair, so the length is their difference. A continuous strip stands
 * beside both runs and therefore takes the cut whichever side it is on.
 */
function handrail(props: DoubleRunProps, position: Point, top: number, isRight: boolean, isContinuous = false) {
  const cut = cutLineOf(props)
  const isCut = cut && (isContinuous || isRight === isCutOnRight(props))
  const { leftPlatformWidth: left, rightPlatformWidth: right, upStairPosition } = props
  // The `up` width is the depth of the landing beside the first run, the `down` width that beside
  // the second. Subtracting the position moves the cut into the frame of the handrail.
  const own: HandrailProps = {
    handrailWidth: props.handrailWidth,
    handrailLength: top - position.y,
    handrailContinue: isContinuous,
    wellWidth: props.wellWidth,
    storeyType: props.storeyType,
    upStairStepNum: props.oneRunStepNum,
    numberOfCuttingSteps: props.numberOfCuttingSteps,
    upPlatformStairWidth: upStairPosition ? right : left,
    downPlatformStairWidth: upStairPosition ? left : right,
    handrailExtendsBetweenFloor: props.handrailExtendsBetweenFloor,
    cutType: handrailCutType(props),
    ...(isCut && { cut: { start: sub(cut.start, position), end: sub(cut.end, position) } }),
  }
  return { position, props: own }
}

/**
 * The order of the tests matters: a first floor cut in the first run gets a single strip even when
 * `handrailContinue` is set. Otherwise a continuous strip takes the left place and spans the well:
 * by default it covers 1140 to 1140 + 200 + 2 * 60 = 1460, where the right strip would end too.
 */
export function insideHandrails(props: DoubleRunProps): PlacedHandrail[] {
  const { benchWidth, handrailWidth, ladderRoomWidth, leftPlatformWidth, rightPlatformWidth } = props
  const { onlyLeftInsideHandrail, onlyRightInsideHandrail } = omissions(props)
  const y = insideFoot(props)
  // The shallower side decides, so both strips end level: 100 - 1500 = -1400 by default, which is
  // 100 past the edge of the landing.
  const top = props.angleHandrailExtension - Math.min(leftPlatformWidth, rightPlatformWidth)
  const left = { x: benchWidth - handrailWidth, y }
  const right = { x: ladderRoomWidth - benchWidth, y }
  if (onlyLeftInsideHandrail) return [handrail(props, left, top, false)]
  if (onlyRightInsideHandrail) return [handrail(props, right, top, true)]
  if (props.handrailContinue) return [handrail(props, left, top, false, true)]
  return [handrail(props, left, top, false), handrail(props, right, top, true)]
}

/**
 * Unlike the inside ones, each outside handrail begins at the foot of its own run and ends by the
 * depth of its own side. Both are computed in the order left, right before an unseen one is
 * dropped.
 */
export function outsideHandrails(props: DoubleRunProps): PlacedHandrail[] {
  if (!props.outerHandrail) return []
  const { ladderRoomWidth, handrailWidth, angleHandrailExtension: extension } = props
  const { onlyLeftInsideHandrail, onlyRightInsideHandrail } = omissions(props)
  const [left, right] = bothRuns(props).map(({ isRight, position }) => {
    const y = position.y - props.handrailExtendsBetweenFloor
    const depth = isRight ? props.rightPlatformWidth : props.leftPlatformWidth
    return handrail(props, { x: isRight ? ladderRoomWidth - handrailWidth : 0, y }, extension - depth, isRight)
  })
  if (onlyLeftInsideHandrail) return [left]
  return onlyRightInsideHandrail ? [right] : [left, right]
}

// ----- the way up and down -----

/** Arrows end short of the cut, whose zigzag would cross their heads. */
const BEFORE_CUT = 350
/** They begin before the first step, where their texts have room. */
const TAIL = 800
/**
 * Moves the first point down by `TAIL`, so a path given here has to start at a foot and head
 * upwards.
 */
const withTail = ([{ x, y }, ...rest]: readonly Point[]): Point[] => [{ x, y: y - TAIL }, ...rest]

/**
 * Returns the first `length` units of a polyline: whole segments are copied while they fit, and
 * the last is shortened. With segments of 3000 and 1400, a length of 3500 ends 500 into the
 * second. A length beyond the end gives the whole path.
 */
function headOf(points: readonly Point[], length: number): Point[] {
  const path = [points[0]]
  let left = length
  for (const [i, to] of points.slice(1).entries()) {
    const size = distance(points[i], to)
    if (left <= size) return [...path, pointTowards(points[i], to, left)]
    left -= size
    path.push(to)
  }
  return path
}
const lengthOf = (points: readonly Point[]): number =>
  points.slice(1).reduce((sum, to, i) => sum + distance(points[i], to), 0)

/** Up from the foot of the first run, and down from that of the second one, each as far as it is seen. */
export function walkingPaths(props: DoubleRunProps): { up?: Point[]; down?: Point[] } {
  const runs = bothRuns(props)
  const [first, second] = props.upStairPosition ? runs.toReversed() : runs
  const middle = ({ position, props: { width } }: PlacedRun) => position.x + width / 2
  // Halfway into the shallower side, so that the crossing stays on the landing at both runs: -1500
  // / 2 = -750 by default.
  const landing = -Math.min(props.leftPlatformWidth, props.rightPlatformWidth) / 2
  // The whole climb in plan: up the first run, across the landing and back towards the foot of the
  // second. Reversed, it is the way down.
  const way = [
    { x: middle(first), y: first.position.y },
    { x: middle(first), y: landing },
    { x: middle(second), y: landing },
    { x: middle(second), y: second.position.y },
  ]
  const cut = cutLineOf(props)
  // Without a line of cut there is nothing to stop at, and one arrow leads down the whole way.
  if (!cut) return { down: withTail(way.toReversed()) }
  const height = midPoint(cut.start, cut.end).y
  const isFirst = isCutInFirstRun(props)
  const whole = lengthOf(way)
  // Distance climbed up to the middle of the cut. In the second run climbing lowers y, so the
  // stretch from the cut to the foot is taken off the whole length.
  const at = isFirst ? height - first.position.y : whole - (height - second.position.y)
  // With the second run left out, the arrow shouldn't go on over the landing. `BEFORE_CUT` is
  // added because `upTo` takes it off again: a run longer than 350 is followed to its end at most.
  const seen = shownRuns(props).length > 1 ? at : Math.min(at, runLength(first.props) + BEFORE_CUT)
  // `TAIL` is added because `withTail` has lengthened the path at its start. A short way keeps at
  // least its half: 1000 gives 800 + 650, but 400 gives 800 + 200.
  const upTo = (length: number) => TAIL + Math.max(length / 2, length - BEFORE_CUT)
  const up = headOf(withTail(way), upTo(seen))
  return props.storeyType === StoreyType.FIRST
    ? { up }
    : { up, down: headOf(withTail(way.toReversed()), upTo(whole - at)) }
}

// ----- changes -----

export function withStepSum(props: DoubleRunProps, stepSum: number): DoubleRunProps | undefined {
  // An odd sum gives the extra step to the second run: 21 becomes 10 and 11, with steps 3000 / 21
  // high. The step of the cut and its ratios stay as they were, so the caller has to bring them up
  // to date.
  if (!isStepCount(stepSum)) return undefined
  const oneRunStepNum = Math.floor(stepSum / 2)
  const stepHeight = props.stairHeight / stepSum
  return { ...props, stepSum, oneRunStepNum, twoRunStepNum: stepSum - oneRunStepNum, stepHeight }
}

/**
 * Changes one run and lets the sum follow while the stair keeps its height: 12 and 10 steps give
 * 22, each 3000 / 22 high. `changedDoubleRun` treats the same two counts differently and keeps the
 * sum.
 */
export function withRunSteps(props: DoubleRunProps, isFirst: boolean, steps: number): DoubleRunProps | undefined {
  const [one, two] = isFirst ? [steps, props.twoRunStepNum] : [props.oneRunStepNum, steps]
  if (!isStepCount(steps) || !isStepCount(one + two)) return undefined
  const stepHeight = props.stairHeight / (one + two)
  return { ...props, oneRunStepNum: one, twoRunStepNum: two, stepSum: one + two, stepHeight }
}

/** Runs and well share the width of the stairwell. */
export function withBench(props: DoubleRunProps, benchWidth: number): DoubleRunProps | undefined {
  // The well takes what the runs leave. A well of 0 is accepted, a negative one isn't: in 2600,
  // runs of 1300 fit and runs of 1301 don't.
  const wellWidth = props.ladderRoomWidth - 2 * benchWidth
  return benchWidth > 0 && wellWidth >= 0 ? { ...props, benchWidth, wellWidth } : undefined
}

/**
 * Accepts 1 to `stepSum - 1`. Stored ratios are overwritten, as `cutRatiosOf` would otherwise go
 * on preferring the old line.
 */
export function withCutStep(props: DoubleRunProps, step: number): DoubleRunProps | undefined {
  if (!Number.isInteger(step) || step < 1 || step >= props.stepSum) return undefined
  const next = { ...props, numberOfCuttingSteps: step }
  return { ...next, ...ratiosByStep(next) }
}

/** The smaller side takes the new depth, or both when they are alike. */
export function withPlatform(props: DoubleRunProps, platformWidth: number): DoubleRunProps {
  // The panel of a new stair has one depth for both.
  const { platformWidth: depth, leftPlatformWidth: left = depth, rightPlatformWidth: right = depth } = props
  // Depths of 1500 and 1800 with a new depth of 1200 become 1200 and 1800; at 1500 and 1500 both
  // tests hold and both sides change.
  return {
    ...props,
    platformWidth,
    leftPlatformWidth: left <= right ? platformWidth : left,
    rightPlatformWidth: right <= left ? platformWidth : right,
  }
}

/**
 * Keys that are multiplied when the stair is scaled. Step counts, ratios and the settings of texts
 * and arrows stay out; a new property that is a length has to be added here.
 */
const lengths = [
  ...(['ladderRoomWidth', 'benchWidth', 'wellWidth', 'platformWidth', 'leftPlatformWidth'] as const),
  ...(['rightPlatformWidth', 'platformThickness', 'stairHeight', 'stepHeight', 'stepWidth'] as const),
  ...(['handrailWidth', 'angleHandrailExtension', 'handrailExtendsBetweenFloor'] as const),
]
export const scaledDoubleRun = (props: DoubleRunProps, factor: number): DoubleRunProps => ({
  ...props,
  // The cut is slanted by lengths that don't grow with the steps.
  ...cutRatiosOf(props),
  ...Object.fromEntries(lengths.map((key) => [key, props[key] * factor])),
})

/** The line of cut lies at its step again. */
const withCut = (props: DoubleRunProps): DoubleRunProps => ({ ...props, ...ratiosByStep(props) })

/** Both runs share the steps and the stairwell. */
export function changedDoubleRun(props: DoubleRunProps, key: string, value: unknown): DoubleRunProps | Refusal {
  // May be NaN for a text; a key without a case of its own stores `value` as given instead.
  const number = Number(value)
  const { stepSum, stairHeight, ladderRoomWidth, numberOfCuttingSteps } = props
  // Turns the `undefined` of `withBench` into a refusal that carries its reason.
  const benchOr = (next?: DoubleRunProps) => next ?? { refused: 'noun.dRunStair.noAllowBenchWidth' }
  switch (key) {
    case 'stairHeight':
      // The number of steps stays, so their height takes up the change.
      return { ...props, stairHeight: number, stepHeight: number / stepSum }
    case 'stepSum':
    case 'stepHeight': {
      // A wanted step height is first turned into a count, and the height is then computed again
      // from that, so it may differ from the number entered.
      const next = withStepSum(props, key === 'stepSum' ? number : stepsIn(stairHeight, number))
      // The first run gets the smaller half, so a sum of 3 would leave it 1 step and is refused.
      if (!next || next.oneRunStepNum < 2) return NO_STAIR
      // A smaller sum may fall below the old cut: with the cut at 15 and a new sum of 12, it moves
      // to 11.
      return withCut({ ...next, numberOfCuttingSteps: Math.min(numberOfCuttingSteps, next.stepSum - 1) })
    }
    case 'oneRunStepNum':
    case 'twoRunStepNum': {
      // The sum stays and the other run gives or takes: of 20 steps, 12 in one run leave 8 for the
      // other.
      const other = stepSum - number
      if (!isStepCount(number) || !isStepCount(other)) return NO_STEPS
      const [oneRunStepNum, twoRunStepNum] = key === 'oneRunStepNum' ? [number, other] : [other, number]
      return withCut({ ...props, oneRunStepNum, twoRunStepNum })
    }
    case 'numberOfCuttingSteps':
      return withCutStep(props, number) ?? NO_STEPS
    case 'stepWidth':
      // The ratios depend on the step width as well, so they are derived again.
      return withCut({ ...props, stepWidth: number })
    case 'benchWidth':
      return benchOr(withBench(props, number))
    case 'wellWidth':
      // Solves the sum in `withBench` for the runs: a well of 300 in 2600 gives (2600 - 300) / 2 =
      // 1150 each.
      return benchOr(withBench(props, (ladderRoomWidth - number) / 2))
    case 'ladderRoomWidth':
      // The runs keep their width and the well takes the difference; a stairwell too narrow for
      // both runs is refused.
      return benchOr(withBench({ ...props, ladderRoomWidth: number }, props.benchWidth))
    case 'platformWidth':
      return withPlatform(props, number)
    default:
      return { ...props, [key]: value }
  }
}

/** The step of the whole stair at a height of one of its runs. */
export function stepAt(props: DoubleRunProps, { x, y }: Point): number {
  const isRight = x > props.ladderRoomWidth / 2
  const { position, props: flight } = bothRuns(props)[Number(isRight)]
  // Counts from the foot of the run in plan. Points beyond either end are held to the nearest
  // step, so a run of 10 gives 1 to 9.
  const step = clamp(Math.ceil((y - position.y) / flight.stepWidth), 1, Math.max(1, flight.stepNum - 1))
  // The second run is climbed towards its foot, so its count is turned round: with 10 and 10
  // steps, the third from the foot is step 10 + 10 - 3 = 17.
  return isRight === props.upStairPosition ? step : props.oneRunStepNum + flight.stepNum - step
}
