import { type CurveData, isRational } from './data.ts'

/**
 * Solves linear equations whose coefficients stand near the diagonal: row i holds those of the unknowns
 * i − reach … i + reach. The diagonal must dominate, or the matrix be positive definite.
 */
function solveBanded(band: number[][], sides: number[][]): number[][] {
  const reach = (band[0].length - 1) / 2
  const rows = band.map((row) => [...row])
  const result = sides.map((side) => [...side])
  const count = rows.length
  for (let i = 0; i < count; i++) {
    for (let j = i + 1; j <= Math.min(i + reach, count - 1); j++) {
      const factor = rows[j][reach + i - j] / rows[i][reach]
      if (!factor) continue
      for (let k = 0; k <= reach; k++) rows[j][reach + i - j + k] -= factor * rows[i][reach + k]
      for (let c = 0; c < result[j].length; c++) result[j][c] -= factor * result[i][c]
    }
  }
  for (let i = count - 1; i >= 0; i--) {
    for (let c = 0; c < result[i].length; c++) {
      let value = result[i][c]
      for (let k = 1; k <= Math.min(reach, count - 1 - i); k++) value -= rows[i][reach + k] * result[i + k][c]
      result[i][c] = value / rows[i][reach]
    }
  }
  return result
}

/** As `solveBanded` for three coefficients a row, where the first and the last unknown are neighbours too. */
function solveRing(band: number[][], sides: number[][]): number[][] {
  const last = band.length - 1
  const rows = band.map((row) => [...row])
  const [toLast, toFirst] = [band[0][0], band[last][2]]
  const gamma = -band[0][1]
  rows[0][1] -= gamma
  rows[last][1] -= (toLast * toFirst) / gamma
  const extra = sides.map((_, i) => (i === 0 ? gamma : i === last ? toFirst : 0))
  const solved = solveBanded(
    rows,
    sides.map((side, i) => [...side, extra[i]]),
  )
  const dim = sides[0].length
  const share = toLast / gamma
  const scale = 1 + solved[0][dim] + share * solved[last][dim]
  const factors = solved[0].slice(0, dim).map((c, k) => (c + share * solved[last][k]) / scale)
  return solved.map((row) => factors.map((factor, k) => row[k] - factor * row[dim]))
}

/**
 * Control points of the smooth cubic through points whose parameters lie `steps` apart: the blossom of each point
 * with its two neighbours. `bends` are its second derivatives there.
 */
function blossoms(points: number[][], steps: number[], bends: number[][], isRing: boolean): number[][] {
  const count = points.length
  return points.map((point, i) => {
    const next = (i + 1) % count
    const before = isRing || i > 0 ? steps[(i + count - 1) % count] : 0
    const after = isRing || i < count - 1 ? steps[i] : 0
    return point.map((c, k) => {
      const direction = after
        ? (points[next][k] - c) / after - (after * (2 * bends[i][k] + bends[next][k])) / 6
        : (c - points[i - 1][k]) / before + (before * (bends[i - 1][k] + 2 * bends[i][k])) / 6
      return c + (direction * (after - before)) / 3 - (bends[i][k] * before * after) / 6
    })
  })
}

function bendSides(points: number[][], steps: number[]): number[][] {
  const count = points.length
  return points.map((point, i) =>
    point.map((c, k) => {
      const [last, next] = [points[(i + count - 1) % count][k], points[(i + 1) % count][k]]
      return 6 * ((next - c) / steps[i] - (c - last) / steps[(i + count - 1) % count])
    }),
  )
}

/** The cubic through at least two points, with no bend at its ends; `steps` are the parameters between the points. */
export function openFit(points: number[][], steps: number[]): CurveData {
  const last = points.length - 1
  const sides = bendSides(points, [...steps, 1])
  const band = points.map((_, i) =>
    i === 0 || i === last ? [0, 1, 0] : [steps[i - 1], 2 * (steps[i - 1] + steps[i]), steps[i]],
  )
  for (const end of [0, last]) sides[end] = sides[end].map(() => 0)
  const params = [0]
  for (const step of steps) params.push(params[params.length - 1] + step)
  return {
    degree: 3,
    knots: [0, 0, 0, ...params, ...Array<number>(3).fill(params[last])],
    controlPoints: [points[0], ...blossoms(points, steps, solveBanded(band, sides), false), points[last]],
  }
}

/**
 * The closed cubic through at least three points, in periodic form: the last three control points repeat the first
 * three, and the curve lies over the knots between. `steps` ends with the way from the last point to the first.
 */
export function closedFit(points: number[][], steps: number[]): CurveData {
  const count = points.length
  const band = points.map((_, i) => {
    const before = steps[(i + count - 1) % count]
    return [before, 2 * (before + steps[i]), steps[i]]
  })
  const ring = blossoms(points, steps, solveRing(band, bendSides(points, steps)), true)
  const knots = [0]
  for (let i = 0; i < count + 6; i++) knots.push(knots[i] + steps[(i + 3 * count - 3) % count])
  return {
    degree: 3,
    knots: knots.map((k) => k - knots[3]),
    controlPoints: Array.from({ length: count + 3 }, (_, i) => ring[(i + count - 1) % count]),
  }
}

/** Shares of the control points `span − degree` … `span` in the curve point at `u`. */
function basisAt({ knots, degree }: CurveData, span: number, u: number): number[] {
  const shares = [1]
  for (let level = 1; level <= degree; level++) {
    let carried = 0
    for (let j = 0; j < level; j++) {
      const [from, to] = [knots[span + 1 + j - level], knots[span + 1 + j]]
      const part = shares[j] / (to - from)
      shares[j] = carried + (to - u) * part
      carried = (u - from) * part
    }
    shares.push(carried)
  }
  return shares
}

/**
 * The curve with the same knots that passes through `targets` at ascending `params`, with its control points moved
 * as little as that allows.
 */
export function pulledThrough(curve: CurveData, params: number[], targets: number[][]): number[][] {
  const { knots, degree, controlPoints, weights } = curve
  const rational = isRational(curve)
  const rows = params.map((u) => {
    const last = controlPoints.length - 1
    const span = Math.min(
      Math.max(
        knots.findLastIndex((k) => k <= u),
        degree,
      ),
      last,
    )
    const first = span - degree
    const shares = basisAt(curve, span, u).map((share, j) => (rational ? share * weights![first + j] : share))
    const sum = shares.reduce((total, share) => total + share, 0)
    return { first, shares: shares.map((share) => share / sum) }
  })
  const overlap = (a: (typeof rows)[0], b?: (typeof rows)[0]) =>
    b ? a.shares.reduce((sum, share, j) => sum + share * (b.shares[a.first + j - b.first] ?? 0), 0) : 0
  const band = rows.map((row, i) =>
    Array.from({ length: 2 * degree + 1 }, (_, k) => overlap(row, rows[i + k - degree])),
  )
  const offsets = rows.map(({ first, shares }, i) =>
    targets[i].map((c, k) => shares.reduce((rest, share, j) => rest + share * (c - controlPoints[first + j][k]), 0)),
  )
  const pulls = solveBanded(band, offsets)
  const moved = controlPoints.map((point) => [...point])
  rows.forEach(({ first, shares }, i) => {
    shares.forEach((share, j) => {
      for (let k = 0; k < pulls[i].length; k++) moved[first + j][k] += share * pulls[i][k]
    })
  })
  return moved
}
