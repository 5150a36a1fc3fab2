/** Signs that are typed as "%%" and a letter or a number. */

const signs: Readonly<Record<string, string>> = { c: '∅', d: '°', p: '±', '%': '%' }

export interface CodePiece {
  text: string
  /** What stands in the text for it; plain pieces have none. */
  key?: string
}

const CODE = /%%([1-9]\d{0,2}|[cdp%])/gi
/** A number changes with every figure that is typed, so the editor shows it as it is. */
const EDITOR_CODE = /%%([cdp%])/gi

const signOf = (key: string): string => signs[key.toLowerCase()] ?? String.fromCharCode(Number(key))

export const replaceTextContent = (text: string): string => text.replace(CODE, (_, key: string) => signOf(key))

/** Also reads signs written as their numbers. One pass, so that no sign is taken for part of another code. */
export function symbolReplace(text: string | undefined): string {
  if (!text) return ''
  const broken = text.replaceAll('"\\X', '\n')
  if (!broken.includes('%%')) return broken
  return broken.replace(
    /%%([1-9]\d{0,2}|[cdp%])|(?:\\U\+|%u)([0-9a-f]{4})|%([0-9a-f]{2})/gi,
    (_, key?: string, unit?: string, byte?: string) =>
      key ? signOf(key) : String.fromCharCode(Number.parseInt((unit ?? byte) as string, 16)),
  )
}

/** The pieces of a text in which codes are told apart from what is written out. */
export function symbolReplaceList(text: string, inEdit = false): CodePiece[] {
  if (!text.includes('%%')) return text ? [{ text }] : []
  const pieces: CodePiece[] = []
  let from = 0
  for (const match of text.matchAll(inEdit ? EDITOR_CODE : CODE)) {
    if (match.index > from) pieces.push({ text: text.slice(from, match.index) })
    pieces.push({ text: signOf(match[1]), key: match[0] })
    from = match.index + match[0].length
  }
  if (from < text.length) pieces.push({ text: text.slice(from) })
  return pieces
}

/** Pieces of a single line, in which "%%u" and "%%o" begin and end a line below or above the letters. */
export function splitLineToggles(text: string): { text: string; underline: boolean; overline: boolean }[] {
  const on = { underline: false, overline: false }
  return text.split(/(%%[uo])/i).flatMap((part, i) => {
    if (i % 2) {
      const key = part.toLowerCase() === '%%u' ? 'underline' : 'overline'
      on[key] = !on[key]
      return []
    }
    return part ? [{ text: part, ...on }] : []
  })
}
