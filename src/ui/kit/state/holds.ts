/** Milliseconds. */
const HOLD_TIME = 600

/**
 * Fingers have no right button: one that holds still asks for the menu of what lies under it, which not every browser
 * does by itself. Where there is no menu, `answer` may tell something else, and says whether it has.
 */
export function followHolds(page: Document, signal: AbortSignal, answer?: (target: Element) => boolean): void {
  let timer = 0
  let hadMenu = false
  let isAnswered = false
  const end = () => clearTimeout(timer)
  const press = ({ pointerType, target, clientX, clientY }: PointerEvent) => {
    end()
    hadMenu = false
    isAnswered = false
    // Canvases know fingers themselves.
    if (pointerType !== 'touch' || !(target instanceof Element) || target.closest('canvas')) return
    timer = window.setTimeout(() => {
      const question = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY })
      isAnswered = hadMenu || !target.dispatchEvent(question) || answer?.(target) === true
    }, HOLD_TIME)
  }
  /** Else what is held would be pressed as well, and its menu closed by a click beside it. */
  const release = (event: TouchEvent) => {
    end()
    if (isAnswered) event.preventDefault()
  }
  const options = { signal, capture: true, passive: true }
  page.addEventListener('contextmenu', ({ defaultPrevented }) => (hadMenu ||= defaultPrevented), { signal })
  page.addEventListener('pointerdown', press, options)
  page.addEventListener('pointercancel', end, options)
  page.addEventListener('touchmove', end, options)
  page.addEventListener('touchend', release, { ...options, passive: false })
  signal.addEventListener('abort', end)
}
