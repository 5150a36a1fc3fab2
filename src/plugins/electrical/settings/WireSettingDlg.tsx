/*
 * Shows the wire layers as tabs of rows and collects changes without touching the drawing. Each
 * change is stored under a path such as "1.3.attrs.color", and each render lays these edits over
 * the table read from the drawing. The dialogs for line types and labels report back through the
 * same change function. Confirming writes the merged table to the drawing; any other way out drops
 * the edits.
 */
import { Checkbox, Tabs } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { shownLayerName } from '#common/layerNames.ts'
import { shownName } from '#common/storedNames.ts'
import { writePath } from '#database/core/objects/properties.ts'
import { electricLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { type Column, SettingTable } from '#plugins/shared/settings/SettingTable.tsx'
import { useEditor, useEventCount, useKit, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { shownLabel, type WireDimension } from '../objects/wires/props.ts'
import { JDFL, type WireSettingTable } from './wireLayers.ts'
import {
  followsLayer,
  getWireSettingFullData,
  LocalWireSettingKeys,
  setWireSettingDiff,
  withLayersOf,
} from './wireSetting.ts'
import './wireSetting.css'

const lineTypes = ['Continuous', 'DASHED', ...electricLineTypeMap.keys()].map((name) => ({ attrs: { name } }))

/**
 * From a path of tab, row and field to its new value, holding just what was changed here.
 */
type Edits = Readonly<Record<string, unknown>>

/** What others have changed meanwhile stays. */
function withEdits(table: WireSettingTable, edits: Edits): WireSettingTable {
  // Writes into the table it is given and returns that same one, so the caller must pass a table
  // that may be altered.
  for (const [path, value] of Object.entries(edits)) writePath(table, path, value)
  return table
}
/**
 * Weights are stored in hundredths of a millimetre: 25 is shown as 0.25. Zero and negative values
 * are no widths and pass unchanged in both directions.
 */
const inMillimetres = (weight: number) => (weight > 0 ? weight / 100 : weight)
/**
 * Rounding keeps the stored weight whole, as 0.29 * 100 gives 28.999999999999996 in floating
 * point.
 */
const inHundredths = (weight: number) => (weight > 0 ? Math.round(weight * 100) : weight)

/** Layers of wires: colour, line type, loop number and label. The drawing and its layers take them when it is confirmed. */
export default function WireSettingDlg({ dialog }: DialogContentProps) {
  const text = useText()
  const { dialogs } = useKit()
  const editor = useEditor()
  const drawing = editor?.drawing
  useEventCount(drawing?.events.onCompleteCommit)
  const [edits, setEdits] = useState<Edits>({})
  const [isFollowing, setIsFollowing] = useState(followsLayer)
  // Has to stay below the hooks, which must run in the same order on every render; that is why the
  // drawing is read with "?." above.
  if (!drawing) return null

  // The edits go in last, so they win over whatever the drawing and its layers say at that moment.
  const read = () => withEdits(withLayersOf(drawing, getWireSettingFullData(drawing)), edits)
  const table = read()
  // Builds on the latest known edits and not on those of this render, so two calls in a row, as
  // after editing a label, both survive.
  const change = (path: string, value: unknown) =>
    setEdits((known) => ({ ...known, [path]: path.endsWith('lineWeight') ? inHundredths(Number(value)) : value }))
  const rowAt = (path: string) => {
    // "1.3.attrs.dimesion" gives 1, 3 and two NaN, of which the first two are used.
    const [tab, row] = path.split('.').map(Number)
    return { tab, row, ...table[tab][row] }
  }
  const chooseLineType = (path: string, present: string) => {
    // The letters in the line tell what it is for.
    if (rowAt(path).attrs.useLineTypeAndSegment) return
    dialogs.showDialog('line-type-dialog', {
      ...{ drawing, lineTypeData: lineTypes, choosedLineType: present, isShowByLayerOrBlock: false },
      onSave: (name) => change(path, name),
    })
  }
  const editLabel = (path: string, dimesion: WireDimension) => {
    const { tab, row, attrs } = rowAt(path)
    // The index counts through all tabs: with 10 and 6 rows in the first two, row 3 of the third
    // gets 10 + 6 + 3 = 19. The label dialog keeps its record under this number, so adding or
    // moving rows shifts which record belongs to which row. Cable numbers are used in the second
    // tab alone.
    dialogs.showDialog('wire-dimesion-dialog', {
      ...{ dimesion, loopNumber: attrs.loopNumber, isUseCabelNum: tab === 1 },
      ...{ isJD: attrs.name === JDFL.jd, isJS: attrs.name === JDFL.js },
      index: table.slice(0, tab).reduce((sum, rows) => sum + rows.length, row),
      onConfirm({ dimesion: next, loopNumber }) {
        change(path, next)
        // The label and the loop number are separate fields of one row, so "1.3.attrs.dimesion"
        // becomes "1.3.attrs.loopNumber" here.
        change(path.replace(/dimesion$/, 'loopNumber'), loopNumber)
      },
    })
  }
  const columns: readonly Column[] = [
    { key: 'checked', label: 'electrical.setting.offered', width: '72px', kind: 'switch' },
    { key: 'color', label: 'word.color', width: '56px', kind: 'color' },
    { key: 'lineType', label: 'word.lineType', width: '170px', kind: 'line-type' },
    { key: 'lineWeight', label: 'layerManager.lineWeight', width: '110px', kind: 'line-weight' },
    { key: 'loopNumber', label: 'electrical.loopNumber', width: '88px', kind: 'text' },
    {
      ...{ key: 'dimesion', label: 'electrical.wire.label', width: '210px', kind: 'dialog' },
      ...{ tell: (value) => shownLabel(value) || '–', open: editLabel },
    },
    { key: 'desc', label: 'electrical.setting.desc', width: '110px', kind: 'text' },
  ]
  return (
    <DialogFrame
      dialog={dialog}
      name="wire-setting"
      header={{ titleIntlId: 'cmd.wireSetting' }}
      footer={['cancel', 'confirm']}
      width={1000}
      clickEvent={(mode) => {
        if (mode !== 'confirm') return
        // Kept even when no row was edited, since the checkbox is not part of the table.
        lastUsed.set(LocalWireSettingKeys.isFollowLayer, isFollowing)
        // Reads the table afresh at the click; without edits the drawing is left untouched.
        if (Object.keys(edits).length) setWireSettingDiff(drawing, editor.drawingView, read())
      }}
    >
      <Tabs
        size="small"
        items={table.map((rows, tab) => ({
          key: String(tab + 1),
          label: text(`electrical.wires.kind.${tab + 1}`),
          children: (
            <div className="pipeline-setting">
              <SettingTable
                {...{ drawing, columns, change, chooseLineType }}
                label={text(`electrical.wires.kind.${tab + 1}`)}
                first={text('electrical.wires.layer')}
                rows={rows.map(({ attrs }, row) => ({
                  ...{ path: `${tab}.${row}.attrs`, label: shownLayerName(attrs.name) },
                  record: { ...attrs, desc: shownName(attrs.desc), lineWeight: inMillimetres(attrs.lineWeight) },
                }))}
              />
            </div>
          ),
        }))}
      />
      <Checkbox checked={isFollowing} onChange={({ target }) => setIsFollowing(target.checked)}>
        {text('electrical.setting.follow')}
      </Checkbox>
    </DialogFrame>
  )
}
