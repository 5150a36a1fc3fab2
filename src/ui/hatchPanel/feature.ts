/*
 * Connects the commands that insert and edit hatches with their panel. At start each command gets
 * its own HatchPanelUI, which later opens a dialog by key; under the same keys the feature offers
 * the component, loaded on first use, and it brings the panel's texts in four languages.
 */
import { feature } from '#common/feature.ts'
import { CmdName } from '#commands/framework/cmdName.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { WsdDlgKeyEnum } from '#common/program/panelKeys.ts'
import { HatchPanelUI } from './hatchPanelUI.ts'

/**
 * Read twice: init takes command and key, the panels table below takes the keys. A command added
 * here therefore gets both its interface and a component that can be found under its key.
 */
const panels = {
  [CmdName.INSERT_HATCH]: WsdDlgKeyEnum.ADD_HATCH_PANEL,
  [CmdName.HATCH_EDIT]: WsdDlgKeyEnum.EDIT_HATCH_PANEL,
}

export default feature({
  // One HatchPanelUI for each command, since each instance keeps the state of one open panel.
  init(app: VelmoraApp) {
    for (const [cmd, key] of Object.entries(panels))
      app.registerCmdExternalUI({ cmd, externalUI: new HatchPanelUI(app.dialogs, key) })
  },
  panels: Object.fromEntries(Object.values(panels).map((key) => [key, () => import('./HatchPanel.tsx')])),
  messages: {
    'hatchPanel.solid': { en: 'Solid', cn: '实体填充', tw: '實體填充', ru: 'Сплошная заливка' },
    'hatchPanel.color': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
    'hatchPanel.byLayer': { en: 'Layer', cn: '随层', tw: '依圖層', ru: 'Слой' },
    'hatchPanel.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'hatchPanel.predefined': { en: 'Predefined', cn: '预定义', tw: '預先定義', ru: 'Готовые' },
    'hatchPanel.own': { en: 'Own', cn: '自定义', tw: '自訂', ru: 'Свои' },
    'hatchPanel.delete': { en: 'Delete the pattern', cn: '删除图案', tw: '刪除圖案', ru: 'Удалить образец' },
    'noun.customizationHatchPattern.cannotBeDeleted': {
      en: 'A hatch uses this pattern, so it cannot be deleted.',
      cn: '该图案正在被填充使用，无法删除。',
      tw: '此圖案正被填充線使用，無法刪除。',
      ru: 'Образец используется в штриховке, его нельзя удалить.',
    },
    'step.deleteHatchPattern': {
      en: 'Deleted pattern',
      cn: '删除图案',
      tw: '刪除圖案',
      ru: 'Удаление образца',
    },
    'hatchPanel.angle': { en: 'Angle', cn: '角度', tw: '角度', ru: 'Угол' },
  },
})
