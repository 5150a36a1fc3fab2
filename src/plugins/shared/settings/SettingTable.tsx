/*
 * Draws setting records as a grid in which a cell is a button until a click puts a field in its
 * place. The path made of the row's path and the column's key names both the cell that is being
 * edited and the value that is reported. The table keeps no copy of the values: they come in
 * through the rows, and a new one goes out through the change callback, so the owner has to pass
 * it back for it to show. Switches report at once, while line types and columns with their own
 * opener hand the click over.
 */
import { Checkbox } from 'antd'
import { type CSSProperties, useRef, useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import ColorField from '#ui/fields/ColorField.tsx'
import { OptionsField } from '#ui/fields/FieldSelect.tsx'
import FontField from '#ui/fields/FontField.tsx'
import { LineTypeCell } from '#ui/fields/LineTypeField.tsx'
import LineWeightField, { LineWeightCell } from '#ui/fields/LineWeightField.tsx'
import { PlainNumberField } from '#ui/fields/NumberFields.tsx'
import { Swatch } from '#ui/fields/Swatch.tsx'
import TextField from '#ui/fields/TypedField.tsx'
import { useText } from '#ui/kit/context.ts'
import { CellField } from '#ui/layers/cells.tsx'
import '#ui/layers/layers.css'
import './settingTable.css'

export interface Column {
  key: string
  /** Message identifier. */
  label: string
  /** As in a grid. */
  width: string
  /**
   * A "dialog" column needs its opener, because the table has no field for that kind.
   */
  kind: 'text' | 'number' | 'color' | 'line-type' | 'line-weight' | 'font' | 'big-font' | 'select' | 'switch' | 'dialog'
  options?: readonly { value: string; message?: string }[]
  min?: number
  max?: number
  /**
   * A blank entry is dropped and the old value stays. The text is trimmed first, so "  " counts as
   * blank, while the number 0 becomes "0" and is accepted.
   */
  isRequired?: boolean
  /** What its cell tells. A text that is typed anew begins with that, and is stored once it is another one. */
  tell?(value: any): string
  /** Of a "dialog": what a click does. */
  open?(path: string, value: any): void
}

export interface Row {
  /** Where the row stands in the setting. */
  path: string
  label: string
  /**
   * Read by column key, so the row's path must lead to this same record in the setting.
   */
  record: object
}

interface Props {
  drawing: DbDrawing
  label: string
  first: string
  columns: readonly Column[]
  rows: readonly Row[]
  change(path: string, value: unknown): void
  chooseLineType(path: string, present: string): void
}

/** Line weights of layers are those of the drawing in hundredths of a millimetre; the setting has them in millimetres. */
const weightOf = (value: number) => (value >= 0 ? Math.round(value * 100) : value)

/** One row for each system. A click turns what is written into a field. */
export function SettingTable({ drawing, label, first, columns, rows, change, chooseLineType }: Props) {
  const text = useText()
  // The path of the one cell that shows a field. Opening another cell replaces it, so two are
  // never open at once.
  const [editing, setEditing] = useState<string>()
  const table = useRef<HTMLDivElement>(null)
  /** The keyboard stays in the table when a list closes. */
  const leave = () => {
    table.current?.focus()
    setEditing(undefined)
  }

  const optionsOf = ({ options = [] }: Column) =>
    options.map(({ value, message }) => ({ value, label: message ? text(message) : value }))
  const fieldOf = (column: Column, path: string, value: any) => {
    // All fields report through here. The field closes whether or not the value is accepted, and
    // an unchanged value isn't reported, so opening a cell and picking the same thing leaves no
    // edit behind.
    const take = (next: unknown) => {
      setEditing(undefined)
      if (next !== value && !(column.isRequired && !String(next).trim())) change(path, next)
    }
    const inputs = { label: text(column.label), value, onChange: take }
    const { kind, min, max } = column
    // The text field starts with this wording. When it comes back unaltered, the raw value is
    // handed on instead, so the wording itself is not stored as a change.
    const told = column.tell?.(value) ?? value
    if (kind === 'color') return <ColorField key={path} {...inputs} isOpenFirst first={[]} />
    // The field works in hundredths: 0.25 is shown as 25, and a choice of 30 is reported as 0.3.
    // Negative weights pass through unscaled both ways.
    if (kind === 'line-weight')
      return (
        <LineWeightField
          key={path}
          {...inputs}
          isOpenFirst
          isShowByLayerOrBlock={false}
          value={weightOf(value)}
          onChange={(weight) => take(weight >= 0 ? weight / 100 : weight)}
        />
      )
    // Closing a list without a choice has to end the editing too, otherwise the cell would stay a
    // field.
    const list = { ...inputs, isOpenFirst: true, onOpenChange: (isOpen: boolean) => !isOpen && leave() }
    if (kind === 'select') return <OptionsField key={path} {...list} options={optionsOf(column)} />
    // Matches both "font" and "big-font".
    if (kind.endsWith('font')) return <FontField key={path} {...list} isBig={kind === 'big-font'} />
    return (
      <CellField key={path} onEnd={() => setEditing(undefined)}>
        {kind === 'number' && <PlainNumberField {...inputs} field={{ min, max }} />}
        {kind === 'text' && (
          <TextField {...inputs} value={told} onChange={(next) => take(next === told ? value : next)} />
        )}
      </CellField>
    )
  }
  const shownOf = (column: Column, value: any) => {
    const { kind } = column
    if (kind === 'color') return <Swatch color={value} />
    if (kind === 'line-weight') return <LineWeightCell weight={weightOf(value)} />
    // Stands after colours and line weights, which keep their samples, and before line types,
    // which show the told text instead of a sample.
    if (column.tell) return column.tell(value)
    if (kind === 'line-type') return <LineTypeCell drawing={drawing} name={value} width={48} />
    // A value that is not among the options is shown as it is.
    return kind === 'select' ? (optionsOf(column).find((one) => one.value === value)?.label ?? value) : value
  }
  // With columns of 80px and 60px this gives "minmax(120px, 1fr) 80px 60px": the label column
  // takes the room that is left.
  const widths = { '--columns': ['minmax(120px, 1fr)', ...columns.map(({ width }) => width)].join(' ') }
  return (
    <div
      ref={table}
      role="grid"
      tabIndex={0}
      aria-label={label}
      className="layer-table setting-table"
      style={widths as CSSProperties}
    >
      <div role="row" tabIndex={-1} className="layer-row layer-head">
        <span className="of-text">{first}</span>
        {columns.map((column) => (
          <span key={column.key} className={column.kind === 'color' ? 'of-sign' : 'of-text'}>
            {text(column.label)}
          </span>
        ))}
      </div>
      {rows.map((row) => (
        <div key={row.path} role="row" tabIndex={-1} className="layer-row">
          <span className="of-text">{row.label}</span>
          {columns.map((column) => {
            // A row at "pipes.0" and the column "color" give "pipes.0.color".
            const path = `${row.path}.${column.key}`
            const value = (row.record as Record<string, any>)[column.key]
            if (editing === path) return fieldOf(column, path, value)
            const cellLabel = `${row.label}: ${text(column.label)}`
            if (column.kind === 'switch')
              return (
                <Checkbox
                  key={path}
                  aria-label={cellLabel}
                  checked={value}
                  onChange={({ target }) => change(path, target.checked)}
                />
              )
            const click = () => {
              // Line types come first, so an opener on such a column is not called.
              if (column.kind === 'line-type') chooseLineType(path, value)
              else if (column.open) column.open(path, value)
              else setEditing(path)
            }
            return (
              <button
                key={path}
                type="button"
                className={`layer-cell ${column.kind === 'color' ? 'layer-color' : ''}`}
                aria-label={cellLabel}
                title={column.tell?.(value) ?? String(value)}
                onClick={click}
              >
                {shownOf(column, value)}
              </button>
            )
          })}
        </div>
      ))}
    </div>
  )
}
