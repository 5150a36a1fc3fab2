/*
 * Shows the pipe setting of the open drawing on two tabs, one for the properties of the kinds and
 * one for their layers, with a checkbox for drawn widths below both. The setting nests kinds
 * within pipelines, so it is flattened into rows that remember their path in it. Edits are
 * gathered under those paths, and confirming hands the merged setting to `setPipelineSettingDiff`.
 */
import { Checkbox, Tabs } from 'antd'
import { useState } from 'react'
import { hvacLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { useEditor, useEventValue, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { type Column, SettingTable } from '../../../shared/settings/SettingTable.tsx'
import { useLineTypeChooser, useSettingEdits } from '../../../shared/settings/useSettingEdits.ts'
import { hvacKeyToIntlId } from '../../names.ts'
import type { HvacPipelineSetting } from '../defaults.ts'
import { getPipelineSettingFullData, setPipelineSettingDiff } from '../pipelineSetting.ts'
import { pipeMaterialOptions } from '../translated.ts'
import { GroupedLayers, layerColumns } from './GroupedLayers.tsx'

const styles = ['single', 'double', 'solid'].map((value) => ({ value, message: `standpipe.style.${value}` }))

/**
 * The keys are those of PipeKindProps. A standpipe's radius has to stay above zero, while a width
 * may be 0.
 */
const kindColumns: readonly Column[] = [
  { key: 'dimCode', label: 'hvac.setting.code', width: '72px', kind: 'text', isRequired: true },
  { key: 'lineWeight', label: 'hvac.setting.width', width: '88px', kind: 'number', min: 0, max: 100 },
  {
    ...{ key: 'pipeMaterial', label: 'standpipe.material', width: '160px', kind: 'select' },
    options: pipeMaterialOptions,
  },
  { key: 'verticalPipeStyle', label: 'standpipe.style', width: '110px', kind: 'select', options: styles },
  { key: 'verticalRadius', label: 'hvac.setting.radius', width: '72px', kind: 'number', min: 0.1, max: 100 },
]

/**
 * The button in PipePanel passes the kind that its command is drawing, so the dialog opens at the
 * layers of that one.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    /** The kind of pipes whose layers are shown first. */
    'pipeline-setting-dialog': { kind?: string }
  }
}

/** Codes, widths and layers of the pipes. The drawing and its layers take them when it is confirmed. */
export default function PipelineSettingDialog({ dialog, kind }: DialogContentProps<{ kind?: string }>) {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  // Compared as text, so that a commit which leaves the setting alone gives an equal value.
  useEventValue(drawing?.events.onCompleteCommit, () => drawing && JSON.stringify(getPipelineSettingFullData(drawing)))
  const { change, isEdited, withEdits } = useSettingEdits<HvacPipelineSetting>()
  const chooseLineType = useLineTypeChooser(drawing, hvacLineTypeMap, change)
  // Undefined until the user picks a group; up to then the kind from the inputs decides.
  const [group, setGroup] = useState<number>()
  if (!drawing) return null

  const setting = withEdits(getPipelineSettingFullData(drawing))
  const word = (name: string) => text(hvacKeyToIntlId(name))
  // A kind keeps its properties in a list of which the first entry is used, hence the second
  // `props.0`. The third kind of the first pipeline has the path `pipelines.0.props.2.props.0`.
  const kinds = setting.pipelines.flatMap(({ category, props }, i) =>
    props.map((one, n) => ({
      path: `pipelines.${i}.props.${n}.props.0`,
      label: word(one.category),
      record: one.props[0],
      category,
    })),
  )
  // All pipelines share one list here. By default the first has seven kinds, so index 7 is the
  // first kind of the second, at `pipelines.1.layers.0`.
  const groups = setting.pipelines.flatMap(({ layers }, i) =>
    layers.map((one, n) => ({ path: `pipelines.${i}.layers.${n}`, ...one })),
  )
  // An absent or unknown kind gives -1, which is raised to 0, the first group. Below, `??` lets a
  // picked group 0 win over this, where `||` would not.
  const first = Math.max(
    0,
    groups.findIndex(({ category }) => category === kind),
  )
  const table = { drawing, change, chooseLineType }
  // The keys also complete the message ids of the tab labels.
  const pages = {
    kinds: (
      <div className="pipeline-setting">
        <SettingTable
          {...table}
          label={text('hvac.setting.kinds')}
          first={text('hvac.setting.kind')}
          columns={kindColumns}
          rows={kinds}
        />
      </div>
    ),
    systemSetting: (
      <GroupedLayers {...table} groups={groups} columns={layerColumns} chosen={group ?? first} choose={setGroup} />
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
        // Without an edit there is nothing to store, and confirming just closes the matter.
        if (mode !== 'confirm' || !isEdited) return
        // Merged again with the drawing's present setting, since that may have changed after the
        // last render.
        setPipelineSettingDiff(drawing, editor.drawingView, withEdits(getPipelineSettingFullData(drawing)))
      }}
    >
      <Tabs
        size="small"
        defaultActiveKey={kind ? 'systemSetting' : 'kinds'}
        items={Object.entries(pages).map(([key, children]) => ({ key, label: text(`hvac.setting.${key}`), children }))}
      />
      <Checkbox checked={setting.isShowPipeWidth} onChange={({ target }) => change('isShowPipeWidth', target.checked)}>
        {text('hvac.setting.showWidth')}
      </Checkbox>
    </DialogFrame>
  )
}
