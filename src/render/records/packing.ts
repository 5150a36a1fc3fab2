import type { Point } from '#geometry/base/types.ts'

const isPoint = (value: unknown): value is Point => {
  const { x, y } = (value ?? {}) as Partial<Point>
  return typeof x === 'number' && typeof y === 'number' && Object.keys(value as object).length === 2
}

/** Lists of points become rows of numbers: a third of the size, and read much sooner. */
export function pack(value: unknown): unknown {
  if (Array.isArray(value)) {
    if (!value.length || !value.every(isPoint)) return value.map(pack)
    const row = new Float64Array(2 * value.length)
    for (let i = 0; i < value.length; i++) row.set([value[i].x, value[i].y], 2 * i)
    return row
  }
  if (typeof value !== 'object' || value === null) return value
  const packed: Record<string, unknown> = {}
  for (const [key, part] of Object.entries(value)) if (part !== undefined) packed[key] = pack(part)
  return packed
}

/** Files give rows of numbers back as bytes. The record itself is changed: nobody else holds it. */
export function unpack(value: unknown): unknown {
  if (typeof value !== 'object') return value
  if (value === null) return undefined
  if (ArrayBuffer.isView(value)) return unpackPoints(value)
  const fields = value as Record<string, unknown>
  for (const key in fields) if (typeof fields[key] === 'object') fields[key] = unpack(fields[key])
  return value
}

function unpackPoints({ buffer, byteOffset, byteLength }: ArrayBufferView): Point[] {
  const row = new DataView(buffer, byteOffset, byteLength)
  const points: Point[] = []
  for (let i = 0; i < byteLength; i += 16) points.push({ x: row.getFloat64(i, true), y: row.getFloat64(i + 8, true) })
  return points
}
