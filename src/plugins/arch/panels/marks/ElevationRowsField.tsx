/*
 * Edits a list of storeys, each with an elevation and a floor name, one line of inputs per storey.
 * It keeps no state: each edit builds a new array from the given value and hands it to onChange,
 * and the owner must pass it back for the change to show.
 */
import { Button, Input } from 'antd'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { useText } from '#ui/kit/context.ts'
import { withStorey } from '../../commands/marks/elevation/elevationRows.ts'
import type { ElevationRow } from '../../objects/annotation/elevation/values.ts'
import './elevationRows.css'

/**
 * Measured elevations become read-only and lose their border, while floor names can still be typed
 * and rows added or removed.
 */
interface Props extends FieldProps<ElevationRow[]> {
  /** Nobody types their elevations. */
  isMeasured?: boolean
}

/** The storeys of a mark with their elevations, the highest one first as in the drawing. */
export default function ElevationRowsField({ id, value = [], onChange, isMeasured = false }: Props) {
  const text = useText()
  // The array and the row are both copied, so the given value is never altered. Spreading the old
  // row first keeps its other field: writing a floor leaves the elevation as it was.
  const write = (at: number, changes: ElevationRow) => onChange(value.with(at, { ...value[at], ...changes }))
  // Only the first elevation input takes the id, as an id may occur once in a page. Removing is
  // disabled for a single row, so the last storey can't be taken away here.
  return (
    <div className="elevation-rows">
      <div>
        {value.map((row, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have nothing else of their own
          <div key={i}>
            <Input
              id={i ? undefined : id}
              aria-label={text('word.elevation')}
              readOnly={isMeasured}
              variant={isMeasured ? 'borderless' : 'outlined'}
              value={row.elevation}
              onChange={(event) => write(i, { elevation: event.target.value })}
            />
            <Input
              aria-label={text('arch.elevation.floor')}
              value={row.floor}
              onChange={(event) => write(i, { floor: event.target.value })}
            />
            <Button
              size="small"
              type="text"
              disabled={value.length < 2}
              title={text('arch.elevation.removeRow')}
              aria-label={text('arch.elevation.removeRow')}
              onClick={() => onChange(value.toSpliced(i, 1))}
            >
              ×
            </Button>
          </div>
        ))}
      </div>
      <Button size="small" onClick={() => onChange(withStorey(value))}>
        {text('arch.elevation.addRow')}
      </Button>
    </div>
  )
}
