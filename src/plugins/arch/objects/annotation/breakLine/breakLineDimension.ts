/*
 * Draws a line, a pair or a closed shape with zigzag breaks, and can cover what lies outside or
 * inside of it with the background colour. The segments in `dataArray` are the source for the
 * rest: the geometry class derives lines and outline from them, grips rewrite them, and trimming
 * builds new pieces out of them. `cutOuter` has three states, true for outside, false for inside
 * and null for nothing, so code that reads it has to tell false from null. The ring `outer` is
 * stored when the palette sets `cutOuter` to true, and `draw` works one out without storing it
 * where it is missing.
 */
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { expandBbox, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, copyPoint, distance, distinct, lerp, midPoint, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { asSpans, type Mark, remains } from '#geometry/curve/remains.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { DbSymbolDimension } from '../../../shared/annotation/symbolDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import {
  type BreakLineAttrs,
  BreakLineParam,
  type BreakSegment,
  GeoBreakLineDimension,
} from './geoBreakLineDimension.ts'

/** In the palette. */
const NOTHING = 'none'

/** Says that what is drawn goes on. */
export class DbBreakLineDimension extends DbSymbolDimension<BreakLineAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.BreakLine
  /**
   * The covering ring is listed with the ends of the segments, so that it goes along when the
   * entity is moved.
   */
  static override readonly points = ['dataArray[].start', 'dataArray[].end', 'outer[]']
  static override readonly layerKey = LayerTranslateKeyEnum.SYMBOL
  static override readonly sizes = []
  static override readonly defaultAttrs = {
    ...{ dataArray: [], dimensionType: BreakLineParam.SINGLEBREAK, breakScale: 1, doubleBreakWidth: 2 },
    ...{ hideSide: false, cutOuter: null, outer: null },
  }

  override toGeoSymbolDimension(): GeoBreakLineDimension {
    return new GeoBreakLineDimension(this.attrs, this._drawing)
  }

  /** Of a pair it is the axis. */
  toPolyline(): GeoPolyline {
    const { dataArray } = this.attrs
    if (!dataArray.length) return new GeoPolyline([])
    // Only a pair stored as two segments needs its axis worked out. One stored as a single segment
    // is the axis already and takes the way below.
    if (dataArray.length === 2) {
      const [first, second] = dataArray
      const axis = [midPoint(first.start, second.start), midPoint(first.end, second.end)]
      return GeoPolyline.fromPoints(axis, false)
    }
    // The first start and then each end are enough, which takes for granted that every segment
    // begins where the one before it ends.
    return GeoPolyline.fromPoints([dataArray[0].start, ...dataArray.map(({ end }) => end)], false)
  }

  // ----- what it hides: like an area coverage, it covers what lies beneath it -----

  private get cover(): { points: Point[]; holes: number[] } | undefined {
    const { cutOuter } = this.attrs
    // The type is tested rather than the truth, because false asks for a covering of the inside.
    // The outline is empty for a single line or an open run of segments, and then nothing is
    // covered.
    const outline = typeof cutOuter === 'boolean' ? this.toGeoSymbolDimension().outline : []
    if (!outline.length) return undefined
    if (!cutOuter) return { points: outline, holes: [] }
    const around = this.attrs.outer ?? this.reachAround(outline)
    // `holes` gives the index at which the hole begins. Four corners around an outline make it
    // [4], so the outline has to follow the ring.
    return { points: [...around, ...outline], holes: [around.length] }
  }
  /** As far as what it cuts reaches. */
  private reachAround(outline: readonly Point[]): Point[] {
    const box = getBboxFromPoints(outline)
    const ring = GeoPolyline.fromPoints([...outline], true)
    // The box is a quick choice and the ring decides: what merely lies near is dropped. The entity
    // leaves itself out, as its own box may contain an earlier ring and would keep the new one
    // from becoming smaller.
    const cut = entitiesIn(this._drawing, this.parentId, box).filter(
      (one) => one !== this && one.isIntersectedWithPolyline(ring),
    )
    // The box of the outline is always part of it, so the ring encloses the shape even if nothing
    // is cut.
    const whole = mergeBboxArray([box, ...cut.map((one) => one.bbox())])
    // Lines have a width: a millimetre on paper covers that of the outermost ones.
    const { minX, minY, maxX, maxY } = expandBbox(whole, this.attrs.drawingRatio)
    return [
      { x: minX, y: minY },
      { x: maxX, y: minY },
      { x: maxX, y: maxY },
      { x: minX, y: maxY },
    ]
  }
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const lines = super.draw(renderer, options, style)
    const { cover } = this
    if (!cover) return lines
    const { points, holes } = cover
    const look = { fixColor: true, holes, bbox: getBboxFromPoints(points) }
    // The mesh comes before the lines, since it has the colour of the background and reaches up to
    // them.
    return renderer.drawSubGeometries([renderer.drawMeshPoints(points, renderer.backgroundColor, look), lines])
  }
  override calculateBbox(): Bbox {
    const { cutOuter, outer } = this.attrs
    const box = super.calculateBbox()
    // The stored ring counts only while the outside is covered. A shape that ends at 3000 with a
    // ring up to 9100 then has a box up to 9100.
    return cutOuter && outer ? mergeBboxArray([box, getBboxFromPoints(outer)]) : box
  }

  // ----- grips: ends and middle of a line or a pair, else the corners -----

  private write(dataArray: BreakSegment[]): void {
    this.replaceAttrs({ ...this.attrs, dataArray })
  }
  /**
   * Decides between three grips and one for each corner. Two segments count as a line only in a
   * pair, otherwise they are two sides that meet at a corner.
   */
  private get isLine(): boolean {
    const { dataArray, dimensionType } = this.attrs
    return dataArray.length === 1 || (dataArray.length === 2 && dimensionType === BreakLineParam.DOUBLEBREAK)
  }
  override getGripPoints(): GripPoint[] {
    const { dataArray } = this.attrs
    // Neighbouring segments share their corners, so a closed shape of four sides yields four grips
    // instead of eight. The copies keep the points in the attrs out of the caller's hands.
    if (!this.isLine) return distinct(dataArray.flatMap(({ start, end }) => [start, end])).map(copyPoint)
    // For one segment `second` is `first`, and the middle between a point and itself is that
    // point, so the same lines serve a line and a pair.
    const [first, second = first] = dataArray
    const [start, end] = [midPoint(first.start, second.start), midPoint(first.end, second.end)]
    return [start, midPoint(start, end), end]
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Grip and segments are both read from the origin and the result is written here, so repeated
    // calls during a drag do not add up as long as the origin stays as it was.
    const origin = originEntity as DbBreakLineDimension
    const { dataArray } = origin.attrs
    const grip = origin.getGripPoints()[index]
    if (!grip) return
    const offset = sub(newPos, grip)
    const moved = (point: Point, isStart: boolean) => {
      // On a line, grip 0 moves the starts, 2 the ends and 1 both. On a shape every end that meets
      // the grip moves, which keeps neighbouring sides joined.
      const goes = origin.isLine ? index === 1 || (index === 0) === isStart : samePoint(point, grip)
      return goes ? add(point, offset) : point
    }
    const next = dataArray.map((one) => ({ ...one, start: moved(one.start, true), end: moved(one.end, false) }))
    // Without any length there would be nothing left to pick.
    if (next.some(({ start, end }) => !samePoint(start, end))) this.write(next)
  }
  /** A box that stretches takes the ends alone. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    if (!rect) return []
    // The middle is dropped for a single segment, so that two points mean both ends, as
    // `updateStretchModel` expects.
    return super.getSelectPoints(rect).filter(({ index }) => index !== 1 || this.attrs.dataArray.length !== 1)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    // Both ends are taken, so the whole entity is translated instead of its points being moved one
    // after the other.
    if (points.length === 2 && this.attrs.dataArray.length === 1) this.translate(offset)
    else super.updateStretchModel(points, offset, originEntity)
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const [own, its] = [this.attrs.dataArray, (target as DbBreakLineDimension).attrs.dataArray]
    const meets = (a: Point, b: Point) => samePoint(tf ? transform(a, tf) : a, b, tol)
    // Segments are compared in order and direction: the same line drawn from its other end is not
    // similar. `tf` is applied to the own points alone.
    return (
      own.length === its?.length &&
      own.every(({ start, end }, i) => meets(start, its[i].start) && meets(end, its[i].end))
    )
  }

  // ----- trimming -----

  private marks(points: readonly Point[]): Mark[] {
    // Projects points onto the single segment, as a distance from its start and the point there.
    // On a line from 0 to 3000 the point (1500, 90) becomes 1500 at (1500, 0). What lies beyond an
    // end is put on that end, and a line without length gives 0 instead of a division by zero.
    const [{ start, end }] = this.attrs.dataArray
    const length = distance(start, end)
    const way = sub(end, start)
    return points.map((point) => {
      const away = sub(point, start)
      const at = length ? Math.min(length, Math.max(0, (away.x * way.x + away.y * way.y) / length)) : 0
      return { at, point: lerp(start, end, length ? at / length : 0) }
    })
  }

  /** The ends of the stretch that holds the place. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    const { dimensionType, dataArray } = this.attrs
    if (dimensionType !== BreakLineParam.SINGLEBREAK || dataArray.length !== 1) return []
    // In quick mode no intersection is needed: the two ends are then the only stops, and the
    // stretch is the whole line.
    if (!intersections.length && !quickMode) return []
    const [{ start, end }] = dataArray
    const [{ at }] = this.marks([pos])
    // The ends count as stops too, so a place beyond the outermost intersection gets a stretch up
    // to the end of the line.
    const stops = this.marks([start, end, ...intersections]).sort((a, b) => a.at - b.at)
    const before = stops.findLast((stop) => stop.at <= at)
    const after = stops.find((stop) => stop.at > at) ?? stops.at(-1)
    return before && after ? [before.point, after.point] : []
  }
  private piece(from: Point, to: Point) {
    // The ids are left out because a piece is a new entity. It keeps the rest, the number of
    // breaks included, so each piece shows as many breaks as the whole line had.
    const { id: _id, cid: _cid, ...attrs } = this.attrs
    const [segment] = attrs.dataArray
    return { type: this.typeName, attrs: { ...attrs, dataArray: [{ ...segment, start: from, end: to }] } }
  }
  /**
   * Returns descriptions of what remains and leaves this entity as it is. Cutting 1000 to 2000 out
   * of 0 to 3000 yields 0 to 1000 and 2000 to 3000.
   */
  override getTrimResult(points: (Point | Point[])[]) {
    const [{ start, end }] = this.attrs.dataArray
    const [first, last] = this.marks([start, end])
    const cuts = asSpans(points).map((span) => this.marks(span) as [Mark, Mark])
    return remains(first, last, cuts).map(([from, to]) => this.piece(from.point, to.point))
  }
  override createTrimPreviewEntity([from, to]: Point[]): DbEntity | undefined {
    // `getTrimTwoPoints` gives an empty list where nothing can be cut, and then there is no
    // preview.
    if (!from || !to) return undefined
    const { type, attrs } = this.piece(from, to)
    return this._drawing.createPreviewEntity(type, attrs)
  }

  override getProperty(): PropertyGroup[] {
    const cuts = [
      { value: NOTHING, labelIntlId: 'arch.breakLine.noCutting' },
      { value: true, labelIntlId: 'arch.breakLine.removalOfTheExterior' },
      { value: false, labelIntlId: 'arch.breakLine.excisionOfInternal' },
    ]
    const items: PropertyGroup['items'] = [
      { name: 'cutOuter', intlId: 'arch.breakLine.cuttingType', kind: 'select', options: cuts },
      { name: 'hideSide', intlId: 'arch.breakLine.hideSide', kind: 'select', options: YES_OR_NO_OPTIONS },
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    // Null is shown as the choice for nothing, while false has to come through as it is, hence
    // `??`.
    return key === 'cutOuter' ? (this.attrs.cutOuter ?? NOTHING) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (key !== 'cutOuter') {
      super.setProperty(key, value)
      return
    }
    // Anything that is not a boolean, such as the choice for nothing, becomes null.
    const cutOuter = typeof value === 'boolean' ? value : null
    const { outline } = this.toGeoSymbolDimension()
    // The ring is taken from the drawing as it is now and stays until the property is set again.
    // The other two choices clear it, as does a shape without an outline.
    const outer = cutOuter && outline.length ? this.reachAround(outline) : null
    this.replaceAttrs({ ...this.attrs, cutOuter, outer })
  }
}
