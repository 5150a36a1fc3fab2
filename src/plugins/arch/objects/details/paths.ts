/*
 * Builds balconies and railings as custom blocks from a path of segments relative to the object's
 * position. Each class turns its properties into the record of one open polyline: the railing
 * takes the path as it is, the balcony its two offsets. An empty path gives no records.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'

/** Seen from the object's position. */
interface Path {
  dataArray: PolylineItem[]
}

const openPolyline = (dataArray: PolylineItem[]): TemplateRecord => ({
  typeName: ObjectNameEnum.PolylinePlus,
  closed: false,
  dataArray,
})

/** The band of a parapet along a path. */
export class DbBalcony extends DbCustomBlockEntity<Path & { width: number }> {
  static override readonly typeName: string = ArchObjectNameEnum.Balcony

  override buildTemplateEntitiesAttributes({ dataArray = [], width = 0 }: Path & { width: number }): TemplateRecord[] {
    if (!dataArray.length) return []
    const path = new GeoPolyline(dataArray)
    // A width of 120 offsets the path by -60 and 60; for a path running along x, the first lies
    // below it and the second above.
    const [right, left] = [-width / 2, width / 2].map((offset) => path.getOffsetCurves(offset))
    // Back on the other side, so that the band is closed where the path ends.
    return [openPolyline([...right.dataArray, ...left.reverse()])]
  }
}

export class DbRail extends DbCustomBlockEntity<Path> {
  static override readonly typeName: string = ArchObjectNameEnum.Rail

  override buildTemplateEntitiesAttributes({ dataArray = [] }: Path): TemplateRecord[] {
    return dataArray.length ? [openPolyline(dataArray)] : []
  }
}
