/*
 * Registers the part number command with its shortcut, its button, its icon and the texts of its
 * prompts in four languages.
 */
import { feature } from '#common/feature.ts'
import { GenerateSequenceCmd } from './generateSequenceCmd.ts'

/**
 * The jig puts some message keys together at run time: "number" and "height" are appended to the
 * command's prefix, and ".option" follows for the keyword. A search for the full key won't find
 * those uses, so the keys here and the question names in the jig have to change together.
 */
export default feature({
  commands: [{ name: 'generateSequence', keys: ['PN'], cmd: GenerateSequenceCmd }],
  tools: [{ place: 'annotate', order: 20, item: { action: { cmd: 'generateSequence' } } }],
  icons: {
    generateSequence: 'M15.5 4a5 5 0 1 0 0 10 5 5 0 0 0 0-10M14.5 7.5l1.5-1v5M12 12.5 4 20.5',
  },
  messages: {
    'cmd.generateSequence': { en: 'Part number', cn: '零件序号', tw: '零件序號', ru: 'Номер позиции' },
    'cmd.generateSequence.part': {
      en: 'Specify a point on the part',
      cn: '指定零件上的点',
      tw: '指定零件上的點',
      ru: 'Укажите точку на детали',
    },
    'cmd.generateSequence.turn': {
      en: 'Specify where the leader turns',
      cn: '指定引线的转折点',
      tw: '指定引線的轉折點',
      ru: 'Укажите точку излома выноски',
    },
    'cmd.generateSequence.number.option': { en: 'Number', cn: '序号', tw: '序號', ru: 'Номер' },
    'cmd.generateSequence.number': {
      en: 'Enter the number of the part',
      cn: '输入零件序号',
      tw: '輸入零件序號',
      ru: 'Введите номер позиции',
    },
    'cmd.generateSequence.height.option': { en: 'Height', cn: '高度', tw: '高度', ru: 'Высота' },
    'cmd.generateSequence.height': {
      en: 'Enter the height of the number',
      cn: '输入序号文字高度',
      tw: '輸入序號文字高度',
      ru: 'Введите высоту номера',
    },
  },
})
