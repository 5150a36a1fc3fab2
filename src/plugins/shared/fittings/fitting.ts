import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { isIdentity, type Placement } from '#database/entities/block/placement.ts'
import { countPointsBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, along, copyPoint, dot, leftNormal, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { JOINT } from '../joints/nearby.ts'
import type { Arm, Fitting, Joint, Mouth, Run } from './contacts.ts'
import { followFittings } from './following.ts'
import { SAME_WAY } from './links.ts'

/** Where a run ends in it. */
export interface FittingEnd {
  point: Point
  width?: number
  /** The run, or the fitting that begins there. */
  id?: string
}

export interface FittingParams {
  /** Where the axes of its runs meet. */
  position: Point
  /** In an order that is stored: each class says which end is which. */
  endPoints: FittingEnd[]
}

const NO_TURN = 1e-6
const NOWHERE: Point = { x: 0, y: 0 }

const endsAcross = (point: Point, way: Point, width: number): Point[] =>
  [width / 2, -width / 2].map((half) => along(point, leftNormal(way), half))

export const movedJoint = ({ center, mouths }: Joint, to: Point): Joint => {
  const offset = sub(to, center)
  return { center: copyPoint(to), mouths: mouths.map((mouth) => ({ ...mouth, point: add(mouth.point, offset) })) }
}

/** As far apart as they were, in line or as far beside each other; nothing when the runs leave it otherwise. */
export function fitStraight({ center: from, mouths }: Joint, center: Point, arms: readonly Arm[]): Joint | undefined {
  const [a, b] = arms
  if (dot(a.way, b.way) > SAME_WAY - 1) return undefined
  const half = Math.abs(dot(sub(mouths[0].point, mouths[1].point), mouths[0].way)) / 2
  const placeOf = (way: Point, { point, way: former }: Mouth): Point => {
    const aside = dot(sub(point, from), leftNormal(former))
    const place = along(center, way, half)
    return Math.abs(aside) > JOINT / 2 ? along(place, leftNormal(way), aside) : place
  }
  return {
    center: copyPoint(center),
    mouths: arms.map(({ way, width }, i) => ({ ...mouths[i], way, width, point: placeOf(way, mouths[i]) })),
  }
}

/** The base of all that joins runs or sits between them. */
export abstract class DbBaseFitting<P extends object = Record<string, any>>
  extends DbCustomBlockEntity<P>
  implements Fitting
{
  override onInitialized(): void {
    this._drawing.followers.add(followFittings, 'runs')
  }
  get dependsOnNeighbours(): true {
    return true
  }

  protected abstract jointOf(attrs: CustomAttrs<P>): Joint
  abstract setJoint(joint: Joint): void
  abstract fit(center: Point, arms: readonly Arm[]): Joint | undefined
  abstract accepts(run: Run): boolean

  get joint(): Joint {
    return this.jointOf(this.attrs)
  }
  get formerJoint(): Joint | undefined {
    const { originAttrs } = this
    return originAttrs && this.jointOf(originAttrs)
  }

  private get isDrawnByPoints(): boolean {
    return (this.constructor as typeof DbCustomBlockEntity).points.length > 0
  }
  override takePlacement(): void {
    if (this.isDrawnByPoints && !isIdentity(this.getTransformMatrix()))
      this.writePlacement(this.attrs, () => new Matrix())
  }
  /** Its mouths are found there also while nothing of it is shown. */
  override calculateBbox(): Bbox {
    const { center, mouths } = this.joint
    const corners = [center, ...mouths.flatMap(({ point, way, width }) => endsAcross(point, way, width))]
    const own = countPointsBbox(this.isDrawnByPoints ? corners.map((corner) => this.toDrawing(corner)) : corners)
    return this.display ? mergeBboxArray([own, super.calculateBbox()]) : own
  }

  // ----- it is stretched as a whole -----

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const { center: point } = this.joint
    return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index: 0, point }] : []
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, _originEntity?: DbEntity): void {
    if (points.length) this.translate(offset)
  }
}

/** The base of what joins the ends of several runs: elbows, tees, four-ways. */
export abstract class DbFitting<P extends FittingParams = FittingParams> extends DbBaseFitting<P> {
  static override readonly points: readonly string[] = ['position', 'endPoints[].point']
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.endPoints[].id', lone: 'drop' }]

  // ----- what a class gives -----

  /** How far its mouths are from the centre when its runs leave it like this; nothing when it can't be built so. */
  protected abstract reaches(arms: readonly Arm[]): readonly number[] | undefined
  /** Sizes that its ends have, or the fitting itself. */
  protected get sizeKeys(): readonly string[] {
    return ['width']
  }

  // ----- its place -----

  protected jointOf({ customedProps: { position: center = NOWHERE, endPoints = [] } }: CustomAttrs<P>): Joint {
    const way = ({ point }: FittingEnd) => unit(sub(point, center))
    const mouths = endPoints.map((end) => ({
      point: end.point,
      width: end.width ?? 0,
      partnerId: end.id,
      way: way(end),
    }))
    return { center, mouths }
  }
  setJoint({ center, mouths }: Joint): void {
    this.updateCustomedProps((props) => {
      props.position = copyPoint(center)
      props.endPoints.forEach((end, port) => {
        const { point, width, partnerId } = mouths[port]
        Object.assign(end, { point: copyPoint(point) }, end.width !== undefined && { width })
        if (partnerId) end.id = partnerId
        else delete end.id
      })
    })
  }

  /** As long as its runs are the same it goes with them as it is. */
  fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    const { joint } = this
    const { mouths } = joint
    const isSame = arms.every(
      ({ way, width }, i) => samePoint(way, mouths[i].way, NO_TURN) && width === mouths[i].width,
    )
    return isSame ? movedJoint(joint, center) : this.build(center, arms)
  }
  private build(center: Point, arms: readonly Arm[]): Joint | undefined {
    const { mouths } = this.joint
    const reaches = this.reaches(arms)
    const place = ({ way, width }: Arm, i: number) => ({ way, width, point: along(center, way, reaches?.[i] ?? 0) })
    return reaches && { center, mouths: arms.map((arm, i) => ({ ...mouths[i], ...place(arm, i) })) }
  }
  /** After something has changed from which the places of its mouths follow. Its runs come to them at the commit. */
  setAnew(): void {
    const { center, mouths } = this.joint
    const joint = this.build(center, mouths)
    if (joint) this.setJoint(joint)
  }

  middle(): Point {
    return this.customedProps.position
  }
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    super.writePlacement(place, tf, skipChangedKeys)
    const { factor } = similarityOf(tf()) ?? { factor: 1 }
    if (factor === 1) return
    this.updateCustomedProps((props) => {
      for (const sized of [props, ...props.endPoints] as Record<string, unknown>[])
        for (const key of this.sizeKeys) if (typeof sized[key] === 'number') sized[key] *= factor
    }, skipChangedKeys)
  }

  override getRelativeGripPoints(): GripPoint[] {
    return [copyPoint(this.customedProps.position)]
  }
}
