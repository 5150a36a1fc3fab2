/*
 * Registers the clone command with its key, its tool, its icon and the texts that its jig shows.
 * CloneCmd does the work.
 */
import { feature } from '#common/feature.ts'
import { CloneCmd } from './cloneCmd.ts'

/**
 * CloneJig refers to the messages by their keys. The {C} in tooMany is filled with the largest
 * number of items that the selection allows, so each translation has to keep it.
 */
export default feature({
  commands: [{ name: 'clone', keys: ['CO'], cmd: CloneCmd }],
  tools: [{ place: 'home.modify', order: 2, item: { action: { cmd: 'clone' }, iconSize: 24 } }],
  icons: {
    clone: 'M9 9h11.5v11.5H9zM15 5.5v-2H3.5V15h2',
  },
  messages: {
    'cmd.clone': { en: 'Copy', cn: '复制', tw: '複製', ru: 'Копировать' },
    'cmd.clone.array': { en: 'Array', cn: '阵列', tw: '陣列', ru: 'Массив' },
    'cmd.clone.number': { en: 'number of items', cn: '项目数', tw: '項目數', ru: 'число элементов' },
    'cmd.clone.tooMany': {
      en: 'That is too many. A row of these objects can have {C} items.',
      cn: '数量过多。这些对象的一行最多可有 {C} 项。',
      tw: '數量過多。這些物件的一列最多可有 {C} 項。',
      ru: 'Слишком много. В ряду из этих объектов может быть не более {C} элементов.',
    },
    'cmd.clone.fit': { en: 'Fit', cn: '布满', tw: '佈滿', ru: 'Вписать' },
    'cmd.clone.single': { en: 'Single', cn: '单个', tw: '單一', ru: 'Одиночный' },
    'cmd.clone.multiple': { en: 'Multiple', cn: '多个', tw: '多個', ru: 'Несколько' },
  },
})
