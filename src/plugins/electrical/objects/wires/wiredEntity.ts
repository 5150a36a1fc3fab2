import { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { expandBbox, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { copyPoint, distance, transform } from '#geometry/base/vec.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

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

/** Less than this is rounding. */
const SAME = 1e-3

/** Of several equally near ones the first. */
export function findNearestPoint(origin: Point, points: readonly Point[]): Point | undefined {
  let nearest: Point | undefined
  for (const point of points)
    if (!nearest || distance(origin, point) < distance(origin, nearest) - SAME) nearest = point
  return nearest
}

/** The piece between other ends. An arc stays as much bent as it was. */
export function withEnds(item: PolylineItem, start: Point, end: Point): PolylineItem {
  const moved = { ...item, startPoint: copyPoint(start), endPoint: copyPoint(end) }
  if (moved.type !== 'arc') return moved
  const factor = distance(start, end) / distance(item.startPoint, item.endPoint)
  return Number.isFinite(factor) ? { ...moved, radius: moved.radius * factor } : moved
}

/** The devices at the ends of a wire. */
export interface Ends {
  start?: WiredEntity
  end?: WiredEntity
}

/** Leads a wire to the places where these devices take it, each to the one that is nearest to the other end. */
export function leadTo(wire: DbPlaneWiring, { start, end }: Ends): void {
  const items = [...wire.pieces]
  // Both of its ends in one device: it belongs to what is drawn there.
  if (start === end) return
  if (start) {
    const place = findNearestPoint(items[items.length - 1].endPoint, start.getTightPoints())
    if (place) items[0] = withEnds(items[0], place, items[0].endPoint)
  }
  if (end) {
    const last = items[items.length - 1]
    const place = findNearestPoint(items[0].startPoint, end.getTightPoints())
    if (place) items[items.length - 1] = withEnds(last, last.startPoint, place)
  }
  wire.setPieces(items)
}
