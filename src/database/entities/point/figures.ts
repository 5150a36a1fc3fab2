/*
 * Turns a point type code into an icon and into lines and circles that can be drawn, measured and
 * hit. One table gives the icon and the parts of a code, another the strokes of the straight
 * parts. figureCurves looks up the parts and sets them around a base point, and runOf turns a
 * curve into points to draw. A dot yields no curve, so callers ask hasDot and draw it themselves.
 */
import { IconEnum, type IconKind } from '#database/core/objects/enums.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Point } from '#geometry/base/types.ts'

/** The figures that stand for points. Codes 3 to 20 are the figures of the point style dialog. */
export const PointTypeEnum = { POINT: 1, BLANK: 2, CIRCLE_HATCH: 21 } as const

type Part = 'dot' | 'plus' | 'cross' | 'tick' | 'circle' | 'square'

/** Parts and icon by code. */
const figures: Record<number, readonly [icon: IconKind, ...parts: Part[]] | undefined> = {
  3: [IconEnum.levelAndVerticalLine, 'plus'],
  4: [IconEnum.twoSlantLine, 'cross'],
  5: [IconEnum.verticalLine, 'tick'],
  6: [IconEnum.pointAndCircle, 'dot', 'circle'],
  7: [IconEnum.circle, 'circle'],
  8: [IconEnum.circleAndLevelAndVerticalLine, 'circle', 'plus'],
  9: [IconEnum.circleAndTwoSlantLine, 'circle', 'cross'],
  10: [IconEnum.circleAndVerticalLine, 'circle', 'tick'],
  11: [IconEnum.pointAndRect, 'dot', 'square'],
  12: [IconEnum.rect, 'square'],
  13: [IconEnum.rectAndLevelAndVerticalLine, 'square', 'plus'],
  14: [IconEnum.rectAndTwoSlantLine, 'square', 'cross'],
  15: [IconEnum.rectAndVerticalLine, 'square', 'tick'],
  16: [IconEnum.pointAndRectAndCircle, 'dot', 'square', 'circle'],
  17: [IconEnum.rectAndCircle, 'square', 'circle'],
  18: [IconEnum.rectAndCircleAndLVLine, 'square', 'circle', 'plus'],
  19: [IconEnum.rectAndCircleAndTwoSlantLine, 'square', 'circle', 'cross'],
  20: [IconEnum.rectCircleVerticalLine, 'square', 'circle', 'tick'],
}

/**
 * Object keys are strings and are turned back into numbers; whole-number keys come in ascending
 * order, so the list runs from 3 to 20.
 */
export const figureTypes: readonly number[] = Object.keys(figures).map(Number)

/**
 * Codes outside the table, such as 1, 2 and 21, give undefined.
 */
export const figureIcon = (type: number): IconKind | undefined => figures[type]?.[0]

export const hasDot = (type: number): boolean => figures[type]?.includes('dot') ?? false

/** Straight strokes in units of half the figure's size. Circles and squares are half as large as the lines through them. */
const strokes: Partial<Record<Part, readonly (readonly [x1: number, y1: number, x2: number, y2: number])[]>> = {
  plus: [
    [-1, 0, 1, 0],
    [0, -1, 0, 1],
  ],
  cross: [
    [-1, -1, 1, 1],
    [-1, 1, 1, -1],
  ],
  tick: [[0, 0, 0, 0.5]],
  square: [
    [-0.5, -0.5, 0.5, -0.5],
    [0.5, -0.5, 0.5, 0.5],
    [0.5, 0.5, -0.5, 0.5],
    [-0.5, 0.5, -0.5, -0.5],
  ],
}

export type FigureCurve = GeoLine | GeoCircle

/** The lines and circles of a figure; `half` is half its size. */
export function figureCurves(type: number, half: number, { x, y }: Point): FigureCurve[] {
  // Scales an offset and moves it to the base point. With `half` 10 at (100, 50), the stroke from
  // (-1, 0) to (1, 0) runs from (90, 50) to (110, 50).
  const at = (dx: number, dy: number) => ({ x: x + dx * half, y: y + dy * half })
  // slice(1) drops the icon. The filled circle has no table entry and gets its circle here; other
  // codes without an entry have no parts, so the result is empty.
  const parts = type === PointTypeEnum.CIRCLE_HATCH ? ['circle' as const] : ((figures[type]?.slice(1) as Part[]) ?? [])
  return parts.flatMap((part): FigureCurve[] => {
    // The radius is a quarter of the full size: with `half` 10 it is 5, while the lines of a plus
    // reach out to 10.
    if (part === 'circle') return [new GeoCircle(x, y, half / 2)]
    // A dot has no strokes and ends up with the empty list.
    return (strokes[part] ?? []).map(([x1, y1, x2, y2]) => new GeoLine(at(x1, y1), at(x2, y2)))
  })
}

/**
 * The number of pieces matters for circles alone. A line is fully given by its two ends.
 */
export const runOf = (curve: GeoCurve, circlePieces: number): Point[] =>
  curve instanceof GeoCircle ? curve.getTessellationPoints(circlePieces) : curve.getEndPoints()
