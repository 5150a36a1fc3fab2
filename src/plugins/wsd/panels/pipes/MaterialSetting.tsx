/*
 * Lets the user edit a table of pipe sizes, with a sprinkler limit and a material for each. Edits
 * go to a copy in state, which the frame gets as its value, so the given list is never changed.
 * After each edit wrongSize looks at the whole table again; the size it returns is marked, named
 * in an alert and keeps confirm from being accepted, while cancel still works.
 */
import { Select, Table } from 'antd'
import { useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { materialOptions } from '../../settings/translated.ts'
import { type SpraySize, wrongSize } from './spraySizes.ts'

/** How many sprinklers each size of pipe may feed, and what it is made of. */
export default function MaterialSetting({ dialog, sizes: given }: DialogContentProps<{ sizes: readonly SpraySize[] }>) {
  const text = useText()
  // The given sizes are only the starting value; a later change of the prop would not reach the
  // table.
  const [sizes, setSizes] = useState(given)
  const wrong = wrongSize(sizes)
  // Rows are found by diameter, which is also the row key, so each diameter may occur only once.
  // Building on known keeps two quick edits from overwriting each other.
  const change = (diameter: number, changes: Partial<SpraySize>) =>
    setSizes((known) => known.map((size) => (size.diameter === diameter ? { ...size, ...changes } : size)))
  const [limit, material] = [text('wsd.spray.limit'), text('wsd.spray.material')]
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'wsd.spray.sizes' }}
      footer={['cancel', 'confirm']}
      width={440}
      value={sizes}
      clickEvent={(mode) => !(mode === 'confirm' && wrong)}
    >
      <Table<SpraySize>
        size="small"
        rowKey="diameter"
        pagination={false}
        dataSource={[...sizes]}
        columns={[
          { title: text('wsd.pipe.diameter'), dataIndex: 'diameter', render: (diameter: number) => `DN${diameter}` },
          {
            title: limit,
            // A size without a limit shows a text instead of a field, so it cannot be given one
            // here. Emptying a field yields null, which is ignored: a limit of 10 stays 10 in
            // state until another number is typed, and so never turns into undefined, which would
            // mean no limit.
            render: (_, { diameter, nozzles }) =>
              nozzles === undefined ? (
                text('wsd.spray.more')
              ) : (
                <NumberInput
                  size="small"
                  aria-label={`DN${diameter}: ${limit}`}
                  status={wrong?.diameter === diameter ? 'error' : undefined}
                  min={1}
                  max={10_000}
                  precision={0}
                  value={nozzles}
                  onChange={(next) => next !== null && change(diameter, { nozzles: next })}
                />
              ),
          },
          {
            title: material,
            // The stored material is the option's value; only its label is translated, so the
            // record does not depend on the language.
            render: (_, size) => (
              <Select
                size="small"
                aria-label={`DN${size.diameter}: ${material}`}
                style={{ width: 160 }}
                options={materialOptions.map(({ value, message }) => ({ value, label: text(message) }))}
                value={size.material}
                onChange={(next) => change(size.diameter, { material: next })}
              />
            ),
          },
        ]}
      />
      {wrong && <p role="alert">{text('wsd.spray.wrong', { size: `DN${wrong.diameter}` })}</p>}
    </DialogFrame>
  )
}
