/*
 * Shows the visibility states of a block as a small menu beside a grip and reports what happens
 * through dialog events. It emits 'showed' once mounted, 'apply' with the name and state on a
 * click, and 'cancel' before it closes on a press outside. Applying a state does not close the
 * menu from here.
 */
import { type MouseEvent, useEffect, useRef } from 'react'
import type { Point } from '#geometry/base/types.ts'
import { usePage } from '../../kit/context.ts'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import '../../contextMenu/contextMenu.css'
import './visibilityMenu.css'

interface Inputs {
  /** Of the grip, on the canvas. */
  position: Point
  name: string
  /**
   * The state in force, which gets the check mark; without it no entry is marked.
   */
  value?: string
  list: readonly string[]
}

/** The numbers of the states are typed at the command line meanwhile. */
const keepKeyboard = (event: MouseEvent) => event.preventDefault()

/** The looks of a block, beside the grip that was clicked. */
export default function VisibilityMenu({ dialog, position, name, value, list }: DialogContentProps<Inputs>) {
  const { app } = usePage()
  const element = useRef<HTMLDivElement>(null)
  // The grip's position counts from the canvas corner, so the canvas offset is added: left 200, x
  // 50 and the gap of 8 give 258.
  const canvas = app.getCanvasOwner()?.getBoundingClientRect()
  useEffect(() => {
    dialog.emit('showed')
    const leave = ({ target }: PointerEvent) => {
      if (element.current?.contains(target as Node)) return
      dialog.emit('cancel')
      dialog.close()
    }
    // Capture phase, so that a handler further down that stops the event can't keep the menu open.
    document.addEventListener('pointerdown', leave, true)
    return () => document.removeEventListener('pointerdown', leave, true)
  }, [dialog])
  return (
    <div
      ref={element}
      className="context-menu visibility-menu"
      role="menu"
      aria-label={name}
      style={{ left: (canvas?.left ?? 0) + position.x + 8, top: (canvas?.top ?? 0) + position.y + 8 }}
    >
      {list.map((state) => (
        <button
          key={state}
          type="button"
          role="menuitemradio"
          aria-checked={state === value}
          onMouseDown={keepKeyboard}
          onClick={() => dialog.emit('apply', { name, value: state })}
        >
          <span>{state}</span>
          {state === value && <Icon name="check" size={16} />}
        </button>
      ))}
    </div>
  )
}
