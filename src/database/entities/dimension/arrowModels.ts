import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, pointTowards, transform } from '#geometry/base/vec.ts'

/**
 * What stands at the ends of dimension lines and leaders. Each shape is one long, has its tip in the origin and points
 * to the right, so the line that it ends comes from the left.
 */

type Stroke =
  | { points: Point[]; closed?: boolean; width?: number }
  | { center: Point; radius: number }
  | { start: Point; end: Point; radius: number; clockwise: boolean }

type ArrowPart = Stroke & { filled?: boolean }

export interface ArrowShape {
  parts: ArrowPart[]
  /** How much of the dimension line it takes up. Ticks stand across it and leave all of it to the text. */
  length: number
  /** Where the line ends, seen from the tip: open shapes aren't crossed by it. */
  lineEnd: number
}

const p = (x: number, y: number): Point => ({ x, y })

/** Three times as long as it is wide. */
const HEAD = [p(0, 0), p(-1, 1 / 6), p(-1, -1 / 6)]
const SQUARE = [p(0.5, 0.5), p(-0.5, 0.5), p(-0.5, -0.5), p(0.5, -0.5)]
const BASE_TRIANGLE = [p(0, 0.577), p(-1, 0), p(0, -0.577)]
const ACROSS = [p(-0.5, -0.5), p(0.5, 0.5)]

const open = (x: number, y: number): ArrowPart => ({ points: [p(x, y), p(0, 0), p(x, -y)] })
const ring = (radius: number, filled = false): ArrowPart => ({ center: p(0, 0), radius, filled })
const outline = (points: Point[], filled = false): ArrowPart => ({ points, closed: true, filled })

const shape = (parts: ArrowPart[], length = 1, lineEnd = 0): ArrowShape => ({ parts, length, lineEnd })

/** By the names that styles store. Names that aren't here are those of blocks. */
export const arrowShapes: Readonly<Record<string, ArrowShape>> = {
  closedFilled: shape([outline(HEAD, true)]),
  closedBlank: shape([outline(HEAD)], 1, 1),
  closed: shape([outline(HEAD)]),
  semiClosedFilled: shape([outline([p(0, 0), p(-1, 1 / 6), p(-1, 0)], true)]),
  dot: shape([ring(0.5, true)], 0.5),
  architecturalTick: shape([{ points: ACROSS, width: 0.15 }], 0),
  oblique: shape([{ points: ACROSS }], 0),
  open: shape([open(-1, 1 / 6)]),
  open30: shape([open(-1, Math.tan(Math.PI / 12))]),
  rightAngle: shape([open(-0.5, 0.5)], 0.5),
  originIndicator: shape([ring(0.5)], 0.5),
  originIndicator2: shape([ring(0.5), ring(0.25)], 0.5, 0.5),
  dotSmall: shape([ring(0.25, true)], 0.25),
  dotBlank: shape([ring(0.5)], 0.5, 0.5),
  dotSmallBlank: shape([ring(0.25)], 0.25, 0.25),
  box: shape([outline(SQUARE)], 0.5, 0.5),
  boxFilled: shape([outline(SQUARE, true)], 0.5),
  datumTriangle: shape([outline(BASE_TRIANGLE)], 1, 1),
  datumTriangleFilled: shape([outline(BASE_TRIANGLE, true)]),
  integral: shape(
    [
      { start: p(0, 0), end: p(0.45, 0.45), radius: 0.455, clockwise: true },
      { start: p(0, 0), end: p(-0.45, -0.45), radius: 0.455, clockwise: true },
    ],
    0,
  ),
  none: shape([], 0),
}

const DEFAULT_ARROW = 'closedFilled'

/** The values that a style may name for its ends. */
export const arrowNames: readonly string[] = Object.keys(arrowShapes)

/** Blocks are taken to be as long as they are placed large. */
const blockShape = shape([])
const isListed = (name: string) => Object.hasOwn(arrowShapes, name)
export const arrowShape = (name: string = DEFAULT_ARROW): ArrowShape =>
  isListed(name) ? arrowShapes[name] : blockShape

export interface ArrowPlace {
  tip: Point
  /** Radians. */
  angle: number
  size: number
}

export interface ArrowRecord {
  typeName: string
  attrs: EntityAttrs
}

function matrixOf({ tip, angle, size }: ArrowPlace): MatrixRecord {
  const [cos, sin] = [Math.cos(angle) * size, Math.sin(angle) * size]
  return { a: cos, b: sin, c: -sin, d: cos, tx: tip.x, ty: tip.y }
}

function recordOf(part: ArrowPart, { place, matrix }: { place: ArrowPlace; matrix: MatrixRecord }): ArrowRecord {
  if ('center' in part) {
    const { x, y } = transform(part.center, matrix)
    return { typeName: ObjectNameEnum.Circle, attrs: { cx: x, cy: y, radius: part.radius * place.size } }
  }
  if ('start' in part) {
    const [start, end] = [transform(part.start, matrix), transform(part.end, matrix)]
    const attrs = { start, end, radius: part.radius * place.size, isLargeArc: false, isSweep: part.clockwise }
    return { typeName: ObjectNameEnum.Arc, attrs }
  }
  const points = part.points.map((point) => transform(point, matrix))
  const width = (part.width ?? 0) * place.size
  if (points.length === 2 && !width) {
    const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = points
    return { typeName: ObjectNameEnum.Line, attrs: { x1, y1, x2, y2 } }
  }
  const closed = part.closed ?? false
  const dataArray = GeoPolyline.fromPoints(points, closed).dataArray
  for (const item of dataArray) Object.assign(item, { startWidth: width, endWidth: width })
  return { typeName: ObjectNameEnum.PolylinePlus, attrs: { closed, dataArray } }
}

function filledRecord({ typeName, attrs }: ArrowRecord): ArrowRecord {
  const pathGraphics = JSON.stringify([[{ ...attrs, typeName }]])
  return { typeName: ObjectNameEnum.Hatch, attrs: { patternName: 'SOLID', solidFill: true, pathGraphics } }
}

/** The records of an arrowhead in its place; nothing for a name that is a block's. */
export function arrowRecords(name: string | undefined, place: ArrowPlace): ArrowRecord[] {
  if (!(place.size > 0)) return []
  const placed = { place, matrix: matrixOf(place) }
  return arrowShape(name).parts.map((part) => {
    const record = recordOf(part, placed)
    return part.filled ? filledRecord(record) : record
  })
}

function blockOf(drawing: DbDrawing, name: string | undefined): string | undefined {
  if (!name || isListed(name)) return undefined
  return drawing.extracts.find((block) => block.selId === name || block.attrs.name === name)?.selId
}

const blockReference = (
  drawing: DbDrawing,
  extractId: string,
  position: Point,
  sizes: Point,
  rotate: number,
  style: EntityAttrs,
) =>
  drawing.createTempEntity(ObjectNameEnum.BlockReference, {
    ...style,
    extractId,
    position,
    sx: sizes.x,
    sy: sizes.y,
    rotate,
  })

/** An arrowhead in its place, from the table or a block of the drawing. A name that nobody knows gives nothing. */
export function arrowEntities(
  drawing: DbDrawing,
  name: string | undefined,
  place: ArrowPlace,
  style: EntityAttrs = {},
): DbEntity[] {
  const extractId = blockOf(drawing, name)
  if (!extractId)
    return arrowRecords(name, place).map(({ typeName, attrs }) =>
      drawing.createTempEntity(typeName, { ...attrs, ...style }),
    )
  if (!(place.size > 0)) return []
  const sizes = { x: place.size, y: place.size }
  return [blockReference(drawing, extractId, place.tip, sizes, toDegree(place.angle), style)]
}

/** The tip of an arrowhead and where its back stands, for one at the start of a curve. */
export function arrowAlong([tip, ...rest]: readonly Point[], size: number): Point[] {
  const back = rest.find((point) => distance(tip, point) >= size) ?? rest.at(-1)
  return back ? [tip, back] : []
}

/** The points of a line that begins behind the arrowhead at its first point: open shapes aren't crossed. */
export function behindArrow(points: readonly Point[], name: string | undefined, size: number): Point[] {
  const [tip, next] = points
  const free = arrowShape(name).lineEnd * size
  if (!free || !next || distance(tip, next) <= free) return [...points]
  return [pointTowards(tip, next, free), ...points.slice(1)]
}

/**
 * For callers that place the entities themselves: shapes of the table come one long at the origin, to be turned, scaled
 * and moved; a block comes in its place. The rotation is in degrees.
 */
export function getArrowModel(
  name: string | undefined,
  drawing: DbDrawing,
  position: Point,
  width: number,
  height: number,
  rotate: number,
  color?: string,
  layerId?: string,
): DbEntity[] {
  const style = { ...(color && { color }), ...(layerId && { layerId }) }
  const extractId = blockOf(drawing, name)
  if (extractId) return [blockReference(drawing, extractId, position, { x: width, y: height }, rotate, style)]
  return arrowEntities(drawing, name, { tip: p(0, 0), angle: 0, size: 1 }, style)
}
