import type { Point } from '#geometry/base/types.ts'

export interface InfoBoxLike {
  readonly el: HTMLElement
  updatePos(pos: Point): void
  hideEl(): void
}

interface InfoBoxEditor {
  readonly infoBox?: InfoBoxLike
  readonly hasActiveCmd: boolean
  readonly drawingView?: {
    readonly canvasElement: HTMLCanvasElement
    readonly canvasSize: { width: number; height: number }
    readonly events: { onMouseMove: { addEventListener(fn: (event: PointerEvent) => void): () => void } }
    getOriginPosByEvent(event: PointerEvent): Point
  }
}

/**
 * Makes the information box follow the pointer. Box and edge message of the dynamic input stand in the same place, so
 * the message gives way, and comes back only when it was the box that had hidden it.
 */
export function initializeInfoBox(editor: InfoBoxEditor): () => void {
  const view = editor.drawingView
  if (!view) return () => undefined
  /** The message that has given way. */
  let given: HTMLElement | undefined
  return view.events.onMouseMove.addEventListener((event) => {
    const box = editor.infoBox
    if (!box?.el) return
    const at = view.getOriginPosByEvent(event)
    if (!Number.isFinite(at.x + at.y)) return
    const { width, height } = view.canvasSize
    box.updatePos({ x: Math.min(width - 125, at.x + 80), y: Math.min(height - 20, at.y + 40) })
    if (!box.el.textContent || !editor.hasActiveCmd) {
      box.hideEl()
      if (given) given.style.display = 'inline-flex'
      given = undefined
      return
    }
    const message = view.canvasElement.parentElement?.querySelector<HTMLElement>('.edgeMessage')
    if (!message || message.style.display === 'none') return
    message.style.display = 'none'
    given = message
  })
}
