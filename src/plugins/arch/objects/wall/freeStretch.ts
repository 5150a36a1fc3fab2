import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, type End, offsetFrom, parallel, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import type { JointPillar } from '../../shared/contacts.ts'
import { linked, openingsOf } from './links.ts'
import { realMidLine } from './midLines.ts'
import { outlineOf } from './pillars.ts'
import type { Wall } from './wallProps.ts'

/**
 * Where something still has room in a wall: between the faces of the walls that meet it, its pillars and its openings.
 * Openings, fittings and whatever else lines up along a wall asks here. Lengths count along the centre line from its
 * start, in a round wall along the arc.
 */
export interface Stretch {
  /** The centre line of the whole wall. */
  axis: Axis
  from: number
  to: number
}

/** The ends of an opening are rounded, and walls meet in corners that were worked out. */
const SLACK = 0.01

export const lengthAlong = (axis: Axis, point: Point): number => positionOn(axis, point) * axis.getLength()
export const pointAlong = (axis: Axis, length: number): Point => pointOn(axis, length / (axis.getLength() || 1))

/** Whether something that wide has room with its middle there. */
export const hasRoom = ({ from, to }: Pick<Stretch, 'from' | 'to'>, middle: number, width: number): boolean =>
  middle - width / 2 >= from - SLACK && middle + width / 2 <= to + SLACK

/** How far a pillar covers the wall from the end at which it stands. */
function coveredBy(pillar: JointPillar, axis: Axis, half: number, end: End): number | undefined {
  const ring = outlineOf(pillar)
  const faces = [-half, 0, half].map((offset) => parallel(axis, offset))
  const met = ring.flatMap((point, i) => {
    const edge = new GeoLine(point, ring[(i + 1) % ring.length])
    return faces.flatMap((face) => edge.intersectWith(face))
  })
  const within = ring.filter((point) => Math.abs(offsetFrom(axis, point)) <= half)
  const lengths = [...met, ...within].map((point) => lengthAlong(axis, point))
  if (!lengths.length) return undefined
  return end === 'start' ? Math.max(...lengths) : Math.min(...lengths)
}

/** From face to face, with all openings in between. */
export function clearStretch(wall: Wall): Stretch {
  const { widthData, leftWidth, rightWidth, customedProps } = wall
  const pillars = (['start', 'end'] as const).map((end) => linked<JointPillar>(wall, customedProps[`${end}PillarId`]))
  // Whoever follows the pointer asks several times at every move.
  const from = [widthData, ...pillars.map((pillar) => pillar?.attrs)]
  const known = wall.getCache<{ from: unknown[]; stretch: Stretch }>('clearStretch')
  if (known?.from.every((one, i) => one === from[i])) return known.stretch
  const axis = realMidLine(wall)
  const at = (point: Point) => lengthAlong(axis, point)
  const covered = (end: End) => {
    const pillar = pillars[end === 'start' ? 0 : 1]
    return (pillar && coveredBy(pillar, axis, (leftWidth + rightWidth) / 2, end)) ?? []
  }
  const stretch = {
    axis,
    from: Math.max(...[at(widthData.startLeft), at(widthData.startRight), covered('start')].flat()),
    to: Math.min(...[at(widthData.endLeft), at(widthData.endRight), covered('end')].flat()),
  }
  wall.setCache('clearStretch', { from, stretch })
  return stretch
}

/** All free stretches of a wall in its direction. `except` is an opening that is about to be moved or widened. */
export function freeStretches(wall: Wall, except?: DbEntity): Stretch[] {
  const { axis, from, to } = clearStretch(wall)
  const taken = openingsOf(wall)
    .filter((opening) => opening !== except)
    .flatMap((opening) => {
      const { leftPortPos: left, rightPortPos: right } = opening.portPos()
      return left && right ? [[left, right].map((port) => lengthAlong(axis, port)).sort((a, b) => a - b)] : []
    })
    .sort(([a], [b]) => a - b)
  const found: Stretch[] = []
  let free = from
  for (const [start, end] of [...taken, [to, to]]) {
    if (start - free > SLACK) found.push({ axis, from: free, to: Math.min(start, to) })
    free = Math.max(free, end)
  }
  return found
}

/** The free stretch round a point, or none where the wall is taken. */
export function freeStretchAt(wall: Wall, point: Point, except?: DbEntity): Stretch | undefined {
  const found = freeStretches(wall, except)
  const at = found[0] && lengthAlong(found[0].axis, point)
  return found.find(({ from, to }) => at >= from - SLACK && at <= to + SLACK)
}
