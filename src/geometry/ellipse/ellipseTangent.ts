import type { Point } from '../base/types.ts'

/**
 * Search for the points of an ellipse whose tangent or normal passes through a given point, on the quadratic form H of
 * the ellipse. Points are columns: row 0 of a matrix holds x, row 1 holds y.
 */
export type Rows = number[][]

const column = ({ x, y }: Point): Rows => [[x], [y]]
const multiply = (a: Rows, b: Rows): Rows =>
  a.map((row) => b[0].map((_, j) => row.reduce((sum, value, k) => sum + value * b[k][j], 0)))

/** H with (p − c)ᵀ·H·(p − c) = 1 on the ellipse whose semi-axis `d1` has the direction `theta`. */
export function getPositiveDefiniteMatrix(d1: number, d2: number, theta: number): Rows {
  const [cos, sin] = [Math.cos(theta), Math.sin(theta)]
  const [p, q] = [1 / d1 ** 2, 1 / d2 ** 2]
  return [
    [p * cos * cos + q * sin * sin, (p - q) * cos * sin],
    [(p - q) * cos * sin, p * sin * sin + q * cos * cos],
  ]
}

/** Maps the unit circle onto the ellipse: the inverse of the principal square root of H. */
function circleToEllipse([[a, b], [, d]]: Rows): Rows {
  const root = Math.sqrt(a * d - b * b)
  const trace = Math.sqrt(a + d + 2 * root)
  const factor = trace / ((a + root) * (d + root) - b * b)
  return [
    [(d + root) * factor, -b * factor],
    [-b * factor, (a + root) * factor],
  ]
}

export interface CircleSamples {
  thetas: number[]
  cir_pts: Rows
}

export function createPointsInCircleByDivide(
  startTheta: number,
  endTheta: number,
  center: Rows,
  r: number,
  pieceNum: number,
): CircleSamples {
  const count = startTheta === endTheta ? 1 : pieceNum + 1
  const thetas = Array.from({ length: count }, (_, i) => startTheta + (i * (endTheta - startTheta)) / pieceNum)
  const empty = Array<number>(pieceNum + 1 - count).fill(0)
  return {
    thetas,
    cir_pts: [
      [...thetas.map((t) => center[0][0] + r * Math.cos(t)), ...empty],
      [...thetas.map((t) => center[1][0] + r * Math.sin(t)), ...empty],
    ],
  }
}

/**
 * Samples after which the wanted point lies. `T` is the identity for tangents and a quarter turn for normals through
 * `cirCen`. The samples are a ring whose last one repeats the first.
 */
export function findIndexOfTangentSection(
  H: Rows,
  T: Rows,
  stdElPts: Rows,
  elPts: Rows,
  cirCen: Rows,
  eps: number,
): number[] {
  const gradients = multiply(multiply(T, H), stdElPts)
  const offs = elPts[0].map(
    (x, i) => gradients[0][i] * (cirCen[0][0] - x) + gradients[1][i] * (cirCen[1][0] - elPts[1][i]),
  )
  const last = offs.length - 1
  return offs.flatMap((off, i) => (Math.abs(off) < eps || off * offs[i === last ? 1 : i + 1] < 0 ? [i] : []))
}

/** Narrows a section down to the point; without one when the section holds none. */
export function findAccurateTangent(
  H: Rows,
  T: Rows,
  startTheta: number,
  endTheta: number,
  elCen: Rows,
  cirCen: Rows,
  eps: number,
): { tan_pt: Rows | undefined; err: number } {
  const toEllipse = circleToEllipse(H)
  let [from, to] = [startTheta, endTheta]
  for (let pass = 0; pass < 100; pass++) {
    const { thetas, cir_pts } = createPointsInCircleByDivide(from, to, column({ x: 0, y: 0 }), 1, 2)
    const centered = multiply(toEllipse, cir_pts)
    const placed = centered.map((row, k) => row.map((value) => value + elCen[k][0]))
    const err = Math.abs(from - to)
    if (err < eps) return { tan_pt: placed.map((row) => [row[1]]), err }
    const [section] = findIndexOfTangentSection(H, T, centered, placed, cirCen, eps)
    if (!(section < 2)) return { tan_pt: undefined, err }
    from = thetas[section]
    to = thetas[section + 1]
  }
  return { tan_pt: undefined, err: Math.abs(from - to) }
}
