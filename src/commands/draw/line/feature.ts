/*
 * Registers the line command with its key, its place in the toolbar, its icon and its texts, so
 * that the application can offer it without naming the class.
 */
import { feature } from '#common/feature.ts'
import { DrawLineCmd } from './drawLineCmd.ts'

export default feature({
  commands: [{ name: 'drawLine', keys: ['L'], cmd: DrawLineCmd }],
  tools: [{ place: 'home.draw', order: 1, item: { action: { cmd: 'drawLine' }, iconSize: 24 } }],
  icons: {
    drawLine: 'M3.5 18.5h2v2h-2zM18.5 3.5h2v2h-2zM5.5 18.5l13-13',
  },
  messages: {
    'cmd.drawLine': { en: 'Line', cn: '直线', tw: '直線', ru: 'Отрезок' },
    'cmd.line.lengthOf': { en: 'length of the line', cn: '直线长度', tw: '直線長度', ru: 'длина отрезка' },
  },
})
