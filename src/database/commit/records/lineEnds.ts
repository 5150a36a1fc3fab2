import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { endsOf, type Ends, withEnds } from './joinedLines.ts'

/** Where a straight thing begins and ends, also when it is a plain line. */
export function lineIn(record: ObjectAttrs | undefined): Ends | undefined {
  const { x1, y1, x2, y2 } = record ?? {}
  if (typeof x1 !== 'number' || typeof x2 !== 'number') return endsOf(record)
  return [
    { x: x1, y: y1 },
    { x: x2, y: y2 },
  ]
}

export function withLine(record: ObjectAttrs, ends: Ends): ObjectAttrs {
  const [start, end] = ends
  if (typeof record.x1 !== 'number') return withEnds(record, ends)
  return { ...record, x1: start.x, y1: start.y, x2: end.x, y2: end.y }
}
