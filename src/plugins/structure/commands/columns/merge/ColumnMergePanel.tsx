/*
 * Shows the column groups of the running merge command in a draggable panel and hands each button
 * press to its work object. Groups and found columns belong to that object, which replaces them
 * and then fires its changed event; the panel just reads them. The ticked rows are kept here, by
 * serial number. The settings are edited in tabs below the table and go back through useParams.
 */
import { Button, Table, Tabs } from 'antd'
import { useState } from 'react'
import type { ParamField } from '#common/program/paramFields.ts'
import { useEventValue, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { ColumnMergeWork } from './columnMergeCmd.ts'
import { type ColumnGroup, isRound, type MergeParams } from './groups.ts'
import './columnMerge.css'

type Key = keyof MergeParams
/**
 * A parameter that stands in none of these lists has no input in the panel. The order within a tab
 * is that of the command's field list, which is filtered by these names.
 */
const tabs: Readonly<Record<string, readonly Key[]>> = {
  merging: ['prefix', 'lengthTolerance', 'coordinateTolerance'],
  numbering: ['labelPosition', 'lineStyle', 'drawingScale', 'outputScale'],
  selection: ['type', 'layer', 'findBoxStyle', 'findBoxColor'],
}

/**
 * The first column speaks for its group, so others may differ from the shown size within the
 * tolerance. Sides of 399.6 and 600.2 read "400 × 600".
 */
const sizeOf = ({ columns: [first] }: ColumnGroup) =>
  isRound(first) ? `⌀ ${Math.round(first.width)}` : `${Math.round(first.width)} × ${Math.round(first.height)}`

/** Groups of columns with their numbers, and the settings by which they are made. */
export default function ColumnMergePanel(inputs: DialogContentProps<ParamPanelInputs & { work: ColumnMergeWork }>) {
  const { dialog, fields, title, work } = inputs
  const text = useText()
  const label = (key: string) => text(`dialog.column.merge.${key}`)
  const [values, change] = useParams(inputs)
  const groups = useEventValue(work.changed, () => work.groups)
  const found = useEventValue(work.changed, () => work.found)
  // Serial numbers are remembered and not groups, because a new merging makes new group objects. A
  // mark therefore stays with "KZ2" even if other columns bear that number afterwards.
  const [marked, setMarked] = useState<readonly string[]>([])
  // A number that was taken away stands for nothing.
  const chosen = marked.filter((number) => groups.some(({ serialNumber }) => serialNumber === number))
  const total = found.columns.length

  const button = (key: string, onClick: () => void, isPossible = true, type?: 'primary') => (
    <Button
      size="small"
      type={type}
      disabled={!isPossible}
      onClick={(event) => {
        // The keyboard belongs to the drawing again.
        event.currentTarget.blur()
        onClick()
      }}
    >
      {label(key)}
    </Button>
  )
  // Indexes count from 1, and a step to the present column or past either end is disabled. With 5
  // columns found and the first one shown, "first" (1) and "previous" (0) are off, while "next"
  // (2) and "last" (5) can be pressed.
  const step = (key: string, index: number) =>
    button(key, () => work.executeNavigate(index), total > 0 && index >= 1 && index <= total && index !== found.index)

  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={340} saveOptions="columnMerge">
      <div className="column-merge-tools">
        {button('selectColumns', () => work.activateColumnSelection())}
        {button('sync', () => work.executeSync(), groups.length > 0)}
        {button('applyPrefix', () => work.applyPrefix(), groups.length > 0)}
      </div>
      <Table<ColumnGroup>
        size="small"
        rowKey="serialNumber"
        pagination={false}
        scroll={{ y: 180 }}
        dataSource={[...groups]}
        rowSelection={{ selectedRowKeys: [...chosen], onChange: (keys) => setMarked(keys as string[]) }}
        columns={[
          { title: text('word.number'), dataIndex: 'serialNumber' },
          { title: text('word.size'), render: (_, group) => sizeOf(group) },
          { title: text('word.count'), dataIndex: 'count', width: 70 },
        ]}
      />
      <div className="column-merge-tools">
        {button('addNumber', () => work.executeAddNumber(chosen), chosen.length > 0)}
        {button('removeNumber', () => work.executeRemoveNumber(chosen), chosen.length > 0)}
        {button('find', () => work.executeFind(chosen), chosen.length > 0)}
      </div>
      {total > 0 && (
        <div className="column-merge-tools">
          {step('first', 1)}
          {step('previous', found.index - 1)}
          <output>{`${found.index} / ${total}`}</output>
          {step('next', found.index + 1)}
          {step('last', total)}
        </div>
      )}
      <Tabs
        size="small"
        items={Object.entries(tabs).map(([key, names]) => ({
          key,
          label: label(`tab.${key}`),
          children: (
            <ParamFields
              fields={(fields as readonly ParamField<any>[]).filter(({ field }) => names.includes(field as Key))}
              values={values}
              onChange={change}
            />
          ),
        }))}
      />
      <footer className="column-merge-tools">
        {button('save', () => work.onSave(), groups.length > 0, 'primary')}
      </footer>
    </DraggablePanel>
  )
}
