/*
 * Turns a wall, with the walls, pillars and openings around it, into the template records that are
 * drawn for it. The shapes of both ends trim the faces, and the openings then divide these into
 * stretches, from which jambs, panes and hatch loops follow. Faces, caps, jambs, panes and
 * insulation are gathered as axes, and pillars take out what they cover before the rest becomes
 * line and arc records. The centre line and the hatch are added after that step, so pillars do not
 * cut them.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'

import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, between, isArc, type End, pointOn, positionOn, reversed } from '#plugins/shared/joints/axis.ts'
import type { WallWidthData } from '../../shared/contacts.ts'
import { MaterialNameEnum } from '../../shared/materials.ts'
import { type EndShape, endShape, type Leg } from './corners.ts'
import { isCovered } from './covering.ts'
import { curtainPoints } from './curtain.ts'
import { axisOf, faceOf, type Side } from './wallAxis.ts'
import type { WallParams } from './wallProps.ts'

/** The outline of a pillar that takes the place of the wall. */
export interface CutOut {
  /**
   * The curves serve to find where a line crosses the outline, the points to tell whether a place
   * lies within it.
   */
  curves: GeoCurve[]
  points: Point[]
}

/** Whatever a wall looks like follows from this. */
export interface WallContext {
  wall: WallParams
  /** The other walls at its ends. */
  start: Leg[]
  end: Leg[]
  pillars: CutOut[]
  /** The points at which openings begin and end. */
  gaps: [Point, Point][]
  /** The pattern, when the wall is filled. */
  pattern?: string
  showsAxis?: boolean
}

const drawn = (axis: Axis): TemplateRecord =>
  isArc(axis)
    ? {
        typeName: ObjectNameEnum.Arc,
        start: copyPoint(axis.start),
        end: copyPoint(axis.end),
        radius: axis.radius,
        isLargeArc: axis.isLargeArc,
        isSweep: axis.isSweep,
      }
    : { typeName: ObjectNameEnum.Line, x1: axis.x1, y1: axis.y1, x2: axis.x2, y2: axis.y2 }

const SHORTEST = 1e-3
/**
 * A large arc whose ends nearly meet is almost a full circle, so its ends alone do not prove it
 * empty.
 */
const hasLength = (axis: Axis) => !samePoint(axis.start, axis.end, SHORTEST) || (isArc(axis) && axis.isLargeArc)

/** What stays of a line of the wall beside the pillars. */
function outside(axis: Axis, pillars: readonly CutOut[]): Axis[] {
  // Each pillar works on the pieces that the ones before it left, so pillars may overlap.
  let left = [axis]
  for (const { curves, points } of pillars)
    left = left.flatMap((piece) => {
      const cuts = curves.flatMap((curve) => piece.intersectWith(curve)).map((p) => positionOn(piece, p))
      // Positions run from 0 to 1 along the piece. Cuts at 0.7 and 0.3 give 0, 0.3, 0.7, 1 and so
      // three parts; crossings at the very ends would only add empty ones.
      const places = [0, ...cuts.filter((at) => at > 0 && at < 1).sort((a, b) => a - b), 1]
      return places.slice(1).flatMap((to, i) => {
        const from = places[i]
        // No outline crosses a part between two cuts, so its middle speaks for all of it: the part
        // from 0.3 to 0.7 is tested at 0.5.
        if (isCovered(points, pointOn(piece, (from + to) / 2))) return []
        return from === 0 && to === 1 ? piece : between(piece, pointOn(piece, from), pointOn(piece, to))
      })
    })
  return left.filter(hasLength)
}

/**
 * Both ways across run from left to right, with the joint as a third point in the middle where the
 * end is open. Code that needs the corners takes the first and the last point.
 */
interface Stretch {
  left: Axis
  right: Axis
  /** The way across from the left to the right corner. */
  start: Point[]
  end: Point[]
}

/** The parts of the wall between its openings, with its faces. */
function stretches({ wall, gaps }: WallContext, start: EndShape, end: EndShape): Stretch[] {
  const axis = axisOf(wall)
  const faces = {
    left: between(faceOf(axis, wall, 'left'), start.left, end.left),
    right: between(faceOf(axis, wall, 'right'), start.right, end.right),
  }
  const holes: [number, number][] = []
  // Openings become ranges along the axis, whichever of their points comes first. Sorting by start
  // lets one pass merge them: 0.2 to 0.4 and 0.3 to 0.6 become 0.2 to 0.6.
  for (const [from, to] of gaps
    .map((pair) => pair.map((p) => positionOn(axis, p)).sort((a, b) => a - b) as [number, number])
    .sort(([a], [b]) => a - b)) {
    const last = holes.at(-1)
    if (last && from <= last[1]) last[1] = Math.max(last[1], to)
    else if (to > from) holes.push([from, to])
  }
  const across = (shape: EndShape, joint: Point) =>
    shape.isOpen ? [shape.left, joint, shape.right] : [shape.left, shape.right]
  const cut = (at: number) => {
    const point = pointOn(axis, at)
    // The faces are trimmed by their corners and may differ in length from the axis, so a position
    // on the axis can't be reused on them.
    const foot = (face: Axis) => pointOn(face, positionOn(face, point))
    return [foot(faces.left), foot(faces.right)]
  }
  // Bounds come in pairs, one pair for a stretch. A single hole gives start, hole begin, hole end
  // and wall end, hence two stretches.
  const bounds = [across(start, axis.start), ...holes.flat().map(cut), across(end, axis.end)]
  const found: Stretch[] = []
  for (let i = 0; i < bounds.length; i += 2) {
    const [a, b] = [bounds[i], bounds[i + 1]]
    const ends = { left: [a[0], b[0]], right: [a[a.length - 1], b[b.length - 1]] }
    const runsOn = (side: Side) => {
      const [from, to] = ends[side].map((p) => positionOn(faces[side], p))
      // Without holes the whole wall is kept, even if its corners have passed each other on a
      // face.
      return to > from || !holes.length
    }
    // An opening may take away the end of its wall.
    if (!runsOn('left') && !runsOn('right')) continue
    const piece = (side: Side) => (holes.length ? between(faces[side], ends[side][0], ends[side][1]) : faces[side])
    found.push({ left: piece('left'), right: piece('right'), start: a, end: b })
  }
  return found
}

const lines = (points: readonly Point[]): Axis[] => points.slice(1).map((point, i) => new GeoLine(points[i], point))

/** The outline of a stretch, once round. */
const outlineOf = ({ left, right, start, end }: Stretch): Axis[] =>
  [left, ...lines(end), reversed(right), ...lines(start.toReversed())].filter(hasLength)

/**
 * Insulation is found as the face of a thicker wall: a left width of 100 with 50 of insulation
 * counts as 150. The neighbours are padded too, so that the corners fit theirs, and the openings
 * interrupt it like the faces.
 */
function insulation(context: WallContext, side: Side): Axis[] {
  const { wall } = context
  if (!wall[`${side}Insulation`]) return []
  const padded = (one: WallParams): WallParams => {
    const thick = (its: Side) =>
      one[`${its}Width`] + (one[`${its}Insulation`] ? (one[`${its}InsulationWidth`] ?? 0) : 0)
    return { ...one, leftWidth: thick('left'), rightWidth: thick('right') }
  }
  const leg = (end: End): EndShape =>
    endShape(
      { wall: padded(wall), end },
      context[end].map((other) => ({ ...other, wall: padded(other.wall as WallParams) })),
    )
  const [start, end] = [leg('start'), leg('end')]
  const bare = {
    start: endShape({ wall, end: 'start' }, context.start),
    end: endShape({ wall, end: 'end' }, context.end),
  }
  const outer = stretches({ ...context, wall: padded(wall) }, start, end).map((stretch) => stretch[side])
  // Only an end without other walls is closed, by a short line from the bare corner to the padded
  // one.
  const closing = (['start', 'end'] as const).flatMap((at) =>
    context[at].length ? [] : new GeoLine(bare[at][side], (at === 'start' ? start : end)[side]),
  )
  return [...outer, ...closing]
}

/** Glass shows two lines more between its faces. */
function panes({ wall }: WallContext, { left, start, end }: Stretch): Axis[] {
  const [from, to] = [start, end].map((across) => curtainPoints(lines(across) as GeoLine[], 3))
  // An end that can't be divided yields no points, and then there is nothing to pair up.
  if (from.length !== to.length) return []
  return from.map((point, i) => (wall.type === 'arc' ? between(left, point, to[i]) : new GeoLine(point, to[i])))
}

export const shapesOf = ({ wall, start, end }: Pick<WallContext, 'wall' | 'start' | 'end'>) => ({
  start: endShape({ wall, end: 'start' }, start),
  end: endShape({ wall, end: 'end' }, end),
})

/** What is seen of a wall: faces, ends, insulation, then its filling. */
export function wallContent(context: WallContext): TemplateRecord[] {
  const { wall, gaps, pillars, pattern, showsAxis } = context
  const { start, end } = shapesOf(context)
  const parts = stretches(context, start, end)
  const caps = [start, end].flatMap(({ lines: across }) => across.map(([a, b]) => new GeoLine(a, b)))
  // The outermost ends are left to the caps. Of three stretches the first gets a line at its end,
  // the second at both ends and the third at its start.
  const jambs = gaps.length
    ? parts.flatMap((part, i) => [
        ...(i > 0 ? lines(part.start) : []),
        ...(i < parts.length - 1 ? lines(part.end) : []),
      ])
    : []
  const isGlass = wall.material === MaterialNameEnum.CURTWALL
  const edges = [
    ...parts.flatMap(({ left, right }) => [left, right]),
    ...caps,
    ...jambs,
    ...(isGlass ? parts.flatMap((part) => panes(context, part)) : []),
    ...insulation(context, 'left'),
    ...insulation(context, 'right'),
  ].filter(hasLength)
  const records = edges.flatMap((edge) => outside(edge, pillars)).map(drawn)
  if (showsAxis) records.push({ ...drawn(axisOf(wall)), lineType: 'CENTER' })
  const isThick = wall.leftWidth + wall.rightWidth > 0
  // Each stretch gives one loop, and a wall without thickness has no area to fill.
  const loops =
    pattern && isThick ? parts.map((part) => outlineOf(part).map(drawn)).filter((loop) => loop.length > 2) : []
  // One hatch holds all loops as JSON. A density or ratio of zero counts as 1, while a density of
  // 2 at a ratio of 100 gives a scale of 200.
  if (loops.length)
    records.push({
      typeName: ObjectNameEnum.Hatch,
      pathGraphics: JSON.stringify(loops),
      patternName: pattern,
      solidFill: pattern === MaterialNameEnum.SOLID,
      // Lengths of patterns are those on paper.
      patternScale: (wall.hatchDensity || 1) * (wall.drawingRatio || 1),
      ...(wall.hatchAngle && { patternAngle: toRadian(wall.hatchAngle) }),
      color: wall.hatchColor,
      ...(wall.hatchLayerId && { layerId: wall.hatchLayerId }),
    })
  return records
}

/**
 * The order goes once round the wall, so the four points form a ring that does not cross itself
 * from side to side.
 */
export const cornersOf = (data: WallWidthData): Point[] => [
  data.startLeft,
  data.startRight,
  data.endRight,
  data.endLeft,
]
