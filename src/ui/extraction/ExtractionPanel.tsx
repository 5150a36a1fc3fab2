/*
 * Shows the extracted dimensions in a draggable panel with menus for choosing, numbering, units
 * and workbooks. The engine holds the rows, the ticks, the numbers, the order and the unit; the
 * panel reads them on each render and hands every action back to it. Exports go through dialogs,
 * whose answers are passed with the engine's rows to the functions that build or update a
 * workbook. The panel keeps no state of its own.
 */
import { Button, Dropdown, type MenuProps } from 'antd'
import { tell } from '#common/program/notify.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { useEventCount, useKit, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { buildExcel, updateExcel } from './excel/exportWorkbook.ts'
import { sheetsOf } from './excel/sheetSettings.ts'
import { KeyDimensionMenu } from './keySymbols/KeyDimensionMenu.tsx'
import { EXPORT, TEMPLATES } from './keys.ts'
import type { ExtractionInputs } from './openExtraction.ts'
import { RowList } from './RowList.tsx'
import type { ExtractRow } from './rows/row.ts'
import './extraction.css'

/** Enough to see whether a template is right. */
const SAMPLE_ROWS = 10

/** The dimensions of the drawing as a list, numbered and on its way into a workbook. */
export default function ExtractionPanel({ dialog, editor, engine }: DialogContentProps<ExtractionInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  // Ties rendering to the engine's event. The engine is changed in place, so without this the list
  // and the menus would go on showing old values.
  useEventCount(engine.changed)
  const { rows, checked, numbers } = engine
  const { drawing } = editor
  // A drawing opened for reading blocks the three entries that number dimensions or clear
  // balloons; sorting and exporting stay available.
  const canWrite = drawing.mode !== DrawingMode.read
  // The ids of all rows, shared by the menu entries that select all or invert and by the tick box
  // in the head.
  const all = new Set(rows.map(({ id }) => id))

  // Numbering only the ticked rows needs at least one tick; otherwise a warning is shown and the
  // engine isn't called.
  const numberRows = (which: 'all' | 'selected') => {
    if (which === 'selected' && !checked.size) tell('dialog.dimensionExtract.nothingChecked', {}, 'warning')
    else void engine.number(which)
  }
  const askStart = () =>
    dialogs.showDialog('numberE-edit-dialog', {
      value: engine.start,
      onChange: (start: number) => engine.setStart(start),
    })
  // With nothing ticked there is nothing to keep, so the engine is called only after the question
  // has been confirmed.
  const keepChecked = () => {
    if (checked.size) {
      engine.keepChecked()
      return
    }
    const question = { title: text('tips.warning'), message: text('dialog.dimensionExtract.noSelect') }
    dialogs.showDialog('confirm-dialog', question, (event) => event === 'confirm' && engine.keepChecked())
  }
  // The engine returns how many sizes look suspicious. The message appears for 0 as well, then as
  // a success, so that one sees that the check has run.
  const checkSizes = () => {
    const count = engine.checkSize()
    tell('dialog.dimensionExtract.suspicious', { count }, count ? 'warning' : 'success')
  }

  // A function rather than a value, so that numbers and settings are read from the engine when the
  // workbook is made and not when the dialog was opened.
  const contentOf = (shown: readonly ExtractRow[]) => ({
    rows: shown,
    numbers: engine.numbers,
    showOriginNum: engine.showOriginNum,
    text,
  })
  // Used for the names of the workbooks; empty where the drawing has none.
  const name = String(drawing.attrs.name ?? '')
  const write = (isUpdate: boolean) =>
    dialogs.showDialog(EXPORT, {
      editor,
      isUpdate,
      // The choice of a file decides between the two ways: with one, that workbook is updated and
      // named with "-update"; without one, a new workbook is built.
      onExport: (choice, file) =>
        file
          ? updateExcel(editor, file, choice, contentOf(engine.rows), `${name}-update`)
          : buildExcel(editor, choice, contentOf(engine.rows), name),
    })
  const configure = () =>
    dialogs.showDialog(TEMPLATES, {
      editor,
      // Tries a template on the first ten rows at most, through the same function as a real
      // export, so the sample shows what the export would give.
      onPreview: ({ info, excelPath, id }) => {
        const choice = { sheetInfos: sheetsOf(info), excelPath, templateId: id, region: [] }
        return buildExcel(editor, choice, contentOf(engine.rows.slice(0, SAMPLE_ROWS)), `${name}-preview`)
      },
    })

  // The key serves three purposes: it finds the label, identifies the entry on a click and, for
  // some entries, marks it as selected.
  const item = (key: string, run: () => void, disabled = false) => ({
    key,
    label: text(`dialog.dimensionExtract.${key}`),
    disabled,
    run,
  })
  // Makes the menu that antd expects from entries that carry their own action. The action is
  // blanked out there, since the menu items have no use for it.
  const menu = (items: (ReturnType<typeof item> | { type: 'divider' })[], more: MenuProps = {}): MenuProps => ({
    items: items.map((entry) => ('run' in entry ? { ...entry, run: undefined } : entry)),
    // Finds the action by key, so keys must be unique within one menu; entries with the same key
    // would all run.
    onClick: ({ key }) => {
      for (const entry of items) if ('run' in entry && entry.key === key) entry.run()
    },
    ...more,
  })
  const divider = { type: 'divider' as const }
  // The mark is set from the engine's sort key, whose values "pos" and "num" are also the keys of
  // two entries. Clicking an action such as "clear" therefore doesn't move it.
  const numbering = menu(
    [
      item('all', () => numberRows('all'), !canWrite),
      item('selected', () => numberRows('selected'), !canWrite),
      item('clear', () => void engine.clearBalloons(), !canWrite),
      divider,
      item('pos', () => engine.setSortKey('pos')),
      item('num', () => engine.setSortKey('num')),
      item('index', askStart),
      divider,
      item('custom', () => {
        // The engine returns a falsy value when it finds nothing to order by, and only then is a
        // warning shown.
        if (!engine.orderByParts()) tell('dialog.dimensionExtract.customNumNotFound', {}, 'warning')
      }),
      item('extract', () => {
        if (!engine.extractNumbers()) tell('dialog.dimensionExtract.OrNumberNotFound', {}, 'warning')
      }),
    ],
    { selectable: true, selectedKeys: [engine.sortKey] },
  )
  // Any unit other than inch is marked as metric.
  const units = menu([item('toMetric', () => engine.setUnit('metric')), item('toInch', () => engine.setUnit('inch'))], {
    selectable: true,
    selectedKeys: [engine.unit === 'inch' ? 'toInch' : 'toMetric'],
  })
  // Ticking replaces the whole set: with rows a, b and c and only b ticked, inverting passes a new
  // set of a and c.
  const choosing = menu([
    item('selectAll', () => engine.check(all)),
    item('deselect', () => engine.check(new Set())),
    item('invert', () => engine.check(new Set([...all].filter((id) => !checked.has(id))))),
    divider,
    item('add', () => {
      if (!engine.addSelected()) tell('dialog.dimensionExtract.nothingToAdd', {}, 'info')
    }),
    item('remove', () => engine.removeItem(checked), !checked.size),
    item('keep', keepChecked),
    divider,
    item('check', checkSizes),
    item('tolerances', () =>
      dialogs.showDialog('tolerance-template-dialog', {
        rows: engine.tolerances,
        onChange: (next) => engine.setTolerances(next),
      }),
    ),
  ])
  // Without rows there is nothing to write, but templates can still be set up.
  const excel = menu([
    item('export', () => write(false), !rows.length),
    item('update', () => write(true), !rows.length),
    item('templates', configure),
  ])
  const button = (key: string, entries: MenuProps) => (
    <Dropdown trigger={['click']} menu={entries}>
      <Button size="small">{text(`dialog.dimensionExtract.${key}`)}</Button>
    </Dropdown>
  )

  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.dimensionExtract')}
      left={window.innerWidth - 740}
      top={120}
      width={720}
      height={300}
      saveOptions={{ key: 'dimensionExtract', position: true, size: true }}
    >
      <div className="extraction">
        <div className="extraction-tools">
          {button('rows', choosing)}
          {button('numbering', numbering)}
          <KeyDimensionMenu editor={editor} engine={engine} />
          {button('units', units)}
          {button('excel', excel)}
          <span role="status">
            {text('dialog.dimensionExtract.count', { count: rows.length, checked: checked.size })}
          </span>
        </div>
        <RowList
          rows={rows}
          numbers={numbers}
          checked={checked}
          withFound={engine.showOriginNum}
          pictureOf={(id) => engine.pictureOf(id)}
          onCheckAll={(isOn) => engine.check(isOn ? all : new Set())}
          onCheck={(id, isOn) => {
            // A single row is switched by itself, whereas the head passes a whole new set. The
            // view moves to the dimension on unticking as well.
            engine.select(new Set([id]), isOn)
            engine.zoomTo(id)
          }}
        />
      </div>
    </DraggablePanel>
  )
}
