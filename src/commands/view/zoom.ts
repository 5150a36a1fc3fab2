import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { CANVAS_SCALE_LOW, CANVAS_SCALE_UP, scaleOf } from '#editor/view/camera.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import { centerPos, countPointsBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { midPoint, transform } from '#geometry/base/vec.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import { isSameView, type MovableView, showView, type ViewState, viewState } from './viewState.ts'

/** Ways to zoom, by the letters that choose them. */
export const ZoomSubCommandTypeEnum = {
  ALL: 'A',
  CENTER: 'C',
  DYNAMIC: 'D',
  EXTENT: 'E',
  PREVIOUS: 'P',
  SCALE: 'S',
  WINDOW: 'W',
  OBJECT: 'O',
  REALTIME: 'R',
} as const

type Way<T extends string, D> = T extends string ? { type: T; data: D } : never

export type ZoomResult =
  /** Everything, or without single objects far away from the rest. */
  | Way<'A' | 'E', undefined>
  | Way<'W' | 'D', Rect>
  /** Identifiers of objects. */
  | Way<'O', string[]>
  /** How many drawing units are to be seen from top to bottom. */
  | Way<'C', { center: Point; height: number }>
  | Way<'S', number>
  | Way<'P' | 'R', ViewState>

/** What a fitted window leaves free, as a share of the canvas. */
const MARGIN = 0.05

/** The viewport through which the model is seen, when that is what zooming changes. */
function changedViewport({ drawing }: MovableView) {
  const viewport = drawing.activeLayout?.activeViewport
  return viewport?.attrs.locked ? undefined : viewport
}

/** Where the space is seen that zooming changes, in pixels: the whole canvas, or the viewport on its sheet. */
export function frameOf(view: MovableView): { middle: Point; width: number; height: number } {
  const { width, height } = view.canvasSize
  const viewport = changedViewport(view)
  if (!viewport) return { middle: { x: width / 2, y: height / 2 }, width, height }
  const box = transformBbox((viewport as DbViewport).bbox(), view.getTransform())
  return { middle: centerPos(box), width: box.maxX - box.minX, height: box.maxY - box.minY }
}

/** How many units are seen there from top to bottom. */
export const heightSeen = (view: MovableView): number =>
  frameOf(view).height / scaleOf(view.getTransformInActiveViewport())

/** Puts a point into the middle and shows everything larger by the factor, within what can be shown. */
function look(view: MovableView, center: Point, wanted: number): void {
  const shown = view.getTransformInActiveViewport()
  const scale = scaleOf(shown)
  const factor = Math.min(CANVAS_SCALE_UP / scale, Math.max(CANVAS_SCALE_LOW / scale, wanted))
  if (!Number.isFinite(factor)) return
  if (!changedViewport(view)) {
    view.zoomToPoint(center, factor)
    return
  }
  // A viewport shows the whole of a region, upright in the model. Of a square the turn alone says how much it takes up.
  const { width, height } = frameOf(view)
  const [cos, sin] = [Math.abs(shown.a) / scale, Math.abs(shown.b) / scale]
  const half = Math.min(width, height) / (scale * factor * (cos + sin)) / 2
  view.zoomByBbox({ minX: center.x - half, minY: center.y - half, maxX: center.x + half, maxY: center.y + half })
}

export function applyZoom(view: MovableView, result: ZoomResult): void {
  const { drawing } = view
  const shown = view.getTransformInActiveViewport()
  if (result.type === 'A' || result.type === 'E') view.zoomExtent(undefined, result.type === 'E')
  else if (result.type === 'P' || result.type === 'R') showView(view, result.data)
  else if (result.type === 'S') look(view, Matrix.create(shown).inverse().apply(frameOf(view).middle), result.data)
  else if (result.type === 'C') look(view, result.data.center, heightSeen(view) / result.data.height)
  else if (result.type === 'O') {
    const entities = result.data.flatMap((id) => (drawing.getObject(id) as DbEntity | undefined) ?? [])
    const left = entities.filter((entity) => !entity.isDestroyed())
    if (left.length) view.zoomExtent(left)
  } else {
    const corners = rectCorners(result.data)
    const { minX, minY, maxX, maxY } = countPointsBbox(corners.map((corner) => transform(corner, shown)))
    const { width, height } = frameOf(view)
    const fits = Math.min(width / (maxX - minX), height / (maxY - minY))
    look(view, midPoint(corners[0], corners[2]), fits * (1 - 2 * MARGIN))
  }
}

/**
 * Zooms, and records the way back. In a viewport of a sheet the zoom is a change of the drawing, and that step the only
 * one.
 */
export function recordOperationPatches(
  drawing: DbDrawing,
  view: MovableView,
  before: ViewState,
  result: ZoomResult,
): void {
  const isStored = changedViewport(view) !== undefined
  applyZoom(view, result)
  if (isStored) return
  const after = viewState(view)
  if (isSameView(before, after)) return
  drawing.operationHistory.recordOperation(
    () => void showView(view, after),
    () => void showView(view, before),
    'ZoomCmd',
  )
}
