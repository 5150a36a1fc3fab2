import type { ViewHost } from './host.ts'

/** How much of the drawing so many pixels of the screen show now. */
export function pixelsInDrawing(view: Pick<ViewHost, 'getTransformInActiveViewport'>, pixels: number): number {
  const { a, b } = view.getTransformInActiveViewport()
  return pixels / Math.hypot(a, b)
}
