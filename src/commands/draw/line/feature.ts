import { feature } from '#common/feature.ts'
import { DrawLineCmd } from './drawLineCmd.ts'

export default feature({
  commands: [{ name: 'drawLine', keys: ['L'], cmd: DrawLineCmd }],
  messages: {
    'cmd.drawLine': { en: 'Line', cn: '直线', tw: '直線', ru: 'Отрезок' },
    'cmd.line.lengthOf': { en: 'length of the line', cn: '直线长度', tw: '直線長度', ru: 'длина отрезка' },
  },
})
