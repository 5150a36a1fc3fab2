/*
 * Keeps a circular arc as two ends, a radius and two flags, and derives centre, middle, angles and
 * length from them when asked. Grips, stretching, extending and the angle and radius properties
 * first work out a complete new shape and then commit it through replaceAttrs, so ends, radius and
 * flags change together. Drags start from the attributes of originEntity instead of the previous
 * step, which keeps rounding and offsets from piling up. Where the result can't be a circular arc,
 * as after uneven scaling, a new elliptical entity is returned instead.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, SelectPoint } from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween, arcBox, arcCircle, arcPointAtTurn, arcPoints, arcSweep, turnAlong } from '#geometry/arc/arcMath.ts'
import { getBboxFromPoints, isIntersected } from '#geometry/base/bboxMath.ts'
import { GeoEllipseArc } from '#geometry/ellipse/ellipseArc.ts'
import { transformedAxes } from '#geometry/ellipse/ellipseMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { ArcRecord, Bbox, MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { distance, lerp, pointTowards, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import type { AttachedProps } from '../base/attached.ts'
import { extendArc, type IntersectionCache, pointsToReach } from '../base/extend.ts'
import { mirrors, similarityOf } from '../base/motions.ts'
import { angleItem, lengthItem, pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import { getCircleRenderSplitNum, piecesOfTurn } from '../base/precision.ts'
import { type Round, trimmedArc } from '../base/round.ts'
import { DbRoundCurve } from '../base/roundCurve.ts'
import { type ExtensionPoint, extensionFromEnds } from '../base/snapResults.ts'
import { arcRecord, arcWithEndAngle, dragArcGrip, movedArc, plainPoint, updateArc } from './edit.ts'

/**
 * Two ends and a radius fit up to four arcs, and isLargeArc with isSweep picks one of them. Code
 * that moves an end or reverses the direction has to keep the flags in step, or the arc jumps to
 * another of the four.
 */
export interface ArcAttrs extends EntityAttrs, ArcRecord {
  customedProps?: AttachedProps
}

/**
 * Keys for which setProperty insists on a finite number. Values of other keys go on to the base
 * class unchecked.
 */
const COMPUTED: ReadonlySet<string> = new Set(['centerPointX', 'centerPointY', 'startAngle', 'endAngle', 'radius'])

/** A part of a circle, given by its ends. */
export class DbArc extends DbRoundCurve<ArcAttrs, GeoArc> {
  static override readonly typeName: string = ObjectNameEnum.Arc
  static override readonly drawingAttributeName: string = 'arcs'

  override beforeSetAttrs(record: ArcAttrs): ArcAttrs {
    const base = super.beforeSetAttrs(record)
    const { customedProps: props } = base
    const start = plainPoint(base.start)
    const end = plainPoint(base.end)
    // Only existing customedProps are given an empty centerMarkIds list; an arc without
    // customedProps stays without.
    const lacksList = props && !Array.isArray(props.centerMarkIds)
    // Hands back the same record when nothing had to change. The test is by identity, so it counts
    // on plainPoint returning a point that needs no work as it is.
    if (start === base.start && end === base.end && !lacksList) return base
    return { ...base, start, end, ...(lacksList && { customedProps: { ...props, centerMarkIds: [] } }) }
  }

  protected makeGeo(): GeoArc {
    return GeoArc.toGeo(this.attrs)
  }
  override calculateBbox(): Bbox {
    return arcBox(this.attrs)
  }
  protected get round(): Round {
    return { circle: arcCircle(this.attrs), arc: this.attrs }
  }

  start(): Point {
    return this.attrs.start
  }
  end(): Point {
    return this.attrs.end
  }
  override center(): Point {
    return this.toGeo().center()
  }
  mid(): Point {
    return this.toGeo().mid()
  }
  override getEndPoints(): Point[] {
    return [this.attrs.start, this.attrs.end]
  }
  override getMidPoints(): Point[] {
    return [this.mid()]
  }

  /**
   * The count is for a full turn: with 180 pieces a half circle gets 90 chords and 91 points.
   * Coinciding ends leave no turn to divide, so a single point is returned.
   */
  private points(pieces: number): Point[] {
    const { start, end } = this.attrs
    return samePoint(start, end) ? [start] : arcPoints(this.attrs, pieces)
  }
  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    return this.points(getCircleRenderSplitNum(level))
  }
  /**
   * Counts pieces from the radius and the render options, while getTessellationPoints knows only
   * the level. The two can therefore give different chords for the same arc.
   */
  protected drawnPoints(options: RenderOptions): Point[] {
    return this.points(piecesOfTurn(this.attrs.radius, options))
  }

  // ----- transformations -----

  protected transformed(tf: MatrixRecord): ArcRecord {
    // Holds only for matrices that scale evenly, for which similarityOf gives a result;
    // transformBy sends the others another way. Comparing isSweep with mirrors flips the direction
    // exactly when the matrix mirrors.
    const { start, end, radius, isLargeArc, isSweep } = this.attrs
    const { factor, mirrors } = similarityOf(tf)!
    return {
      start: transform(start, tf),
      end: transform(end, tf),
      radius: radius * factor,
      isLargeArc,
      isSweep: isSweep !== mirrors,
    }
  }

  /** Uneven scaling makes an elliptical arc of it. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    // An even matrix changes this arc in place. Otherwise this arc stays as it is and a new entity
    // is returned, which the caller has to put in its place. Radius 10 stretched by 2 along x
    // gives rx 20 and ry 10.
    if (similarityOf(tf)) return super.transformBy(tf, skipChangedKeys)
    const { start, end, radius, isLargeArc, isSweep } = this.attrs
    return this._drawing.createNormalEntity(ObjectNameEnum.EllipseArc, {
      ...this.inheritedAttrs(),
      ...transformedAxes({ rx: radius, ry: radius }, tf),
      start: transform(start, tf),
      end: transform(end, tf),
      isLargeArc,
      isSweep: isSweep !== mirrors(tf),
    })
  }

  // ----- snapping and hits -----

  /** Also where only the drawn chords meet the rectangle. */
  override isIntersectedWith(rect: Rect): boolean {
    if (super.isIntersectedWith(rect)) return true
    const picked = getBboxFromPoints(rectCorners(rect))
    // A cheap test on boxes spares the tessellation for rectangles that are nowhere near.
    if (!isIntersected(this.bbox(), picked)) return false
    const points = this.getTessellationPoints()
    return points.some((end, i) => {
      // The first point has no chord before it. A single point from coinciding ends therefore
      // never hits.
      const chord = i ? new GeoLine(points[i - 1], end) : undefined
      return !!chord && isIntersected(chord.getBbox(), picked) && chord.isIntersectedWith(rect)
    })
  }

  /** Where the pointer follows the rest of the circle. */
  getExtension(pos: Point, tol: number): ExtensionPoint | undefined {
    const center = this.center()
    // The nearest point of the full circle in the direction of the pointer. For an upper half of
    // radius 10 about the origin, a pointer at (0, -10.5) gives (0, -10) at a distance of 0.5.
    // Points on the arc itself are refused below, as they aren't an extension.
    const snapPos = pointTowards(center, pos, this.attrs.radius)
    const minDist = distance(snapPos, pos)
    if (minDist > tol || this.isPtOnCurve(snapPos)) return undefined
    return { snapPos, minDist, startPos: this.attrs.end }
  }

  override getExtensionWithStartPoints(pos: Point, tol: number, startPoints: Point[]): ExtensionPoint | undefined {
    return extensionFromEnds(this, pos, tol, startPoints)
  }

  // ----- grips and stretching -----

  override getGripPoints(): Point[] {
    const { start, end } = this.attrs
    // The order is a contract with moveGripPointsAt, which receives the index: 0 centre, 1 start,
    // 2 middle, 3 end.
    return [this.center(), start, this.mid(), end]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Gives nothing when the dragged point allows no arc, for instance a middle on the chord; the
    // last good shape then stays.
    const arc = dragArcGrip((originEntity as DbArc).attrs, index, newPos)
    if (arc) this.replaceAttrs({ ...this.attrs, ...arc })
  }

  /** Numbered 0 centre, 1 start, 2 end, other than the grips. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.pointsInside(rect, [this.center(), this.attrs.start, this.attrs.end])
  }

  override updateStretchModel(
    points: readonly { index: number }[],
    offset: Point,
    originEntity: DbEntity = this,
  ): void {
    const origin = (originEntity as DbArc).attrs
    // Tells for start and end whether each is among the picked points. The centre, 0, is ignored,
    // so picking it alone moves nothing.
    const [start, end] = [1, 2].map((index) => points.some((p) => p.index === index))
    if (!start && !end) return
    const moved = movedArc(origin, offset)
    // With both ends picked the whole arc shifts and keeps its shape.
    if (start && end) this.replaceAttrs({ ...this.attrs, ...moved })
    else if (start) {
      // The other end stays fixed and the height over the chord is kept, so the radius has to
      // change. A chord growing from 20 to 40 under a height of 10 takes the radius from 10 to 25.
      const shape = updateArc(origin, origin.end, origin.start, moved.start)
      // The order of the spreads matters: the original shape first wipes out what an earlier drag
      // step left, then the moved end and the new radius and flags go on top.
      this.replaceAttrs({ ...this.attrs, ...arcRecord(origin), start: moved.start, ...shape })
    } else {
      const shape = updateArc(origin, origin.start, origin.end, moved.end)
      this.replaceAttrs({ ...this.attrs, ...arcRecord(origin), end: moved.end, ...shape })
    }
  }

  // ----- along the arc -----

  override getParamAtPoint(point: Point): number | undefined {
    if (!this.isPtOnCurve(point)) return undefined
    // The ends are matched first so that they give exactly 0 and 1, whatever rounding does to the
    // turn. In between it is a share of the sweep: a quarter turn along a half circle is 0.5.
    if (samePoint(point, this.attrs.start)) return 0
    return samePoint(point, this.attrs.end) ? 1 : turnAlong(this.attrs, point) / arcSweep(this.attrs)
  }

  override getPointAtParam(param: number): Point | undefined {
    // Written as a negation so that NaN is refused too.
    if (!(param >= 0 && param <= 1)) return undefined
    // Hands out the stored ends, using the parameter as index, instead of recomputing them with
    // rounding.
    if (param === 0 || param === 1) return this.getEndPoints()[param]
    return arcPointAtTurn(this.attrs, arcSweep(this.attrs) * param)
  }

  override getEqualDistancePoints(step: number): Point[] {
    // Distance over radius is the turn in radians: 5 along a radius of 10 is a turn of 0.5.
    return stepsAlong(step, this.getLength()).map((d) => arcPointAtTurn(this.attrs, d / this.attrs.radius))
  }

  override toPolylineItem(): PolylineItem {
    return this.toGeo().toPolylineItem()
  }

  // ----- cutting, extending, offset -----

  private between(start: Point, end: Point): ArcRecord {
    // Keeps centre and direction and lets isLargeArc follow from the new ends. Anticlockwise from
    // (10, 0) to (0, -10) about the origin is 270 degrees, so the flag comes out true.
    return arcBetween(this.center(), start, end, this.attrs.isSweep)
  }

  override getSplitCurves(pos: Point): DbArc[] {
    const { start, end } = this.attrs
    // Both pieces are copies that meet at pos, and this arc isn't changed. The point must lie on
    // the arc, as nothing here moves it there.
    return [this.copyWith(this.between(start, pos)), this.copyWith(this.between(pos, end))]
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    // A piece needs two points to bound it.
    if (points.length < 2) return undefined
    const piece = trimmedArc(this.round, points)
    return this._drawing.createPreviewEntity(ObjectNameEnum.EllipseArc, { ...this.inheritedAttrs(), ...piece })
  }

  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    const { start, end, radius, isLargeArc, isSweep } = this.attrs
    // The arc is passed as an elliptical one with equal radii, the form in which extendArc takes
    // its path.
    const path = new GeoEllipseArc(start, end, radius, radius, isLargeArc, isSweep)
    return extendArc(path, picks, pointsToReach(this, models, cache, extend))
  }

  /** Between the new start and the new end, on the same circle. */
  override getExtendCurve([start, end]: Point[]): DbEntity {
    // Changes this arc itself, unlike splitting. If either end is missing, nothing is committed
    // and the arc is returned as it was.
    if (start && end) this.replaceAttrs({ ...this.attrs, ...this.between(start, end) })
    return this
  }

  /** Outwards for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const geo = this.toGeo()
    const moved = geo.getOffsetCurves(this.offsetDistance(d, point))
    // Getting the same object back means that no radius was left, so there is no curve to offer.
    // The new arc receives the shape only, not the colour or other attributes of this one.
    return moved === geo ? [] : [this._drawing.createTempEntity(ObjectNameEnum.Arc, arcRecord(moved))]
  }

  override getExplodesToSnap() {
    return [{ typeName: this.typeName, attributes: this.attrs }]
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // For rows that follow from the others: they are shown but not editable, and setProperty has
    // no case of its own for them.
    const derived = { reload: true, disabled: true }
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('centerPointX', 'centerPointY', 'noun.property.circleCenterCoordinates', { reload: true }),
        sizeItem('radius', 'noun.radius', { intlParams: { upper: true }, reload: true }),
        angleItem('startAngle', 'noun.property.startAngle', { reload: true }),
        angleItem('endAngle', 'noun.property.endAngle', { reload: true }),
        angleItem('totalAngle', 'noun.property.totalAngle', derived),
        lengthItem('length', 'noun.property.arcLength', derived),
        lengthItem('area', 'word.area', derived),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    const geo = this.toGeo()
    switch (key) {
      case 'startAngle':
        return toDegree(directionAngle(geo.center(), geo.start))
      case 'endAngle':
        return toDegree(directionAngle(geo.center(), geo.end))
      case 'totalAngle':
        // With true the angle comes in degrees, 180 for a half circle, to match the two rows
        // above.
        return geo.angle(true)
      case 'area':
        return geo.getArea()
      case 'length':
        return geo.getLength()
      case 'centerPointX':
        return geo.center().x
      case 'centerPointY':
        return geo.center().y
      default:
        return super.getPropertyByKey(key)
    }
  }

  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    // Text that isn't a number is dropped here, before it could reach the coordinates as NaN.
    if (COMPUTED.has(key) && !Number.isFinite(number)) return
    const center = this.center()
    const { attrs } = this
    switch (key) {
      case 'centerPointX':
        // The centre isn't stored, so moving it means shifting the whole arc by the difference:
        // from x = 0 to 3 both ends move by 3.
        this.translate(sub({ x: number, y: center.y }, center))
        break
      case 'centerPointY':
        this.translate(sub({ x: center.x, y: number }, center))
        break
      case 'startAngle':
      case 'endAngle':
        // The end slides along the same circle to the given angle in degrees. With the start at 0,
        // an end angle of 270 also makes the arc a large one.
        this.replaceAttrs({ ...attrs, ...arcWithEndAngle(attrs, key === 'startAngle' ? 'start' : 'end', number) })
        break
      case 'radius': {
        // About the centre: between fixed ends a smaller radius may be none at all.
        if (!(number > 0)) break
        // Pushes both ends away from the centre by the ratio of the radii: from 10 to 20 the ratio
        // is 2, and (10, 0) becomes (20, 0) about the origin. The turn stays the same, so the
        // flags remain valid.
        const [start, end] = this.getEndPoints().map((p) => lerp(center, p, number / attrs.radius))
        this.replaceAttrs({ ...attrs, start, end, radius: number })
        break
      }
      default:
        super.setProperty(key, value)
    }
  }
}

export const isDbArc = (object: unknown): object is DbArc => object instanceof DbArc
