import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { LAST_PRINT, NO_SETTING, type PlotSettingRecord } from './pageSetting.ts'

const attrsOf = (setting: DbObject) => setting.attrs as unknown as PlotSettingRecord
const settingsOf = ({ plotSettings }: DbDrawing): DbObject[] => plotSettings.filter((one) => !one.isDestroyed())

/** The names under which the drawing keeps page settings. */
export const settingNames = (drawing: DbDrawing): string[] =>
  [...new Set(settingsOf(drawing).map((setting) => attrsOf(setting).name))].filter(
    (name) => name !== NO_SETTING && name !== LAST_PRINT,
  )

/** By its name; without one that of the last print. */
export function findSetting(drawing: DbDrawing, name?: string): PlotSettingRecord | undefined {
  const all = settingsOf(drawing).map(attrsOf)
  return name === undefined ? all.find(({ lastUsed }) => lastUsed) : all.find((record) => record.name === name)
}

/** Keeps a setting as the last one used, in one batch with the one that was so before. It is no step of undo. */
export function saveSetting(
  drawing: DbDrawing,
  view: ConstructorParameters<typeof BatchRequestTransaction>[1],
  record: PlotSettingRecord,
): Promise<unknown> {
  const all = settingsOf(drawing)
  const known = all.find((setting) => attrsOf(setting).name === record.name)
  const changed = all.filter((setting) => setting === known || attrsOf(setting).lastUsed)
  const transaction = new BatchRequestTransaction(drawing, view, changed)
  transaction.isStep = false
  for (const setting of changed) {
    const next = setting === known ? { ...record, lastUsed: true } : { lastUsed: false }
    setting.replaceAttrs({ ...setting.attrs, ...next })
    transaction.updateEntity(setting)
  }
  if (!known) transaction.newPlotSetting({ ...record, lastUsed: true, parent_id: drawing.id })
  return transaction.commit('', undefined, drawing.id, true)
}
