import { useState } from 'react'
import { useEditor, usePage, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { AssistantSession } from './assistantSession.ts'

/** Opens the assistant, where the page has one. The questions stay for as long as the page does. */
export default function AssistantButton() {
  const text = useText()
  const { app, dialogs } = usePage()
  // The page may bring it along a little later.
  useEditor()
  const { assistant: provider } = app
  const [session, setSession] = useState<AssistantSession>()
  if (!provider) return null
  const open = () => {
    const kept = session ?? new AssistantSession(provider)
    setSession(kept)
    dialogs.showPanel('assistant', { provider, session: kept })
  }
  return (
    <button
      type="button"
      className="tool"
      aria-label={text('ahp.title')}
      data-hint="ahp.title"
      onMouseDown={(event) => event.preventDefault()}
      onClick={open}
    >
      <Icon name="assistant" size={16} />
    </button>
  )
}
