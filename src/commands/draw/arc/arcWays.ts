/*
 * Maps the name of each way to a stage class, made from a list of steps and a function that turns
 * their answers into an arc. Ways that begin with the centre swap their first two answers and
 * reuse the functions of those that begin with the start. For angles, the sign and the reverse
 * flag cancel out: 90 with reverse and -90 without both run clockwise, while -90 with reverse runs
 * counterclockwise.
 */
import {
  getArcBySCA,
  getArcBySCE,
  getArcBySCL,
  getArcBySEA,
  getArcBySEC,
  getArcBySED,
  getArcBySER,
  getArcByThreePoint,
} from '#geometry/arc/arcRecords.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { distance as lengthOf, polar } from '#geometry/base/vec.ts'
import { type AnswersTo, direction, distance, point, type Step, steps, turnBy } from '../steps.ts'
import { ArcChildStage, ArcChildStageContinue } from './arcStages.ts'

/**
 * The answers arrive in the order of the steps, after the reverse flag.
 */
type Construct<A extends unknown[]> = (reverse: boolean, ...answers: A) => ArcRecord | null

/** A way of giving an arc. */
function by<S extends Step<any>[]>(list: S, construct: Construct<AnswersTo<S>>) {
  // Each call makes a class of its own, while the list of steps is shared by all its instances, so
  // steps must hold no state of a running command.
  return class extends ArcChildStage<AnswersTo<S>> {
    readonly steps = list as any
    protected override readonly construct = construct
  }
}

/**
 * These steps are shared between ways and may stand at different places in them.
 */
const start = point('cmd.arc.startPointOf')
const end = point('cmd.arc.endPointOf')
const center = point('cmd.arc.centerOf')
/**
 * Measures from the first answer instead: the start in ways that begin with s, the centre in those
 * that begin with c.
 */
const first = { from: (answer: Point) => answer }

/** Clockwise for a negative angle. */
const bySCA = (reverse: boolean, from: Point, about: Point, degrees: number) =>
  getArcBySCA(from, about, degrees, reverse !== degrees < 0)
const bySCE = (reverse: boolean, from: Point, about: Point, to: Point) => getArcBySCE(from, about, to, reverse)
/**
 * On a radius of 100 a chord of about 141.42 gives a quarter circle.
 */
const bySCL = (reverse: boolean, from: Point, about: Point, chord: number) => getArcBySCL(from, about, chord, reverse)

/**
 * By the letters of what is asked: start, centre, end point, angle, chord length, direction, radius. The start alone
 * stands for three points.
 */
export const arcWays = {
  s: by(steps(start, point('cmd.arc.secondPointOf'), end), (reverse, from, second, to) =>
    getArcByThreePoint(from, second, to, reverse),
  ),
  sce: by(steps(start, center, end), bySCE),
  sca: by(steps(start, center, turnBy('cmd.arc.includedAngle')), bySCA),
  scl: by(steps(start, center, distance('cmd.arc.chordOf', first)), bySCL),
  sec: by(steps(start, end, point('cmd.arc.centerOf', first)), (reverse, from, to, about) =>
    getArcBySEC(from, to, about, reverse),
  ),
  sea: by(steps(start, end, turnBy('cmd.arc.includedAngle', first)), (reverse, from, to, degrees) =>
    getArcBySEA(from, to, degrees, reverse !== degrees < 0),
  ),
  sed: by(steps(start, end, direction('cmd.arc.directionOf', first)), (reverse, from, to, turn) =>
    getArcBySED(from, to, polar(from, lengthOf(from, to), turn), reverse),
  ),
  ser: by(steps(start, end, distance('cmd.arc.radiusOf')), (reverse, from, to, radius) =>
    // A circle that is too small can't reach both ends.
    2 * Math.abs(radius) < lengthOf(from, to) ? null : getArcBySER(from, to, radius, reverse),
  ),
  cse: by(steps(center, start, point('cmd.arc.endPointOf', first)), (reverse, about, from, to) =>
    bySCE(reverse, from, about, to),
  ),
  csa: by(steps(center, start, turnBy('cmd.arc.includedAngle', first)), (reverse, about, from, degrees) =>
    bySCA(reverse, from, about, degrees),
  ),
  csl: by(steps(center, start, distance('cmd.arc.chordOf')), (reverse, about, from, chord) =>
    bySCL(reverse, from, about, chord),
  ),
  continue: ArcChildStageContinue,
}
