/*
 * Registers the cable tray setting: the class that stores it, the command with its dialog, and the
 * tool, icon and texts that go with them.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { electricTool } from '../../menu/bar.ts'
import { DbBridgeSetting } from './bridgeSettingObject.ts'

/**
 * The name bridgeSetting links command, tool, icon and title message, and the panel key must be
 * the same in panels and init. The class is listed so that the drawing's database knows the type
 * of the stored setting.
 */
export default feature({
  customClasses: [DbBridgeSetting],
  commands: [{ name: 'bridgeSetting', keys: ['QJSZ'], cmd: DialogCmd }],
  panels: { 'bridge-setting-dialog': () => import('./BridgeSettingDialog.tsx') },
  init: bindDialog('bridgeSetting', 'bridge-setting-dialog'),
  tools: [electricTool('settings', 'bridgeSetting')],
  icons: { bridgeSetting: 'M2 7h12M2 17h12M2 7v10M6 7v10M10 7v10M14 7v10M18 5v6M21 5v6M18 13v6M21 13v6' },
  messages: {
    'cmd.bridgeSetting': { en: 'Cable tray setting', cn: '桥架设置', tw: '橋架設定', ru: 'Настройка лотков' },
    'electrical.tray.fills': { en: 'Fills', cn: '填充', tw: '填充', ru: 'Заливка' },
    'electrical.tray.pattern': { en: 'Pattern', cn: '图案', tw: '圖案', ru: 'Штриховка' },
    'electrical.tray.showFills': { en: 'Fill trays', cn: '显示填充', tw: '顯示填充', ru: 'Заливать лотки' },
    'electrical.tray.system.others': { en: 'Others', cn: '其他', tw: '其他', ru: 'Прочие' },
  },
})
