/** 9 becomes 10, L09 becomes L10, k becomes l, and behind Z comes AA. Anything else gets a 1. */
export function increaseNumber(text: string): string {
  const digits = /\d+$/.exec(text)?.[0]
  if (digits) return text.slice(0, -digits.length) + (BigInt(digits) + 1n).toString().padStart(digits.length, '0')
  const letters = /(?:[a-z]+|[A-Z]+)$/.exec(text)?.[0]
  if (letters) return text.slice(0, -letters.length) + nextLetters(letters)
  return `${text.slice(0, -1)}1`
}

function nextLetters(letters: string): string {
  const last = letters.charCodeAt(letters.length - 1)
  const first = letters === letters.toUpperCase() ? 'A' : 'a'
  if (letters.at(-1)?.toUpperCase() !== 'Z') return letters.slice(0, -1) + String.fromCharCode(last + 1)
  return (letters.length > 1 ? nextLetters(letters.slice(0, -1)) : first) + first
}

/** Behind the highest of those that are counted in digits. */
export const numberBehind = (taken: readonly string[]): string =>
  String(taken.reduce((highest, text) => (/^\d+$/.test(text) ? Math.max(highest, Number(text)) : highest), 0) + 1)
