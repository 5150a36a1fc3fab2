import { typesLetter } from '#commands/framework/input/keys.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import type { TextSession } from './textSession.ts'

/** Writes a key that was pressed before the editor had the keyboard. False when it means nothing there. */
export function takeEarlyKey(session: TextSession, event: KeyboardEvent, onDone: () => void): boolean {
  const { key, ctrlKey, metaKey, shiftKey, isComposing } = event
  const isLetter = typesLetter(event)
  if (isComposing) return false
  if (shortcutLetter(event) === 'a') session.select(0, session.text.length)
  else if (isLetter) session.write(key)
  else if (key === 'Backspace') session.dropLetter()
  else if (key === 'Tab') session.leave(shiftKey, onDone)
  else if (key !== 'Enter') return false
  else if (ctrlKey || metaKey || session.request.isSimpleText) onDone()
  else session.write('\n')
  return true
}

/** Writes what is typed until the editor has the keyboard. Answers what ends it. */
export function takeEarlyKeys(session: TextSession, page: Document, onDone: () => void): () => void {
  const stop = new AbortController()
  const onKeyDown = (event: KeyboardEvent) => {
    if (!takeEarlyKey(session, event, onDone)) return
    event.preventDefault()
    // For the drawing the same key would start the last command again.
    event.stopPropagation()
  }
  page.addEventListener('keydown', onKeyDown, { signal: stop.signal })
  return () => stop.abort()
}
