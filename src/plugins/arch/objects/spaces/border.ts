import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GENERATE_CONTOUR_ENTITY_LIMIT } from '#database/entities/hatch/hatch.ts'
import { countBboxMaxLength, expandBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { getPointEdgeRelateShip } from '#geometry/region/graph.ts'
import { GeoHatch, type RegionPick } from '#geometry/region/hatch.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import type { CurveRecord } from '#geometry/region/track.ts'
import { type Axis, parallel } from '#plugins/shared/joints/axis.ts'
import { type HostWall, isPillar, type JointPillar } from '../../shared/contacts.ts'
import { millimetres } from '../../shared/units.ts'
import { GeoWall } from '../wall/geoWall.ts'
import { isWall } from '../wall/wallProps.ts'
import { areaWithin, boxOfPoint, Territory } from './loops.ts'

/** What bounds rooms. */
export type Bounding = HostWall | JointPillar

export const isBounding = (object: unknown): object is Bounding => isWall(object) || isPillar(object)

/** A closed space among walls. */
export interface SpaceBorder {
  /** The curves round it, then those round each hole, in the order in which they follow each other. */
  loops: EdgeRecord[][]
  /** For each loop the walls and pillars along which it runs, each once. */
  ids: string[][]
  /** Without its holes. */
  area: number
}

/** What lies near a box; of a transaction it is as it will be after the step. */
export type Surroundings = (box: Bbox) => readonly DbEntity[]

/** Shorter lines of a wall bound nothing, in millimetres. */
const SLIVER = 1

/** The lines and arcs of a wall as it is joined to its neighbours, the straight sides of a pillar. */
export function boundaryLines(bounding: Bounding): DbEntity[] {
  const least = millimetres(bounding.drawing, SLIVER)
  if (isPillar(bounding)) return bounding.outline().filter(({ typeName }) => typeName === 'line')
  return bounding.originEntities().filter((entity) => {
    if (entity.typeName !== 'line' && entity.typeName !== 'arc') return false
    const [from, to] = entity.getEndPoints()
    return Math.hypot(to.x - from.x, to.y - from.y) > least
  })
}

export const boundaryCurves = (bounding: Bounding): CurveRecord[] =>
  boundaryLines(bounding).map((line) => ({ id: bounding.selId, geo: line.toGeo() as GeoCurve }))

/** Whether the point lies in the wall or pillar itself. */
function covers(bounding: Bounding, point: Point): boolean {
  if (isWall(bounding)) {
    const { startLeft, endLeft, endRight, startRight } = bounding.widthData
    // With its part of the corners.
    const isInBody = bounding.wallType === 'line' && isPointInPoly(point, [startLeft, endLeft, endRight, startRight])
    return isInBody || GeoWall.isPtOnWall(bounding.customedProps, point)
  }
  return isPointInPoly(
    point,
    boundaryLines(bounding).map((line) => line.getEndPoints()[0]),
  )
}

/** Whether a wall or pillar stands at a point. */
export const isBuiltOn = (point: Point, near: Surroundings): boolean =>
  near(boxOfPoint(point)).some((one) => isBounding(one) && covers(one, point))

/** Whether a wall or pillar that doesn't bound an area stands in it, at least in part. */
function standsIn(territory: Territory, bounding: Bounding): boolean {
  // Of one that lies on another wall only a face may reach into it, or its part of a corner.
  const lines = boundaryLines(bounding).map((line) => line.toGeo() as Axis)
  const least = millimetres(bounding.drawing, SLIVER)
  if (!isWall(bounding)) return lines.some((line) => territory.isEnteredBy(line, least))
  const { axis, customedProps: own } = bounding
  const faces = [0, own.leftWidth, -own.rightWidth].map((offset) => parallel(axis, offset))
  return [...faces, ...lines].some((line) => territory.isEnteredBy(line, least))
}

const named = (graph: readonly { modelId: string }[]) => [...new Set(graph.map(({ modelId }) => modelId))]

function borderOf({ graph, holes, conInfo }: RegionPick): SpaceBorder {
  const loops = GeoHatch.graphToEntityEdge(graph, holes, conInfo)
  return { loops, ids: [graph, ...conInfo.map((hole) => hole.graph)].map(named), area: areaWithin(loops) }
}

const waysFrom = ({ x, y }: Point): Bbox[] => [
  { minX: x, maxX: Infinity, minY: y, maxY: y },
  { minX: -Infinity, maxX: x, minY: y, maxY: y },
  { minX: x, maxX: x, minY: y, maxY: Infinity },
  { minX: x, maxX: x, minY: -Infinity, maxY: y },
]

/** Something on each of the four sides. Only what has walls there can be closed; outside a building that is told at once. */
const surrounding = (point: Point, near: Surroundings): (Bounding | undefined)[] =>
  waysFrom(point).map((way) => near(way).find(isBounding))

/** Joined walls meet, but for what rounding takes away. */
const TOUCH = 1

/**
 * Walls and pillars that may close a space round the point: those that hang together, and stand on all four sides. Other
 * houses of the plan needn't be looked through when a room is open.
 */
function enclosing(point: Point, near: Surroundings): Set<DbEntity> {
  const sides = waysFrom(point).map((way) => new Set<DbEntity>(near(way).filter(isBounding)))
  sides.sort((a, b) => a.size - b.size)
  const found = new Set<DbEntity>()
  const visited = new Set<DbEntity>()
  for (const start of sides[0]) {
    if (visited.has(start)) continue
    const group = new Set([start])
    for (const one of group)
      for (const next of near(expandBbox(one.bbox(), TOUCH))) if (isBounding(next)) group.add(next)
    const isAround = sides.every((side) => [...side].some((one) => group.has(one)))
    for (const one of group) {
      visited.add(one)
      if (isAround) found.add(one)
    }
  }
  return found
}

/** Nobody draws a section so near to the walls of a plan, in millimetres. */
const BESIDE = 2000

/** Whether a point lies in a plan: within its walls, closed or not, or close beside them. */
export function isInPlan(drawing: DbDrawing, point: Point): boolean {
  const near: Surroundings = (box) => drawing.searchEntities(box)
  const beside = expandBbox(boxOfPoint(point), millimetres(drawing, BESIDE))
  return near(beside).some(isBounding) || enclosing(point, near).size > 0
}

/** Where nothing is known yet, the first look goes so far, in millimetres. */
const FIRST_LOOK = 3000
/** Each look goes twice as far as the one before. */
const MOST_LOOKS = 8
/** What lies beyond these closes no room by itself. */
const NEAR_LOOKS = 2

export interface SearchOptions {
  /** What bounded the space before. */
  known?: readonly Bounding[]
  /** Along the axes of the walls, as area lines run; pillars then count for nothing. */
  isByAxes?: boolean
}

const axisOf = (one: Bounding): CurveRecord[] =>
  isWall(one) ? [{ id: one.selId, geo: one.getMidLine().toGeo() as GeoCurve }] : []

/**
 * The closed space round a point among walls and pillars; nothing when it is open or the point lies in one of them.
 * It begins with what is known of the border, and looks farther only when that doesn't close.
 */
export function borderAround(
  point: Point,
  near: Surroundings,
  { known = [], isByAxes = false }: SearchOptions = {},
): SpaceBorder | undefined {
  const [beside, ...others] = surrounding(point, near)
  if (!beside || others.includes(undefined)) return undefined
  if (!isByAxes && isBuiltOn(point, near)) return undefined
  const seen = new Set<DbEntity>()
  const curves: CurveRecord[] = []
  const add = (list: readonly DbEntity[]): boolean => {
    const before = curves.length
    for (const one of list)
      if (isBounding(one) && !seen.has(one)) {
        seen.add(one)
        curves.push(...(isByAxes ? axisOf(one) : boundaryCurves(one)))
      }
    return curves.length > before
  }
  let box = mergeBboxArray([boxOfPoint(point), ...known.map((one) => one.bbox())])
  if (!known.length) box = expandBbox(box, millimetres(beside.drawing, FIRST_LOOK))
  let hasMore = add(known.length ? known : near(box))
  let around: ReadonlySet<DbEntity> | undefined
  const far: Surroundings = (place) => beside.drawing.dataStore.searchFar(() => near(place))
  for (let looks = 0; looks < MOST_LOOKS && curves.length <= GENERATE_CONTOUR_ENTITY_LIMIT; ) {
    const region = hasMore && GeoHatch.searchContourByPos(getPointEdgeRelateShip(curves), point)
    if (region) {
      const border = borderOf(region)
      const territory = new Territory(border.loops)
      const inside = near(territory.bbox).filter((one) => isBounding(one) && !seen.has(one) && standsIn(territory, one))
      if (!add(inside)) return border
    } else {
      around ??= enclosing(point, far)
      if ([...around].every((one) => seen.has(one))) return undefined
      hasMore = add((looks < NEAR_LOOKS ? near : far)(box).filter((one) => around?.has(one)))
      box = expandBbox(box, countBboxMaxLength(box) / 2)
      looks++
    }
  }
  return undefined
}

/** So many of the walls have to be the same. */
const OWN_SIDES = 0.5

/** The closed space whose outer border runs along just these walls and pillars, for rooms that don't say where they are. */
export function borderAlong(boundings: readonly Bounding[], outer: readonly string[]): SpaceBorder | undefined {
  const { minConInfo, maxConInfo, treeInfo } = new GeoHatch().getContours(boundings.flatMap(boundaryCurves))
  const wanted = new Set(outer)
  return (
    minConInfo
      .map((contour) => {
        const ids = named(contour.graph)
        const common = ids.filter((id) => wanted.has(id)).length
        return { contour, common: common / (ids.length + wanted.size - common) }
      })
      .filter(({ common }) => common > OWN_SIDES)
      .sort((a, b) => b.common - a.common || a.contour.area - b.contour.area)
      .map(({ contour: { graph, index } }) => {
        const holes = treeInfo.get(index) ?? []
        return borderOf({ graph, holes, conInfo: holes.map((hole) => maxConInfo[hole]) })
      })
      // The walls enclose themselves as well.
      .find(({ loops }) => {
        const territory = new Territory(loops)
        // In outer corners none of them covers the middle.
        const points = [territory.innermost(), ...territory.samples()]
        return 2 * points.filter((point) => boundings.some((one) => covers(one, point))).length < points.length
      })
  )
}
