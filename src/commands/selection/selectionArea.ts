import type { DbEntity } from '#database/core/objects/entity.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { distance, rotateVector } from '#geometry/base/vec.ts'
import type { SelectUtil } from './selectUtil.ts'

export type SelectMode = 'enclose' | 'intersect'

interface AreaView {
  readonly viewBbox: Bbox
  getTransformInActiveViewport(): MatrixRecord
}

/** Drawn to the right on the screen, an area takes what it holds; to the left also what it touches. */
export function getModeAfterRotate(start: Point, end: Point, { a, c }: MatrixRecord): SelectMode {
  return a * (end.x - start.x) + c * (end.y - start.y) >= 0 ? 'enclose' : 'intersect'
}

/** The rectangle between two corners that stands upright on the screen. */
export function rectOnScreen(start: Point, end: Point, { a, c }: MatrixRecord): Rect {
  const angle = Math.atan2(c, a)
  const { minX, minY, maxX, maxY } = countPointsBbox([start, end].map((p) => rotateVector(p, -angle)))
  const corner = rotateVector({ x: minX, y: maxY }, angle)
  const rect = { ...corner, width: maxX - minX, height: maxY - minY }
  return Math.abs(angle) < 1e-9 ? rect : { ...rect, angle }
}

/** A lasso gets a vertex every so often, as a share of the larger side of the view. */
const VERTEX_SPACING = 0.03

/** A window or a lasso while it is being drawn. */
export class SelectionArea {
  /** The vertices of the lasso. */
  readonly freedomGraPoints: Point[]
  endPos: Point
  private lassoMode?: SelectMode

  constructor(
    private readonly view: AreaView,
    readonly startPos: Point,
    public isRectSelect = true,
  ) {
    this.freedomGraPoints = [startPos]
    this.endPos = startPos
  }

  moveTo(point: Point): void {
    this.endPos = point
    if (this.isRectSelect) return
    const { minX, minY, maxX, maxY } = this.view.viewBbox
    const spacing = VERTEX_SPACING * Math.max(maxX - minX, maxY - minY)
    if (distance(this.freedomGraPoints.at(-1) as Point, point) < spacing) return
    // The first stroke decides; turning back later doesn't change it.
    this.lassoMode ??= getModeAfterRotate(this.startPos, point, this.view.getTransformInActiveViewport())
    this.freedomGraPoints.push(point)
  }

  get mode(): SelectMode {
    if (!this.isRectSelect && this.lassoMode) return this.lassoMode
    return getModeAfterRotate(this.startPos, this.endPos, this.view.getTransformInActiveViewport())
  }

  get rect(): Rect {
    return rectOnScreen(this.startPos, this.endPos, this.view.getTransformInActiveViewport())
  }

  get polygon(): Point[] {
    return this.isRectSelect ? rectCorners(this.rect) : [...this.freedomGraPoints, this.endPos]
  }

  /** With `builtinSelect` nothing is chosen inside tables yet. */
  find(select: SelectUtil, builtinSelect = false): DbEntity[] {
    const { mode } = this
    return this.isRectSelect
      ? select.getEntitiesInRect(this.rect, { mode, builtinSelect })
      : select.getEntitiesInPolygon(this.polygon, { mode })
  }
}
