/** The names of keys as commands compare them. */
export const KEYBOARD_KEY = {
  SHIFT: 'SHIFT',
  CTRL: 'CONTROL',
  ALT: 'ALT',
  META: 'META',
  ENTER: 'ENTER',
  SPACE: ' ',
  ESC: 'ESCAPE',
  TAB: 'TAB',
  DELETE: 'DELETE',
  BACKSPACE: 'BACKSPACE',
  F3: 'F3',
  F8: 'F8',
  F11: 'F11',
  P: 'P',
  Z: 'Z',
  ALL: 'A',
  COPY: 'C',
  PASTE: 'V',
} as const

/** The keys that hand over what was typed. */
export const specialKeyNames: readonly string[] = [KEYBOARD_KEY.ENTER, KEYBOARD_KEY.SPACE]

type KeyEvent = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'>
export type AssistKey = 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'

export const getKeyDownKey = ({ key }: Pick<KeyEvent, 'key'>): string => key.toUpperCase()
export const isDelete = (key: string): boolean => key.toUpperCase() === KEYBOARD_KEY.DELETE
export const isEnter = (event: Pick<KeyEvent, 'key'>): boolean => getKeyDownKey(event) === KEYBOARD_KEY.ENTER
export const isSpace = ({ key }: Pick<KeyEvent, 'key'>): boolean => key === KEYBOARD_KEY.SPACE

/** Whether one of the listed modifier keys is held; without a list, any. */
export const hasAssistKey = (
  event: KeyEvent,
  keys: readonly AssistKey[] = ['ctrlKey', 'shiftKey', 'altKey', 'metaKey'],
): boolean => keys.some((key) => event[key])

/** Some keyboards have letters behind AltGr, which counts as Ctrl and Alt on some systems. */
export const typesLetter = (event: KeyboardEvent): boolean =>
  event.key.length === 1 && !event.metaKey && (!(event.ctrlKey || event.altKey) || event.getModifierState('AltGraph'))
