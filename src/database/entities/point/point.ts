/*
 * Shows a point as a dot or a figure and answers for its box, snapping, hits, grips and icons. The
 * type comes from the point or else from the drawing's variables, which also decide whether the
 * figure has a fixed size or follows the view. In the latter case drawing stores half the size in
 * relativeScale, and the curves for box and hits are built from it, so there are none before the
 * first draw. The curves are cached; drawing a figure drops them, together with the box, when type
 * or size has changed.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CIRCLE_SPLIT_NUM } from '#common/numbers/tolerance.ts'
import type { SystemVariable } from '#database/core/drawing/drawing.ts'
import type { EntityAttrs, OsnapPoint } from '#database/core/objects/entity.ts'
import { IconEnum, type IconKind, OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { DbMovable } from '../base/movable.ts'
import { pointItems, shapeGroup } from '../base/propertyRows.ts'
import { listOf, snapTo, snapToEach } from '../base/snapResults.ts'
import { type FigureCurve, figureCurves, figureIcon, hasDot, PointTypeEnum, runOf } from './figures.ts'

export interface PointAttrs extends EntityAttrs, Point {
  /** Of the plain dot, in pixels. */
  pointSize?: number
  /** A figure of its own; other points follow the drawing. */
  pointType?: number
}

/**
 * The cached curves together with the type and half size they were made for, so that dropOldFigure
 * can tell when they are out of date.
 */
interface Figure {
  type: number
  halfSize: number
  curves: FigureCurve[]
}

const DOT_SIZE = 3
const DEFAULT_SIZE = 5
/** Points on this layer are marks of dimensions and always dots. */
const DEFINITION_LAYER = 'DEFPOINTS'

/** A point, shown as a dot or as the figure that the drawing has chosen for its points. */
export class DbPoint extends DbMovable<PointAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Point
  static override readonly drawingAttributeName: string = 'points'

  /** Half the figure's size in drawing units when it was last drawn relative to the view. */
  declare private relativeScale?: number

  static getPointStyle(type: number): IconKind | undefined {
    return figureIcon(type)
  }

  /** The size that a drawing's variable stands for: its amount, 5 when there is none. */
  static convertPointSize(size: number | undefined): number {
    // The || catches NaN as well as 0, so the result is above 0: -8 gives 8, and 0 gives 5.
    return Math.abs(size ?? 0) || DEFAULT_SIZE
  }

  private get variables(): SystemVariable {
    const { parent_id } = this.attrs
    return this._drawing.getParentDrawingSystemVariable(parent_id)
  }

  getPointType(): number {
    // A type of 0 counts as none because of the ||. The point's own type comes first, then the
    // drawing's, then the plain point.
    return this.attrs.pointType || this.variables.pointType || PointTypeEnum.POINT
  }
  private get isDot(): boolean {
    // The layer outweighs the type: a point of type 4 on the definition layer is still a dot.
    return this.getPointType() === PointTypeEnum.POINT || this.layer?.attrs.name === DEFINITION_LAYER
  }
  private get isAbsolute(): boolean {
    return this.variables.pointStyle === 'absolute'
  }

  override center(): Point {
    return { x: this.attrs.x, y: this.attrs.y }
  }
  override getEndPoints(): Point[] {
    return [this.center()]
  }
  override getMidPoints(): Point[] {
    return [this.center()]
  }
  override toGeo(): GeoPoint {
    return new GeoPoint(this.attrs.x, this.attrs.y)
  }
  protected transformed(tf: MatrixRecord): Point {
    // Hands back just the mapped position. The size of the figure comes from the drawing's
    // variables, so there is nothing here to scale.
    return transform(this.center(), tf)
  }

  // ----- the figure -----

  private get halfSize(): number {
    // An absolute size of 20 gives 10. A figure that follows the view gives 0 until drawRelative
    // has run, and makeFigure then makes no curves.
    return this.isAbsolute ? DbPoint.convertPointSize(this.variables.pointSize) / 2 : (this.relativeScale ?? 0)
  }

  /** As large as it stands in the drawing; none before the first drawing of a figure that follows the view. */
  private curves(): FigureCurve[] {
    // Built at first use and then kept under the key 'figure', the same key that dropOldFigure
    // clears.
    return (this.getCache<Figure>('figure') ?? (this.setCache('figure', this.makeFigure()) as Figure)).curves
  }
  private makeFigure(): Figure {
    const { halfSize } = this
    // A point that its layer makes a dot is stored as a plain point, whatever its own type, and so
    // has no curves.
    const type = this.isDot ? PointTypeEnum.POINT : this.getPointType()
    return { type, halfSize, curves: halfSize > 0 ? figureCurves(type, halfSize, this.center()) : [] }
  }
  /** The variables of the drawing may have changed, or the view its scale. */
  private dropOldFigure(): void {
    const known = this.getCache<Figure>('figure')
    // Compares with the current half size, so drawRelative has to set relativeScale before it
    // calls this. With nothing cached there is nothing to drop.
    if (!known || (known.type === this.getPointType() && known.halfSize === this.halfSize)) return
    this.setCache('figure', null)
    // The box is merged from the same curves, so it has to be reset with them or it would keep the
    // old size.
    this.setCacheBbox()
  }

  override calculateBbox(): Bbox {
    const { x, y } = this.attrs
    const box = { minX: x, minY: y, maxX: x, maxY: y }
    // The filled circle's box is the bare point, without its radius.
    if (this.getPointType() === PointTypeEnum.CIRCLE_HATCH) return box
    const curves = this.curves()
    return curves.length ? mergeBboxArray(curves.map((curve) => curve.getBbox())) : box
  }

  override draw(renderer: EntityRenderer, options: RenderOptions): RenderGeometry {
    // The method has to return a geometry, so a hidden point returns an empty group.
    if (!this.display) return renderer.drawSubGeometries([])
    if (this.isDot) {
      // A size of 0 falls back to DOT_SIZE, like a missing one.
      return renderer.drawPoint(this.center(), this.color, this.attrs.pointSize || DOT_SIZE, this.opacity)
    }
    return this.isAbsolute ? this.drawAbsolute(renderer) : this.drawRelative(renderer, options)
  }

  drawAbsolute(renderer: EntityRenderer): RenderGeometry {
    this.dropOldFigure()
    // The figure is built at its place in drawing units, so no transformation is passed, unlike in
    // drawRelative.
    return renderer.drawSubGeometries(
      this.addPointsGeometry(renderer, this.getPointType(), this.halfSize, this.center()),
    )
  }

  /** In percent of the view's shorter side. */
  drawRelative(renderer: EntityRenderer, { width, height, scale }: RenderOptions): RenderGeometry {
    this.drawScale = scale
    const size = DbPoint.convertPointSize(this.variables.pointSize)
    // 800 pixels at a scale of 2 show 400 units. A size of 5 percent makes 20 units, and the
    // factor is half of that, 10.
    const factor = ((Math.min(width, height) / scale) * size) / 100 / 2
    // Stored before dropOldFigure compares sizes. In the other order the box and the hits would
    // lag one draw behind the picture.
    this.relativeScale = factor
    this.dropOldFigure()
    // Made with half size 1 around the origin; the transformation below scales the figure by the
    // factor and moves it to the point.
    const geometries = this.addPointsGeometry(renderer, this.getPointType(), 1, { x: 0, y: 0 })
    return renderer.drawSubGeometries(geometries, {
      scale: { x: factor, y: factor },
      rotate: 0,
      translate: this.center(),
    })
  }

  /** `halfSize` is half the extent of the figure. */
  addPointsGeometry(renderer: EntityRenderer, type: number, halfSize: number, basePoint: Point): RenderGeometry[] {
    const runs = figureCurves(type, halfSize, basePoint).map((curve) => runOf(curve, CIRCLE_SPLIT_NUM))
    const style = this.getDrawStyle()
    if (type === PointTypeEnum.CIRCLE_HATCH) {
      const { lineType, opacity } = style
      // figureCurves gives exactly one circle for this type, so the first run exists and is the
      // outline to fill.
      return [renderer.drawMeshPoints(runs[0], this.color, { holes: [], lineType, opacity, bbox: this.bbox() })]
    }
    const lines = runs.map((run) => renderer.drawPoints(run, style))
    // The dot has the pixel size of a plain point, so it does not depend on `halfSize`.
    return hasDot(type) ? [renderer.drawPoint(basePoint, this.color, DOT_SIZE), ...lines] : lines
  }

  // ----- snapping and hits -----

  /** Near a line of the figure too, the point is where it is. */
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    // The point itself wins when it is within the tolerance. Otherwise the first curve that is
    // near enough decides, even if a later one is nearer; the result has the curve's distance but
    // the point's position.
    const own = snapTo(this.center(), pos)
    if (own.minDist < tol) return own
    for (const curve of this.curves()) {
      const { minDist } = curve.getNearest(pos)
      if (minDist < tol) return { snapPos: own.snapPos, minDist }
    }
    return undefined
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number): OsnapPoint[] {
    // Ends and middles are offered without a look at the tolerance; it is applied to the nearest
    // and perpendicular modes below.
    if (mode === OsnapEnum.end) return snapToEach(this.getEndPoints(), pos)
    if (mode === OsnapEnum.mid) return snapToEach(this.getMidPoints(), pos)
    const offersNearest = mode === OsnapEnum.nearest || mode === OsnapEnum.perpendicular
    return offersNearest ? listOf(this.getNearest(pos, tol)) : []
  }

  override isIntersectedWith(rect: Rect): boolean {
    const curves = this.curves()
    // A dot, or a figure that has not been drawn yet, has no curves and is tested as a bare point.
    if (!curves.length) return GeoPoint.isPointInRect(this.center(), rect)
    return curves.some((curve) => curve.isIntersectedWith(rect))
  }

  override isIntersectedWithPolyline(polyline: GeoPolyline): boolean {
    const curves = this.curves()
    const ring = polyline.getPoints()
    if (!curves.length) return isPointInPoly(this.center(), ring)
    // A curve that lies wholly inside the ring crosses none of its sides, so its first point is
    // tested too. Four pieces are enough for a circle because the other points are not used.
    return curves.some((curve) => isPointInPoly(runOf(curve, 4)[0], ring) || curve.intersectWith(polyline).length > 0)
  }

  override getGripPoints(): Point[] {
    return [this.center()]
  }
  override moveGripPointsAt(index: number, { x, y }: Point): void {
    if (index === 0) this.replaceAttrs({ ...this.attrs, x, y })
  }
  override getSelectPoints(rect?: Rect) {
    const point = this.center()
    // Without a rectangle the point counts as selected.
    return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index: 0, point }] : []
  }

  // ----- icons -----

  pointIsNotIcon(): boolean {
    // Asks the drawing's variables alone; a type of the point's own plays no part.
    const { pointStyle, pointType } = this._drawing.systemVariable
    return pointStyle === 'relative' || (pointType || PointTypeEnum.POINT) === PointTypeEnum.POINT
  }

  /** Before the point is erased. */
  removePointIcon(): void {
    const { pointType = PointTypeEnum.POINT, pointStyle, pointSize } = this._drawing.systemVariable
    const isDot = pointType === PointTypeEnum.POINT
    // A figure has an icon in the relative style alone. The plain dot has one in either style, and
    // a type without an icon ends the method with no event.
    const figure = pointStyle === 'relative' ? figureIcon(pointType) : undefined
    const type = isDot ? IconEnum.point : figure
    if (!type) return
    // The figure's icon takes the point size as it is stored, without convertPointSize; the dot
    // passes no scale.
    const scale = isDot ? undefined : pointSize
    const icons = DbIcon.createByPoints(this._drawing, type, [{ ...this.center(), scaleX: scale, scaleY: scale }])
    // The icons are made just to tell the listeners which ones to take away.
    this._drawing.events.onRemoveIcon.dispatch(icons)
  }

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('x', 'y', 'noun.property.positionPointCoordinates'),
        { name: 'pointType', intlId: 'noun.pointStyle', kind: 'point' },
      ]),
    ]
  }
}

export const isDbPoint = (object: unknown): object is DbPoint => object instanceof DbPoint
