import { ANGLE_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { boxesMeet, centerPos, expandBbox, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { along, cross, dot, leftNormal, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { areParallel, arePerpendicular, direction, footRatio, type TwoPoints } from '#geometry/line/lineMath.ts'
import { segmentDistance } from '#geometry/line/linePairs.ts'
import { itemPointAt } from '#geometry/polyline/segments.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import { isDbPillar } from '../../../arch/objects/pillar/pillar.ts'
import { columnOutline, farthestOnArcs, isOutlineType, isPillar, turningPoints } from '../columns/columnTest.ts'
import { straightEdges } from './hoops.ts'

/**
 * The dimensions of wall columns. What touches each other is one of them; it has a main axis and one across, and on both
 * sides of each a chain that measures its corners along that axis.
 */

export interface LayerList {
  /** Names of layers. */
  axis: readonly string[]
  wallOutline: readonly string[]
  wallLine: readonly string[]
  columnLine: readonly string[]
}

/** Which corners are measured: all, or those that are seen from outside. */
export const LocateMode = { ALL: 'ALL', WWBZ: 'WWBZ' } as const
export type LocateMode = keyof typeof LocateMode

const layerOf = (entity: DbEntity): string => entity.layer?.name ?? ''

/** Walls come first, then pillars, then what is drawn with lines. */
export function getTargetEnts(selection: readonly DbEntity[], layers: LayerList): DbEntity[] {
  const walls = new Set([...layers.wallLine, ...layers.wallOutline])
  const columns = new Set([...layers.columnLine, ...layers.wallOutline])
  const isDrawn = (entity: DbEntity) => isOutlineType(entity) || isDbLine(entity)
  return [
    ...selection.filter((entity) => entity instanceof DbWall && walls.has(layerOf(entity))),
    ...selection.filter((entity) => isDbPillar(entity) && columns.has(layerOf(entity))),
    ...selection.filter((entity) => isDrawn(entity) && (walls.has(layerOf(entity)) || columns.has(layerOf(entity)))),
  ]
}

const lineOf = (entity: DbEntity): TwoPoints[] => {
  if (!isDbLine(entity)) return []
  const { x1, y1, x2, y2 } = entity.attrs
  return [{ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } }]
}

/** Straight edges, and round ones, of which only the farthest points are measured. */
export function getChilds(entity: DbEntity): Pick<Target, 'edges' | 'arcs' | 'smooth'> {
  const none = { arcs: [], smooth: [] }
  if (isDbLine(entity)) return { edges: lineOf(entity), ...none }
  const shape = entity as DbEntity & { entities?(): DbEntity[] }
  if (!isOutlineType(entity) && !isPillar(entity)) return { edges: (shape.entities?.() ?? []).flatMap(lineOf), ...none }
  const items = columnOutline(entity)?.items ?? []
  const arcs = items.filter(({ type }) => type === 'arc')
  const corners = turningPoints(items)
  const isSmooth = (point: Point) => !corners.some((corner) => samePoint(corner, point, SAME))
  const smooth = arcs.flatMap(({ startPoint, endPoint }) => [startPoint, endPoint]).filter(isSmooth)
  return { edges: straightEdges(items), arcs, smooth }
}

/** Of a round edge, so many straight pieces tell what touches it. */
const PIECES = 8
const chordsOf = (arc: PolylineItem): TwoPoints[] => {
  const points = Array.from({ length: PIECES + 1 }, (_, i) => itemPointAt(arc, i / PIECES))
  return points.slice(1).map((p2, i) => ({ p1: points[i], p2 }))
}

export const getSelectAxisLine = (selection: readonly DbEntity[], { axis }: LayerList): TwoPoints[] =>
  selection.flatMap((entity) => (axis.includes(layerOf(entity)) ? lineOf(entity) : []))

/** What is measured together. */
export interface Area {
  entities: readonly DbEntity[]
  edges: TwoPoints[]
  arcs?: readonly PolylineItem[]
  smooth?: readonly Point[]
  /** Of its walls, or of all when there are none. */
  box: Bbox
  /** The middle line of a wall that stands alone. */
  wall?: TwoPoints
}

const TOUCH = 1

interface Target {
  entity: DbEntity
  edges: TwoPoints[]
  arcs: PolylineItem[]
  /** Where a straight edge goes on as a round one, without a corner. */
  smooth: Point[]
  /** All of its outline. */
  sides: TwoPoints[]
  box: Bbox
  /** A little more than its box. */
  around: Bbox
}

const touches = (a: Target, b: Target): boolean =>
  boxesMeet(a.around, b.box) &&
  a.sides.some((one) => b.sides.some((other) => segmentDistance(one.p1, one.p2, other.p1, other.p2) <= TOUCH))

/** Entities that touch belong together, as do those that one touches through another. */
export function getSplitAreaModels(entities: readonly DbEntity[]): Area[] {
  let areas: Target[][] = []
  for (const entity of entities) {
    const { edges, arcs, smooth } = getChilds(entity)
    const sides = [...edges, ...arcs.flatMap(chordsOf)]
    if (!sides.length) continue
    const box = getBboxFromPoints(sides.flatMap(({ p1, p2 }) => [p1, p2]))
    const target = { entity, edges, arcs, smooth, sides, box, around: expandBbox(box, TOUCH) }
    const near = areas.filter((area) => area.some((other) => touches(target, other)))
    if (near.length) areas = areas.filter((area) => !near.includes(area))
    areas.push([...near.flat(), target])
  }
  return areas.map((area) => {
    const walls = area.filter(({ entity }) => entity instanceof DbWall)
    const wall = walls.length === 1 ? (walls[0].entity as DbWall) : undefined
    return {
      entities: area.map(({ entity }) => entity),
      edges: area.flatMap(({ edges }) => edges),
      arcs: area.flatMap(({ arcs }) => arcs),
      smooth: area.flatMap(({ smooth }) => smooth),
      box: mergeBboxArray((walls.length ? walls : area).map(({ box }) => box)),
      ...(wall?.wallType === 'line' && { wall: { p1: wall.start(), p2: wall.end() } }),
    }
  })
}

// ----- axes -----

/** Where an area is measured from: two directions square to each other through one point. */
export interface AreaAxes {
  origin: Point
  /** Along the main axis. */
  way: Point
  /** The crossing is that of axes in the drawing, and measured along the main axis, or across it. */
  isReal: { along: boolean; across: boolean }
}

const isSquare = (a: TwoPoints, b: TwoPoints) => areParallel(a, b, ANGLE_TOL) || arePerpendicular(a, b, ANGLE_TOL)

export const isAllOrtho = ([first, ...edges]: readonly TwoPoints[]): boolean =>
  edges.every((edge) => isSquare(first, edge))

/** Whether an axis crosses these points, or runs along their edge. */
function runsThrough({ p1, p2 }: TwoPoints, points: readonly Point[], center: Point): boolean {
  const way = direction(p1, p2)
  const ratio = footRatio(p1, p2, center)
  const beside = (point: Point) => cross(way, sub(point, p1))
  return (
    ratio >= 0 &&
    ratio <= 1 &&
    points.some((point) => beside(point) <= TOUCH) &&
    points.some((point) => beside(point) >= -TOUCH)
  )
}

/**
 * An area is measured from the selected axes that run through it, where they lie. Another one gets a copy of the first
 * through its centre. Without any the directions are those of its own edges.
 */
export function getAxis(area: Area, selected: readonly TwoPoints[]): AreaAxes {
  const { edges, arcs = [], box, wall } = area
  const points = [...edges, ...arcs.flatMap(chordsOf)].flatMap(({ p1, p2 }) => [p1, p2])
  const center = centerPos(getBboxFromPoints(points))
  const isHere = (axis: TwoPoints) => runsThrough(axis, points, center)
  const none = { along: false, across: false }
  if (selected.length) {
    const main = selected.find(isHere)
    const { p1, p2 } = main ?? selected[0]
    const way = direction(p1, p2)
    const other =
      main && selected.find((axis) => axis !== main && arePerpendicular(main, axis, ANGLE_TOL) && isHere(axis))
    const onMain = main ? along(p1, way, dot(sub(center, p1), way)) : center
    const origin = other ? along(p1, way, dot(sub(other.p1, p1), way)) : onMain
    return { origin, way, isReal: { along: other !== undefined, across: true } }
  }
  if (wall) return { origin: midPoint(wall.p1, wall.p2), way: direction(wall.p1, wall.p2), isReal: none }
  const [first] = edges
  const isOrtho = first && isAllOrtho(edges)
  return { origin: centerPos(box), way: isOrtho ? direction(first.p1, first.p2) : { x: 1, y: 0 }, isReal: none }
}

// ----- chains -----

/** A measured point, and where on the column or on an axis it comes from. */
export interface ChainPoint {
  point: Point
  at: Point
}
export interface AreaChain {
  points: ChainPoint[]
  /** From the measured points to the dimension line. */
  away: Point
}

/** Seen along an axis: how far along it, and how far to its left. */
interface Placed {
  s: number
  t: number
  at: Point
}

/** Of lengths that nobody would measure. */
const SAME = 1e-3

type Edge = readonly [Placed, Placed]

/** Whether an edge stands between a point and the outermost level. */
const isIntersect = ({ s, t }: Placed, outer: number, edges: readonly Edge[]): boolean =>
  edges.some(([a, b]) => {
    if (Math.min(a.s, b.s) >= s - SAME || Math.max(a.s, b.s) <= s + SAME) return false
    const level = a.t + ((b.t - a.t) * (s - a.s)) / (b.s - a.s)
    const outwards = (level - t) * Math.sign(outer - t)
    return outwards > SAME && outwards <= Math.abs(outer - t) + SAME
  })

/** Leaves out the points that aren't seen from outside. */
const initWWBZPts = (points: readonly Placed[], edges: readonly Edge[], sign: number) => {
  const outer = sign * Math.max(...points.map(({ t }) => Math.abs(t)))
  return points.filter((point) => Math.abs(point.t - outer) < SAME || !isIntersect(point, outer, edges))
}

/** Of points with one foot the outermost, in their order along the axis. */
function deleteSamePt(points: readonly Placed[]): Placed[] {
  const kept: Placed[] = []
  for (const point of points.toSorted((a, b) => a.s - b.s || Math.abs(b.t) - Math.abs(a.t))) {
    const last = kept.at(-1)
    if (!last || point.s - last.s > SAME) kept.push(point)
    else if (Math.abs(point.t) > Math.abs(last.t)) kept[kept.length - 1] = point
  }
  return kept
}

interface ChainOptions {
  locateMode: LocateMode
  /** From the outermost edge to the dimension line. */
  c: number
}

/** The chains on both sides of an axis, the one on its left first. */
function getAxisProps(
  { edges, arcs = [], smooth = [] }: Area,
  { origin, way, isReal }: { origin: Point; way: Point; isReal: boolean },
  { locateMode, c }: ChainOptions,
): [AreaChain, AreaChain] {
  const normal = leftNormal(way)
  const placed = (at: Point): Placed => ({ s: dot(sub(at, origin), way), t: dot(sub(at, origin), normal), at })
  const lines = edges.map(({ p1, p2 }) => [placed(p1), placed(p2)] as const)
  const all = lines.flat()
  const round = farthestOnArcs(arcs, way).map(placed)
  const byPlace = [...all, ...round].sort((a, b) => a.s - b.s)
  const levels = [...all, ...farthestOnArcs(arcs, normal).map(placed)].map(({ t }) => t)
  const ends = [byPlace[0], byPlace[byPlace.length - 1]].map((end) => ({ ...end, t: 0 }))
  const chainOn = (sign: number): AreaChain => {
    const isCorner = ({ at }: Placed) => !smooth.some((point) => samePoint(point, at, SAME))
    const own = all.filter((point) => (sign > 0 ? point.t > 0 : point.t <= 0) && isCorner(point))
    const seen = locateMode === LocateMode.WWBZ && own.length ? initWWBZPts(own, lines, sign) : own
    const marks = [...seen, ...ends, ...(isReal ? [{ s: 0, t: 0, at: origin }] : [])]
    const points = deleteSamePt(marks)
    const corner = Math.max(...points.map(({ t }) => Math.abs(t)))
    const outer = arcs.length ? Math.max(...levels.map((t) => sign * t)) : corner
    const level = along(origin, normal, sign * outer)
    return {
      points: points.map(({ s, at }) => ({ point: along(level, way, s), at })),
      away: { x: normal.x * sign * c, y: normal.y * sign * c },
    }
  }
  return [chainOn(1), chainOn(-1)]
}

export interface MeasuredArea {
  area: Area
  axes: AreaAxes
  /** On the left and on the right of the main axis, then of the one across. */
  chains: [AreaChain, AreaChain, AreaChain, AreaChain]
}

export function getContinueDimensionPts(
  area: Area,
  selected: readonly TwoPoints[],
  options: ChainOptions,
): MeasuredArea {
  const axes = getAxis(area, selected)
  const { origin, way, isReal } = axes
  const main = getAxisProps(area, { origin, way, isReal: isReal.along }, options)
  const across = getAxisProps(area, { origin, way: leftNormal(way), isReal: isReal.across }, options)
  return { area, axes, chains: [...main, ...across] }
}

/** As many chains as there are sides to measure, those towards the pointer first. */
export function chainsTowards(
  { axes: { origin, way }, chains }: MeasuredArea,
  pointer: Point,
  sides: number,
): AreaChain[] {
  const [left, right, front, back] = chains
  const offset = sub(pointer, origin)
  const [s, t] = [dot(offset, way), cross(way, offset)]
  const [beside, ahead] = [t >= 0 ? left : right, s <= 0 ? front : back]
  if (sides >= 4) return chains
  if (sides === 2) return [beside, ahead]
  const isBeside = Math.abs(t) > Math.abs(s)
  const nearest = isBeside ? beside : ahead
  return sides === 1 ? [nearest] : [...(isBeside ? [front, back] : [left, right]), nearest]
}
