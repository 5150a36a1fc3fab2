import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ListedComment } from './commentStore.ts'

export interface Box {
  left: number
  top: number
  width: number
  height: number
}

const PADDING = 8

/** The upper left corner at which a box lies inside; one that is too large begins at the edge. */
export function limitInRect(box: Box, container: Box, padding = PADDING): Point {
  const along = (start: number, size: number, from: number, room: number) => {
    const first = from + padding
    return start < first ? first : Math.max(first, Math.min(start, from + room - padding - size))
  }
  return {
    x: along(box.left, box.width, container.left, container.width),
    y: along(box.top, box.height, container.top, container.height),
  }
}

/** Whether the space where a comment stands is on the screen. */
export function isInSpace({ drawing }: VelmoraEditor2d, { layoutId }: Pick<ListedComment, 'layoutId'>): boolean {
  const sheet = drawing.activeLayout
  return layoutId ? sheet?.id === layoutId && !sheet.activeViewport : !sheet || Boolean(sheet.activeViewport)
}

/** Brings the place of a comment on the screen, and leaves the view as it is when it is there already. */
export function showPlace(editor: VelmoraEditor2d, comment: ListedComment): void {
  const { position, layoutId } = comment
  if (!position) return
  const { drawing, drawingView: view } = editor
  const index = layoutId ? drawing.layouts.findIndex(({ id }) => id === layoutId) : -1
  // Somebody may have deleted its sheet.
  if (layoutId && index < 0) return
  if (!isInSpace(editor, comment)) editor.switchToLayout(index)
  if (!isInSpace(editor, comment)) return
  const { x, y } = view.pointInPage(position)
  const { width, height } = view.canvasSize
  if (x < 0 || y < 0 || x > width || y > height) view.zoomToPoint(position)
}
