import type { IconKind } from '#database/core/enums.ts'
import { figureCurves, figureIcon, figureTypes, hasDot, runOf } from '#database/entities/point/figures.ts'
import type { Point } from '#geometry/types.ts'

/** Shapes of marks in pixels about their place, y up. Each is a set of triangles. */

const STROKE = 1.5
const GRIP = '#3b9eff'
const SNAP = '#00ff00'

interface IconShape {
  color: string
  triangles: Point[]
}

const at = (x: number, y: number): Point => ({ x, y })

/** A convex polygon. */
const filled = (...corners: Point[]): Point[] =>
  corners.slice(2).flatMap((corner, i) => [corners[0], corners[i + 1], corner])

/** A line with square ends. */
function stroke(a: Point, b: Point, width = STROKE): Point[] {
  const length = Math.hypot(b.x - a.x, b.y - a.y)
  const x = ((b.x - a.x) / length) * (width / 2)
  const y = ((b.y - a.y) / length) * (width / 2)
  return filled(
    at(a.x - x - y, a.y - y + x),
    at(a.x - x + y, a.y - y - x),
    at(b.x + x + y, b.y + y - x),
    at(b.x + x - y, b.y + y + x),
  )
}

const path = (...points: Point[]): Point[] => points.slice(1).flatMap((p, i) => stroke(points[i], p))
const outline = (...points: Point[]): Point[] => path(...points, points[0])

const round = (radius: number, steps = 24, from = 0, to = 2 * Math.PI): Point[] =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const angle = from + ((to - from) * i) / steps
    return at(radius * Math.cos(angle), radius * Math.sin(angle))
  })

const box = (half: number, x = 0, y = 0) => [
  at(x - half, y - half),
  at(x + half, y - half),
  at(x + half, y + half),
  at(x - half, y + half),
]
const saltire = (half: number) => [
  ...stroke(at(-half, -half), at(half, half)),
  ...stroke(at(-half, half), at(half, -half)),
]
const plus = (half: number) => [...stroke(at(-half, 0), at(half, 0)), ...stroke(at(0, -half), at(0, half))]
const circle = (radius: number) => path(...round(radius))

const shapes: Partial<Record<IconKind, Point[]>> = {
  vertex: filled(...box(4)),
  vertexCenter: filled(at(-6, -2.5), at(6, -2.5), at(6, 2.5), at(-6, 2.5)),
  // Upwards; turned by the direction in which the grip may be drawn out, less a quarter.
  vertexArrow: filled(at(-4, -4), at(4, -4), at(0, 6)),
  vertexRotate: [...path(...round(5, 20, 0, 1.5 * Math.PI)), ...filled(at(0, -8.5), at(4.5, -5), at(0, -1.5))],
  vertexTriangle: filled(at(-5, -4), at(5, -4), at(0, 5)),
  border: outline(...box(0.5)),
  endPointSnap: outline(...box(6)),
  midPointSnap: outline(at(-7, -5), at(7, -5), at(0, 7)),
  centerPointSnap: circle(6.5),
  quadrantSnap: outline(at(-7, 0), at(0, -7), at(7, 0), at(0, 7)),
  intersectionSnap: saltire(6),
  guidesIntersectionSnap: [...outline(...box(6.5)), ...saltire(6)],
  insert: [...path(at(-1, 2), at(-7, 2), at(-7, -7), at(2, -7), at(2, -2)), ...outline(...box(4, 3, 3))],
  dropFeetPointSnap: [...path(at(-6, 7), at(-6, -6), at(7, -6)), ...path(at(-6, 0), at(0, 0), at(0, -6))],
  tangentPointSnap: [...path(...round(5).map((p) => at(p.x, p.y - 1.5))), ...stroke(at(-7, 5), at(7, 5))],
  parallePointSnap: [...stroke(at(-7, -4), at(1, 7)), ...stroke(at(-1, -7), at(7, 4))],
  nearestSnap: outline(at(-6, -6), at(6, -6), at(-6, 6), at(6, 6)),
  extensionSnap: [-6, 0, 6].flatMap((x) => filled(...box(1.25, x))),
  pointSnap: [...circle(6.5), ...saltire(4)],
  tempTracking: plus(4),
  centerTrackPoint: [...circle(3), ...plus(6)],
  geoCenterTrackPoint: [...plus(6), ...saltire(4)],
  ucs: [
    ...path(at(0, 44), at(0, 0), at(44, 0)),
    ...outline(...box(4)),
    ...filled(at(44, -4), at(54, 0), at(44, 4)),
    ...filled(at(4, 44), at(0, 54), at(-4, 44)),
    // X and Y at the ends of their axes.
    ...stroke(at(47, 8), at(54, 18)),
    ...stroke(at(54, 8), at(47, 18)),
    ...path(at(8, 56), at(12, 51), at(12, 46)),
    ...stroke(at(16, 56), at(12, 51)),
  ],
  gapCircle: circle(9),
  point: filled(...box(1.5)),
}
for (const type of figureTypes) {
  const lines = figureCurves(type, 12, at(0, 0)).flatMap((curve) => path(...runOf(curve, 24)))
  shapes[figureIcon(type) as IconKind] = hasDot(type) ? [...lines, ...filled(...box(1.5))] : lines
}

const isGrip = (kind: IconKind) => kind.startsWith('vertex')

/** Kinds without a shape of their own look like the ordinary grip. */
export function iconShape(kind: IconKind): IconShape {
  const triangles = shapes[kind] ?? filled(...box(4))
  return { triangles, color: kind === 'ucs' ? '7' : isGrip(kind) ? GRIP : SNAP }
}
