import type { PointerEvent as ReactPointerEvent } from 'react'

/**
 * Follows the pointer from a press until its release. Pointer capture keeps the movement when the pointer leaves the
 * element, and away from the drawing below.
 */
export function startDrag(
  event: ReactPointerEvent<HTMLElement>,
  move: (dx: number, dy: number) => void,
  end?: (isCancelled: boolean) => void,
): void {
  if (event.button !== 0) return
  const { currentTarget: element, clientX, clientY, pointerId } = event
  const stop = new AbortController()
  const { signal } = stop
  element.setPointerCapture(pointerId)
  const follow = (e: PointerEvent) => move(e.clientX - clientX, e.clientY - clientY)
  element.addEventListener('pointermove', follow as EventListener, { signal })
  // The browser would go on scrolling after a quick stroke, and take the next tap anywhere for the one that stops it.
  if (getComputedStyle(element).touchAction === 'none')
    element.addEventListener('touchmove', (e) => e.preventDefault(), { signal, passive: false })
  const finish = ({ type }: Event) => {
    stop.abort()
    end?.(type === 'pointercancel')
  }
  element.addEventListener('pointerup', finish, { signal })
  element.addEventListener('pointercancel', finish, { signal })
}
