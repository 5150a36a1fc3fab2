import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { isIdentity, type Placement } from '#database/entities/block/placement.ts'
import { countPointsBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, along, copyPoint, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Arm, Fitting, Joint, Run } from './contacts.ts'
import { followFittings } from './following.ts'
import { cornersOf } from './run.ts'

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

export const movedJoint = ({ center, mouths }: Joint, to: Point): Joint => {
  const offset = sub(to, center)
  return { center: copyPoint(to), mouths: mouths.map((mouth) => ({ ...mouth, point: add(mouth.point, offset) })) }
}

/** The base of what joins the ends of several runs: elbows, tees, four-ways. */
export abstract class DbFitting<P extends FittingParams = FittingParams>
  extends DbCustomBlockEntity<P>
  implements Fitting
{
  static override readonly points: readonly string[] = ['position', 'endPoints[].point']
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.endPoints[].id', lone: 'drop' }]

  override onInitialized(): void {
    this._drawing.followers.add(followFittings, 'runs')
  }
  get dependsOnNeighbours(): true {
    return true
  }

  // ----- what a class gives -----

  /** How far its mouths are from the centre when its runs leave it like this; nothing when it can't be built so. */
  protected abstract reaches(arms: readonly Arm[]): readonly number[] | undefined
  abstract accepts(run: Run): boolean
  /** Sizes that an end has beside its width. */
  protected get sizeKeys(): readonly string[] {
    return ['width']
  }

  // ----- its place -----

  protected jointOf({ position: center, endPoints }: P): Joint {
    return {
      center,
      mouths: endPoints.map(({ point, width = 0, id }) => ({
        point,
        width,
        partnerId: id,
        way: unit(sub(point, center)),
      })),
    }
  }
  get joint(): Joint {
    return this.jointOf(this.customedProps)
  }
  get formerJoint(): Joint | undefined {
    const former = this.originAttrs?.customedProps
    return former && this.jointOf(former)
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
  override takePlacement(): void {
    if (!isIdentity(this.getTransformMatrix())) this.writePlacement(this.attrs, () => new Matrix())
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
      for (const end of props.endPoints as unknown as Record<string, unknown>[])
        for (const key of this.sizeKeys) if (typeof end[key] === 'number') end[key] *= factor
    }, skipChangedKeys)
  }

  /** Its mouths are found there also while nothing of it is shown. */
  override calculateBbox(): Bbox {
    const { position, endPoints } = this.customedProps
    const corners = endPoints.flatMap(({ point, width = 0 }) => Object.values(cornersOf(position, point, width)))
    const own = countPointsBbox(corners.map((corner) => this.toDrawing(corner)))
    return this.display ? mergeBboxArray([own, super.calculateBbox()]) : own
  }

  // ----- grips: it moves as a whole -----

  override getRelativeGripPoints(): GripPoint[] {
    return [copyPoint(this.customedProps.position)]
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const [point] = this.getGripPoints()
    return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index: 0, point }] : []
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, _originEntity?: DbEntity): void {
    if (points.length) this.translate(offset)
  }
}
