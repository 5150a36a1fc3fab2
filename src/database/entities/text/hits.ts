import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { cross, sub, transform } from '#geometry/base/vec.ts'
import { bboxToPoints } from '#geometry/base/bboxMath.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { calcTransform, letterPieces, ringsOf } from './glyphs.ts'
import type { Letter, TextRow } from './layoutTypes.ts'

/** Whether a selection window or a pick meets a text. Everything happens in the frame of the letters. */

const sides = (ring: readonly Point[]) => ring.map((p, i) => [p, ring[(i + 1) % ring.length]] as const)

/** Two convex polygons, edges included. */
function convexMeet(a: readonly Point[], b: readonly Point[]): boolean {
  for (const [p, q] of [...sides(a), ...sides(b)]) {
    const edge = sub(q, p)
    const of = (ring: readonly Point[]) => ring.map((r) => cross(edge, sub(r, p)))
    const [mine, theirs] = [of(a), of(b)]
    if (Math.max(...mine) < Math.min(...theirs) || Math.max(...theirs) < Math.min(...mine)) return false
  }
  return true
}

const segmentsCross = (a: Point, b: Point, c: Point, d: Point) => {
  const ab = sub(b, a)
  const cd = sub(d, c)
  return cross(ab, sub(c, a)) * cross(ab, sub(d, a)) <= 0 && cross(cd, sub(a, c)) * cross(cd, sub(b, c)) <= 0
}

export const polylineMeets = (window: readonly Point[], points: readonly Point[]): boolean =>
  points.some((p) => pointInPolygon(p, window)) ||
  points.some((p, i) => i > 0 && sides(window).some(([a, b]) => segmentsCross(a, b, points[i - 1], p)))

function letterMeets(window: readonly Point[], letter: Letter): boolean {
  return letterPieces(letter, calcTransform(letter)).some((piece) => {
    const rings = ringsOf(piece)
    if (rings.some((ring) => polylineMeets(window, letter.renderMode === 'line' ? ring : [...ring, ring[0]])))
      return true
    // The window may lie wholly inside a stem.
    return letter.renderMode === 'outline' && rings.filter((ring) => pointInPolygon(window[0], ring)).length % 2 === 1
  })
}

const frameOf = (letter: Letter): Bbox => {
  const minY = letter.y + letter.overstepBaselineOffset
  const maxY = letter.y + Math.max(letter.face.top, 1) * letter.height
  return { minX: letter.x, minY, maxX: letter.x + letter.width, maxY }
}
/** Whether a letter is seen beyond the box in which it was laid out. */
export const sticksOut = ({ face, italic, oblique }: Letter): boolean => italic || oblique !== 0 || face.top > 1.05

/** The corners of the frame, which leans like the letter. */
export function letterCorners(letter: Letter): Point[] {
  const { slant, y: base } = letter
  return bboxToPoints(frameOf(letter)).map(({ x, y }) => ({ x: x + slant * (y - base), y }))
}

const areaOf = (ring: readonly Point[]) => Math.abs(sides(ring).reduce((sum, [a, b]) => sum + cross(a, b), 0)) / 2

export function rectMeetsRows(rect: Rect, rows: readonly TextRow[], matrix: MatrixRecord): boolean {
  const inverse = Matrix.create(matrix).inverse()
  const window = GeoRect.toPoints(rect).map((p) => transform(p, inverse))
  const size = areaOf(window)
  return rows.some(({ letters }) =>
    letters.some((letter) => {
      if (letter.kind === 'break' || letter.kind === 'blank') return false
      const corners = letterCorners(letter)
      if (!convexMeet(window, corners)) return false
      // A pick that is smaller than a letter has to touch its lines.
      const smaller = areaOf(corners) <= size
      return smaller || !letter.glyph || letterMeets(window, letter)
    }),
  )
}

/** The frame of a turned letter; nothing when one of the known frames begins there. */
export function genRectByRotate(
  known: readonly Rect[],
  position: Point,
  width: number,
  height: number,
  angle: number,
): Required<Rect> | undefined {
  if (known.some(({ x, y }) => x === position.x && y === position.y)) return undefined
  return { x: position.x, y: position.y, width, height, angle }
}
