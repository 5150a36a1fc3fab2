import { useEffect } from 'react'
import { useText } from '../kit/context.ts'
import { followHolds } from '../kit/state/holds.ts'
import { useBars } from './barState.ts'

const DELAY = 600
/** Milliseconds for which the hint of a held tool stays. */
const READING_TIME = 2500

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
    const stop = new AbortController()

    /** False when it would say nothing new. */
    const fill = ({ dataset, ariaLabel, role }: HTMLElement): boolean => {
      const { hint: id = '', cmd } = dataset
      const help = `${id}.help`
      const hasHelp = Boolean(bars.app.registries.messages[help])
      const sentence = document.createElement('p')
      if (hasHelp) sentence.append(text(help))
      // Rows of lists show their names.
      if (role === 'menuitem') {
        hint.replaceChildren(sentence)
        return hasHelp
      }
      const name = document.createElement('b')
      name.append(ariaLabel || text(id))
      hint.replaceChildren(name)
      const shortName = dataset.keys ?? (cmd && bars.shortNameOf({ type: 'BUTTON', action: cmd }))
      if (shortName) hint.appendChild(document.createElement('kbd')).append(shortName)
      if (hasHelp) hint.append(sentence)
      return true
    }
    const show = (tool: HTMLElement) => {
      if (!tool.isConnected || !fill(tool)) return
      hint.showPopover()
      const box = tool.getBoundingClientRect()
      const { offsetWidth: width, offsetHeight: height } = hint
      // Beside tools that stand below each other, else below, and above at the lower edge of the window.
      const isBeside = tool.closest('[aria-orientation=vertical], [role=menu]') !== null
      const left = isBeside ? box.right + 6 : box.left + (box.width - width) / 2
      const below = box.bottom + 6
      const top = isBeside ? box.top : below + height < innerHeight ? below : box.top - height - 6
      hint.style.left = `${Math.max(4, Math.min(left, innerWidth - width - 4))}px`
      hint.style.top = `${Math.max(4, top)}px`
    }
    const hide = () => {
      clearTimeout(timer)
      shown = undefined
      if (hint.matches(':popover-open')) hint.hidePopover()
    }
    const toolAt = (target: EventTarget | null) =>
      (target as Element).closest?.<HTMLElement>('[data-hint]') ?? undefined
    const follow = ({ target, pointerType }: PointerEvent) => {
      const tool = toolAt(target)
      if (tool === shown) return
      hide()
      shown = tool
      if (tool && pointerType !== 'touch') timer = window.setTimeout(show, DELAY, tool)
    }
    const press = ({ target, pointerType }: PointerEvent) => {
      hide()
      // It would come back over what the tool has opened.
      if (pointerType !== 'touch') shown = toolAt(target)
    }
    /** Fingers can't rest over a tool: they hold it. */
    const tell = (target: Element) => {
      const tool = toolAt(target)
      if (!tool) return false
      show(tool)
      timer = window.setTimeout(hide, READING_TIME)
      return true
    }
    const options = { signal: stop.signal, capture: true, passive: true }
    document.addEventListener('pointerover', follow, options)
    document.addEventListener('pointerdown', press, options)
    document.addEventListener('keydown', hide, options)
    document.addEventListener('wheel', hide, options)
    followHolds(document, stop.signal, tell)
    return () => {
      stop.abort()
      hide()
      hint.remove()
    }
  }, [bars, text])
  return null
}
