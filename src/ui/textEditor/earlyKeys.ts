import { typesLetter } from '#commands/framework/input/keys.ts'
import type { TextSession } from './textSession.ts'

/** Writes what is typed until the editor has the keyboard. Answers what ends it. */
export function takeEarlyKeys(session: TextSession, page: Document, onDone: () => void): () => void {
  const stop = new AbortController()
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, shiftKey, isComposing } = event
    const isLetter = typesLetter(event)
    if (isComposing || !(isLetter || key === 'Enter' || key === 'Backspace' || key === 'Tab')) return
    event.preventDefault()
    // For the drawing the same key would start the last command again.
    event.stopPropagation()
    if (isLetter) session.write(key)
    else if (key === 'Backspace') session.dropLetter()
    else if (key === 'Tab') session.leave(shiftKey, onDone)
    else if (ctrlKey || metaKey || session.request.isSimpleText) onDone()
    else session.write('\n')
  }
  page.addEventListener('keydown', onKeyDown, { signal: stop.signal })
  return () => stop.abort()
}
