/*
 * Declares the bar commands of the structure plugin with their keys, two groups of buttons, icons
 * and texts. Each command's module is imported inside a callback, so declaring the feature doesn't
 * by itself load it. The parts are tied together by plain strings: a button's cmd repeats the name
 * of a command, and that name is also the key of its icon and, after 'cmd.', of its title. Whoever
 * renames a command has to change all of these together. The other messages are looked up by key
 * from the jigs and commands, as with 'structure.bars.noRoom'.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * A button that stands for a command and nothing more: tool('stirrup') gives { action: { cmd:
 * 'stirrup' } }, without a key, icon or title of its own. A button that starts a command in a
 * special mode can't be made this way and is written out in full, as CrossedTensionBars is. The
 * parameter is any string, so a misspelt name passes the type check here.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * The crossed tie is not a command of its own. Its button starts drawTensionBarsBySelect with
 * subType 's', the value that the jig and the command there compare with CROSSED; if the letter
 * changed on one side alone, the button would draw a tie with both hooks on the same side. The
 * entry under the keys TBS names no subType. Both groups share the place 'left.structure' and
 * differ in their order, 4 and 5. Each message is given in the same four languages, en, cn, tw and
 * ru, which a new one should follow.
 */
export default feature({
  commands: [
    { name: 'anyWallColumn', keys: ['AWC'], cmd: modelCmd(() => import('./outlines/anyWallColumnCmd.ts')) },
    { name: 'hoopBarLayout', keys: ['HBL'], cmd: modelCmd(() => import('./outlines/hoopBarLayoutCmd.ts')) },
    { name: 'drawMuscelCamp', keys: ['LBD'], cmd: modelCmd(() => import('./drawing/drawMuscelCampCmd.ts')) },
    { name: 'drawTensionBars', keys: ['TBP'], cmd: modelCmd(() => import('./drawing/drawTensionBarsCmd.ts')) },
    {
      name: 'drawTensionBarsBySelect',
      keys: ['TBS'],
      cmd: modelCmd(() => import('./drawing/drawTensionBarsBySelectCmd.ts')),
    },
    { name: 'clickStirrup', keys: ['CST'], cmd: modelCmd(() => import('./drawing/clickStirrupCmd.ts')) },
    { name: 'stirrup', keys: ['STU'], cmd: modelCmd(() => import('./drawing/stirrupCmd.ts')) },
  ],
  tools: [
    {
      place: 'left.structure',
      order: 4,
      item: {
        type: 'GROUP',
        key: 'columnDetails',
        icon: 'anyWallColumn',
        intlId: 'cmd.anyWallColumn',
        children: [tool('anyWallColumn'), tool('hoopBarLayout')],
      },
    },
    {
      place: 'left.structure',
      order: 5,
      item: {
        type: 'GROUP',
        key: 'reinforcement',
        icon: 'stirrup',
        intlId: 'structure.bars.reinforcement',
        children: [
          tool('drawMuscelCamp'),
          tool('drawTensionBars'),
          tool('drawTensionBarsBySelect'),
          {
            key: 'CrossedTensionBars',
            icon: 'crossedTensionBars',
            intlId: 'structure.bars.crossed',
            action: { cmd: 'drawTensionBarsBySelect', subType: 's' },
          },
          tool('clickStirrup'),
          tool('stirrup'),
        ],
      },
    },
  ],
  icons: {
    anyWallColumn: 'M3.5 3.5h7v10h10v7h-17zM6 6h2v12H6zM6 16h12v2H6z',
    hoopBarLayout: 'M3.5 8.5h12v12h-12zM8.5 3.5h12v12h-5M8.5 8.5v-5',
    drawMuscelCamp: 'M6 9a3 3 0 1 0 .01 0zM17 12a3 3 0 1 0 .01 0z',
    drawTensionBars: 'M5 14.5a2.5 2.5 0 0 1 0-5h14a2.5 2.5 0 0 1 0 5M5 14.5l2.5 2M19 14.5l-2.5 2',
    drawTensionBarsBySelect: 'M5 11a2.5 2.5 0 0 1 0-5h14a2.5 2.5 0 0 1 0 5M12 21v-7m-3 3 3-3 3 3',
    crossedTensionBars: 'M5 14.5a2.5 2.5 0 0 1 0-5l14 5a2.5 2.5 0 0 0 0-5M5 14.5h3M19 9.5h-3',
    clickStirrup: 'M4 5h9v6h7v8H4zM3 4h2v2H3zM12 4h2v2h-2zM19 10h2v2h-2zM19 18h2v2h-2zM3 18h2v2H3z',
    stirrup: 'M4.5 4.5h15v15h-15zM4.5 4.5 9 9M12 4.5v15',
  },
  messages: {
    'cmd.anyWallColumn': {
      en: 'Reinforce outlines',
      cn: '任意墙柱配筋',
      tw: '任意牆柱配筋',
      ru: 'Армировать контуры',
    },
    'cmd.hoopBarLayout': { en: 'Lay out stirrups', cn: '箍筋放样', tw: '箍筋放樣', ru: 'Раскладка хомутов' },
    'cmd.drawMuscelCamp': { en: 'Longitudinal bars', cn: '绘制纵筋点', tw: '繪製縱筋點', ru: 'Продольные стержни' },
    'cmd.drawTensionBars': { en: 'Tie between points', cn: '两点拉筋', tw: '兩點拉筋', ru: 'Шпилька по точкам' },
    'cmd.drawTensionBarsBySelect': {
      en: 'Tie between bars',
      cn: '点选纵筋拉筋',
      tw: '點選縱筋拉筋',
      ru: 'Шпилька между стержнями',
    },
    'cmd.clickStirrup': { en: 'Stirrup by corners', cn: '点选箍筋', tw: '點選箍筋', ru: 'Хомут по углам' },
    'cmd.stirrup': { en: 'Stirrup with legs', cn: '多肢箍筋', tw: '多肢箍筋', ru: 'Многоветвевой хомут' },
    'structure.bars.reinforcement': { en: 'Reinforcement', cn: '钢筋', tw: '鋼筋', ru: 'Арматура' },
    'structure.bars.crossed': {
      en: 'Tie with opposite hooks',
      cn: 'S形拉筋',
      tw: 'S形拉筋',
      ru: 'S-образная шпилька',
    },
    'structure.bars.dot': { en: 'middle of the bar', cn: '纵筋中心点', tw: '縱筋中心點', ru: 'центр стержня' },
    'structure.pickTensionBarsStart': {
      en: 'first bar of the tie',
      cn: '拉筋起点',
      tw: '拉筋起點',
      ru: 'первый стержень шпильки',
    },
    'structure.pickTensionBarsEnd': {
      en: 'second bar of the tie',
      cn: '拉筋终点',
      tw: '拉筋終點',
      ru: 'второй стержень шпильки',
    },
    'structure.bars.pickDots': {
      en: 'Select two longitudinal bars',
      cn: '选择两个纵筋点',
      tw: '選擇兩個縱筋點',
      ru: 'Выберите два продольных стержня',
    },
    'structure.bars.corner': { en: 'next corner', cn: '下一个角点', tw: '下一個角點', ru: 'следующий угол' },
    'structure.bars.legs': { en: 'Legs', cn: '肢数', tw: '肢數', ru: 'Число ветвей' },
    'structure.bars.noRoom': {
      en: 'There is no room for the bars',
      cn: '空间不足，无法布置钢筋',
      tw: '空間不足，無法佈置鋼筋',
      ru: 'Для арматуры нет места',
    },
    'structure.bars.drawnBefore': {
      en: 'There are stirrups and bars in the selected outlines already.',
      cn: '所选轮廓内已有箍筋和纵筋。',
      tw: '所選輪廓內已有箍筋和縱筋。',
      ru: 'В выбранных контурах уже есть хомуты и стержни.',
    },
    'structure.bars.drawOver': { en: 'Draw over them', cn: '保留并绘制', tw: '保留並繪製', ru: 'Начертить поверх' },
    'structure.bars.pickOutlines': {
      en: 'Select the outlines of columns, then press Enter',
      cn: '选择墙柱轮廓，按回车确认',
      tw: '選擇牆柱輪廓，按 Enter 確認',
      ru: 'Выберите контуры колонн и нажмите Enter',
    },
    'structure.bars.cover': { en: 'Concrete cover', cn: '保护层厚度', tw: '保護層厚度', ru: 'Защитный слой' },
    'structure.bars.tieWidth': { en: 'Width of stirrups', cn: '箍筋线宽', tw: '箍筋線寬', ru: 'Толщина хомутов' },
    'structure.bars.dotRadius': { en: 'Radius of bars', cn: '纵筋点半径', tw: '縱筋點半徑', ru: 'Радиус стержней' },
    'structure.bars.spacing': { en: 'Greatest spacing', cn: '最大间距', tw: '最大間距', ru: 'Наибольший шаг' },
    'structure.bars.zoom': { en: 'Scale', cn: '缩放比例', tw: '縮放比例', ru: 'Масштаб' },
  },
})
