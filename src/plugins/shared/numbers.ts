/** Letters that count: one or two of a kind. More of them are a word. */
const COUNTING = /(?<!\p{L})(?:[a-z]{1,2}|[A-Z]{1,2})$/u

/**
 * 9 becomes 10, L09 becomes L10, k becomes l, and behind Z comes AA. A name without a number is the first of its kind:
 * "Ground" becomes "Ground 2". Anything else gets a 1.
 */
export function increaseNumber(text: string): string {
  const digits = /\d+$/.exec(text)?.[0]
  if (digits) return text.slice(0, -digits.length) + (BigInt(digits) + 1n).toString().padStart(digits.length, '0')
  const letters = COUNTING.exec(text)?.[0]
  if (letters) return text.slice(0, -letters.length) + nextLetters(letters)
  if (/\p{L}$/u.test(text)) return /\p{Script=Han}$/u.test(text) ? `${text}2` : `${text} 2`
  return `${text.slice(0, -1)}1`
}

/** Behind Y1 comes Y2; a text without digits stays. */
export const nextNumber = (text: string): string => (/\d$/.test(text) ? increaseNumber(text) : text)

function nextLetters(letters: string): string {
  const last = letters.charCodeAt(letters.length - 1)
  const first = letters === letters.toUpperCase() ? 'A' : 'a'
  if (letters.at(-1)?.toUpperCase() !== 'Z') return letters.slice(0, -1) + String.fromCharCode(last + 1)
  return (letters.length > 1 ? nextLetters(letters.slice(0, -1)) : first) + first
}

/** Behind the highest of those that are counted in digits. */
export const numberBehind = (taken: readonly string[]): string =>
  String(taken.reduce((highest, text) => (/^\d+$/.test(text) ? Math.max(highest, Number(text)) : highest), 0) + 1)
