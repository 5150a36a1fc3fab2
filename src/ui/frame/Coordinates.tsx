import { useEffect, useRef } from 'react'
import { scaleOf } from '#editor/view/camera.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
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
    let shown: Point | undefined
    /** What lies under the pointer itself, whatever a command has made of it. */
    let under: Point | undefined
    const pointed = () => view.cachedMouseEvent && view.getPosInViewportByEvent(view.cachedMouseEvent)
    const show = (point: Point) => {
      const text = element.current?.firstChild
      if (!text) return
      shown = point
      under = pointed()
      const { x, y } = view.coordinate.applyToPoint(point, 'UCS')
      text.nodeValue = `${written(x)}, ${written(y)}`
    }
    const showPointer = () => {
      const point = pointed()
      if (point) show(point)
    }
    /** The drawing may move while the pointer rests. The wheel leaves the point under it where it is. */
    const follow = () => {
      const point = view.cursor.isInside ? pointed() : undefined
      if (point && !(under && distance(point, under) * scaleOf(view.getTransformInActiveViewport()) < 1)) show(point)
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
      view.viewEvents.canvasTransformChanged.addEventListener(follow),
      view.coordinate.events.CoordinateChanged.addEventListener(() => shown && show(shown)),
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
