/*
 * Registers the numbering settings for openings: the command with the key DWNS, its panel, button,
 * icon and texts. Command and panel are both given as functions that import their modules.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * NUMBER_SETTING is the key by which the command's jig opens the panel, so both have to agree. The
 * panel puts together the keys for door, window, unitDoorWindow and hole from the names of the
 * kinds, which is why a search for the full key doesn't find their use.
 */
export default feature({
  commands: [{ name: 'numberSetting', keys: ['DWNS'], cmd: lazyCmd(() => import('./numberSettingCmd.ts')) }],
  panels: { NUMBER_SETTING: () => import('./NumberSettingPanel.tsx') },
  tools: [{ place: 'left.arch', order: 3, item: { action: { cmd: 'numberSetting' } } }],
  icons: { numberSetting: 'M4 7h9M17 7h3M4 17h3M11 17h9M15 4.5v5M9 14.5v5' },
  messages: {
    'cmd.numberSetting': {
      en: 'Numbers of openings',
      cn: '门窗编号设置',
      tw: '門窗編號設定',
      ru: 'Номера проёмов',
    },
    'arch.numberSetting.help': {
      en: 'Change the prefixes in the panel; Enter ends',
      cn: '在面板中修改编号前缀，按回车结束',
      tw: '在面板中修改編號前綴，按 Enter 結束',
      ru: 'Измените префиксы в панели; Enter завершает',
    },
    'arch.numberSetting.door': { en: 'Doors', cn: '门', tw: '門', ru: 'Двери' },
    'arch.numberSetting.window': { en: 'Windows', cn: '窗', tw: '窗', ru: 'Окна' },
    'arch.numberSetting.unitDoorWindow': { en: 'Combined', cn: '组合门窗', tw: '組合門窗', ru: 'Составные' },
    'arch.numberSetting.hole': { en: 'Holes', cn: '洞口', tw: '洞口', ru: 'Проёмы' },
    'arch.numberSetting.addLinkSymbol': {
      en: 'Hyphen behind the prefix',
      cn: '前缀后加连接符',
      tw: '前綴後加連接符',
      ru: 'Дефис после префикса',
    },
  },
})
