import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'

/** How a hole is drawn, as its record says it. */
export const holeTypes = {
  /** Dashed edges of what runs on above it. */
  lintel: 'lintel',
  /** Crossed out as well: nothing goes through, such as a recess or a shaft. */
  crossed: 'crossed',
} as const

/** Ports of an opening whose block names none. */
export const holePorts = [
  { position: { x: -0.5, y: 0 }, connAngle: 180 },
  { position: { x: 0.5, y: 0 }, connAngle: 0 },
]

const straight = (y: number): Point[] => [
  { x: -0.5, y },
  { x: 0.5, y },
]
/** The faces of a wall in the opening's frame, each from left to right. */
export type Faces = readonly [lower: Point[], upper: Point[]]
const ofUnit: Faces = [straight(-0.5), straight(0.5)]

/** A hole that is 1 wide and 1 deep, or one with the faces of its wall. */
export function holeRecords(holeType: string | undefined, drawingRatio = 100, faces = ofUnit): TemplateRecord[] {
  const dashed = { lineType: 'DASHED', lineTypeScale: drawingRatio / 10 }
  const lines = (points: readonly Point[]) =>
    points.slice(1).map(({ x, y }, i) => ({
      typeName: ObjectNameEnum.Line,
      x1: points[i].x,
      y1: points[i].y,
      x2: x,
      y2: y,
      ...dashed,
    }))
  const [lower, upper] = faces
  const ends = (face: readonly Point[]) => [face[0], face[face.length - 1]]
  const [[a, b], [d, c]] = [ends(lower), ends(upper)]
  const cross = holeType === holeTypes.crossed ? [lines([a, c]), lines([b, d])] : []
  return [lines(lower), lines(upper), ...cross].flat()
}

/** A window above the height at which the plan is cut, 1 wide and 1 deep. */
export const HIGH_WINDOW = 'hight_window'
export const HIGH_WINDOW_DATA: readonly TemplateRecord[] = [-0.5, -0.15, 0.15, 0.5].map((y) => ({
  typeName: ObjectNameEnum.Line,
  x1: -0.5,
  y1: y,
  x2: 0.5,
  y2: y,
  color: 'ByBlock',
  lineType: 'DASHED',
  lineTypeScale: 10,
}))
