import { formatMessage } from '#common/program/messages.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import type { DbEntity, OsnapPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { meetsRect } from '#database/entities/block/hits.ts'
import { isIdentity } from '#database/entities/block/placement.ts'
import { turning } from '#database/entities/base/motions.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import { boxesMeet, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, distance, mul, rotateAbout } from '#geometry/base/vec.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { ContourMap } from '#geometry/region/hatch.ts'
import { type EdgeRecord, edgeRecord } from '#geometry/region/record.ts'
import { type Axis, isArc, transformedAxis } from '#plugins/shared/joints/axis.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { inSquareMetres } from '../../shared/units.ts'
import { GeoZone } from './geoZone.ts'
import { Territory } from './loops.ts'
import { outlineOfRooms } from './outline.ts'

export interface ZoneProps {
  name?: string
  /** In the drawing. */
  fontSize?: number
  /** Where the name stands. */
  txtPos?: Point
  /** Square drawing units. */
  area?: number
}

/** The corners at which names stand: suites have theirs at one, floors at the other. */
export const MarkTxtPos = { leftTop: 'leftTop', rightBottom: 'rightBottom' } as const
export type MarkTxtPos = keyof typeof MarkTxtPos

/** What a suite or floor asks of its rooms. */
export interface RoomLike extends DbEntity {
  readonly customedProps: ZoneProps & { area: number; contoursIds: string[][] }
  getContoursEntities(): DbEntity[][] | undefined
}

const SIZE = 15
export const TITLE_FONT = 'simsun'

const QUARTER = 90

/** Of the four directions of a house, told by its longest wall, the one that is nearest to an angle in degrees. */
function alongWalls(axes: readonly Axis[], angle: number): number {
  const [longest] = axes.filter((axis) => !isArc(axis)).toSorted((a, b) => b.getLength() - a.getLength())
  if (!longest) return angle
  const away = (toDegree(directionAngle(longest.start, longest.end)) - angle) / QUARTER
  const rest = away - Math.round(away)
  return Math.abs(rest) < 1e-6 ? angle : angle + rest * QUARTER
}

/** The base of rooms, suites and floors: areas with a name, which others bound. */
export abstract class DbZone<P extends ZoneProps = ZoneProps> extends DbCustomBlockEntity<P> {
  static override readonly points: readonly string[] = ['txtPos']
  /** Of the name of a suite or floor. */
  static readonly markColor: string | undefined = undefined

  override beforeSetAttrs(record: CustomAttrs<P>): CustomAttrs<P> {
    const { defaultProps } = this.constructor as typeof DbZone
    const customedProps = objectReplaceForRead(defaultProps, record.customedProps) as P
    return super.beforeSetAttrs({ ...record, customedProps })
  }
  override getDefaultLayer(): LayerAttrs {
    return getLayerAttrsByType(LayerTranslateKeyEnum.PUB_TEXT, this._drawing)
  }

  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  override get isSeenFromAbove(): boolean {
    return true
  }

  /** The lines round it, along the axes of its outer walls. */
  get outlines(): { midLines: DbEntity[] } {
    return { midLines: [] }
  }

  protected write(changes: Partial<P>): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }

  /** In a block the whole content is placed: nothing there is found again by its walls. */
  override placeBy(tf: MatrixRecord): void {
    this.replaceAttrs({ ...this.attrs, ...this.placementAfter(tf) })
  }
  /** Out of a block again it is found by its walls, and its name stands where it was seen. */
  override takePlacement(): void {
    if (isIdentity(this.getTransformMatrix())) return
    this.writePlacement({}, () => new Matrix())
    this.needUpdateAnonymous = true
  }

  // ----- names -----

  protected get title(): string {
    return this.customedProps.name ?? formatMessage('arch.newName.space')
  }

  /** In degrees: that of the user's axes when it was placed. */
  protected get layoutAngle(): number {
    return 0
  }

  /** The borders of names that stand there already. */
  protected get otherNames(): Point[][] {
    return []
  }
  protected textRecord(content: string, position: Point, fontSize?: number, verticalMode = 1): TemplateRecord {
    return {
      typeName: 'multiText',
      fontSize: fontSize ?? this.customedProps.fontSize ?? SIZE,
      lineSpacingFactor: 1,
      textStyle: '',
      alignment: 'middle',
      verticalMode,
      fontFamily: TITLE_FONT,
      rotate: this.layoutAngle,
      widthFactor: 1,
      delta: JSON.stringify([{ insert: content }]),
      position: { x: position.x, y: position.y },
    }
  }
  createText(delta: string, position: Point, fontSize?: number): DbMultiText {
    const { typeName, ...record } = this.textRecord('', position, fontSize)
    const { opacity } = this.attrs
    return this._drawing.createTempEntity<DbMultiText>(typeName, { ...record, delta, ...(opacity && { opacity }) })
  }
  createMarkTxt(position: Point): DbMultiText {
    return this.createText(JSON.stringify([{ insert: this.title }]), position)
  }

  /**
   * The name at a point, or within a corner of the outline, along its walls and as the user reads it. Where the outline
   * leaves that corner out, its next one counts.
   */
  createNameMark(place: MarkTxtPos | Point): DbMultiText {
    if (typeof place !== 'string') return this.createMarkTxt(place)
    const axes = this.outlines.midLines.map((line) => line.toGeo() as Axis)
    const [origin] = axes.flatMap(({ start }) => start)
    const rotate = alongWalls(axes, this.layoutAngle)
    const turn = toRadian(rotate)
    const level = axes.map((axis) => transformedAxis(axis, turning(-turn, origin)))
    const { minX, minY, maxX, maxY } = mergeBboxArray(level.map((axis) => axis.getBbox()))
    const isTop = place === MarkTxtPos.leftTop
    const corner = isTop ? { x: minX, y: maxY } : { x: maxX, y: minY }
    const mark = this.createMarkTxt(corner)
    mark.replaceAttrs({ ...mark.attrs, rotate: 0 })
    const box = mark.bbox()
    const [width, height] = [box.maxX - box.minX, box.maxY - box.minY]
    const inwards = isTop ? { x: width / 1.4, y: -1.5 * height } : { x: -width / 1.5, y: height / 2 }
    const outline = new Territory([level.map(edgeRecord)])
    const others = this.otherNames.map((border) => getBboxFromPoints(border.map((p) => rotateAbout(origin, p, -turn))))
    const fits = ({ x, y }: Point) => {
      const own = { minX: x - width / 2, minY: y, maxX: x + width / 2, maxY: y + height }
      const corners = [own.minX, own.maxX].flatMap((x) => [own.minY, own.maxY].map((y) => ({ x, y })))
      return corners.every((p) => outline.holds(p)) && !others.some((other) => boxesMeet(own, other))
    }
    const corners = level.map(({ start }) => start).sort((a, b) => distance(a, corner) - distance(b, corner))
    const places = [corner, ...corners].flatMap((point) => [1, 2, 3].map((steps) => add(point, mul(inwards, steps))))
    const position = rotateAbout(origin, places.find(fits) ?? places[0], turn)
    mark.replaceAttrs({ ...mark.attrs, position, rotate, opacity: 0 })
    return mark
  }

  // ----- hits: by its title alone, since its lines are those of its walls -----

  get txt(): DbMultiText | undefined {
    return this.entities().find((entity): entity is DbMultiText => entity.typeName === 'multiText')
  }
  get isPickedByName(): boolean {
    return Boolean(this.txt?.getTextContent())
  }
  override polygonBorder(): Point[] {
    return this.txt?.polygonBorder() ?? []
  }
  override isIntersectedWith(rect: Rect): boolean {
    const { txt } = this
    if (!txt) return false
    // One without a name has nothing else to be picked by.
    if (!txt.getTextContent()) return super.isIntersectedWith(rect)
    const { x, y } = txt.attrs.position
    const isWithin = x > rect.x && x < rect.x + rect.width && y < rect.y && y > rect.y - rect.height
    return isWithin || meetsRect(txt, rect)
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.txt?.isIntersectedWithPolyline(polyline) ?? false
  }
  override intersectWith(): Point[] {
    return []
  }
  override getOsnapPoints(): OsnapPoint[] {
    return []
  }

  // ----- what bounds it -----

  generateContour(entities: readonly DbEntity[]): ContourMap {
    return GeoZone.generateContour(entities)
  }
  getRoomsOutWalls(rooms: readonly RoomLike[] = []): HostWall[] {
    return outlineOfRooms(rooms).walls
  }
  /** The closed spaces among some lines, each edge as the whole line on which it lies. */
  getContourGraphics(
    entities: readonly DbEntity[],
  ): { hatchGrapichsWithHoles: EdgeRecord[][]; associateIds: string[][] } | undefined {
    const { minConInfo } = this.generateContour(entities)
    if (!minConInfo.length) return undefined
    return {
      hatchGrapichsWithHoles: minConInfo.map(({ graph }) => graph.map(({ geo }) => edgeRecord(geo))),
      associateIds: minConInfo.map(({ graph }) => graph.map(({ modelId }) => modelId)),
    }
  }

  // ----- palette and panels: parameters go by their own names -----

  override getPropertyByKey(key: string): unknown {
    if (key === 'squareMetres') return inSquareMetres(this._drawing, this.customedProps.area)
    return key in this.customedProps ? this.customedProps[key as keyof P] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { defaultProps } = this.constructor as typeof DbZone
    if (!(key in defaultProps)) {
      super.setProperty(key, value)
      return
    }
    const isNumber = typeof defaultProps[key as keyof object] === 'number'
    const given = isNumber ? Number(value) : value
    if (isNumber && !Number.isFinite(given)) return
    if (key === 'fontSize' && !((given as number) > 0)) return
    this.write({ [key]: given } as Partial<P>)
  }
  override editEntityByUIParams(params: Record<string, unknown>): void {
    for (const [key, value] of Object.entries(params)) if (value !== undefined) this.setProperty(key, value)
  }
}
