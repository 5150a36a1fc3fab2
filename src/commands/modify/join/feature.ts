import { feature } from '#common/feature.ts'
import { MergeCmd } from './mergeCmd.ts'

export default feature({
  commands: [{ name: 'merge', keys: ['J'], cmd: MergeCmd }],
  messages: {
    'cmd.merge': { en: 'Join', cn: '合并', tw: '接合', ru: 'Соединить' },
    'tips.join.nothing': {
      en: 'None of these objects can be joined.',
      cn: '所选对象无法合并。',
      tw: '所選物件無法接合。',
      ru: 'Выбранные объекты нельзя соединить.',
    },
  },
})
