import { type RefObject, useEffect } from 'react'

const STEP = 25

/** A row that is wider than its place is scrolled by the wheel. It may be within the element. */
export function useSidewaysWheel(element: RefObject<HTMLElement | null>, within?: string, isShown = true): void {
  useEffect(() => {
    const { current } = element
    if (!isShown || !current) return
    const turn = ({ deltaY, shiftKey }: WheelEvent) => {
      const row = within ? current.querySelector(within) : current
      if (row && !shiftKey) row.scrollLeft += Math.sign(deltaY) * STEP
    }
    current.addEventListener('wheel', turn, { passive: true })
    return () => current.removeEventListener('wheel', turn)
  }, [element, within, isShown])
}
