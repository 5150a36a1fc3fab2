import { Box3, Matrix3, Matrix4, Quaternion, Vector3 } from 'three'
import type { MeshData } from '#viewer3d/model/meshData.ts'
import { trianglesOf } from './parts.ts'

/** How a surface lies about its middle: how far it reaches in each direction, and to which side it is heavier. */
interface Lie {
  spread: Matrix3
  lean: Vector3
}

/** Turns whose misses differ by less fit equally well. Coordinates have seven digits. */
const SAME = 1e-4

/** Of the size of a model: what a turn has to win at least. */
const WORTH_IT = 0.02

interface Placed {
  lie: Lie
  center: Vector3
  area: number
  /** How far it reaches from its middle, squared. */
  size: number
}

/** Of the same form, however they stand. */
const formOf = ({ area, lie: { spread } }: Placed): string => {
  const [xx, xy, xz, , yy, yz, , , zz] = spread.elements
  // What no turn changes.
  const shape = xx * yy + yy * zz + xx * zz - xy * xy - yz * yz - xz * xz
  return `${area.toPrecision(4)} ${shape.toFixed(3)}`
}

function placedParts(parts: readonly MeshData[]): Map<string, Placed[]> {
  const groups = new Map<string, Placed[]>()
  for (const part of parts) {
    const one = measured([part])
    if (!one.area) continue
    const form = formOf(one)
    const known = groups.get(form)
    if (known) known.push(one)
    else groups.set(form, [one])
  }
  return groups
}

/** Pairs of parts that are looked at: the largest tell enough. */
const MOST_PAIRS = 400
/** Of the size of a model, within which places are the same. */
const NEAR = 1e-3

type Pair = readonly [first: Placed, second: Placed]

function sharedPairs(left: readonly MeshData[], right: readonly MeshData[]): Pair[] {
  const [first, second] = [left, right].map(placedParts)
  const pairs = [...first].flatMap(([form, own]) =>
    own.flatMap((one) => (second.get(form) ?? []).map((other): Pair => [one, other])),
  )
  return pairs.sort(([a], [b]) => b.area - a.area).slice(0, MOST_PAIRS)
}

/** Whoever shares less of his surface with the other model shares only screws, which say nothing. */
const SCREWS = 0.2

/** How much of what both share finds no like to lie on when the second model is turned so, and moved as suits it. */
function unmatched(pairs: readonly Pair[], total: number): (turn: Matrix3) => number {
  const shared = [...new Set(pairs.map(([first]) => first))].reduce((sum, { area }) => sum + area, 0)
  const most = Math.max(shared, SCREWS * total)
  const size = new Box3()
    .setFromPoints(pairs.map(([{ center }]) => center))
    .getSize(new Vector3())
    .length()
  const reach = size + Math.sqrt(pairs[0][0].area)
  return (turn) => {
    const votes = new Map<string, number>()
    for (const [first, second] of pairs) {
      if (missOf(first.lie, second.lie, turn) > NEAR) continue
      const way = first.center.clone().sub(second.center.clone().applyMatrix3(turn))
      const key = way
        .toArray()
        .map((value) => Math.round(value / reach / NEAR + 0.377))
        .join()
      votes.set(key, (votes.get(key) ?? 0) + first.area)
    }
    return 1 - Math.max(0, ...votes.values()) / most
  }
}

/**
 * Lying still comes first, then the ways in which a box can stand, then any other turn: each must miss clearly less than
 * those before it. Other proportions alone let a box win 0.7 by standing otherwise, and odd angles suit chance forms.
 */
function fittest(others: readonly Matrix3[], missBy: (turn: Matrix3) => number) {
  const still = new Matrix3()
  let best = { turn: still, miss: missBy(still) }
  for (const [turns, share] of [
    [upright(), 0.6],
    [others, 0.35],
  ] as const) {
    const judged = turns.map((turn) => ({ turn, miss: missBy(turn) }))
    const least = Math.min(...judged.map(({ miss }) => miss))
    if (least > share * best.miss || least > best.miss - WORTH_IT) continue
    const good = judged.filter(({ miss }) => miss <= least + SAME)
    best = good.reduce((a, b) => (angleOf(b.turn) < angleOf(a.turn) - SAME ? b : a))
  }
  return best
}

/**
 * How the second model has to be turned to lie like the first: so that most of what both share lies on its like,
 * whatever else there is. Where they share too little for that, the form of the whole decides.
 */
export function similarTurn(left: readonly MeshData[], right: readonly MeshData[]): Matrix4 {
  const turnsFor = (first: Lie, second: Lie) => {
    const [ownAxes, axes] = [first, second].map(({ spread }) => mainAxes(spread))
    return upright().map((turn) => ownAxes.clone().multiply(turn).multiply(axes.clone().transpose()))
  }
  const [first, second] = [left, right].map(measured)
  const turns = turnsFor(first.lie, second.lie)

  const pairs = sharedPairs(left, right)
  if (pairs.length) {
    const all = [...turns, ...pairs.slice(0, 3).flatMap(([one, other]) => turnsFor(one.lie, other.lie))]
    const { turn, miss } = fittest(all, unmatched(pairs, Math.min(first.area, second.area)))
    if (miss < 0.5) return new Matrix4().setFromMatrix3(turn)
  }

  const [a, b] = [first, second].map(({ lie, size }) => sized(lie, size / Math.sqrt(first.size * second.size || 1)))
  return new Matrix4().setFromMatrix3(fittest(turns, (turn) => missOf(a, b, turn)).turn)
}

/** Not every change of proportions is a turn: 800 × 850 beside 900 × 850 has kept one of its sides. */
const sized = ({ spread, lean }: Lie, share: number): Lie => ({
  spread: spread.clone().multiplyScalar(share),
  lean: lean.clone().multiplyScalar(share ** 1.5),
})

function measured(parts: readonly MeshData[]): Placed {
  const middle = new Vector3()
  let area = 0
  const each = (visit: (point: Vector3, weight: number) => void) => {
    for (const part of parts)
      for (const corners of trianglesOf(part)) {
        const [a, b, c] = corners
        const own = b.clone().sub(a).cross(c.clone().sub(a)).length() / 2
        const center = a.clone().add(b).add(c).divideScalar(3)
        // Exact for products of three coordinates.
        visit(center, (-27 / 48) * own)
        for (const corner of corners) visit(center.clone().lerp(corner, 0.4), (25 / 48) * own)
      }
  }
  each((point, weight) => {
    area += weight
    middle.addScaledVector(point, weight)
  })
  middle.divideScalar(area || 1)
  const spread = new Matrix3().set(0, 0, 0, 0, 0, 0, 0, 0, 0)
  const lean = new Vector3()
  each((point, weight) => {
    const way = point.clone().sub(middle)
    for (let i = 0; i < 3; i++)
      for (let j = 0; j < 3; j++) spread.elements[3 * i + j] += weight * way.getComponent(i) * way.getComponent(j)
    lean.addScaledVector(way, weight * way.lengthSq())
  })
  const [xx, , , , yy, , , , zz] = spread.elements
  const size = xx + yy + zz || 1
  const lie = {
    spread: spread.multiplyScalar(1 / size),
    lean: lean.divideScalar(size * Math.sqrt(size / (area || 1))),
  }
  return { lie, center: middle, area, size: size / (area || 1) }
}

function missOf(first: Lie, second: Lie, turn: Matrix3): number {
  const turned = turn.clone().multiply(second.spread).multiply(turn.clone().transpose())
  const apart = turned.elements.map((value, i) => value - first.spread.elements[i])
  return Math.hypot(...apart) + second.lean.clone().applyMatrix3(turn).distanceTo(first.lean)
}

const angleOf = (turn: Matrix3) =>
  new Quaternion().setFromRotationMatrix(new Matrix4().setFromMatrix3(turn)).angleTo(new Quaternion())

/** The 24 ways in which a box can stand. */
function upright(): Matrix3[] {
  const ways = [1, -1].flatMap((way) => [new Vector3(way, 0, 0), new Vector3(0, way, 0), new Vector3(0, 0, way)])
  return ways.flatMap((x) =>
    ways
      .filter((y) => !x.dot(y))
      .map((y) => new Matrix3().setFromMatrix4(new Matrix4().makeBasis(x, y, x.clone().cross(y)))),
  )
}

/** The axes of a symmetric matrix as the columns of a turn. */
function mainAxes(spread: Matrix3): Matrix3 {
  const rest = spread.clone()
  const axes = new Matrix3()
  for (let round = 0; round < 16; round++)
    for (const [p, q] of [
      [0, 1],
      [0, 2],
      [1, 2],
    ]) {
      const value = rest.elements[3 * q + p]
      if (Math.abs(value) < 1e-15) continue
      const angle = Math.atan2(2 * value, rest.elements[4 * p] - rest.elements[4 * q]) / 2
      const turn = new Matrix3()
      turn.elements[4 * p] = turn.elements[4 * q] = Math.cos(angle)
      turn.elements[3 * p + q] = Math.sin(angle)
      turn.elements[3 * q + p] = -Math.sin(angle)
      rest.premultiply(turn.clone().transpose()).multiply(turn)
      axes.multiply(turn)
    }
  return axes
}
