import type { StoredTypeName } from '#common/objectTypes.ts'
import type { Box, Pt } from './regions.ts'

/** Stored records of plain shapes and texts, in drawing units. */

/** An entity that has no layer yet. */
export interface Shape {
  type: StoredTypeName
  [attribute: string]: unknown
}

export const point = ([x, y]: Pt) => ({ x, y })

export const line = ([x1, y1]: Pt, [x2, y2]: Pt, more: object = {}): Shape => ({
  type: 'line',
  x1,
  y1,
  x2,
  y2,
  ...more,
})

export const circle = ([cx, cy]: Pt, radius: number, more: object = {}): Shape => ({
  type: 'circle',
  cx,
  cy,
  radius,
  ...more,
})

/** A quarter turn or less, counter-clockwise. */
export const arc = (start: Pt, end: Pt, radius: number): Shape => ({
  type: 'arc',
  start: point(start),
  end: point(end),
  radius,
  isLargeArc: false,
  isSweep: true,
})

/** A corner of a polyline; with a radius, a counter-clockwise arc leads from it to the next. */
export type Corner = readonly [x: number, y: number, radius?: number]

interface PolylineOptions {
  /** Of the drawn band, in drawing units. */
  width?: number
  closed?: boolean
  [attribute: string]: unknown
}

export function polyline(
  corners: readonly Corner[],
  { width = 0, closed = false, ...more }: PolylineOptions = {},
): Shape {
  const targets = closed ? [...corners.slice(1), corners[0]] : corners.slice(1)
  const dataArray = targets.map(([x, y], i) => {
    const [startX, startY, radius] = corners[i]
    const ends = { startPoint: { x: startX, y: startY }, endPoint: { x, y }, startWidth: width, endWidth: width }
    // Inside polylines the sense is true for clockwise.
    return radius ? { type: 'arc', ...ends, radius, isLargeArc: false, isSweep: false } : { type: 'line', ...ends }
  })
  return { type: 'polylinePlus', dataArray, closed, ...more }
}

export const outline = (corners: readonly Corner[], more: object = {}): Shape =>
  polyline(corners, { ...more, closed: true })

export const rectangle = ({ x, y }: Box, more: object = {}): Shape =>
  outline(
    [
      [x[0], y[0]],
      [x[1], y[0]],
      [x[1], y[1]],
      [x[0], y[1]],
    ],
    more,
  )

export const roundedRectangle = ({ x: [x1, x2], y: [y1, y2] }: Box, radius: number): Shape =>
  outline([
    [x1 + radius, y1],
    [x2 - radius, y1, radius],
    [x2, y1 + radius],
    [x2, y2 - radius, radius],
    [x2 - radius, y2],
    [x1 + radius, y2, radius],
    [x1, y2 - radius],
    [x1, y1 + radius, radius],
  ])

/** A line, circle, arc or polyline somewhere else, after a turn about the origin. */
export function moved(shape: Shape, [x, y]: Pt, degrees = 0): Shape {
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)].map((value) => Math.round(value * 1e9) / 1e9)
  const place = (a: number, b: number): Pt => [x + a * cos - b * sin, y + a * sin + b * cos]
  const carry = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(carry)
    if (typeof value !== 'object' || value === null) return value
    const all = Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, carry(inner)]))
    for (const [first, second] of [
      ['x', 'y'],
      ['x1', 'y1'],
      ['x2', 'y2'],
      ['cx', 'cy'],
    ])
      if (first in all) [all[first], all[second]] = place(all[first] as number, all[second] as number)
    return all
  }
  return carry(shape) as Shape
}

// ----- hatches -----

export interface Fill {
  pattern: string
  scale?: number
  /** Radians. */
  angle?: number
  origin?: Pt
  [attribute: string]: unknown
}

/** Loops of closed shapes, the outer one first. */
export const hatch = (
  loops: readonly Shape[],
  { pattern, scale = 1, angle = 0, origin = [0, 0], ...more }: Fill,
): Shape => ({
  type: 'hatch',
  pathGraphics: JSON.stringify(loops.map(({ type, ...attrs }) => [{ typeName: type, ...attrs }])),
  patternName: pattern,
  patternScale: scale,
  patternAngle: angle,
  originPoint: point(origin),
  solidFill: pattern === 'SOLID',
  ...more,
})

// ----- texts -----

export interface Run {
  insert: string
  attributes?: Record<string, unknown>
}

export const runs = (content: string | readonly Run[]): string =>
  JSON.stringify(typeof content === 'string' ? [{ insert: content }] : content)

interface TextOptions {
  align?: 'start' | 'middle' | 'end'
  /** Which edge stands at the position: 1 the lower one, 2 the middle, 3 the upper one. */
  edge?: 1 | 2 | 3
  [attribute: string]: unknown
}

export const text = (
  at: Pt,
  height: number,
  content: string | readonly Run[],
  { align = 'start', edge = 1, ...more }: TextOptions = {},
): Shape => ({
  type: 'multiText',
  position: point(at),
  fontSize: height,
  delta: runs(content),
  alignment: align,
  verticalMode: edge,
  ...more,
})

/** A text of a block that every reference fills in. */
export const field = (
  name: string,
  at: Pt,
  height: number,
  { align = 'start', edge = 1, ...more }: TextOptions = {},
): Shape => ({
  type: 'annotation',
  name,
  format: name,
  position: point(at),
  fontSize: height,
  alignment: align,
  verticalMode: edge,
  ...more,
})
