/*
 * Keeps a small window next to a point of the drawing while the view moves or is resized. One
 * placement function, kept in a ref, is called by the view's events, by a ResizeObserver and by
 * the header's drag, and writes the position straight to the element's style without a React
 * render. A dragged position replaces the one derived from the point until the editor or the point
 * changes.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Point } from '#geometry/base/types.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { startDrag } from '../kit/state/useDrag.ts'
import { limitInRect } from './showPlace.ts'

/** Pixels below the place. */
const DISTANCE = 14

interface Props {
  editor: VelmoraEditor2d
  point: Point
  title: string
  onClose(): void
  children: ReactNode
}

/** A small window beside a point of the drawing. It goes with the view until the user takes it elsewhere. */
export function AtPlace({ editor, point, title, onClose, children }: Props) {
  const text = useText()
  const element = useRef<HTMLElement>(null)
  // Top left corner in page pixels once the header was dragged; undefined while the window follows
  // the point.
  const moved = useRef<Point>(undefined)
  const place = useRef(() => {})

  useLayoutEffect(() => {
    const { drawingView: view } = editor
    moved.current = undefined
    place.current = () => {
      const { current: window } = element
      if (!window) return
      const canvas = view.canvasElement.getBoundingClientRect()
      const { x, y } = view.pointInPage(point)
      // With the canvas at 100, 50 in the page and the point at 200, 300 within it, the window is
      // wanted at 300, 364.
      const at = moved.current ?? { x: canvas.left + x, y: canvas.top + y + DISTANCE }
      const { offsetWidth: width, offsetHeight: height } = window
      const corner = limitInRect({ left: at.x, top: at.y, width, height }, canvas)
      window.style.left = `${corner.x}px`
      window.style.top = `${corner.y}px`
    }
    const follow = () => place.current()
    follow()
    // It grows with its answers.
    const observer = new ResizeObserver(follow)
    if (element.current) observer.observe(element.current)
    const { canvasTransformChanged, resized } = view.viewEvents
    const ends = [canvasTransformChanged.addEventListener(follow), resized.addEventListener(follow)]
    return () => {
      observer.disconnect()
      // Each addEventListener above returned the function that ends its subscription.
      for (const end of ends) end()
    }
  }, [editor, point])

  return (
    <section
      ref={element}
      className="comment-window"
      aria-label={title}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return
        event.stopPropagation()
        onClose()
      }}
    >
      <header
        onPointerDown={(event) => {
          // A press on the close button must stay a click and not begin a drag.
          if ((event.target as Element).closest('button')) return
          // Measured once at the start, so dx and dy are added to the same corner throughout the
          // drag.
          const { left, top } = (element.current as HTMLElement).getBoundingClientRect()
          startDrag(event, (dx, dy) => {
            moved.current = { x: left + dx, y: top + dy }
            place.current()
          })
        }}
      >
        <span>{title}</span>
        <button type="button" className="tool" aria-label={text('palette.close')} onClick={onClose}>
          <Icon name="close" size={16} />
        </button>
      </header>
      {children}
    </section>
  )
}
