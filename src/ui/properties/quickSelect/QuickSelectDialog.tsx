/*
 * Selects the objects whose property meets a condition. One example of each type among the
 * candidates supplies the property rows, and the chosen row supplies the operators and the first
 * value. Selecting runs the test from `fits` over the candidates and replaces the selection with
 * those found. Property, operator and value are derived from the raw choices on each render, so a
 * choice that no longer applies falls back without being reset.
 */
import { Button } from 'antd'
import { useMemo, useState } from 'react'
import { kindName } from '#commands/query/list/kindName.ts'
import { inSlices } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { OptionsField } from '../../fields/FieldSelect.tsx'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { withLoading } from '../../kit/state/withLoading.ts'
import { entitiesToFormData } from '../formData.ts'
import { PropertyField } from '../PropertyRow.tsx'
import { fits, type Operator, operatorsFor } from './conditions.ts'
import './quickSelect.css'

interface Inputs {
  drawing: DbDrawing
  /** Among these; without them among everything that can be selected here. */
  entityIds?: readonly string[]
}

/** One object of each type stands for all of them. */
function examplesOf(entities: readonly DbEntity[]): Map<string, DbEntity> {
  // A Map keeps the order of insertion, so kinds are listed in the order in which their first
  // objects occur.
  const examples = new Map<string, DbEntity>()
  for (const entity of entities) if (!examples.has(entity.typeName)) examples.set(entity.typeName, entity)
  return examples
}

/** Selects the objects that have a property in common. */
export default function QuickSelectDialog({ dialog, drawing, entityIds }: DialogContentProps<Inputs>) {
  const text = useText()
  const candidates = useMemo(() => {
    // Identifiers that lead to no entity are dropped here. If none is left, or none was given, the
    // active entities are used. Whether an object is selectable is checked after that choice, so
    // picked objects that are all unselectable give an empty list and not the whole drawing.
    const picked = entityIds?.map((id) => drawing.getObject(id)).filter((object) => object instanceof DbEntity)
    return (picked?.length ? picked : drawing.activeEntities).filter((entity) => entity.selectable)
  }, [drawing, entityIds])
  const examples = useMemo(() => examplesOf(candidates), [candidates])
  // A single type is chosen at once. The empty name stands for every kind.
  const [typeName, setTypeName] = useState(examples.size === 1 ? [...examples.keys()][0] : '')
  const rows = useMemo(() => {
    // With every kind shown, one example per type is merged, which leaves the rows that all types
    // share. A line and a circle offer their color but not the radius.
    const shown = [...examples.values()].filter((entity) => !typeName || entity.typeName === typeName)
    return entitiesToFormData(shown, text).flatMap(({ items }) => items.filter(({ nonCommit }) => !nonCommit))
  }, [examples, typeName, text])
  const [key, setKey] = useState<string>()
  // A property that the newly chosen kind lacks gives way to the first row. Without rows this is
  // undefined, and the fields for the condition disappear.
  const row = rows.find((one) => one.key === key) ?? rows[0]
  const offered = row ? operatorsFor(row.kind) : []
  const [chosenOp, setOp] = useState<Operator>('=')
  // '=' is offered for each kind of property, so it is a valid fallback: 'include' chosen for a
  // text becomes '=' for a switch. The choice itself is kept and applies again once a property
  // offers it.
  const op = offered.some((operator) => operator.op === chosenOp) ? chosenOp : '='
  /** As long as nothing else is chosen, the value of the first object. */
  const [typed, setTyped] = useState<{ key: string; value: unknown }>()
  // A typed value counts only for the property it was typed for. Where the examples differ the
  // field starts empty, because the mark for differing values is nothing to compare with.
  const value = typed && typed.key === row?.key ? typed.value : row?.isMultiEntityEdit ? undefined : row?.value

  const select = async () => {
    const found: DbEntity[] = []
    // Without a row there is no test, so nothing is found and the selection ends up empty.
    const isFitting = row && fits({ typeName, key: row.key, op, value })
    if (isFitting)
      await withLoading(
        inSlices(candidates, (entity) => void (isFitting(entity) && found.push(entity)), { budget: 25 }),
      )
    // Comes after the awaited search, so the former selection stays in place while that runs.
    drawing.selectSet.reset()
    // Without the other members of their groups.
    drawing.selectSet.addEntitiesImp(found, undefined, found)
    dialog.emit('confirm', found.length)
    dialog.close('confirm')
  }
  const pick = () => {
    // Closes without searching. 'select' tells the listener that the user wants to pick the
    // objects, and the selection isn't touched here.
    dialog.emit('apply', 'select')
    dialog.close()
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.quickSelect' }}
      footer={['cancel', { intlId: 'quickSelect.select', type: 'primary', handle: select }]}
      width={360}
    >
      <div className="param-fields quick-select">
        <div>
          <span>{text('quickSelect.among')}</span>
          <span>
            {text('quickSelect.count', { count: candidates.length })}
            <Button size="small" onClick={pick}>
              {text('quickSelect.pick')}
            </Button>
          </span>
        </div>
        <div>
          <label htmlFor="quick-select-kind">{text('palette.kinds')}</label>
          <OptionsField
            id="quick-select-kind"
            value={typeName}
            options={[
              { value: '', label: text('quickSelect.everyKind') },
              ...[...examples].map(([name, entity]) => ({ value: name, label: kindName(entity, text) })),
            ]}
            onChange={setTypeName}
          />
        </div>
        {row && (
          <>
            <div>
              <label htmlFor="quick-select-property">{text('quickSelect.property')}</label>
              <OptionsField
                id="quick-select-property"
                value={row.key}
                options={rows.map((one) => ({ value: one.key, label: one.displayName }))}
                onChange={setKey}
              />
            </div>
            <div>
              <label htmlFor="quick-select-operator">{text('quickSelect.operator')}</label>
              <OptionsField
                id="quick-select-operator"
                value={op}
                options={offered.map((one) => ({ value: one.op, label: text(one.label) }))}
                onChange={setOp}
              />
            </div>
            {op !== '.' && (
              <div>
                <label htmlFor="quick-select-value">{text('quickSelect.value')}</label>
                <PropertyField
                  key={row.key}
                  id="quick-select-value"
                  item={row}
                  value={value as string}
                  onChange={(next) => setTyped({ key: row.key, value: next })}
                />
              </div>
            )}
          </>
        )}
      </div>
    </DialogFrame>
  )
}
