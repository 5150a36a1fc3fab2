import { isCid } from '#common/ids.ts'
import { formatMessage } from '#common/program/messages.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import { aboveZero, lengthItem, sizeItem } from '#database/entities/base/propertyRows.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import { parseLoops } from '#database/entities/hatch/loops.ts'
import { boxesMeet, centerPos, mergeBboxArray, mergeExtents } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { ArchObjectNameEnum, ZoneObjColor } from '../../shared/names.ts'
import { squareMetre } from '../../shared/units.ts'
import { type Bounding, borderAlong, borderAround, isBounding, type SpaceBorder, type Surroundings } from './border.ts'
import { followZones } from './following.ts'
import { boxOfPoint, keyOf, type Loop, Territory } from './loops.ts'
import { DbZone, type RoomLike, type ZoneProps } from './zone.ts'

export interface RoomProps extends ZoneProps {
  name: string
  /** Shown behind the name. */
  number?: number
  /** Square drawing units. It may have been typed. */
  area: number
  /** What was measured when the border last changed. */
  boundaryArea?: number
  /** The walls and pillars round the room, then those round each of its holes. */
  contoursIds: string[][]
  fontSize: number
  elevation: number
  floorThickness: number
  lowerBottom: number
  patternName: string
  isShowHatch: boolean
  drawingRotate: number
}

const HIDDEN = 100
/** What stands in the room is seen through its filling. */
const FILLING = 70
/** Heights of titles on paper, by which the scale of a drawing is known again. */
const PAPER_SIZE = 3.5

const isAlive = (object: DbObject | undefined): object is DbEntity => object !== undefined && !object.isDestroyed()

/** The share of an area that is rounding. */
const SAME_AREA = 1e-7

const sameArea = (a: number, b: number): boolean => Math.abs(a - b) <= SAME_AREA * Math.max(a, b)

const sameGroups = (a: readonly string[][], b: readonly string[][]): boolean =>
  a.length === b.length && a.every((ids, i) => [...ids].sort().join() === [...b[i]].sort().join())

const within =
  (walls: readonly Bounding[]): Surroundings =>
  (box) =>
    walls.filter((one) => boxesMeet(one.bbox(), box))

/** A closed space with its name and area. It finds its border among the walls round its title. */
export class DbRoom extends DbZone<RoomProps> implements RoomLike {
  static override readonly typeName: string = ArchObjectNameEnum.Room
  static override readonly defaultProps: object = {
    name: '',
    area: 0,
    contoursIds: [],
    fontSize: 15,
    elevation: 0,
    floorThickness: 0,
    lowerBottom: 0,
    patternName: 'SOLID',
    isShowHatch: false,
    drawingRotate: 0,
  }

  /** Walls that a colleague has drawn meanwhile may have divided its space. */
  readonly dependsOnNeighbours = true

  /** A colour of the walls, which the highlight avoids. */
  wallColor = ''

  override onInitialized(): void {
    this._drawing.followers.add(followZones, 'areas')
  }

  // ----- what bounds it -----

  getContoursEntities(): DbEntity[][] | undefined {
    const { contoursIds } = this.customedProps
    if (!contoursIds?.length) return undefined
    return contoursIds
      .map((ids) => ids.map((id) => this._drawing.getObject(id)).filter(isAlive))
      .filter((list) => list.length > 0)
  }
  boundings(): Bounding[] {
    return [...new Set(this.getContoursEntities()?.flat())].filter(isBounding)
  }

  /** Among the walls and pillars that the room names. */
  get border(): SpaceBorder | undefined {
    const known = this.getCache<{ border?: SpaceBorder }>('space')
    if (known) return known.border
    const { txtPos, contoursIds } = this.customedProps
    const walls = this.boundings()
    const border = txtPos
      ? borderAround(txtPos, within(walls), { known: walls })
      : borderAlong(walls, contoursIds[0] ?? [])
    this.setCache('space', { border })
    return border
  }
  /** As it was when its content was last built. */
  get shownLoops(): readonly Loop[] | undefined {
    const hatch = this.definition?.entities().find((entity) => entity.typeName === 'hatch')
    return parseLoops(hatch?.attrs.pathGraphics) as readonly Loop[] | undefined
  }

  /** Takes over the border that it has after a step. Answers whether anything of the room is new. */
  settle(border: SpaceBorder | undefined, place = this.customedProps.txtPos): boolean {
    const own = this.customedProps
    const space = border && new Territory(border.loops)
    const txtPos = space ? this.titleIn(space, place) : place
    const area = border?.area ?? 0
    const isMeasured = own.boundaryArea !== undefined && sameArea(own.boundaryArea, area)
    const contoursIds =
      border?.ids ?? own.contoursIds.map((ids) => ids.filter((id) => isAlive(this._drawing.getObject(id))))
    const changes: Partial<RoomProps> = {
      ...(txtPos !== own.txtPos && { txtPos }),
      ...(!isMeasured && { area, boundaryArea: area }),
      ...(!sameGroups(contoursIds, own.contoursIds) && { contoursIds }),
    }
    const isNew = Object.keys(changes).length > 0 || keyOf(border?.loops) !== keyOf(this.shownLoops)
    if (Object.keys(changes).length) this.write(changes)
    this.setCache('space', { border })
    if (isNew) this.needUpdateAnonymous = true
    return isNew
  }

  /** In its middle when it has lost its place, or a wall crosses it that wasn't there. */
  private titleIn(space: Territory, place: Point | undefined): Point {
    if (!place || !space.holds(place)) return space.innermost()
    const { txt, shownLoops } = this
    const isWhereShown = txt && samePoint(txt.attrs.position, place)
    if (!shownLoops || !isWhereShown || space.surrounds(txt.polygonBorder())) return place
    return new Territory(shownLoops).surrounds(txt.polygonBorder()) ? space.innermost() : place
  }

  isPtInside(point: Point): boolean {
    const { border } = this
    return border !== undefined && new Territory(border.loops).holds(point)
  }

  // ----- content -----

  protected override get title(): string {
    const { number } = this.customedProps
    return number === undefined || number === null ? super.title : `${super.title} ${number}`.trim()
  }

  protected override get layoutAngle(): number {
    return this.customedProps.drawingRotate || 0
  }

  geTitleTxtAttrs(position: Point, fontSize: number): Omit<TemplateRecord, 'typeName'> {
    const { area } = this.customedProps
    const size =
      area > 0 ? `${(area / squareMetre(this._drawing)).toFixed(2)}m²` : formatMessage('arch.createRoom.broken')
    const { typeName: _, ...record } = this.textRecord(`${this.title}\n${size}`, position, fontSize, 2)
    return record
  }

  private get titlePlace(): Point {
    const { txtPos } = this.customedProps
    if (txtPos) return txtPos
    const { border } = this
    if (border) return new Territory(border.loops).innermost()
    return centerPos(mergeBboxArray(this.boundings().map((one) => one.bbox())))
  }

  override buildTemplateEntitiesAttributes(props: RoomProps): TemplateRecord[] {
    const { border } = this
    const { patternName, isShowHatch, fontSize, area } = props
    const text = { typeName: 'multiText', ...this.geTitleTxtAttrs(this.titlePlace, fontSize) }
    const title = area > 0 ? text : { ...text, color: ZoneObjColor.broken }
    // A copy that is only shown has no walls of its own yet.
    if (!border) return [title]
    const hatch = {
      typeName: 'hatch',
      pathGraphics: JSON.stringify(border.loops),
      patternName,
      solidFill: patternName === 'SOLID',
      patternScale: fontSize / PAPER_SIZE,
      color: ZoneObjColor.roomHatch,
      opacity: isShowHatch ? FILLING : HIDDEN,
    }
    return [hatch, title]
  }

  get hatch(): DbHatch | undefined {
    return this.entities().find((entity): entity is DbHatch => entity.typeName === 'hatch')
  }

  /** The lines of its border, for the view to show and for the caller to destroy. */
  hightLight(color: string = ZoneObjColor.roomOutline, lineWeight?: number): DbEntity[] {
    const [area] = this.hatch?.getGraphics() ?? []
    if (!area) return []
    const seen = this.wallColor === color ? ZoneObjColor.white : color
    const lines: DbEntity[] = [...area.models, ...area.holes.flat()]
    for (const line of lines)
      line.replaceAttrs({ ...line.attrs, color: seen, opacity: 50, ...(lineWeight !== undefined && { lineWeight }) })
    return lines
  }

  override calculateBbox(): Bbox {
    const walls = this.getContoursEntities()?.flat() ?? []
    const boxes = [...walls, this.txt].flatMap((entity) => entity?.bbox() ?? [])
    return mergeExtents(boxes)
  }
  /** Without a filling that nobody sees. */
  override explodeModel(): DbEntity[] {
    return super.explodeModel().filter(({ attrs }) => attrs.opacity !== HIDDEN)
  }
  override getRelativeGripPoints(): GripPoint[] {
    const { x, y } = this.titlePlace
    return [{ x, y }]
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) this.write({ txtPos: this.toOwnFrame(newPos) })
  }

  // ----- identifiers -----

  private nameAnew(look: (id: string) => string | undefined, quiet: boolean): void {
    const { contoursIds } = this.customedProps
    const next = contoursIds.map((ids) => ids.flatMap((id) => look(id) ?? [])).filter((ids) => ids.length > 0)
    // Copied without its walls it stays with those of its source.
    if (!next[0] || !contoursIds[0]?.some((id) => look(id))) return
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, contoursIds: next } }, quiet)
  }
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    if (!this.customedProps.contoursIds.some((ids) => ids.some(isCid))) return
    this.nameAnew((id) => (isCid(id) ? ((createItems.get(id) ?? this._drawing.getObject(id))?.id ?? id) : id), true)
  }
  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    this.nameAnew(idLookup(idMap), false)
  }

  // ----- palette -----

  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      { name: 'name', intlId: 'arch.room.name', kind: 'string' },
      { name: 'number', intlId: 'word.number', kind: 'int-number' },
      { name: 'squareMetres', intlId: 'arch.room.area', kind: 'number', ...aboveZero },
      sizeItem('fontSize', 'wsd.common.textHeight'),
      lengthItem('elevation', 'word.elevation'),
      lengthItem('floorThickness', 'arch.room.floorThickness'),
      lengthItem('lowerBottom', 'arch.room.lowerBottom'),
      { name: 'isShowHatch', intlId: 'arch.room.isShowHatch', kind: 'select', options: YES_OR_NO_OPTIONS },
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    if (key === 'squareMetres') {
      if (number > 0) this.write({ area: number * squareMetre(this._drawing) })
    } else if (key === 'number') {
      if (Number.isFinite(number)) this.write({ number })
    } else super.setProperty(key, value)
  }
}

export const isDbRoom = (object: unknown): object is DbRoom => object instanceof DbRoom

function sharesSpace(room: DbRoom, other: DbRoom): boolean {
  const { area, txtPos = other.getGripPoints()[0] } = other.customedProps
  const isAlike = area > 0 && sameArea(room.customedProps.area, area)
  return isAlike && boxesMeet(room.bbox(), boxOfPoint(txtPos)) && room.isPtInside(txtPos)
}

/** Of rooms that have come to share one space, since the wall between them went, only the first. */
export function oncePerSpace(rooms: readonly DbRoom[]): DbRoom[] {
  // A plan may have thousands, and only those as large come into question.
  const bySize = new Map<number, DbRoom[]>()
  return rooms.filter((room) => {
    const size = Math.floor(Math.log(room.customedProps.area || 1) / SAME_AREA)
    const isFirst = ![size - 1, size, size + 1].some((near) =>
      bySize.get(near)?.some((other) => sharesSpace(other, room)),
    )
    bySize.set(size, [...(bySize.get(size) ?? []), room])
    return isFirst
  })
}
