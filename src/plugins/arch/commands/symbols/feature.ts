/*
 * Registers the section mark, north arrow, wind rose and legend commands, together with their
 * keys, tool buttons, icons and texts. The name of a command ties these parts together: the same
 * string stands in the command list, in the tool action, as the key of its icon, and after "cmd."
 * among the messages. The command modules and the symbol list panel are given as functions that
 * import them, so this module does not load them itself. The section mark has a button of its own
 * at order 7, and the others share a group at order 8.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * A tool refers to its command by name alone, so the string must match a name in the command list.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * A command that is added here also needs a tool, an icon and a "cmd." message under its name,
 * with each message in en, cn, tw and ru. The "arch." keys are used as plain strings by the jigs
 * beside this module, for example "arch.northThumb.position" as the prompt for the first click and
 * "arch.legend.none" as a hint, so renaming one means changing both places. The group has no icon
 * of its own and uses that of the north arrow. {name} is a placeholder and has to stay in each
 * language.
 */
export default feature({
  commands: [
    { name: 'cutIndexSymbol', keys: ['PQF'], cmd: lazyCmd(() => import('./cutIndexSymbolCmd.ts')) },
    { name: 'drawNorthThumb', keys: ['ZBZ'], cmd: lazyCmd(() => import('./northThumbCmd.ts')) },
    { name: 'roseDiagram', keys: ['FMG'], cmd: lazyCmd(() => import('./roseDiagramCmd.ts')) },
    { name: 'legend', keys: ['TL'], cmd: lazyCmd(() => import('./legendCmd.ts')) },
  ],
  panels: { 'field.symbolList': () => import('../../panels/texts/SymbolListField.tsx') },
  tools: [
    { place: 'left.arch', order: 7, leads: true, item: tool('cutIndexSymbol') },
    {
      place: 'left.arch',
      order: 8,
      item: {
        ...{ type: 'GROUP', key: 'furniture', icon: 'drawNorthThumb', intlId: 'arch.furniture' },
        children: [tool('drawNorthThumb'), tool('roseDiagram'), tool('legend')],
      },
    },
  ],
  icons: {
    cutIndexSymbol: 'M3.5 17.5V13H8M20.5 17.5V13H16M3.5 9V4.5M20.5 9V4.5',
    drawNorthThumb: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 1 0 0-17M12 4.5 9.5 19.5h5z',
    roseDiagram:
      'M12 3l1.5 6.5L19 6l-3.5 5 5.5 1-5.5 1.5L19 18l-5.5-3L12 21l-1.5-6L5 18l3.5-4.5L3 12l5.5-1L5 6l5.5 3.5z',
    legend: 'M3.5 4.5h5v4h-5zM3.5 11h5v4h-5zM6 17.5l2.5 3.5h-5zM12 6.5h8.5M12 13h8.5M12 19.5h8.5',
  },
  messages: {
    'cmd.cutIndexSymbol': { en: 'Section mark', cn: '剖切符号', tw: '剖切符號', ru: 'Знак разреза' },
    'cmd.drawNorthThumb': { en: 'North arrow', cn: '指北针', tw: '指北針', ru: 'Стрелка севера' },
    'cmd.roseDiagram': { en: 'Wind rose', cn: '风玫瑰图', tw: '風玫瑰圖', ru: 'Роза ветров' },
    'cmd.legend': { en: 'Legend', cn: '图例', tw: '圖例', ru: 'Условные обозначения' },
    'step.DrawNorthThumb': { en: 'North arrow', cn: '指北针', tw: '指北針', ru: 'Стрелка севера' },
    'arch.furniture': {
      en: 'North, wind and legend',
      cn: '指北针、风玫瑰与图例',
      tw: '指北針、風玫瑰與圖例',
      ru: 'Север, ветер и обозначения',
    },
    'arch.northThumb.position': {
      en: 'place of the north arrow',
      cn: '指北针位置',
      tw: '指北針位置',
      ru: 'место стрелки',
    },
    'arch.northThumb.north': { en: 'where north is', cn: '北向', tw: '北向', ru: 'где север' },
    'arch.rose.symbol': { en: 'Wind rose', cn: '风玫瑰', tw: '風玫瑰', ru: 'Роза ветров' },
    'arch.legend.symbols': { en: 'Symbols', cn: '图例符号', tw: '圖例符號', ru: 'Знаки' },
    'arch.legend.rowHeight': { en: 'Height of a row', cn: '行高', tw: '行高', ru: 'Высота строки' },
    'arch.legend.position': {
      en: 'upper left corner of the legend',
      cn: '图例左上角',
      tw: '圖例左上角',
      ru: 'левый верхний угол обозначений',
    },
    'arch.legend.none': {
      en: 'Choose symbols in the panel first',
      cn: '请先在面板中选择图例',
      tw: '請先在面板中選擇圖例',
      ru: 'Сначала выберите знаки на панели',
    },
    'arch.legend.repeat': { en: 'Chosen already', cn: '重复选择', tw: '重複選擇', ru: 'Уже выбрано' },
    'arch.legend.selected': {
      en: 'The legend has this symbol already.',
      cn: '该图例已在列表中。',
      tw: '該圖例已在清單中。',
      ru: 'Этот знак уже есть в обозначениях.',
    },
    'arch.legend.remove': { en: 'Take out {name}', cn: '移除 {name}', tw: '移除 {name}', ru: 'Убрать {name}' },
    'arch.cutIndexSymbol.cut': { en: 'Cut', cn: '剖切类型', tw: '剖切類型', ru: 'Разрез' },
    'arch.cutIndexSymbol.straight': { en: 'Straight', cn: '正交剖切', tw: '正交剖切', ru: 'Прямой' },
    'arch.cutIndexSymbol.turning': { en: 'With corners', cn: '转折剖切', tw: '轉折剖切', ru: 'С изломами' },
    'arch.cutIndexSymbol.section': { en: 'Through a part', cn: '断面剖切', tw: '斷面剖切', ru: 'Сечение' },
    'arch.cutIndexSymbol.selectFirstCutPoint': {
      en: 'start of the cut',
      cn: '第一个剖切点',
      tw: '第一個剖切點',
      ru: 'начало разреза',
    },
    'arch.cutIndexSymbol.selectSecondCutPoint': {
      en: 'second point of the cut',
      cn: '第二个剖切点',
      tw: '第二個剖切點',
      ru: 'вторая точка разреза',
    },
    'arch.cutIndexSymbol.selectNextCutPoint': {
      en: 'next point of the cut',
      cn: '下一个剖切点',
      tw: '下一個剖切點',
      ru: 'следующая точка разреза',
    },
    'arch.cutIndexSymbol.selectCutDirection': {
      en: 'side to which one looks',
      cn: '剖视方向',
      tw: '剖視方向',
      ru: 'сторону взгляда',
    },
  },
})
