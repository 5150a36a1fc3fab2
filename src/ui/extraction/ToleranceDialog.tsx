/*
 * Edits a list of tolerance rows, which can be filled from a built-in template, from a template
 * stored on the server, or by hand. The rows live in local state and reach the opener only when
 * the dialog is confirmed. The name field decides what else confirming does: with a name and at
 * least one row, the list is also stored as a template and replaces the known ones of that name.
 * Choosing a stored template fills in both rows and name, so confirming again updates that
 * template.
 */
import { Button, Dropdown } from 'antd'
import { useEffect, useState } from 'react'
import { guid } from '#common/ids.ts'
import { tell } from '#common/program/notify.ts'
import { extractionEndpoints, type ToleranceTemplate } from '#common/protocol/extraction.ts'
import { FieldSelect } from '../fields/FieldSelect.tsx'
import { PlainNumberField } from '../fields/NumberFields.tsx'
import TextField from '../fields/TypedField.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { request, tellFailure } from './excel/exportWorkbook.ts'
import {
  builtInTolerances,
  kindOf,
  mayFollow,
  storedKind,
  type ToleranceKind,
  type ToleranceRow,
  toleranceKinds,
} from './rows/tolerances.ts'

interface Inputs {
  rows: readonly ToleranceRow[]
  onChange(rows: ToleranceRow[]): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'tolerance-template-dialog': Inputs
  }
}

/** What is shown gets a key of its own, so that fields keep their rows. */
interface Shown extends ToleranceRow {
  /**
   * Made by guid whenever rows are loaded or inserted, and stripped by plainOf before rows leave
   * the dialog. It has no meaning outside it.
   */
  key: string
}

const shownOf = (rows: readonly ToleranceRow[]): Shown[] => rows.map((row) => ({ ...row, key: guid() }))
/**
 * Takes the key out and returns the rest. The underscore name only marks the value as unused.
 */
const plainOf = ({ key: _key, ...row }: Shown): ToleranceRow => row

/** The tolerances of sizes that say nothing themselves, with templates of the program and of the user. */
export default function ToleranceDialog({ dialog, rows: first }: DialogContentProps<Inputs>) {
  const text = useText()
  // The initializer is a function so that the keys are made once and not on each render.
  const [rows, setRows] = useState(() => shownOf(first))
  const [name, setName] = useState('')
  const [templates, setTemplates] = useState<ToleranceTemplate[]>([])
  const label = (id: string, values?: Record<string, string>) => text(`dialog.toleranceConfig.${id}`, values)

  // Runs once after mounting. If the request fails, the list stays empty and the select offers
  // only the built-in group.
  useEffect(() => {
    request(extractionEndpoints.toleranceTemplates, {}).then(setTemplates, (error) =>
      tellFailure(error, 'dialog.exportConfig.notLoaded'),
    )
  }, [])

  // The select mixes two sorts of values: names of built-in templates and ids of stored ones. The
  // built-in names are searched first, and whatever isn't found there is requested from the server
  // as an id.
  const choose = async (id: string) => {
    const known = builtInTolerances.find((one) => one.name === id)
    if (known) {
      setRows(shownOf(known.rows))
      // Without a name, confirming only passes the rows on and stores no copy of the built-in
      // template.
      setName('')
      return
    }
    try {
      // Number and kindOf turn the stored form back into rows, as the counterpart of String and
      // storedKind in save. A stored '0.5' becomes 0.5 again.
      const records = await request(extractionEndpoints.toleranceRows, { path: { id } })
      setRows(
        shownOf(
          records.map(({ type, leftRange, rightRange, tolerance }) => ({
            kind: kindOf(type),
            left: Number(leftRange),
            right: Number(rightRange),
            tolerance: Number(tolerance),
          })),
        ),
      )
      // Putting the name into the field makes this template part of named, so that it can be
      // deleted or replaced.
      setName(templates.find((one) => one.template_id === id)?.template_name ?? '')
    } catch (error) {
      tellFailure(error, 'dialog.exportConfig.notLoaded')
    }
  }

  // The stored templates that carry the typed name, spaces around it aside; several may share one
  // name. It is worked out on each render, and both deleting and saving rely on it.
  const named = templates.filter((one) => one.template_name === name.trim())
  const removeTemplate = async () => {
    try {
      for (const { template_id: id } of named)
        await request(extractionEndpoints.deleteToleranceTemplate, { path: { id } })
      // Reached only after each deletion has succeeded. After a failure the list, the rows and the
      // name stay as they were.
      setTemplates((known) => known.filter((one) => !named.includes(one)))
      setRows([])
      setName('')
      tell('dialog.toleranceConfig.successDelete', {}, 'success')
    } catch (error) {
      tellFailure(error, 'dialog.exportConfig.notSaved')
    }
  }

  // Puts a new row behind index after, provided that its kind gets along with both neighbours.
  // With three rows and after = 1, the kind is checked against rows 1 and 2 and the new row gets
  // index 2. With after = -1 in an empty list both neighbours are undefined, and the row gets
  // index 0.
  const insert = (kind: ToleranceKind, after: number) => {
    if (!mayFollow(rows[after]?.kind, kind) || !mayFollow(rows[after + 1]?.kind, kind)) {
      tell('dialog.toleranceConfig.exclusive', {}, 'warning')
      return
    }
    // toSpliced returns a new array, so the current state isn't mutated, and shownOf gives the new
    // row its key.
    setRows(rows.toSpliced(after + 1, 0, ...shownOf([{ kind, left: 0, right: 0, tolerance: 0 }])))
  }
  // Finds the row by key and not by index, and works on the latest state. Two fields that report
  // before the next render therefore both keep their change.
  const change = (key: string, next: Partial<ToleranceRow>) =>
    setRows((known) => known.map((row) => (row.key === key ? { ...row, ...next } : row)))

  /** Saved first: the former template goes only when the new one is there. */
  const save = async (): Promise<boolean> => {
    // An empty name or an empty list skips the storing; the rows are still emitted below.
    const templateName = name.trim()
    if (templateName && rows.length) {
      // Numbers travel as strings, and index records the order of the rows.
      const body = rows.map(({ kind, left, right, tolerance }, index) => ({
        type: storedKind(kind),
        leftRange: String(left),
        rightRange: String(right),
        tolerance: String(tolerance),
        angleTolerance: 0,
        isDefault: false,
        templateName,
        index,
      }))
      try {
        // The list named dates from the render before this request, so the template just stored
        // isn't in it and survives the deletions that follow, though it has the same name.
        await request(extractionEndpoints.saveToleranceTemplate, { body })
        for (const { template_id: id } of named)
          await request(extractionEndpoints.deleteToleranceTemplate, { path: { id } })
      } catch (error) {
        // Leaves before the emit, so the opener gets no rows from an attempt that failed.
        tellFailure(error, 'dialog.exportConfig.notSaved')
        return false
      }
    }
    // From here on the opener has the rows, without the keys.
    dialog.emit('change', rows.map(plainOf))
    return true
  }

  // Builds the menu of kinds for one place in the list. The button above the rows passes
  // rows.length - 1 and so appends; the one in a row inserts right behind that row.
  const adding = (after: number) => ({
    items: toleranceKinds.map((kind) => ({ key: kind, label: label(kind) })),
    // The menu reports its key as a plain string. The cast holds because the keys of the items
    // come from toleranceKinds.
    onClick: ({ key }: { key: string }) => insert(key as ToleranceKind, after),
  })
  // Any button but confirm is let through at once, while confirm waits for what save answers. The
  // template select gets undefined as its value, so it works as a way to load rows and doesn't
  // claim that they still match a template. A row of kind 'decimals' has no right value; the empty
  // span fills that column so the fields after it stay in line.
  return (
    <DialogFrame
      dialog={dialog}
      name="tolerances"
      header={{ titleIntlId: 'dialog.toleranceConfig.title' }}
      footer={['cancel', 'confirm']}
      width={520}
      clickEvent={(mode) => mode !== 'confirm' || save()}
    >
      <div className="extraction-tools">
        <FieldSelect
          label={label('template')}
          placeholder={label('template')}
          value={undefined as string | undefined}
          options={[
            {
              label: label('builtIn'),
              options: builtInTolerances.map((one) => ({ value: one.name, label: one.name })),
            },
            ...(templates.length
              ? [
                  {
                    label: text('dialog.exportConfig.own'),
                    options: templates.map((one) => ({ value: one.template_id, label: one.template_name })),
                  },
                ]
              : []),
          ]}
          onChange={(id) => id && void choose(id)}
        />
        <Dropdown trigger={['click']} menu={adding(rows.length - 1)}>
          <Button size="small">{label('add')}</Button>
        </Dropdown>
      </div>
      <div className="tolerance-rows">
        {rows.length > 0 && (
          <div className="tolerance-row">
            {['kind', 'left', 'right', 'tolerance'].map((column) => (
              <span key={column}>{label(column)}</span>
            ))}
          </div>
        )}
        {rows.map((row, i) => (
          <div key={row.key} className="tolerance-row">
            <span>{label(row.kind)}</span>
            <PlainNumberField
              label={`${label('left')} ${i + 1}`}
              value={row.left}
              field={{ min: 0 }}
              onChange={(left) => change(row.key, { left })}
            />
            {row.kind === 'decimals' ? (
              <span />
            ) : (
              <PlainNumberField
                label={`${label('right')} ${i + 1}`}
                value={row.right}
                field={{ min: -1 }}
                onChange={(right) => change(row.key, { right })}
              />
            )}
            <PlainNumberField
              label={`${label('tolerance')} ${i + 1}`}
              value={row.tolerance}
              field={{ min: 0 }}
              onChange={(tolerance) => change(row.key, { tolerance })}
            />
            <Dropdown trigger={['click']} menu={adding(i)}>
              <Button size="small" type="text" aria-label={label('insert')} icon={<Icon name="plus" size={16} />} />
            </Dropdown>
            <Button
              size="small"
              type="text"
              aria-label={label('remove')}
              icon={<Icon name="close" size={16} />}
              onClick={() => setRows(rows.filter((one) => one !== row))}
            />
          </div>
        ))}
      </div>
      <div className="param-fields">
        <div>
          <label htmlFor="tolerance-name">{label('saveAs')}</label>
          <span className="extraction-pair">
            <TextField id="tolerance-name" value={name} onChange={(next) => setName(String(next))} />
            <Button size="small" disabled={!named.length} onClick={removeTemplate}>
              {text('dialog.exportConfig.delete')}
            </Button>
          </span>
        </div>
      </div>
    </DialogFrame>
  )
}
