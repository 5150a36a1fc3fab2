/*
 * Turns clicks, typed radii and keywords into finished walls. The fixed points of the wall under
 * way are kept in a list, and code that changes the list also resets the stage, because the stage
 * stands for its length. While the mouse moves, the axes to its position are previewed; the last
 * click or a typed radius sends the axes to finish, which submits them and prepares the next wall.
 * Each submission also notes its starting point, so that stepBack can return to it.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { wallContent } from '../../../objects/wall/content.ts'
import { writeAxis } from '../../../objects/wall/wallAxis.ts'
import type { WallParams } from '../../../objects/wall/wallProps.ts'
import { arcOfRadius, arcThrough, isThroughDoorWindow, rectangleSides } from './wallShapes.ts'
import { type WallKind, type WallSettings, wallFields, wallOf } from './wallSettings.ts'

const letters: Record<WallKind, string> = { line: 'L', arc: 'A', rect: 'R' }
/**
 * The stage at which both ends of an arc are fixed and a point on it, or a radius, is awaited.
 */
const THROUGH = 2

/** Walls in a chain, straight or round, or four at once. The stage is the number of points of the wall under way. */
export class WallJig extends ParamsJig<WallSettings, WallParams[]> {
  readonly fields = wallFields
  /**
   * The start, and for an arc also its end. The point that completes a wall is used at once and
   * never stored here.
   */
  private points: Point[] = []
  /** Where each wall that can be taken back began. */
  private readonly begun: (Point | undefined)[] = []
  /**
   * Set only with the first point of a chain, so that finish can tell when a later wall comes back
   * to it.
   */
  private chainStart?: Point
  /**
   * The type for which the current stage was set up. It differs from the one in params just after
   * a change, which is how onParamsChanged notices it.
   */
  private kind?: WallKind

  // ----- prompts -----

  override onStartStage(stage: number): void {
    const { type } = this.params
    this.kind = type
    this.startPos = stage === THROUGH ? undefined : this.points.at(-1)
    const OppositeCorner = type === 'rect' && stage > 0
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true, OppositeCorner })
    const { snapUtil } = this.view
    snapUtil.disableSnapOptions?.([OsnapEnum.parallelPoint, OsnapEnum.extensionPoint])
    snapUtil.enableSnapOptions?.([OsnapEnum.nearest, OsnapEnum.end, OsnapEnum.mid, OsnapEnum.perpendicular])
    if (!stage) this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.startPos' }))
    else if (stage === THROUGH) this.setMessage(this.text('arch.wall.through'))
    else this.setMessage(this.text('cmd.specify.AorB', { A: 'noun.point.next', B: '[]' }), this.kindKeywords)
  }

  private get kindKeywords(): Keyword[] {
    return (['line', 'arc', 'rect'] as const)
      .filter((kind) => kind !== this.params.type)
      .map((kind) => ({
        intlId: `arch.wall.${kind}Wall`,
        abbreviation: letters[kind],
        skipEnter: true,
        handle: () => this.changeDrawTypeTo(kind),
      }))
  }

  /** The first point stays. */
  private changeDrawTypeTo(type: WallKind): void {
    // Read before the type changes, because that change can lead through onParamsChanged to
    // leaveSegment, which empties the points.
    const [start] = this.points
    this.changeParams({ type })
    this.points = start ? [start] : []
    this.resetStage(this.points.length)
  }

  protected override onParamsChanged(changes: Partial<WallSettings>): void {
    if (this.isRunning && this.kind && this.params.type !== this.kind) this.leaveSegment()
    else super.onParamsChanged(changes)
  }

  // ----- the wall under way -----

  private axesTo(point: Point): Axis[] {
    // Only an arc at its last stage has an end here. Until then even an arc is previewed as a
    // straight line from its start.
    const [start, end] = this.points
    const { type } = this.params
    if (!start) return []
    if (type === 'rect') {
      const sides = rectangleSides(start, point, this.view.coordinate.currentAngle)
      // Sides that cross a door or window are left out, so a rectangle can yield fewer than four
      // walls, or none.
      return sides.filter((line) => !isThroughDoorWindow(this.drawing, line))
    }
    if (type === 'arc' && end) return [arcThrough(start, end, point)].filter((arc) => arc !== undefined)
    return samePoint(start, point) ? [] : [new GeoLine(start, point)]
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    if (point) this.showWalls(this.axesTo(point))
  }

  private showWalls(axes: readonly Axis[]): void {
    // Each wall is previewed by itself, with empty lists for what meets it, so corners look joined
    // only once the walls are stored.
    const wall = wallOf(this.params)
    const records = axes.flatMap((axis) =>
      wallContent({
        wall: { ...wall, ...writeAxis(axis) },
        start: [],
        end: [],
        pillars: [],
        gaps: [],
        showsAxis: true,
      }),
    )
    const look = { color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntities(
      'walls',
      records.map((record) => ({ ...record, ...look })),
    )
  }

  /** A number in place of the point through which an arc runs. */
  private get typedRadius(): number | undefined {
    const { inputViewController: input } = this
    // Undefined leaves Enter to its usual handling in onEnter.
    if (this.currentStage !== THROUGH || input.inputFromProgram) return undefined
    const typed = input.getInputObject(input.acquireString())
    return typed.type === 'number' ? typed.value : undefined
  }

  override onEnter(source?: StepSource): void {
    const { typedRadius: radius, points } = this
    if (radius === undefined) {
      super.onEnter(source)
      return
    }
    this.inputViewController.clearAcquireInput()
    const [start, end] = points
    // Two arcs of this radius fit between the ends, and the mouse position decides to which side
    // it bends.
    const arc = arcOfRadius(start, end, radius, this.mousePos ?? start)
    if (arc) {
      this.finish([arc], end)
      return
    }
    // The radius was less than half the distance between the ends: with ends 400 apart, 100 is
    // refused and 200 is the least. The start stays and the end is asked for again.
    this.points = [start]
    this.resetStage(1)
    this.setHint(this.text('arch.wall.radiusTooSmall'))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Anything but a click moves on only with typed values, so a bare Enter sets no point.
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    if (!point) return false
    // Twice the same place is no wall.
    const isOther = !stage || !this.points.some((known) => samePoint(known, point))
    if (!isOther) this.setHint(this.text('tips.draw.impossible'))
    return isOther
  }

  override onStopStage(stage: number): void {
    // The cast holds because canMoveToNextStage refuses a step without a point.
    const point = this.acquirePoint()?.point as Point
    const isArc = this.params.type === 'arc'
    // The first point of any kind and the end of an arc are only collected. A line or rectangle is
    // complete at stage 1, an arc at stage 2.
    if (!stage || (isArc && stage < THROUGH)) {
      if (!stage) this.chainStart = point
      this.points.push(point)
      this.resetStage(this.points.length)
      return
    }
    const axes = this.axesTo(point)
    // The chain goes on from the end of the wall. For an arc that is its stored second point, not
    // the click, which lies somewhere on the curve; a rectangle has no end to go on from.
    if (axes.length) this.finish(axes, this.params.type === 'rect' ? undefined : isArc ? this.points[1] : point)
    else this.resetStage()
  }

  /** The next wall begins where this one ends, until the chain is closed. */
  private finish(axes: readonly Axis[], end: Point | undefined): void {
    const wall = wallOf(this.params)
    // Must come before the points are replaced below. The four walls of a rectangle make one
    // entry, as they are submitted together and undone together.
    this.begun.push(this.points[0])
    const isClosed = end && this.chainStart && samePoint(end, this.chainStart)
    this.points = end && !isClosed ? [end] : []
    void this.submit(axes.map((axis) => ({ ...wall, ...writeAxis(axis) })))
    this.setPreviewEntities('walls', [])
    this.resetStage(this.points.length)
  }

  private leaveSegment(): void {
    this.points = []
    this.setPreviewEntities('walls', [])
    this.resetStage(0)
  }

  /** Also when the panel is closed: first the wall under way goes, then the command. */
  override cancel(): void {
    if (this.points.length) this.leaveSegment()
    else super.cancel()
  }

  /** Answers whether the last stored wall has to go. Nothing when there is nothing to take back here. */
  stepBack(): boolean | undefined {
    const { points, begun } = this
    // A single point is normally the end of the last stored wall, so it goes together with that
    // wall. Only when nothing has been stored is it a mere start that can be dropped alone.
    if (points.length > 1 || (points.length === 1 && !begun.length)) {
      points.pop()
      this.resetStage(points.length)
      return false
    }
    if (!begun.length) return undefined
    // With walls from A to B and from B to C, this gives B, and the next wall starts there again.
    const start = begun.pop()
    this.points = start ? [start] : []
    this.resetStage(this.points.length)
    return true
  }
}
