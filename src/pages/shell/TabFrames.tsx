import { useEffect, useRef } from 'react'
import { useTabs } from './context.ts'

const ALLOWED = 'clipboard-read; clipboard-write; fullscreen; microphone; camera'

/**
 * The pages of all tabs, of which one is seen. The others keep their size, so nothing is laid out anew. While a menu or a
 * dialog is open they are inert: a page that is just arriving would take the keyboard from it, and a click beside the
 * menu would be heard by the page alone.
 */
export function TabFrames({ isCovered }: { isCovered: boolean }) {
  const { tabs, currentTabId } = useTabs()
  const current = useRef<HTMLIFrameElement>(null)
  // The keyboard belongs to the page that came up, and returns there.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when another tab comes up
  useEffect(() => {
    if (isCovered) return
    // After the press that has closed a menu: it would leave the keyboard to nobody.
    const timer = setTimeout(() => current.current?.focus())
    return () => clearTimeout(timer)
  }, [currentTabId, isCovered])
  return (
    <div className="shell-frames" hidden={currentTabId === -1} inert={isCovered}>
      {tabs.map(({ id, title, address }) => (
        <iframe
          key={id}
          ref={id === currentTabId ? current : undefined}
          data-tab={id}
          data-current={id === currentTabId || undefined}
          title={title}
          src={address}
          allow={ALLOWED}
        />
      ))}
    </div>
  )
}
