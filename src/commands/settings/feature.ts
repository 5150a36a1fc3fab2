/*
 * Registers four settings commands together with their short keys, their places among the view
 * tools, their icons and their texts in four languages. Tools and icons refer to a command by its
 * plain name, and its label is kept under that name with `cmd.` in front, so a renamed command has
 * to be renamed in all these tables. The command classes come through dynamic imports, so
 * registering the feature doesn't load their modules.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Besides the labels, the messages hold prompts that the jigs look up by key.
 * `footbar.inputOSnapOptions` and `footbar.spiltDot` are joined into one sentence, which is why
 * the second begins with a comma. The kinds listed in the first are the very words that the typed
 * answer is compared with, so they stay the same in every language. In `footbar.newVal` the jig
 * for the polar angle fills `{name}` with POLARANG.
 */
export default feature({
  commands: [
    { name: 'switchGrid', keys: ['GR'], cmd: lazyCmd(() => import('./switchGridCmd.ts')), read: true },
    { name: 'setOSnap', keys: ['OS'], cmd: lazyCmd(() => import('./setOSnapCmd.ts')), read: true },
    { name: 'setPolarAngle', keys: ['PA'], cmd: lazyCmd(() => import('./setPolarAngleCmd.ts')), read: true },
    { name: 'lineWeightDisplay', keys: ['LWD'], cmd: lazyCmd(() => import('./lineWeightDisplayCmd.ts')), read: true },
  ],
  tools: [
    { place: 'view.settings', item: { action: { cmd: 'setOSnap' } } },
    { place: 'view.settings', item: { action: { cmd: 'setPolarAngle' } } },
    { place: 'view.settings', item: { action: { cmd: 'switchGrid' } } },
    { place: 'view.settings', item: { action: { cmd: 'lineWeightDisplay' } } },
  ],
  icons: {
    switchGrid: 'M4 4h16v16H4zM9.5 4v16M14.5 4v16M4 9.5h16M4 14.5h16',
    setOSnap: 'M4 20 16 8M13 5h6v6h-6z',
    setPolarAngle: 'M4 19h16M4 19 16 7M11.5 19a7.5 7.5 0 0 0-2.2-5.3',
    lineWeightDisplay: 'M4 5.5h16M4 10h16v1.5H4zM4 16h16v3.5H4z',
  },
  messages: {
    'cmd.switchGrid': { en: 'Snap to the grid', cn: '栅格捕捉', tw: '格線鎖點', ru: 'Привязка к сетке' },
    'cmd.setOSnap': { en: 'Kinds of object snap', cn: '对象捕捉类型', tw: '物件鎖點類型', ru: 'Виды привязки' },
    'cmd.setPolarAngle': { en: 'Polar angle', cn: '极轴角', tw: '極座標角度', ru: 'Полярный угол' },
    'cmd.lineWeightDisplay': { en: 'Lineweights', cn: '显示线宽', tw: '顯示線寬', ru: 'Толщина линий' },
    'noun.graphUnits.pickAngle': {
      en: 'Specify the first point of the direction for 0°',
      cn: '指定 0° 方向的第一点',
      tw: '指定 0° 方向的第一點',
      ru: 'Укажите первую точку направления 0°',
    },
    'cmd.rotate.specifySecondPoint': {
      en: 'Specify the second point',
      cn: '指定第二点',
      tw: '指定第二點',
      ru: 'Укажите вторую точку',
    },
    'footbar.currOSnapOptions': {
      en: 'Snap to',
      cn: '当前捕捉类型',
      tw: '目前鎖點類型',
      ru: 'Привязка к',
    },
    'footbar.inputOSnapOptions': {
      en: 'Enter the kinds to snap to: point, end, mid, center, quadrant, insert, geoCenter, perpendicular, tangentPoint, intersection, nearest, extensionPoint, parallelPoint',
      cn: '输入捕捉类型：point、end、mid、center、quadrant、insert、geoCenter、perpendicular、tangentPoint、intersection、nearest、extensionPoint、parallelPoint',
      tw: '輸入鎖點類型：point、end、mid、center、quadrant、insert、geoCenter、perpendicular、tangentPoint、intersection、nearest、extensionPoint、parallelPoint',
      ru: 'Введите виды привязки: point, end, mid, center, quadrant, insert, geoCenter, perpendicular, tangentPoint, intersection, nearest, extensionPoint, parallelPoint',
    },
    'footbar.spiltDot': {
      en: ', with commas and no blanks between them',
      cn: '，以逗号分隔，不加空格',
      tw: '，以逗號分隔，不加空格',
      ru: ', через запятую без пробелов',
    },
    'footbar.newVal': {
      en: 'Enter the new value of {name}',
      cn: '输入 {name} 的新值',
      tw: '輸入 {name} 的新值',
      ru: 'Введите новое значение {name}',
    },
  },
})
