/*
 * Lets somebody pick folders of calculation drawings, tick, mark and order the rows, set numbers
 * and colours, and then emits the whole choice as the 'change' event of the dialog. The rows live
 * in one list state, which the helpers of choosing.ts turn into a new one, so that ticks, marks,
 * order and group colours change together. Opening a folder starts the list anew, while a folder
 * added for merging joins its rows to it. Nothing is imported here: on confirming, the choice is
 * checked, stored for next time and handed on.
 */
import { Button, Checkbox, Select, Table, Tag } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { tell } from '#common/program/notify.ts'
import { defaultParams, type ParamField } from '#common/program/paramFields.ts'
import { useEditor, useKit, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { LocalStorageKey } from '../../names.ts'
import type { CalcFileListRow, CalculationFileImportParams, FolderChoice } from '../../objects/frame/params.ts'
import {
  clickDrawingItem,
  DEFAULT_GAP,
  downSide,
  listOf,
  rowsOf,
  tick,
  upSide,
  validNumber,
  withOther,
  withoutFolder,
} from './choosing.ts'
import { drawingsIn, folderOf, selectDirectory } from './directory.ts'
import './importDialog.css'

type Values = Omit<CalculationFileImportParams, 'drawings' | 'currentFolder' | 'otherFolder' | 'outsideDis'> & {
  hasUsualGap: boolean
  gap: number
}

const label = (key: string) => `structure.calculationFile.import.${key}`
/**
 * Fields marked merging are shown only when drawings are merged, but the values hold them either
 * way, so the answer has them too.
 */
const fields: readonly (ParamField<Values> & { merging?: boolean })[] = [
  { field: 'scale', message: 'word.scale', kind: 'number', default: 1, min: 0 },
  { field: 'rotate', message: 'word.rotation', kind: 'number', default: 0, unit: '°' },
  {
    ...{ field: 'sortOrder', message: label('sortOrder'), kind: 'select', default: '2' },
    options: ['0', '1', '2', '3'].map((value) => ({ value, message: label(`sortOrder.${value}`) })),
  },
  { field: 'outsideOffestDis', message: label('outsideOffestDis'), kind: 'number', default: 1000, min: 0 },
  { field: 'hasUsualGap', message: label('hasUsualGap'), kind: 'switch', default: true },
  {
    ...{ field: 'gap', message: label('outsideDis'), kind: 'number', default: 5000, min: 0 },
    // An own gap counts only while the usual one is switched off; importCalculationFile chooses by
    // the same switch.
    when: ({ hasUsualGap }) => !hasUsualGap,
  },
  { field: 'settingColorVal', message: label('settingColorVal'), kind: 'color', default: '6' },
  { field: 'mergerAddColor', message: label('mergerAddColor'), kind: 'color', default: '1', merging: true },
  { field: 'ignoreBeam', message: label('ignoreBeam'), kind: 'switch', default: false, merging: true },
  { field: 'ignoreColumn', message: label('ignoreColumn'), kind: 'switch', default: false, merging: true },
  { field: 'ignoreWallHole', message: label('ignoreWallHole'), kind: 'switch', default: false, merging: true },
]

const PARAMS = 'params.calculationFileImport'
const MOST_FOLDERS = 10

/** Which calculation drawings come in, from where, in which order, and how. */
export default function ImportDialog({ dialog, importMerge }: DialogContentProps<{ importMerge: boolean }>) {
  const text = useText()
  const { dialogs } = useKit()
  const openId = useEditor()?.drawing.id
  const [options, setOptions] = useState(() => lastUsed.get<FolderChoice[]>(LocalStorageKey.COMPUTED_CURRENTDIC, []))
  const [folder, setFolder] = useState<FolderChoice>()
  const [others, setOthers] = useState<FolderChoice[]>([])
  const [list, setList] = useState(() => listOf([], importMerge))
  // Last used values lie over the defaults, so a field that was never stored still starts with its
  // default.
  const [values, setValues] = useState<Values>(() => ({ ...defaultParams(fields), ...lastUsed.get(PARAMS, {}) }))

  // Reads a folder and makes it the current one; the answer tells whether that worked. A failed
  // read is reported here and not thrown, so callers need no catch of their own for it.
  const open = async (next: FolderChoice): Promise<boolean> => {
    try {
      // The read comes before the first state is set: when it fails, the former folder, its rows
      // and the added folders stay as they were.
      const rows = rowsOf(await drawingsIn(next.value), openId)
      setFolder(next)
      setOthers([])
      setList(listOf(rows, importMerge))
      setOptions((known) => {
        // A known folder keeps its place, a new one goes to the front. Opening C with A and B
        // known gives C, A, B, and opening A after that changes nothing.
        const kept = known.some(({ value }) => value === next.value) ? known : [next, ...known].slice(0, MOST_FOLDERS)
        lastUsed.set(LocalStorageKey.COMPUTED_CURRENTDIC, kept)
        return kept
      })
      return true
    } catch (error) {
      console.warn('The folder could not be read', error)
      tell('structure.calculationFile.noFolder', {}, 'warning')
      return false
    }
  }
  const openCurrFiles = async () => {
    const chosen = await selectDirectory(dialogs)
    if (chosen) await open(chosen)
  }
  const openOtherFiles = async () => {
    const chosen = await selectDirectory(dialogs)
    // A folder that is already in the list would bring its drawings a second time, and drawingId
    // is the key of the rows in the table.
    if (!chosen || chosen.value === folder?.value || others.some(({ value }) => value === chosen.value)) return
    try {
      const rows = rowsOf(await drawingsIn(chosen.value), openId)
      setOthers((known) => [chosen, ...known])
      setList((known) => withOther(known, rows, chosen))
    } catch (error) {
      console.warn('The folder could not be read', error)
      tell('structure.calculationFile.noFolder', {}, 'warning')
    }
  }

  const isStarted = useRef(false)
  // Runs after each render, because openId may be missing at first. The ref lets the start happen
  // once, so later renders don't open the drawing's folder again.
  useEffect(() => {
    if (isStarted.current || !openId) return
    isStarted.current = true
    // Calculations mostly lie beside the drawing.
    void folderOf(openId)
      .then((own) => own && open(own))
      .catch((error) => console.warn('The folder of the drawing is not known', error))
  })

  const importCalculationFile = (): boolean => {
    // Rows from added folders are not enough: without a current folder nothing is handed on, even
    // if some of those rows are ticked.
    if (!folder || !list.drawingList.some(({ checked }) => checked)) {
      tell('structure.calculationFile.noneChosen', {}, 'warning')
      return false
    }
    const { hasUsualGap, gap, ...params } = values
    // The values are stored as the form has them, with the switch and the gap and before
    // validNumber changes anything, so the form can start with them next time.
    lastUsed.set(PARAMS, values)
    // With the switch off and a gap of 5000, outsideDis becomes the text '5000'. No field sets
    // mergerSubColor, so it is '3' unless the stored values had one.
    const answer = validNumber({
      ...params,
      ...{ drawings: [...list.drawingList], currentFolder: folder },
      ...(others.length > 0 && { otherFolder: others }),
      outsideDis: hasUsualGap ? DEFAULT_GAP : String(gap),
      mergerSubColor: params.mergerSubColor ?? '3',
    })
    dialog.emit('change', answer)
    return true
  }

  const rows = list.drawingList
  // Ids in the order of the list. The box in the head is ticked when there are as many of them as
  // rows, and half ticked when there are some but fewer.
  const ticked = rows.filter(({ checked }) => checked).map(({ drawingId }) => drawingId)
  const isMarked = rows.some(({ titleSelected }) => titleSelected)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: importMerge ? 'structure.calculationFile.merge' : 'cmd.calculationFileImport' }}
      footer={['cancel', { mode: 'confirm', intlId: 'structure.calculationFile.place' }]}
      width={720}
      clickEvent={(mode) => mode !== 'confirm' || importCalculationFile()}
    >
      <div className="calculation-import">
        <div>
          <div className="calculation-import-tools">
            <Select
              aria-label={text(label('currentFolder'))}
              value={folder?.value}
              options={options}
              onChange={(value) => {
                const next = options.find((option) => option.value === value)
                if (next) void open(next)
              }}
            />
            <Button onClick={() => void openCurrFiles()}>{text('structure.calculationFile.selectFolder')}</Button>
          </div>
          {importMerge && (
            <div className="calculation-import-tools">
              <Button size="small" onClick={() => void openOtherFiles()}>
                {text('structure.calculationFile.addFolder')}
              </Button>
              {others.map(({ label: name, value }) => (
                <Tag
                  key={value}
                  closable
                  onClose={() => {
                    // The tag and the rows have to go together, or rows would stay whose folder is
                    // not handed on in otherFolder.
                    setOthers((known) => known.filter((other) => other.value !== value))
                    setList((known) => withoutFolder(known, value))
                  }}
                >
                  {name}
                </Tag>
              ))}
            </div>
          )}
          <Table<CalcFileListRow>
            size="small"
            rowKey="drawingId"
            pagination={false}
            scroll={{ y: 260 }}
            dataSource={[...rows]}
            rowClassName={({ titleSelected }) => (titleSelected ? 'marked' : '')}
            onRow={(_row, index = 0) => ({
              // The index is the place in drawingList, as the table shows the list unsorted and on
              // one page.
              onClick: (event) => setList((known) => clickDrawingItem(event, index, known)),
            })}
            columns={[
              {
                width: 36,
                title: (
                  <Checkbox
                    aria-label={text('word.all')}
                    checked={ticked.length > 0 && ticked.length === rows.length}
                    indeterminate={ticked.length > 0 && ticked.length < rows.length}
                    onChange={({ target }) =>
                      setList((known) => tick(known, target.checked ? rows.map(({ drawingId }) => drawingId) : []))
                    }
                  />
                ),
                // The row is marked by its name alone.
                onCell: () => ({ onClick: (event) => event.stopPropagation() }),
                // The helper tick takes all ids that are to be ticked, not the one that changes:
                // with a and b ticked, a click on b passes a alone, and one on c passes a, b and
                // c.
                render: (_, { checked, drawingId, drawingName }) => (
                  <Checkbox
                    aria-label={drawingName}
                    checked={checked}
                    onChange={() =>
                      setList((known) =>
                        tick(known, checked ? ticked.filter((id) => id !== drawingId) : [...ticked, drawingId]),
                      )
                    }
                  />
                ),
              },
              {
                title: text('structure.calculationFile.drawings'),
                // A row without a colour gets an empty class, one with 'red' gets group-red. The
                // folder's label follows only where the row carries a folder.
                render: (_, { drawingName, showColor, folder: from }) => (
                  <span className={showColor && `group-${showColor}`}>
                    {drawingName}
                    {from && ` (${from.label})`}
                  </span>
                ),
              },
            ]}
          />
          <div className="calculation-import-order">
            <Button size="small" disabled={!isMarked} onClick={() => setList(upSide)}>
              {text('structure.calculationFile.up')}
            </Button>
            <Button size="small" disabled={!isMarked} onClick={() => setList(downSide)}>
              {text('structure.calculationFile.down')}
            </Button>
            {importMerge && <small>{text('structure.calculationFile.mergeHint')}</small>}
          </div>
        </div>
        <ParamFields
          fields={fields.filter(({ merging }) => importMerge || !merging) as readonly ParamField<any>[]}
          values={values}
          // Nothing is scaled to a point.
          onChange={(changes) =>
            setValues((known) => ({ ...known, ...changes, ...(changes.scale === 0 && { scale: 1 }) }))
          }
        />
      </div>
    </DialogFrame>
  )
}
