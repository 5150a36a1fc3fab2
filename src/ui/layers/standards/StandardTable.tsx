/*
 * Draws the items of a standard as a grid of buttons and swaps the clicked one for a field. The
 * table holds no data itself: `choose`, `change` and `chooseLineType` report to the parent by the
 * item's place in `items`, and the new values come back as props. Its own state is which cell is
 * being edited and, from `useSeenRows`, which rows are in sight. Just those rows are rendered, set
 * by their `top` inside a box as high as the whole list.
 */
import { type MouseEvent, useState } from 'react'
import type { LayerStandardItem } from '#common/protocol/standards.ts'
import { shownName } from '#common/storedNames.ts'
import ColorField from '../../fields/ColorField.tsx'
import LineWeightField, { LineWeightCell } from '../../fields/LineWeightField.tsx'
import { Swatch } from '../../fields/Swatch.tsx'
import TextField from '../../fields/TypedField.tsx'
import { useText } from '../../kit/context.ts'
import { CellField, ROW_HEIGHT, useSeenRows } from '../cells.tsx'

type Column = keyof LayerStandardItem

interface Props {
  items: readonly LayerStandardItem[]
  /** Places of the rows that are chosen. */
  chosen?: number
  isLocked: boolean
  choose(at: number): void
  change(at: number, change: Partial<LayerStandardItem>): void
  chooseLineType(at: number): void
}

/**
 * The order here is the order of the columns on screen, for the head and the rows alike.
 */
const columns = ['name', 'color', 'lineType', 'lineweight', 'desc', 'funcName'] as const
const labels: Record<Column, string> = {
  name: 'word.name',
  color: 'word.color',
  lineType: 'word.lineType',
  lineweight: 'layerManager.lineWeight',
  desc: 'layerManager.desc',
  funcName: 'layerStandard.funcName',
}

/** The layers of a standard. A click turns what is written into a field. */
export function StandardTable({ items, chosen, isLocked, choose, change, chooseLineType }: Props) {
  const text = useText()
  const { box, onScroll, start, count } = useSeenRows()
  // One cell at most is edited at a time. `at` is the place in the whole list and not among the
  // rendered rows, so scrolling does not move the field to another item.
  const [editing, setEditing] = useState<{ at: number; column: Column }>()

  const fieldOf = (item: LayerStandardItem, at: number, column: Column) => {
    // Closes the field before reporting. If the parent refuses the value, say a name already
    // taken, the cell simply shows the old one again.
    const take = (value: unknown) => {
      setEditing(undefined)
      change(at, { [column]: value })
    }
    const label = text(labels[column])
    // Color and line weight have pickers that open at once. The remaining columns share the text
    // field, where `onEnd` leaves the cell without reporting a value.
    if (column === 'color')
      return <ColorField key={column} isOpenFirst first={[]} label={label} value={item.color} onChange={take} />
    if (column === 'lineweight')
      return (
        <LineWeightField
          key={column}
          isOpenFirst
          isShowByLayerOrBlock={false}
          label={label}
          value={item.lineweight}
          onChange={take}
        />
      )
    return (
      <CellField key={column} onEnd={() => setEditing(undefined)}>
        <TextField
          label={label}
          value={column === 'desc' ? shownName(item.desc) : String(item[column])}
          onChange={take}
        />
      </CellField>
    )
  }
  // The counterpart of `fieldOf` for a cell at rest. The description passes `shownName` in both,
  // so what is read and what is offered for editing agree.
  const shownOf = (item: LayerStandardItem, column: Column) => {
    if (column === 'color') return <Swatch color={item.color} />
    if (column === 'lineweight') return <LineWeightCell weight={item.lineweight} />
    return column === 'desc' ? shownName(item.desc) : item[column]
  }
  const press = (at: number, column: Column) => (event: MouseEvent) => {
    // Keeps the click from also reaching handlers of the elements around the cell.
    event.stopPropagation()
    // Comes before the lock check: a row of a locked standard can be chosen, though none of its
    // cells opens.
    choose(at)
    if (isLocked) return
    // The line type is picked in a dialog of the parent, so this column never enters `editing` and
    // `fieldOf` needs no case for it.
    if (column === 'lineType') chooseLineType(at)
    else setEditing({ at, column })
  }
  return (
    <div
      ref={box}
      role="grid"
      tabIndex={0}
      data-focus
      aria-label={text('cmd.mechanicalLayerManager')}
      className="layer-table standard-table"
      onScroll={onScroll}
    >
      <div role="row" tabIndex={-1} className="layer-row layer-head">
        {columns.map((column) => (
          <span key={column} className={column === 'color' ? 'of-sign' : 'of-text'}>
            {text(labels[column])}
          </span>
        ))}
      </div>
      <div role="presentation" className="layer-rows" style={{ height: items.length * ROW_HEIGHT }}>
        {items.slice(start, start + count).map((item, i) => {
          // From the place in the slice back to the place in the list: with `start` 40 the third
          // rendered row, `i` 2, is item 42 and sits 42 row heights down.
          const at = start + i
          return (
            <div
              key={at}
              role="row"
              tabIndex={-1}
              aria-selected={at === chosen}
              className={`layer-row ${at === chosen ? 'chosen' : ''}`}
              style={{ top: at * ROW_HEIGHT }}
            >
              {columns.map((column) =>
                editing?.at === at && editing.column === column ? (
                  fieldOf(item, at, column)
                ) : (
                  <button
                    key={column}
                    type="button"
                    tabIndex={-1}
                    className={`layer-cell ${column === 'color' ? 'layer-color' : ''}`}
                    title={column === 'desc' ? shownName(item.desc) : String(item[column])}
                    aria-label={`${item.name}: ${text(labels[column])}`}
                    onClick={press(at, column)}
                  >
                    {shownOf(item, column)}
                  </button>
                ),
              )}
            </div>
          )
        })}
      </div>
    </div>
  )
}
