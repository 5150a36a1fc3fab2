import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint, goesOn, otherEnd } from '../joints/axis.ts'
import { JOINT, NearbyLines } from '../joints/nearby.ts'
import { isConnectionLine } from '../lines/contacts.ts'
import { NearbyDevices } from '../lines/nearbyDevices.ts'
import { isReshaped } from '../lines/relations.ts'
import type { DbStandpipe } from '../standpipe/standpipe.ts'
import type { DbBaseWaterPipe } from './baseWaterPipe.ts'
import { isBend, leadBetween, takesIn } from './bends.ts'
import { fallAt, isOfSystem } from './drawing/searching.ts'
import { isBetween, isLevel } from './heights.ts'

type Pipe = DbBaseWaterPipe<any>
interface Tip {
  pipe: Pipe
  end: End
}

/** Metres. In less there is no room for the two bends of a standpipe. */
const SHORTEST = 0.2
const NOTHING = 1e-6
const bothEnds = ['start', 'end'] as const

/** Not of a diagram, in which height is a direction of the drawing. */
const isOfPlan = (object: unknown): object is Pipe =>
  isConnectionLine(object) && 'heightTowards' in object && object.attrs.customedProps.modelType !== 'SystemDiagram'
const isSlopeTyped = ({ customedProps: { slope }, originAttrs }: Pipe): boolean =>
  Boolean(slope) && originAttrs !== undefined && originAttrs.customedProps.slope !== slope

const placeOf = ({ pipe, end }: Tip): Point => endPoint(pipe.axis, end)
const heightOf = ({ pipe, end }: Tip): number => pipe.heightOfEnd(end)
const tipsOf = (pipe: Pipe): Tip[] => bothEnds.map((end) => ({ pipe, end }))
const runsThrough = ({ axis }: Pipe, point: Point): boolean => axis.getNearest(point).minDist <= JOINT
const tipAt = (pipe: Pipe, point: Point): Tip | undefined =>
  tipsOf(pipe).find((tip) => samePoint(placeOf(tip), point, JOINT))
const rangeOf = (pipes: readonly Pipe[]): readonly [number, number] => {
  const heights = pipes.flatMap((pipe) => [pipe.elevation, pipe.endElevation])
  return [Math.min(...heights), Math.max(...heights)]
}

/** How high the pipe was where it ends now; nothing when it didn't end there. */
function formerHeight({ pipe, end }: Tip): number | undefined {
  const { formerAxis: former, originAttrs } = pipe
  const place = endPoint(pipe.axis, end)
  const was = former && bothEnds.find((one) => samePoint(endPoint(former, one), place, JOINT))
  return was && pipe.heightsOf(originAttrs?.customedProps)[was === 'start' ? 0 : 1]
}
/** Whether a pipe is as high where it ends as one of those that are there. */
const isSettled = (tip: Tip, others: readonly Pipe[]): boolean =>
  others.some((other) => Math.abs(other.heightAt(placeOf(tip)) - heightOf(tip)) < NOTHING)
const isPut = (tip: Tip): boolean => formerHeight(tip) === undefined
const isTyped = (tip: Tip): boolean => Math.abs((formerHeight(tip) ?? heightOf(tip)) - heightOf(tip)) > NOTHING

/**
 * Pipes of a system that end on each other are one net, at whatever height they run. Before pipes are joined this pass sees
 * to it: what was moved or copied along a falling run meets that at its new place, a fall that somebody has typed is taken
 * over by what ends there, and else a standpipe leads from one height to the other.
 */
export function followHeights(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  if (changes.isStep === false) return
  const changed = [...createItems.values(), ...updateItems.values()].filter(isOfPlan)
  const shaped = changed.filter((pipe) => !pipe.isDestroyed() && isReshaped(pipe))
  const gone = [...destroyItems.values()].filter(isOfPlan)
  if (!shaped.length && !gone.length) return
  const joints = new Joints(changes, shaped)
  const placed = shaped.filter((pipe) => tipsOf(pipe).every(isPut))
  const together = new Set(placed)
  const loose = shaped.flatMap(tipsOf).filter((tip) => (isPut(tip) || isTyped(tip)) && joints.isLoose(tip, together))
  if (loose.length || placed.some((pipe) => !isLevel(pipe.elevation, pipe.endElevation))) joints.settle(placed)
  for (const tip of loose) if (isPut(tip)) joints.put(tip)
  joints.takeOverFalls(loose.filter(isTyped))
  for (const tip of loose) joints.lead(tip, placed)
  joints.tidy([...shaped, ...gone])
}

class Joints {
  private readonly lines: NearbyLines<Pipe>
  private readonly devices: NearbyDevices
  /** In this step. */
  private readonly made: ReadonlySet<unknown>

  constructor(
    private readonly changes: PendingChanges,
    shaped: readonly Pipe[],
  ) {
    this.lines = new NearbyLines(changes, isOfPlan)
    for (const pipe of shaped) this.lines.put(pipe)
    this.devices = new NearbyDevices(changes)
    this.made = new Set(changes.createItems.values())
  }

  // ----- what there is -----

  /** Those of the system of a pipe that run through a place, or end there, the pipe itself among them. */
  private allAt(pipe: Pipe, point: Point): Pipe[] {
    return this.lines
      .around(point, JOINT, pipe.parentId)
      .filter((other) => this.isOfItsNet(other, pipe) && runsThrough(other, point))
  }
  private isOfItsNet(other: Pipe, { typeName, customedProps }: Pipe): boolean {
    return other.typeName === typeName && isOfSystem(other, customedProps.type)
  }
  private othersAt(pipe: Pipe, point: Point): Pipe[] {
    return this.allAt(pipe, point).filter((other) => other !== pipe)
  }
  private standpipesAt({ parentId, standpipeType, customedProps }: Pipe, point: Point): DbStandpipe[] {
    return (this.devices.at(point, parentId) as unknown as DbStandpipe[]).filter(
      (one) =>
        one.typeName === standpipeType &&
        one.customedProps.type.trim() === customedProps.type.trim() &&
        samePoint(one.position, point, JOINT),
    )
  }
  private isInWell({ parentId }: Pipe, point: Point): boolean {
    return this.devices.at(point, parentId).some((device) => takesIn(device, point))
  }

  /** Whether it ends on others, none of which is as high there. What was put there together doesn't hold it. */
  isLoose(tip: Tip, placed: ReadonlySet<Pipe>): boolean {
    const others = this.othersAt(tip.pipe, placeOf(tip))
    const standing = placed.has(tip.pipe) ? others.filter((other) => !placed.has(other)) : []
    const met = standing.length ? standing : others
    return met.length > 0 && !isSettled(tip, met)
  }

  // ----- what was put somewhere -----

  /** How far something is from a falling run on which it ends, when that is as high elsewhere. */
  private fallTo(tip: Tip, others: readonly Pipe[]): number | undefined {
    const [point, own] = [placeOf(tip), heightOf(tip)]
    if (!others.length || isSettled(tip, others)) return undefined
    if (this.standpipesAt(tip.pipe, point).length || this.isInWell(tip.pipe, point)) return undefined
    const height = fallAt(point, own, others, { isPipe: isOfPlan })
    return height === undefined ? undefined : height - own
  }
  private raise({ pipe, end }: Tip, height: number): void {
    pipe.setHeight(end, height)
    this.changes.updateEntity(pipe)
  }
  /** An end alone. */
  put(tip: Tip): void {
    const by = this.fallTo(tip, this.othersAt(tip.pipe, placeOf(tip)))
    if (by) this.raise(tip, heightOf(tip) + by)
  }
  private lift(pipe: Pipe, by: number): void {
    for (const tip of tipsOf(pipe)) this.raise(tip, heightOf(tip) + by)
  }

  /** What was put somewhere as a whole is lifted as a whole, and what it runs through is lifted to it. */
  settle(placed: readonly Pipe[]): void {
    const all = new Set(placed)
    const standingAt = (tip: Tip) => this.othersAt(tip.pipe, placeOf(tip)).filter((other) => !all.has(other))
    for (const group of this.groupsOf(placed)) {
      const tips = group.flatMap(tipsOf)
      const isHeld = tips.some((tip) => isSettled(tip, standingAt(tip)))
      const by = isHeld ? undefined : tips.map((tip) => this.fallTo(tip, standingAt(tip))).find(Boolean)
      if (by) for (const pipe of group) this.lift(pipe, by)
      this.takeAlong(group, all)
    }
  }
  /** What meets each other. */
  private groupsOf(placed: readonly Pipe[]): Pipe[][] {
    const left = new Set(placed)
    return placed.flatMap((first) => {
      if (!left.delete(first)) return []
      const group = [first]
      // It grows while it is walked through.
      for (const pipe of group)
        for (const tip of tipsOf(pipe))
          for (const other of this.othersAt(pipe, placeOf(tip)))
            if (pipe.meets(other, placeOf(tip)) && left.delete(other)) group.push(other)
      return [group]
    })
  }
  private takeAlong(group: readonly Pipe[], placed: ReadonlySet<Pipe>): void {
    const range = rangeOf(group)
    if (isLevel(...range)) return
    for (const pipe of group)
      for (const other of this.lines.search(pipe.axis.getBbox(), pipe.parentId)) {
        if (placed.has(other) || !this.isOfItsNet(other, pipe)) continue
        for (const tip of tipsOf(other)) {
          const point = placeOf(tip)
          const isOff = runsThrough(pipe, point) && !pipe.meets(other, point) && isBetween(heightOf(tip), range)
          if (isOff && !this.standpipesAt(pipe, point).length) this.raise(tip, pipe.heightAt(point))
        }
      }
  }

  // ----- what has another height -----

  /** What met an end that was lowered or raised a little goes along, unless that is the end of a branch. */
  takeOverFalls(tips: readonly Tip[]): void {
    const queue = [...tips]
    // Rings have no end.
    const most = 10 * (tips.length + 1)
    for (const [i, tip] of queue.entries()) {
      if (i > most) return
      const { pipe } = tip
      const [point, now, was] = [placeOf(tip), heightOf(tip), formerHeight(tip) ?? heightOf(tip)]
      if (Math.abs(now - was) >= SHORTEST && !isSlopeTyped(pipe)) continue
      if (this.standpipesAt(pipe, point).length || this.isInWell(pipe, point)) continue
      const others = this.othersAt(pipe, point)
      const ending = others.flatMap((other) => tipAt(other, point) ?? [])
      const isBranch = ending.some((one) =>
        ending.some((other) => goesOn(one.pipe.axis, one.end, other.pipe.axis, other.end)),
      )
      if (isBranch || ending.length < others.length) continue
      for (const its of ending) {
        if (isTyped(its) || !isLevel(heightOf(its), was)) continue
        if (!isSlopeTyped(its.pipe)) this.raise(its, now)
        else {
          this.lift(its.pipe, now - heightOf(its))
          queue.push({ pipe: its.pipe, end: otherEnd(its.end) })
        }
      }
    }
  }

  /** To the next one on which it was put, or which it met before. What was put there together is as somebody wants it. */
  lead(tip: Tip, placed: readonly Pipe[]): void {
    const { pipe } = tip
    const [point, own, was] = [placeOf(tip), heightOf(tip), formerHeight(tip)]
    const others = this.othersAt(pipe, point)
    if (!others.length || others.some((other) => pipe.meets(other, point)) || this.isInWell(pipe, point)) return
    const heights = others
      .filter((other) => (was === undefined ? !placed.includes(other) : isLevel(other.heightAt(point), was)))
      .map((other) => other.heightAt(point))
      .sort((a, b) => Math.abs(a - own) - Math.abs(b - own))
    if (!heights.length) return
    const standing = this.standpipesAt(pipe, point)[0] ?? this.bendLeftBy(tip)
    const { drawingRatio } = pipe.customedProps
    const made = leadBetween({ point, heights: [own, heights[0]], pipe, standing, drawingRatio }, this.changes)
    if (made) this.devices.put(made)
  }

  // ----- bends -----

  /** Between which heights a bend has to lead; nothing when it leads nowhere. */
  private spanOf(bend: DbStandpipe, pipe: Pipe): readonly [number, number] | undefined {
    const { position, customedProps } = bend
    const { bottomElevation, topElevation } = customedProps
    const heights = this.allAt(pipe, position)
      .filter((one) => tipAt(one, position) || isBetween(one.heightAt(position), [bottomElevation, topElevation]))
      .map((one) => one.heightAt(position))
    const [low, high] = [Math.min(...heights), Math.max(...heights)]
    return heights.length && !isLevel(low, high) ? [low, high] : undefined
  }
  private bendsAt(pipe: Pipe, point: Point): DbStandpipe[] {
    return this.standpipesAt(pipe, point).filter((one) => isBend(one) && !this.made.has(one))
  }
  /** The one that was made for a pipe goes with it. */
  private bendLeftBy({ pipe, end }: Tip): DbStandpipe | undefined {
    const { formerAxis } = pipe
    const left = formerAxis && this.bendsAt(pipe, endPoint(formerAxis, end)).find((bend) => !this.spanOf(bend, pipe))
    if (!left) return undefined
    const height = heightOf({ pipe, end })
    const customedProps = { ...left.customedProps, bottomElevation: height, topElevation: height }
    left.replaceAttrs({ ...left.attrs, position: copyPoint(endPoint(pipe.axis, end)), customedProps })
    this.devices.put(left)
    return left
  }
  /** A bend is as high as its pipes need it, and goes when nothing is left to which it leads. */
  tidy(pipes: readonly Pipe[]): void {
    for (const pipe of pipes) {
      const { axis, formerAxis = axis } = pipe
      for (const bend of [formerAxis.start, formerAxis.end].flatMap((point) => this.bendsAt(pipe, point))) {
        const { bottomElevation, topElevation } = bend.customedProps
        const span = this.spanOf(bend, pipe)
        if (!span) this.changes.destroyEntity(bend)
        else if (span[0] !== bottomElevation || span[1] !== topElevation) {
          bend.write({ bottomElevation: span[0], topElevation: span[1] })
          this.changes.updateEntity(bend)
        }
      }
    }
  }
}
