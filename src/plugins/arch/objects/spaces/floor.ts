/*
 * Keeps the record of a storey, which names its rooms and suites by identifier and stores the
 * areas measured from them. The objects are looked up in the drawing on each use, so members can
 * vanish without the floor being told. During a commit followZones compares memberNames with what
 * has changed, and takes floors after suites. When identifiers change, by saving or copying, two
 * overrides rewrite the lists after the base class has done its part.
 */
import { isId } from '#common/ids.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { ArchObjectNameEnum, ZoneObjColor } from '../../shared/names.ts'
import { inSquareMetres } from '../../shared/units.ts'
import { DbRoomGroup, type GroupProps } from './roomGroup.ts'
import { type DbSuite, isDbSuite } from './suite.ts'
import { MarkTxtPos } from './zone.ts'

export interface FloorProps extends GroupProps {
  /** What the storey covers, to the outer faces of its walls. */
  floorArea: number
  /**
   * Its mere presence decides: even an empty list makes roomNames ignore suitesAttrs.
   */
  suiteId?: string[]
  /** Records of suites, in floors that name none. */
  suitesAttrs: { customedProps?: { roomsIds?: string[] } }[]
  floorThickness: number
  floorNum: number
  elevation: number
}

/** The rooms and suites of a storey. */
export class DbFloor extends DbRoomGroup<FloorProps> {
  static override readonly typeName: string = ArchObjectNameEnum.Floor
  /**
   * The places in the props that hold identifiers of other objects. A new field of that sort
   * belongs here too.
   */
  static override readonly refs = [
    { path: 'customedProps.roomsIds[]' },
    { path: 'customedProps.suiteId[]' },
    { path: 'customedProps.suitesAttrs[].customedProps.roomsIds[]' },
  ]
  static override readonly defaultProps: object = {
    name: '',
    fontSize: 15,
    area: 0,
    floorArea: 0,
    roomsIds: [''],
    suitesAttrs: [],
    floorThickness: 0,
    floorNum: 1,
    elevation: 0,
  }
  protected readonly lineColor = ZoneObjColor.floorOutline
  protected readonly markPlace = MarkTxtPos.rightBottom

  /**
   * Keeps the order of suiteId but may be shorter, as erased suites and identifiers that lead to
   * no suite drop out.
   */
  getSuites(): DbSuite[] {
    return (this.customedProps.suiteId ?? []).flatMap((id) => {
      const suite = this._drawing.getObject(id)
      return isDbSuite(suite) && !suite.isDestroyed() ? suite : []
    })
  }
  /** Its own rooms, then those of its suites. */
  override roomNames(): readonly string[] {
    const { roomsIds = [], suiteId, suitesAttrs = [] } = this.customedProps
    // With roomsIds [a] and a suite that holds [b, c] the result is [a, b, c]. Nothing removes
    // duplicates, so a room named by both the floor and a suite appears twice.
    const inSuites = suiteId
      ? this.getSuites().flatMap((suite) => suite.customedProps.roomsIds)
      : suitesAttrs.flatMap((suite) => suite.customedProps?.roomsIds ?? [])
    return [...roomsIds, ...inSuites]
  }
  override memberNames(): readonly string[] {
    // Takes the raw identifiers rather than getSuites, which leaves out erased suites. Thus
    // followZones still finds the name of a suite that was just erased and has the floor measured
    // again.
    return [...this.roomNames(), ...(this.customedProps.suiteId ?? [])]
  }
  getArea(): number {
    return this.areaOf(this.getRooms())
  }
  getFloorArea(): number {
    return this.outline.footprint
  }
  override measure(): Partial<FloorProps> {
    return { area: this.getArea(), floorArea: this.getFloorArea() }
  }

  // ----- identifiers: client identifiers that lead nowhere are left out -----

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // Read only after the base class has run, or the write below would put back identifiers that
    // it has replaced.
    const own = this.customedProps
    // Others have the name of a room that was erased since.
    const there = (ids: readonly string[] = []) =>
      ids.flatMap((id) => (isId(id) ? id : ((createItems.get(id) ?? this._drawing.getObject(id))?.id ?? [])))
    const changes: Partial<FloorProps> = {}
    for (const key of ['suiteId', 'roomsIds'] as const) {
      const next = there(own[key])
      // A list is written only if something is left in it and it differs. When no identifier leads
      // anywhere the former list stays.
      if (next.length && next.join() !== own[key]?.join()) changes[key] = next
    }
    if (Object.keys(changes).length) this.replaceAttrs({ ...this.attrs, customedProps: { ...own, ...changes } }, true)
  }
  /** A copy has the copied rooms alone. */
  override updateRefIds(idMap: IdMap): void {
    // Has to be read before the base class runs, because the map is asked for the identifiers of
    // the source, not for those of the copy.
    const own = this.customedProps
    super.updateRefIds(idMap)
    const look = idLookup(idMap)
    // Members that were not copied along drop out: [1, 2, 3] with a map of 1 to 11 and 3 to 13
    // becomes [11, 13].
    const kept = (ids: readonly string[] | undefined) => ids?.flatMap((id) => look(id) ?? [])
    const { suiteId, roomsIds } = own
    // A floor without suiteId must stay without it, since an empty list would turn roomNames away
    // from suitesAttrs.
    const next = { roomsIds: kept(roomsIds) ?? [], ...(suiteId && { suiteId: kept(suiteId) }) }
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...next } })
  }

  override getProperty(): PropertyGroup[] {
    const groups = super.getProperty()
    // The rows are added to the last group of the base class, so that has to return at least one.
    const data = groups[groups.length - 1]
    const items: PropertyGroup['items'] = [
      ...data.items,
      { name: 'footprint', intlId: 'arch.floor.footprint', kind: 'number', disabled: true },
      { name: 'floorNum', intlId: 'arch.floor.number', kind: 'int-number' },
      lengthItem('elevation', 'word.elevation'),
      lengthItem('floorThickness', 'arch.room.floorThickness'),
    ]
    return [...groups.slice(0, -1), { ...data, items }]
  }
  override getPropertyByKey(key: string): unknown {
    // No prop is called footprint: the row shows the stored floorArea, converted from drawing
    // units.
    return key === 'footprint'
      ? inSquareMetres(this._drawing, this.customedProps.floorArea)
      : super.getPropertyByKey(key)
  }
}
