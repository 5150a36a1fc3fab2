/*
 * Shows the panel for placing extinguishers and holds back numbers that are still being typed.
 * Edits reach take, which keeps an unfinished number in typed alone or passes it to check; check
 * settles model, symbol and numbers, and calls change only when needChange returns a record. The
 * fields show the record with typed laid over it.
 */
import { useEffect, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import {
  changeBox,
  extinguisherNumbers,
  isUnfinished,
  modelsOf,
  needChange,
  RADIUS_UNITS,
  setModelType,
} from './extinguisherRules.ts'
import { useLibrary } from '../../../shared/symbols/useLibrary.ts'
import { LibrarySymbol, type OutsideInputs } from './LibrarySymbol.tsx'
import { extinguisherSymbols } from './symbols.ts'

type Values = Record<string, any>

const typedIn = (values: Values): Values =>
  Object.fromEntries(['boxModel', ...Object.keys(extinguisherNumbers)].map((field) => [field, values[field]]))

/** The extinguishers to place. Its numbers are checked before the command gets them. */
export default function ExtinguisherDialog(inputs: OutsideInputs) {
  const text = useText()
  const [values, change] = useParams(inputs)
  /** As it stands in the fields. */
  const [typed, setTyped] = useState<Values>({})
  const { dialog, title, fields, drawing } = inputs
  const library = useLibrary(drawing, extinguisherSymbols)
  const { found } = library

  // The record's radius of 1000 is shown as 10, and typed comes last so that raw text wins over
  // the stored number.
  const current: Values = { ...values, protectiveRadius: values.protectiveRadius / RADIUS_UNITS, ...typed }
  // Kinds count from 1, so type '2' takes found[1]; a type without a list gets the first one.
  const listOf = ({ type }: Values) => found?.[type - 1] ?? found?.[0]
  const check = (changes: Values) => {
    const next = setModelType({ ...current, ...changeBox(changes) })
    const symbols = listOf(next)
    // A symbol that is not in the list of the new kind gives way to the first one there.
    const symbol = symbols?.find(({ id }) => id === next.symbolId) ?? symbols?.[0]
    const { shown, record } = needChange({ ...next, symbolId: symbol?.id ?? next.symbolId })
    setTyped(typedIn(shown))
    if (record) change(record)
  }
  const take = (changes: Values) => {
    // Typing 0.5 passes through '0' and '0.'; checked at once, a scale of '0' would turn into 1
    // under the user's hands. The blur handler below checks whatever stays unfinished.
    if (isUnfinished(changes)) setTyped(typedIn({ ...current, ...changeBox(changes) }))
    else check(changes)
  }
  const options = modelsOf(current.type).map((value) => ({ value }))
  const shownFields = fields.map((field) => (field.field === 'model' ? { ...field, options } : field))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the symbols are there
  useEffect(() => {
    if (found) check({})
  }, [found])
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={300} saveOptions="commandPanel">
      <LibrarySymbol
        items={listOf(current)}
        library={library}
        value={current.symbolId}
        onChange={({ id }) => check({ symbolId: id })}
      />
      <div role="presentation" onBlur={() => isUnfinished(typed) && check({})}>
        <ParamFields fields={shownFields} values={current} onChange={take} />
      </div>
    </DraggablePanel>
  )
}
