/*
 * Edits the pipeline setting of the open drawing in three tabs of tables and one checkbox. Each
 * render reads the full setting and lays the pending edits over it; each row carries a path, such
 * as `pipelines.0.props.0`, that tells where in the setting its record stands. Nothing is written
 * before confirm, which lays the same edits over a setting read anew and passes the result to
 * `setPipelineSettingDiff`. Cancel does nothing here, so the edits stay out of the drawing.
 */
import { Checkbox, Tabs } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { shownLayerName } from '#common/layerNames.ts'
import { wsdLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { useEditor, useEventValue, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import type { PipelineSetting } from '../defaults.ts'
import {
  getPipelineSetting,
  getPipelineSettingFullData,
  setPipelineSettingDiff,
  SHOWS_WIDTH,
} from '../pipelineSetting.ts'
import { materialOptions as materials, nameOf } from '../translated.ts'
import { type Column, type Row, SettingTable } from '../../../shared/settings/SettingTable.tsx'
import { useLineTypeChooser, useSettingEdits } from '../../../shared/settings/useSettingEdits.ts'

const styles = ['single', 'double', 'solid'].map((value) => ({ value, message: `standpipe.style.${value}` }))

/**
 * Each key names a field of `PipelineProps`, since the record of a row is the first of a system's
 * props.
 */
const systemColumns: readonly Column[] = [
  { key: 'dimCode', label: 'wsd.setting.code', width: '64px', kind: 'text', isRequired: true },
  { key: 'lineWeight', label: 'wsd.setting.width', width: '88px', kind: 'number', min: 0, max: 100 },
  { key: 'indoorPipe', label: 'wsd.setting.indoor', width: '140px', kind: 'select', options: materials },
  { key: 'outdoorPipe', label: 'wsd.setting.outdoor', width: '140px', kind: 'select', options: materials },
  { key: 'verticalPipeStyle', label: 'cmd.wsdStandpipe', width: '100px', kind: 'select', options: styles },
  { key: 'verticalRadius', label: 'wsd.setting.radius', width: '72px', kind: 'number', min: 0.1, max: 100 },
  { key: 'remark', label: 'wsd.setting.remark', width: '120px', kind: 'text' },
]
const layerColumns: readonly Column[] = [
  {
    ...{ key: 'layerName', label: 'word.name', width: 'minmax(140px, 1fr)', kind: 'text', isRequired: true },
    tell: shownLayerName,
  },
  { key: 'color', label: 'word.color', width: '56px', kind: 'color' },
  { key: 'lineType', label: 'word.lineType', width: '150px', kind: 'line-type' },
  { key: 'lineWeight', label: 'layerManager.lineWeight', width: '110px', kind: 'line-weight' },
  { key: 'remark', label: 'wsd.setting.remark', width: '120px', kind: 'text' },
]
const textColumns: readonly Column[] = [
  { key: 'name', label: 'word.name', width: 'minmax(120px, 1fr)', kind: 'text', isRequired: true },
  { key: 'fileName', label: 'wsd.setting.font', width: '150px', kind: 'font' },
  { key: 'bigFontFileName', label: 'wsd.setting.bigFont', width: '150px', kind: 'big-font' },
  { key: 'textSize', label: 'noun.property.textHeight', width: '88px', kind: 'number', min: 0, max: 10_000 },
  { key: 'widthFactor', label: 'wsd.setting.widthFactor', width: '88px', kind: 'number', min: 0.01, max: 100 },
]
/** Layers, colours, line types and codes of the systems of pipes. The drawing and its layers take them when it is confirmed. */
export default function PipelineSettingDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  // The value goes unused: the hook is here to follow commits, and the tables take their data from
  // `getPipelineSettingFullData` below.
  useEventValue(drawing?.events.onCompleteCommit, () => drawing && getPipelineSetting(drawing))
  const { edits, isEdited, change, withEdits } = useSettingEdits<PipelineSetting>()
  const chooseLineType = useLineTypeChooser(drawing, wsdLineTypeMap, change)
  const [group, setGroup] = useState(0)
  // Stands below all hooks, since React needs the same hooks in the same order at each render. New
  // hooks belong above it.
  if (!drawing) return null

  const setting = withEdits(getPipelineSettingFullData(drawing))
  const confirm = () => {
    // Confirming an untouched dialog writes neither the drawing nor the last used values.
    if (!isEdited) return
    // Asks for the key and not for the value, because a box that was just unticked is an edit too,
    // with the value false.
    if ('isShowPipeWidth' in edits) lastUsed.set(SHOWS_WIDTH, edits.isShowPipeWidth)
    // Read again and not taken from `setting`, so that something committed since the last render
    // isn't overwritten with older values.
    setPipelineSettingDiff(drawing, editor.drawingView, withEdits(getPipelineSettingFullData(drawing)))
  }
  // The message key of the label is React's key as well. On the layers tab it changes with the
  // category, so another category gets a new table and no state of the old cells is carried over.
  const table = (label: string, first: string, columns: readonly Column[], rows: readonly Row[]) => (
    <SettingTable
      key={label}
      {...{ drawing, columns, rows, change, chooseLineType }}
      label={text(label)}
      first={text(first)}
    />
  )
  const shown = setting.pipelineLayers[group]
  // Order and keys of this object are those of the tabs: `layers` takes its title from
  // 'wsd.setting.layers'. A further page needs such a message too.
  const pages = {
    systems: (
      <div className="pipeline-setting">
        {table(
          'wsd.setting.systems',
          'wsd.waterPipe.systemType',
          systemColumns,
          setting.pipelines.map(({ category, props: [record] }, i) => ({
            ...{ path: `pipelines.${i}.props.0`, label: text(nameOf(category)), record },
          })),
        )}
      </div>
    ),
    layers: (
      <div className="pipeline-setting layer-body">
        <nav aria-label={text('wsd.setting.layers')}>
          {setting.pipelineLayers.map(({ category }, i) => (
            <button
              key={category}
              type="button"
              aria-pressed={i === group}
              className={i === group ? 'chosen' : ''}
              onClick={() => setGroup(i)}
            >
              <span>{text(nameOf(category))}</span>
            </button>
          ))}
        </nav>
        {table(
          nameOf(shown.category),
          'wsd.waterPipe.systemType',
          layerColumns,
          shown.layers.map((record, i) => {
            // Common layers, such as VWT_室外, have their layer name as category, and no translation
            // is registered for it. Layers of a system have its kind, such as 给水, which is
            // translated.
            const isNamed = record.category.startsWith('VWT')
            const label = isNamed ? record.category : text(nameOf(record.category))
            // With `group` 2, the sixth layer gets pipelineLayers.2.layers.5. The path counts
            // places in the stored list, so rows must not be sorted or filtered before this.
            return { path: `pipelineLayers.${group}.layers.${i}`, label, record }
          }),
        )}
      </div>
    ),
    textStyles: (
      <div className="pipeline-setting">
        {table(
          'wsd.setting.textStyles',
          'wsd.setting.use',
          textColumns,
          setting.dimensionTextStyles.map((record, i) => ({
            ...{ path: `dimensionTextStyles.${i}`, label: text(nameOf(record.category)), record },
          })),
        )}
      </div>
    ),
  }
  return (
    <DialogFrame
      dialog={dialog}
      name="pipeline-setting"
      header={{ titleIntlId: 'cmd.pipelineSetting' }}
      footer={['cancel', 'confirm']}
      width={900}
      clickEvent={(mode) => {
        if (mode === 'confirm') confirm()
      }}
    >
      <Tabs
        size="small"
        items={Object.entries(pages).map(([key, children]) => ({ key, label: text(`wsd.setting.${key}`), children }))}
      />
      <Checkbox checked={setting.isShowPipeWidth} onChange={({ target }) => change('isShowPipeWidth', target.checked)}>
        {text('wsd.setting.showWidth')}
      </Checkbox>
    </DialogFrame>
  )
}
