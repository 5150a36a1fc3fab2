import { NurbsCurve } from '#common/nurbs/curve.ts'
import { pointObjToPointArray } from '#common/nurbs/data.ts'
import type { Coords } from './vectors.ts'

/** What a B-spline curve of a model tells of itself. */
export interface SplineRecord {
  /** Kept once it is made. */
  curve?: NurbsCurve
  degree(): number
  /** Different values, each as often as its place in `mults` says. */
  knots(): number[]
  mults(): number[]
  poles(): Coords[]
  weights(): number[]
  get(key: 'periodic'): unknown
}

export function buildNurbsSpline3D(record: SplineRecord): NurbsCurve {
  return (record.curve ??= makeCurve(record))
}

function makeCurve(record: SplineRecord): NurbsCurve {
  const degree = record.degree()
  const mults = record.mults()
  const poles = pointObjToPointArray(record.poles())
  const flat = record.knots().flatMap((knot, i) => Array<number>(mults[i]).fill(knot))
  const data = record.get('periodic')
    ? unrolled(degree, flat, mults, poles, record.weights())
    : { knots: flat, controlPoints: poles, weights: padded(record.weights(), flat.length - degree - 1) }
  if (data.controlPoints.length + degree + 1 !== data.knots.length) console.error('error')
  return new NurbsCurve({ degree, ...data })
}

function padded(weights: readonly number[], count: number): number[] {
  return [...weights, ...Array<number>(Math.max(count - weights.length, 0)).fill(1)]
}

/**
 * A closed curve has as many knots and poles as one round needs, and begins anew with the first. For a curve with two
 * ends they go on from where the first round began until one round is covered.
 */
function unrolled(degree: number, flat: number[], mults: number[], poles: number[][], weights: readonly number[]) {
  const first = mults[0]
  const last = mults[mults.length - 1]
  if (first !== last) console.warn('起止的节点重复度不一样，会有这种情况吗？')
  const round = flat.slice(0, flat.length - last)
  const period = flat[flat.length - 1] - flat[0]
  const count = round.length
  const knotAt = (i: number) => {
    const rounds = Math.floor(i / count)
    return round[i - rounds * count] + rounds * period
  }
  const all = padded(weights, poles.length)
  const around = Array.from({ length: poles.length + degree }, (_, i) => i % poles.length)
  return {
    knots: Array.from({ length: count + 2 * degree + 1 }, (_, i) => knotAt(i - (degree + 1 - first))),
    controlPoints: around.map((i) => poles[i]),
    weights: around.map((i) => all[i]),
  }
}
