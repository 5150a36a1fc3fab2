import { useEffect, useRef } from 'react'
import type { Point } from '#geometry/types.ts'
import { useEditor } from '../kit/context.ts'
import { DraftingSwitches } from './DraftingSwitches.tsx'
import { LayoutTabs } from './LayoutTabs.tsx'
import { Slot } from './Slot.tsx'
import './statusBar.css'
import { ViewportTools } from './ViewportTools.tsx'

/** Follows the pointer without going through the component: it changes with every move. */
function Coordinates() {
  const editor = useEditor()
  const element = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const view = editor?.drawingView
    if (!view) return
    const show = (point: Point) => {
      const text = element.current?.firstChild
      if (!text) return
      const { x, y } = view.coordinate.applyToPoint(point, 'UCS')
      text.nodeValue = `${x.toFixed(2)}, ${y.toFixed(2)}`
    }
    const ends = [
      view.events.onMouseMove.addEventListener((event) => show(view.getPosInViewportByEvent(event))),
      view.viewEvents.pointerHeld.addEventListener(show),
    ]
    return () => {
      for (const end of ends) end()
    }
  }, [editor])
  return (
    <span className="coordinates" ref={element}>
      {' '}
    </span>
  )
}

export function StatusBar() {
  return (
    <footer className="editor-status">
      <LayoutTabs />
      <Slot name="frame.status" />
      <Coordinates />
      <ViewportTools />
      <DraftingSwitches />
    </footer>
  )
}
