import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { directionAngle, toDegree, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { carrierCrossings, positionOn } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import type { DbCondensatePipe } from '../../objects/pipes/condensatePipe.ts'
import { BASE, type DividePipeSize } from '../../objects/pipes/dividePipe.ts'

/** Where a joint stands on its main pipe, and which way. */
export interface JointPlace {
  apex: Point
  /** Degrees. */
  rotate: number
  /** Its second stub is on the other side. */
  isMirrored: boolean
  /** The far ends of its stubs. */
  ends: [onAxis: Point, beside: Point]
  /** The pipe that goes on from the second one. */
  branch: DbCondensatePipe
}

const meetingOf = (main: DbCondensatePipe, branch: DbCondensatePipe): Point | undefined =>
  carrierCrossings(main.axis, branch.axis)[0]
const sideOf = ({ start, end }: DbCondensatePipe, point: Point): number => {
  const away = cross(sub(end, start), sub(point, start)) / distance(start, end)
  return Math.abs(away) <= JOINT ? 0 : Math.sign(away)
}

/** The message that says why a pipe can't branch off from another one. */
export function branchPipesIsSuit(main: DbCondensatePipe, branches: readonly DbCondensatePipe[]): string | undefined {
  for (const branch of branches) {
    const [a, b] = branch.getPoints().map((point) => sideOf(main, point))
    if (branch.customedProps.type !== main.customedProps.type)
      return 'wsd.pipe.cannotConnectPipesFromDifferentPipelineSystems'
    if (!meetingOf(main, branch)) return 'wsd.pipe.unableConnectParallelPipelines'
    if (a * b < 0) return 'hvac.dividePipe.crosses'
  }
  return undefined
}

/** The first stub ends where the nearest branch meets the main pipe, whose middle the body looks at. */
export function jointOn(
  main: DbCondensatePipe,
  branches: readonly DbCondensatePipe[],
  size: DividePipeSize,
): JointPlace {
  const middle = midPoint(main.start, main.end)
  const met = branches.map((branch) => ({ branch, at: meetingOf(main, branch) as Point }))
  const [{ branch, at }] = met.sort((a, b) => distance(a.at, middle) - distance(b.at, middle))
  const angle = directionAngle(at, middle)
  const way = unitAt(angle)
  const [far] = branch.getPoints().sort((a, b) => distance(b, at) - distance(a, at))
  // As it is drawn its second stub lies to the right of the way to the apex.
  const isMirrored = cross(way, sub(far, at)) > 0
  const aside = unitAt(angle + (isMirrored ? Math.PI / 2 : -Math.PI / 2))
  const { dividePipeLength: body, branchPipeLength: stub } = size
  return {
    ...{ apex: along(at, way, BASE * body + stub), rotate: toDegree(angle), isMirrored, branch },
    ends: [at, along(at, aside, body / 4)],
  }
}

/** The pipes that a joint parts. */
export interface Parting {
  main: DbCondensatePipe
  branches: readonly DbCondensatePipe[]
  place: JointPlace
}

/** Cuts the main pipe back to the joint, and leads the branches to it. */
export function leadTo({ main, branches, place: joint }: Parting, transaction: BatchRequestTransaction): void {
  const {
    apex,
    ends: [onAxis, beside],
    branch,
  } = joint
  const others = new Map(branches.map((one) => [one, meetingOf(main, one)]))
  const { start, end } = main
  const isTowardsEnd = positionOn(main.axis, onAxis) > positionOn(main.axis, apex)
  const [near, far] = isTowardsEnd ? [start, end] : [end, start]
  const place = (point: Point) => positionOn(new GeoLine(near, onAxis), point) * distance(near, onAxis)
  const rest = place(far) - place(onAxis)
  if (rest > JOINT) {
    const beyond = main.clone() as DbCondensatePipe
    beyond.setByGeoLine(isTowardsEnd ? new GeoLine(onAxis, far) : new GeoLine(far, onAxis))
    beyond.setDevices([])
    transaction.newEntityByDbModel(beyond)
  }
  if (place(apex) > JOINT) {
    main.setByGeoLine(isTowardsEnd ? new GeoLine(near, apex) : new GeoLine(apex, near))
    transaction.updateEntity(main)
  } else transaction.destroyEntity(main)
  for (const one of branches) {
    const to = one === branch ? beside : (others.get(one) ?? onAxis)
    const [reaching, away] = one.getPoints().sort((a, b) => distance(a, to) - distance(b, to))
    if (samePoint(reaching, to, JOINT)) continue
    one.setByGeoLine(samePoint(reaching, one.start) ? new GeoLine(to, away) : new GeoLine(away, to))
    transaction.updateEntity(one)
  }
}
