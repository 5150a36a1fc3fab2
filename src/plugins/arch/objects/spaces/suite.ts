/*
 * A zone made up of other rooms: it keeps their ids, and its area is worked out from the rooms
 * that getRooms finds rather than from a stored outline.
 */
import { ArchObjectNameEnum, ZoneObjColor } from '../../shared/names.ts'
import { DbRoomGroup, type GroupProps } from './roomGroup.ts'
import { MarkTxtPos } from './zone.ts'

export class DbSuite extends DbRoomGroup {
  static override readonly typeName: string = ArchObjectNameEnum.Suite
  static override readonly refs = [{ path: 'customedProps.roomsIds[]', lone: 'drop' as const }]
  static override readonly defaultProps: object = { name: '', fontSize: 15, area: 0, roomsIds: [] }
  protected readonly lineColor = ZoneObjColor.suiteOutline
  protected readonly markPlace = MarkTxtPos.leftTop

  /**
   * The strings are room ids, not the names that rooms show.
   */
  override roomNames(): readonly string[] {
    return this.customedProps.roomsIds
  }
  override measure(): Partial<GroupProps> {
    return { area: this.areaOf(this.getRooms()) }
  }
}

export const isDbSuite = (object: unknown): object is DbSuite => object instanceof DbSuite
