/** Stored records of plain shapes, in millimetres. */

export type Pt = readonly [x: number, y: number]

/** A piece of a drawing: type name, layer name and attributes. */
export interface Piece {
  type: 'line' | 'arc' | 'circle' | 'polylinePlus'
  layer: string
  attrs: Record<string, unknown>
}

const point = ([x, y]: Pt) => ({ x, y })

export const line = (layer: string, [x1, y1]: Pt, [x2, y2]: Pt, more = {}): Piece => ({
  type: 'line',
  layer,
  attrs: { x1, y1, x2, y2, ...more },
})

export const circle = (layer: string, [cx, cy]: Pt, radius: number): Piece => ({
  type: 'circle',
  layer,
  attrs: { cx, cy, radius },
})

/** A quarter turn or less. The stored sense of an arc is true for counter-clockwise. */
export const arc = (layer: string, start: Pt, end: Pt, radius: number, counterClockwise: boolean): Piece => ({
  type: 'arc',
  layer,
  attrs: { start: point(start), end: point(end), radius, isLargeArc: false, isSweep: counterClockwise },
})

/** A corner of a polyline; with a radius, a counter-clockwise arc leads from it to the next. */
export type Corner = readonly [x: number, y: number, radius?: number]

interface PolylineOptions {
  /** Of the drawn band, in drawing units. */
  width?: number
  closed?: boolean
  [attribute: string]: unknown
}

export function polyline(layer: string, corners: Corner[], options: PolylineOptions = {}): Piece {
  const { width = 0, closed = false, ...more } = options
  const ends = closed ? [...corners.slice(1), corners[0]] : corners.slice(1)
  const dataArray = ends.map(([x, y], i) => {
    const [startX, startY, radius] = corners[i]
    const ends = { startPoint: { x: startX, y: startY }, endPoint: { x, y }, startWidth: width, endWidth: width }
    // Inside polylines the sense is true for clockwise.
    return radius ? { type: 'arc', ...ends, radius, isLargeArc: false, isSweep: false } : { type: 'line', ...ends }
  })
  return { type: 'polylinePlus', layer, attrs: { dataArray, closed, ...more } }
}

export const box = (layer: string, [x, y]: Pt, width: number, height: number): Piece =>
  polyline(
    layer,
    [
      [x, y],
      [x + width, y],
      [x + width, y + height],
      [x, y + height],
    ],
    { closed: true },
  )

export const roundedBox = (layer: string, [x, y]: Pt, width: number, height: number, radius: number): Piece =>
  polyline(
    layer,
    [
      [x + radius, y],
      [x + width - radius, y, radius],
      [x + width, y + radius],
      [x + width, y + height - radius, radius],
      [x + width - radius, y + height],
      [x + radius, y + height, radius],
      [x, y + height - radius],
      [x, y + radius, radius],
    ],
    { closed: true },
  )
