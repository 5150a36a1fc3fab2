/*
 * Places a rectangular picture in a drawing and lets it be drawn, clipped, picked, snapped to,
 * dragged, moved and compared. The record holds the whole frame and, once clipped, a second frame
 * in the same coordinates. What is seen, hit and boxed follows the clip frame if there is one,
 * while proportions and comparison use the whole frame. Motions work out both frames together and
 * hand a new record to replaceAttrs. For drawing, the picture is looked up by its href in the data
 * store of the drawing, with the record's own content and a built address as other sources.
 */
import { getResourceUrl } from '#common/page/page.ts'
import { isHeavyAddress } from '#common/svgWeight.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity, EntityAttrs, GripPoint, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { GeoBbox } from '#geometry/base/bbox.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import { rectCorners, rectEdges } from '#geometry/polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { along, dot, midPoint, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { DbMovable } from '../base/movable.ts'
import { mirrors, turning } from '../base/motions.ts'
import { aboveZero, angleItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import { dragRectGrip, placedRect } from '../rect/edit.ts'
import { leastOf, snapTo, snapToEach } from '../base/snapResults.ts'

/**
 * The inherited rectangle is the whole picture: x and y are its top left corner, it reaches down
 * by height, and angle is in radians, 0 when absent. The clip uses drawing coordinates too, not
 * offsets within the picture, so whatever moves one must move the other.
 */
export interface ImageAttrs extends EntityAttrs, Rect {
  /** Where the server keeps the picture. */
  href: string
  /** The part that is seen; absent when all of it is. */
  clipParams?: Rect
  /** The picture itself, when it travels with the record. */
  contentBase64?: string
}

/** The frame that the matrix makes of one. The picture stays readable: mirrored, it begins at its other upper corner. */
function carried(frame: Rect, tf: MatrixRecord, turn?: number): Rect {
  const [topLeft, bottomLeft, , topRight] = rectCorners(frame).map((p) => transform(p, tf))
  // Take a frame 4 wide at (0, 0), mirrored to the left. Its upper corners land on (0, 0) and (-4,
  // 0). Starting at (-4, 0) gives angle 0; without the swap the angle would be π and the frame
  // would reach up instead of down.
  const [first, right] = mirrors(tf) ? [topRight, topLeft] : [topLeft, topRight]
  const { x, y } = sub(right, first)
  const down = sub(bottomLeft, topLeft)
  // A known turn is added rather than measured, because atan2 stays between -π and π: 3 turned by
  // 1 is kept as 4, where measuring would give about -2.28.
  const angle = turn === undefined ? Math.atan2(y, x) : (frame.angle ?? 0) + turn
  return { ...first, width: Math.hypot(x, y), height: Math.hypot(down.x, down.y), angle }
}

/** A picture in a drawing. */
export class DbImage extends DbMovable<ImageAttrs> {
  static override readonly typeName: string = ObjectNameEnum.OleImage
  static override readonly drawingAttributeName: string = 'oleImages'

  /** A loaded picture, known to this object only. */
  declare sourceImg?: unknown

  /** The digest of the picture, by which equal ones are known. */
  get md5(): string | undefined {
    // Undefined while the store has no entry for the href; drawing and comparing then use the href
    // in its place.
    return this._drawing.dataStore.getImage(this.attrs.href)?.md5
  }
  get fileName(): string {
    // Takes the last part of the path up to its first dot, so 'a/b/plan.v2.png' gives 'plan'. A
    // missing href gives an empty name.
    return (this.attrs.href ?? '').split('/').at(-1)?.split('.', 1)[0] ?? ''
  }

  override clone(options?: Record<string, unknown>): this {
    const copy = super.clone(options)
    // The loaded picture is a field beside the attributes, so it is handed on here; both objects
    // then refer to the same one.
    copy.sourceImg = this.sourceImg
    return copy
  }

  // ----- clipping -----

  isClipped(): boolean {
    return this.attrs.clipParams !== undefined
  }
  /** All of the picture is seen until the clip frame is dragged. */
  enterClipMode(): void {
    const { x, y, width, height, angle = 0 } = this.attrs
    // An existing clip is left alone, so entering again doesn't reset it. Once clipParams is set,
    // the grips are those of the clip frame.
    if (!this.isClipped()) this.replaceAttrs({ ...this.attrs, clipParams: { x, y, width, height, angle } })
  }
  exitClipStatus(): void {
    // The key itself is taken out, as isClipped and frame go by its presence. The whole frame was
    // kept all along, so nothing has to be restored.
    const { clipParams: _clip, ...attrs } = this.attrs
    this.replaceAttrs(attrs)
  }

  /** From the top left corner on against the clock: corners and the middles of sides by turns. */
  getClipPoints(): Point[] {
    const { clipParams } = this.attrs
    const corners = clipParams ? rectCorners(clipParams) : []
    // Gives eight points, corners at even indexes and middles at odd ones; the remainder joins the
    // last corner to the first. A clip 4 wide and 2 high at (0, 0) starts with (0, 0), (0, -1),
    // (0, -2), (2, -2). Without a clip the list is empty.
    return corners.flatMap((corner, i) => [corner, midPoint(corner, corners[(i + 1) % 4])])
  }
  canClipPointMove(_index: number, pos: Point): boolean {
    // The limit is the whole picture, not the present clip, so a clip can grow again. The sides
    // are tested on their own, so that a point on the border counts as allowed whatever the
    // polygon test says of it.
    const corners = rectCorners(this.attrs)
    return (
      pointInPolygon(pos, corners) ||
      rectEdges(this.attrs).some(({ p1, p2 }) => samePoint(nearestOnSegment(p1, p2, pos), pos))
    )
  }

  // ----- what is seen -----

  private get frame(): Rect {
    // Use this for what the user sees and the attributes for the whole picture; the two differ as
    // soon as there is a clip.
    return this.attrs.clipParams ?? this.attrs
  }

  override draw(renderer: EntityRenderer, _options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const { x, y, width, height, angle = 0, href, clipParams, contentBase64 } = this.attrs
    const image = this._drawing.dataStore.getImage(href)
    // Bare base64 is labelled as PNG, while content that already is a data address stays as it is.
    // Missing content stays falsy and is passed over below.
    const content = contentBase64 && (contentBase64.startsWith('data:') ? '' : 'data:image/png;base64,') + contentBase64
    // The address is the record's own content unless it counts as heavy, then the url from the
    // store, then one built from the href. The frame given here is the whole one even when
    // clipped. An opacity of 0 in the style still wins over the entity's own.
    const options = {
      position: { x, y },
      angle,
      width,
      height,
      sourceHref: (content && !isHeavyAddress(content) && content) || image?.url || this.addressOf(href ?? ''),
      sourceImg: this.sourceImg,
      opacity: style?.opacity ?? this.opacity,
    }
    // Pictures with the same digest share one key, whatever their hrefs. The clip goes along as a
    // separate argument.
    return renderer.drawImage(image?.md5 ?? href, options, clipParams)
  }

  /** Of a picture that came in while the drawing was open. */
  private addressOf(path: string): string {
    // The drawing's own lookup is optional and comes first; if it is absent or yields nothing, the
    // general resource address is used, also for an empty path.
    return (path && this._drawing.options.pictureAddress?.(path)) || getResourceUrl({ path })
  }

  override toGeo(): GeoBbox {
    const { x, y, width, height, angle } = this.frame
    // The box is given unturned, with the angle beside it. For x 10, y 20, width 4 and height 3 it
    // runs from (10, 17) to (14, 20).
    return new GeoBbox(x, y - height, x + width, y, angle)
  }
  override calculateBbox(): Bbox {
    // Taken from the turned corners, so a tilted picture gets a box that encloses it.
    return getBboxFromPoints(this.polygonBorder())
  }
  override polygonBorder(): Point[] {
    return rectCorners(this.frame)
  }
  getLeftBottomPoint(): Point {
    // Index 1 is the bottom left corner in the order of rectCorners, here of the whole picture
    // even when it is clipped.
    return rectCorners(this.attrs)[1]
  }

  // ----- hits and snapping -----

  override isIntersectedWith(rect: Rect): boolean {
    return this.meets(rect, this.polygonBorder())
  }
  isSeenIn(rect: Rect, tf: MatrixRecord): boolean {
    return this.meets(
      rect,
      this.polygonBorder().map((p) => transform(p, tf)),
    )
  }
  private meets(rect: Rect, border: Point[]): boolean {
    // Covers three cases: the outlines cross, the rectangle holds the picture, or the picture
    // holds the rectangle. For the last, one corner is enough, because without a crossing the
    // other corners lie on the same side.
    return (
      GeoRect.intersectPoints(rect, border) ||
      GeoRect.rectContainPolygon(rect, border) ||
      pointInPolygon(rectCorners(rect)[0], border)
    )
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    const [corner] = this.polygonBorder()
    // The corner test catches a picture that lies wholly within the polyline, where no outlines
    // cross.
    return this.toGeo().intersectWith(polyline).length > 0 || pointInPolygon(corner, polyline.getEndPoints())
  }
  override isPointOutside(pos: Point): boolean {
    return !pointInPolygon(pos, this.polygonBorder())
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number): OsnapPoint[] {
    const edges = rectEdges(this.frame)
    // The insertion point is the corner of the whole picture, even if the clip hides it. The other
    // modes go by the visible frame.
    if (mode === OsnapEnum.insert) return snapToEach([{ x: this.attrs.x, y: this.attrs.y }], pos)
    if (mode === OsnapEnum.end) return snapToEach(this.polygonBorder(), pos)
    if (mode === OsnapEnum.mid)
      return snapToEach(
        edges.map(({ p1, p2 }) => midPoint(p1, p2)),
        pos,
      )
    if (mode !== OsnapEnum.nearest) return []
    // Finds the closest point on each of the four sides and keeps the best. The tolerance is
    // checked in this mode alone; the others return their points with distances.
    const feet = edges.map(({ p1, p2 }) => snapTo(nearestOnSegment(p1, p2, pos), pos))
    const nearest = leastOf(feet, ({ minDist }) => minDist)
    return nearest && nearest.minDist <= tol ? [nearest] : []
  }

  // ----- grips -----

  /** The corners and the centre, which moves the picture; of a clipped one those of the clip frame. */
  override getGripPoints(): GripPoint[] {
    const [first, , opposite] = this.polygonBorder()
    const center: GripPoint = { ...midPoint(first, opposite), kind: 'move' }
    // The centre must stay last: moveGripPointsAt knows it by that place, which is index 4 without
    // a clip and 8 with one.
    return [...(this.isClipped() ? this.getClipPoints() : this.polygonBorder()), center]
  }

  getDiagonal(index: number): Point {
    const corner = rectCorners(this.attrs)[(index + 2) % 4]
    // The remainder would turn -1 or 5 into a valid corner, so the range is checked as well. Valid
    // indexes pair 0 with 2 and 1 with 3.
    if (!corner || index < 0 || index > 3) throw new Error('parameter should be 0~3')
    return corner
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Shapes are read from the origin and written to this object, so repeated calls during one
    // drag don't build on each other.
    const origin = originEntity as DbImage
    const { clipParams } = origin.attrs
    if (index === origin.getGripPoints().length - 1) {
      // The shift is measured from this object's present centre, so the centre lands on the new
      // position however often this is called.
      this.translate(sub(newPos, this.getGripPoints()[index]))
    } else if (clipParams) {
      // A position outside the picture gives false and leaves the clip as it was. dragRectGrip is
      // given the index raised by one.
      const clip = origin.canClipPointMove(index, newPos) && dragRectGrip(clipParams, index + 1, newPos)
      if (clip) this.replaceAttrs({ ...this.attrs, clipParams: clip })
    } else this.dragCorner(index, newPos, origin)
  }

  /** The opposite corner stays, and so do the proportions. */
  private dragCorner(index: number, newPos: Point, origin: DbImage): void {
    const fixed = origin.getDiagonal(index)
    const diagonal = sub(rectCorners(origin.attrs)[index], fixed)
    // Projects the pointer onto the diagonal. For a frame 4 by 2 at (0, 0) with its bottom right
    // corner dragged to (6, -2), the factor is (24 + 4) / 20 = 1.4, so it becomes 5.6 by 2.8.
    const factor = dot(sub(newPos, fixed), diagonal) / dot(diagonal, diagonal)
    // Stops a drag past the fixed corner, and also NaN, which a frame without size yields from 0 /
    // 0.
    if (!(factor > 0)) return
    const { x, y, width, height } = origin.attrs
    // Scales the top left corner about the fixed one; if it is the fixed one itself, it stays
    // where it is.
    const corner = along(fixed, sub({ x, y }, fixed), factor)
    this.replaceAttrs({ ...this.attrs, ...corner, width: width * factor, height: height * factor })
  }

  /** A window moves the picture when it holds all of it. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const corners = this.polygonBorder().map(({ x, y }, index) => ({ index, point: { x, y } }))
    return corners.filter(({ point }) => !rect || GeoPoint.isPointInRect(point, rect))
  }
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    // Four points mean that each corner was caught; with fewer the picture stays put instead of
    // being stretched.
    if (points.length === 4) this.translate(offset)
  }

  // ----- moving -----

  protected transformed(tf: MatrixRecord, turn?: number): Partial<ImageAttrs> {
    const { clipParams } = this.attrs
    // Both frames go through the same matrix and turn, which keeps the clip over the same part of
    // the picture.
    return { ...carried(this.attrs, tf, turn), ...(clipParams && { clipParams: carried(clipParams, tf, turn) }) }
  }
  override rotate(angle: number, base?: Point): void {
    this.replaceAttrs({ ...this.attrs, ...this.transformed(turning(angle, base), angle) })
  }
  /** The size stays. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const { clipParams } = this.attrs
    const next = { ...this.attrs, ...placedRect(this.attrs, tf) }
    // The clip takes the new angle of the picture, so that the two frames stay parallel.
    if (clipParams) next.clipParams = { ...placedRect(clipParams, tf), angle: next.angle }
    this.replaceAttrs(next, skipChangedKeys)
  }
  override placeBy(tf: MatrixRecord): void {
    // No turn is passed, so the angle is measured from the moved corners, as are width and height;
    // a scaling matrix therefore changes the size.
    this.replaceAttrs({ ...this.attrs, ...this.transformed(tf) })
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const other = target as DbImage
    // Equal content under different hrefs counts as the same picture once the digests are known.
    const picture = (image: DbImage) => image.md5 ?? image.attrs.href
    if (picture(this) !== picture(other) || this.attrs.contentBase64 !== other.attrs.contentBase64) return false
    const corners = rectCorners(other.attrs).map((p) => (tf ? transform(p, tf) : p))
    // Corners are matched in no fixed order, so a frame that begins at another corner but covers
    // the same place still matches.
    return rectCorners(this.attrs).every((corner) => corners.some((p) => samePoint(corner, p, tol)))
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('x', 'y', 'noun.property.positionPointCoordinates', { kind: 'number' }),
        angleItem('angle', 'noun.angular'),
        { name: 'width', intlId: 'noun.width.default', intlParams: { upper: true }, kind: 'number', ...aboveZero },
        { name: 'height', intlId: 'word.height', kind: 'number', ...aboveZero },
      ]),
      {
        groupIntlId: 'noun.property.other',
        items: [
          { name: 'fileName', intlId: 'word.name', kind: 'string', disabled: true },
          { name: 'href', intlId: 'noun.property.path', kind: 'string', disabled: true },
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    if (key === 'fileName') return this.fileName
    // Angles are stored in radians and shown in degrees; setProperty converts them back.
    return key === 'angle' ? toDegree(this.attrs.angle ?? 0) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { x, y, angle = 0 } = this.attrs
    const number = Number(value)
    // Position and angle are applied as motions by the difference. With a stored angle of π/2,
    // entering 180 turns the picture by another π/2 about its top left corner. A width or height
    // that isn't above zero, or isn't a number, is ignored.
    if (key === 'x') this.translate({ x: number - x, y: 0 })
    else if (key === 'y') this.translate({ x: 0, y: number - y })
    else if (key === 'angle') this.rotate(toRadian(number) - angle, { x, y })
    else if ((key !== 'width' && key !== 'height') || number > 0) super.setProperty(key, value)
  }
}

export const isDbImage = (object: unknown): object is DbImage => object instanceof DbImage
