import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { sizeItem } from '#database/entities/base/propertyRows.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, samePoint } from '#geometry/base/vec.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import { keyOf, withoutNoise } from './loops.ts'
import { type Outline, outlineOfRooms } from './outline.ts'
import { type DbRoom, isDbRoom, oncePerSpace } from './room.ts'
import { DbZone, type MarkTxtPos, type ZoneProps } from './zone.ts'

export interface GroupProps extends ZoneProps {
  name: string
  fontSize: number
  area: number
  roomsIds: string[]
}

/** Rooms that belong together, outlined along the axes of their outer walls. */
export abstract class DbRoomGroup<P extends GroupProps = GroupProps> extends DbZone<P> {
  protected abstract readonly lineColor: string
  protected abstract readonly markPlace: MarkTxtPos
  declare private highlight?: DbEntity[]

  /** The identifiers of its rooms, whether they are there or not. */
  abstract roomNames(): readonly string[]
  /** The same, with those of other groups whose rooms it takes in. */
  memberNames(): readonly string[] {
    return this.roomNames()
  }
  /** What follows from its rooms, for its record. */
  abstract measure(): Partial<P>

  getRooms(): DbRoom[] {
    return [...new Set(this.roomNames())].flatMap((id) => {
      const room = id ? this._drawing.getObject(id) : undefined
      return isDbRoom(room) && !room.isDestroyed() ? room : []
    })
  }

  get outline(): Outline {
    return this.getCache<Outline>('outline') ?? (this.setCache('outline', outlineOfRooms(this.getRooms())) as Outline)
  }
  override get outlines(): { midLines: DbEntity[] } {
    return {
      midLines: this.outline.edges.map(({ typeName, ...attrs }) => this._drawing.createTempEntity(typeName, attrs)),
    }
  }
  /** Takes over what its rooms have become. Answers whether anything of it is new. */
  follow(): boolean {
    this.setCache('outline', null)
    const changes = this.isWhereUsual ? { ...this.measure(), txtPos: undefined } : this.measure()
    const own = this.customedProps
    const isMeasured = (Object.keys(changes) as (keyof P)[]).every((key) => own[key] === changes[key])
    const shown = this.definition?.entities().filter(({ typeName }) => typeName !== 'multiText')
    if (isMeasured && keyOf([this.outline.edges]) === keyOf([shown?.map(({ attrs }) => attrs as EdgeRecord) ?? []]))
      return false
    if (!isMeasured) this.write(changes)
    this.needUpdateAnonymous = true
    return true
  }

  protected areaOf(rooms: readonly DbRoom[]): number {
    return withoutNoise(oncePerSpace(rooms).reduce((sum, { customedProps }) => sum + customedProps.area, 0))
  }

  override buildTemplateEntitiesAttributes({ txtPos }: P): TemplateRecord[] {
    const { edges } = this.outline
    const lines = edges.map((edge): TemplateRecord => ({ ...edge, color: this.lineColor }))
    const place: MarkTxtPos | Point | undefined = txtPos ?? (edges.length ? this.markPlace : this.roomTitle)
    if (!place) return lines
    const { typeName, attrs } = this.createNameMark(place)
    const { id: _id, cid: _cid, parent_id: _parent, ...mark } = attrs
    return [...lines, { ...mark, typeName, color: this.lineColor }]
  }
  protected override get otherNames(): Point[][] {
    return this.getRooms().flatMap((room) => (room.isPickedByName ? [room.polygonBorder()] : []))
  }
  protected override get layoutAngle(): number {
    return this.getRooms()[0]?.customedProps.drawingRotate || 0
  }
  /** Of a group whose rooms are all open. */
  private get roomTitle(): Point | undefined {
    return this.getRooms()[0]?.getGripPoints()[0]
  }

  /** By itself it moves its name alone. With its rooms that comes to lie where it would anyway, and stays free. */
  override translate(offset: Point): void {
    const { txt, customedProps } = this
    const place = txt?.attrs.position
    super.translate(offset)
    if (place && !customedProps.txtPos) this.write({ txtPos: this.toOwnFrame(add(place, offset)) } as Partial<P>)
  }
  private get isWhereUsual(): boolean {
    const { txtPos } = this.customedProps
    if (!txtPos || !this.outline.edges.length) return false
    return samePoint(this.createNameMark(this.markPlace).attrs.position, txtPos, 1)
  }

  /** Its name, which may lie on something else. */
  override getRelativeGripPoints(): GripPoint[] {
    const { txt } = this
    return txt ? [this.toOwnFrame(txt.attrs.position)] : []
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) this.write({ txtPos: this.toOwnFrame(newPos) } as Partial<P>)
  }

  /** Shows the outline over the drawing, or hides it again; the view has to draw what is answered. */
  toggleOpacity(isShown: boolean): DbEntity[] | undefined {
    if (isShown)
      this.highlight = this.outline.edges.map(({ typeName, ...attrs }) =>
        this._drawing.createPreviewEntity<DbEntity>(typeName, { ...attrs, color: this.lineColor, lineWeight: 50 }),
      )
    else for (const line of this.highlight ?? []) line.replaceAttrs({ ...line.attrs, opacity: 100 })
    const shown = this.highlight
    if (!isShown) this.highlight = undefined
    return shown?.length ? shown : undefined
  }

  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      { name: 'name', intlId: 'arch.room.name', kind: 'string' },
      { name: 'squareMetres', intlId: 'arch.room.area', kind: 'number', disabled: true },
      sizeItem('fontSize', 'wsd.common.textHeight'),
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
}
