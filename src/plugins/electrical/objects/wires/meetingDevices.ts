import { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { isField } from '#database/entities/block/content.ts'
import { expandBbox, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { copyPoint, distance, transform } from '#geometry/base/vec.ts'
import type { Span } from '#plugins/shared/lines/gaps.ts'
import { withoutStretches } from './crossings.ts'

/** What wires lead to: devices, detectors, cabinets. Their symbol says where. */
export interface WiredEntity extends DbEntity {
  getTightPoints(): Point[]
  getTransformMatrix(): MatrixRecord
  entities(): DbEntity[]
}
export const isWired = (entity: unknown): entity is WiredEntity =>
  entity instanceof DbEntity && 'getTightPoints' in entity && 'getTransformMatrix' in entity

const EDGE = 1

/** Whether the point is on the symbol; its texts don't count. */
export function isWithin(device: WiredEntity, point: Point): boolean {
  const block = definitionOf(device) as (DbEntity & { bbox(): ReturnType<DbEntity['bbox']> }) | undefined
  if (!block) return false
  const matrix = device.getTransformMatrix()
  const scale = Math.hypot(matrix.a, matrix.b) || 1
  return isPointInBbox(expandBbox(block.bbox(), EDGE / scale), transform(point, Matrix.create(matrix).inverse()))
}

/** Of several equally near ones the first. */
export function findNearestPoint(origin: Point, points: readonly Point[]): Point | undefined {
  let nearest: Point | undefined
  for (const point of points) if (!nearest || distance(origin, point) < distance(origin, nearest)) nearest = point
  return nearest
}

/** The piece between other ends. An arc stays as much bent as it was. */
export function withEnds(item: PolylineItem, start: Point, end: Point): PolylineItem {
  const moved = { ...item, startPoint: copyPoint(start), endPoint: copyPoint(end) }
  if (moved.type !== 'arc') return moved
  const factor = distance(start, end) / distance(item.startPoint, item.endPoint)
  return Number.isFinite(factor) ? { ...moved, radius: moved.radius * factor } : moved
}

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
