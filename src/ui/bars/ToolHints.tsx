import { useEffect } from 'react'
import { useText } from '../kit/context.ts'
import { useBars } from './barState.ts'

const DELAY = 600
/** Milliseconds for which a hint outlasts the finger. */
const READING_TIME = 1500

/**
 * The hint of all bars: name, short name, and a sentence where there is one. It stands outside of React, so that the
 * pointer renders nothing on its way over the tools.
 */
export function ToolHints() {
  const text = useText()
  const bars = useBars()

  useEffect(() => {
    const hint = document.createElement('div')
    hint.className = 'tool-hint'
    hint.popover = 'manual'
    hint.role = 'tooltip'
    document.body.append(hint)
    let shown: HTMLElement | undefined
    let timer = 0
    /** A finger has asked for the hint, and doesn't mean the tool. */
    let isAsked = false
    let hadMenu = false
    const stop = new AbortController()

    const fill = ({ dataset, ariaLabel }: HTMLElement) => {
      const { hint: id = '', cmd } = dataset
      const name = document.createElement('b')
      name.append(ariaLabel || text(id))
      hint.replaceChildren(name)
      const shortName = dataset.keys ?? (cmd && bars.shortNameOf({ type: 'BUTTON', action: cmd }))
      if (shortName) hint.appendChild(document.createElement('kbd')).append(shortName)
      const help = `${id}.help`
      if (bars.app.registries.messages[help]) hint.appendChild(document.createElement('p')).append(text(help))
    }
    const show = (tool: HTMLElement) => {
      if (!tool.isConnected) return
      fill(tool)
      hint.showPopover()
      const box = tool.getBoundingClientRect()
      const { offsetWidth: width, offsetHeight: height } = hint
      // Beside tools that stand below each other, else below, and above at the lower edge of the window.
      const isBeside = tool.closest('[aria-orientation=vertical]') !== null
      const left = isBeside ? box.right + 6 : box.left + (box.width - width) / 2
      const below = box.bottom + 6
      const top = isBeside ? box.top : below + height < innerHeight ? below : box.top - height - 6
      hint.style.left = `${Math.max(4, Math.min(left, innerWidth - width - 4))}px`
      hint.style.top = `${Math.max(4, top)}px`
    }
    const hide = () => {
      clearTimeout(timer)
      shown = undefined
      isAsked = false
      if (hint.matches(':popover-open')) hint.hidePopover()
    }
    const toolAt = ({ target }: Event) => (target as Element).closest?.<HTMLElement>('[data-hint]') ?? undefined
    const follow = (event: PointerEvent) => {
      const tool = toolAt(event)
      if (tool === shown) return
      hide()
      shown = tool
      if (tool && event.pointerType !== 'touch') timer = window.setTimeout(show, DELAY, tool)
    }
    /** Fingers have no right button and can't rest over a tool: holding it opens its menu, or tells its name. */
    const press = (event: PointerEvent) => {
      hide()
      // It would come back over what the tool has opened.
      if (event.pointerType !== 'touch') shown = toolAt(event)
      const target = event.target as Element
      if (event.pointerType !== 'touch' || target.closest('canvas')) return
      const { clientX, clientY } = event
      const hold = () => {
        // Not every browser asks for the menu itself.
        const question = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY })
        const hasMenu = hadMenu || !target.dispatchEvent(question)
        const tool = toolAt(event)
        isAsked = hasMenu || tool !== undefined
        if (tool && !hasMenu) show(tool)
      }
      hadMenu = false
      timer = window.setTimeout(hold, DELAY)
    }
    /** Else the tool would be pressed as well, and the list closed by a click beside it. */
    const release = (event: TouchEvent) => {
      clearTimeout(timer)
      if (!isAsked) return
      event.preventDefault()
      timer = window.setTimeout(hide, READING_TIME)
    }
    const options = { signal: stop.signal, capture: true, passive: true }
    document.addEventListener('contextmenu', ({ defaultPrevented }) => (hadMenu ||= defaultPrevented), {
      signal: stop.signal,
    })
    document.addEventListener('pointerover', follow, options)
    document.addEventListener('pointerdown', press, options)
    document.addEventListener('pointercancel', hide, options)
    document.addEventListener('touchmove', () => isAsked || clearTimeout(timer), options)
    document.addEventListener('touchend', release, { ...options, passive: false })
    document.addEventListener('keydown', hide, options)
    document.addEventListener('wheel', hide, options)
    return () => {
      stop.abort()
      hide()
      hint.remove()
    }
  }, [bars, text])
  return null
}
