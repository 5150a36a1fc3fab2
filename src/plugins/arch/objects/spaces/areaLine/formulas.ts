import { formatMessage } from '#common/program/messages.ts'
/** What an area table counts: areas of lines, put together by hand. */

export type Operator = '+' | '-' | 'x' | '/'

export interface FormulaItem {
  /** An area line, or another formula of the tab. */
  ALCName: string
  /** Between its value and the factor. */
  symbol: Operator
  factor: number
  /** Between this item and the next one. */
  nextFormulaItemSymbol?: Operator
}
export interface Formula {
  /** A whole number. */
  id: string
  name: string
  detail: FormulaItem[]
}
export interface FormulaTab {
  tagName: string
  formulas: Formula[]
}

/** A quotient by 0 is 0: the others still count. */
function compute(a: number, operator: Operator, b: number): number {
  if (operator === '+') return a + b
  if (operator === '-') return a - b
  if (operator === 'x') return a * b
  return b === 0 ? 0 : a / b
}

const isProduct = (operator: Operator) => operator === 'x' || operator === '/'

/** Products and quotients first, then sums and differences, each from left to right. */
export function joined(values: readonly number[], operators: readonly Operator[]): number {
  const terms: { value: number; before: Operator }[] = []
  values.forEach((value, i) => {
    const before = i ? operators[i - 1] : '+'
    const last = terms.at(-1)
    if (last && isProduct(before)) last.value = compute(last.value, before, value)
    else terms.push({ value, before })
  })
  return terms.reduce((sum, { value, before }) => compute(sum, before, value), 0)
}

/**
 * The values of all formulas of a tab by name, in square metres. Where formulas name each other in a ring, the name that
 * closes it counts as none.
 */
export function formulaValues(formulas: readonly Formula[], areas: ReadonlyMap<string, number>): Map<string, number> {
  const values = new Map<string, number>()
  const open = new Set<string>()
  const valueOf = (name: string): number => {
    const known = areas.get(name) ?? values.get(name)
    if (known !== undefined) return known
    const formula = formulas.find((one) => one.name === name)
    if (!formula || open.has(name)) return 0
    open.add(name)
    const items = formula.detail.flatMap(({ ALCName, symbol, factor, nextFormulaItemSymbol = '+' as const }) => {
      const value = valueOf(ALCName)
      return value ? [{ value: compute(value, symbol, Number(factor)), next: nextFormulaItemSymbol }] : []
    })
    open.delete(name)
    const result = joined(
      items.map(({ value }) => value),
      items.map(({ next }) => next),
    )
    const value = Number.isFinite(result) ? result : 0
    values.set(name, value)
    return value
  }
  return new Map(formulas.map(({ name }) => [name, valueOf(name)]))
}

/** The formulas that name one, at whatever remove, and itself. */
function dependents(formulas: readonly Formula[], name: string): Set<string> {
  const found = new Set([name])
  // A set goes on with what is added meanwhile.
  for (const one of found)
    for (const formula of formulas) if (formula.detail.some(({ ALCName }) => ALCName === one)) found.add(formula.name)
  return found
}

/** What an item of a formula may name without closing a ring. */
export function namesFor(formulas: readonly Formula[], name: string, lines: readonly string[]): string[] {
  const taken = dependents(formulas, name)
  return [...lines, ...formulas.map((formula) => formula.name).filter((one) => !taken.has(one))]
}

/** Whether another formula or one of the names in a table needs it. */
export const isFormulaUsed = (formulas: readonly Formula[], name: string, shown: readonly string[] = []): boolean =>
  shown.includes(name) || dependents(formulas, name).size > 1

// ----- names and numbers of new ones -----

/** In the language of whoever makes it. */
function nextName(id: string, names: readonly string[]): string {
  const prefix = formatMessage(id)
  const numbers = names.flatMap((name) => {
    const digits = name.startsWith(prefix) ? name.slice(prefix.length) : ''
    return /^\d+$/.test(digits) ? Number(digits) : []
  })
  return `${prefix}${numbers.reduce((most, number) => Math.max(most, number), 0) + 1}`
}

export const nextAreaLineName = (lines: readonly { name: string }[]): string =>
  nextName(
    'arch.newName.areaLine',
    lines.map(({ name }) => name),
  )

export const newTab = (tabs: readonly FormulaTab[]): FormulaTab => ({
  tagName: nextName(
    'arch.newName.formulaTab',
    tabs.map(({ tagName }) => tagName),
  ),
  formulas: [],
})

export function newFormula(tabs: readonly FormulaTab[]): Formula {
  const last = tabs.flatMap(({ formulas }) => formulas).reduce((most, { id }) => Math.max(most, Number(id) || 0), -1)
  return {
    id: `${last + 1}`,
    name: `${formatMessage('arch.newName.formula')}1`,
    detail: [{ ALCName: '', symbol: 'x', factor: 1 }],
  }
}
