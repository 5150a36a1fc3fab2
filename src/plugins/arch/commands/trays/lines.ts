import type { LineRecord, PolylineItem, Rect } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'

/** How the lines of a layout of trays lie to each other. Lengths are drawing units, angles radians. */

const SAME_WIDTH = 0.01
const LEAST_WIDTH = 1.01
const SAME_PLACE = 0.2
const SAME_ANGLE = 0.01

interface Path {
  dataArray(): readonly PolylineItem[]
}

/** Whether a polyline draws a tray by its width, which is the same everywhere. */
export function haveWidthPolyline(polyline: Path): boolean {
  const items = polyline.dataArray()
  const width = items[0]?.startWidth ?? 0
  return items.every(
    ({ startWidth = 0, endWidth = 0 }) =>
      Math.abs(startWidth - endWidth) <= SAME_WIDTH &&
      startWidth >= LEAST_WIDTH &&
      Math.abs(startWidth - width) <= SAME_WIDTH,
  )
}

export const getPolyLineGeoEntities = (polyline: Path): Axis[] =>
  polyline.dataArray().map(GeoPolyline.polylineItemToGeo)

/** The shared area of two rectangles that hang down from their upper left corners. */
export function overlapRect(a: Rect, b: Rect): number {
  const width = a.width + b.width - (Math.max(a.x + a.width, b.x + b.width) - Math.min(a.x, b.x))
  const height = a.height + b.height - (Math.max(a.y, b.y) - Math.min(a.y - a.height, b.y - b.height))
  return width > 0 && height > 0 ? width * height : 0
}

/** Of lines on one place only the last stays in the list. */
export function filterSameLine(lines: LineRecord[]): void {
  const keys = ['x1', 'y1', 'x2', 'y2'] as const
  const isRepeated = (line: LineRecord, i: number) => {
    for (let k = i + 1; k < lines.length; k++)
      if (keys.every((key) => Math.abs(lines[k][key] - line[key]) <= SAME_PLACE)) return true
    return false
  }
  const kept = lines.filter((line, i) => !isRepeated(line, i))
  lines.splice(0, lines.length, ...kept)
}

/** From left to right, and upright lines upwards. */
export function createGeoLine(x1: number, y1: number, x2: number, y2: number): GeoLine {
  const isTurned = Math.abs(x1 - x2) < SAME_PLACE ? y2 < y1 : x2 < x1
  const [from, to] = [
    { x: x1, y: y1 },
    { x: x2, y: y2 },
  ]
  return isTurned ? new GeoLine(to, from) : new GeoLine(from, to)
}

type ByAngle = ReadonlyMap<string, unknown>

/** Also the opposite direction. */
export function findParallelAngle(angle: number, lines: ByAngle): string | undefined {
  for (const key of lines.keys()) {
    const turn = Math.abs(Number(key) - angle) % Math.PI
    if (Math.min(turn, Math.PI - turn) < SAME_ANGLE) return key
  }
  return undefined
}

/** The first at a right angle. Further turns by right angles count as well. */
export function findVerticalAngle(angle: number, lines: ByAngle): string | undefined {
  const right = Math.PI / 2
  for (const key of lines.keys()) {
    const turn = Math.abs(Number(key) - angle)
    const rest = turn % right
    const isRight = Math.abs(turn - right) <= SAME_ANGLE
    if (turn >= SAME_ANGLE && (isRight || (turn > right && (rest < SAME_ANGLE || right - rest <= SAME_ANGLE))))
      return key
  }
  return undefined
}
