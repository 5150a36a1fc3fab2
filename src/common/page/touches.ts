/**
 * Leaves the fingers on an element to the page. The browser would otherwise go on scrolling after a quick stroke, even
 * where nothing scrolls, and take the next tap anywhere for the one that stops it. Answers how to end it.
 */
export function ownTouches(element: HTMLElement): () => void {
  const listener = (event: Event) => event.preventDefault()
  element.style.touchAction = 'none'
  element.addEventListener('touchmove', listener, { passive: false })
  return () => element.removeEventListener('touchmove', listener)
}
