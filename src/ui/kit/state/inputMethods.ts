import { isComposing } from '#common/page/typing.ts'

/** Enter that takes a composed word, and Esc that gives it up, mean nothing to whoever listens for keys. */
export function leaveKeysToInputMethods(page: Window): () => void {
  const listener = (event: KeyboardEvent) => {
    if (isComposing(event)) event.stopImmediatePropagation()
  }
  page.addEventListener('keydown', listener, true)
  return () => page.removeEventListener('keydown', listener, true)
}
