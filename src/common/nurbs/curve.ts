import { type CurveData, checkCurve } from './data.ts'
import { type CurvePoint, type EllipseShape, meetEllipse, meetLine, sOf } from './loci.ts'
import { extentOf, lengthTable, lengthUntil, paramsAtLengths, sweptArea } from './measure.ts'
import { type Nearest, NearestSearch } from './nearest.ts'
import { type CurveMeeting, meetCurve, meetItself } from './pairs.ts'
import { bezierPieces, clamped, partOf, splitAt } from './refine.ts'
import { Stretches } from './stretches.ts'

/** A NURBS curve in the plane or in space; it begins at its first control point and ends at its last. */
export interface Curve extends Required<CurveData> {
  pointAt(u: number): number[]
  /** Parameter of the curve's point nearest to the given one. */
  closestParam(point: readonly number[]): number
  /** Length between two parameters, by default of the whole curve. */
  length(from?: number, to?: number): number
  /** Parameters that cut the curve into `count` parts of equal length, both ends included. */
  divide(count: number): number[]
  /** The curves before and after a parameter; at an end of the curve one of them doesn't exist. */
  split(u: number): [before: Curve | undefined, after: Curve | undefined]
}

export class NurbsCurve implements Curve {
  readonly degree: number
  readonly knots: number[]
  readonly controlPoints: number[][]
  readonly weights: number[]
  // Private by name, so that comparing and copying a curve by its fields doesn't see what it has derived.
  #stretches?: Stretches
  #lengths?: Float64Array
  #search?: NearestSearch

  /** Throws when the lists don't fit each other. */
  constructor(data: CurveData) {
    checkCurve(data)
    const { degree, knots, controlPoints, weights } = clamped(data)
    this.degree = degree
    this.knots = knots
    this.controlPoints = controlPoints
    this.weights = weights?.length ? weights : controlPoints.map(() => 1)
  }

  get start(): number {
    return this.knots[0]
  }

  get end(): number {
    return this.knots[this.knots.length - 1]
  }

  pointAt(u: number): number[] {
    if (u <= this.start) return [...this.controlPoints[0]]
    if (u >= this.end) return [...this.controlPoints[this.controlPoints.length - 1]]
    const stretches = this.place(u)
    return stretches.origin.map((c, k) => c + stretches.point[k])
  }

  /** First and second derivative; where the curve has a corner, those after it. */
  derivativesAt(u: number): { first: number[]; second: number[] } {
    const stretches = this.place(u)
    const { origin, starts, first, second } = stretches
    const stretch = stretches.find(u)
    const span = starts[stretch + 1] - starts[stretch]
    return { first: origin.map((_, k) => first[k] / span), second: origin.map((_, k) => second[k] / span ** 2) }
  }

  private place(u: number): Stretches {
    const { stretches } = this
    const stretch = stretches.find(u)
    stretches.evaluate(stretch, Math.min(Math.max(sOf(stretches, stretch, u), 0), 1))
    return stretches
  }

  nearest(point: readonly number[]): Nearest {
    this.#search ??= new NearestSearch(this.stretches)
    return this.#search.find(point)
  }

  closestParam(point: readonly number[]): number {
    return this.nearest(point).u
  }

  length(from = this.start, to = this.end): number {
    const until = (u: number) => lengthUntil(this.stretches, this.lengthsSoFar, u)
    return until(to) - until(from)
  }

  divide(count: number): number[] {
    const step = this.length() / count
    const inner = Array.from({ length: count - 1 }, (_, i) => (i + 1) * step)
    return [this.start, ...paramsAtLengths(this.stretches, this.lengthsSoFar, inner), this.end]
  }

  /** Parameters at every multiple of a length, beginning with the start. */
  divideByLength(step: number): number[] {
    const count = Math.floor(this.length() / step + 1e-9)
    if (!(step > 0) || !Number.isFinite(count)) return [this.start]
    const inner = Array.from({ length: count }, (_, i) => (i + 1) * step)
    return [this.start, ...paramsAtLengths(this.stretches, this.lengthsSoFar, inner)]
  }

  split(u: number): [before: NurbsCurve | undefined, after: NurbsCurve | undefined] {
    const [before, after] = splitAt(this, u)
    return [before && new NurbsCurve(before), after && new NurbsCurve(after)]
  }

  part(from: number, to: number): NurbsCurve {
    return new NurbsCurve(partOf(this, from, to))
  }

  bezierPieces(): CurveData[] {
    return bezierPieces(this)
  }

  /** Least and greatest values of every coordinate. */
  extent(): { low: number[]; high: number[] } {
    return extentOf(this.stretches)
  }

  /** Area between a plane curve and the chord from its start to its end, positive when it runs counter-clockwise. */
  area(): number {
    return sweptArea(this.stretches) / 2
  }

  meetLine(a: readonly number[], direction: readonly number[], tol: number): CurvePoint[] {
    return meetLine(this.stretches, a, direction, tol)
  }

  meetEllipse(ellipse: EllipseShape, tol: number): CurvePoint[] {
    return meetEllipse(this.stretches, ellipse, tol)
  }

  meetCurve(other: NurbsCurve, tol: number): CurveMeeting[] {
    return meetCurve(this.stretches, other.stretches, tol)
  }

  meetItself(tol: number): CurveMeeting[] {
    return meetItself(this.stretches, tol)
  }

  private get stretches(): Stretches {
    this.#stretches ??= new Stretches(this)
    return this.#stretches
  }

  private get lengthsSoFar(): Float64Array {
    this.#lengths ??= lengthTable(this.stretches)
    return this.#lengths
  }
}
