import { bboxToRect, getBboxFromPoints, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'

/** Where the drawing lies on the canvas: transforms from drawing units, y up, to canvas pixels, y down. */

/** Pixels per drawing unit between which the wheel may zoom. */
export const CANVAS_SCALE_LOW = 1e-6
export const CANVAS_SCALE_UP = 1e4
/** Pixels that a fitted region leaves free on every side: the command line lies over the lower edge. */
const FIT_MARGIN = 36
/** Less on small canvases, such as those in panels. These have no command line. */
const FIT_MARGIN_SHARE = 0.05
const MIN_HEIGHT_WITH_COMMAND_LINE = 240

export interface CanvasSize {
  width: number
  height: number
}

export const scaleOf = (m: MatrixRecord): number => Matrix.calcScaleValue(m)

export function zoomAbout(m: MatrixRecord, factor: number, pixel?: Point): Matrix {
  const next = Matrix.create(m)
  if (!pixel) return next.scale(factor)
  return next.translate(-pixel.x, -pixel.y).scale(factor).translate(pixel.x, pixel.y)
}

export interface ScaleLimits {
  low?: number
  up?: number
}

/** Whether a zoom would leave the limits; the way back is always open. */
export function passesLimit(scale: number, factor: number, limits: ScaleLimits = {}): boolean {
  if (factor < 1) return scale < CANVAS_SCALE_LOW || Boolean(limits.low && scale < limits.low)
  if (factor > 1) return scale > CANVAS_SCALE_UP || Boolean(limits.up && scale > limits.up)
  return false
}

/** Fits a rectangle into the canvas and centres it, on the drawing as it is turned by `twist` (radians). */
export function fitRect(rect: Rect, canvas: CanvasSize, twist = 0): Matrix {
  const turn = new Matrix().rotate(-twist)
  const box: Bbox = { minX: rect.x, minY: rect.y - rect.height, maxX: rect.x + rect.width, maxY: rect.y }
  const { x, y, width, height } = bboxToRect(twist ? transformBbox(box, turn) : box)
  const side = Math.min(FIT_MARGIN, FIT_MARGIN_SHARE * Math.min(canvas.width, canvas.height))
  const edge = canvas.height < MIN_HEIGHT_WITH_COMMAND_LINE ? side : FIT_MARGIN
  const ratio = (pixels: number, length: number, margin: number) => {
    const value = (pixels - 2 * margin) / (length || pixels)
    return Number.isFinite(value) ? value : 1
  }
  const scale = Math.min(ratio(canvas.width, width, side), ratio(canvas.height, height, edge))
  return turn
    .scale(scale, -scale)
    .translate(canvas.width / 2 - (x + width / 2) * scale, canvas.height / 2 + (y - height / 2) * scale)
}

/** The same scales and the same place of the drawing origin, turned by `twist`. */
export function withTwist(m: MatrixRecord, twist: number, upright = true): Matrix {
  const sx = Math.hypot(m.a, m.b)
  const sy = Math.hypot(m.c, m.d)
  return new Matrix(sx, 0, 0, upright ? -sy : sy).rotate(twist).translate(m.tx, m.ty)
}

/** Puts a drawing point in the middle of the canvas. */
export function centerOn(m: MatrixRecord, point: Point, canvas: CanvasSize, factor = 1): Matrix {
  const next = Matrix.create(m).scale(factor)
  const at = next.apply(point)
  return next.translate(canvas.width / 2 - at.x, canvas.height / 2 - at.y)
}

/** The part of the drawing that the canvas shows. */
export function visibleBox(m: MatrixRecord, { width, height }: CanvasSize): Bbox {
  const back = Matrix.create(m).inverse()
  const corners = [
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ]
  return getBboxFromPoints(corners.map((p) => back.apply(p)))
}

/**
 * What an empty drawing shows: a landscape sheet, widened to the proportions of the canvas. At 1:100 that is what fits
 * on the sheet.
 */
export function emptyDrawingBox({ width, height }: CanvasSize, drawingRatio = 1): Bbox {
  const [sheetWidth, sheetHeight] = [297 * drawingRatio, 210 * drawingRatio]
  const box = { minX: 0, minY: 0, maxX: sheetWidth, maxY: sheetHeight }
  if (!width || !height) return box
  if (width / sheetWidth > height / sheetHeight) box.maxX = (width * sheetHeight) / height
  else box.maxY = (height * sheetWidth) / width
  return box
}
