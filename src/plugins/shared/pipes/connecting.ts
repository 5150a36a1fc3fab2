/*
 * Joins two clicked pipes of one system into one net. The jig finds the nearest pipe at each click
 * and refuses a pair for which connectionOf returns a text. At the end the command works the
 * connection out again from the clicks and carries it out in one commit. Pipes in line and at one
 * height are merged; others are led to a common point, with a standpipe where their heights
 * differ. The helpers change the pipes in place, so the command lists them for commitChanges
 * before it calls a helper.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { tell } from '#common/program/notify.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint, samePoint } from '#geometry/base/vec.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { between, carrierCrossings, isArc, SAME_WAY, travelAt } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import type { DbBaseWaterPipe } from './baseWaterPipe.ts'
import type { PipeKind } from './drawing/kind.ts'
import { riseTo } from './drawing/rising.ts'
import { isOfSystem, pieceAt, pipesAt, runOf } from './drawing/searching.ts'
import { isLevel } from './heights.ts'
import { stroke } from './strokes.ts'

type Pipe = DbBaseWaterPipe<any>
/** Both picked pipes, where each was clicked. */
type Picks = { first: Point; second: Point }
interface Pair {
  first: Pipe
  second: Pipe
}

const REACH = 8

/** How two pipes can become one net; a text says why they can't. */
type Connection =
  { way: 'merge' } | { way: 'cross'; others: [Pipe, Pipe] } | { way: 'meet'; at: Point; pieces: readonly [Pipe, Pipe] }

/**
 * The cross product of both directions is near zero also when they run opposite ways. An arc has
 * no single direction, so it goes on to the search for crossings.
 */
const isParallel = ({ first: { axis: a }, second: { axis: b } }: Pair): boolean => {
  if (isArc(a) || isArc(b)) return false
  const [v, w] = [travelAt(a, a.start), travelAt(b, b.start)]
  return Math.abs(v.x * w.y - v.y * w.x) < SAME_WAY
}
const isInLine = (pair: Pair): boolean => {
  const { start, end } = pair.first
  const { start: other } = pair.second
  // Since both are parallel, one point of the second near the line of the first is enough.
  return isParallel(pair) && distance(footOnLine(start, end, other), other) <= JOINT
}
const holds = ({ axis }: Pipe, point: Point): boolean => axis.getNearest(point).minDist <= JOINT
/**
 * Nearest first: `[near]` takes one end, `[, far]` the other.
 */
const nearestEnds = (pipe: Pipe, to: Point): Point[] =>
  pipe.getPoints().sort((a, b) => distance(a, to) - distance(b, to))
const endsAt = (pipe: Pipe, point: Point): boolean => pipe.getPoints().some((end) => samePoint(end, point, JOINT))

/** The two other pipes that end where the pair meets, when they are in line as well. */
function othersAcross({ first, second }: Pair, drawing: DbDrawing, kind: PipeKind): [Pipe, Pipe] | undefined {
  const joint = first.getPoints().find((end) => endsAt(second, end))
  const met = joint ? pipesAt(joint, drawing, kind).filter((one) => one !== first && one !== second) : []
  const [a, b] = met
  // The length is tested before the type of `a` is read, because `a` is undefined when nothing
  // else ends there.
  if (!joint || met.length !== 2 || !met.every((one) => endsAt(one, joint) && isOfSystem(one, a.customedProps.type)))
    return undefined
  return isInLine({ first: a, second: b }) ? [a, b] : undefined
}

/**
 * The order of the tests matters: pipes in line are parallel too, and have to be dealt with before
 * parallel ones are refused.
 */
function connectionOf(pair: Pair, drawing: DbDrawing, kind: PipeKind): Connection | string {
  const { first, second } = pair
  if (!isOfSystem(first, second.customedProps.type)) return 'wsd.pipe.cannotConnectPipesFromDifferentPipelineSystems'
  if (isInLine(pair)) {
    const [near] = nearestEnds(first, midPoint(second.start, second.end))
    // With the first level at 3 m and the second at 5 m, a merged pipe would lose the step. They
    // meet at the near end of the first instead.
    if (!isLevelAt(pair, near)) return { way: 'meet', at: near, pieces: [first, second] }
    const others = othersAcross(pair, drawing, kind)
    return others ? { way: 'cross', others } : { way: 'merge' }
  }
  if (isParallel(pair)) return 'wsd.pipe.unableConnectParallelPipelines'
  const away = (point: Point) => first.axis.getNearest(point).minDist + second.axis.getNearest(point).minDist
  // Arcs can cross more than once, so the crossing with the smallest sum of distances wins: 10 and
  // 10 from the pipes comes before 0 and 40.
  const [at] = carrierCrossings(first.axis, second.axis).sort((a, b) => away(a) - away(b))
  if (!at) return 'wsd.pipe.unableConnectParallelPipelines'
  // The pipe that goes to the crossing is chosen from the whole run and need not be the one
  // clicked.
  const pieces = [pieceAt(runOf(first, kind), at), pieceAt(runOf(second, kind), at)] as const
  const isMet = pieces.every((piece) => holds(piece, at))
  const isJoint = isLevelAt({ first: pieces[0], second: pieces[1] }, at)
  // Where both reach the crossing already but at different heights, one simply passes over the
  // other, and they stay apart.
  return isMet && !isJoint ? 'wsd.pipe.passAtOtherHeight' : { way: 'meet', at, pieces }
}
/** As both fall on to the point. */
const isLevelAt = ({ first, second }: Pair, point: Point): boolean =>
  isLevel(first.heightTowards(point), second.heightTowards(point))

function lengthen(pipe: Pipe, to: Point): void {
  // Without this test goOnTo would pull the nearer end of a pipe back to a point in its middle and
  // cut it short.
  if (!holds(pipe, to)) pipe.goOnTo(to)
}

/** The first one takes the place of both. What stands on the other finds it at the commit. */
function merge({ first, second }: Pair, transaction: BatchRequestTransaction): void {
  const [, far] = nearestEnds(second, midPoint(first.start, first.end))
  // This comes before takeOver, which looks for the far end of the second among the ends of the
  // first. For pipes from 0 to 10 and from 12 to 20 the first then reaches 20 and takes its height
  // there from the second.
  lengthen(first, far)
  first.takeOver(second)
  transaction.updateEntity(first)
  transaction.destroyEntity(second)
}

/** Both run to the point; where their heights differ a standpipe leads from one to the other. */
function meet(pair: Pair, at: Point, rise: (point: Point, height: number) => void): Pipe | undefined {
  const { first, second } = pair
  if (isLevelAt(pair, at)) {
    lengthen(first, at)
    lengthen(second, at)
    return undefined
  }
  const height = second.heightTowards(at)
  // The first passes or ends here, so the standpipe can stand on it and only the second has to
  // grow.
  if (holds(first, at)) {
    rise(at, height)
    lengthen(second, at)
    return undefined
  }
  // The second one goes on to the end of the first, at its own height.
  const [near] = nearestEnds(first, at)
  rise(near, height)
  lengthen(second, at)
  // Cloned after the second was lengthened, because heightAt stops at a pipe's ends. If the first
  // ends 2 m before the crossing at 3 m and the second is level at 5 m, the new piece covers those
  // 2 m at 5 m.
  const piece = second.clone() as Pipe
  piece.keepStretch(at, at)
  piece.setByGeoLine(between(first.axis, at, near))
  // The devices stay with the second pipe, from which the clone has their list.
  piece.setDevices([])
  return piece
}

class PipeConnectJig extends AskJig<Picks> {
  constructor(
    attrs: ConstructorParameters<typeof AskJig>[0],
    private readonly kind: PipeKind,
  ) {
    super(attrs)
  }

  at(point: Point | undefined): Pipe | undefined {
    const away = ({ axis }: Pipe) => (point ? axis.getNearest(point).minDist : 0)
    // Measured in pixels, so the reach on the screen is the same at any zoom.
    const reach = pixelsInDrawing(this.view, REACH)
    return point && pipesAt(point, this.drawing, { ...this.kind, reach }).sort((a, b) => away(a) - away(b))[0]
  }
  pairOf(picks: Partial<Picks>): Pair | undefined {
    const [first, second] = [this.at(picks.first), this.at(picks.second)]
    return first && second && first !== second ? { first, second } : undefined
  }
  private refusalOf(picks: Partial<Picks>): string | undefined {
    if (!this.at(picks.second)) return 'wsd.pipe.noPipe'
    const pair = this.pairOf(picks)
    const found = pair && connectionOf(pair, this.drawing, this.kind)
    // The same pipe clicked twice gives no pair and is not refused here, so that `complete` can
    // end the command with a message.
    return typeof found === 'string' ? found : undefined
  }

  readonly questions: readonly Question<Picks>[] = [
    {
      key: 'first',
      kind: 'point',
      ask: 'wsd.pipe.selectFirstPipeNeedConnected',
      refuse: (first) => (this.at(first) ? undefined : 'wsd.pipe.noPipe'),
    },
    {
      key: 'second',
      kind: 'point',
      ask: 'wsd.pipe.selectSecondPipeNeedConnected',
      refuse: (second, { first }) => this.refusalOf({ first, second }),
    },
  ]
  protected override onPoint(): void {
    const picked = this.at(this.answers.first)
    this.setPreviewEntities('first', picked ? [{ ...stroke(picked.axis, 0), color: DEFAULT_COLOR.previewColor }] : [])
  }
  /** The same pipe twice means that none is to be connected. */
  protected override complete(): boolean {
    if (this.pairOf(this.answers)) return true
    tell('wsd.pipe.samePipe', {}, 'info')
    this.cancel()
    return false
  }
}

/** Makes two pipes of a system one net: in line one pipe, else a corner or a branch, also between two heights. */
export abstract class PipeConnectCmd extends BaseCmd<Picks> {
  protected abstract readonly kind: PipeKind
  /** What undo calls the step. */
  protected abstract readonly label: string
  declare jig?: PipeConnectJig

  override initJig(attrs: this['attrs']) {
    return new PipeConnectJig(attrs, this.kind)
  }
  override onEnd(picks?: Picks): Promise<unknown> | undefined {
    const { drawing, kind } = this
    const pair = picks && this.jig?.pairOf(picks)
    const found = pair && connectionOf(pair, drawing, kind)
    // Nothing is committed without a valid pair and a way to connect it.
    if (!found || typeof found === 'string') return undefined
    const [first, second] = found.way === 'meet' ? found.pieces : [pair.first, pair.second]
    // When pipes cross, the two others are merged as well and belong to the same step.
    const changed = [first, second, ...(found.way === 'cross' ? found.others : [])]
    return commitChanges(this, this.label, changed, (transaction) => {
      if (found.way === 'meet') {
        const { type: system, drawingRatio } = first.customedProps
        const { currentRotate: drawingRotate } = this.view.coordinate
        const piece = meet({ first, second }, found.at, (point, height) =>
          riseTo({ point, system, height, drawingRatio, drawingRotate }, transaction, kind),
        )
        for (const pipe of [first, second]) transaction.updateEntity(pipe)
        if (piece) transaction.newEntityByDbModel(piece)
        return
      }
      // From equal ranks of 0 the first goes to 1, and merging keeps it. Pipes of different rank
      // break each other only where one of them ends, so the two merged pipes cross without a
      // joint.
      if (found.way === 'cross') {
        // One passes over the other from now on.
        first.write({ shelter: first.customedProps.shelter + 1 })
        const [a, b] = found.others
        merge({ first: a, second: b }, transaction)
      }
      merge(pair, transaction)
    })
  }
}
