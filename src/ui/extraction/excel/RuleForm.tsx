/*
 * Edits the rule of one sheet: which field each column takes, where the picture goes, and which
 * single values go into which cells. The form keeps no state of the rule that outlives a render;
 * each edit produces a complete new rule for the parent, which passes it back in. Edits are merged
 * into a ref and not into the prop, because several can arrive before the parent has rendered
 * again. The example row goes its own way through onExampleRow, as a new row number means that the
 * columns must be read anew.
 */
import { Button } from 'antd'
import { useRef } from 'react'
import { FieldSelect, OptionsField } from '../../fields/FieldSelect.tsx'
import { WholeNumberField } from '../../fields/NumberFields.tsx'
import SwitchField from '../../fields/SwitchField.tsx'
import TextField from '../../fields/TypedField.tsx'
import { useText } from '../../kit/context.ts'
import { Icon } from '../../kit/fields/Icon.tsx'
import { type DetailRule, fields, orientations, type SheetRule } from './sheetSettings.ts'

interface Props {
  rule: SheetRule
  /**
   * Gets the complete rule each time, not only the part that changed.
   */
  onChange(rule: SheetRule): void
  /** The columns of another example row have to be read. */
  onExampleRow(row: number): void
}

/**
 * What a newly added detail starts with: cell A1, no keys yet, and the second key switched off. It
 * can be shared between details because edits copy it and don't write into it.
 */
const newDetail: DetailRule = {
  key: '',
  orientation: 'right',
  isJoin: false,
  joinStr: ' ',
  key1: '',
  orientation1: 'right',
  cellRow: 1,
  cellColumn: 'A',
}

/**
 * One to three capital letters and nothing else. 'B' and 'AA' pass, while 'A1', 'ABCD' and an
 * empty text don't.
 */
const LETTERS = /^[A-Z]{1,3}$/

/** What goes into which cells of one sheet. */
export function RuleForm({ rule, onChange, onExampleRow }: Props) {
  const text = useText()
  // Fields tell what was typed when they are left, and several may be left at once.
  const latest = useRef(rule)
  // Each render brings the ref back to what the parent holds, so a rule replaced from outside,
  // such as after a reset, wins over earlier edits.
  latest.current = rule
  // Writes the merged rule into the ref before telling the parent. If one field sets leftRow to 3
  // and another sets genMode before the next render, the second call starts from a rule that
  // already has leftRow 3, and both survive.
  const change = (next: Partial<SheetRule>) => {
    latest.current = { ...latest.current, ...next }
    onChange(latest.current)
  }
  const label = (name: string) => text(`dialog.exportConfig.${name}`)
  // Takes the details from the ref for the same reason. Only the entry at the given index is
  // copied and changed; the others are passed on as they are.
  const changeDetail = (at: number, next: Partial<DetailRule>) =>
    change({ details: latest.current.details.map((one, i) => (i === at ? { ...one, ...next } : one)) })

  // Draws a column field and a row field as one cell. The callback gets both parts whichever was
  // edited, so the caller can store them together; the part that wasn't touched is the one last
  // rendered.
  const cell = (name: string, column: string, row: number, onCell: (column: string, row: number) => void) => (
    <span className="extraction-cell">
      <TextField
        label={`${name}: ${label('column')}`}
        value={column}
        onChange={(typed) => {
          // Small letters are accepted: 'ab' is reported as 'AB'.
          const letters = String(typed).toUpperCase()
          // Text that isn't a column is not reported, so the rule keeps its former column.
          if (LETTERS.test(letters)) onCell(letters, row)
        }}
      />
      <WholeNumberField
        label={`${name}: ${label('row')}`}
        value={row}
        field={{ min: 0, max: 1_000_000 }}
        onChange={(next) => onCell(column, next)}
      />
    </span>
  )
  // Shared by the direction of the first key and that of the joined key.
  const directions = orientations.map((value) => ({ value, label: label(value) }))

  // A column holds its choice as the first element of an array, and picking another writes a new
  // array with one element. A column with 'rowMerge' is locked, and only there is the entry for it
  // offered, so nobody can choose it by hand. The fields of the joined key show only while joining
  // is on; switching it off hides them but leaves their values in the detail. Details are told
  // apart by their position alone, which is why changes and removal work by index.
  return (
    <div className="rule-form">
      <h3>{label('rows')}</h3>
      <div className="param-fields">
        <div>
          <label htmlFor="example-row">{label('exampleRow')}</label>
          <WholeNumberField
            id="example-row"
            value={rule.exampleColumn}
            field={{ min: 0, max: 1_000_000 }}
            onChange={onExampleRow}
          />
        </div>
      </div>
      <div className="rule-columns">
        {rule.columnConfigs.map(({ label: column, value: [value] }) => (
          <div key={column}>
            <span>{column}</span>
            <FieldSelect
              label={`${label('column')} ${column}`}
              value={value}
              disabled={value === 'rowMerge'}
              options={[
                { value: 'default', label: label('next') },
                ...(value === 'rowMerge' ? [{ value, label: label('merged') }] : []),
                ...fields.map((field) => ({ value: field as string, label: text(`noun.dimensionExtract.${field}`) })),
                { value: 'empty', label: label('empty') },
              ]}
              onChange={(next) =>
                change({
                  columnConfigs: rule.columnConfigs.map((one) =>
                    one.label === column ? { ...one, value: [next] } : one,
                  ),
                })
              }
            />
          </div>
        ))}
      </div>

      <h3>{label('picture')}</h3>
      <div className="param-fields">
        <div>
          <label htmlFor="picture-mode">{label('genMode')}</label>
          <OptionsField
            id="picture-mode"
            value={rule.genMode}
            options={(['global', 'region'] as const).map((value) => ({ value, label: label(value) }))}
            onChange={(genMode) => change({ genMode })}
          />
        </div>
        <div>
          <span>{label('from')}</span>
          {cell(label('from'), rule.leftColumn, rule.leftRow, (leftColumn, leftRow) => change({ leftColumn, leftRow }))}
        </div>
        <div>
          <span>{label('to')}</span>
          {cell(label('to'), rule.rightColumn, rule.rightRow, (rightColumn, rightRow) =>
            change({ rightColumn, rightRow }),
          )}
        </div>
      </div>

      <h3>{label('details')}</h3>
      {rule.details.map((detail, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no names of their own
        <div key={i} className="rule-detail">
          <TextField
            label={label('key')}
            value={detail.key}
            onChange={(key) => changeDetail(i, { key: String(key) })}
          />
          <OptionsField
            label={label('orientation')}
            value={detail.orientation}
            options={directions}
            onChange={(orientation) => changeDetail(i, { orientation })}
          />
          {cell(label('cell'), detail.cellColumn, detail.cellRow, (cellColumn, cellRow) =>
            changeDetail(i, { cellColumn, cellRow }),
          )}
          <SwitchField label={label('join')} value={detail.isJoin} onChange={(isJoin) => changeDetail(i, { isJoin })} />
          <Button
            size="small"
            type="text"
            aria-label={label('deleteDetail')}
            icon={<Icon name="close" size={16} />}
            onClick={() => change({ details: rule.details.filter((_, k) => k !== i) })}
          />
          {detail.isJoin && (
            <>
              <TextField
                label={label('joinKey')}
                value={detail.key1}
                onChange={(key1) => changeDetail(i, { key1: String(key1) })}
              />
              <OptionsField
                label={label('orientation')}
                value={detail.orientation1}
                options={directions}
                onChange={(orientation1) => changeDetail(i, { orientation1 })}
              />
              <TextField
                label={label('joinStr')}
                value={detail.joinStr}
                onChange={(joinStr) => changeDetail(i, { joinStr: String(joinStr) })}
              />
            </>
          )}
        </div>
      ))}
      <Button size="small" onClick={() => change({ details: [...rule.details, newDetail] })}>
        {label('addDetail')}
      </Button>
    </div>
  )
}
