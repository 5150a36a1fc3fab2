import { ObjectNameEnum } from '#common/objectTypes.ts'
import { boxesMeet, expandBbox, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { getPolygonGeoCenter } from '#geometry/polygon/polygonMath.ts'
import { arcItem, lineItem } from '#geometry/polyline/items.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { isInOutline, type OutlineSide, outlineOf } from '#geometry/region/inside.ts'
import { curveOfRecord, type EdgeRecord } from '#geometry/region/record.ts'
import { isSimple, type SimpleCurve } from '#geometry/region/track.ts'
import { type Axis, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'

/** A closed way of lines and arcs that follow each other. */
export type Loop = readonly EdgeRecord[]

export const curvesOf = (loop: Loop): SimpleCurve[] =>
  loop.flatMap((edge) => {
    const curve = curveOfRecord(edge)
    return curve && isSimple(curve) ? curve : []
  })

/** As the segments of a polyline. */
export const itemsOf = (loop: Loop): PolylineItem[] =>
  loop.flatMap(({ typeName, x1, y1, x2, y2, start, end, radius, isLargeArc, isSweep }) => {
    if (typeName === ObjectNameEnum.Line) return lineItem({ x: x1, y: y1 }, { x: x2, y: y2 })
    return typeName === ObjectNameEnum.Arc ? arcItem(start, end, 0, 0, isLargeArc, isSweep, radius) : []
  })

/** What a loop encloses. */
export const loopArea = (loop: Loop): number => (loop.length && new GeoPolyline(itemsOf(loop)).getArea()) || 0

/** The outer loop without the others, its holes. */
export const areaWithin = ([outer = [], ...holes]: readonly Loop[]): number =>
  withoutNoise(loopArea(outer) - holes.reduce((sum, hole) => sum + loopArea(hole), 0))

/** Every window shall store the same. */
export const withoutNoise = (value: number): number => Math.round(value * 100) / 100

/** Tells borders apart, from whichever curve they begin. */
export const keyOf = (loops: readonly Loop[] | undefined): string =>
  (loops ?? [])
    .flat()
    .flatMap(({ x1, y1, x2, y2, start, end, radius = 0 }) =>
      (start
        ? [start, end]
        : [
            { x: x1, y: y1 },
            { x: x2, y: y2 },
          ]
      ).map(({ x, y }) => `${x.toFixed(3)} ${y.toFixed(3)} ${radius.toFixed(3)}`),
    )
    .sort()
    .join()

/** No space is so many times as long as it is wide. */
const LONGEST = 1000
/** Nobody sees whether a title stands nearer to the middle than such a part of the width. */
const FINEST = 500

/** An area for many questions about points. */
export class Territory {
  private readonly outer: OutlineSide[]
  private readonly holes: OutlineSide[][]
  private readonly curves: SimpleCurve[]
  readonly bbox: Bbox

  constructor(loops: readonly Loop[]) {
    const [outer = [], ...holes] = loops.map(curvesOf)
    this.curves = [outer, ...holes].flat()
    this.bbox = mergeBboxArray(outer.map((curve) => curve.bbox()))
    this.outer = outlineOf(outer)
    this.holes = holes.map(outlineOf)
  }

  holds(point: Point): boolean {
    return isInOutline(this.outer, point) && !this.holes.some((hole) => isInOutline(hole, point))
  }

  /** Whether what has these corners, such as a text, lies in it as a whole. */
  surrounds(corners: readonly Point[]): boolean {
    if (!corners.every((corner) => this.holds(corner))) return false
    const sides = corners.map((corner, i) => new GeoLine(corner, corners[(i + 1) % corners.length]))
    const outline = outlineOf(sides)
    const box = getBboxFromPoints(corners)
    return !this.curves.some(
      (curve) =>
        boxesMeet(curve.bbox(), box) &&
        (isInOutline(outline, curve.getEndPoints()[0]) || sides.some((side) => side.intersectWith(curve).length > 0)),
    )
  }

  /** Whether any part of a curve lies in it that is longer than what bounds nothing. */
  isEnteredBy(curve: Axis, least: number): boolean {
    const length = curve.getLength()
    const box = expandBbox(curve.bbox(), least)
    const beside = this.curves.filter((one) => boxesMeet(one.bbox(), box))
    const corners = beside
      .flatMap((one) => one.getEndPoints())
      .filter((point) => curve.getNearest(point).minDist < least)
    const stops = [...beside.flatMap((one) => curve.intersectWith(one)), ...corners]
      .map((point) => positionOn(curve, point))
      .filter((at) => at > 0 && at < 1)
    const row = [0, ...stops.toSorted((a, b) => a - b), 1]
    return row.some(
      (at, i) => i > 0 && (at - row[i - 1]) * length > least && this.holds(pointOn(curve, (at + row[i - 1]) / 2)),
    )
  }

  /** Points spread evenly over it, from its middle rows outwards. */
  samples(count = 10): Point[] {
    const { minX, minY, maxX, maxY } = this.bbox
    const places = Array.from({ length: count }, (_, i) => (i + 0.5) / count)
    return places.flatMap((v) =>
      places.flatMap((u) => {
        const point = { x: minX + u * (maxX - minX), y: minY + v * (maxY - minY) }
        return this.holds(point) ? point : []
      }),
    )
  }

  /** How far a point lies from the boundary, less than 0 outside. */
  private depth(point: Point): number {
    const away = this.curves.reduce((least, curve) => Math.min(least, curve.getNearest(point).minDist), Infinity)
    return this.holds(point) ? away : -away
  }

  /** The point farthest from the boundary; of many nearly like it, such as between pillars, the one in the middle. */
  innermost(): Point {
    const { minX, minY, maxX, maxY } = this.bbox
    const [size, length] = [maxX - minX, maxY - minY].toSorted((a, b) => a - b)
    const middle = getPolygonGeoCenter(this.outer.map(({ start }) => start))
    const center = Number.isFinite(middle.x + middle.y) ? middle : { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
    // Walls that almost lie in each other leave a gap of no width.
    if (!(size > length / LONGEST)) return center
    let best = { point: center, depth: this.depth(center) }
    const isBetter = (depth: number) => depth > best.depth + Math.max(size / 100, best.depth / 5)
    const squares = (boxes: readonly { x: number; y: number; half: number }[]) =>
      boxes.map(({ x, y, half }) => {
        const depth = this.depth({ x, y })
        return { x, y, half, depth, most: depth + half * Math.SQRT2 }
      })
    const half = size / 2
    const along = (from: number, to: number) =>
      Array.from({ length: Math.ceil((to - from) / size) }, (_, i) => from + half + i * size)
    const places = along(minX, maxX).flatMap((x) => along(minY, maxY).map((y) => ({ x, y, half })))
    let open = squares(places.sort((a, b) => distance(a, center) - distance(b, center)))
    while (open.length) {
      for (const { x, y, depth } of open) if (isBetter(depth)) best = { point: { x, y }, depth }
      open = squares(
        open
          // Along the middle of a part that is just not wide enough all points are nearly better.
          .filter(({ most, half: h }) => h > size / FINEST && isBetter(most))
          .flatMap(({ x, y, half: h }) =>
            [-h / 2, h / 2].flatMap((dx) => [-h / 2, h / 2].map((dy) => ({ x: x + dx, y: y + dy, half: h / 2 }))),
          ),
      )
    }
    return { x: withoutNoise(best.point.x), y: withoutNoise(best.point.y) }
  }
}

export const boxOfPoint = (point: Point): Bbox => getBboxFromPoints([point])
