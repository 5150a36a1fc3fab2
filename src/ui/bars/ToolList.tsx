/*
 * Shows a button whose panel lists tools as a menu. The browser opens and closes the panel through
 * the popover attributes, and the toggle event copies that into isOpen. While it is open, the rows
 * exist and a key listener on the window steers them; the panel gets its place in the next frame.
 * ToolRows draws the items and calls itself for groups.
 */
import { type ReactNode, type ToggleEvent, useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { BarItem } from '#common/program/bars.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { useBars } from './barState.ts'
import { keepKeyboard } from './BarButton.tsx'

interface ListProps {
  title?: string
  items: readonly BarItem[]
  onPress(item: BarItem): void
}

/** Tools with their names and short names. */
function ToolRows({ title, items, onPress }: ListProps) {
  const text = useText()
  const bars = useBars()
  return (
    <>
      {title && <h2>{title}</h2>}
      {items.map((item, i) => {
        if (item.type === 'DIVIDER') return <hr key={item.key ?? i} />
        // A group is laid flat into the list, without a heading. Its rows have a parent of their
        // own, so index keys can't collide with those outside.
        if (item.type === 'GROUP') return <ToolRows key={item.key ?? i} items={item.children ?? []} onPress={onPress} />
        // With aria-disabled the row still takes the focus, so the arrows can pass over it. Clicks
        // still arrive, which is why onClick asks again.
        return (
          <button
            key={item.key ?? i}
            type="button"
            role="menuitem"
            className={bars.isOn(item) ? 'on' : ''}
            aria-disabled={bars.isDisabled(item)}
            data-hint={item.intlId}
            {...keepKeyboard}
            onClick={() => !bars.isDisabled(item) && onPress(item)}
          >
            <Icon name={item.icon} size={16} />
            <span>{text(item.intlId ?? '')}</span>
            <kbd>{bars.shortNameOf(item)}</kbd>
          </button>
        )
      })}
    </>
  )
}

interface Props extends ListProps {
  /** What opens the list. */
  children: ReactNode
  className?: string
  label: string
  side?: 'below' | 'right'
  /** Message of the hint beside it. */
  hint?: string
  /** For lists in which several things are chosen. */
  staysOpen?: boolean
}

/** A button with a list. The browser closes it after a click beside it or Esc, and when another one opens. */
export function ToolList({ children, className, label, side = 'below', hint, staysOpen, ...list }: Props) {
  const id = useId()
  const button = useRef<HTMLButtonElement>(null)
  const panel = useRef<HTMLDivElement>(null)
  const [isOpen, setOpen] = useState(false)

  const place = () => {
    const element = panel.current
    const box = button.current?.getBoundingClientRect()
    if (!element || !box) return
    const { offsetWidth: width, offsetHeight: height } = element
    // In a window 800 high, a button from 670 to 700 has no room for a list of 200 below it, so
    // the list starts at 670 - 200 - 2 = 468.
    const hasRoom = box.bottom + height < innerHeight
    const [left, top] =
      side === 'right' ? [box.right + 2, box.top] : [box.left, hasRoom ? box.bottom + 2 : box.top - height - 2]
    // The outer maximum wins: a list wider than the window keeps its left edge in sight.
    element.style.left = `${Math.max(4, Math.min(left, innerWidth - width - 4))}px`
    element.style.top = `${Math.max(4, Math.min(top, innerHeight - height - 4))}px`
  }
  // The event comes before the panel is shown. The rows must be in the document by then, or the
  // next frame would measure an empty panel.
  const follow = ({ newState }: ToggleEvent<HTMLDivElement>) => {
    // It has a size once it is shown, and its place before that can be seen.
    flushSync(() => setOpen(newState === 'open'))
    if (newState === 'open') requestAnimationFrame(place)
  }

  useEffect(() => {
    if (!isOpen) return
    const steer = (event: KeyboardEvent) => {
      const { key, target } = event
      const isInside = panel.current?.contains(target as Node)
      const step = { ArrowDown: 1, ArrowUp: -1 }[key]
      // The default action stays, so the browser still closes the list, but listeners further on
      // don't get the key.
      if (key === 'Escape') event.stopImmediatePropagation()
      else if (step && (isInside || target === button.current)) {
        const rows = [...(panel.current?.querySelectorAll('button') ?? [])]
        // The remainder leads round the ends: with five rows, down from the last is 5 % 5 = 0, and
        // up from the first is -1, which at() reads as the last. The button isn't among the rows,
        // so its index -1 plus 1 gives the first.
        rows.at((rows.indexOf(target as HTMLButtonElement) + step) % rows.length)?.focus()
        event.preventDefault()
        event.stopImmediatePropagation()
      }
      // Whoever begins to type means the drawing.
      else if (!isInside && target !== button.current) panel.current?.hidePopover()
    }
    // Capturing on the window comes before the handlers of the toolbar, which would otherwise move
    // the focus to the next tool. Removing it needs the same capture flag.
    addEventListener('keydown', steer, { capture: true })
    return () => removeEventListener('keydown', steer, { capture: true })
  }, [isOpen])

  return (
    <>
      <button
        ref={button}
        type="button"
        className={className}
        popoverTarget={id}
        aria-label={label}
        aria-expanded={isOpen}
        data-hint={hint}
        {...keepKeyboard}
      >
        {children}
      </button>
      <div ref={panel} id={id} popover="auto" role="menu" className="tool-list" onBeforeToggle={follow}>
        {isOpen && (
          <ToolRows
            {...list}
            onPress={(item) => {
              // Closing can give the focus back to where it was, so it happens before the tool
              // runs and perhaps takes the focus itself.
              if (!staysOpen) panel.current?.hidePopover()
              list.onPress(item)
            }}
          />
        )}
      </div>
    </>
  )
}
