/*
 * Keeps a straight flight as parameters and derives its lines, grips and property rows from them.
 * `isShowMultiRunStair` decides between two shapes, a plain flight and two runs with a landing,
 * and drawing, grips and mirroring must all ask it, since the same grip index means different
 * points in each. Grips work in the frame of the flight, where x runs from the left edge to the
 * right one and y up the run. Changes by name pass through `after` of the base class, which
 * filters the value, and then `changed`, which keeps height, step count and step height in step.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { scaling } from '#database/entities/base/motions.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { Point } from '#geometry/base/types.ts'
import { clamp, midPoint, transform } from '#geometry/base/vec.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { isStepCount, mirroredStair, ratioOf, stepsIn } from '../cut.ts'
import { GeoMultiRunStair } from '../multiRun/geoMultiRunStair.ts'
import { NO_STAIR, type Refusal } from '../refusal.ts'
import { DbPlanStair } from '../stair.ts'
import { cutOf, defaultLineStair, GeoLineStair, type LineStairProps, runLength } from './geoLineStair.ts'

/**
 * The least width that grips can give the flight or its landing; typed values don't pass through
 * it.
 */
const NARROWEST = 100

/** One straight flight, or two with a landing between them, seen from above. */
export class DbNewLineStair extends DbPlanStair<LineStairProps> {
  static override readonly typeName: string = ArchObjectNameEnum.LineStair
  static override readonly defaultProps = defaultLineStair
  /**
   * Zero is turned down for these names before `changed` is asked.
   */
  static override readonly sizes = ['width', 'stepWidth', 'height', 'stepHeight']

  // ----- content -----

  private static layout(props: LineStairProps): GeoMultiRunStair {
    const { width, height, stepNum, stepWidth, stepHeight, leftCutRatio, rightCutRatio } = props
    const common = { stepNum, stepWidth, stepHeight, leftCutRatio, rightCutRatio }
    const drawData = GeoLineStair.getDrawDataInLineStair(props)
    const whole = { ...common, drawData, stairWidth: width, stairHeight: height, baselineDirection: 0 }
    // The switch goes off for the single runs: one of 12 steps would otherwise qualify for a
    // landing itself, as 12 − 6 > 1.
    return new GeoMultiRunStair(whole, { ...props, showLanding: false })
  }
  override buildTemplateEntitiesAttributes(props: LineStairProps): TemplateRecord[] {
    return GeoLineStair.isShowMultiRunStair(props)
      ? DbNewLineStair.layout(props).getEntities()
      : GeoLineStair.getEntityLines(props)
  }

  // ----- grips -----

  override getRelativeGripPoints(): GripPoint[] {
    const { customedProps: props } = this
    const { width } = props
    if (GeoLineStair.isShowMultiRunStair(props))
      return [...GeoLineStair.getDrawDataInLineStair(props).map(({ point }) => point), { x: width, y: 0 }]
    const length = runLength(props)
    const cut = cutOf(props)
    // The order is relied on elsewhere: 0 and 1 are the left and right corner at the start, 2 and
    // 3 those at the end, 4 and 5 the middles of the sides. The ends of the cut follow as 6 and 7,
    // but only if there is a cut. `gripValue` takes the direction of the run from 0 and 2.
    const corners = [0, length, length / 2].flatMap((y) => [
      { x: 0, y },
      { x: width, y },
    ])
    return [...corners, ...(cut ? [cut.start, cut.end] : [])]
  }

  moveGripPointBeforeData(mousePoint: Point, index: number, originEntity?: DbNewLineStair): number | undefined {
    return GeoLineStair.gripValue((originEntity ?? this).getGripPoints(), mousePoint, index)
  }

  /** The start moves the stair, the end changes the treads, the middles the width and the others the cut. */
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity?: DbEntity): void {
    // Frame, parameters and position all come from the same origin, as `own` has meaning only in
    // its frame; the result is written to this entity.
    const origin = originEntity instanceof DbNewLineStair ? originEntity : this
    const { customedProps: props } = origin
    const own = origin.toOwnFrame(newPos)
    // The start is grip 0 in both shapes. From 1 on the numbers differ, so the landing has to be
    // asked about before any other index.
    if (index === 0) super.moveGripPointsAt(index, newPos, kind, originEntity)
    else if (GeoLineStair.isShowMultiRunStair(props)) this.moveLandingGrip(index, own, props)
    else if (index === 1) super.moveGripPointsAt(index, newPos, kind, originEntity)
    else if (index < 4) {
      // The divisor is the number of treads, which for a ramp equals `stepNum`. Ten steps drawn to
      // 2700 give 2700 / 9 = 300.
      const stepWidth = own.y / (runLength(props) / props.stepWidth)
      // A point at the start or behind it gives no usable tread, and the flight stays as it is.
      if (stepWidth > 1) this.writeProps({ ...props, stepWidth })
    } else if (index === 4) {
      // Outwards is negative x here: a width of 1500 drawn to −300 becomes 1800.
      const width = Math.max(NARROWEST, props.width - own.x)
      // The origin sits on the left edge and moves by the change in width, so that the right edge
      // stays in place, even where the narrowest width stops the drag.
      const position = origin.toDrawing({ x: props.width - width, y: 0 })
      this.replaceAttrs({ ...this.attrs, position, customedProps: { ...props, width } })
    } else if (index === 5) this.writeProps({ ...props, width: Math.max(NARROWEST, own.x) })
    else this.moveCutEnd(own.y, index === 6, props)
  }
  private moveCutEnd(y: number, isLeft: boolean, props: LineStairProps): void {
    const cut = cutOf(props)
    if (!cut) return
    const length = runLength(props)
    // The middle is taken from the cut before the change. Dragging one end turns the cut around
    // it, and the other end moves the opposite way.
    const middle = ratioOf(midPoint(cut.start, cut.end).y, length)
    const { leftRatio, rightRatio } = GeoLineStair.adjustCuttingRatio(ratioOf(y, length), middle, isLeft)
    this.writeProps({ ...props, leftCutRatio: leftRatio, rightCutRatio: rightRatio })
  }
  /** Both ends of the landing, the end of the stair and its width. */
  private moveLandingGrip(index: number, { x, y }: Point, props: LineStairProps): void {
    const { stepNum, stepWidth, landingWidth } = props
    const [, landing] = GeoLineStair.getDrawDataInLineStair(props)
    if (index === 1) {
      // A run has one step line more than treads, hence the 1: with treads of 270, a point at 1900
      // gives 7 + 1 = 8 steps. The limits leave two steps to each run; with fewer the landing
      // would vanish and the grips change their meaning. The total of treads stays, and so does
      // the end of the stair.
      const firstSteps = clamp(Math.round(y / stepWidth) + 1, 2, stepNum - 2)
      this.writeProps({ ...props, firstSteps })
    } else if (index === 2) this.writeProps({ ...props, landingWidth: Math.max(NARROWEST, y - landing.point.y) })
    else if (index === 4) this.writeProps({ ...props, width: Math.max(NARROWEST, x) })
    else {
      // Both runs together have `stepNum` − 2 treads. With 18 steps and a landing of 1200, an end
      // at 6000 gives 4800 / 16 = 300.
      const tread = (y - landingWidth) / (stepNum - 2)
      if (tread > 1) this.writeProps({ ...props, stepWidth: tread })
    }
  }

  // ----- moving -----

  getMirrorInfo(p1: Point, p2: Point): Pick<Placement, 'position' | 'rotate'> {
    // Either index is the right corner at the start. A mirror turns the right edge into the left
    // one, on which a flight has its origin.
    const pivot = this.getGripPoints()[GeoLineStair.isShowMultiRunStair(this.customedProps) ? 4 : 1]
    return mirroredStair(this.attrs, pivot, p1, p2)
  }
  /** A larger stair has larger parameters, not a larger picture of the old ones. */
  override scale(basePoint: Point, factor: number): void {
    // Zero, negative factors and NaN all fail this comparison and leave the stair alone.
    if (!(factor > 0)) return
    const position = transform(this.attrs.position, scaling(basePoint, factor))
    const customedProps = GeoLineStair.scale(this.customedProps, basePoint, factor)
    this.replaceAttrs({ ...this.attrs, position, customedProps })
  }
  override mirror(p1: Point, p2: Point): this {
    const { customedProps: props } = this
    const { leftBoundary, rightBoundary, leftCutRatio, rightCutRatio } = props
    // Sides change places only where they differ: a lone `leftBoundary` becomes false and
    // `rightBoundary` true. The cut ratios are exchanged likewise, so a cut rising to the right
    // then rises to the left.
    const customedProps = {
      ...props,
      ...(leftBoundary !== rightBoundary && {
        leftBoundary: rightBoundary ?? false,
        rightBoundary: leftBoundary ?? false,
      }),
      ...(leftCutRatio !== undefined && { leftCutRatio: rightCutRatio, rightCutRatio: leftCutRatio }),
    }
    this.replaceAttrs({ ...this.attrs, ...this.getMirrorInfo(p1, p2), customedProps })
    return this
  }

  // ----- properties -----

  protected override changed(key: string, value: unknown): LineStairProps | Refusal {
    const { customedProps: props } = this
    // The height stays and the count follows, while the typed step height is kept as it is, even
    // if the steps don't add up to the height exactly.
    if (key === 'stepHeight') return withStepHeight(props, Number(value)) ?? NO_STAIR
    if (key === 'height') {
      // The old step height only serves to find the count. The new one is then the height divided
      // by it, so that the steps fill the height.
      const stepNum = stepsIn(Number(value), props.stepHeight)
      return isStepCount(stepNum)
        ? { ...props, height: Number(value), stepNum, stepHeight: Number(value) / stepNum }
        : NO_STAIR
    }
    if (key === 'stepNum')
      return isStepCount(Number(value))
        ? { ...props, stepNum: Number(value), stepHeight: props.height / Number(value) }
        : NO_STAIR
    return super.changed(key, value)
  }
  /**
   * Comes past the checks of `after`, and a value that gives no valid count is dropped without a
   * reason being returned.
   */
  handleStepHeightChange(value: number): void {
    const next = withStepHeight(this.customedProps, value)
    if (next) this.writeProps(next)
  }
  override setProperty(key: string, value: unknown): void {
    if (key !== 'rotate') {
      super.setProperty(key, value)
      return
    }
    // The angle is kept twice, in the attributes and in the parameters. Once the parameters own a
    // `rotate`, the base class would treat it as one of them, refusing negative angles and leaving
    // the attribute behind, so it is handled here.
    const rotate = Number(value)
    if (Number.isFinite(rotate))
      this.replaceAttrs({ ...this.attrs, rotate, customedProps: { ...this.customedProps, rotate } })
  }

  override getProperty(): PropertyGroup[] {
    const { showLanding } = this.customedProps
    // The rows marked with `reload` are the three that `changed` alters through one another.
    const items: PropertyGroup['items'] = [
      lengthItem('height', 'arch.stair.height', { reload: true }),
      lengthItem('width', 'arch.stair.width'),
      { name: 'stepNum', intlId: 'arch.stair.stepNum', kind: 'number', reload: true },
      lengthItem('stepHeight', 'arch.stair.stepHeight', { reload: true }),
      lengthItem('stepWidth', 'arch.stair.stepWidth'),
      ...(showLanding ? [lengthItem('landingWidth', 'arch.stair.landingWidth')] : []),
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
}

function withStepHeight(props: LineStairProps, stepHeight: number): LineStairProps | undefined {
  const stepNum = stepsIn(props.height, stepHeight)
  return isStepCount(stepNum) ? { ...props, stepNum, stepHeight } : undefined
}

export const isDbNewLineStair = (object: unknown): object is DbNewLineStair => object instanceof DbNewLineStair
