import { increaseNumber } from '#plugins/shared/numbers.ts'
import {
  type Formula,
  type FormulaTab,
  formulaValues,
  isFormulaUsed,
  namesFor,
  newFormula,
  newTab,
} from '../../../objects/spaces/areaLine/formulas.ts'
import { type AreaRows, CELL_DEFAULTS, type TableState } from './tableCells.ts'

/** What the panel of area lines keeps while it is open. The functions below change the state that they are given. */
export interface AreaTableState extends TableState {
  /** In the order of the group's lines. Formulas are offered the selected ones. */
  areaLineContainer: { name: string; isSelected: boolean }[]
  customFormulas: FormulaTab[]
  /** The set of formulas that is shown, and from which the table is filled. */
  activeTab: number
}

const activeOf = ({ customFormulas, activeTab }: AreaTableState): Formula[] => customFormulas[activeTab]?.formulas ?? []
const boundNames = ({ tableProps }: AreaTableState) => tableProps.flat().flatMap(({ formulaName }) => formulaName ?? [])

// ----- sets of formulas -----

/** A new set with one formula to begin with. */
export function addFormulas(state: AreaTableState): void {
  const { customFormulas } = state
  const tab = { ...newTab(customFormulas), formulas: [newFormula(customFormulas)] }
  state.activeTab = customFormulas.push(tab) - 1
}

/** The one beside it is shown next. The last one stays. */
export function deleteTab(index: number, state: AreaTableState): void {
  if (state.customFormulas.length < 2) return
  state.customFormulas.splice(index, 1)
  if (state.activeTab >= index) state.activeTab = Math.max(0, state.activeTab - 1)
}

// ----- formulas of the active set -----

const takenNames = (state: AreaTableState) =>
  new Set([...state.areaLineContainer, ...activeOf(state)].map(({ name }) => name))

export function addFormula(state: AreaTableState): void {
  const formula = newFormula(state.customFormulas)
  const taken = takenNames(state)
  while (taken.has(formula.name)) formula.name = increaseNumber(formula.name)
  if (!state.customFormulas.length) addFormulas(state)
  else activeOf(state).push(formula)
}

/** Wherever it is used, it goes by the new name. False when somebody else has that one. */
export function renameFormula(index: number, name: string, state: AreaTableState): boolean {
  const formula = activeOf(state)[index]
  if (!name || name === formula.name) return name === formula.name
  if (takenNames(state).has(name)) return false
  const before = formula.name
  formula.name = name
  for (const item of activeOf(state).flatMap(({ detail }) => detail)) if (item.ALCName === before) item.ALCName = name
  for (const cell of state.tableProps.flat())
    if (cell.formulaName === before) Object.assign(cell, { formulaName: name, content: name })
  return true
}

/** What its items may name. */
export const getOptions = (name: string, state: AreaTableState): string[] =>
  namesFor(
    activeOf(state),
    name,
    state.areaLineContainer.filter(({ isSelected }) => isSelected).map((line) => line.name),
  )

export const canDeleteFormula = (index: number, state: AreaTableState): boolean =>
  !isFormulaUsed(activeOf(state), activeOf(state)[index].name, boundNames(state))

/** False when something still needs it. */
export function deleteFormula(index: number, state: AreaTableState): boolean {
  const isFree = canDeleteFormula(index, state)
  if (isFree) activeOf(state).splice(index, 1)
  return isFree
}

export const isLineUsed = (name: string, state: AreaTableState): boolean =>
  boundNames(state).includes(name) ||
  state.customFormulas.some(({ formulas }) =>
    formulas.some(({ detail }) => detail.some(({ ALCName }) => ALCName === name)),
  )

/** In square metres, by name. */
export const calculateResults = (areas: ReadonlyMap<string, number>, state: AreaTableState): Map<string, number> =>
  formulaValues(activeOf(state), areas)

// ----- lines -----

/** Takes over the group's lines as they are now. New ones are selected. */
export function handleAddAreaLineEvent(lines: readonly { name: string }[], state: AreaTableState): void {
  const known = new Map(state.areaLineContainer.map((line) => [line.name, line.isSelected]))
  state.areaLineContainer = lines.map(({ name }) => ({ name, isSelected: known.get(name) ?? true }))
}

// ----- the table -----

export interface BuiltTable {
  tableProps: AreaRows
  /** The cells that show a value, by their row and their number in it. */
  areaLineFormula: { r: number; c: number; formulaId: string }[]
}

/** With values in place of names. A name that nobody has any more stays as it is. */
export function buildTable(areas: ReadonlyMap<string, number>, state: AreaTableState): BuiltTable {
  const results = calculateResults(areas, state)
  const areaLineFormula: BuiltTable['areaLineFormula'] = []
  const tableProps = state.tableProps.map((cells, r) =>
    cells.map((cell, c) => {
      const { formulaName = '', tol = CELL_DEFAULTS.tol } = cell
      const value = results.get(formulaName) ?? areas.get(formulaName)
      if (value === undefined) return cell
      const formula = activeOf(state).find(({ name }) => name === formulaName)
      areaLineFormula.push({ r, c, formulaId: formula?.id ?? formulaName })
      return { ...cell, content: value.toFixed(tol) }
    }),
  )
  return { tableProps, areaLineFormula }
}
