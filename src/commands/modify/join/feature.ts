/*
 * Registers the join command under the name merge, with its key, tool button, icon and the text
 * told when nothing selected can be joined.
 */
import { feature } from '#common/feature.ts'
import { MergeCmd } from './mergeCmd.ts'

export default feature({
  commands: [{ name: 'merge', keys: ['J'], cmd: MergeCmd }],
  tools: [{ place: 'home.modify', order: 14, item: { action: { cmd: 'merge' } } }],
  icons: {
    merge: 'M3 12h7M7 8.5l3.5 3.5L7 15.5M21 12h-7M17 8.5 13.5 12l3.5 3.5',
  },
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
