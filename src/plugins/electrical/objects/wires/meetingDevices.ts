import type { DbEntity } from '#database/core/objects/entity.ts'
import { isField } from '#database/entities/block/content.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import type { Span } from '#plugins/shared/lines/gaps.ts'
import { withoutStretches } from './stretches.ts'
import { findNearestPoint, isWithin, withEnds, type WiredEntity } from './wiredEntity.ts'

/**
 * A wire that ends in a device ends at that of its places for wires which is nearest to the other end. One within a
 * single device stays as it is.
 */
export function ledToDevices(items: readonly PolylineItem[], devices: readonly WiredEntity[]): PolylineItem[] {
  const [first, last] = [items[0], items[items.length - 1]]
  const [start, end] = [first.startPoint, last.endPoint]
  const at = (point: Point) => devices.find((device) => isWithin(device, point))
  const [from, to] = [at(start), at(end)]
  if (from === to) return [...items]
  const newStart = (from && findNearestPoint(end, from.getTightPoints())) ?? start
  const newEnd = (to && findNearestPoint(start, to.getTightPoints())) ?? end
  if (items.length === 1) return [withEnds(first, newStart, newEnd)]
  return [withEnds(first, newStart, first.endPoint), ...items.slice(1, -1), withEnds(last, last.startPoint, newEnd)]
}

/** The parts of a wire beside the devices through which it runs. */
export function partedByDevices(
  items: readonly PolylineItem[],
  devices: readonly WiredEntity[],
  crossings: (entity: DbEntity) => Point[],
): PolylineItem[][] {
  const ends = [items[0].startPoint, items[items.length - 1].endPoint]
  const passed = devices.filter((device) => !ends.some((end) => isWithin(device, end)))
  return withoutStretches(items, (placesOf) =>
    passed.flatMap((device): Span[] => {
      const places = device.entities().flatMap((entity) => (isField(entity) ? [] : crossings(entity).flatMap(placesOf)))
      return places.length > 1 ? [[Math.min(...places), Math.max(...places)]] : []
    }),
  )
}
