/*
 * Makes, moves and dissolves the ties between run ends and the mouths of fittings. A tie is
 * written on both sides, as the run's id in the mouth and the fitting's id at the run's end, and
 * each entity touched is reported to `changes`. `link` ties by place and also honours runs that a
 * fitting names, dividing them if named twice; `untie` frees the partners of gone things, `heal`
 * joins what they leave in line, and `rejoin` ties again after neighbours have moved.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, dot, mul, sub, unit } from '#geometry/base/vec.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { endPoint, leaving, otherEnd } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { linked } from '../lines/contacts.ts'
import { boxAbout } from '../lines/nearbyDevices.ts'
import { type Fitting, isFitting, isRun, type Run } from './contacts.ts'
import {
  ENDS,
  facing,
  isFree,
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
import { Places } from './places.ts'

const portsOf = (fitting: Fitting): Port[] => fitting.joint.mouths.map((_, port) => ({ fitting, port }))
const endsOf = (run: Run): Spoke[] => ENDS.map((end) => ({ run, end }))

/** Ties ends to the mouths in which they lie. One that was drawn out of a mouth into another belongs to the second. */
export function link(changes: PendingChanges, runs: readonly Run[], fittings: readonly Fitting[]): void {
  for (const fitting of fittings) {
    // Taken before `divide` rewrites the mouths. Of the ids [a, a, c] just the second a passes the
    // filter, so the run is divided once; `claim` then sees the ids that `divide` has left.
    const ids = fitting.joint.mouths.map(({ partnerId }) => partnerId)
    for (const id of ids.filter((one, i) => one && ids.indexOf(one) < i)) divide(changes, fitting, id as string)
    for (const port of portsOf(fitting)) claim(changes, port)
  }
  for (const run of runs)
    for (const spoke of endsOf(run))
      if (run.partnerId(spoke.end) && !mouthAt(spoke)) {
        // Copied with the run.
        run.setPartner(spoke.end, undefined)
        changes.updateEntity(run)
      }
  const places = new Places(changes)
  // Searched from both sides, since a moved run may reach a fitting that did not change, and a
  // moved fitting a run that did not. `tie` tests again whether the mouth is free, so the first
  // match keeps it.
  for (const run of runs)
    for (const spoke of endsOf(run))
      for (const fitting of places.at(endPoint(run.axis, spoke.end), run.parentId))
        if (isFitting(fitting)) for (const port of portsOf(fitting)) tie(changes, port, spoke)
  for (const fitting of fittings)
    for (const port of portsOf(fitting))
      for (const other of isFree(port) ? places.at(mouthOf(port).point, fitting.parentId) : [])
        if (isRun(other)) for (const spoke of endsOf(other)) tie(changes, port, spoke)
        else if (other !== fitting) for (const next of portsOf(other)) couple(changes, port, next)
}

/** What others have pushed back into a mouth belongs to it again, and what lies where they have brought one. */
export function rejoin(changes: PendingChanges, runs: readonly Run[], fittings: readonly Fitting[]): void {
  const places = new Places(changes)
  for (const port of fittings.flatMap(portsOf)) {
    const { point, width } = mouthOf(port)
    // Stricter than `link`: the widths must be equal and the end must not be tied yet, so no end
    // is taken out of another mouth here.
    for (const run of isFree(port) ? [...places.at(point, port.fitting.parentId)].filter(isRun) : [])
      for (const spoke of endsOf(run)) if (run.width === width && !mouthAt(spoke)) tie(changes, port, spoke)
  }
  for (const spoke of runs.flatMap(endsOf)) {
    if (mouthAt(spoke)) continue
    const { run, end } = spoke
    for (const fitting of [...places.at(endPoint(run.axis, end), run.parentId)].filter(isFitting))
      for (const port of portsOf(fitting)) if (mouthOf(port).width === run.width) tie(changes, port, spoke)
  }
}

function tie(changes: PendingChanges, port: Port, spoke: Spoke): void {
  const { fitting } = port
  const { run, end } = spoke
  if (!isFree(port) || !fitting.accepts(run) || !isIn(spoke, mouthOf(port))) return
  const former = mouthAt(spoke)
  if (former) {
    // An end that still lies in its former mouth stays there, even if a second mouth is at the
    // same point.
    if (isIn(spoke, mouthOf(former))) return
    setPartner(former, undefined)
    changes.updateEntity(former.fitting)
  }
  setPartner(port, run.selId)
  run.setPartner(end, fitting.selId)
  changes.updateEntity(fitting)
  changes.updateEntity(run)
}

/** Mouth on mouth, without a run between them. */
function couple(changes: PendingChanges, port: Port, next: Port): void {
  if (!isFree(port) || !isFree(next) || !facing(mouthOf(port), mouthOf(next))) return
  setPartner(port, next.fitting.selId)
  setPartner(next, port.fitting.selId)
  changes.updateEntity(port.fitting)
  changes.updateEntity(next.fitting)
}

/** The run into which a fitting was put. Others may have divided it since, or joined it to the next one. */
function runThrough(changes: PendingChanges, fitting: Fitting, id: string, way: Point): Run | undefined {
  const { center } = fitting.joint
  // The run must be parallel to the mouth in either direction, pass the centre within `JOINT`, and
  // have the centre between its ends. The last product is negative between them and 0 at an end,
  // so the bound lets a centre at the very end pass too.
  const isThere = (run: unknown): run is Run & DbEntity => {
    if (!isRun(run) || (run as unknown as DbEntity).isDestroyed()) return false
    const { start, end } = run.axis
    return (
      Math.abs(dot(unit(sub(end, start)), way)) > 1 - SAME_WAY &&
      distanceToLine(start, end, center) < JOINT &&
      dot(sub(center, start), sub(center, end)) < JOINT ** 2
    )
  }
  const named = linked(fitting, id)
  if (isThere(named)) return named
  return changes
    .searchEntities(boxAbout(center, JOINT), fitting.parentId)
    .find((one): one is Run & DbEntity => isThere(one) && fitting.accepts(one))
}

/** Others have moved the run aside: the fitting goes there, with the ends that lie in its other mouths. */
function broughtBack(changes: PendingChanges, fitting: Fitting, id: string): Run | undefined {
  const run = linked(fitting, id)
  const { center, mouths } = fitting.joint
  if (!isRun(run) || !changes.createItems.has(fitting.cid)) return undefined
  const { start, end } = run.axis
  const way = unit(sub(end, start))
  // The centre projected onto the run's axis. For a run from (0, 100) to (4000, 100) and a centre
  // at (2000, 0) the foot is (2000, 100), and the fitting moves by (0, 100).
  const foot = add(start, mul(way, dot(sub(center, start), way)))
  const isBeside = dot(sub(foot, start), sub(foot, end)) < 0
  const isParallel = mouths.some((mouth) => mouth.partnerId === id && Math.abs(dot(mouth.way, way)) > 1 - SAME_WAY)
  if (!isBeside || !isParallel) return undefined
  const by = sub(foot, center)
  // Collected before the fitting is moved, while these ends still lie in its mouths.
  const ends = mouths.flatMap((mouth) => {
    const other = mouth.partnerId === id ? undefined : linked(fitting, mouth.partnerId)
    return isRun(other) ? endsOf(other).filter((spoke) => isIn(spoke, mouth)) : []
  })
  fitting.translate?.(by)
  changes.updateEntity(fitting)
  for (const { run: other, end: at } of ends) {
    const { axis } = other
    other.setByGeoLine(
      at === 'start' ? new GeoLine(add(axis.start, by), axis.end) : new GeoLine(axis.start, add(axis.end, by)),
    )
    changes.updateEntity(other)
  }
  return run
}

/** A fitting that names one run on both sides was put into it. */
function divide(changes: PendingChanges, fitting: Fitting, id: string): void {
  const [first, second] = fitting.joint.mouths.flatMap(({ partnerId }, port) => (partnerId === id ? port : []))
  const run = runThrough(changes, fitting, id, fitting.joint.mouths[first].way) ?? broughtBack(changes, fitting, id)
  if (!run) {
    // Others have taken it away from there.
    for (const port of [first, second]) setPartner({ fitting, port }, undefined)
    changes.updateEntity(fitting)
    return
  }
  const { mouths } = fitting.joint
  const { start, end } = run.axis
  // Ways point out of the fitting. With a run from 0 to 6000 and mouths at 2550 and 3450, the
  // first points against the run, so it is `back` and bounds the part at the start; `on` bounds
  // the rest.
  const isBack = dot(mouths[first].way, sub(end, start)) < 0
  const [back, on] = isBack ? [first, second] : [second, first]
  const left = (port: number, stop: Point) => dot(sub(stop, mouths[port].point), mouths[port].way) > SHORTEST
  // A mouth with no more than `SHORTEST` of the run before it gets no part and is freed. The other
  // keeps the id, and `claim` ties it afterwards.
  if (!left(back, start) || !left(on, end)) {
    // At one of its ends.
    setPartner({ fitting, port: left(back, start) ? on : back }, undefined)
    return
  }
  // Read before the run is cut, because its end is tied to this fitting below. What stood at the
  // old end has to name `rest` from then on.
  const next = mouthAt({ run, end: 'end' })
  const [rest] = run.getBreakCurves(start, mouths[on].point) as (Run & DbEntity)[]
  changes.newEntityByDbModel(rest)
  rest.setPartner('start', fitting.selId)
  setPartner({ fitting, port: on }, rest.selId)
  if (next) {
    setPartner(next, rest.selId)
    changes.updateEntity(next.fitting)
  }
  run.setByGeoLine(new GeoLine(start, mouths[back].point))
  run.setPartner('end', fitting.selId)
  changes.updateEntity(run)
}

/** Whoever made a fitting may have named its runs, which are cut back to their mouths then. */
function claim(changes: PendingChanges, port: Port): void {
  const { fitting } = port
  const { partnerId, way } = mouthOf(port)
  if (!partnerId || !isFree(port)) return
  const run = linked(fitting, partnerId)
  // The end is chosen by direction and not by distance, so a duct reaching to 6000 can be claimed
  // by a mouth at 5550. The mouth holds the id already, and just the run's side is added. If no
  // free end fits, the name is dropped.
  const spoke =
    isRun(run) && endsOf(run).find((one) => !mouthAt(one) && dot(leaving(run.axis, one.end), way) > 1 - SAME_WAY)
  if (spoke) spoke.run.setPartner(spoke.end, fitting.selId)
  else setPartner(port, undefined)
  changes.updateEntity(spoke ? spoke.run : fitting)
}

/** What was tied to something that is gone is free again. Answers the runs that fittings have left behind. */
export function untie(changes: PendingChanges, runs: readonly Run[], fittings: readonly Fitting[]): Spoke[][] {
  const free = (port: Port | undefined) => {
    if (!port) return
    setPartner(port, undefined)
    changes.updateEntity(port.fitting)
  }
  for (const run of runs) for (const spoke of endsOf(run)) free(mouthAt(spoke))
  return fittings.map((fitting) => {
    // Mouths of neighbouring fittings coupled to this one are freed as well. Each fitting gets its
    // own list of spokes, so `heal` compares just runs that met at the same one.
    for (const port of portsOf(fitting)) free(nextAt(port))
    const spokes = portsOf(fitting).flatMap((port) => spokeAt(port) ?? [])
    for (const { run, end } of spokes) {
      run.setPartner(end, undefined)
      changes.updateEntity(run)
    }
    return spokes
  })
}

function areOne(a: Spoke, b: Spoke): boolean {
  // The two ends must leave in opposite directions and the second run must lie on the first one's
  // line. The gap between them is not limited.
  const { axis } = a.run
  const isInLine =
    dot(leaving(axis, a.end), leaving(b.run.axis, b.end)) < SAME_WAY - 1 &&
    b.run.axis.getEndPoints().every((point) => distanceToLine(axis.start, axis.end, point) < JOINT)
  return isInLine && a.run.layer === b.run.layer && a.run.isAlike(a.end, b.run, b.end)
}

/** Two alike in line become one when nothing stands between them any more. */
export function heal(changes: PendingChanges, spokes: readonly Spoke[]): void {
  const left = spokes.filter((spoke) => !mouthAt(spoke))
  for (const kept of left)
    for (const gone of left.slice(left.indexOf(kept) + 1)) {
      if (kept.run.isDestroyed() || gone.run.isDestroyed() || !areOne(kept, gone)) continue
      const far = { run: gone.run, end: otherEnd(gone.end) }
      const next = mouthAt(far)
      // The far end of the run that goes. If `kept` runs from 0 to 2000 and `gone` from 2900 to
      // 4000, `stop` is at 4000 and `kept` becomes 0 to 4000 in its own direction.
      const stop = endPoint(gone.run.axis, far.end)
      const { axis } = kept.run
      kept.run.setByGeoLine(kept.end === 'end' ? new GeoLine(axis.start, stop) : new GeoLine(stop, axis.end))
      kept.run.takeOver(gone.run)
      if (next) {
        // The fitting at the far end would otherwise go on naming a destroyed run, so both sides
        // of its tie pass to `kept`.
        setPartner(next, kept.run.selId)
        kept.run.setPartner(kept.end, next.fitting.selId)
        changes.updateEntity(next.fitting)
      }
      changes.updateEntity(kept.run)
      changes.destroyEntity(gone.run)
    }
}
