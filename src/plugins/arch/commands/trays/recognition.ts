/*
 * Finds trays among drawn entities and gives each one back as a temporary wall with an axis and a
 * width. Walls are kept as they are, polylines with a width become one wall per segment, and other
 * polylines are exploded so that their pieces join the loose lines. Straight lines are then
 * grouped by direction, put in rows and paired with the nearest fitting row; arcs are paired round
 * a shared centre. Both pairings sort their candidates first and look only at later ones, so
 * widths come out positive and the closest partner is found first.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { cross, distance, dot, midPoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { writeAxis } from '../../objects/wall/wallAxis.ts'
import { isWall, type Wall } from '../../objects/wall/wallProps.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { createGeoLine, findParallelAngle, getPolyLineGeoEntities, haveWidthPolyline } from './lines.ts'

/** A tray that is drawn by its sides, each a line or several in a row. */
export interface SidedTray {
  /**
   * Temporary wall whose axis runs midway between the two sides.
   */
  model: Wall
  /**
   * The entities behind both sides, with every piece of a side that was bridged. Pieces of an
   * exploded polyline are temporary entities, not the polyline itself.
   */
  sides: DbEntity[]
}

export interface Recognized {
  /** Drawn by their width, or as what they are. */
  wide: Wall[]
  sided: SidedTray[]
  /** Every line that was looked at. */
  lines: DbEntity[]
}

/** Sides farther apart belong to different trays. */
const WIDEST = 1500
/**
 * Slack for ends that meet, and also the least length of a side and the width that a tray must
 * exceed.
 */
const TOUCHING = 1

/**
 * The axis is the middle of the tray, so each side gets half the width: 300 becomes 150 and 150.
 */
const newTray = (drawing: DbDrawing, axis: Axis, width: number): Wall =>
  drawing.createTempEntity(ArchObjectNameEnum.Wall, {
    position: { x: 0, y: 0 },
    customedProps: { ...writeAxis(axis), leftWidth: width / 2, rightWidth: width / 2 },
  }) as unknown as Wall

/**
 * Both lines must run the same way, or a start would be averaged with an end. Starts (0, 0) and
 * (0, 300) give (0, 150).
 */
export const wallStartByLine = (a: GeoLine, b: GeoLine): Point => midPoint(a.start, b.start)
export const wallEndByLine = (a: GeoLine, b: GeoLine): Point => midPoint(a.end, b.end)

/** The tray between two sides that run the same way. */
export const createWallByLine = (a: GeoLine, b: GeoLine, width: number, drawing: DbDrawing): Wall =>
  newTray(drawing, new GeoLine(wallStartByLine(a, b), wallEndByLine(a, b)), width)

const traysOfPolyline = (drawing: DbDrawing, polyline: DbPolyline): Wall[] => {
  // The first segment speaks for the whole polyline, which holds because the caller lets in only
  // those that pass haveWidthPolyline.
  const width = polyline.dataArray()[0]?.startWidth ?? 0
  // Segments shorter than the slack are dropped, since they give no usable axis.
  const axes = getPolyLineGeoEntities(polyline).filter(({ start, end }) => distance(start, end) >= TOUCHING)
  return axes.map((axis) => newTray(drawing, axis, width))
}

interface Side {
  geo: GeoLine
  entities: DbEntity[]
}

const touches = ({ geo }: Side, point: Point) => [geo.start, geo.end].some((end) => distance(end, point) <= TOUCHING)

/** Where a branch leaves, a side is interrupted between the two sides of the branch. */
function bridged(row: readonly Side[], all: readonly Side[]): Side[] {
  // The row has to be sorted along its direction, because a side is compared only with the one
  // found just before it.
  const found: Side[] = []
  for (const side of row) {
    const last = found.at(-1)
    const gap = last && distance(last.geo.end, side.geo.start)
    // Both ends of the gap must be touched by sides outside the row; a mere break stays two sides.
    // With pieces 0 to 4000 and 4300 to 10000, and branch sides starting at 4000 and 4300, the gap
    // of 300 is closed and one side from 0 to 10000 remains.
    const isBranch =
      last !== undefined &&
      gap !== undefined &&
      gap <= WIDEST &&
      [last.geo.end, side.geo.start].every((end) =>
        all.some((one) => one !== side && !row.includes(one) && touches(one, end)),
      )
    // A new object replaces the last one, so the sides in the row and in the full list keep their
    // own geometry.
    if (isBranch)
      found[found.length - 1] = {
        geo: new GeoLine(last.geo.start, side.geo.end),
        entities: [...last.entities, ...side.entities],
      }
    else found.push(side)
  }
  return found
}

/** Lines that run the same way, from one side to the other; those in a row that belong together as one. */
function inRows(
  sides: readonly Side[],
  all: readonly Side[],
): { side: Side; from: number; to: number; across: number }[] {
  // The first side sets the direction for the whole group. Positions along it are read as from
  // before to, so all sides have to run this way.
  const way = unit(sub(sides[0].geo.end, sides[0].geo.start))
  const acrossOf = ({ geo }: Side) => cross(way, geo.start)
  const alongOf = (point: Point) => dot(way, point)
  const sorted = sides.toSorted((a, b) => acrossOf(a) - acrossOf(b))
  const rows: Side[][] = []
  for (const side of sorted) {
    const row = rows.at(-1)
    // Measured from the first side of the row, not from the previous one, so that small offsets
    // cannot add up to a wide row.
    if (row && acrossOf(side) - acrossOf(row[0]) <= TOUCHING) row.push(side)
    else rows.push([side])
  }
  return rows.flatMap((row) =>
    bridged(
      row.toSorted((a, b) => alongOf(a.geo.start) - alongOf(b.geo.start)),
      all,
    ).map((side) => ({
      side,
      from: alongOf(side.geo.start),
      to: alongOf(side.geo.end),
      across: acrossOf(side),
    })),
  )
}

function sidedTrays(drawing: DbDrawing, lines: readonly DbEntity[]): SidedTray[] {
  const all = lines.flatMap((line): Side[] => {
    const [from, to] = line.getEndPoints()
    // A line this short has no dependable direction and would open a group of its own.
    return distance(from, to) < TOUCHING ? [] : [{ geo: createGeoLine(from.x, from.y, to.x, to.y), entities: [line] }]
  })
  const byAngle = new Map<string, Side[]>()
  for (const side of all) {
    const { x, y } = sub(side.geo.end, side.geo.start)
    const angle = Math.atan2(y, x)
    // The first side of a direction gives the key; later ones that findParallelAngle counts as
    // parallel join it.
    const key = findParallelAngle(angle, byAngle) ?? String(angle)
    byAngle.set(key, [...(byAngle.get(key) ?? []), side])
  }
  return [...byAngle.values()].flatMap((sides) => {
    const rows = inRows(sides, all)
    // Holds partners already used. The side at hand need not be added, as the search only goes
    // forward.
    const taken = new Set<object>()
    return rows.flatMap((one, i) => {
      if (taken.has(one)) return []
      // A tray is longer than wide; what is shorter closes an end.
      const other = rows.slice(i + 1).find((next) => {
        const width = next.across - one.across
        // Length over which both run side by side, negative if they do not overlap. The ends of a
        // tray 1000 long and 300 wide share 300 but lie 1000 apart, so they are refused; its long
        // sides share 1000 at 300 apart.
        const shared = Math.min(one.to, next.to) - Math.max(one.from, next.from)
        return !taken.has(next) && width > TOUCHING && width <= WIDEST && shared > width
      })
      if (!other) return []
      taken.add(other)
      const model = createWallByLine(one.side.geo, other.side.geo, other.across - one.across, drawing)
      return { model, sides: [...one.side.entities, ...other.side.entities] }
    })
  })
}

/** Bends between two arcs round one centre, which begin and end side by side. */
function roundTrays(drawing: DbDrawing, arcs: readonly DbEntity[]): SidedTray[] {
  // Arcs are turned until isSweep is false, so that start lies beside start however they were
  // drawn. Sorting by radius puts the inner arc first.
  const sides = arcs
    .map((entity) => {
      const geo = GeoArc.toGeo(entity.attrs as ArcRecord)
      return { entity, geo: geo.isSweep ? GeoArc.toGeo(geo.reverse()) : geo }
    })
    .sort((a, b) => a.geo.radius - b.geo.radius)
  const taken = new Set<object>()
  return sides.flatMap((inner, i) => {
    if (taken.has(inner)) return []
    const outer = sides.slice(i + 1).find((next) => {
      const width = next.geo.radius - inner.geo.radius
      // Round one centre, ends in the same direction are exactly the width apart: (1000, 0) and
      // (1400, 0) are 400 apart, as are the radii.
      const isBeside = (end: 'start' | 'end') => Math.abs(distance(next.geo[end], inner.geo[end]) - width) <= TOUCHING
      const isAround = distance(next.geo.center(), inner.geo.center()) <= TOUCHING
      return !taken.has(next) && width > TOUCHING && width <= WIDEST && isAround && isBeside('start') && isBeside('end')
    })
    if (!outer) return []
    taken.add(outer)
    const { start, end, radius, isLargeArc, isSweep } = inner.geo
    const [from, to] = [midPoint(start, outer.geo.start), midPoint(end, outer.geo.end)]
    const width = outer.geo.radius - radius
    // For radii 1000 and 1400 the axis has radius 1200 and its ends lie on that circle too.
    const axis = new GeoArc(from, to, radius + width / 2, isLargeArc, isSweep)
    return { model: newTray(drawing, axis, width), sides: [inner.entity, outer.entity] }
  })
}

/** The trays that somebody has drawn: as walls, by wide polylines or by their sides. */
export function recognizeTrays(drawing: DbDrawing, entities: readonly DbEntity[]): Recognized {
  const wide: Wall[] = []
  const lines: DbEntity[] = []
  for (const entity of entities)
    if (isWall(entity)) wide.push(entity)
    else if (isDbPolyline(entity) && haveWidthPolyline(entity)) wide.push(...traysOfPolyline(drawing, entity))
    else if (isDbPolyline(entity))
      for (const { typeName, attributes } of entity.explode())
        lines.push(drawing.createTempEntity(typeName, attributes))
    else lines.push(entity)
  // Entities of other types stay in the returned lines but are not paired into trays.
  const ofType = (type: string) => lines.filter(({ typeName }) => typeName === type)
  return { wide, sided: [...sidedTrays(drawing, ofType('line')), ...roundTrays(drawing, ofType('arc'))], lines }
}
