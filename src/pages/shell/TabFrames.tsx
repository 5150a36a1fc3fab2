import { useEffect, useRef } from 'react'
import { useTabs } from './context.ts'

const ALLOWED = 'clipboard-read; clipboard-write; fullscreen; microphone; camera'

/** The pages of all tabs, of which one is seen. The others keep their size, so nothing is laid out anew. */
export function TabFrames() {
  const { tabs, currentTabId } = useTabs()
  const current = useRef<HTMLIFrameElement>(null)
  // The keyboard belongs to the page that came up.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when another tab comes up
  useEffect(() => current.current?.focus(), [currentTabId])
  return (
    <div className="shell-frames" hidden={currentTabId === -1}>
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
