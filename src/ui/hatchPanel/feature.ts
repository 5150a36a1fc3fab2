import { feature } from '#common/feature.ts'
import { CmdName } from '#commands/framework/cmdName.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { WsdDlgKeyEnum } from '#common/panelKeys.ts'
import { HatchPanelUI } from './hatchPanelUI.ts'

const panels = {
  [CmdName.INSERT_HATCH]: WsdDlgKeyEnum.ADD_HATCH_PANEL,
  [CmdName.HATCH_EDIT]: WsdDlgKeyEnum.EDIT_HATCH_PANEL,
}

export default feature({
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
    'hatchPanel.angle': { en: 'Angle', cn: '角度', tw: '角度', ru: 'Угол' },
  },
})
