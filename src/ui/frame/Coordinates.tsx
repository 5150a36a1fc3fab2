import { useEffect, useRef } from 'react'
import type { Point } from '#geometry/base/types.ts'
import { useEditor } from '../kit/context.ts'

/** Never "-0.00". */
const written = (value: number) => (Math.round(value * 100) / 100 + 0).toFixed(2)

/** Follows the pointer without going through the component: it changes with every move. */
export function Coordinates() {
  const editor = useEditor()
  const element = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const view = editor?.drawingView
    if (!view) return
    const show = (point: Point) => {
      const text = element.current?.firstChild
      if (!text) return
      const { x, y } = view.coordinate.applyToPoint(point, 'UCS')
      text.nodeValue = `${written(x)}, ${written(y)}`
    }
    const showPointer = () => {
      if (view.cachedMouseEvent) show(view.getPosInViewportByEvent(view.cachedMouseEvent))
    }
    // The bar may come after the pointer.
    showPointer()
    // A command that was there before the bar hears of a move first, and what it made of it counts.
    let held = view.cachedMouseEvent
    const ends = [
      view.events.onMouseMove.addEventListener((event) => {
        if (event !== held) show(view.getPosInViewportByEvent(event))
      }),
      view.viewEvents.pointerHeld.addEventListener((point) => {
        held = view.cachedMouseEvent
        show(point)
      }),
      // The same place of the page is another one on the paper, in a viewport and in the model.
      view.viewEvents.spaceChanged.addEventListener(showPointer),
    ]
    return () => {
      for (const end of ends) end()
    }
  }, [editor])
  return (
    <span className="coordinates" data-hint="footbar.graphicsCoordinates" ref={element}>
      {' '}
    </span>
  )
}
