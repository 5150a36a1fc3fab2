/*
 * Draws an editable preview of the area table together with the tools that change it. Dragging
 * over cells sets the selection in the shared panel state, and the buttons and fields pass
 * operations to act, which runs them on a copy of that state. The only thing kept here is the cell
 * where a drag began, so what is shown comes back down through the state. Content and binding can
 * be set for a single selected cell, while alignment, text height and tol apply to the selection
 * as a whole.
 */
import { Button, Input } from 'antd'
import { useRef } from 'react'
import { TableCellAlignment } from '#database/entities/table/records.ts'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { type AreaTableState, getOptions } from '../../commands/spaces/areaLines/areaFormulas.ts'
import {
  addCol,
  addRow,
  CELL_DEFAULTS,
  type CellOwner,
  changeCells,
  copyCell,
  deleteCell,
  handleMouseUpOnTable,
  mergeCell,
  selectBetween,
  splitCell,
} from '../../commands/spaces/areaLines/tableCells.ts'
import type { Act } from './AreaTablePanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

/**
 * A key here is the React key of its button and the end of its text id. The prefix add also keeps
 * a button enabled while no cell is selected, so renaming a key can change when its button works.
 */
const operations = { addRow, addCol, copyCell, mergeCell, splitCell }
/** Where the content of a cell stands, row by row from its upper left corner. */
const alignments = ['Up', 'Middle', 'Down'].flatMap((vertical, row) =>
  ['left', 'middle', 'right'].map((side, col) => ({
    value: (row * 3 + col + 1) as TableCellAlignment,
    name: `noun.textAlignment.${side}${vertical}`,
  })),
)
/**
 * Undoes the numbering used in alignments: the remainder gives the column and the whole quotient
 * gives the row. For 6, 5 % 3 = 2 is right and floor(5 / 3) = 1 is middle. A cell without an
 * alignment is placed as Center.
 */
const placeOf = (alignment: TableCellAlignment = TableCellAlignment.Center) =>
  ({
    textAlign: (['left', 'center', 'right'] as const)[(alignment - 1) % 3],
    verticalAlign: (['top', 'middle', 'bottom'] as const)[Math.floor((alignment - 1) / 3)],
  }) as const

/** The table as it will be placed. Cells are selected by dragging; one that is bound shows a value in the end. */
export function AreaTableCellEditor({ state, act }: { state: AreaTableState; act: Act }) {
  const text = useText()
  const { tableProps, selectedCells } = state
  // The cell where the pointer went down, or undefined while no drag is running. A ref is enough
  // because nothing drawn depends on it, and the next pointer event can read it without waiting
  // for a render.
  const begin = useRef<CellOwner>(undefined)
  const isSelected = (row: number, col: number) => selectedCells.some((cell) => cell.row === row && cell.col === col)
  // Replaces the selection with what lies between the start of the drag and this cell. Without a
  // start the cell serves as both ends.
  const select = (to: CellOwner) =>
    act((next) => {
      next.selectedCells = selectBetween(next.tableProps, begin.current ?? to, to)
    })
  // Supplies the alignment, fontSize and tol for the fields below, which ignore them while nothing
  // is selected. It runs on each render with the state itself, not with a copy from act.
  const common = handleMouseUpOnTable(state)
  const change = (changes: Parameters<typeof changeCells>[0]) => act((next) => changeCells(changes, next))
  const [first] = selectedCells
  // Undefined for no cell or for several, which empties and disables the fields for text and
  // binding. The optional access covers a selection whose row is not in the table.
  const only = selectedCells.length === 1 ? tableProps[first.row]?.[first.col] : undefined
  // No formula is called so, which leaves every name to choose from.
  const names = getOptions('', state)
  const isEmpty = !selectedCells.length
  return (
    <div className="area-table">
      <div className="area-table-tools">
        {Object.entries(operations).map(([name, operation]) => (
          <Button
            key={name}
            size="small"
            disabled={isEmpty && !name.startsWith('add')}
            onClick={() => act((next) => operation(next))}
          >
            {text(`arch.areaTable.${name}`)}
          </Button>
        ))}
        <Button
          size="small"
          disabled={selectedCells.length < 2}
          onClick={() => act((next) => deleteCell(undefined, next))}
        >
          {text('word.delete')}
        </Button>
      </div>
      <div className="area-table-tools">
        <Input
          size="small"
          disabled={!only}
          aria-label={text('wsd.common.textContent')}
          value={only?.content ?? ''}
          onChange={(event) => change({ content: event.target.value, formulaName: undefined })}
        />
        <ListSelect
          size="small"
          allowClear
          disabled={!only}
          placeholder={text('arch.areaTable.bind')}
          aria-label={text('arch.areaTable.bind')}
          value={only?.formulaName}
          options={names.map((value) => ({ value }))}
          onChange={(name?: string) => change({ formulaName: name, content: name ?? '' })}
        />
      </div>
      <div className="area-table-tools">
        <ListSelect
          size="small"
          disabled={isEmpty}
          aria-label={text('arch.multiText.textAlign')}
          value={isEmpty ? undefined : common.alignment}
          options={alignments.map(({ value, name }) => ({ value, label: text(name) }))}
          onChange={(alignment) => change({ alignment: alignment as TableCellAlignment })}
        />
        <NumberInput
          size="small"
          min={0.5}
          disabled={isEmpty}
          prefix={text('wsd.common.textHeight')}
          aria-label={text('wsd.common.textHeight')}
          value={isEmpty ? null : common.fontSize}
          onChange={(fontSize) => change({ fontSize: fontSize ?? CELL_DEFAULTS.fontSize })}
        />
        <NumberInput
          size="small"
          min={0}
          max={8}
          precision={0}
          disabled={isEmpty}
          prefix={text('arch.areaTable.tol')}
          aria-label={text('arch.areaTable.tol')}
          value={isEmpty ? null : common.tol}
          onChange={(tol) => change({ tol: tol ?? CELL_DEFAULTS.tol })}
        />
      </div>
      <table
        tabIndex={0}
        onKeyDown={(event) => {
          if (event.key !== 'Delete') return
          // Otherwise the key press would travel on to handlers of the enclosing elements.
          event.stopPropagation()
          act((next) => deleteCell(event, next))
        }}
        onPointerUp={() => {
          // After a release over the table, entering a cell no longer stretches the selection.
          begin.current = undefined
        }}
      >
        <tbody>
          {tableProps.map((cells, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows are their places
            <tr key={row}>
              {cells.map((cell, col) => (
                <td
                  // biome-ignore lint/suspicious/noArrayIndexKey: cells are their places
                  key={col}
                  colSpan={cell.colspan}
                  rowSpan={cell.rowspan}
                  style={placeOf(cell.alignment)}
                  aria-selected={isSelected(row, col)}
                  data-bound={cell.formulaName !== undefined || undefined}
                  onPointerDown={() => {
                    // Set before select, which measures from it. Pressing at row 1, col 0 and then
                    // entering row 2, col 1 passes these two cells to selectBetween as the ends.
                    begin.current = { row, col }
                    select({ row, col })
                  }}
                  onPointerEnter={() => begin.current && select({ row, col })}
                >
                  {cell.content}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}
