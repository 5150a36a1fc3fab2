import { type RefObject, useEffect } from 'react'

const STEP = 25

/** A row that is wider than its place is scrolled by the wheel. */
export function useSidewaysWheel(row: RefObject<HTMLElement | null>, isShown = true): void {
  useEffect(() => {
    const element = row.current
    if (!isShown || !element) return
    const turn = ({ deltaY, shiftKey }: WheelEvent) => {
      if (!shiftKey) element.scrollLeft += Math.sign(deltaY) * STEP
    }
    element.addEventListener('wheel', turn, { passive: true })
    return () => element.removeEventListener('wheel', turn)
  }, [row, isShown])
}
