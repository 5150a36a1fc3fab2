/**
 * What a tolerance frame says, row by row. Rows stand between line breaks, cells between "%%v", and signs are letters of
 * a font of their own, written "{\Fgdt;j}".
 */

export interface Datum {
  datum: string
  datumTail: string
  /** A sign before the letters; frames from elsewhere may have one. */
  datumHead?: string
}

/** A value with the signs around it. */
export interface Tolerance {
  head: string
  text: string
  tail: string
}

export interface GBDataItem {
  /** What is toleranced. */
  symbol: string
  toleranceHead: string
  tolerance: string
  toleranceTail: string
  /** Some frames have two of them. */
  second?: Tolerance
  datums: [Datum, Datum, Datum]
  /** Cells for which there is no field. */
  rest?: string[]
}

const CELL = '%%v'
const SIGN_CELL = /^\{\\F(?:gb)?gdt;([^{}])\}$/i
const HEAD = /^\{\\F(?:gb)?gdt;([^{}])\}/i
const TAIL = /\{\\F(?:gb)?gdt;([^{}])\}$/i

const noDatum = (): Datum => ({ datum: '', datumTail: '' })
export const createGBDataItem = (): GBDataItem => ({
  symbol: '',
  toleranceHead: '',
  tolerance: '',
  toleranceTail: '',
  datums: [noDatum(), noDatum(), noDatum()],
})

/** The signs around a value. A sign alone stands before it, or behind the letters of a datum. */
export function parseToleranceText(text = '', isDatum = false): Tolerance {
  const isAlone = SIGN_CELL.test(text)
  const head = (!isDatum || !isAlone) && HEAD.exec(text)
  const rest = head ? text.slice(head[0].length) : text
  const tail = TAIL.exec(rest)
  return { head: head ? head[1] : '', text: tail ? rest.slice(0, tail.index) : rest, tail: tail?.[1] ?? '' }
}

const run = (letter: string) => (letter ? `{\\Fgdt;${letter}}` : '')

export function getGbText(items: readonly GBDataItem[]): string {
  return items
    .map(({ symbol, toleranceHead, tolerance, toleranceTail, second, datums, rest = [] }) =>
      [
        run(symbol),
        run(toleranceHead) + tolerance.trim() + run(toleranceTail),
        second ? run(second.head) + second.text.trim() + run(second.tail) : '',
        ...datums.map(({ datumHead = '', datum, datumTail }) => run(datumHead) + datum.trim() + run(datumTail)),
        ...rest,
      ]
        .filter(Boolean)
        .join(CELL),
    )
    .filter(Boolean)
    .join('\n')
}

function itemOf(row: string): GBDataItem {
  const cells = row.split(CELL).filter((cell) => cell.trim())
  const symbol = SIGN_CELL.exec(cells[0]?.trim() ?? '')?.[1]
  if (symbol) cells.shift()
  const { head, text, tail } = parseToleranceText(cells.shift())
  // Datums are letters.
  const second = /^(\{[^{}]*\})?[\d.,]/.test(cells[0]?.trim() ?? '') && parseToleranceText(cells.shift())
  const datums = [0, 1, 2].map((): Datum => {
    const datum = parseToleranceText(cells.shift(), true)
    return { datum: datum.text, datumTail: datum.tail, ...(datum.head && { datumHead: datum.head }) }
  }) as GBDataItem['datums']
  return {
    symbol: symbol ?? '',
    toleranceHead: head,
    tolerance: text,
    toleranceTail: tail,
    ...(second && { second }),
    datums,
    ...(cells.length && { rest: cells }),
  }
}

/** With a second tolerance in every row, or without any. */
export const withSecond = (items: readonly GBDataItem[], isWanted: boolean): GBDataItem[] =>
  items.map(({ second = { head: '', text: '', tail: '' }, ...item }) => (isWanted ? { ...item, second } : item))

const isEmpty = (item: GBDataItem): boolean => !getGbText([item])

/** There is always an empty row at the end, for the next one. */
export const withEmptyRow = (items: readonly GBDataItem[]): GBDataItem[] => {
  const last = items.at(-1)
  return last && isEmpty(last) ? [...items] : [...items, createGBDataItem()]
}

export const itemsOf = (text: string): GBDataItem[] =>
  withEmptyRow(
    text
      .split('\n')
      .filter((row) => row.trim())
      .map(itemOf),
  )

/** Forms that need nothing to refer to. */
const withoutDatums: ReadonlySet<string> = new Set(['u', 'c', 'e', 'g'])
export const hasDatums = (symbol: string): boolean => !withoutDatums.has(symbol)

/** A row whose sign is cleared goes, unless it is the only one. */
export function setSymbol(items: readonly GBDataItem[], symbol: string, index: number): GBDataItem[] {
  if (!symbol && items.length > 1) return withEmptyRow(items.filter((_, i) => i !== index))
  const change = (item: GBDataItem): GBDataItem => ({
    ...item,
    symbol,
    ...(!hasDatums(symbol) && { datums: createGBDataItem().datums, rest: undefined }),
  })
  return withEmptyRow(items.map((item, i) => (i === index ? change(item) : item)))
}
