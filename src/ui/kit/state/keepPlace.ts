import { useLayoutEffect } from 'react'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** The drawing stays where it is while something takes or leaves its room at the right. */
function keepPlace(view: VelmoraEditor2d['drawingView']): void {
  const before = view.canvasSize.width
  view.onResize()
  const change = view.canvasSize.width - before
  // What was in the middle has stayed there.
  if (change) view.setViewTransform(view.getTransform().translate(-change / 2, 0))
}

/** For what stands beside the drawing while the user wants it. */
export function useRoomBeside(editor: VelmoraEditor2d | undefined, isVisible?: boolean): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: with the panel its room comes and goes
  useLayoutEffect(() => {
    if (editor) keepPlace(editor.drawingView)
  }, [editor, isVisible])
}
