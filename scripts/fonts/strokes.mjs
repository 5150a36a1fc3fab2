/**
 * Letters made of strokes. A point is a pair, y up; the capital letters are as high as the em.
 *
 * @typedef {[x: number, y: number]} Pair
 * @typedef {{ advance: number, strokes: Pair[][] }} StrokeGlyph
 */

export const EM = 1000

/** @param {Pair[][]} strokes @param {number} sx @param {number} dx @param {number} dy @returns {Pair[][]} */
export const placed = (strokes, sx, dx = 0, dy = 0, sy = sx) =>
  strokes.map((stroke) => stroke.map(([x, y]) => [x * sx + dx, y * sy + dy]))

/** Points of an arc, angles in degrees. @returns {Pair[]} */
export function arc(cx, cy, r, from = 0, to = 360, pieces = Math.ceil(Math.abs(to - from) / 15)) {
  return Array.from({ length: pieces + 1 }, (_, i) => {
    const angle = ((from + ((to - from) * i) / pieces) * Math.PI) / 180
    return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)]
  })
}

const rounded = (points) => {
  const whole = points.map(([x, y]) => ({ x: Math.round(x), y: Math.round(y) }))
  return whole.filter((p, i) => !i || p.x !== whole[i - 1].x || p.y !== whole[i - 1].y)
}

/** Outlines close themselves, so a stroke runs to its end and back again. @param {StrokeGlyph} glyph */
export function thinOutline({ advance, strokes }, codes) {
  const contours = strokes
    .map(rounded)
    .filter((points) => points.length > 1)
    .map((points) => [...points, ...points.slice(1, -1).reverse()])
  return { codes, advance: Math.round(advance), contours }
}

const SHARP = Math.cos(Math.PI / 4)

/** Pieces of a stroke between its sharp corners. */
function smoothParts(points) {
  const parts = [[points[0]]]
  for (let i = 1; i < points.length; i++) {
    parts.at(-1).push(points[i])
    if (i === points.length - 1) break
    const [ax, ay] = [points[i][0] - points[i - 1][0], points[i][1] - points[i - 1][1]]
    const [bx, by] = [points[i + 1][0] - points[i][0], points[i + 1][1] - points[i][1]]
    if (ax * bx + ay * by < SHARP * Math.hypot(ax, ay) * Math.hypot(bx, by)) parts.push([points[i]])
  }
  return parts
}

/** The line beside a smooth stroke. */
function beside(points, closed, distance) {
  const count = points.length
  const normal = (from, to) => {
    const length = Math.hypot(to[0] - from[0], to[1] - from[1])
    return [(from[1] - to[1]) / length, (to[0] - from[0]) / length]
  }
  return points.map((point, i) => {
    const before = i || closed ? normal(points[(i - 1 + count) % count], point) : undefined
    const after = i < count - 1 || closed ? normal(point, points[(i + 1) % count]) : undefined
    const [nx, ny] = before && after ? [before[0] + after[0], before[1] + after[1]] : (before ?? after)
    const stretch = (distance * (before && after ? 2 : 1)) / (nx * nx + ny * ny)
    return [point[0] + nx * stretch, point[1] + ny * stretch]
  })
}

/** The same strokes as areas of a width, for fonts that browsers show too. @param {StrokeGlyph} glyph */
export function thickOutline({ advance, strokes }, codes, width = 70) {
  const half = width / 2
  const contours = strokes.flatMap((stroke) => {
    const first = stroke[0]
    const last = stroke.at(-1)
    const closed = stroke.length > 3 && first[0] === last[0] && first[1] === last[1]
    const parts = smoothParts(stroke)
    if (closed && parts.length === 1) {
      const ring = stroke.slice(0, -1)
      return [beside(ring, true, half), beside(ring, true, -half).reverse()]
    }
    // Pieces overlap by half a width, so that corners are filled.
    return parts.map((part) => {
      const longer = [...part]
      const extend = (at, next) => {
        const [x, y] = longer.at(at)
        const [nx, ny] = longer.at(next)
        const length = Math.hypot(x - nx, y - ny)
        longer[at < 0 ? longer.length + at : at] = [x + ((x - nx) / length) * half, y + ((y - ny) / length) * half]
      }
      extend(0, 1)
      extend(-1, -2)
      return [...beside(longer, false, half), ...beside(longer, false, -half).reverse()]
    })
  })
  const outer = contours.map((points) => rounded(points))
  return { codes, advance: Math.round(advance), contours: outer }
}
