/*
 * Turns a polyline into a stair of runs and landings, and works out new properties whenever a
 * grip, a property or a placement changes it. The arrangement of runs isn't stored: a
 * GeoMultiRunStair is built from the properties each time something must be drawn, counted or
 * measured. Edits go through plain functions that return a new record, or a refusal, which leaves
 * the old record in force. The line of cut is kept twice, as a step number and as two ratios along
 * its run. Changing the steps derives the ratios again, while dragging an end of the cut changes
 * the ratios alone.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { ArchType } from '../../../shared/names.ts'
import { adjustedRatios, type CutRatios, isStepCount, MAX_STEPS, ratioOf, stepsIn } from '../cut.ts'
import { NO_STAIR, NO_STEPS, type Refusal } from '../refusal.ts'
import { DbPlanStair } from '../stair.ts'
import { isDbNewLineStair, type DbNewLineStair } from '../straight/lineStair.ts'
import { runLength } from '../straight/geoLineStair.ts'
import { GeoMultiRunStair, type MultiRunProps, type Run, toRun } from './geoMultiRunStair.ts'

/**
 * Height, count and rise must agree from the start: 20 steps of 150 make 3000. No cut ratios are
 * given, so they are derived from the step of the cut when first needed.
 */
export const DEFAULT_MULTIRUNSTAIR_DATA: MultiRunProps = {
  drawData: [],
  stairWidth: 1200,
  baselineDirection: 0,
  stepWidth: 270,
  stepNum: 20,
  stairHeight: 3000,
  stepHeight: 150,
  numberOfCuttingSteps: 5,
}

/** Runs and landings along a polyline. Its points are those of the drawing. */
export class DbMultiRunStair extends DbPlanStair<MultiRunProps> {
  static override readonly typeName: string = ArchType.MULTI_RUN_STAIR
  static override readonly defaultProps = DEFAULT_MULTIRUNSTAIR_DATA
  static override readonly points = ['drawData[].point']
  static override readonly sizes = ['stairWidth', 'stepWidth', 'stairHeight', 'stepHeight']

  /**
   * Built anew on every access, so it can't lag behind the properties; keep it in a local where it
   * is used repeatedly.
   */
  private get layout(): GeoMultiRunStair {
    return layoutOf(this.customedProps)
  }
  override buildTemplateEntitiesAttributes(props: MultiRunProps): TemplateRecord[] {
    return layoutOf(props).getEntities()
  }

  /** The run that carries the line of cut. */
  getCuttingStair(): DbNewLineStair | undefined {
    const { layout } = this
    // Looks up the position among the runs, as the index of a run needn't be that position. The
    // drawn line stairs must therefore come in the same order as the runs. Without a cut the
    // position is -1 and the result undefined.
    const at = layout.runs().findIndex(({ index }) => index === layout.getCuttingRun()?.index)
    return this.entities().filter(isDbNewLineStair)[at]
  }
  getTotalStepNums(): number {
    return this.layout.getTotalStepNums()
  }
  /**
   * The steps asked for, which may be more than getTotalStepNums finds room for.
   */
  getLimitStepNums(): number {
    return this.customedProps.stepNum
  }

  // ----- grips -----

  /** The points of the polyline, then both ends and the middle of the cut. */
  override getRelativeGripPoints(): GripPoint[] {
    // moveGripPointsAt relies on this order. With four points, grips 0 to 3 are the polyline, 4
    // and 5 the left and right ends of the cut, and 6 its middle.
    return [...this.customedProps.drawData.map(({ point }) => copyPoint(point)), ...this.layout.cutGrips()]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity?: DbEntity): void {
    // Given the entity as it was when the drag began, each move is worked out from that state and
    // doesn't add to the previous one; the result is still written to this entity.
    const origin = originEntity instanceof DbMultiRunStair ? originEntity : this
    const { customedProps: props } = origin
    const own = origin.toOwnFrame(newPos)
    const { drawData } = props
    const past = index - drawData.length
    if (past < 0) {
      const moved = { ...props, drawData: drawData.map((item, i) => (i === index ? { ...item, point: own } : item)) }
      // The count that fits the moved line. With 20 steps and room for 16, four are left over, so
      // 16 steps of 187.5 climb the 3000.
      const stepNum = props.stepNum - leftOver(moved)
      // On a shorter line fewer steps climb the storey.
      const isShort = needsMoreRoom(moved, props) && isStepCount(stepNum)
      this.writeProps(isShort ? { ...moved, stepNum, stepHeight: props.stairHeight / stepNum } : moved)
    } else if (past < 2) this.writeProps({ ...props, ...cutEndAt(props, own, past === 0) })
    else this.writeProps(cutMiddleAt(props, own))
  }
  handleGripCuttingSidePoint(newPoint: Point, isLeft: boolean): void {
    this.writeProps({ ...this.customedProps, ...cutEndAt(this.customedProps, this.toOwnFrame(newPoint), isLeft) })
  }

  // ----- moving -----

  /** Sizes grow with the polyline. A mirror puts the runs on its other side, and left and right of the cut change. */
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skip?: boolean): void {
    const { factor = 1, mirrors = false } = similarityOf(tf()) ?? {}
    super.writePlacement(place, tf, skip)
    if (factor === 1 && !mirrors) return
    // Read only after the base class has written the placement, so that the spread below keeps
    // what it changed. Heights don't grow with the plan: a factor of 2 turns a width of 1200 into
    // 2400 and leaves the height at 3000.
    const { customedProps: props } = this
    const { stairWidth, stepWidth, baselineDirection } = props
    const { leftCutRatio, rightCutRatio } = cutRatiosOf(props)
    const customedProps = {
      ...props,
      stairWidth: stairWidth * factor,
      stepWidth: stepWidth * factor,
      ...(mirrors && {
        baselineDirection: baselineDirection ? 0 : 1,
        leftCutRatio: rightCutRatio,
        rightCutRatio: leftCutRatio,
      }),
    }
    this.replaceAttrs({ ...this.attrs, customedProps }, skip)
  }
  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    return this
  }

  // ----- properties -----

  protected override changed(key: string, value: unknown): MultiRunProps | Refusal {
    return changedMultiRun(this.customedProps, key, value)
  }

  /**
   * The rows marked for reload depend on one another: changedMultiRun may answer a change to one
   * with new values for the others.
   */
  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      lengthItem('stairHeight', 'arch.stair.height', { reload: true }),
      lengthItem('stairWidth', 'arch.stair.width'),
      { name: 'stepNum', intlId: 'arch.stair.stepNum', kind: 'number', reload: true },
      lengthItem('stepHeight', 'arch.stair.stepHeight', { reload: true }),
      lengthItem('stepWidth', 'arch.stair.stepWidth'),
      { name: 'numberOfCuttingSteps', intlId: 'arch.stair.cutStep', kind: 'number' },
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
}

/** A record without a line of cut has the one that its steps tell. */
function cutRatiosOf(props: MultiRunProps): CutRatios {
  const { leftCutRatio, rightCutRatio } = props
  // One missing ratio is enough to derive both. This has to use the plain layout, since layoutOf
  // calls this function and would never end.
  if (leftCutRatio === undefined || rightCutRatio === undefined) return new GeoMultiRunStair(props).ratiosByStep()
  return { leftCutRatio, rightCutRatio }
}
const layoutOf = (props: MultiRunProps) => new GeoMultiRunStair({ ...props, ...cutRatiosOf(props) })

/** Steps for which its line has no room; they aren't drawn. */
const leftOver = (props: MultiRunProps): number => props.stepNum - new GeoMultiRunStair(props).getTotalStepNums()
/** Whether there are more of them than there were. */
const needsMoreRoom = (next: MultiRunProps, before: MultiRunProps): boolean =>
  next.drawData?.length > 1 && leftOver(next) > Math.max(0, leftOver(before))

/**
 * Laying out the largest permitted number of steps shows how many the line can take, which is the
 * count the message gives.
 */
const tooShortFor = (props: MultiRunProps): Refusal => ({
  refused: 'arch.stair.lineTooShort',
  values: { count: new GeoMultiRunStair({ ...props, stepNum: MAX_STEPS }).getTotalStepNums() },
})

/** Rise, steps and their height belong together, and the line of cut lies at its step again. */
export function changedMultiRun(props: MultiRunProps, key: string, value: unknown): MultiRunProps | Refusal {
  const number = Number(value)
  const changed: MultiRunProps = { ...props, [key]: value }
  // With 20 steps the cut may lie at step 19 but not at 20.
  if (key === 'numberOfCuttingSteps' && !(Number.isInteger(number) && number < props.stepNum)) return NO_STEPS
  if (key === 'stairHeight' || key === 'stepHeight') changed.stepNum = stepsIn(changed.stairHeight, changed.stepHeight)
  else if (!['stepNum', 'stepWidth', 'numberOfCuttingSteps'].includes(key))
    // Behind a corner a wider run is shorter.
    return needsMoreRoom(changed, props) ? tooShortFor(changed) : changed
  // From here on the count leads. An entered rise only serves to find it, and the stored rise is
  // then the height divided by the count: 24 steps in 3000 give 125.
  const { stairHeight, stepNum, numberOfCuttingSteps = 1 } = changed
  if (!isStepCount(stepNum)) return NO_STAIR
  const next = {
    ...changed,
    stepHeight: stairHeight / stepNum,
    numberOfCuttingSteps: Math.min(numberOfCuttingSteps, stepNum - 1),
  }
  // Compared with the state before, so a stair that already lacked room can still be edited as
  // long as it doesn't lose more steps.
  if (needsMoreRoom(next, props)) return tooShortFor(next)
  return props.drawData?.length ? { ...next, ...new GeoMultiRunStair(next).ratiosByStep() } : next
}

/**
 * Only the ratios change; the step of the cut stays. With no run to cut, the empty result leaves
 * the record as it is.
 */
function cutEndAt(props: MultiRunProps, point: Point, isLeft: boolean): Partial<CutRatios> {
  const layout = layoutOf(props)
  const run = layout.getCuttingRun()
  const [, , middle] = layout.cutGrips()
  if (!run || !middle) return {}
  // In the frame of the run y goes along it, so dividing by its length gives the ratio. The middle
  // of the cut is passed along because adjustedRatios needs it to place both ends.
  const [end, center] = [point, middle].map((at) => ratioOf(toRun(run, at).y, runLength(run.props)))
  const { leftRatio, rightRatio } = adjustedRatios(end, center, isLeft)
  return { leftCutRatio: leftRatio, rightCutRatio: rightRatio }
}

/** To the step under the point, on whichever run is nearest. */
function cutMiddleAt(props: MultiRunProps, point: Point): MultiRunProps {
  const layout = layoutOf(props)
  const runs = layout.runs()
  // Distance from the point to the rectangle of a run, zero inside it. For a width of 1200, a
  // point at x 1500 is 300 beside it; if it is also 400 past the end, the distance is 500.
  const away = (run: Run): number => {
    const { x, y } = toRun(run, point)
    const beside = (at: number, size: number) => Math.max(0, -at, at - size)
    return Math.hypot(beside(x, run.props.width), beside(y, runLength(run.props)))
  }
  const distances = runs.map(away)
  // The earlier run wins a tie. Without runs the minimum is Infinity, nothing is found, and the
  // properties return unchanged.
  const at = distances.indexOf(Math.min(...distances))
  const run = runs[at]
  if (!run) return props
  const { stepNum, stepWidth } = run.props
  const before = runs.slice(0, at).reduce((sum, one) => sum + one.props.stepNum, 0)
  // Counted within the run, then added to the steps of the runs before it. At y 700 with steps of
  // 270 this is step 3, and after a run of 8 steps the cut lies at 11. It stays below the last
  // step of the run; a run of a single step adds nothing.
  const step = Math.max(1, Math.min(Math.ceil(toRun(run, point).y / stepWidth), stepNum - 1))
  const next = { ...props, numberOfCuttingSteps: before + (stepNum > 1 ? step : 0) }
  return { ...next, ...new GeoMultiRunStair(next).ratiosByStep() }
}

export const isDbMultiRunStair = (object: unknown): object is DbMultiRunStair => object instanceof DbMultiRunStair
