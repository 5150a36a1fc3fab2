import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import { piecesOfTurn } from '#database/entities/base/precision.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { arcShape, itemDirection, itemLength, itemPointAt } from '#geometry/polyline/segments.ts'
import { countObtuseAngleFixPoint, noNeedFix } from '#geometry/polyline/widths.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, along, leftNormal, mul, side, sub } from '#geometry/base/vec.ts'
import { wayAlong } from './dashes.ts'
import type { Shape } from '../meshes/mesh.ts'

/** Of the way from the tip of a corner to its middle. */
const OVERLAP = 0.05

/** A place on the axis of a band. */
interface Station {
  point: Point
  /** To the left, half the width long. */
  half: Point
}

function stations(item: PolylineItem, scale: number): Station[] {
  const sweep = item.type === 'arc' ? arcShape(item).sweep : 0
  const rim = item.type === 'arc' ? item.radius + Math.max(item.startWidth, item.endWidth) / 2 : 0
  const steps = Math.max(1, Math.ceil((Math.abs(sweep) / (2 * Math.PI)) * piecesOfTurn(rim, { scale })))
  const first = itemDirection(item, false)
  return Array.from({ length: steps + 1 }, (_, i) => {
    const t = i / steps
    const width = item.startWidth + (item.endWidth - item.startWidth) * t
    const cos = Math.cos(sweep * t)
    const sin = Math.sin(sweep * t)
    const direction = { x: first.x * cos - first.y * sin, y: first.x * sin + first.y * cos }
    return { point: itemPointAt(item, t), half: along({ x: 0, y: 0 }, leftNormal(direction), width / 2) }
  })
}

/** On the other side of `mid`. */
export const symmetryPoint = GeoPoint.getSymmetryPoint

/** The points on the middle of an item: enough for an arc to look round. */
export const getArcTessPoints = (item: PolylineItem, scale: number): Point[] =>
  stations(item, scale).map((station) => station.point)

/** The axis of a polyline, through the middle of its bands; `apart` gives each item a run of its own. */
export function bandAxis(items: readonly PolylineItem[], scale: number, apart = false): Point[][] {
  const runs: Point[][] = []
  for (const item of items) {
    const points = getArcTessPoints(item, scale)
    const last = runs.at(-1)?.at(-1)
    if (!apart && last && last.x === points[0].x && last.y === points[0].y) runs.at(-1)!.push(...points.slice(1))
    else runs.push(points)
  }
  return runs
}

interface Bands {
  items: readonly PolylineItem[]
  closed: boolean
  /** Pixels a drawing unit at which arcs have to look round. */
  scale: number
}

export interface BandDashes {
  lineType: LineTypeRecord
  period: number
  pattern: number
  /** The pattern without gaps, for items too short to show one. */
  solid: number
}

/** Fills the bands of items that have widths, with the corners between them. */
export function addBands(shape: Shape, { items, closed, scale }: Bands, dashes?: BandDashes): void {
  // Dashes begin afresh with every item, as those of the thin line along it do.
  let way: number[] | undefined
  const vertex = (p: Point, station: number) => {
    const v = shape.vertex(p.x, p.y)
    if (dashes) {
      shape.extraFloats[v * shape.extras] = way?.at(station) ?? 0
      shape.extra[v * shape.extras + 1] = way ? dashes.pattern : dashes.solid
      shape.extra[v * shape.extras + 2] = 0
    }
    return v
  }
  items.forEach((item, i) => {
    if (!(itemLength(item) > 0)) return
    const list = stations(item, scale)
    const start = shape.vertexCount
    way =
      dashes &&
      wayAlong(
        list.map((station) => station.point),
        dashes.lineType,
        dashes.period,
      )
    list.forEach(({ point, half }, k) => {
      const left = add(point, half)
      vertex(left, k)
      vertex(symmetryPoint(point, left), k)
    })
    for (let v = start; v + 3 < start + 2 * list.length; v += 2) {
      shape.triangle(v, v + 1, v + 2)
      shape.triangle(v + 2, v + 1, v + 3)
    }
    const next = items[closed ? (i + 1) % items.length : i + 1]
    if (!next || next === item || noNeedFix(item, next)) return
    const corner = item.endPoint
    const before = sub(corner, itemDirection(item, true))
    const after = add(corner, itemDirection(next, false))
    const tip = countObtuseAngleFixPoint(before, corner, after, item.endWidth / 2)
    const turn = side(before, corner, after)
    if (!tip || Math.abs(turn) < 1e-6) return
    const outer = (half: Point) => (turn > 0 ? sub(corner, half) : add(corner, half))
    // Reaching a little into both bands, it leaves no gaps along their ends.
    const inside = add(corner, mul(sub(corner, tip), OVERLAP))
    const [a, b, c, d] = [inside, outer(list.at(-1)!.half), tip, outer(stations(next, scale)[0].half)].map((p) =>
      vertex(p, -1),
    )
    shape.triangle(a, b, c)
    shape.triangle(a, c, d)
  })
}
