import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { EditorHost, ViewHost } from '../framework/host.ts'

/** A view that commands move. */
export interface MovableView extends ViewHost {
  twistAngle: number
  getTransform(): Matrix
  getWorkingTransform(ignoreLocked?: boolean): Matrix
  setTransform(matrix: Matrix, ignoreLocked?: boolean): void
  setViewTransform(matrix: Matrix): void
  applyTransformations(factor: number, pixel?: { x: number; y: number }): void
  zoomToPoint(point: { x: number; y: number }, factor?: number): void
  zoomByBbox(region: Bbox): void
  zoomExtent(entities?: DbEntity[], smallest?: boolean): void
  toggleDragMode(on: boolean): void
}

/** What a view shows, as a whole: a visible box would lose its margins each time that it is fitted again. */
export interface ViewState {
  readonly matrix: Matrix
  readonly size: { width: number; height: number }
  readonly twistAngle: number
  /** The sheet that is shown; none for the model. */
  readonly space: DbDrawing['activeLayout']
}

export const viewState = (view: MovableView): ViewState => ({
  matrix: view.getTransform(),
  size: { ...view.canvasSize },
  twistAngle: view.twistAngle,
  space: view.drawing.activeLayout,
})

export const isSameView = (one: ViewState, other: ViewState): boolean =>
  one.space === other.space &&
  (['a', 'b', 'c', 'd', 'tx', 'ty'] as const).every((key) => one.matrix[key] === other.matrix[key])

/** Goes to the model or the sheet where it was seen; false when that is gone, or can't be left now. */
export function showView(view: MovableView, { matrix, size, twistAngle, space }: ViewState): boolean {
  const { drawing } = view
  const editor = view.editor as EditorHost & { switchToLayout?(index: number): void }
  const isThere = !space || drawing.layouts.includes(space)
  if (isThere && space !== drawing.activeLayout) editor.switchToLayout?.(space ? drawing.layouts.indexOf(space) : -1)
  if (space !== drawing.activeLayout) return false
  if (!space && view.twistAngle !== twistAngle) view.twistAngle = twistAngle
  const { width, height } = view.canvasSize
  // What was in the middle is there also when the window has another size.
  view.setViewTransform(matrix.clone().translate((width - size.width) / 2, (height - size.height) / 2))
  return true
}

export const movableView = ({ drawingView }: EditorHost): MovableView => drawingView as MovableView
