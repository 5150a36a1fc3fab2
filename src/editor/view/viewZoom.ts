import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { calculateDelta, calculateFactor } from '#common/page/wheel.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbViewport, isDbViewport } from '#database/entities/viewport/viewport.ts'
import { bboxToRect, expandBbox, mergeExtents, rectToBbox } from '#geometry/base/bboxMath.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import type { CoordinateService } from '../ports.ts'
import {
  type CanvasSize,
  centerOn,
  emptyDrawingBox,
  fitRect,
  passesLimit,
  scaleOf,
  withTwist,
  zoomAbout,
} from './camera.ts'
import type { SheetViewports } from './sheetViewports.ts'
import type { SheetWork } from './sheetWork.ts'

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
  /** Pixels per unit between which this view may be zoomed; without them only the limits of all views count. */
  readonly scaleLimitLow?: number
  readonly scaleLimitUp?: number
  readonly scene: { readonly screenSized: ReadonlySet<DbEntity>; scaleFor(entity: DbEntity): number }
  readonly sheet: SheetViewports
  readonly sheetWork: Pick<SheetWork, 'canChange' | 'store'>
  getTransform(): Matrix
  getWorkingTransform(ignoreLocked?: boolean): Matrix
  getTransformInActiveViewport(): Matrix
  setTransform(matrix: MatrixRecord, ignoreLocked?: boolean): void
  setViewTransform(matrix: Matrix): void
  toWorkingFrame(pixel: Point): Point
  readonly coordinate: Pick<CoordinateService, 'applyToPoint'>
  onUpdateEntity(entities: DbEntity[]): void
}

const origin: Point = { x: 0, y: 0 }

/** Below and above this many times their size, points drawn relative to the screen are drawn again. */
const POINT_SIZE_LOW = 0.1
const POINT_SIZE_UP = 500

/** Moves the drawing on the canvas: zooming about the pointer, fitting regions, turning. */
export class ViewZoom {
  private ownTwist?: number

  constructor(private readonly host: ZoomHost) {}

  private get storedView(): { center?: Point; target?: Point; twistAngle?: number } {
    return (this.host.drawing.viewports[0]?.attrs as Record<string, any> | undefined) ?? {}
  }

  get center(): Point {
    return (this.host.sheet.active?.attrs ?? this.storedView).center ?? origin
  }

  get target(): Point {
    return (this.host.sheet.active?.attrs ?? this.storedView).target ?? this.center
  }

  /** How far the model is turned on the screen, in radians. */
  get modelTwist(): number {
    return this.ownTwist ?? -(this.storedView.twistAngle ?? 0)
  }

  /** On a sheet that of the viewport in which the user works; paper isn't turned. */
  get twistAngle(): number {
    const { drawing, sheet } = this.host
    if (!drawing.activeLayout) return this.modelTwist
    return -(sheet.active?.attrs.twistAngle ?? 0)
  }

  set twistAngle(value: number) {
    const { drawing, sheet } = this.host
    if (!drawing.activeLayout) {
      this.ownTwist = value
      this.host.setTransform(withTwist(this.host.getTransform(), value))
      return
    }
    const { active, activeMatrix } = sheet
    if (!active || !activeMatrix) return
    // It is stored when the viewport is left.
    active.updateAttrs((draft) => {
      draft.twistAngle = -value
    }, true)
    this.host.setTransform(withTwist(activeMatrix, -value, false))
  }

  shouldSkipScaling(factor: number, shown = this.host.getTransformInActiveViewport()): boolean {
    const { scaleLimitLow: low, scaleLimitUp: up } = this.host
    return passesLimit(scaleOf(shown), factor, { low, up })
  }

  /** The factor of a wheel event; `inverse` is the user's setting. */
  wheelFactor(event: WheelEvent, inverse: boolean): number {
    const factor = calculateFactor(calculateDelta(event))
    return inverse ? 1 / factor : factor
  }

  applyTransformations(factor: number, pixel?: Point): void {
    const { host } = this
    const { active } = host.sheet
    const shown = active ? host.getTransformInActiveViewport() : host.getTransform()
    if (this.shouldSkipScaling(factor, shown)) return
    if (!active) host.setViewTransform(zoomAbout(shown, factor, pixel))
    else host.setTransform(zoomAbout(host.getWorkingTransform(true), factor, pixel && host.toWorkingFrame(pixel)), true)
    this.zoomPoint()
  }

  zoomPoint(): void {
    const { drawing, scene } = this.host
    const { pointStyle, pointSize = 1 } = drawing.systemVariable
    if (pointStyle !== 'relative') return
    const [first] = scene.screenSized
    const drawn = first?.drawScale
    if (!drawn) return
    const size = (scene.scaleFor(first) / drawn) * pointSize
    if (size < POINT_SIZE_LOW || size > POINT_SIZE_UP) this.host.onUpdateEntity([...scene.screenSized])
  }

  zoomToPoint(point: Point, factor = 1): void {
    const { host } = this
    const onPaper = host.sheet.activeMatrix?.apply(point) ?? point
    host.setViewTransform(centerOn(host.getTransform(), onPaper, host.canvasSize, factor))
  }

  /** In an active viewport it is the viewport that changes; a locked one is brought closer with its sheet. */
  zoomByBbox(region: Rect | Bbox): void {
    const { host } = this
    const rect = 'minX' in region ? bboxToRect(region) : region
    const { active, activeMatrix } = host.sheet
    if (active && activeMatrix && !active.attrs.locked) this.fitViewport(active, rect)
    else if (activeMatrix) this.fitOnCanvas(host.sheet.toPaper(rect, activeMatrix))
    else this.fitOnCanvas(rect)
    this.zoomPoint()
  }

  zoomByModelRect(rect: Rect): void {
    this.fitOnCanvas(rect)
    this.zoomPoint()
  }

  private fitOnCanvas(rect: Rect): void {
    const { drawing } = this.host
    if (drawing.debug.bbox) drawing.updateEntity(drawing.createPreviewEntity(ObjectNameEnum.Rect, rect))
    const twist = drawing.activeLayout ? 0 : this.modelTwist
    this.host.setViewTransform(fitRect(rect, this.host.canvasSize, twist))
  }

  private fitViewport(viewport: DbViewport, rect: Rect): void {
    const { host } = this
    const view = host.sheet.fit(rect, bboxToRect(viewport.bbox()), viewport.attrs.twistAngle)
    if (host.sheetWork.canChange) host.sheetWork.store(viewport, view)
    else host.setTransform(viewport.getTransformMatrix(view))
  }

  getDefaultViewBbox(): Bbox {
    const { drawing, canvasSize } = this.host
    // Sheets are drawn in the size of their paper.
    return emptyDrawingBox(canvasSize, drawing.activeLayout ? 1 : drawing.systemVariable.drawingRatio || 1)
  }

  /** Fits the entities, or all that are shown; with `smallest`, single ones far away from the rest are left out. */
  zoomExtent(entities?: DbEntity[], smallest = false): void {
    const { drawing } = this.host
    const list = entities ?? drawing.activeEntities.filter((e) => e.display && !(isDbViewport(e) && e.isNameActive()))
    let box = this.getDefaultViewBbox()
    if (list.length) box = smallest ? DbDrawing.getSmallestWrapperBbox(list) : mergeExtents(list.map((e) => e.bbox()))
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
