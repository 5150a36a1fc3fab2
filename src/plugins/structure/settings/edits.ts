import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { LayerStandard } from '#common/protocol/standards.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { carryOver } from '#database/core/objects/record.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import type { DbTextStyle } from '#database/entities/text/textStyle.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { defaultStructureStandard, type TextStyleItem } from './defaults.ts'
import { getStructureLayerStandard, getStructureTextStyle } from './settings.ts'
import { textStyleValues } from './styles.ts'

interface Host {
  drawing: DbDrawing
  view: ViewHost
}

const STEP = 'StructureSettingCmd'

/** The drawing follows another standard. Its layers are read from the server when the next structure command starts. */
export function setLayerStandard(host: Host, layerStandard: Partial<LayerStandard>, setCurrent = false): void {
  const standard = getStructureLayerStandard(host.drawing)
  const { items: _items, ...record } = layerStandard
  const change = () => standard.updateProperties(() => ({ ...defaultStructureStandard, ...record, items: [] }))
  if (!setCurrent) change()
  else
    void commitChanges(host, STEP, [standard], (transaction) => {
      change()
      setUDO(standard, transaction)
    })
}

/**
 * Stores the text styles of the structure. The drawing gets those that it lacks, and the texts that have one of the others
 * follow its new look, all in one step. Of what was `shown` only the changes are stored.
 */
export function storeTextStyles(host: Host, edited: readonly TextStyleItem[], shown = edited): void {
  const setting = getStructureTextStyle(host.drawing)
  const present = setting.properties.items
  const items = edited.map((item, i) =>
    present[i]?.func === item.func && shown !== edited ? carryOver(present[i], shown[i], item, false) : item,
  )
  void commitChanges(host, STEP, [setting], (transaction) => {
    const named = items.map((item) => {
      const values = textStyleValues(item)
      const style = queueTextStyle(transaction, values) as DbTextStyle
      style.updateAttrs((draft) => void Object.assign(draft, values))
      if (style.id && style.isChanged) transaction.updateTextStyle(style)
      return { ...item, textStyleId: style.selId }
    })
    setting.updateProperties(() => ({ items: named }))
    setUDO(setting, transaction)
  })
}
