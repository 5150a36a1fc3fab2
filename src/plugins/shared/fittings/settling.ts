import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, dot, length, samePoint, sub } from '#geometry/base/vec.ts'
import { crossAlong, crossingPoint, footOnLine } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { endPoint, leaving, otherEnd } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { type Arm, type Fitting, isRun, type Joint, type Mouth, type Run } from './contacts.ts'
import {
  ENDS,
  isIn,
  mouthAt,
  mouthOf,
  nextAt,
  type Port,
  SAME_WAY,
  SHORTEST,
  setPartner,
  type Spoke,
  spokeAt,
} from './links.ts'

/** How far from the centre the axis of a mouth passes: the two ends of an offset bend do. */
function beside({ center }: Joint, { point, way }: Mouth): Point {
  const v = sub(point, center)
  return along(v, way, -dot(v, way))
}

const sameJoint = (a: Joint, b: Joint): boolean =>
  samePoint(a.center, b.center, 0) &&
  a.mouths.every(
    ({ point, way, width }, port) =>
      samePoint(point, b.mouths[port].point, 0) && samePoint(way, b.mouths[port].way) && width === b.mouths[port].width,
  )

/**
 * Carries a change outwards. What the user moved stays where he put it; from there each fitting is set anew once for its
 * runs, and each run is pushed aside once or only made longer or shorter.
 */
export class Settling {
  /** Runs whose axes, and fittings whose places, are as they shall be. */
  private readonly settled = new Set<DbEntity>()
  private readonly queue: (Run | Fitting)[] = []
  /** Runs that a fitting has let go: another one may lie there. */
  readonly parted = new Set<Run>()
  /** Whether something was let go that still lies in line with its mouth: nobody sees that. */
  hasLostUnseen = false

  constructor(private readonly changes: PendingChanges) {}

  /** What has come to rest. */
  reached<T extends DbEntity>(isWanted: (object: unknown) => object is T): T[] {
    return [...this.settled].filter((one): one is T => isWanted(one) && !one.isDestroyed())
  }

  /** From these, which stay. A fitting stays only as long as it fits the runs that were moved as well. */
  carryOn(runs: readonly Run[], fittings: readonly Fitting[]): void {
    for (const run of runs) this.settled.add(run)
    const staying = fittings.filter((fitting) =>
      fitting.joint.mouths.every((mouth, port) => {
        const spoke = spokeAt({ fitting, port })
        return !spoke || !this.settled.has(spoke.run) || this.wayInto(spoke, mouth)
      }),
    )
    for (const fitting of staying) this.settled.add(fitting)
    this.queue.push(...staying, ...runs)
    this.goOn()
    // One that lost what was moved otherwise is still where the user put it, and has its other runs to fetch.
    for (const fitting of fittings) if (!this.settled.has(fitting)) this.followFitting(fitting)
    this.goOn()
  }

  /** What the step makes is free to move, though a block that is edited doesn't have it yet. */
  private isFixed(entity: Run | Fitting): boolean {
    return entity.locked && !this.changes.createItems.has(entity.cid)
  }

  private goOn(): void {
    // Grows while it is walked.
    for (const item of this.queue)
      if (isRun(item)) for (const end of ENDS) this.followEnd({ run: item, end })
      else this.followFitting(item)
    this.queue.length = 0
  }

  private followEnd(spoke: Spoke): void {
    const port = mouthAt(spoke)
    if (!port) return
    const isKept = this.settled.has(port.fitting) ? this.pull(spoke, mouthOf(port)) : this.setAnew(port)
    // Where another run of the fitting has no room that one leaves, not what came along with the fitting.
    const hasStayed = isIn(spoke, mouthOf(port)) && spoke.run.width === mouthOf(port).width
    if (!isKept && !hasStayed) this.part(port, spoke)
  }

  /** It has its place, and what ends in it comes there. */
  private followFitting(fitting: Fitting): void {
    this.settled.add(fitting)
    this.takeWidths(fitting)
    fitting.joint.mouths.forEach((mouth, i) => {
      const port = { fitting, port: i }
      const spoke = spokeAt(port)
      if (spoke) {
        if (!this.pull(spoke, mouth)) this.part(port, spoke)
        return
      }
      const next = nextAt(port)
      if (next && !this.bring(next, mouth)) this.part(port, next)
    })
  }

  private takeWidths(fitting: Fitting): void {
    const { center, mouths } = fitting.joint
    const widths = mouths.map((mouth, port) => spokeAt({ fitting, port })?.run.width ?? mouth.width)
    if (widths.every((width, port) => width === mouths[port].width)) return
    const arms = mouths.map((mouth, port) => ({ ...mouth, width: widths[port] }))
    const joint = fitting.fit(center, arms)
    if (joint) this.place(fitting, joint)
  }

  private part(port: Port, other: Spoke | Port): void {
    const way = 'run' in other && leaving(other.run.axis, other.end)
    if (way && dot(way, mouthOf(port).way) > 1 - SAME_WAY) this.hasLostUnseen = true
    setPartner(port, undefined)
    if ('run' in other) other.run.setPartner(other.end, undefined)
    else setPartner(other, undefined)
    this.changes.updateEntity(port.fitting)
    this.changes.updateEntity('run' in other ? other.run : other.fitting)
    if ('run' in other) this.parted.add(other.run)
  }

  /** A fitting that begins in the mouth of another one goes with it. */
  private bring(next: Port, mouth: Mouth): boolean {
    const { fitting } = next
    const { point, way } = mouthOf(next)
    const offset = sub(mouth.point, point)
    if (dot(way, mouth.way) > SAME_WAY - 1) return false
    if (length(offset) < JOINT) return true
    if (this.isFixed(fitting) || this.settled.has(fitting)) return false
    fitting.translate?.(offset)
    this.changes.updateEntity(fitting)
    this.settled.add(fitting)
    this.queue.push(fitting)
    return true
  }

  /** How a run comes to lie when it begins in the mouth; nothing when it can't. */
  private wayInto({ run, end }: Spoke, { point, way }: Mouth): { axis: GeoLine; isAside: boolean } | undefined {
    const { axis } = run
    if (dot(leaving(axis, end), way) < 1 - SAME_WAY) return undefined
    const aside = sub(point, footOnLine(axis.start, axis.end, point))
    const isAside = length(aside) > JOINT
    if (this.isFixed(run) || (isAside && this.settled.has(run))) return undefined
    const stop = endPoint(axis, otherEnd(end))
    const far = isAside ? add(stop, aside) : stop
    if (dot(sub(far, point), way) < SHORTEST) return undefined
    return { axis: end === 'start' ? new GeoLine(point, far) : new GeoLine(far, point), isAside }
  }

  private pull(spoke: Spoke, mouth: Mouth): boolean {
    const place = this.wayInto(spoke, mouth)
    if (!place) return false
    const { run, end } = spoke
    if (place.isAside || !samePoint(endPoint(run.axis, end), mouth.point, JOINT)) {
      run.setByGeoLine(place.axis)
      this.changes.updateEntity(run)
    }
    if (place.isAside) this.queue.push(run)
    this.settled.add(run)
    return true
  }

  private place(fitting: Fitting, joint: Joint): void {
    if (sameJoint(fitting.joint, joint)) return
    fitting.setJoint(joint)
    this.changes.updateEntity(fitting)
  }

  /** For the run in a mouth, which stays. Nothing has changed when it answers false. */
  private setAnew({ fitting, port }: Port): boolean {
    const spokes = fitting.joint.mouths.map((_, i) => spokeAt({ fitting, port: i }))
    const joint = this.isFixed(fitting) ? undefined : this.jointFor(fitting, spokes, port)
    const isPossible = joint?.mouths.every((mouth, i) => {
      const spoke = spokes[i]
      return !spoke || this.wayInto(spoke, mouth)
    })
    if (!joint || !isPossible) return false
    this.place(fitting, joint)
    this.followFitting(fitting)
    return true
  }

  /** Where the axis of that run meets the axis of the first other one that isn't parallel to it. */
  private jointFor(fitting: Fitting, spokes: readonly (Spoke | undefined)[], main: number): Joint | undefined {
    const { joint } = fitting
    const arms: Arm[] = joint.mouths.map((mouth, i) => {
      const spoke = spokes[i]
      return spoke ? { way: leaving(spoke.run.axis, spoke.end), width: spoke.run.width } : mouth
    })
    /** A point of the line on which the centre has to lie. */
    const from = (port: number): Point => {
      const { run, end } = spokes[port] as Spoke
      return sub(endPoint(run.axis, end), beside(joint, joint.mouths[port]))
    }
    const { way } = arms[main]
    const others = arms.flatMap((arm, i) => (spokes[i] && Math.abs(cross(way, arm.way)) > SAME_WAY ? i : []))
    // One that can't be pushed aside decides.
    const other = others.find((i) => this.settled.has(spokes[i]?.run as Run)) ?? others[0]
    const start = from(main)
    if (other === undefined) return fitting.fit(footOnLine(start, add(start, way), joint.center), arms)
    const [its, itsWay] = [from(other), arms[other].way]
    const hit = crossAlong(start, way, its, itsWay)
    const center = hit && crossingPoint(start, way, its, itsWay, hit.t)
    return center && fitting.fit(samePoint(center, joint.center, JOINT) ? joint.center : center, arms)
  }
}
