/*
 * Keeps a straight run as two end points, a width and the ids of the fittings at its ends, and
 * derives its outline, box, grips and palette values from these. `curveOf` and `alongCurve`
 * translate between the stored properties and an axis. The partner ids are only half of a
 * connection, as the mouth of the fitting has to name the run too, so operations that move an end
 * away or copy the run drop them. Subclasses with more sizes or more per-stretch data extend
 * `sizeKeys` and `ownKeys`.
 */
import { equal } from '#common/objects.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { pointItems } from '#database/entities/base/propertyRows.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, copyPoint, leftNormal, midPoint, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis, End } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { DbBaseConnectionLineEntity, type LineParams } from '../lines/connectionLine.ts'
import type { ConnectionLine } from '../lines/contacts.ts'
import type { Run } from './contacts.ts'
import { followFittings } from './following.ts'

export interface RunParams extends LineParams {
  start: Point
  end: Point
  width: number
  /** The fittings at its ends. */
  startPartnerId?: string
  endPartnerId?: string
}

export interface Corners {
  startLeft: Point
  startRight: Point
  endRight: Point
  endLeft: Point
}

/** Of what is so wide along the line from start to end, as seen on the way. */
export function cornersOf(start: Point, end: Point, width: number): Corners {
  // From (0, 0) to (10, 0) with width 4 and left towards +y, the corners are (0, 2), (0, -2), (10,
  // -2) and (10, 2), which goes once round the outline.
  const left = leftNormal(unit(sub(end, start)))
  const beside = (point: Point, half: number) => along(point, left, half)
  return {
    startLeft: beside(start, width / 2),
    startRight: beside(start, -width / 2),
    endRight: beside(end, -width / 2),
    endLeft: beside(end, width / 2),
  }
}

/**
 * Width is not among these, so `isAlike` keeps runs of different widths apart.
 */
const ownKeys = ['start', 'end', 'startPartnerId', 'endPartnerId', 'connectIds']
/** "start.x" */
function coordinateOf(key: string): [End, 'x' | 'y'] | undefined {
  // "start.x" gives start and x; "width" has no second part and gives undefined, which sends
  // callers to the base class.
  const [end, axis] = key.split('.')
  return (end === 'start' || end === 'end') && (axis === 'x' || axis === 'y') ? [end, axis] : undefined
}

/**
 * Stands in for an end that the properties lack, so that `curveOf` still returns a line.
 */
const NOWHERE: Point = { x: 0, y: 0 }

/** The base of what runs straight from one fitting to the next and is drawn as wide as it is: ducts, trays. */
export abstract class DbRun<P extends RunParams = RunParams> extends DbBaseConnectionLineEntity<P> implements Run {
  /**
   * A static override replaces the inherited list, so the base paths have to be spread in again.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbBaseConnectionLineEntity.refs,
    { path: 'customedProps.startPartnerId', lone: 'drop' },
    { path: 'customedProps.endPartnerId', lone: 'drop' },
  ]

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFittings, 'runs')
  }
  get dependsOnNeighbours(): true {
    return true
  }

  // ----- where it runs -----

  protected curveOf({ start = NOWHERE, end = NOWHERE }: P): Axis {
    return new GeoLine(start, end)
  }
  protected alongCurve(props: P, { start, end }: Axis): P {
    return { ...props, start: copyPoint(start), end: copyPoint(end) }
  }
  get jointKeys(): readonly string[] {
    return ['start', 'end', 'width']
  }
  /** Sizes that grow when it is scaled. */
  protected get sizeKeys(): readonly string[] {
    // A subclass that adds a size has to list it here, or scaling leaves it as it was. Values that
    // aren't numbers are skipped.
    return ['width']
  }
  protected override movedBy(props: P, tf: MatrixRecord): P {
    const moved = super.movedBy(props, tf)
    // A transform for which `similarityOf` gives nothing counts as factor 1: the points move and
    // the sizes stay.
    const { factor } = similarityOf(tf) ?? { factor: 1 }
    if (factor === 1) return moved
    const sizes = Object.entries(props).filter(
      ([key, value]) => this.sizeKeys.includes(key) && typeof value === 'number',
    )
    // Sizes are multiplied from the properties before the move, so the factor is applied once:
    // width 200 with factor 2 becomes 400.
    return { ...moved, ...Object.fromEntries(sizes.map(([key, value]) => [key, (value as number) * factor])) }
  }

  get width(): number {
    return this.customedProps.width
  }
  get halfWidth(): number {
    return this.width / 2
  }
  middle(): Point {
    return midPoint(this.start, this.end)
  }
  getMidLine(): Axis {
    return this.axis
  }
  /** The corners of its outline. */
  get endPoints(): Corners {
    const { axis, width } = this
    // A block may show it larger.
    const scale = axis.getLength() / this.getGeoLine().getLength() || 1
    // With an axis of 2000 over a stored line of 1000, a width of 300 is outlined as 600. For a
    // run without length 0 / 0 is NaN, and the scale falls back to 1.
    return cornersOf(axis.start, axis.end, width * scale)
  }
  /**
   * Taken from the corners, so the box covers the width and not just the axis.
   */
  override calculateBbox(): Bbox {
    return countPointsBbox(Object.values(this.endPoints))
  }

  // ----- property palette -----

  /** The rows of its ends. */
  protected get endItems(): PropertyItem[] {
    return [
      ...pointItems('start.x', 'start.y', 'noun.property.startPointCoordinate'),
      ...pointItems('end.x', 'end.y', 'noun.property.endPointCoordinate'),
    ]
  }
  override getPropertyByKey(key: string): unknown {
    const coordinate = coordinateOf(key)
    return coordinate ? this[coordinate[0]][coordinate[1]] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // The empty list leaves both names undefined for other keys, which then go to the base class.
    // A coordinate is written by assigning a whole new point, with the other coordinate kept.
    const [end, axis] = coordinateOf(key) ?? []
    if (end && axis) this[end] = { ...this[end], [axis]: Number(value) }
    else super.setProperty(key, value)
  }

  // ----- neighbours -----

  partnerId(end: End): string | undefined {
    // A falsy id counts as no partner, so callers need to test for undefined only.
    return this.customedProps[`${end}PartnerId`] || undefined
  }
  setPartner(end: End, id: string | undefined): void {
    // Writes nothing when the partner is the same. This changes the side of the run only; the
    // mouth of the fitting is set separately.
    if (this.partnerId(end) !== id) this.write({ [`${end}PartnerId`]: id } as Partial<P>)
  }
  /** Only an end that stayed keeps its fitting. */
  protected override stretchOf(from: Point, to: Point): Partial<P> {
    // Ends are compared with the end of the same name. When a run from 0 to 1000 is cut at 400,
    // the first piece keeps its start fitting and loses the one at its end; a stretch given in
    // reverse keeps neither.
    const { start, end, customedProps: props } = this
    return {
      startPartnerId: samePoint(from, start, JOINT) ? props.startPartnerId : undefined,
      endPartnerId: samePoint(to, end, JOINT) ? props.endPartnerId : undefined,
    } as Partial<P>
  }
  /** What two stretches may differ in and still be one run. */
  protected get ownKeys(): readonly string[] {
    return ownKeys
  }
  override isAlike(_end: End, other: ConnectionLine, _itsEnd: End): boolean {
    if (other.typeName !== this.typeName) return false
    const [own, its] = [this.customedProps, (other as ConnectionLine & DbRun).customedProps as P]
    // Keys of both, so that a property only the other run has is compared as well.
    const keys = new Set([...Object.keys(own), ...Object.keys(its)]) as Set<keyof P & string>
    return [...keys].every((key) => this.ownKeys.includes(key) || equal(own[key], its[key]))
  }
  override getOffsetCurves(offset: number, point?: Point): DbEntity[] {
    const copies = super.getOffsetCurves(offset, point) as this[]
    // A copy lies beside the original, away from the fittings that the original ends in.
    for (const copy of copies) copy.write({ startPartnerId: undefined, endPartnerId: undefined } as Partial<P>)
    return copies
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    // The order is fixed: the grip methods below take index 0 as the start, 1 as the middle and 2
    // as the end.
    return [this.start, this.middle(), this.end]
  }
  /** The middle one only pushes it aside. */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Read from the entity as it was when the drag began, if one is given, not from the state that
    // earlier moves left.
    const { axis, customedProps } = originEntity as this
    if (index !== 1) {
      this.moveEnd(index === 0 ? 'start' : 'end', newPos)
      return
    }
    // Back to the original properties first; otherwise the shifts of successive calls would add
    // up.
    this.writeProps(customedProps)
    // The shift is square to the axis: for an axis from (0, 0) to (10, 0) and a cursor at (7, 3)
    // the foot is (7, 0), so the run moves by (0, 3).
    this.translate(sub(newPos, footOnLine(axis.start, axis.end, newPos)))
  }
  /** With fields at the cursor, which show the new length, the end that stays. */
  override getStartGripPoint(index: number, originEntity: DbEntity = this, isDynamic = false): Point | undefined {
    if (index === 1) return undefined
    const { start, end } = (originEntity as this).axis
    // With dynamic fields grip 0 gives the end and grip 2 the start; without them each gives its
    // own point.
    return (index === 0) === isDynamic ? end : start
  }
}
