import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'

/** How far axes run past the outermost ones of the other family. */
export const EXTEND = 2500

export interface LineAxisParams {
  /** Widths of bays along each side, from the base point on. */
  lineAxisUp: number[]
  lineAxisDown: number[]
  lineAxisLeft: number[]
  lineAxisRight: number[]
  /** Between the two families, in degrees. */
  lineAxisAngle: number
}

/** An axis and the ends that it has of its own, seen along it. */
interface Place {
  offset: number
  isOnFirst: boolean
  isOnSecond: boolean
}

/** The first axis stands at the base point, so two bays have three. */
export const placesOf = (widths: readonly number[]): number[] => {
  const places = [0]
  for (const width of widths) places.push((places.at(-1) as number) + width)
  return widths.length ? places : []
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-4

/** Axes of both sides; those that stand on one line are one. */
function merged(first: readonly number[], second: readonly number[]): Place[] {
  const [a, b] = [placesOf(first), placesOf(second)]
  const alone = b.filter((offset) => !a.some((other) => isSame(other, offset)))
  return [
    ...a.map((offset) => ({ offset, isOnFirst: true, isOnSecond: b.some((other) => isSame(other, offset)) })),
    ...alone.map((offset) => ({ offset, isOnFirst: false, isOnSecond: true })),
  ]
}

/** Where an axis leaves the net: across all of it, or only up to the base line of the side that lacks it. */
function spanOf({ offset, isOnFirst, isOnSecond }: Place, places: readonly Place[], [from, to]: [number, number]) {
  const last = (side: 'isOnFirst' | 'isOnSecond') =>
    Math.max(-1, ...places.filter((place) => place[side]).map((place) => place.offset))
  const isWhole = (isOnFirst && isOnSecond) || (isOnFirst ? last('isOnSecond') : last('isOnFirst')) < offset
  if (isWhole) return [from - EXTEND, to + EXTEND]
  return isOnFirst ? [from + EXTEND / 2, to + EXTEND] : [from - EXTEND, to - EXTEND / 2]
}

/** A net about the origin: upright axes, and those that cross them. Axes of one family alone are `length` long. */
export class LineAxisUtil {
  private readonly upright: Place[]
  private readonly crossing: Place[]
  /** Of the crossing axes, from the level. */
  private readonly tilt: number

  constructor({ lineAxisUp, lineAxisDown, lineAxisLeft, lineAxisRight, lineAxisAngle }: LineAxisParams) {
    this.upright = merged(lineAxisUp, lineAxisDown)
    // Seen from the start of a crossing axis, its left end comes first.
    this.crossing = merged(lineAxisRight, lineAxisLeft)
    this.tilt = ((90 - lineAxisAngle) * Math.PI) / 180
  }

  get isNull(): boolean {
    return !this.upright.length && !this.crossing.length
  }
  get isTwoWay(): boolean {
    return this.upright.length > 0 && this.crossing.length > 0
  }
  get isOneWay(): boolean {
    return !this.isNull && !this.isTwoWay
  }

  toLineAxisJSON(base: Point, length = 0): GeoLine[] {
    const { upright, crossing, tilt } = this
    const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)]
    const range = (values: number[]): [number, number] =>
      values.length ? [Math.min(...values), Math.max(...values)] : [0, length]
    const at = (x: number, y: number) => ({ x: base.x + x, y: base.y + y })

    const lines = upright.map((place) => {
      const { offset } = place
      const [from, to] = spanOf(place, upright, range(crossing.map((other) => (other.offset + offset * sin) / cos)))
      return new GeoLine(at(offset, to), at(offset, from))
    })
    const across = crossing.map((place) => {
      const { offset } = place
      const [from, to] = spanOf(place, crossing, range(upright.map((other) => (other.offset + offset * sin) / cos)))
      const point = (way: number) => at(way * cos - offset * sin, way * sin + offset * cos)
      return new GeoLine(point(from), point(to))
    })
    return [...lines, ...across]
  }
}
