/*
 * Turns the attributes of an exploded part back into a curve, picked by the type name of the part.
 * A missing part, or one of a type that has no case, gives undefined instead of failing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import type { ExplodedPart } from './entity.ts'

/** The curve of an exploded part, for what sits on it; of a polyline its first segment. */
export function geometryOfPart(part: ExplodedPart | undefined): GeoLine | GeoArc | GeoCircle | undefined {
  const record = (part?.attributes ?? {}) as Record<string, any>
  switch (part?.typeName) {
    case ObjectNameEnum.Line:
      return new GeoLine({ x: record.x1, y: record.y1 }, { x: record.x2, y: record.y2 })
    case ObjectNameEnum.Arc:
      return new GeoArc(record.start, record.end, record.radius, record.isLargeArc, record.isSweep)
    case ObjectNameEnum.Circle:
      return new GeoCircle(record.cx, record.cy, record.radius)
    case ObjectNameEnum.PolylinePlus: {
      // Without any items the destructured item is undefined, and so is the result. Every type
      // other than 'line' is read as an arc.
      const [item] = (record.dataArray ?? []) as PolylineItem[]
      return item && (item.type === 'line' ? GeoLine.fromPolylineItem(item) : GeoArc.fromPolylineItem(item))
    }
    default:
      return undefined
  }
}
