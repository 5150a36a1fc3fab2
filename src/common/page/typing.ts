/** What is meant, whichever keyboard or input method it was typed with. */

const signs: Record<string, string> = {
  '。': '.',
  '《': '<',
  '\u3000': ' ',
  '\u2212': '-',
  '‘': "'",
  '’': "'",
  '“': '"',
  '”': '"',
}

/** Numbers, points and names of commands in the signs in which they are read: "１００，２００" is "100,200". */
export const plainSigns = (text: string): string =>
  text.replace(
    /[！-～]|[。《\u3000\u2212‘’“”]/g,
    (sign) => signs[sign] ?? String.fromCharCode(sign.charCodeAt(0) - 0xfee0),
  )

/** The part of a number, before and behind a comma. What may count thousands is left alone. */
const decimal = /(?<![\d.,])(\d*),(\d+)(?![\d.,])/g
const isThousands = (whole: string, rest: string) => /^[1-9]\d{0,2}$/.test(whole) && rest.length === 3

/** One number, or a calculation with numbers, with decimal points. Between the values of a function a comma stays. */
export function plainNumber(typed: string): string {
  const text = plainSigns(typed)
  if (/[a-z]/i.test(text)) return text
  return text.replace(decimal, (all, whole, rest) => (isThousands(whole, rest) ? all : `${whole}.${rest}`))
}

/** What belongs to a number that is still being typed, where nothing else may stand. */
export const figuresOf = (typed: string): string =>
  plainSigns(typed)
    .replaceAll(',', '.')
    .replace(/[^\d.]/g, '')

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'> & { code?: string }

/** The small letter pressed with Ctrl or Cmd. Where the keyboard writes another script, the Latin one on the same key. */
export function shortcutLetter({ key, code = '', ctrlKey, altKey, metaKey }: KeyPress): string | undefined {
  if (!(ctrlKey || metaKey) || altKey) return undefined
  return key > '\u007f' && /^Key[A-Z]$/.test(code) ? code.slice(3).toLowerCase() : key.toLowerCase()
}

/** While a word is composed, its keys belong to the input method, also where the browser says so only by their code. */
export const isComposing = (event: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean =>
  event.isComposing || event.keyCode === 229
