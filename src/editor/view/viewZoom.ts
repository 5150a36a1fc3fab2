import { DEFAULT_TOL } from '#common/tolerance.ts'
import { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { bboxToRect, expandBbox, mergeBboxArray, rectToBbox } from '#geometry/bboxMath.ts'
import type { Matrix } from '#geometry/matrix.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/types.ts'
import type { CoordinateService } from '../ports.ts'
import {
  calculateDelta,
  calculateFactor,
  type CanvasSize,
  centerOn,
  emptyDrawingBox,
  fitRect,
  passesLimit,
  scaleOf,
  withTwist,
  zoomAbout,
} from './camera.ts'

/** A view as drawings store it. */
export interface StoredView {
  center?: Point
  target?: Point
  width: number
  height: number
}

export interface ZoomHost {
  readonly drawing: DbDrawing
  readonly canvasSize: CanvasSize
  readonly scene: { readonly screenSized: ReadonlySet<DbEntity> }
  getTransform(): Matrix
  setTransform(matrix: MatrixRecord): void
  readonly coordinate: Pick<CoordinateService, 'applyToPoint'>
  onUpdateEntity(entities: DbEntity[]): void
}

const origin: Point = { x: 0, y: 0 }

/** Below and above this many times their size, points drawn relative to the screen are drawn again. */
const POINT_SIZE_LOW = 0.1
const POINT_SIZE_UP = 500

/** Moves the drawing on the canvas: zooming about the pointer, fitting regions, turning. */
export class ViewZoom {
  scaleLimitLow?: number
  scaleLimitUp?: number
  private ownTwist?: number

  constructor(private readonly host: ZoomHost) {}

  private get storedView(): { center?: Point; target?: Point; twistAngle?: number } {
    return (this.host.drawing.viewports[0]?.attrs as Record<string, any> | undefined) ?? {}
  }

  get center(): Point {
    return this.storedView.center ?? origin
  }

  get target(): Point {
    return this.storedView.target ?? this.center
  }

  /** How far the drawing is turned on the screen, in radians. */
  get twistAngle(): number {
    return this.ownTwist ?? -(this.storedView.twistAngle ?? 0)
  }

  set twistAngle(value: number) {
    this.ownTwist = value
    this.host.setTransform(withTwist(this.host.getTransform(), value))
  }

  shouldSkipScaling(factor: number): boolean {
    const limits = { low: this.scaleLimitLow, up: this.scaleLimitUp }
    return passesLimit(scaleOf(this.host.getTransform()), factor, limits)
  }

  /** The factor of a wheel event; `inverse` is the user's setting. */
  wheelFactor(event: WheelEvent, inverse: boolean): number {
    const factor = calculateFactor(calculateDelta(event))
    return inverse ? 1 / factor : factor
  }

  applyTransformations(factor: number, pixel?: Point): void {
    if (this.shouldSkipScaling(factor)) return
    this.host.setTransform(zoomAbout(this.host.getTransform(), factor, pixel))
    this.zoomPoint()
  }

  zoomPoint(): void {
    const { drawing, scene } = this.host
    const { pointStyle, pointSize = 1 } = drawing.systemVariable
    if (pointStyle !== 'relative') return
    const [first] = scene.screenSized
    const drawn = first?.drawScale
    if (!drawn) return
    const size = (scaleOf(this.host.getTransform()) / drawn) * pointSize
    if (size < POINT_SIZE_LOW || size > POINT_SIZE_UP) this.host.onUpdateEntity([...scene.screenSized])
  }

  zoomToPoint(point: Point, factor = 1): void {
    this.host.setTransform(centerOn(this.host.getTransform(), point, this.host.canvasSize, factor))
  }

  zoomByBbox(region: Rect | Bbox): void {
    const rect = 'minX' in region ? bboxToRect(region) : region
    this.host.setTransform(fitRect(rect, this.host.canvasSize, this.twistAngle))
    this.zoomPoint()
  }

  getDefaultViewBbox(): Bbox {
    return emptyDrawingBox(this.host.canvasSize)
  }

  /** Fits the entities, or all of them; with `smallest`, single ones far away from the rest are left out. */
  zoomExtent(entities?: DbEntity[], smallest = false): void {
    const { drawing } = this.host
    const list = entities ?? (drawing.activeLayout ? drawing.activeEntities : drawing.entities())
    let box = this.getDefaultViewBbox()
    if (list.length) box = smallest ? DbDrawing.getSmallestWrapperBbox(list) : mergeBboxArray(list.map((e) => e.bbox()))
    if (box.maxX - box.minX < 2 * DEFAULT_TOL) box = expandBbox(box, 1)
    this.zoomByBbox(box)
  }

  /** Old drawings store centre and target in either coordinate system: the region that shows most is the right one. */
  zoomByViewport({ center = origin, target = origin, width, height }: StoredView): void {
    const { drawing, coordinate } = this.host
    const inWorld = [center, target].map((point) => coordinate.applyToPoint(point, 'WCS'))
    let best = { rect: candidateRect(center, width, height), found: -1 }
    for (const point of [center, target, ...inWorld]) {
      const rect = candidateRect(point, width, height)
      const found = drawing.searchEntities(rectToBbox(rect)).length
      if (found > best.found) best = { rect, found }
    }
    this.zoomByBbox(best.rect)
  }
}

const candidateRect = (center: Point, width: number, height: number): Rect => ({
  x: center.x - width / 2,
  y: center.y + height / 2,
  width,
  height,
})
