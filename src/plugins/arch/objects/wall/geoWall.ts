import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, rotateAbout, samePoint } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { isLargeSweep, isOnArc } from '#geometry/arc/arcMath.ts'
import { areParallel } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { moving, scaling, turning } from '#database/entities/base/motions.ts'
import {
  type Axis,
  carrierCrossings,
  isArc,
  type End,
  offsetFrom,
  pointOn,
  positionOn,
} from '#plugins/shared/joints/axis.ts'
import type { HostedOpening, WallProps, WallWidthData } from '../../shared/contacts.ts'
import { equalMaterial, getWallColumnFillingHatchName, MaterialNameEnum } from '../../shared/materials.ts'
import { curtainPoints } from './curtain.ts'
import { type AxisProps, axisOf, faceOf, transformedWall, type Widths } from './wallAxis.ts'

type Corners = Pick<WallWidthData, 'startLeft' | 'startRight' | 'endRight' | 'endLeft'>
type Named = { id?: string; cid?: string }
type Placed = AxisProps & Widths

/** On the axis, or anywhere between the faces. */
const NEAR = 1e-3

/** Geometry of walls as plain records: what commands ask before there is a wall. */
export const GeoWall = {
  /** About the origin. */
  rotate: <W extends AxisProps>(wall: W, angle: number, base?: Point): W => moved(wall, turning(angle, base)),
  translate: <W extends AxisProps>(wall: W, offset: Point): W => moved(wall, moving(offset)),
  scale: <W extends AxisProps>(wall: W, base: Point, factor: number): W => moved(wall, scaling(base, factor)),
  transformBy: <W extends Placed>(wall: W, tf: MatrixRecord): W => transformedWall(wall, tf),

  /** The corners once round the outline. */
  linePoints: (start: Point, end: Point, leftWidth: number, rightWidth: number): Corners =>
    cornersOf(new GeoLine(start, end), { leftWidth, rightWidth }),

  arcPoints(
    start: Point,
    end: Point,
    radius: number,
    largeArc: boolean,
    sweep: boolean,
    leftWidth: number,
    rightWidth: number,
  ): WallWidthData {
    return GeoWall.getOriginWidthData({ type: 'arc', start, end, radius, largeArc, sweep, leftWidth, rightWidth })
  },

  /** Of a wall that meets no other. */
  getOriginWidthData(wall: Placed): WallWidthData {
    const axis = axisOf(wall)
    const corners = cornersOf(axis, wall)
    if (!isArc(axis)) return corners
    const [left, right] = (['left', 'right'] as const).map((side) => faceOf(axis, wall, side) as GeoArc)
    return { ...corners, leftRadius: left.radius, rightRadius: right.radius }
  },

  /** Both end lines of such a wall, in the direction of the outline. */
  getOriginBorder(wall: Placed) {
    const { startLeft, startRight, endLeft, endRight } = GeoWall.getOriginWidthData(wall)
    return { start: { start: startRight, end: startLeft }, end: { start: endLeft, end: endRight } }
  },

  getGraph(type: string, start: Point, end: Point, radius?: number, isLargeArc?: boolean, isSweep?: boolean) {
    if (type === 'line') return { type, start, end }
    return type === 'arc' ? { type, start, end, radius, isLargeArc, isSweep } : undefined
  },

  /** Whether the arc goes round more than half a turn. */
  getLargeArc: (start: Point, end: Point, center: Point, isSweep: boolean): boolean =>
    isLargeSweep(center, start, end, isSweep),

  portPos: (opening: HostedOpening) => opening.portPos(),

  /** Where the faces of an opening, which run through its ports across the wall, meet an arc. */
  getLineArcInter(left: Point, right: Point, arc: GeoArc): { left?: Point; right?: Point } {
    const across = (port: Point) => {
      const other = rotateAbout(port, samePoint(port, left) ? right : left, Math.PI / 2)
      return carrierCrossings(new GeoLine(port, other), arc)
        .filter((p) => isOnArc(arc, p))
        .sort((a, b) => distance(a, port) - distance(b, port))[0]
    }
    return { left: across(left), right: across(right) }
  },

  isInArcWall(opening: HostedOpening, arc: GeoArc): boolean {
    const { leftPortPos, rightPortPos } = opening.portPos()
    if (!leftPortPos || !rightPortPos) return false
    const { left, right } = GeoWall.getLineArcInter(leftPortPos, rightPortPos, arc)
    return left !== undefined && right !== undefined
  },

  isGrassCurtainWall: ({ material }: Pick<WallProps, 'material'>): boolean => material === MaterialNameEnum.CURTWALL,

  /** Glass shows its end where one solid wall goes on in its line. */
  isGrassCurtainWallShowBorder(wall: WallProps, left: WallProps & Named, right: WallProps & Named): boolean {
    if (!GeoWall.isGrassCurtainWall(wall)) return false
    if (GeoWall.isGrassCurtainWall(left) && GeoWall.isGrassCurtainWall(right)) return false
    const line = ({ start, end }: WallProps) => ({ p1: start, p2: end })
    return (left.id ?? left.cid) === (right.id ?? right.cid) && areParallel(line(wall), line(left))
  },

  getGrassCurtainWallsBorderPoints: curtainPoints,
  equalMaterial,
  getWallColumnFillingHatchName,

  /** The most frequent one; of several the one that was drawn first. */
  getMostMaterials(walls: readonly { id?: string; orderIndex?: number; material: string }[]): string {
    const stored = walls.filter(({ id }) => id).sort((a, b) => (a.orderIndex ?? 0) - (b.orderIndex ?? 0))
    const counts = new Map<string, number>()
    for (const { material } of [...stored, ...walls.filter(({ id }) => !id)])
      counts.set(material, (counts.get(material) ?? 0) + 1)
    const most = Math.max(...counts.values())
    return [...counts].find(([, count]) => count === most)?.[0] ?? MaterialNameEnum.RC
  },

  /** The line or arc with one end or both put elsewhere. */
  modifyWallGeoItem(item: Axis, mode: End | 'both', first: Point, second?: Point): Axis {
    const start = mode === 'end' ? item.start : first
    const end = mode === 'end' ? first : mode === 'start' ? item.end : (second ?? item.end)
    if (!isArc(item)) return new GeoLine(start, end)
    const center = new GeoLine(start, end).otherPointsVertical(new GeoLine(start, end).mid(), 1)
    const foot = new GeoLine(center[0], center[1]).getNearestPoint(item.center(), { extend: true })
    const radius = distance(start, foot)
    return new GeoArc(start, end, radius, isLargeSweep(foot, start, end, item.isSweep), item.isSweep)
  },

  /** Between its faces and its ends; with the flag on its axis. */
  isPtOnWall(wall: Placed, point: Point, onAxis = false): boolean {
    const axis = axisOf(wall)
    const at = positionOn(axis, point)
    const slack = NEAR / (axis.getLength() || 1)
    if (!(at >= -slack && at <= 1 + slack)) return false
    const away = offsetFrom(axis, point)
    return onAxis ? Math.abs(away) <= NEAR : away <= wall.leftWidth + NEAR && -away <= wall.rightWidth + NEAR
  },

  /**
   * Puts the ends of a new wall that lie within an existing one onto its axis, as if it had been drawn up to there.
   * `isOverlapping` when the whole new wall lies on the other one.
   */
  formatPoint(existing: Placed, added: Placed): { isOverlapping: boolean; start: Point; end: Point } {
    const [axis, own] = [axisOf(existing), axisOf(added)]
    const { start, end } = own
    const middle = pointOn(own, 0.5)
    const isOverlapping = [start, middle, end].every((point) => GeoWall.isPtOnWall(existing, point, true))
    if (isOverlapping) return { isOverlapping, start, end }
    const settled = [start, end].map((point) => settledEnd(axis, existing, own, point) ?? point)
    return { isOverlapping, start: settled[0], end: settled[1] }
  },
}

function moved<W extends AxisProps>(wall: W, tf: MatrixRecord): W {
  const { type, start, end, radius, largeArc, sweep } = transformedWall({ ...wall, leftWidth: 0, rightWidth: 0 }, tf)
  return { ...wall, start, end, ...(type === 'arc' && { radius, largeArc, sweep }) }
}

function cornersOf(axis: Axis, widths: Widths): Corners {
  const [left, right] = [faceOf(axis, widths, 'left'), faceOf(axis, widths, 'right')]
  return { startLeft: left.start, startRight: right.start, endRight: right.end, endLeft: left.end }
}

/** Where the end of a wall belongs that stands within the body of another: on that one's axis. */
export function settledEnd(axis: Axis, wall: Placed, own: Axis, end: Point): Point | undefined {
  if (!GeoWall.isPtOnWall(wall, end) || GeoWall.isPtOnWall(wall, end, true)) return undefined
  const reach = 2 * (wall.leftWidth + wall.rightWidth)
  const [nearest] = carrierCrossings(axis, own)
    .filter((p) => GeoWall.isPtOnWall(wall, p, true) && distance(p, end) <= reach)
    .sort((a, b) => distance(a, end) - distance(b, end))
  if (!nearest) return undefined
  // A short wall must not turn round in it.
  const at = positionOn(own, nearest) * own.getLength()
  return (samePoint(end, own.start) ? at < own.getLength() - NEAR : at > NEAR) ? nearest : undefined
}
