/*
 * Reads the two ends of a straight object from its record, trying one form of storage after
 * another, and writes new ends into a copy of the record.
 */
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { endsOf, type Ends, withEnds } from './joinedLines.ts'

/** Where a straight thing begins and ends, in whichever form its kind notes that: a wall, a duct, a pipe, a plain line. */
export function lineIn(record: ObjectAttrs | undefined): Ends | undefined {
  const { x1, y1, x2, y2, customedProps } = record ?? {}
  if (typeof x1 === 'number' && typeof x2 === 'number')
    return [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
  const { pipeItem, points } = customedProps ?? {}
  const { type, startPoint, endPoint } = pipeItem ?? {}
  if (type === 'line' && startPoint && endPoint) return [startPoint, endPoint]
  // Three points, say, are no straight line: `endsOf` then finds nothing unless `start` and `end`
  // are there too.
  return !pipeItem && points?.length === 2 ? [points[0], points[1]] : endsOf(record)
}

export function withLine(record: ObjectAttrs, ends: Ends): ObjectAttrs {
  const [start, end] = ends
  const { customedProps } = record
  if (typeof record.x1 === 'number') return { ...record, x1: start.x, y1: start.y, x2: end.x, y2: end.y }
  if (!customedProps?.points) return withEnds(record, ends)
  // `lineIn` prefers the ends in `pipeItem` to `points`, so both must change together. Points in
  // between are dropped.
  const pipeItem = customedProps.pipeItem && { ...customedProps.pipeItem, startPoint: start, endPoint: end }
  return { ...record, customedProps: { ...customedProps, ...(pipeItem && { pipeItem }), points: [start, end] } }
}
