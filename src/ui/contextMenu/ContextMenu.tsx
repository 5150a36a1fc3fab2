/*
 * Shows entries as a menu at a point of the canvas and passes the chosen one to dialog.close. The
 * order matters: the menu is rendered hidden, measured, moved inside the window, and only then
 * focused. Until it closes, a listener on the document watches for presses outside it, while its
 * own key handler moves the focus between the buttons.
 */
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ContextMenuEntry } from '#editor/contextMenu/entries.ts'
import type { Point } from '#geometry/base/types.ts'
import { usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import './contextMenu.css'

const LEFT = 0

interface Inputs {
  /** On the canvas, in pixels. */
  position: Point
  contextOptions: ContextMenuEntry[]
}

/** The right-click menu over the canvas. It closes with the chosen entry, or without one. */
export default function ContextMenu({ dialog, position, contextOptions }: DialogContentProps<Inputs>) {
  const text = useText()
  const { app } = usePage()
  const element = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<Point>()

  // Runs before the browser paints, so the menu isn't seen in a wrong place. Hiding it by
  // visibility keeps its layout, without which the offset sizes would be 0.
  useLayoutEffect(() => {
    const menu = element.current
    const canvas = app.getCanvasOwner()?.getBoundingClientRect()
    if (!menu || !canvas) return
    // Shifts a start back until the size fits: 950 with a size of 200 in a window of 1000 gives
    // 800. A menu larger than the window begins at 0.
    const inside = (at: number, size: number, end: number) => Math.max(0, Math.min(at, end - size))
    const { clientWidth, clientHeight } = menu.ownerDocument.documentElement
    setPlace({
      x: inside(canvas.left + position.x, menu.offsetWidth, clientWidth),
      y: inside(canvas.top + position.y, menu.offsetHeight, clientHeight),
    })
    dialog.emit('showed')
  }, [app, dialog, position])

  // What is hidden can't take the keyboard.
  useLayoutEffect(() => {
    if (place) element.current?.focus()
  }, [place])

  useEffect(() => {
    const close = (event: PointerEvent) => {
      if (element.current?.contains(event.target as Node)) return
      // The click that closes the menu does nothing else in the drawing.
      if (event.button === LEFT && app.getCanvasOwner()?.contains(event.target as Node)) event.stopPropagation()
      dialog.close()
    }
    // Capturing on the document comes before the handlers of the canvas, so a left press can be
    // stopped on its way there. Other buttons pass on after closing the menu. Removal needs the
    // same capture flag, or the listener would stay.
    document.addEventListener('pointerdown', close, true)
    return () => document.removeEventListener('pointerdown', close, true)
  }, [app, dialog])

  const onKeyDown = (event: KeyboardEvent) => {
    const items = [...(element.current?.querySelectorAll('button') ?? [])]
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (event.key === 'Escape') dialog.close()
    else if (step) {
      const at = items.indexOf(event.target as HTMLButtonElement)
      // At first the menu itself has the focus, so the index is -1: down leads to 0, up to -1,
      // which is the last button. With five buttons, down from the last is 5 % 5 = 0, and up from
      // the first is again -1.
      const next = at < 0 && step < 0 ? -1 : (at + step) % items.length
      items.at(next)?.focus()
    } else {
      // Whoever turns to the drawing has done with the menu.
      if (event.key === 'Delete' || (event.key.length === 1 && event.key !== ' ')) dialog.close()
      // Leaves before preventDefault, so Enter and the space bar still press the focused button
      // and other keys travel on.
      return
    }
    event.preventDefault()
    event.stopPropagation()
  }

  // Calls itself for children, so groups can nest. The index in the key keeps entries with the
  // same intlId apart.
  const item = (entry: ContextMenuEntry, i: number) =>
    entry.children ? (
      <div key={`${entry.intlId} ${i}`} role="group" aria-label={text(entry.intlId)}>
        <small>{text(entry.intlId)}</small>
        {entry.children.map(item)}
      </div>
    ) : (
      <button key={`${entry.intlId} ${i}`} type="button" role="menuitem" onClick={() => dialog.close(entry)}>
        {text(entry.intlId, { upper: true })}
      </button>
    )

  return (
    <div
      ref={element}
      className="context-menu"
      role="menu"
      tabIndex={-1}
      style={place ? { left: place.x, top: place.y } : { visibility: 'hidden' }}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      {contextOptions.map(item)}
    </div>
  )
}
