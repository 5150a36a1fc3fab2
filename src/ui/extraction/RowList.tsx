/*
 * Lists the extracted rows as a table with tick boxes and creates elements only for those in view.
 * Rows, numbers and ticks come from outside, and each tick is reported back through the callbacks
 * rather than kept here. The one state is the picture, which is fetched when the popover of a
 * specification shows it.
 */
import { Popover } from 'antd'
import { useEffect, useState } from 'react'
import { useText } from '../kit/context.ts'
import { ROW_HEIGHT, useSeenRows } from '../layers/cells.tsx'
import type { ExtractRow } from './rows/row.ts'

/**
 * The order of the columns on screen. Each name is a key of the row and also the end of the id of
 * its heading, so a new column needs a message; the number column is put in front separately.
 */
export const columns = [
  'type',
  'specification',
  'measurement',
  'upper',
  'lower',
  'upperLimit',
  'lowerLimit',
] as const satisfies readonly (keyof ExtractRow)[]

interface Props {
  rows: readonly ExtractRow[]
  /**
   * By the id of the row. With withFound set, a number that the row brought along goes first and
   * this one fills in.
   */
  numbers: ReadonlyMap<string, number>
  checked: ReadonlySet<string>
  /** Shows the numbers that stand in the drawing already. */
  withFound: boolean
  /**
   * May give undefined; then the popover has its caption alone.
   */
  pictureOf(id: string): Promise<string | undefined>
  onCheck(id: string, isOn: boolean): void
  /**
   * Gets the state wanted for all rows: false only when every row is ticked already.
   */
  onCheckAll(isOn: boolean): void
}

/** What a row is about, without looking for it in the drawing. */
function RowPicture({ row, pictureOf }: { row: ExtractRow } & Pick<Props, 'pictureOf'>) {
  const [source, setSource] = useState<string>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it is shown
  useEffect(() => {
    // Depends on the id alone, because the panel passes a new pictureOf on each render and would
    // otherwise cause another fetch. A failure is only logged and leaves the caption.
    pictureOf(row.id).then(setSource, (error) => console.warn('The row has no picture', error))
  }, [row.id])
  return (
    <figure className="extraction-picture">
      {source && <img src={source} alt="" />}
      <figcaption>{row.specification}</figcaption>
    </figure>
  )
}

/** The rows, of which only those exist that can be seen. */
export function RowList({ rows, numbers, checked, withFound, pictureOf, onCheck, onCheckAll }: Props) {
  const text = useText()
  // Only the slice from start is created, and each row is placed by its index in the whole list:
  // with start 20, the fourth one stands at 23 * ROW_HEIGHT. The container has the height of all
  // rows, so the scroll range stays right.
  const { box, onScroll, start, count } = useSeenRows()
  // The length is tested first because every() is true for an empty list, which would tick the
  // head without any rows.
  const isAll = rows.length > 0 && rows.every(({ id }) => checked.has(id))
  return (
    <div ref={box} className="extraction-list" role="table" aria-rowcount={rows.length} onScroll={onScroll}>
      <div role="row" className="extraction-row extraction-head">
        <input
          type="checkbox"
          aria-label={text('dialog.dimensionExtract.selectAll')}
          checked={isAll}
          ref={(element) => {
            // React has no attribute for the state in between, so it is set on the element. The
            // inline ref is a new function each time and thus runs after each render.
            if (element) element.indeterminate = !isAll && checked.size > 0
          }}
          onChange={() => onCheckAll(!isAll)}
        />
        {['number', ...columns].map((column) => (
          <span key={column} role="columnheader">
            {text(`noun.dimensionExtract.${column}`)}
          </span>
        ))}
      </div>
      <div role="rowgroup" style={{ height: rows.length * ROW_HEIGHT, position: 'relative' }}>
        {rows.slice(start, start + count).map((row, i) => (
          <label
            key={row.id}
            role="row"
            className={`extraction-row ${checked.has(row.id) ? 'chosen' : ''}`}
            style={{ top: (start + i) * ROW_HEIGHT }}
          >
            <input
              type="checkbox"
              aria-label={row.specification}
              checked={checked.has(row.id)}
              onChange={({ target }) => onCheck(row.id, target.checked)}
            />
            <span role="cell">{(withFound && row.originNum) || numbers.get(row.id)}</span>
            {columns.map((column) => {
              // The type is the id of a message and is translated; the other columns show their
              // value as it is.
              const cell = (
                <span key={column} role="cell">
                  {column === 'type' ? text(row.type) : row[column]}
                </span>
              )
              if (column !== 'specification') return cell
              // The content exists only while the popover is open, so pictures are made for rows
              // one rests on, not for all that scroll past.
              return (
                <Popover
                  key={column}
                  placement="left"
                  mouseEnterDelay={0.5}
                  destroyOnHidden
                  content={<RowPicture row={row} pictureOf={pictureOf} />}
                >
                  {cell}
                </Popover>
              )
            })}
          </label>
        ))}
      </div>
    </div>
  )
}
