import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { bboxToRect, boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { clamp } from '#geometry/base/vec.ts'
import { ZoneObjColor } from '../../shared/names.ts'
import type { Placed } from '../shared/archCmd.ts'

/** Of a finding, in heights of its letters. */
const DISTANCE = 3
const LINE_WIDTH = 30

/** Codes such as "%%c" stand in a text for signs; here they are what somebody has written. */
const literal = (text: string): string => text.replaceAll('%%', '%%%%%%')

export interface Look {
  fontSize: number
  /** Degrees. */
  rotate: number
  textStyleId: string
}

/** Up to the right first, then round. */
const sides = [
  [1, 1],
  [1, 0],
  [0, 1],
  [-1, 1],
  [-1, 0],
  [1, -1],
  [0, -1],
  [-1, -1],
]
const MOST_RINGS = 30

/** Beside the point, where it covers nothing: nearer places come first. Without one, above all findings in the way. */
export function placeFinding(
  { x, y }: Point,
  own: Bbox,
  gap: number,
  taken: readonly Bbox[],
  isEmpty: (box: Bbox) => boolean,
): Bbox {
  const [width, height] = [own.maxX - own.minX, own.maxY - own.minY]
  const at = (minX: number, minY: number): Bbox => ({ minX, minY, maxX: minX + width, maxY: minY + height })
  const beside = (from: number, size: number, side: number, far: number) =>
    side > 0 ? from + far : side < 0 ? from - far - size : from - size / 2
  for (let ring = 1; ring <= MOST_RINGS; ring++)
    for (const [dx, dy] of sides) {
      const box = at(beside(x, width, dx, ring * gap), beside(y, height, dy, ring * gap))
      if (!taken.some((other) => boxesMeet(box, other)) && isEmpty(box)) return box
    }
  let box = at(x + gap, y + gap)
  for (const other of taken.toSorted((a, b) => a.minY - b.minY))
    if (boxesMeet(box, other)) box = at(box.minX, other.maxY + gap / 2)
  return box
}

/** A text, the line from there to its point, and where the text stands. */
export function buildFinding(
  drawing: DbDrawing,
  text: string,
  point: Point,
  { fontSize, ...look }: Look,
  taken: readonly Bbox[],
): { records: Placed[]; box: Bbox } {
  const color = ZoneObjColor.broken
  const record = {
    ...{ typeName: ObjectNameEnum.MultiText, delta: deltaOf(literal(text)), fontSize, ...look, color },
    width: LINE_WIDTH * fontSize,
  }
  const own = drawing.createTempEntity<DbEntity>(record.typeName, { ...record, position: { x: 0, y: 0 } }).bbox()
  const isEmpty = (place: Bbox) => {
    const rect = bboxToRect(place)
    return !drawing.searchEntities(place).some((entity) => entity.visible && entity.isIntersectedWith(rect))
  }
  const box = placeFinding(point, own, DISTANCE * fontSize, taken, isEmpty)
  const position = { x: box.minX - own.minX, y: box.minY - own.minY }
  const end = { x: clamp(point.x, box.minX, box.maxX), y: clamp(point.y, box.minY, box.maxY) }
  const line = { typeName: ObjectNameEnum.Line, x1: point.x, y1: point.y, x2: end.x, y2: end.y, color }
  return { records: [{ ...record, position }, line], box }
}
