/*
 * Registers the corner command with its shortcut, toolbar button, icon and texts in four
 * languages. The command itself is imported only when the loader is called.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Some message keys are put together at run time: the prompts append first, second or the name of
 * the value asked for to "arch.wallChamfer.". Renaming arcRadius, firstDis or secondDis, here or
 * among the corner values, therefore has to be done on both sides.
 */
export default feature({
  commands: [{ name: 'wallChamfer', keys: ['WCH'], cmd: modelCmd(() => import('./wallChamferCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 1, item: { action: { cmd: 'wallChamfer' } } }],
  icons: { wallChamfer: 'M3 20.5V9l6-5.5h11.5M8 20.5v-9l3-3h9.5M3 20.5h5M20.5 3.5v5' },
  messages: {
    'cmd.wallChamfer': { en: 'Corner of walls', cn: '墙体倒角', tw: '牆體倒角', ru: 'Угол стен' },
    'arch.wallChamfer.first': { en: 'first wall', cn: '第一道墙', tw: '第一道牆', ru: 'первую стену' },
    'arch.wallChamfer.second': { en: 'second wall', cn: '第二道墙', tw: '第二道牆', ru: 'вторую стену' },
    'arch.wallChamfer.arcRadius': { en: 'Radius', cn: '圆角半径', tw: '圓角半徑', ru: 'Радиус' },
    'arch.wallChamfer.firstDis': {
      en: 'Distance on the first wall',
      cn: '第一道墙倒角距离',
      tw: '第一道牆倒角距離',
      ru: 'Отступ на первой стене',
    },
    'arch.wallChamfer.secondDis': {
      en: 'Distance on the second wall',
      cn: '第二道墙倒角距离',
      tw: '第二道牆倒角距離',
      ru: 'Отступ на второй стене',
    },
    'arch.wallChamfer.distances': { en: 'Distances', cn: '倒角距离', tw: '倒角距離', ru: 'Отступы' },
    'arch.wallChamfer.noWall': {
      en: 'There is no other straight wall here',
      cn: '此处没有其他直墙',
      tw: '此處沒有其他直牆',
      ru: 'Здесь нет другой прямой стены',
    },
    'arch.noun.wallChamfer.errorInput': {
      en: 'These walls cannot meet with these values.',
      cn: '按当前数值无法连接这两道墙。',
      tw: '依目前數值無法連接這兩道牆。',
      ru: 'С такими значениями эти стены не соединить.',
    },
  },
})
