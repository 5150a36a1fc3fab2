import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, rotateVector, sub, unit } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { isOnArc } from '#geometry/arc/arcMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { carrierCrossings } from '#plugins/shared/joints/axis.ts'
import type { WallProps } from '../../shared/contacts.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { holePorts } from './holes.ts'
import type { Port } from './placedOpening.ts'

export interface OpeningRecord {
  position: Point
  /** Degrees. */
  rotate: number
  sx: number
  sy: number
  name?: string
  /** The attributes of the block. */
  symbol?: ObjectAttrs
}

type Curve =
  | { type: 'line'; start: Point; end: Point }
  | { type: 'arc'; start: Point; end: Point; radius: number; isLargeArc: boolean; isSweep: boolean }

/** The ends of an opening on its wall, as far as its symbol has them. */
export function portsOf({ position, rotate, sx, sy, symbol }: OpeningRecord, isRelative = false) {
  const ports: Port[] = symbol?.ports?.length ? symbol.ports : holePorts
  const place = (angle: number): Point | undefined => {
    const port = ports.find(({ connAngle }) => connAngle === angle)?.position
    const own = port && { x: port.x * sx, y: port.y * sy }
    return own && !isRelative ? add(position, rotateVector(own, toRadian(rotate))) : own
  }
  const [left, right] = sx > 0 ? [180, 0] : [0, 180]
  return { leftPortPos: place(left), rightPortPos: place(right) }
}

/** Geometry of openings as plain records. */
export const GeoDoorWindow = {
  /** About the origin, by radians. */
  rotate: <R extends Pick<OpeningRecord, 'position' | 'rotate'>>(record: R, angle: number): R => ({
    ...record,
    position: rotateVector(record.position, angle),
    rotate: record.rotate + toDegree(angle),
  }),

  /** Whether it is a window that has to be bent with its round wall. */
  isArcSymbol(opening: OpeningRecord, wall: WallProps | undefined): boolean {
    if (opening.name !== doorWindowTypes.window || wall?.type !== 'arc') return false
    const { leftPortPos, rightPortPos } = portsOf(opening)
    if (!leftPortPos || !rightPortPos) return false
    const arc = new GeoArc(wall.start, wall.end, wall.radius ?? 0, Boolean(wall.largeArc), Boolean(wall.sweep))
    const crossings = carrierCrossings(new GeoLine(leftPortPos, rightPortPos), arc)
    return crossings.length === 2 && crossings.every((point) => isOnArc(arc, point))
  },

  getNodes: (items: readonly (Curve | { type: string })[]) =>
    (items as Curve[]).flatMap((item) => {
      if (item.type === 'line') {
        const { start, end } = item
        return { type: 'line', attrs: { x1: start.x, y1: start.y, x2: end.x, y2: end.y } }
      }
      if (item.type !== 'arc') return []
      const { start, end, radius, isLargeArc, isSweep } = item
      return { type: 'arc', attrs: { start, end, radius, isLargeArc, isSweep } }
    }),

  /** The middle of an opening whose ends stand on the arc, in the direction of the given point. */
  getFinalPosInArc(point: Point, center: Point, width: number, radius: number): Point {
    const away = Math.sqrt(Math.max(0, radius * radius - (width * width) / 4))
    return along(center, unit(sub(point, center)), away)
  },
} as const
