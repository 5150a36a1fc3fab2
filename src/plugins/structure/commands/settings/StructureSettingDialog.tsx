/*
 * Offers two pages, one for editing text styles and one for choosing a layer standard. Edits live
 * in the state of the dialog until confirm, which acts on the page that is open and leaves the
 * other's edits unstored. Text styles are stored together with the list as it was first shown; a
 * standard is loaded by its id before it is set.
 */
import { Tabs } from 'antd'
import { useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { moduleKey } from '#common/program/moduleKey.ts'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { writePath } from '#database/core/objects/properties.ts'
import { getLayerStandards, layerStandardManager, standardName } from '#database/layers/standards.ts'
import { attempt } from '#ui/kit/state/attempt.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { StandardChoice } from '../../../arch/menu/layerStandard/StandardChoice.tsx'
import { type Column, SettingTable } from '../../../shared/settings/SettingTable.tsx'
import type { TextStyleItem } from '../../settings/defaults.ts'
import { setLayerStandard, storeTextStyles } from '../../settings/edits.ts'
import { getStructureLayerStandard, getStructureTextStyle } from '../../settings/settings.ts'

interface Inputs {
  drawing: DbDrawing
  view: ViewHost
}

/**
 * The keys are the properties of a text style record that can be edited. Its `func` isn't among
 * them and serves as the label of the row.
 */
const columns: readonly Column[] = [
  { key: 'textStyleName', label: 'word.name', width: 'minmax(120px, 1fr)', kind: 'text', isRequired: true },
  { key: 'shxFileName', label: 'wsd.setting.font', width: '150px', kind: 'font' },
  { key: 'bigFontFileName', label: 'wsd.setting.bigFont', width: '150px', kind: 'big-font' },
  { key: 'ratio', label: 'wsd.setting.widthFactor', width: '88px', kind: 'number', min: 0.01, max: 100 },
]
const STYLES = 'textStyle'

/** The text styles of the structure, and the standard by which it finds its layers. The buttons mean the open page. */
export default function StructureSettingDialog({ dialog, drawing, view }: DialogContentProps<Inputs>) {
  const text = useText()
  const [page, setPage] = useState(STYLES)
  // Read once and never set again, so it stays the state from before the edits, which
  // `storeTextStyles` gets beside the new items. `items` is a deep clone, because otherwise edits
  // could reach this list.
  const [shown] = useState(() => getStructureTextStyle(drawing).properties.items)
  const [items, setItems] = useState<TextStyleItem[]>(() => structuredClone(shown))
  const [chosen, setChosen] = useState(() => getStructureLayerStandard(drawing).properties.id)

  const change = (path: string, value: unknown) => {
    // `writePath` alters what it is given, so it gets a clone and the current state stays
    // untouched. The root is the array itself, which is why the rows have their index as path.
    const next = structuredClone(items)
    writePath(next, path, value)
    setItems(next)
  }
  // The answer is handed to the frame through `clickEvent`: true after storing the styles, false
  // on the page of standards, whether or not one was set.
  const confirm = async (): Promise<boolean> => {
    if (page === STYLES) {
      storeTextStyles({ drawing, view }, items, shown)
      return true
    }
    // If the standard can't be had, nothing in the drawing is changed.
    const standard = await attempt(() => layerStandardManager.getLayerStandardById(chosen))
    if (!standard) return false
    // The chosen id is written over that of the loaded standard, so the setting holds exactly what
    // was picked in the list.
    setLayerStandard({ drawing, view }, { ...standard, id: chosen }, true)
    tell('structure.setting.followsStandard', { name: standardName(standard) })
    return false
  }
  // Buttons other than confirm answer true at once and store nothing. No column here is for line
  // types, so the table gets an empty handler for choosing them.
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.structureSetting' }}
      footer={['cancel', 'confirm']}
      width={720}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
    >
      <Tabs
        activeKey={page}
        onChange={setPage}
        items={[
          {
            ...{ key: STYLES, label: text('wsd.setting.textStyles') },
            children: (
              <SettingTable
                {...{ drawing, columns, change }}
                label={text('wsd.setting.textStyles')}
                first={text('wsd.setting.use')}
                chooseLineType={() => {}}
                rows={items.map((record, i) => ({
                  ...{ path: String(i), record },
                  label: text(`structure.textStyle.${record.func}`),
                }))}
              />
            ),
          },
          {
            ...{ key: 'layerStandard', label: text('structure.setting.layerStandard') },
            children: (
              <StandardChoice
                load={() => getLayerStandards(drawing, moduleKey.STRUCTURE)}
                chosen={chosen}
                onChoose={setChosen}
              />
            ),
          },
        ]}
      />
    </DialogFrame>
  )
}
