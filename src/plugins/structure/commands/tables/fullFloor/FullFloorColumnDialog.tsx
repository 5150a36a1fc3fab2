/*
 * Shows the columns of a building in a dialog where they are corrected, numbered and handed on for
 * drawing. One `floor` state holds the records, the floors and the chosen floor and section; the
 * tables are worked out from it at each render, and edits go through functions of floors.ts that
 * return a new state. Drawing, clearing, picking an elevation, reading a floor and new settings
 * leave the dialog as `change` events through `answer`, told apart by `type`. Other edits stay in
 * the dialog until one of those events carries the records out.
 */
import { Button, Checkbox, Dropdown, type MenuProps, Select, Table } from 'antd'
import { type ReactNode, useState } from 'react'
import { plainSigns } from '#common/page/typing.ts'
import TextField, { TypedField } from '#ui/fields/TypedField.tsx'
import { useKit, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { CellField } from '#ui/layers/cells.tsx'
import { SeismicGrade, StructureDlgKeyEnum } from '../../../names.ts'
import type { ColumnSetting } from '../../../settings/defaults.ts'
import { concreteGrades } from '../../bars/grades.ts'
import { type ColumnElevationRow, type ColumnInfo, isCalculated, type SectionSize } from '../records.ts'
import * as floors from './floors.ts'
import type { FormInfo, FullFloorAnswer } from './fullFloorColumnCmd.ts'
import './fullFloorColumn.css'

interface Inputs {
  columnInfo: readonly ColumnInfo[]
  elevationData: readonly ColumnElevationRow[]
  formInfo: FormInfo
  setting: ColumnSetting
}

/**
 * The `in` test tells a round section from a rectangular one: a radius of 300 reads "R 300", a
 * width and height of 600 "600 × 600". A missing size gives an empty cell.
 */
const sizeText = (size: SectionSize | undefined): string =>
  !size ? '' : 'radius' in size ? `R ${size.radius}` : `${size.width} × ${size.height}`

/**
 * These keys make the table columns, the sort keys and the edits alike. Each must also stand in
 * `editedKeys` of floors.ts, or `onInfoChange` drops what was typed for it.
 */
const valueKeys = ['barB', 'barH', 'filletBar', 'hoop', 'SC_hoop', 'ARC'] as const
const flagKeys = ['filletColumn', 'transferColumn'] as const
type SortKey = 'tag' | (typeof valueKeys)[number]
/**
 * Undefined leaves the rows in the order in which `getRightTableData` gives them.
 */
type Sorting = { key: SortKey; order: 'ascend' | 'descend' } | undefined

/**
 * One number without a sign, or two joined by a hyphen: "1200", "0.45" and "180-90" pass; "-5",
 * "180-" and "1-2-3" do not.
 */
const NUMBERS = /^\d+(\.\d+)?(-\d+(\.\d+)?)?$/
/**
 * Undefined stands for text that does not fit, empty text included. What fits stays text, since a
 * pair such as "180-90" is no single number.
 */
const readValue = (typed: string): string | undefined => {
  const text = plainSigns(typed).trim()
  return NUMBERS.test(text) ? text : undefined
}
/**
 * Floors are matched by comparing this text, so "0-3.6" has to become "0.000~3.600", or one floor
 * would count as two. The button that reads a floor uses it too, and stays disabled until bottom
 * and top are both numbers.
 */
const readElevation = (typed: string): string | undefined => floors.elevationFromText(plainSigns(typed))?.join('~')

/**
 * Compares runs of digits by their value, so "900" comes before "1200"; plain text order would put
 * "1200" first.
 */
const inOrder = new Intl.Collator(undefined, { numeric: true })
/**
 * Sorts the rows of places only; the floors below a row keep their order. `toSorted` copies, and
 * rows that compare equal stay as they were in both directions. A missing value counts as empty
 * text.
 */
function sorted(rows: floors.ColumnRow[], sorting: Sorting): floors.ColumnRow[] {
  if (!sorting) return rows
  const { key, order } = sorting
  const way = order === 'ascend' ? 1 : -1
  return rows.toSorted((a, b) => way * inOrder.compare(a[key] ?? '', b[key] ?? ''))
}

/** A cell whose row has a menu. */
const WithMenu = ({ items, children }: { items: MenuProps['items']; children: ReactNode }) => (
  <Dropdown trigger={['contextMenu']} menu={{ items }}>
    <div className="full-floor-cell">{children}</div>
  </Dropdown>
)

/** The columns of a building, floor by floor, to be corrected and numbered before their table is drawn. */
export default function FullFloorColumnDialog(inputs: DialogContentProps<Inputs>) {
  const { dialog, columnInfo, elevationData } = inputs
  const text = useText()
  const { dialogs } = useKit()
  // The initializer runs at the first render only, as do the starting values of the two states
  // below, so later changes of these inputs do not reach the dialog.
  const [floor, setFloor] = useState(() => floors.startingFloor(columnInfo, elevationData))
  const [setting, setSetting] = useState(inputs.setting)
  const [formInfo, setFormInfo] = useState(inputs.formInfo)
  // Id of the floor whose elevation is being typed; undefined while every floor shows plain text.
  const [currentElevationId, setCurrentElevationId] = useState<number>()
  const [sorting, setSorting] = useState<Sorting>()
  const label = (key: string) => text(`structure.drawWholeBuildingColumn.${key}`)
  const answer = (change: FullFloorAnswer) => dialog.emit('change', change)
  // `resort` gets these same rows, so the sorting chosen in the table also decides the order in
  // which columns are numbered.
  const rows = sorted(floors.getRightTableData(floor), sorting)
  const { currentElevationRow: present, currentSizeRow } = floor
  // Each number is named once, and columns without one share a single "-": KZ1, KZ1 and an empty
  // tag give "KZ1, -". No columns give an empty text, which keeps the note below the table from
  // being drawn.
  const numbersOf = (columns: readonly ColumnInfo[]) => [...new Set(columns.map(({ tag }) => tag || '-'))].join(', ')
  // Message ids with the numbers they speak of, taken from the records of all floors and not only
  // from the rows in view.
  const notes = {
    'structure.table.noValues': numbersOf(floor.columnData.filter((column) => !isCalculated(column))),
    'structure.table.severalValues': numbersOf(floor.columnData.filter(({ isDisputed }) => isDisputed)),
  }

  // Floors go along in full even when only some columns are sent.
  const columnsOf = (columns: readonly ColumnInfo[] = floor.columnData) => ({
    columnInfo: columns,
    elevationData: floor.elevationData,
  })
  const alert = (id: string) =>
    dialogs.showDialog('alert-dialog', { title: text('tips.error'), message: text(id), icon: 'WarningFilled' })
  const draw = () => {
    if (floors.isDisabledDrawTable(floor)) alert('structure.FullFloorColumn.canNotDraw')
    else answer({ type: 'draw', data: columnsOf() })
  }
  // Sends just the columns that have a number, from all floors; with none of them there is an
  // alert and no event.
  const onlyBar = () => {
    const columns = floors.onlyBar(floor)
    if (columns.length) answer({ type: 'draw', data: columnsOf(columns) })
    else alert('structure.FullFloorColumn.noTag')
  }
  // Takes away all columns of the chosen floor, also those whose section is not the chosen one.
  // The next state is worked out here and not in an updater, because the same records must go both
  // into the state and into the event, and an updater has to stay free of side effects.
  const clearRightTable = () => {
    if (!present) return
    const next = floors.clearRightTable(floor)
    setFloor(next)
    answer({ type: 'onMounted', data: next.columnData })
  }
  // The settings dialog works on a clone, so nothing it does to its copy reaches this state before
  // it reports a change.
  const openColumnSetting = () =>
    dialogs.showDialog(
      StructureDlgKeyEnum.COLUMN_SETTING,
      { setting: structuredClone(setting) },
      (event, data?: ColumnSetting) => {
        // Other events, and a change without data, leave the settings as they are.
        if (event !== 'change' || !data) return
        // Kept here for the next `resort`, and sent out below for the receiver of the events.
        setSetting(data)
        answer({ type: 'updateColumnSetting', data })
      },
    )
  const handleNumber = (row: floors.ColumnRow) =>
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'structure.drawWholeBuildingColumn.selectBarByNumber',
      name: row.tag,
      // The updater takes the state at the time of saving, so values edited while the name dialog
      // was open are not overwritten.
      onSave: (tag) => setFloor((known) => floors.setTag(row, tag, known)),
    })

  // "modify" only turns the cell into a field; the renaming itself happens in `elevationCell`.
  const floorMenu = (row: ColumnElevationRow): MenuProps['items'] => [
    { key: 'modify', label: label('modify'), onClick: () => setCurrentElevationId(row.id) },
    {
      key: 'delete',
      label: text('word.delete'),
      onClick: () => setFloor((known) => floors.deleteFloor(row.elevation, known)),
    },
  ]
  // On a row with floors below it both entries act on the column on all its floors, on one of the
  // lower rows on that floor alone, because they go by the `members` of the row.
  const columnMenu = (row: floors.ColumnRow): MenuProps['items'] => [
    { key: 'number', label: label('selectBarByNumber'), onClick: () => handleNumber(row) },
    {
      key: 'delete',
      label: label('deleteColumn'),
      onClick: () => setFloor((known) => floors.deleteColumn(row, known)),
    },
  ]
  // `rawElevation` is the name under which the records are still filed, and `onElevationChange`
  // finds them by it.
  const elevationCell = (row: ColumnElevationRow) =>
    row.id === currentElevationId ? (
      <CellField onEnd={() => setCurrentElevationId(undefined)}>
        <TypedField<string>
          label={label('elevation')}
          value={row.elevation}
          format={String}
          parse={readElevation}
          onChange={(elevation) =>
            setFloor((known) => floors.onElevationChange({ elevation, rawElevation: row.rawElevation }, known))
          }
        />
      </CellField>
    ) : (
      <WithMenu items={floorMenu(row)}>{row.elevation}</WithMenu>
    )

  // Takes the key first and returns the renderer that the table calls with value and row, so one
  // function serves all columns of `valueKeys`.
  const valueCell = (key: (typeof valueKeys)[number]) => (value: string, row: floors.ColumnRow) => {
    // Only rows of a single record have an `index`, its position in `columnData`.
    const { index } = row
    // A row of several floors stands for no single value.
    if (index === undefined) return <WithMenu items={columnMenu(row)}>{value}</WithMenu>
    return (
      <TypedField<string>
        label={`${row.id} ${label(key)}`}
        value={value}
        format={String}
        parse={readValue}
        onChange={(next) => setFloor((known) => floors.onInfoChange({ index, [key]: next }, known))}
      />
    )
  }
  // A flag that was never set shows as unchecked; falling back to false also keeps the checkbox
  // controlled from the start.
  const flagCell = (key: (typeof flagKeys)[number]) => (value: boolean | undefined, row: floors.ColumnRow) => {
    const { index } = row
    // A row of several floors has no box, since its floors may differ.
    if (index === undefined) return null
    return (
      <Checkbox
        aria-label={`${row.id} ${label(key)}`}
        checked={value ?? false}
        onChange={(event) => setFloor((known) => floors.onInfoChange({ index, [key]: event.target.checked }, known))}
      />
    )
  }
  // Null for all columns but the sorted one, so the table shows the arrow that this state holds
  // and keeps no sorting of its own.
  const orderOf = (key: SortKey) => (sorting?.key === key ? sorting.order : null)

  return (
    <DialogFrame
      dialog={dialog}
      name="full-floor"
      header={{ titleIntlId: 'cmd.fullFloorColumn' }}
      footer={[
        { intlId: 'structure.drawWholeBuildingColumn.onlyBar', handle: onlyBar },
        { intlId: 'structure.drawWholeBuildingColumn.draw', type: 'primary', handle: draw },
      ]}
      width={1200}
    >
      <div className="full-floor">
        <div className="full-floor-left">
          <Table<ColumnElevationRow>
            size="small"
            rowKey="id"
            pagination={false}
            dataSource={[...floor.elevationData]}
            rowClassName={({ elevation }) => (elevation === present?.elevation ? 'full-floor-chosen' : '')}
            onRow={(row) => ({ onClick: () => setFloor((known) => floors.elevationChange(row, known)) })}
            columns={[{ title: label('elevation'), render: (_, row) => elevationCell(row) }]}
          />
          <Table<floors.SizeRow>
            size="small"
            rowKey="id"
            pagination={false}
            dataSource={floors.getSizeTableData(floor.columnData, present?.elevation)}
            rowClassName={({ id }) => (id === currentSizeRow?.id ? 'full-floor-chosen' : '')}
            onRow={(currentSize) => ({
              // Choosing a section changes no record; it only decides which places
              // `getRightTableData` lets through.
              onClick: () => setFloor((known) => ({ ...known, currentSizeRow: currentSize })),
            })}
            columns={[
              { title: label('section'), render: (_, { sectionSize }) => sizeText(sectionSize) },
              { title: label('quantity'), dataIndex: 'quantity' },
            ]}
          />
          <fieldset>
            <legend>{label('nextFloor')}</legend>
            <label htmlFor="full-floor-bottom">{label('bottom')}</label>
            <TextField
              id="full-floor-bottom"
              value={formInfo.bottonElevation}
              onChange={(bottonElevation) => setFormInfo((known) => ({ ...known, bottonElevation }))}
            />
            <label htmlFor="full-floor-top">{label('top')}</label>
            <TextField
              id="full-floor-top"
              value={formInfo.topElevation}
              onChange={(topElevation) => setFormInfo((known) => ({ ...known, topElevation }))}
            />
            <Button
              size="small"
              onClick={() => answer({ type: 'selectElevation', data: { ...columnsOf(), formInfo } })}
            >
              {label('pickElevation')}
            </Button>
            <Button
              size="small"
              disabled={!readElevation(`${formInfo.bottonElevation}~${formInfo.topElevation}`)}
              onClick={() => answer({ type: 'selectColumns', data: { ...columnsOf(), formInfo } })}
            >
              {label('readFloor')}
            </Button>
          </fieldset>
        </div>
        <div className="full-floor-right">
          <div className="full-floor-tools">
            <Select
              size="small"
              aria-label={label('concreteGrade')}
              disabled={!present}
              value={present?.concreteGrade}
              options={concreteGrades.map((value) => ({ value, label: value }))}
              onChange={(concreteGrade) => setFloor((known) => floors.changeGrades({ concreteGrade }, known))}
            />
            <Select
              size="small"
              aria-label={label('seismicGrade')}
              disabled={!present}
              value={present?.seismicGrade}
              options={Object.values(SeismicGrade).map((value) => ({ value, label: label(value) }))}
              onChange={(seismicGrade) => setFloor((known) => floors.changeGrades({ seismicGrade }, known))}
            />
            <Button size="small" onClick={openColumnSetting}>
              {text('cmd.columnSetting')}
            </Button>
            <Button size="small" onClick={() => setFloor((known) => floors.resort(rows, setting, known))}>
              {label('resort')}
            </Button>
            <Button size="small" disabled={!present} onClick={clearRightTable}>
              {label('clear')}
            </Button>
          </div>
          <Table<floors.ColumnRow>
            size="small"
            rowKey="id"
            pagination={false}
            scroll={{ y: 360 }}
            dataSource={rows}
            onChange={(_page, _filters, sorter) => {
              // The table passes an array when several columns are sorted; only the first counts
              // here.
              const { columnKey, order } = Array.isArray(sorter) ? sorter[0] : sorter
              // Without an order the user has switched sorting off, and the rows return to the
              // order of their places.
              setSorting(order ? { key: columnKey as SortKey, order } : undefined)
            }}
            columns={[
              { title: '', dataIndex: 'id', width: 70 },
              {
                title: label('number'),
                key: 'tag',
                dataIndex: 'tag',
                width: 90,
                sorter: true,
                sortOrder: orderOf('tag'),
                // `||` also catches an empty tag, so the cell always has something to open the
                // menu on.
                render: (tag: string | undefined, row) => <WithMenu items={columnMenu(row)}>{tag || '-'}</WithMenu>,
              },
              { title: label('elevation'), dataIndex: 'elevation', width: 120 },
              ...valueKeys.map((key) => ({
                title: label(key),
                key,
                dataIndex: key,
                width: 84,
                sorter: true,
                sortOrder: orderOf(key),
                render: valueCell(key),
              })),
              ...flagKeys.map((key) => ({ title: label(key), dataIndex: key, width: 60, render: flagCell(key) })),
            ]}
          />
          {Object.entries(notes).map(
            ([id, numbers]) =>
              numbers && (
                <p key={id} role="status" className="full-floor-note">
                  {text(id, { numbers })}
                </p>
              ),
          )}
        </div>
      </div>
    </DialogFrame>
  )
}
