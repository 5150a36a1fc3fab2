/*
 * Registers two kinds of stairs with the program: their commands, panels, toolbar group, icons and
 * messages. The parts refer to each other by plain strings. The name of a drawing command is also
 * what its button triggers, the key of its icon and, after 'cmd.', the key of its message.
 * Commands and panels are given as import functions, so their code need not be loaded for
 * registering them. The commands that draw have shortcuts and buttons, while the two that change a
 * stair are marked internal and have neither.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * A button holds no code of its own, just the name of a command: tool('lineStair') gives { action:
 * { cmd: 'lineStair' } }. The parameter is a plain string, so a misspelt name is not caught here.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * Code elsewhere relies on the keys in here. The storey field builds its option texts from
 * 'arch.stair.storey.' and first, middle or top, so a search for the full key does not find that
 * use. Each message comes in four languages, and a changed meaning has to be carried into all of
 * them. A placeholder such as {length} must keep its spelling in each translation. Limits like 2
 * and 1000 steps are written out in the texts, so they don't follow when a limit in the code
 * changes.
 */
export default feature({
  commands: [
    { name: 'lineStair', keys: ['STL'], cmd: lazyCmd(() => import('./straight/lineStairCmd.ts')) },
    { name: 'doubleRunStair', keys: ['ST2'], cmd: lazyCmd(() => import('./doubleRun/doubleRunStairCmd.ts')) },
    {
      name: 'updateLineStair',
      cmd: lazyCmd(() => import('./straight/updateLineStairCmd.ts')),
      spec: { edits: ['lineStair'] },
      internal: true,
    },
    {
      name: 'updateDoubleRunStair',
      cmd: lazyCmd(() => import('./doubleRun/updateDoubleRunStairCmd.ts')),
      spec: { edits: ['doubleRunStair'] },
      internal: true,
    },
  ],
  panels: {
    // The key is the name by which a command asks for its panel. The import sits inside a function
    // and runs when that is called, not when the feature is registered.
    DRAW_LINE_STAIR: () => import('../../panels/stairs/LineStairPanel.tsx'),
    // DoubleRunStairJig and UpdateDoubleRunStairCmd both name this key, so drawing and editing
    // share one panel. Renaming it means changing all three places.
    DRAW_DOUBLE_RUN_STAIR: () => import('../../panels/stairs/DoubleRunStairPanel.tsx'),
  },
  tools: [
    {
      place: 'left.arch',
      order: 4,
      item: {
        type: 'GROUP',
        key: 'stairs',
        icon: 'doubleRunStair',
        intlId: 'arch.stairs',
        children: [tool('lineStair'), tool('doubleRunStair')],
      },
    },
  ],
  icons: {
    lineStair: 'M7 3.5h10v17H7zM7 7h10M7 10.5h10M7 14h10M7 17.5h10',
    doubleRunStair: 'M4 3.5h16v17H4zM4 8h16M12 8v12.5M4 11h16M4 14h16M4 17h16',
  },
  messages: {
    'arch.stairs': { en: 'Stairs', cn: '楼梯', tw: '樓梯', ru: 'Лестницы' },
    'cmd.lineStair': { en: 'Straight stair', cn: '直线梯段', tw: '直線梯段', ru: 'Прямая лестница' },
    'cmd.doubleRunStair': { en: 'Double-run stair', cn: '双跑楼梯', tw: '雙跑樓梯', ru: 'Двухмаршевая лестница' },
    'cmd.updateLineStair': {
      en: 'Change a straight stair',
      cn: '修改直线梯段',
      tw: '修改直線梯段',
      ru: 'Изменить прямую лестницу',
    },
    'cmd.updateDoubleRunStair': {
      en: 'Change a double-run stair',
      cn: '修改双跑楼梯',
      tw: '修改雙跑樓梯',
      ru: 'Изменить двухмаршевую лестницу',
    },
    'arch.dRunStair.pointPos': { en: 'insertion point', cn: '插入点', tw: '插入點', ru: 'точка вставки' },
    'arch.dRunStair.angle': { en: 'rotation angle', cn: '旋转角度', tw: '旋轉角度', ru: 'угол поворота' },
    'arch.dRunStair.turn90': { en: 'Turn by 90°', cn: '转90度', tw: '轉90度', ru: 'Повернуть на 90°' },
    'arch.dRunStair.turnLR': { en: 'Mirror left–right', cn: '左右翻', tw: '左右翻', ru: 'Отразить влево–вправо' },
    'arch.dRunStair.turnUD': { en: 'Mirror up–down', cn: '上下翻', tw: '上下翻', ru: 'Отразить вверх–вниз' },
    'arch.dRunStair.changeAngle': { en: 'Rotate', cn: '改转角', tw: '改轉角', ru: 'Повернуть' },
    'arch.dRunStair.changeBasePoint': {
      en: 'Other base point',
      cn: '改基点',
      tw: '改基點',
      ru: 'Другая базовая точка',
    },
    'arch.stair.changeValues': {
      en: 'Change the values in the panel; Enter ends',
      cn: '在面板中修改参数，按回车结束',
      tw: '在面板中修改參數，按 Enter 結束',
      ru: 'Измените значения в панели; Enter завершает',
    },
    'arch.stair.storey': { en: 'Storey', cn: '楼层', tw: '樓層', ru: 'Этаж' },
    'arch.stair.storey.first': { en: 'Lowest', cn: '首层', tw: '首層', ru: 'Нижний' },
    'arch.stair.storey.middle': { en: 'Between', cn: '中间层', tw: '中間層', ru: 'Промежуточный' },
    'arch.stair.storey.top': { en: 'Top', cn: '顶层', tw: '頂層', ru: 'Верхний' },
    'arch.stair.leftBoundary': { en: 'String on the left', cn: '左边梁', tw: '左邊梁', ru: 'Тетива слева' },
    'arch.stair.rightBoundary': { en: 'String on the right', cn: '右边梁', tw: '右邊梁', ru: 'Тетива справа' },
    'arch.stair.ramp': { en: 'Ramp', cn: '坡道', tw: '坡道', ru: 'Пандус' },
    'arch.stair.antiSlipStrip': { en: 'Anti-slip strips', cn: '防滑条', tw: '防滑條', ru: 'Противоскользящие полосы' },
    'arch.stair.landing': { en: 'Landing', cn: '休息平台', tw: '休息平臺', ru: 'Площадка' },
    'arch.stair.firstSteps': { en: 'Steps before it', cn: '平台前步数', tw: '平臺前步數', ru: 'Ступеней до неё' },
    'arch.stair.upOnRight': { en: 'Up on the right', cn: '右侧上楼', tw: '右側上樓', ru: 'Подъём справа' },
    'arch.stair.outerHandrail': { en: 'Outer handrails', cn: '外侧扶手', tw: '外側扶手', ru: 'Наружные поручни' },
    'arch.stair.arrows': { en: 'Arrows', cn: '上下楼方向', tw: '上下樓方向', ru: 'Стрелки' },
    'arch.stair.upText': { en: 'Text up', cn: '上楼文字', tw: '上樓文字', ru: 'Надпись вверх' },
    'arch.stair.downText': { en: 'Text down', cn: '下楼文字', tw: '下樓文字', ru: 'Надпись вниз' },
    'arch.stair.length': {
      en: 'Length in the plan: {length}',
      cn: '梯段长度：{length}',
      tw: '梯段長度：{length}',
      ru: 'Длина в плане: {length}',
    },
    'arch.stair.noStair': {
      en: 'This makes no stair: each run needs at least 2 steps, and all have at most 1000.',
      cn: '无法生成楼梯：每跑至少 2 步，总数不超过 1000 步。',
      tw: '無法產生樓梯：每跑至少 2 步，總數不超過 1000 步。',
      ru: 'Лестница невозможна: в марше не менее 2 ступеней, всего не более 1000.',
    },
    'arch.stair.noSteps': {
      en: 'The stair doesn’t have that many steps, or too few are left for the other run.',
      cn: '楼梯没有这么多步，或另一跑的步数不足。',
      tw: '樓梯沒有這麼多步，或另一跑的步數不足。',
      ru: 'В лестнице нет столько ступеней, или их не хватает второму маршу.',
    },
    'arch.lineStair.stepHeight': { en: 'Step height', cn: '踏步高度', tw: '踏步高度', ru: 'Высота ступени' },
    'arch.lineStair.stepHeightIsTooHigh': {
      en: 'A step can’t be higher than half the stair.',
      cn: '踏步高度不能超过梯段高度的一半。',
      tw: '踏步高度不能超過梯段高度的一半。',
      ru: 'Ступень не может быть выше половины лестницы.',
    },
    'noun.dRunStair.noAllowBenchWidth': {
      en: 'Two flights of this width don’t fit into the stairwell.',
      cn: '两个该宽度的梯段超出楼梯间宽度。',
      tw: '兩個該寬度的梯段超出樓梯間寬度。',
      ru: 'Два марша такой ширины не помещаются в лестничную клетку.',
    },
  },
})
