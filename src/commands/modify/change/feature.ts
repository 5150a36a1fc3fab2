/*
 * Registers the change command with its key, its place among the home.modify tools, its icon and
 * its texts in four languages; the work itself is left to ChangeCmd.
 */
import { feature } from '#common/feature.ts'
import { ChangeCmd } from './changeCmd.ts'

/**
 * The tool starts the command by its name, so the two strings have to be renamed together.
 */
export default feature({
  commands: [{ name: 'change', keys: ['CHG'], cmd: ChangeCmd }],
  tools: [{ place: 'home.modify', order: 16, item: { action: { cmd: 'change' } } }],
  icons: {
    change: 'M4 8h13M13 4l4 4-4 4M20 16H7M11 12l-4 4 4 4',
  },
  messages: {
    'cmd.change': { en: 'Change', cn: '更改', tw: '變更', ru: 'Изменить' },
    'cmd.change.point': { en: 'change point', cn: '修改点', tw: '變更點', ru: 'точка изменения' },
    'cmd.change.peculiarity': { en: 'Properties', cn: '特性', tw: '性質', ru: 'Свойства' },
    'cmd.change.peculiarityInput': {
      en: 'Enter the property to change {A}',
      cn: '输入要更改的特性 {A}',
      tw: '輸入要變更的性質 {A}',
      ru: 'Какое свойство изменить? {A}',
    },
    'cmd.change.changeRadius': {
      en: 'Specify the new radius of the circle',
      cn: '指定新的圆半径',
      tw: '指定新的圓半徑',
      ru: 'Укажите новый радиус круга',
    },
  },
})
