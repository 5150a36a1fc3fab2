/*
 * Implements a part of an ellipse as a drawing entity. The attributes hold the two ends, radii,
 * angle and two flags but no centre, so the full ellipse is derived from them whenever it is
 * needed. Edits that move an end first find points on that ellipse and then rebuild the ends and
 * flags together, because the flags must match the ends. Grip drags and the radius fields share
 * one path, so the ends follow the axes in both cases. Splitting, trimming and extending all keep
 * to the same ellipse.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import { GeoEllipseArc } from '#geometry/ellipse/ellipseArc.ts'
import { arcEllipse, ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { eccentricAngle, ellipsePoint, nearestOnEllipse } from '#geometry/ellipse/ellipseMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import type { EllipseArcRecord, MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { distance, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import { ellipseQuadrants, endAngle, movedAxes, pointAtEndAngle, trimmedEllipseArc } from '../ellipse/edit.ts'
import { DbOval } from '../ellipse/oval.ts'
import { extendArc, type IntersectionCache, pointsToReach } from '../base/extend.ts'
import { mirrors } from '../base/motions.ts'
import { angleItem, lengthItem, pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import { getCircleRenderSplitNum } from '../base/precision.ts'
import { type ExtensionPoint, extensionFromEnds } from '../base/snapResults.ts'
import { axisEnd, dragEllipseArcGrip, ellipseArcGrips, endAfterAxisMove } from './grips.ts'

export interface EllipseArcAttrs extends EntityAttrs, EllipseArcRecord {}

/** Of the rest of the ellipse that a selected arc belongs to, in percent. */
const GHOST_OPACITY = 65

/** A part of an ellipse, given by its ends; parameters are eccentric angles. */
export class DbEllipseArc extends DbOval<EllipseArcAttrs, GeoEllipseArc> {
  static override readonly typeName: string = ObjectNameEnum.EllipseArc
  static override readonly drawingAttributeName: string = 'ellipseArcs'

  protected makeGeo(): GeoEllipseArc {
    const { start, end, rx, ry, isLargeArc, isSweep, angle } = this.attrs
    return new GeoEllipseArc(start, end, rx, ry, isLargeArc, isSweep, angle)
  }
  /**
   * Derived afresh on each read, so it follows the current attributes; read it before changing
   * them if the old ellipse is needed.
   */
  protected get ellipse() {
    return arcEllipse(this.attrs)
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
    return this.toGeo().getMidPoints()
  }
  override getEndPoints(): Point[] {
    return [this.attrs.start, this.attrs.end]
  }
  /** With `noVisible` also those beside the arc. */
  override getQuadrantPoints(noVisible = false): Point[] {
    const points = ellipseQuadrants(this.ellipse)
    // The upper half of an unturned ellipse keeps top, left and right and drops the bottom.
    return noVisible ? points : points.filter((p) => this.isPtOnCurve(p))
  }
  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    return this.toGeo().getTessellationPoints(getCircleRenderSplitNum(level))
  }
  /** Faintly the rest of the ellipse; the arc itself shows that it is selected. */
  override createAssistantEntityIfSelected(): DbEntity[] {
    const { start, end, isSweep } = this.attrs
    // Going on from the end to the start in the same direction covers exactly what the arc leaves
    // out.
    const rest = ellipseArcBetween(this.ellipse, end, start, isSweep)
    const attrs = { ...this.inheritedAttrs(), ...rest, opacity: GHOST_OPACITY }
    return [this._drawing.createPreviewEntity(this.typeName, attrs)]
  }

  protected transformed(tf: MatrixRecord): Partial<EllipseArcAttrs> {
    const { start, end, isSweep } = this.attrs
    // Both ends go through the same matrix as the axes, so they stay on the new ellipse. A
    // mirroring matrix reverses the direction of travel, and the inequality flips `isSweep` just
    // then. The large-arc flag can stay, since such a map keeps halves of an ellipse as halves.
    return {
      ...movedAxes(this.attrs, tf),
      start: transform(start, tf),
      end: transform(end, tf),
      isSweep: isSweep !== mirrors(tf),
    }
  }

  // ----- snapping -----

  /** Where the pointer follows the rest of the ellipse. */
  getExtension(pos: Point, tol: number): ExtensionPoint | undefined {
    const snapPos = nearestOnEllipse(this.ellipse, pos)
    const minDist = distance(snapPos, pos)
    // A nearest point on the arc itself is no extension; just the remaining part of the ellipse
    // counts.
    if (minDist > tol || this.isPtOnCurve(snapPos)) return undefined
    return { snapPos, minDist, startPos: this.attrs.end }
  }

  override getExtensionWithStartPoints(pos: Point, tol: number, startPoints: Point[]): ExtensionPoint | undefined {
    return extensionFromEnds(this, pos, tol, startPoints)
  }

  /**
   * A coarse test by a circle about the centre of the box: a 40 by 10 box with the default
   * tolerance accepts points less than 45 away.
   */
  checkPosInBboxRange(pos: Point, tol = 5): boolean {
    const box = this.bbox()
    return distance(pos, centerPos(box)) < tol + Math.max(box.maxX - box.minX, box.maxY - box.minY)
  }

  // ----- grips and stretching -----

  override getGripPoints(): GripPoint[] {
    // A drawing without any UCS counts as unrotated.
    const ucs = this._drawing.UCSs.length ? this._drawing.getCurrentUCS() : undefined
    return ellipseArcGrips(this.toGeo(), (ucs as { currentRotate?: number } | undefined)?.currentRotate ?? 0)
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbEllipseArc
    // Shape and grips come from `originEntity`, not from this arc. Passing the state before the
    // drag keeps successive pointer moves from adding up, and lets the grip index keep its meaning
    // while this arc changes.
    const moved = dragEllipseArcGrip(origin.attrs, origin.getGripPoints(), index, newPos)
    // No result means an unknown grip or a drag that would leave no valid arc; the arc then stays
    // as it is.
    if (moved) this.replaceAttrs({ ...this.attrs, ...moved })
  }

  newTerminalPoint(index: number, d: number): Point | undefined {
    // Just grips 1 to 4 have an axis end, so the centre and the arc's own ends give undefined.
    return axisEnd(this.attrs, index, d)
  }
  /** The other axis and the place of the grip follow from its index. */
  getNewPointByMoveGripPoint(_line: unknown, _gripPoint: Point, terminalPoint: Point, d: number, index: number): Point {
    // With rx going from 20 to 40 by grip 4, an end at (-20, 0) goes to (-40, 0).
    return endAfterAxisMove(this.attrs, terminalPoint, d, index)
  }

  /** 0 centre, 1 start, 2 end. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // `updateStretchModel` relies on this order when it looks for indexes 1 and 2.
    return this.pointsInside(rect, [this.center(), this.attrs.start, this.attrs.end])
  }

  /** Only as a whole: both ends have to be picked. */
  override updateStretchModel(points: readonly { index: number }[], offset: Point): void {
    if ([1, 2].every((index) => points.some((p) => p.index === index))) this.translate(offset)
  }

  // ----- along the arc -----

  override getParamAtPoint(point: Point): number | undefined {
    if (!this.isPtOnCurve(point)) return undefined
    // Param 0 stands for the start, whatever its eccentric angle: an arc from 1 to 2 answers 0 at
    // its start and 2 at its end. `getPointAtParam` turns 0 back into the start.
    return samePoint(point, this.attrs.start) ? 0 : eccentricAngle(this.ellipse, point)
  }
  override getPointAtParam(param: number): Point | undefined {
    // Written as a negation so that NaN is refused along with negative values.
    if (!(param >= 0)) return undefined
    return param === 0 ? this.attrs.start : ellipsePoint(this.ellipse, param)
  }

  override getEqualDistancePoints(step: number): Point[] {
    const { start, isSweep } = this.attrs
    const whole = this.toGeo().toEllipse()
    // The walk is along the whole ellipse from the start, in the arc's own direction. A half
    // circle of radius 10 with steps of 5π gives just its top, as the end isn't included.
    return stepsAlong(step, this.getLength()).map((d) => whole.getNextPointInEllipse(start, d, !isSweep))
  }

  override toPolylineItem(): PolylineItem[] {
    return itemsThrough(this.getTessellationPoints())
  }

  // ----- cutting, extending, offset -----

  override getSplitCurves(pos: Point): DbEllipseArc[] {
    const { start, end, isSweep } = this.attrs
    // Each piece gets its own large-arc flag, since half of a large arc may be a small one. `pos`
    // is used as it is, so it should already lie on the arc.
    const between = (from: Point, to: Point) => ellipseArcBetween(this.ellipse, from, to, isSweep)
    return [this.copyWith(between(start, pos)), this.copyWith(between(pos, end))]
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    const piece = trimmedEllipseArc(this.ellipse, points)
    // The piece is spread last, so its ends and flags replace the copied ones.
    return this._drawing.createPreviewEntity(this.typeName, { ...this.copiedAttrs(), ...piece })
  }

  multiplePointsToExtend(picks: Point[], points: Point[]): Point[] {
    return extendArc(this.toGeo(), picks, points)
  }

  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    // The models are first reduced to points that the ellipse can reach; the picks then decide
    // which of them count.
    return this.multiplePointsToExtend(picks, pointsToReach(this, models, cache, extend))
  }

  /** Between the new start and the new end, on the same ellipse. */
  override getExtendCurve([start, end]: Point[]): DbEntity {
    // Changes this arc in place and returns it, not a copy. If either point is missing, nothing
    // changes.
    if (start && end) {
      this.replaceAttrs({ ...this.attrs, ...ellipseArcBetween(this.ellipse, start, end, this.attrs.isSweep) })
    }
    return this
  }

  /** Outwards for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    // If the distance would use up a radius, the geometry keeps its size: 10 inwards on a 20 by 10
    // arc still gives 20 by 10.
    const { start, end, rx, ry, isLargeArc, isSweep, angle } = this.toGeo().getOffsetCurves(
      this.offsetDistance(d, point),
    )
    return [this._drawing.createTempEntity(this.typeName, { start, end, rx, ry, isLargeArc, isSweep, angle })]
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The longer radius is picked on each call, so the rows can swap keys after an edit. Each
    // editable row of this group has its own branch in `setProperty`; the area is computed and
    // therefore disabled.
    const { rx, ry } = this.attrs
    const [long, short] = rx >= ry ? ['rx', 'ry'] : ['ry', 'rx']
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('centerPointX', 'centerPointY', 'noun.property.circleCenterCoordinates', { reload: true }),
        sizeItem(long, 'noun.property.longAxisRadius', { reload: true }),
        sizeItem(short, 'noun.property.shortAxisRadius', { reload: true }),
        angleItem('startAngle', 'noun.property.startAngle', { reload: true }),
        angleItem('endAngle', 'noun.property.endAngle', { reload: true }),
        lengthItem('area', 'word.area', { disabled: true }),
      ]),
    ]
  }

  /** The angle of an end in degrees. */
  checkTerminalPosAngle(terminalPoint: Point): number {
    // The counterpart of `pointAtEndAngle`: an angle set through `setProperty` reads back as the
    // same direction.
    return endAngle(this.ellipse, terminalPoint)
  }

  /**
   * These keys aren't attributes; they are worked out from the ends and the ellipse on each read.
   */
  override getPropertyByKey(key: string): unknown {
    switch (key) {
      case 'startAngle':
        return this.checkTerminalPosAngle(this.attrs.start)
      case 'endAngle':
        return this.checkTerminalPosAngle(this.attrs.end)
      case 'area':
        return this.getArea()
      case 'centerPointX':
        return this.center().x
      case 'centerPointY':
        return this.center().y
      default:
        return super.getPropertyByKey(key)
    }
  }

  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    // Taken before any change, so that every branch works from the same ellipse.
    const { attrs, ellipse } = this
    const center = this.center()
    // Rebuilds the arc between two ends in its present direction. Coinciding ends are refused, as
    // they would leave an arc without extent.
    const place = (start: Point, end: Point) => {
      if (!samePoint(start, end))
        this.replaceAttrs({ ...attrs, ...ellipseArcBetween(ellipse, start, end, attrs.isSweep) })
    }
    // Text that isn't a number, or an infinite value, would otherwise spread NaN into the ends.
    if (COMPUTED.has(key) && !Number.isFinite(number)) return
    // The centre isn't stored, so the whole arc is shifted by the difference: from x = 0 to 5 the
    // offset is (5, 0).
    if (key === 'centerPointX') this.translate(sub({ x: number, y: center.y }, center))
    else if (key === 'centerPointY') this.translate(sub({ x: center.x, y: number }, center))
    else if (key === 'startAngle') place(pointAtEndAngle(ellipse, number), attrs.end)
    else if (key === 'endAngle') place(attrs.start, pointAtEndAngle(ellipse, number))
    else if (key === 'rx' || key === 'ry') {
      // Typing a radius acts like dragging the top or right grip to that distance, so the ends
      // keep their eccentric angles. With rx = 40 the grip goes to (40, 0) on an unturned ellipse
      // about the origin. Grips 1 and 4 have an axis end for any length, which is why the
      // assertion holds.
      if (number > 0) this.moveGripPointsAt(key === 'ry' ? 1 : 4, axisEnd(attrs, key === 'ry' ? 1 : 4, number)!)
    } else super.setProperty(key, value)
  }
}

/**
 * Keys whose values must be finite numbers. It may stand below the class because it is read when
 * `setProperty` runs, after the module has loaded.
 */
const COMPUTED: ReadonlySet<string> = new Set(['centerPointX', 'centerPointY', 'startAngle', 'endAngle', 'rx', 'ry'])

export const isDbEllipseArc = (object: unknown): object is DbEllipseArc => object instanceof DbEllipseArc
