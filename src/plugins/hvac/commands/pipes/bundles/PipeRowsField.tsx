/*
 * Edits a list of rows that its parent holds: the rows come in as a value and each edit hands a
 * new array to `onChange`, so no state is kept here. The first row has neither a spacing field nor
 * a button to remove it, as no pipe comes before it, and so the list can't be emptied from here.
 */
import { Button } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'
import { hvacKeyToIntlId, PiplelineSmallCategories } from '../../../names.ts'
import { addItem, type Row } from './rows.ts'
import './pipeRows.css'

/** The pipes of a bundle: what runs in each, and how far it is from the one before. */
export default function PipeRowsField({ id, value: rows, onChange }: FieldProps<Row[]>) {
  const text = useText()
  const options = Object.values(PiplelineSmallCategories).map((value) => ({
    value,
    label: text(hvacKeyToIntlId(value)),
  }))
  // The row is copied, not written to. A cleared number field gives null, which is dropped before
  // it gets here, so the old spacing stays.
  const change = (at: number, changes: Partial<Row>) =>
    onChange(rows.map((row, i) => (i === at ? { ...row, ...changes } : row)))
  // Removing a row leaves the other spacings alone: with 200 and 150 in the second and third rows,
  // removing the second puts the third pipe 150 from the first.
  return (
    <div id={id} className="pipe-rows">
      {rows.map((row, i) => {
        const label = text('hvac.bundle.row', { number: i + 1 })
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no names of their own
          <div key={i}>
            <ListSelect
              aria-label={label}
              options={options}
              value={row.pipeLine}
              onChange={(pipeLine) => change(i, { pipeLine })}
            />
            {i > 0 && (
              <NumberInput
                aria-label={`${label}: ${text('hvac.bundle.spacing')}`}
                min={1}
                max={100_000}
                suffix="mm"
                value={row.pipelineSpacing}
                onChange={(pipelineSpacing) => pipelineSpacing !== null && change(i, { pipelineSpacing })}
              />
            )}
            {i > 0 && (
              <Button
                size="small"
                type="text"
                aria-label={`${label}: ${text('hvac.bundle.remove')}`}
                onClick={() => onChange(rows.filter((_, n) => n !== i))}
              >
                ×
              </Button>
            )}
          </div>
        )
      })}
      <Button size="small" onClick={() => onChange(addItem(rows))}>
        {text('hvac.bundle.add')}
      </Button>
    </div>
  )
}
