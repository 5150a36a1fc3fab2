/** Points, boxes and curves as plain records. Lengths are drawing units, y points up, angles are radians unless said. */

export interface Point {
  x: number
  y: number
}

/** Axis-aligned box; all four bounds 0 stand for no extent. */
export interface Bbox {
  minX: number
  minY: number
  maxX: number
  maxY: number
}

/** `x` and `y` are the top left corner; `height` runs downwards; `angle` turns the rectangle about that corner. */
export interface Rect extends Point {
  width: number
  height: number
  angle?: number
}

export interface LineRecord {
  x1: number
  y1: number
  x2: number
  y2: number
}

export interface CircleRecord {
  cx: number
  cy: number
  radius: number
}

/** `isSweep` is true when the arc runs clockwise from start to end. */
export interface ArcRecord {
  start: Point
  end: Point
  radius: number
  isLargeArc: boolean
  isSweep: boolean
}

/** The same for rays, which begin at `basePoint`, and construction lines, which run through it. */
export interface RayRecord {
  basePoint: Point
  /** Length 1. */
  unitDir: Point
}

/** `angle` is the direction of the axis of `rx`. */
export interface EllipseRecord {
  cx: number
  cy: number
  rx: number
  ry: number
  angle?: number
}

/** Its centre follows from all fields; `isSweep` is true when the arc runs clockwise from start to end. */
export interface EllipseArcRecord {
  start: Point
  end: Point
  rx: number
  ry: number
  isLargeArc: boolean
  isSweep: boolean
  angle?: number
}

export interface PolylineLineItem {
  type: 'line'
  startPoint: Point
  endPoint: Point
  startWidth: number
  endWidth: number
}

export interface PolylineArcItem extends Omit<PolylineLineItem, 'type'> {
  type: 'arc'
  radius: number
  isLargeArc: boolean
  isSweep: boolean
}

export type PolylineItem = PolylineLineItem | PolylineArcItem

/** Affine transform: x' = a·x + c·y + tx, y' = b·x + d·y + ty. */
export interface MatrixRecord {
  a: number
  b: number
  c: number
  d: number
  tx: number
  ty: number
}

export interface SnapResult {
  snapPos: Point
  minDist: number
  minIndex?: number
}
