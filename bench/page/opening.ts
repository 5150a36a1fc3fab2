import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { now } from './clock.ts'

/** Milliseconds since the address was entered. */
export interface Opening {
  /** The first part of the picture is on the screen. */
  first: number
  complete: number
}

/** Watches a drawing come in. */
export async function watchOpening(app: () => VelmoraApp | undefined): Promise<Opening> {
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve))
  let first = 0
  for (;;) {
    await frame()
    const editor = app()?.editor
    if (!editor) continue
    const { drawing, drawingView: view } = editor
    // The cover over the canvas becomes transparent when there is something to see.
    if (!first && (document.querySelector('.loading-view.pictured') || (drawing.finished && !view.isRendering))) {
      // What was drawn in this frame is shown by the next one.
      await frame()
      first = now()
    }
    if (drawing.finished && first && !view.isRendering && !view.canvas.dirty) return { first, complete: now() }
  }
}
