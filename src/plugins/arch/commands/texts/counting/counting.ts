/** What a text counts on by: figures, a letter or a Chinese numeral. */

const NUMERALS = [...'零一二三四五六七八九']
const FIRST = { lower: 97, upper: 65 } as const
const LETTERS = 26

export interface Counter {
  /** Where it stands in the text. */
  start: number
  token: string
}

/** Under a letter of a text; all figures beside each other are one number. */
export function counterAt(text: string, index: number): Counter | undefined {
  const character = text[index]
  if (!character) return undefined
  if (/\d/.test(character)) {
    const start = index - (/\d*$/.exec(text.slice(0, index))?.[0].length ?? 0)
    return { start, token: /^\d+/.exec(text.slice(start))?.[0] ?? character }
  }
  return /[a-z]/i.test(character) || NUMERALS.includes(character) ? { start: index, token: character } : undefined
}

const wrapped = (value: number, count: number) => ((value % count) + count) % count

/** Numbers keep their zeros in front and never fall below 0. Letters and numerals begin again. */
export function countOn(token: string, step: number): string {
  if (/^\d+$/.test(token)) {
    const next = BigInt(token) + BigInt(Math.round(step))
    return String(next > 0n ? next : 0n).padStart(token.length, '0')
  }
  const numeral = NUMERALS.indexOf(token)
  if (numeral >= 0) return NUMERALS[wrapped(numeral + Math.round(step), NUMERALS.length)]
  const first = token >= 'a' ? FIRST.lower : FIRST.upper
  return String.fromCharCode(first + wrapped(token.charCodeAt(0) - first + Math.round(step), LETTERS))
}
