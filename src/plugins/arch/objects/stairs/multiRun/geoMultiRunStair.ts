/*
 * Lays out a stair along a base polyline whose segments are tagged as runs or landings. The
 * polyline is offset to a second edge, the steps are shared out over the tagged segments, and a
 * straight stair is placed on each segment that got some. Counting steps from the start finds the
 * run with the line of cut. `getEntities` then collects the runs and the edges of the landings,
 * without what a first floor leaves out. Nothing is cached, so the methods compute the layout anew
 * on each call.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import {
  add,
  along,
  copyPoint,
  distance,
  dot,
  leftNormal,
  midPoint,
  mul,
  rotateVector,
  samePoint,
  sub,
  unit,
} from '#geometry/base/vec.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { type CutRatios, linesAlong, ratiosAtStep, stepsIn } from '../cut.ts'
import {
  cutOf,
  defaultLineStair,
  type DrawDataItem,
  type LineStairProps,
  StoreyType,
} from '../straight/geoLineStair.ts'

export interface MultiRunProps {
  drawData: DrawDataItem[]
  stairWidth: number
  /** On which side of the base polyline the runs lie: 0 right, 1 left. */
  baselineDirection: number
  stepWidth: number
  stepNum: number
  stairHeight: number
  stepHeight: number
  /**
   * Counted from the start across the runs; a missing value counts as 0.
   */
  numberOfCuttingSteps?: number
  leftCutRatio?: number
  rightCutRatio?: number
}

export interface Run {
  /** Of its first point. */
  index: number
  position: Point
  /** Radians, from the frame of the stair to that of the run. */
  angle: number
  props: LineStairProps
}

/** The layout of runs and landings along a base polyline. */
export class GeoMultiRunStair {
  readonly drawData: DrawDataItem[]

  constructor(
    readonly multiStair: MultiRunProps | undefined,
    /** For all runs. */
    private readonly flight: Partial<LineStairProps> = {},
  ) {
    // A deep copy, so later changes to the points of the given stair don't reach this layout. The
    // other properties are still read from `multiStair` itself.
    this.drawData = structuredClone(multiStair?.drawData ?? [])
  }

  private get base(): Point[] {
    return this.drawData.map(({ point }) => copyPoint(point))
  }
  private get isRight(): boolean {
    // A missing stair or direction counts as right.
    return !this.multiStair?.baselineDirection
  }

  /** Both edges, with a corner for each point. */
  getEdgePoints(): [Point[], Point[]] {
    const { base, multiStair } = this
    // The empty second edge signals that there is nothing to lay out; `getStairStepNums` tests for
    // it.
    if (!multiStair || base.length < 2) return [base, []]
    // Offsets go along left normals, so a width to the right is negative.
    const width = this.isRight ? -multiStair.stairWidth : multiStair.stairWidth
    // A segment between equal points has no direction. It leaves a gap here, which the search
    // below skips in favour of the nearest segments that have one.
    const normals = base.slice(1).map((end, i) => {
      const way = sub(end, base[i])
      return way.x || way.y ? leftNormal(unit(way)) : undefined
    })
    const second = base.map((point, i) => {
      const before = normals.slice(0, i).findLast(Boolean)
      const after = normals.slice(i).find(Boolean)
      // At the ends of the path one normal is missing and the other stands in for it, which gives
      // a square end.
      const [a, b] = [before ?? after, after ?? before]
      if (!a || !b) return point
      // The mitre is the sum of both normals times width / (1 + a·b). On a straight path this is
      // 2a * width / 2, the plain offset; at a right angle the divisor is 1, so the corner lies a
      // full width off both segments.
      const bend = 1 + dot(a, b)
      // Where the path turns back there is no mitre.
      return add(point, bend < 1e-6 ? mul(a, width) : mul(add(a, b), width / bend))
    })
    return [base, second]
  }

  getDirectPoint(): Point {
    const [first, second] = this.base
    // Equal first points give no direction, and the origin is returned instead of a corner of the
    // second edge.
    if (!this.multiStair || !second || samePoint(first, second)) return { x: 0, y: 0 }
    const { stairWidth } = this.multiStair
    return along(first, leftNormal(unit(sub(second, first))), this.isRight ? -stairWidth : stairWidth)
  }

  /**
   * Each tagged segment takes as many steps as fit until none are left: 20 steps with room for 12
   * on each of three segments give 12, 8 and 0. Segments with 0 stay in this list, and `runs`
   * drops them.
   */
  getStairStepNums(): { index: number; stepNums: number }[] {
    const [base, second] = this.getEdgePoints()
    if (!this.multiStair || !second.length) return []
    const { stepWidth, stepNum } = this.multiStair
    let left = stepNum
    return this.drawData.slice(0, -1).flatMap(({ isStairOrPlatFormTags }, index) => {
      if (!isStairOrPlatFormTags) return []
      // A mitre can make one edge shorter than the other, and the steps have to fit on both.
      const [own, other] = [base, second].map((edge) => distance(edge[index], edge[index + 1]))
      const stepNums = Math.max(0, Math.min(stepsIn(Math.min(own, other), stepWidth), left))
      left -= stepNums
      return [{ index, stepNums }]
    })
  }
  /**
   * Falls below `stepNum` when the segments are too short for all the steps.
   */
  getTotalStepNums(): number {
    return this.getStairStepNums().reduce((sum, { stepNums }) => sum + stepNums, 0)
  }

  /**
   * `stepNum` is the size of the run with the cut and `newVal` the place within that run, not
   * within the whole stair.
   */
  handleNumberOfCuttingStep(stepNum: number, newVal: number): CutRatios {
    if (!this.multiStair) return { leftCutRatio: -0.2, rightCutRatio: 0.2 }
    return ratiosAtStep(stepNum, newVal, this.multiStair.stepWidth)
  }

  /** Its place among the runs that have steps, and the number of steps before it. */
  private cuttingRun(counts: readonly number[]): { at: number; before: number } {
    const { numberOfCuttingSteps = 0 } = this.multiStair ?? {}
    let before = 0
    for (const [at, count] of counts.entries()) {
      // A cut on the boundary belongs to the next run: with 8 and 12 steps, a cut at 8 gives the
      // second run with 8 before it. At or beyond the total, the first run is taken.
      if (before + count > numberOfCuttingSteps) return { at, before }
      before += count
    }
    return { at: 0, before: 0 }
  }

  /** Where the line of cut lies by the number of steps below it. */
  ratiosByStep(): CutRatios {
    // Runs without steps are dropped as in `runs`, so that `at` means the same run in both.
    const counts = this.getStairStepNums().flatMap(({ stepNums }) => stepNums || [])
    const { at, before } = this.cuttingRun(counts)
    return this.handleNumberOfCuttingStep(counts[at] ?? 0, (this.multiStair?.numberOfCuttingSteps ?? 0) - before)
  }

  /** Runs with steps, in their order. */
  runs(): Run[] {
    const { multiStair } = this
    if (!multiStair) return []
    const [base, second] = this.getEdgePoints()
    const counted = this.getStairStepNums().filter(({ stepNums }) => stepNums)
    const cutting = this.cuttingRun(counted.map(({ stepNums }) => stepNums)).at
    const { stairWidth, stepWidth, stepHeight, leftCutRatio, rightCutRatio } = multiStair
    return counted.map(({ index, stepNums }, at) => {
      // Direction of the climb. At a right angle with the second edge on the inside and a width of
      // 1200, the start moves 1200 along it.
      const way = unit(sub(base[index + 1], base[index]))
      // Behind a corner the inner edge begins later.
      const start = along(base[index], way, Math.max(0, dot(sub(second[index], base[index]), way)))
      // The values of this run win over those of `flight`. Setting the ratios to `undefined` keeps
      // ratios from there off the runs that aren't cut.
      const props: LineStairProps = {
        ...defaultLineStair,
        ...this.flight,
        width: stairWidth,
        stepNum: stepNums,
        stepWidth,
        stepHeight,
        height: stepNums * stepHeight,
        leftCutRatio: at === cutting ? leftCutRatio : undefined,
        rightCutRatio: at === cutting ? rightCutRatio : undefined,
      }
      // In its own frame a run climbs along y, with its left edge at x = 0, hence the quarter
      // turn: a segment along x gives -90 degrees. When the runs lie left of the base, that edge
      // is a whole width away from it.
      return {
        index,
        position: this.isRight ? start : along(start, leftNormal(way), stairWidth),
        angle: directionAngle(base[index], base[index + 1]) - Math.PI / 2,
        props,
      }
    })
  }

  getCuttingRun(): Run | undefined {
    const runs = this.runs()
    return runs[this.cuttingRun(runs.map(({ props }) => props.stepNum)).at]
  }

  /** Left end, right end and middle of the line of cut. */
  cutGrips(): Point[] {
    const run = this.getCuttingRun()
    const cut = run && cutOf(run.props)
    if (!run || !cut) return []
    const [left, right] = [cut.start, cut.end].map((point) => fromRun(run, point))
    return [left, right, midPoint(left, right)]
  }

  /** Edges of the landings, from run to run. */
  private landingEdges(runs: readonly Run[]): Point[][] {
    // `getEntities` relies on the order of the result: one line across if the path begins with a
    // landing, then two paths for each run, then the paths and the line that close a last landing.
    const edges = this.getEdgePoints()
    const isLanding = (index: number) => this.drawData[index]?.isStairOrPlatFormTags === false
    const last = this.drawData.length - 2
    const found: Point[][] = []
    let paths: Point[][] = isLanding(0) ? edges.map(([first]) => [first]) : [[], []]
    if (isLanding(0)) found.push(edges.map(([first]) => first))
    for (let index = 0; index <= last; index++) {
      const run = runs.find((one) => one.index === index)
      if (run) {
        const { stepWidth, stepNum, width } = run.props
        // The side on the base polyline comes first, as in `edges`. It is the left side of a run
        // when the runs lie to the right of the base.
        const sides = this.isRight ? [0, width] : [width, 0]
        const at = (y: number) => sides.map((x) => fromRun(run, { x, y }))
        // Ends the landing before this run at its foot. Paths without points are pushed as empty
        // ones, since `getEntities` counts two per run.
        found.push(...at(0).map((point, i) => (paths[i].length ? [...paths[i], point] : [])))
        // The next landing starts at the far end of the run, one step width less than its number
        // of steps: 10 steps of 270 end at 2430.
        paths = at(stepWidth * (stepNum - 1)).map((point) => [point])
      } else if (!isLanding(index)) return found
      // Done after a run as well, which joins its far end to the next corner.
      for (const [i, path] of paths.entries()) path.push(edges[i][index + 1])
    }
    // A last landing is closed by a line across; after a last run the paths begun there are
    // dropped.
    if (isLanding(last))
      found.push(
        ...paths,
        edges.map((edge) => edge[last + 1]),
      )
    return found
  }

  getEntities(): TemplateRecord[] {
    const all = this.runs()
    const cutting = all.findIndex(({ props }) => cutOf(props))
    // On a first floor nothing is seen behind the cut.
    const isEnded = this.flight.type === StoreyType.FIRST && cutting >= 0
    const runs = isEnded ? all.slice(0, cutting + 1) : all
    // Takes all runs, since a tagged segment without its run ends the search early.
    const edges = this.landingEdges(all)
    // Keeps the paths up to the foot of the run with the cut: beginning with a landing and cut in
    // the second run, that is 2 * 2 + 1 = 5.
    const shown = isEnded ? edges.slice(0, 2 * (cutting + 1) + (this.drawData[0].isStairOrPlatFormTags ? 0 : 1)) : edges
    const lines = shown.flatMap((path) =>
      linesAlong(path.filter((point, i) => i === 0 || distance(point, path[i - 1]) > 1)),
    )
    // The JSON round trip copies the properties and drops keys that are `undefined`, such as the
    // ratios of runs that aren't cut. Angles turn from radians into degrees here.
    return [
      ...runs.map(({ position, angle, props }) => ({
        typeName: ArchObjectNameEnum.LineStair,
        color: 'ByBlock',
        position,
        rotate: toDegree(angle),
        customedProps: JSON.parse(JSON.stringify(props)),
      })),
      ...lines.map((line) => ({ typeName: ObjectNameEnum.Line, color: 'ByBlock', ...line })),
    ]
  }
}

/**
 * Turns about the origin of the run first and shifts afterwards; `toRun` undoes both in the
 * opposite order, so the order matters in each.
 */
export const fromRun = ({ position, angle }: Run, point: Point): Point => add(position, rotateVector(point, angle))
export const toRun = ({ position, angle }: Run, point: Point): Point => rotateVector(sub(point, position), -angle)
