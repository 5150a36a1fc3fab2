import { getDelta, type RunAttributes, type TextRun } from '#database/entities/text/delta.ts'

/** Letters with their look on the clipboard: an element whose text is the list of runs. Others see the letters. */

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }

export const runsToHtml = (runs: readonly TextRun[]): string =>
  `<span >${JSON.stringify(runs).replace(/[&<>]/g, (sign) => escapes[sign])}</span>`

const kinds: Readonly<Record<keyof RunAttributes, string>> = {
  font: 'string',
  fontSize: 'number',
  height: 'number',
  widthFactor: 'number',
  color: 'string',
  oblique: 'number',
  strike: 'boolean',
  underline: 'boolean',
  overline: 'boolean',
  bold: 'boolean',
  italic: 'boolean',
  stackType: 'string',
  stack: 'string',
  stackPlace: 'string',
  circle: 'boolean',
  alignment: 'string',
  placeholderWidth: 'number',
  lineSpacing: 'number',
  lineSpacingType: 'string',
  thickness: 'number',
  block: 'boolean',
  script: 'boolean',
}

/** Anybody can write to the clipboard: only what is known is taken. */
function knownRun({ insert, attributes }: TextRun): TextRun {
  const known = Object.entries(attributes ?? {}).filter(
    ([key, value]) => Object.hasOwn(kinds, key) && typeof value === kinds[key as keyof RunAttributes],
  )
  return { insert, ...(known.length && { attributes: Object.fromEntries(known) }) }
}

/** Nothing when the clipboard has something else. */
export function runsOfText(text: string | null | undefined): TextRun[] | undefined {
  if (!text?.startsWith('[')) return undefined
  const runs = getDelta(text).filter((run) => run.insert)
  return runs.length ? runs.map(knownRun) : undefined
}

export function runsOfHtml(html: string): TextRun[] | undefined {
  // A document of its own, in which nothing is loaded or run.
  const page = new DOMParser().parseFromString(html, 'text/html')
  for (const span of page.querySelectorAll('span')) {
    const runs = runsOfText(span.textContent?.trim())
    if (runs) return runs
  }
  return undefined
}
