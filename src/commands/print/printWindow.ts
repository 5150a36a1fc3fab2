import type { DbEntity } from '#database/core/objects/entity.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { distance, transform } from '#geometry/base/vec.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'

/** `y` is the upper edge, and the corner (x, y) the point about which it is turned. */
export type WindowSize = Pick<Rect, 'x' | 'y' | 'width' | 'height'>

export interface PrintWindow {
  windowSize: WindowSize
  /** Its corners: upper left, upper right, lower right, lower left. */
  polygonPts: Point[]
}

export interface PrintResult extends PrintWindow {
  /** Title blocks that are printed one by one. */
  frames?: DbEntity[]
}

export const NO_WINDOW: WindowSize = { x: 0, y: 0, width: 0, height: 0 }

export const hasWindow = ({ x, width, height }: WindowSize): boolean => x !== 0 || width !== 0 || height !== 0

export function windowOfRect(rect: Rect): PrintWindow {
  const { x, y, width, height } = rect
  const [upperLeft, lowerLeft, lowerRight, upperRight] = rectCorners(rect)
  return { windowSize: { x, y, width, height }, polygonPts: [upperLeft, upperRight, lowerRight, lowerLeft] }
}

/** The rectangle that a page shows. */
export function regionOf({ windowSize, polygonPts }: PrintWindow): Rect {
  const [upperLeft, upperRight, , lowerLeft] = polygonPts
  if (!lowerLeft) return windowSize
  const angle = Math.atan2(upperRight.y - upperLeft.y, upperRight.x - upperLeft.x)
  return { ...upperLeft, width: distance(upperLeft, upperRight), height: distance(upperLeft, lowerLeft), angle }
}

/** On the sheet, for what was picked through one of its viewports. */
export function onSheet(window: PrintWindow, viewport: MatrixRecord | undefined): PrintWindow {
  if (!viewport) return window
  const polygonPts = window.polygonPts.map((p) => transform(p, viewport))
  const { x, y, width, height } = regionOf({ ...window, polygonPts })
  return { windowSize: { x, y, width, height }, polygonPts }
}

export const boxOfRegion = (region: Rect): Bbox => countPointsBbox(rectCorners(region))
