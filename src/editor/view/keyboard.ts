/** Which keys reach the drawing, and what the keys mean that the view handles itself. */

import { shortcutLetter } from '#common/page/typing.ts'

/** Marks the inputs of the command line and at the cursor: while they are empty, their keys count as the drawing's. */
export const COMMAND_INPUT_ATTRIBUTE = 'data-command-input'

const texts = new Set(['text', 'search', 'url', 'tel', 'email', 'password', 'number', 'date', 'time', 'color', 'range'])

interface Field {
  tagName?: string
  type?: string
  value?: string
  readOnly?: boolean
  isContentEditable?: boolean
  hasAttribute?(name: string): boolean
  closest?(selector: string): unknown
}

/** Whether the target takes what is typed, so that the drawing must not. */
export function takesTyping(target: EventTarget | null): boolean {
  const field = target as Field | null
  if (!field?.tagName) return false
  if (field.hasAttribute?.(COMMAND_INPUT_ATTRIBUTE)) return Boolean(field.value)
  if (field.isContentEditable) return true
  const tag = field.tagName.toUpperCase()
  // Closed lists are fields that only show their choice.
  return (
    tag === 'TEXTAREA' || tag === 'SELECT' || (tag === 'INPUT' && !field.readOnly && texts.has(field.type ?? 'text'))
  )
}

type KeyLike = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey' | 'target'> & {
  code?: string
  isComposing?: boolean
}

/** Keys that mean the drawing from every field. */
const everywhere = /^(F\d+|Escape|Shift)$/
const pressable =
  'button, a, summary, [role=button], [role=combobox], [role=menuitem], [role=option], [role=tab], [role=switch]'

export function reachesDrawing(event: KeyLike): boolean {
  const target = event.target as Field | null
  // While a word is composed, keys belong to the input method; under a dialog nothing may happen unseen.
  if (event.isComposing || target?.closest?.('[aria-modal=true]')) return false
  if (everywhere.test(event.key)) return true
  // A command has steps to take back while it follows the pointer with its fields.
  if (/^[zy]$/.test(shortcutLetter(event) ?? '') && target?.hasAttribute?.(COMMAND_INPUT_ATTRIBUTE)) return true
  // Whoever came to a button with Tab presses it or goes on from there.
  const isItsOwn = /^(Enter| |Tab)$/.test(event.key) && target?.closest?.(pressable)
  return !takesTyping(event.target) && !isItsOwn
}

export type ViewKey =
  | 'erase'
  | 'paste'
  | 'pasteAsBlock'
  | 'repeat'
  | 'escape'
  | 'objectSnap'
  | 'ortho'
  | 'undo'
  | 'redo'
  /** The browser's own action is suppressed, nothing else. */
  | 'suppress'

/** What a key asks of the view while no command takes it. */
export function viewKey(event: KeyLike): ViewKey | undefined {
  const { key, ctrlKey, shiftKey, altKey, metaKey } = event
  const none = !ctrlKey && !shiftKey && !altKey && !metaKey
  if (key === 'Escape') return 'escape'
  if (key === 'F3') return 'objectSnap'
  if (key === 'F8') return 'ortho'
  if (key === 'F11') return 'suppress'
  if (key === 'Delete') return none ? 'erase' : undefined
  if ((key === 'Enter' || key === ' ') && none) return 'repeat'
  const letter = shortcutLetter(event)
  if (letter === 'v') return shiftKey ? 'pasteAsBlock' : 'paste'
  if (letter === 'z') return shiftKey ? 'redo' : 'undo'
  if (letter === 'y') return 'redo'
  if (letter === 'p' || letter === '1' || (letter === 'c' && shiftKey)) return 'suppress'
  return undefined
}

/** What is typed after a press into the drawing belongs to the drawing. */
export function leaveField({ activeElement }: Document): void {
  if (takesTyping(activeElement)) (activeElement as HTMLElement).blur()
}
