/*
 * Registers the command that repeats a symbol along a line, with its shortcut, tool, icon and
 * texts in four languages. The command is given as a function that imports it, so its code is
 * loaded only when that is called.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The start and next texts prompt for the path. The lengthStart and lengthEnd texts belong to the
 * measuring that the pickLength keyword begins.
 */
export default feature({
  commands: [{ name: 'linePattern', keys: ['XTA'], cmd: modelCmd(() => import('./linePatternCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 10, item: { action: { cmd: 'linePattern' } } }],
  icons: { linePattern: 'M3 17l2.5-10L8 17l2.5-10L13 17l2.5-10L18 17l2.5-10' },
  messages: {
    'cmd.linePattern': { en: 'Pattern along a line', cn: '线图案', tw: '線圖案', ru: 'Узор вдоль линии' },
    'arch.linePattern.symbol': { en: 'Symbol', cn: '图案', tw: '圖案', ru: 'Знак' },
    'arch.linePattern.start': { en: 'start of the line', cn: '起点', tw: '起點', ru: 'начало линии' },
    'arch.linePattern.next': { en: 'next point', cn: '下一点', tw: '下一點', ru: 'следующая точка' },
    'arch.linePattern.pickLength': {
      en: 'Height of the symbol',
      cn: '图中量取图案长度',
      tw: '圖中量取圖案長度',
      ru: 'Высота знака',
    },
    'arch.linePattern.lengthStart': {
      en: 'first point of the height',
      cn: '图案长度的第一点',
      tw: '圖案長度的第一點',
      ru: 'первая точка высоты',
    },
    'arch.linePattern.lengthEnd': {
      en: 'second point of the height',
      cn: '图案长度的第二点',
      tw: '圖案長度的第二點',
      ru: 'вторая точка высоты',
    },
  },
})
