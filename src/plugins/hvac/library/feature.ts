/*
 * Offers the command by which users make vents, valves and devices of their own, with its
 * shortcut, icon and texts. The command's code is imported only through lazyCmd, so it stays out
 * of what this module loads itself.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DlgKeyEnum } from '../names.ts'

/**
 * Command and icon share this key, so they can't drift apart; the message ids below are written
 * out and have to be kept in step by hand.
 */
const { HVAC_MAKE_DEVICE } = DlgKeyEnum

/** Symbols of one's own for ventilation and pipes. */
export default feature({
  commands: [{ name: HVAC_MAKE_DEVICE, keys: ['ZZSB'], cmd: lazyCmd(() => import('./hvacMakeDeviceCmd.ts')) }],
  icons: {
    [HVAC_MAKE_DEVICE]: 'M3 3h12v12H3zM7 7h4v4H7zM3 3l4 4M15 3l-4 4M3 15l4-4M15 15l-4-4M18 15v6M15 18h6',
  },
  messages: {
    'cmd.hvacMakeDevice': {
      en: 'Make a vent, valve or device',
      cn: '制作暖通图块',
      tw: '製作暖通圖塊',
      ru: 'Создать решётку, клапан или устройство',
    },
    'cmd.hvacMakeDevice.help': {
      en: 'Makes a symbol of your own library out of selected objects. Vents and valves are offered where such are placed.',
      cn: '将所选对象制成个人图库中的图块，风口和阀门可在相应的布置面板中选用。',
      tw: '將所選物件製成個人圖庫中的圖塊，風口和閥門可在相應的佈置面板中選用。',
      ru: 'Создаёт из выбранных объектов символ личной библиотеки. Решётки и клапаны предлагаются там, где их расставляют.',
    },
    ...storedNames([
      ['风阀', 'Damper', '風閥', 'Заслонка'],
      ['风帽', 'Cap', '風帽', 'Зонт'],
    ]),
  },
})
