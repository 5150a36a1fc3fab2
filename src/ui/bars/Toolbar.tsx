import type { FocusEvent, HTMLAttributes, KeyboardEvent } from 'react'

const steps: Partial<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

const toolsIn = (bar: HTMLElement) =>
  [...bar.querySelectorAll<HTMLElement>('button, a, input, [role=combobox]')].filter(
    (tool) => tool.offsetParent && !tool.closest('[popover]'),
  )

/** One stop for Tab; the arrows lead from tool to tool. */
function move(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key]
  const target = event.target as HTMLElement
  if (!step || target.matches('input, [role=combobox]') || target.closest('[popover]')) return
  const tools = toolsIn(event.currentTarget)
  const next = tools[tools.indexOf(target) + step]
  if (next) next.focus()
  event.preventDefault()
}

/**
 * The bar itself takes the stop, and hands it on to its first tool. Inside there is none. Tab and Enter are pressed by
 * habit, so they don't lead to a link, and away from the drawing.
 */
function enter({ currentTarget: bar, target }: FocusEvent<HTMLElement>): void {
  const tools = toolsIn(bar)
  for (const tool of tools) tool.tabIndex = -1
  if (target === bar) (tools.find((tool) => !tool.matches('a')) ?? tools[0])?.focus()
  bar.tabIndex = -1
}
const leave = ({ currentTarget: bar }: FocusEvent<HTMLElement>) => {
  bar.tabIndex = 0
}

export function Toolbar({ children, ...props }: HTMLAttributes<HTMLDivElement> & { 'aria-label': string }) {
  return (
    <div role="toolbar" tabIndex={0} onKeyDown={move} onFocus={enter} onBlur={leave} {...props}>
      {children}
    </div>
  )
}
