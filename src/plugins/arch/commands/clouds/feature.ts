/*
 * Registers the cloud command with its shortcut, toolbar button, icon and texts in four languages.
 * The name drawCloudLine ties these together: the tool's action, the icon and the cmd. message all
 * repeat it, so it has to change in all of them at once.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The command's module is imported lazily, through the function given here. The read flag goes
 * with the branch in DrawCloudLineCmd.execute that deals with drawings in read mode. Many of the
 * arch.cloudLine keys below are put together at run time from a mode, a type or the name of a
 * prompt, so a search for the whole key does not find where it is used.
 */
export default feature({
  commands: [{ name: 'drawCloudLine', keys: ['YX'], cmd: lazyCmd(() => import('./drawCloudLineCmd.ts')), read: true }],
  tools: [{ place: 'left.arch', order: 8, item: { action: { cmd: 'drawCloudLine' } } }],
  icons: {
    drawCloudLine:
      'M6 7a3.2 3.2 0 0 1 6-1 3.2 3.2 0 0 1 6 1 3.2 3.2 0 0 1 1 5 3.2 3.2 0 0 1-1 5 3.2 3.2 0 0 1-6 1 3.2 3.2 0 0 1-6-1 3.2 3.2 0 0 1-1-5 3.2 3.2 0 0 1 1-5z',
  },
  messages: {
    'cmd.drawCloudLine': { en: 'Revision cloud', cn: '修订云线', tw: '修訂雲線', ru: 'Облако изменений' },
    'arch.cloudLine.mode': { en: 'Drawn as', cn: '绘制方式', tw: '繪製方式', ru: 'Способ' },
    'arch.cloudLine.RectDraw': { en: 'Rectangle', cn: '矩形', tw: '矩形', ru: 'Прямоугольник' },
    'arch.cloudLine.FreeDraw': { en: 'Free path', cn: '徒手', tw: '徒手', ru: 'От руки' },
    'arch.cloudLine.type': { en: 'Line', cn: '线样式', tw: '線樣式', ru: 'Линия' },
    'arch.cloudLine.Common': { en: 'Thin', cn: '普通', tw: '普通', ru: 'Тонкая' },
    'arch.cloudLine.Wide': { en: 'Pen', cn: '手绘', tw: '手繪', ru: 'Перо' },
    'arch.cloudLine.startWidth': { en: 'Arcs begin', cn: '起点宽度', tw: '起點寬度', ru: 'Ширина в начале' },
    'arch.cloudLine.endWidth': { en: 'Arcs end', cn: '终点宽度', tw: '終點寬度', ru: 'Ширина в конце' },
    'arch.cloudLine.arcLength': { en: 'Size of the arcs', cn: '弧长', tw: '弧長', ru: 'Размер дуг' },
    'arch.cloudLine.firstCornerPoint': {
      en: 'First corner',
      cn: '指定第一个角点',
      tw: '指定第一個角點',
      ru: 'Первый угол',
    },
    'arch.cloudLine.anotherCornerPoint': {
      en: 'Opposite corner',
      cn: '指定另一个角点',
      tw: '指定另一個角點',
      ru: 'Противоположный угол',
    },
    'arch.cloudLine.startPoint': { en: 'Start of the cloud', cn: '指定起点', tw: '指定起點', ru: 'Начало облака' },
    'arch.cloudLine.alongCloudLine': {
      en: 'Lead the pointer round; a click or Enter closes the cloud',
      cn: '沿云线路径移动光标，单击或按 Enter 闭合',
      tw: '沿雲線路徑移動游標，點擊或按 Enter 閉合',
      ru: 'Ведите указатель вокруг; щелчок или Enter замкнёт облако',
    },
    'arch.cloudLine.tooSmall': {
      en: 'The cloud is too small for its arcs',
      cn: '云线范围过小',
      tw: '雲線範圍過小',
      ru: 'Облако слишком мало для своих дуг',
    },
  },
})
