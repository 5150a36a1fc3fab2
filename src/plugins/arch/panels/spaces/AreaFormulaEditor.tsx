/*
 * Edits sets of area formulas, one set per tab, each formula being a name with a row of items
 * joined by operators. Nothing is changed in place here: each edit goes as a function to act,
 * which hands it the state to alter, and the components draw what comes back in their props. The
 * result of act tells whether an edit was taken, which the name field and the delete button
 * respond to.
 */
import { Button, Input, Tabs } from 'antd'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import {
  addFormula,
  addFormulas,
  type AreaTableState,
  deleteFormula,
  deleteTab,
  getOptions,
  renameFormula,
} from '../../commands/spaces/areaLines/areaFormulas.ts'
import type { Formula, FormulaItem, Operator } from '../../objects/spaces/areaLine/formulas.ts'
import type { Act } from './AreaTablePanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

/**
 * The labels are typographic signs while the values are what formulas store: multiplication is the
 * letter x, and minus the plain hyphen.
 */
const operators: readonly { value: Operator; label: string }[] = [
  { value: '+', label: '+' },
  { value: '-', label: '−' },
  { value: 'x', label: '×' },
  { value: '/', label: '÷' },
]

interface FormulaProps {
  formula: Formula
  index: number
  /**
   * Undefined if there is no result for the formula's name; a dash is shown then, whereas a result
   * of 0 appears as 0.00.
   */
  value?: number
  state: AreaTableState
  act: Act
  refuse(): void
}

function FormulaRows({ formula, index, value, state, act, refuse }: FormulaProps) {
  const text = useText()
  const { name, detail } = formula
  // Finds the formula again in the state that act hands over. Edits must go there and not to the
  // formula from the props, which belongs to the state being shown.
  const formulaIn = (next: AreaTableState) => next.customFormulas[next.activeTab].formulas[index]
  const change = (item: number, changes: Partial<FormulaItem>) =>
    act((next) => {
      // Only the given fields are overwritten, so a new factor leaves the name and the operators
      // of the item alone.
      Object.assign(formulaIn(next).detail[item], changes)
    })
  const options = getOptions(name, state).map((option) => ({ value: option }))
  // The name field keeps its own text while typing and is renamed on leaving it; its key is the
  // name, so a new name mounts it afresh. The last item has a plus button where the others have
  // the operator that leads to the next one. A single item can't be removed, so a formula isn't
  // emptied here.
  return (
    <fieldset className="area-formula">
      <div>
        <Input
          key={name}
          size="small"
          aria-label={text('arch.room.name')}
          defaultValue={name}
          onBlur={(event) => {
            const input = event.target
            // A refused name changes no key, so the field would go on showing the typed text; the
            // old name is put back by hand.
            if (!act((next) => renameFormula(index, input.value.trim(), next))) input.value = name
          }}
        />
        <output>{value === undefined ? '–' : `${value.toFixed(2)} ${shownName('m²')}`}</output>
        <Button size="small" type="text" onClick={() => act((next) => deleteFormula(index, next)) || refuse()}>
          {text('word.delete')}
        </Button>
      </div>
      {detail.map((item, i) => (
        // Items have no names of their own.
        // biome-ignore lint/suspicious/noArrayIndexKey: fields hold no state beyond their values
        <div key={i}>
          <ListSelect
            size="small"
            aria-label={text('kind.areaLine')}
            value={item.ALCName || undefined}
            options={options}
            onChange={(ALCName) => change(i, { ALCName })}
          />
          <ListSelect
            size="small"
            aria-label={text('arch.areaTable.operation')}
            value={item.symbol}
            options={[...operators]}
            onChange={(symbol) => change(i, { symbol })}
          />
          <NumberInput
            size="small"
            aria-label={text('arch.areaTable.factor')}
            value={item.factor}
            onChange={(factor) => factor !== null && change(i, { factor })}
          />
          {i < detail.length - 1 ? (
            <ListSelect
              size="small"
              aria-label={text('arch.areaTable.next')}
              value={item.nextFormulaItemSymbol ?? '+'}
              options={[...operators]}
              onChange={(nextFormulaItemSymbol) => change(i, { nextFormulaItemSymbol })}
            />
          ) : (
            <Button
              size="small"
              onClick={() =>
                act((next) => {
                  // A new item has no area line chosen yet, shown as an empty choice, and starts
                  // with the neutral factor: times 1.
                  formulaIn(next).detail.push({ ALCName: '', symbol: 'x', factor: 1 })
                })
              }
            >
              +
            </Button>
          )}
          <Button
            size="small"
            type="text"
            disabled={detail.length < 2}
            aria-label={text('word.delete')}
            onClick={() =>
              act((next) => {
                // The operator to the next item is stored in the item itself, so it goes away with
                // it.
                formulaIn(next).detail.splice(i, 1)
              })
            }
          >
            ×
          </Button>
        </div>
      ))}
    </fieldset>
  )
}

interface EditorProps extends Pick<FormulaProps, 'state' | 'act' | 'refuse'> {
  /**
   * Keyed by the formula's name, not its id, so a result is found only under the name the formula
   * has now.
   */
  results: ReadonlyMap<string, number>
}

/** Sets of formulas, a tab each. The table is filled from the one that is shown. */
export function AreaFormulaEditor({ state, results, act, refuse }: EditorProps) {
  const text = useText()
  const { customFormulas, activeTab } = state
  // If no set belongs to the active tab, the list is simply empty.
  const formulas = customFormulas[activeTab]?.formulas ?? []
  // Tabs are keyed by their position, written as text and turned back into a number on each event.
  // For an added tab the key is ignored, as only deleting needs a position. The last remaining tab
  // can't be closed.
  return (
    <div className="area-formulas">
      <Tabs
        size="small"
        type="editable-card"
        activeKey={String(activeTab)}
        items={customFormulas.map(({ tagName }, i) => ({
          key: String(i),
          label: tagName,
          closable: customFormulas.length > 1,
        }))}
        onChange={(key) =>
          act((next) => {
            next.activeTab = Number(key)
          })
        }
        onEdit={(key, action) => act((next) => (action === 'add' ? addFormulas(next) : deleteTab(Number(key), next)))}
      />
      {formulas.map((formula, i) => (
        <FormulaRows
          key={formula.id}
          {...{ formula, state, act, refuse }}
          index={i}
          value={results.get(formula.name)}
        />
      ))}
      <Button onClick={() => act(addFormula)}>{text('arch.areaTable.addFormula')}</Button>
    </div>
  )
}
