import type { LetterRun, LineTypeRecord } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, lerp } from '#geometry/base/vec.ts'
import { patternPeriod, wayAlong } from '../lines/dashes.ts'

/** A line with more repeats has its texts too close to be read. */
const MAX_TEXTS = 1000
const DEFAULT_HEIGHT = 2.5

/** Level lines are read from the left, upright ones from below. */
const isUpsideDown = (from: Point, to: Point): boolean => {
  const slack = 1e-6 * Math.abs(to.y - from.y)
  return to.x < from.x - slack || (to.x <= from.x + slack && to.y < from.y)
}

export const lineTypeHasText = (lineType: LineTypeRecord | undefined): boolean =>
  Boolean(lineType?.shapeItems.some((item) => item.text))

/** The texts that a line type writes where their element ends, turned with the line but never upside down. */
export function lineTypeLetters(runs: readonly (readonly Point[])[], lineType: LineTypeRecord, scale = 1): LetterRun[] {
  const period = patternPeriod(lineType, scale)
  if (!period || !lineTypeHasText(lineType)) return []
  return runs.flatMap((points) => lettersAlong(points, wayAlong(points, lineType, period), lineType, scale))
}

/** `way` is how far along the run each point is, in patterns. */
export function lettersAlong(
  points: readonly Point[],
  way: readonly number[] | undefined,
  lineType: LineTypeRecord,
  scale: number,
): LetterRun[] {
  const letters: LetterRun[] = []
  const end = way?.at(-1) ?? 0
  if (!way || end - way[0] > MAX_TEXTS) return letters
  const total = lineType.shapeItems.reduce((sum, item) => sum + Math.abs(item.dashLength), 0)
  let at = 0
  for (const item of lineType.shapeItems) {
    at += Math.abs(item.dashLength)
    if (!item.text) continue
    const share = at / total
    for (let n = Math.ceil(way[0] - share); n + share < end; n++) {
      const i = way.findIndex((w) => w > n + share) - 1
      const from = points[i]
      const to = points[i + 1]
      const place = lerp(from, to, (n + share - way[i]) / (way[i + 1] - way[i]))
      const size = (item.fontSize || DEFAULT_HEIGHT) * (item.scale || 1) * scale
      const length = isUpsideDown(from, to) ? -distance(from, to) : distance(from, to)
      const matrix = new Matrix((to.x - from.x) / length, (to.y - from.y) / length)
      matrix.c = -matrix.b
      matrix.d = matrix.a
      const offset = matrix.apply({ x: (item.offset?.x ?? 0) * scale, y: (item.offset?.y ?? 0) * scale })
      matrix.translate(place.x + offset.x, place.y + offset.y)
      letters.push({ text: item.text, fontFamily: item.style ?? '', size, matrix })
    }
  }
  return letters
}
