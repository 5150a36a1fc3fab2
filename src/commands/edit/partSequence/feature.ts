import { feature } from '#common/feature.ts'
import { GenerateSequenceCmd } from './generateSequenceCmd.ts'

/** Without a short name until drawings know part numbers: typed, the command would do nothing. */
export default feature({
  commands: [{ name: 'generateSequence', cmd: GenerateSequenceCmd }],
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
    'cmd.generateSequence.change': { en: 'Number', cn: '序号', tw: '序號', ru: 'Номер' },
    'cmd.generateSequence.number': {
      en: 'Enter the number of the part',
      cn: '输入零件序号',
      tw: '輸入零件序號',
      ru: 'Введите номер позиции',
    },
  },
})
