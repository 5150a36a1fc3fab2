import { ObjectNameEnum } from '#common/objectTypes.ts'
import type {
  DbEntity,
  EntityAttrs,
  ExplodedPart,
  GripPoint,
  OsnapPoint,
  SelectPoint,
  VertexEditorEntry,
} from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { EntityDescription, Perpendicular } from '#geometry/curve/curve.ts'
import { type EntityFilletResult, geoChamferResultToEntChamferResult } from '#geometry/fillet/entities.ts'
import { GeoPolyline, getChamferResultByGeoPolyline, getPolylineOffsetCurves } from '#geometry/polyline/polyline.ts'
import { getPolygonGeoCenter, pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { closingItem, transformItems, vertices } from '#geometry/polyline/items.ts'
import { isOnItems, pointParam } from '#geometry/polyline/params.ts'
import { itemArc, itemFraction, itemPointAt } from '#geometry/polyline/segments.ts'
import { moveGripPointsAt } from '#geometry/polyline/vertexEdit.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem, Rect, SnapResult } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import type { AttachedProps } from '../base/attached.ts'
import { DbCurve } from '../base/curve.ts'
import { type IntersectionCache, pointsToReach } from '../base/extend.ts'
import { type ChamferItem, emptyChamfer } from '../base/fillet.ts'
import { similarityOf } from '../base/motions.ts'
import { getCircleRenderSplitNum } from '../base/precision.ts'
import { type ExtensionPoint, nearestOf, type ParallelReference, snapTo } from '../base/snapResults.ts'
import { nearestFoot, parallelSide } from '../base/straight.ts'
import { boxOf, chainOf, drawPolyline, isWide } from './draw.ts'
import * as edit from './edit.ts'
import * as grips from './grips.ts'
import * as palette from './palette.ts'
import * as snap from './snap.ts'

export interface PolylineAttrs extends EntityAttrs {
  closed?: boolean
  /** The stored segments; a closed polyline may leave its last, straight side out. */
  dataArray: PolylineItem[]
  customedProps?: AttachedProps
}

/** Stored items may carry the points that once drew them. */
function withoutPoints(item: PolylineItem & { points?: unknown }): PolylineItem {
  if (!('points' in item)) return item
  const { points: _points, ...rest } = item
  return rest as PolylineItem
}

/** A chain of straight and circular segments, each with a width at both ends. */
export class DbPolyline extends DbCurve<PolylineAttrs, GeoPolyline> {
  static override readonly typeName: string = ObjectNameEnum.PolylinePlus
  static override readonly drawingAttributeName: string = 'polylinePlus'

  /** The vertex, counted from 1, that the palette shows. */
  declare private currentVertex?: number

  static createPolylineItem(
    type: string,
    lineWeight: number | undefined,
    [startPoint, endPoint]: Point[],
    radius = 0,
    isLargeArc = false,
    isSweep = false,
  ): PolylineItem {
    const width = lineWeight ?? 0
    const ends = { startPoint, endPoint, startWidth: width, endWidth: width }
    return type === 'line' ? { type, ...ends } : { type: 'arc', ...ends, radius, isLargeArc, isSweep }
  }

  /** All segments, the closing one included. */
  dataArray(): PolylineItem[] {
    const { attrs } = this
    const stored = attrs.dataArray ?? []
    if (!attrs.closed) return stored
    const known = this.getCache<PolylineItem[]>('items')
    if (known) return known
    const closing = closingItem(true, stored)
    return this.setCache('items', closing ? [...stored, closing] : stored) as PolylineItem[]
  }

  private setItems(dataArray: PolylineItem[]): void {
    this.replaceAttrs({ ...this.attrs, dataArray })
  }

  protected makeGeo(): GeoPolyline {
    return new GeoPolyline(this.dataArray())
  }

  override validAttrs(): string[] {
    const errors = super.validAttrs()
    const { dataArray } = this.attrs
    if (!dataArray?.length) errors.push("字段 'dataArray' 需要是一个非空数组")
    else if (dataArray.some((item) => item.type === 'arc' && item.radius < 0)) {
      errors.push("字段 'dataArray' 存在负半径的圆弧")
    }
    return errors
  }

  /** The record that the polyline has once it is closed or opened. */
  getPolylineAttributes(isClosed = this.closed()): { closed: boolean; dataArray: PolylineItem[] } {
    const closed = !!isClosed
    const dataArray = structuredClone((this.attrs.dataArray ?? []).map(withoutPoints))
    if (closed === this.closed() || dataArray.length < 2) return { closed, dataArray }
    if (!closed) return { closed, dataArray: closingItem(true, dataArray) ? dataArray : dataArray.slice(0, -1) }
    const closing = closingItem(true, dataArray)
    return { closed, dataArray: closing ? [...dataArray, closing] : dataArray }
  }

  // ----- measures and drawing -----

  override closed(): boolean {
    return !!this.attrs.closed
  }
  start(): Point {
    return this.dataArray()[0]?.startPoint
  }
  end(): Point {
    return this.dataArray().at(-1)?.endPoint as Point
  }
  override getEndPoints(): Point[] {
    return vertices(this.dataArray())
  }
  override getMidPoints(): Point[] {
    return snap.itemMiddles(this.dataArray())
  }

  override calculateBbox(): Bbox {
    const { shapeItems } = this.getOriginLineType()
    const text = shapeItems.length === 3 && shapeItems[1].text ? this.lineType.shapeItems[1] : undefined
    const offset = 2 * Math.abs(text?.offset?.y ?? 0)
    return boxOf(this.attrs.dataArray ?? [], this.closed(), () => this.dataArray(), offset)
  }

  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    return chainOf(this.dataArray(), () => getCircleRenderSplitNum(level))
  }
  protected drawnPoints(): Point[] {
    return this.getTessellationPoints()
  }

  checkIsMeshLine(item: PolylineItem): boolean {
    return isWide(item)
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    return drawPolyline(this.dataArray(), this.closed(), this.getDrawStyle(style), renderer, options)
  }

  protected transformed(tf: MatrixRecord): Partial<PolylineAttrs> {
    const { dataArray = [] } = this.attrs
    return { dataArray: transformItems(similarityOf(tf) ? dataArray : edit.inShortArcs(dataArray), tf) }
  }

  /** Takes over the width of a polyline that has the same everywhere. */
  override format(baseModel: DbEntity, options: FormatOptions = {}): void {
    super.format(baseModel, options)
    const from = baseModel.typeName === this.typeName ? (baseModel.attrs as PolylineAttrs).dataArray : undefined
    const width = from?.[0]?.startWidth
    if (options.setPolylinePlus === false || width === undefined) return
    if (!from?.every((item) => item.startWidth === width && item.endWidth === width)) return
    this.setItems(this.attrs.dataArray.map((item) => ({ ...item, startWidth: width, endWidth: width })))
  }

  // ----- snapping -----

  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    const near = this.isFarFrom(pos, tol) ? undefined : snap.nearestItem(this.dataArray(), pos)
    return near && near.minDist <= tol ? { snapPos: near.snapPos, minDist: near.minDist } : undefined
  }

  override isPtOnCurve(point: Point | undefined): boolean {
    return !!point && isOnItems(this.dataArray(), point)
  }

  /** The centres of its arcs. */
  override center(): Point[] {
    return snap.arcCenters(this.dataArray())
  }

  /** The centres of the arcs near the pointer. */
  override getSnapCenter(pos: Point, tol: number): Point[] {
    return snap.arcCentersNear(this.dataArray(), pos, tol)
  }

  getNearArcCenter(pos: Point, tol: number): Point | null {
    return this.getSnapCenter(pos, tol)[0] ?? null
  }

  override getOsnapPoints(...args: Parameters<DbCurve['getOsnapPoints']>): OsnapPoint[] {
    const [mode, pos, tol] = args
    if (mode !== 'center') return super.getOsnapPoints(...args)
    const nearest = nearestOf(this.getSnapCenter(pos, tol), pos)
    return nearest ? [snapTo(nearest, pos)] : []
  }

  override getQuadrantPoints(): Point[] {
    return snap.itemQuadrants(this.dataArray())
  }

  /** The centre of the vertices' polygon, while the pointer is inside it. */
  override getGeoCenter(_tol: number, pos: Point): SnapResult[] {
    const points = this.getEndPoints()
    if (!this.closed() || !pointInPolygon(pos, points)) return []
    return [{ ...snapTo(getPolygonGeoCenter(points), pos), minIndex: 0 }]
  }

  override getTangent(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    return snap.itemTangentSnap(this.dataArray(), startPos, pos, tol)
  }

  override getPerpendicular(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    return snap.perpendicularSnap(this.dataArray(), startPos, pos, tol)
  }

  override getExtensionWithStartPoints(pos: Point, tol: number, startPoints: Point[]): ExtensionPoint | undefined {
    return snap.extensionSnap(this.dataArray(), pos, tol, startPoints)
  }

  override getParallelPoint(pos: Point, tol: number): ParallelReference | undefined {
    return parallelSide(this.getEndPoints(), pos, tol)
  }

  override getPerpendicularPointAndExtendLine(point: Point): Perpendicular {
    return nearestFoot(this.dataArray(), point)
  }

  /** Right of the nearest stretch. */
  override isPointOutside(pos: Point): boolean {
    return snap.isRightOfChain(this.getTessellationPoints(), pos)
  }

  // ----- grips -----

  override getGripPoints(option?: unknown): GripPoint[] {
    return grips.polylineGrips(this.dataArray(), option !== false)
  }

  override getVertexEditorInfo(index: number): VertexEditorEntry[] {
    return grips.gripMenu(this.dataArray(), index)
  }

  handleDelGripPoint(index: number): void {
    this.setItems(grips.withoutVertex(this.dataArray(), index, this.closed()))
  }

  handleAddGripPoint(index: number, newPos: Point, originEntity: DbEntity = this): void {
    const origin = originEntity as DbPolyline
    this.setItems(grips.withVertex(origin.dataArray(), index, newPos, origin.closed()))
  }

  /** Turns a segment into a line (0) or into an arc through the pointer (1). */
  handleCustomGripPoint(index: number, originEntity: DbEntity = this, mousePos?: Point, _type?: unknown): 0 | 1 {
    const items = (originEntity as DbPolyline).dataArray()
    const at = Math.floor(index / 2)
    this.setItems(grips.withChangedItem(items, at, mousePos))
    return items[at]?.type === 'arc' ? 0 : 1
  }

  /** Grips at one place move together, so that a closed polyline stays joined at its first vertex. */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbPolyline
    const before = { dataArray: origin.dataArray(), closed: origin.closed() }
    const dataArray = before.dataArray.map((item) => ({ ...item }))
    for (const grip of origin.getSameGripPointIndices(index)) {
      const item = grips.itemOfGrip(grip)
      if (dataArray[item]) moveGripPointsAt({ ...before, dataArray }, before, item, grip - 2 * item, newPos)
    }
    this.setItems(dataArray)
  }

  /** The vertices inside the window, numbered like their grips. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.pointsInside(rect, this.getEndPoints()).map(({ index, point }) => ({ index: 2 * index, point }))
  }

  override updateStretchModel(
    points: readonly { index: number }[],
    offset: Point,
    originEntity: DbEntity = this,
  ): void {
    const picked = new Set(points.map(({ index }) => index / 2))
    this.setItems(edit.stretchItems((originEntity as DbPolyline).dataArray(), picked, offset))
  }

  /** The vertex that the palette shows, while its selector has the focus. */
  getSelectGripPoints(index = this.currentVertex ?? 1): Point | undefined {
    const ends = this.getEndPoints()
    if (this.focusPropertyKey !== palette.VERTEX_KEY || !ends.length) return undefined
    const { x, y } = ends[Math.min(index, ends.length) - 1]
    return { x, y }
  }

  // ----- along the polyline -----

  /** The end of an open polyline has the parameter of its last segment's start. */
  override getParamAtPoint(point: Point | undefined): number | undefined {
    const items = this.dataArray()
    if (!point || !this.isPtOnCurve(point)) return undefined
    if (samePoint(point, items[0].startPoint)) return 0
    if (samePoint(point, items[items.length - 1].endPoint)) return items.length - 1
    return pointParam(items, point) ?? 0
  }

  override getPointAtParam(param: number): Point | undefined {
    const items = this.dataArray()
    if (!(param >= 0 && param <= items.length) || !items.length) return undefined
    const index = Math.min(Math.floor(param), items.length - 1)
    return itemPointAt(items[index], param - index)
  }

  override getEqualDistancePoints(step: number): Point[] {
    return edit.pointsAtLengths(this.dataArray(), stepsAlong(step, this.getLength(), this.closed()))
  }

  /** The direction of travel in radians. */
  getTangentAngleAtPoint(point: Point): number | undefined {
    const param = this.getParamAtPoint(point)
    if (param === undefined) return undefined
    const item = this.dataArray()[Math.floor(param)]
    if (item.type === 'arc') return GeoPolyline.tranArcModel(item).getTangentAngleAtPoint(point)
    return directionAngle(item.startPoint, item.endPoint)
  }

  override toPolylineItem(): PolylineItem[] {
    return this.dataArray()
  }

  // ----- extending -----

  /** The pair for one pick: see `getExtendData`. */
  multiplePointsToExtend(
    pick: Point,
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): [Point, Point] | undefined {
    return edit.get2PolylinePlusPt(this.dataArray(), pick, pointsToReach(this, models, cache, extend))
  }

  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    const points = pointsToReach(this, models, cache, extend)
    const ends = this.getEndPoints()
    const isVertex = (p: Point) => ends.some((end) => samePoint(end, p))
    const reached = ([a, b]: [Point, Point]) => (isVertex(a) ? b : a)
    let result: [Point, Point] | undefined
    for (const pick of picks) {
      const pair = edit.get2PolylinePlusPt(this.dataArray(), pick, points)
      if (result && pair && !result.some((p) => samePoint(p, pair[0]))) return [reached(result), reached(pair)]
      result ??= pair
    }
    return result ?? []
  }

  /** Moves the end that the pair names to its other point. */
  getExtendData(points: Point[]): PolylineItem[] {
    this.setItems(edit.extendItems(this.attrs.dataArray, points))
    return this.attrs.dataArray
  }

  override getExtendCurve(points: Point[]): DbEntity {
    if (points.length > 1 && !this.closed()) this.getExtendData(points)
    return this
  }

  // ----- cutting, exploding, offset -----

  private newPolyline(dataArray: PolylineItem[], more: EntityAttrs = {}): DbPolyline {
    return this._drawing.createTempEntity<DbPolyline>(this.typeName, { ...more, closed: false, dataArray })
  }

  getPointIndex(point: Point): edit.PointIndex {
    return edit.pointIndex(this.dataArray(), point)
  }

  getBreakAtPointItem(item: PolylineItem, point: Point, index: number): PolylineItem {
    return edit.cutItem(item, point, index)
  }

  breakCommonItems(first: PolylineItem[], second: PolylineItem[], breakIndex: number, item: PolylineItem): void {
    edit.joinRest(this.dataArray(), this.closed(), first, second, breakIndex, item)
  }

  /** The polyline itself when a point lies off it or nothing would be left. */
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    const pieces = edit.breakItems(this.dataArray(), this.closed(), pos1, pos2)
    return pieces?.length ? pieces.map((items) => this.newPolyline(items, this.inheritedAttrs())) : [this]
  }

  override getSplitCurves(pos: Point): DbEntity[] {
    return this.toGeo()
      .splitByPoint(pos)
      .map(({ dataArray }) => this.copyWith({ closed: false, dataArray }))
  }

  override getTrimResult(spans: (Point | Point[])[]): EntityDescription[] {
    return super.getTrimResult(spans).map(({ type, attrs }) => ({ type, attrs: { ...attrs, closed: false } }))
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    const dataArray = edit.trimmedStretch(this.dataArray(), points)
    return this._drawing.createPreviewEntity(this.typeName, { ...this.copiedAttrs(), closed: false, dataArray })
  }

  /** The segment under the point as a polyline of its own. */
  getPtOnFragment(point: Point): DbPolyline | undefined {
    const item = this.dataArray().find((candidate) => itemFraction(candidate, point) !== undefined)
    return item && this.newPolyline([structuredClone(withoutPoints(item))])
  }

  override explode(): ExplodedPart[] {
    return this.dataArray().map((item) => {
      const { startPoint: start, endPoint: end } = item
      if (item.type === 'arc') return { typeName: ObjectNameEnum.Arc, attributes: { ...itemArc(item) } }
      return { typeName: ObjectNameEnum.Line, attributes: { x1: start.x, y1: start.y, x2: end.x, y2: end.y } }
    })
  }

  override explodeModel(): DbEntity[] {
    const style = this.inheritedAttrs()
    return this.explode().map(({ typeName, attributes }) =>
      this._drawing.createNormalEntity(typeName, { ...style, ...attributes }),
    )
  }

  override getExplodesToSnap(): ExplodedPart[] {
    return this.explode()
  }

  /** Towards the point; without one to the left for a positive distance. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const source = new GeoPolyline(this.dataArray().filter((item) => !samePoint(item.startPoint, item.endPoint)))
    const results = point ? getPolylineOffsetCurves(source, Math.abs(d), point) : [source.getOffsetCurves(d)]
    return results
      .filter(({ dataArray }) => dataArray.length)
      .map(({ closed, dataArray }) =>
        this._drawing.createTempEntity(this.typeName, { closed: this.closed() && closed, dataArray }),
      )
  }

  // ----- fillet and chamfer -----

  /** Joined to another curve, both become one polyline. */
  override getCurveChamferResult(
    curve: DbCurve,
    firstPos: Point,
    secondPos: Point,
    radius: number,
    options?: Record<string, unknown>,
  ): EntityFilletResult {
    // What has no ends can't become part of it.
    if (curve.isUnbounded || !curve.getEndPoints().length) return emptyChamfer()
    const outline = curve as DbCurve & { toPolyline?(): DbPolyline }
    const other = outline.toPolyline?.().toGeo() ?? curve.toGeo()
    return geoChamferResultToEntChamferResult(
      getChamferResultByGeoPolyline(this.toGeo(), other, firstPos, secondPos, radius, options),
    )
  }

  /** All corners between straight segments at once. */
  getPolylineCurveChamferResult(radius: number, options?: Record<string, unknown>): EntityFilletResult {
    return geoChamferResultToEntChamferResult(this.toGeo().getPolylineCurveChamferResult(radius, options))
  }

  override getChamferPreviewEntity(): ChamferItem[] {
    const style = this.inheritedAttrs()
    return this.explode()
      .filter(({ typeName }) => typeName === ObjectNameEnum.Line)
      .map(({ typeName, attributes }) => ({
        entity: this._drawing.createTempEntity(typeName, { ...style, ...attributes }),
        parent: this,
      }))
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty(), palette.polylineGroup(this.dataArray(), this.closed())]
  }

  override getPropertyByKey(key: string): unknown {
    if (key === palette.VERTEX_KEY) return this.currentVertex ?? 1
    if (key === 'closed') return this.closed()
    if (key === 'length') return this.getLength()
    if (key === 'area') return this.getArea()
    const value = palette.readVertex(this.dataArray(), this.currentVertex ?? 1, key)
    return value ?? super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    const vertex = this.currentVertex ?? 1
    if (key === palette.VERTEX_KEY) {
      // Beyond the last vertex there is none.
      const last = palette.countVertices(this.dataArray(), this.closed())
      this.currentVertex = Math.min(Math.max(1, Math.round(Number(value)) || 1), last)
    } else if (key === 'closed') this.replaceAttrs({ ...this.attrs, ...this.getPolylineAttributes(!!value) })
    else if (key === 'x' || key === 'y') {
      const pos = { ...this.getEndPoints()[vertex - 1], [key]: Number(value) }
      if (Number.isFinite(pos.x + pos.y)) this.moveGripPointsAt(2 * (vertex - 1), pos)
    } else if (palette.isWidthKey(key)) this.setItems(palette.withWidth(this.dataArray(), vertex, key, Number(value)))
    else super.setProperty(key, value)
  }
}

export const isDbPolyline = (object: unknown): object is DbPolyline => object instanceof DbPolyline
