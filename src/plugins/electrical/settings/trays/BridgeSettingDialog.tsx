/*
 * Lets the user edit the layers and the fills of cable trays in two tabs, on a copy of what the
 * drawing has. Every render reads the setting afresh and lays the pending edits over it; the
 * tables report a change by its path, such as "settingInfo.0", and nothing reaches the drawing
 * before the dialog is confirmed. Confirming reads once more and passes rows and fills on
 * together, so that they are stored in one step.
 */
import { Checkbox, Tabs } from 'antd'
import { shownLayerName } from '#common/layerNames.ts'
import { electricLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { patternNames } from '#database/entities/hatch/patterns.ts'
import { type Column, SettingTable } from '#plugins/shared/settings/SettingTable.tsx'
import { useLineTypeChooser, useSettingEdits } from '#plugins/shared/settings/useSettingEdits.ts'
import { useEditor, useEventCount, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { type BridgeHatchSetting, type BridgeSystem, getBridgeHatchSetting, getBridgeSetting } from './bridgeSetting.ts'
import { updateBridgeSetting } from './updateBridgeSetting.ts'

/**
 * Joins the layers and the fills in one object, so that one set of edits can address both by path.
 */
interface Setting extends BridgeHatchSetting {
  settingInfo: BridgeSystem[]
}

const layerColumns: readonly Column[] = [
  {
    ...{ key: 'layerName', label: 'word.layer', width: '160px', kind: 'text', isRequired: true },
    tell: shownLayerName,
  },
  { key: 'color', label: 'word.color', width: '72px', kind: 'color' },
  { key: 'lineType', label: 'word.lineType', width: '180px', kind: 'line-type' },
]
/**
 * SOLID is put first and filtered out of the other names, so it is offered once even if the
 * pattern list has it too.
 */
const fillColumns: readonly Column[] = [
  {
    ...{ key: 'patternName', label: 'electrical.tray.pattern', width: '160px', kind: 'select' },
    options: ['SOLID', ...patternNames.filter((name) => name !== 'SOLID')].map((value) => ({ value })),
  },
  { key: 'patternScale', label: 'word.scale', width: '72px', kind: 'number', min: 0.05, max: 100 },
  { key: 'patternAngle', label: 'word.angle', width: '180px', kind: 'number', min: -360, max: 360 },
]

/** Layers and fills of trays, a row for each system. The drawing takes them when it is confirmed. */
export default function BridgeSettingDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  // Counts finished commits, so the dialog renders again after each and shows layers that were
  // changed elsewhere meanwhile.
  useEventCount(drawing?.events.onCompleteCommit)
  const { change, isEdited, withEdits } = useSettingEdits<Setting>()
  const chooseLineType = useLineTypeChooser(drawing, electricLineTypeMap, change)
  // Has to stay below the hooks: React needs them called in the same order on each render, with or
  // without a drawing.
  if (!drawing) return null

  // The fills may be the stored ones or the shared defaults, so they are cloned before edits are
  // laid over them. Otherwise a cancelled edit could remain in them.
  const read = () =>
    withEdits(structuredClone({ settingInfo: getBridgeSetting(drawing), ...getBridgeHatchSetting(drawing) }))
  const { settingInfo, showHatch, hatchData } = read()
  // There is one more fill than there are systems. With the eight usual systems, place 8 finds no
  // system and is named "others".
  const nameOf = (place: number) =>
    text(`electrical.tray.system.${settingInfo[place] ? settingInfo[place].system : 'others'}`)
  const table = { drawing, change, chooseLineType, first: text('word.system') }
  const layers = text('word.layer')
  const fills = text('electrical.tray.fills')
  return (
    <DialogFrame
      dialog={dialog}
      name="bridge-setting"
      header={{ titleIntlId: 'cmd.bridgeSetting' }}
      footer={['cancel', 'confirm']}
      width={640}
      clickEvent={(mode) => {
        // Closing in another way, or confirming without an edit, leaves the drawing untouched and
        // adds no step to undo.
        if (mode !== 'confirm' || !isEdited) return
        const { settingInfo: rows, ...hatch } = read()
        updateBridgeSetting(rows, drawing, { view: editor.drawingView, hatch })
      }}
    >
      <Tabs
        size="small"
        items={[
          {
            ...{ key: 'layers', label: layers },
            children: (
              <SettingTable
                {...table}
                label={layers}
                columns={layerColumns}
                rows={settingInfo.map((record, i) => ({ path: `settingInfo.${i}`, label: nameOf(i), record }))}
              />
            ),
          },
          {
            ...{ key: 'fills', label: fills },
            children: (
              <>
                <Checkbox checked={showHatch} onChange={({ target }) => change('showHatch', target.checked)}>
                  {text('electrical.tray.showFills')}
                </Checkbox>
                <SettingTable
                  {...table}
                  label={fills}
                  columns={fillColumns}
                  rows={hatchData.map((record, i) => ({ path: `hatchData.${i}`, label: nameOf(i), record }))}
                />
              </>
            ),
          },
        ]}
      />
    </DialogFrame>
  )
}
