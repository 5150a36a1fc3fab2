/*
 * Registers the text commands with their shortcut keys, toolbar buttons, icons and messages in
 * four languages. The parts are tied together by plain strings: a command's name comes back in its
 * button, its icon and its "cmd." message, so renaming one means changing all of them. Most
 * commands hand over a function that imports their module, so this file can be loaded without
 * loading their code. The style manager works differently: it shares a general dialog command, and
 * its own name leads to the panel and is bound to the dialog at the start.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature, lazyCmd } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'

/**
 * Wraps a command's name in the shape that the toolbar group takes for its children. The name is
 * passed on as a plain string and nothing here checks it against the commands below: "insertTable"
 * has a button in the group though it isn't among them. A misspelt name would therefore not be
 * noticed at this place.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * Several message keys are put together while the commands run, so a search for the full key finds
 * no use of it. The counting jig appends "single" or "array" to "arch.dzText.", and
 * "selectBasePoint", "selectDirection" or "selectInsertPoint" to "wsd.dzText.". The merging jig
 * appends "mergeSingleRow" or "mergeMultiRow" to "arch.mergeText.". These entries must stay
 * although they look unused. The key "arch.mergeText.moveToTargetPosion" is spelled the same way
 * where it is asked for, so both places have to change together.
 */
export default feature({
  commands: [
    {
      ...{ name: 'archSingleRowText', keys: ['WZ'] },
      cmd: lazyCmd(() => import('./writing/archSingleRowTextCmd.ts')),
    },
    { name: 'archMultiText', keys: ['WZD'], cmd: lazyCmd(() => import('./writing/archMultiTextCmd.ts')) },
    { name: 'dzText', keys: ['DZ'], cmd: lazyCmd(() => import('./counting/dzTextCmd.ts')) },
    { name: 'textMerge', keys: ['WZH'], cmd: lazyCmd(() => import('./merge/textMergeCmd.ts')) },
    { name: 'textReset', keys: ['WZR'], cmd: lazyCmd(() => import('./textResetCmd.ts')) },
    { name: 'archTextStyleManager', keys: ['WZY'], cmd: DialogCmd },
  ],
  panels: { archTextStyleManager: () => import('../../panels/texts/ArchTextStylePanel.tsx') },
  init: bindDialog('archTextStyleManager', 'archTextStyleManager'),
  tools: [
    {
      place: 'left.arch',
      order: 9,
      item: {
        ...{ type: 'GROUP', key: 'textTable', icon: 'archSingleRowText', intlId: 'arch.texts' },
        children: [
          tool('archSingleRowText'),
          tool('archMultiText'),
          tool('insertTable'),
          tool('dzText'),
          tool('textMerge'),
          tool('textReset'),
          tool('archTextStyleManager'),
        ],
      },
    },
  ],
  icons: {
    archTextStyleManager: 'M3.5 18.5 8 5l4.5 13.5M5 14h6M15 9.5h6M15 13.5h6M15 17.5h6',
    archSingleRowText: 'M5 7V4.5h14V7M12 4.5v12M9.5 16.5h5M4 20.5h16',
    archMultiText: 'M4 7V4.5h9V7M8.5 4.5v9M6.5 13.5h4M15 9h6M15 13h6M4 17h17M4 20.5h12',
    dzText: 'M5 6l2-1.5V12M14.5 6c1-2 4.5-2 4.5.5S14.5 10 14.5 12h4.5M4 17h15M16 14l3 3-3 3',
    textMerge: 'M3.5 5h7M3.5 9h5M3.5 15h5M3.5 19h7M13 12h8M17.5 8.5 21 12l-3.5 3.5',
    textReset: 'M8 20.5h11M13.5 20.5V10M10 12.5V10h7v2.5M9 4.5H6a2.5 2.5 0 0 0 0 5h1M6.5 2 4 4.5 6.5 7',
  },
  messages: {
    'arch.texts': { en: 'Texts', cn: '文字', tw: '文字', ru: 'Тексты' },
    'cmd.archSingleRowText': { en: 'Line of text', cn: '建筑单行文字', tw: '建築單行文字', ru: 'Строка текста' },
    'cmd.archMultiText': { en: 'Lines of text', cn: '建筑多行文字', tw: '建築多行文字', ru: 'Строки текста' },
    'cmd.dzText': { en: 'Count on in copies', cn: '递增文字', tw: '遞增文字', ru: 'Копии с нумерацией' },
    'cmd.dzText.help': {
      en: 'Copies a text and counts on by the figure or letter that you click.',
      cn: '复制文字，点中的数字或字母依次递增。',
      tw: '複製文字，點中的數字或字母依次遞增。',
      ru: 'Копирует текст, увеличивая указанную цифру или букву.',
    },
    'cmd.textMerge': { en: 'Merge texts', cn: '文字合并', tw: '文字合併', ru: 'Объединить тексты' },
    'cmd.textReset': { en: 'Reset texts', cn: '文字复位', tw: '文字復位', ru: 'Вернуть тексты на место' },
    'cmd.archTextStyleManager': {
      en: 'Texts of buildings',
      cn: '建筑文字样式',
      tw: '建築文字樣式',
      ru: 'Стили текстов зданий',
    },
    'arch.textStyle.westernWidthFactor': {
      en: 'Western letters: width',
      cn: '西文宽度系数',
      tw: '西文寬度係數',
      ru: 'Латиница: ширина',
    },
    'arch.textStyle.westernHeightFactor': {
      en: 'Western letters: height',
      cn: '西文高度系数',
      tw: '西文高度係數',
      ru: 'Латиница: высота',
    },
    'step.DZTextCmd': { en: 'Count on in copies', cn: '递增文字', tw: '遞增文字', ru: 'Копии с нумерацией' },
    'arch.singleRowText': { en: 'Text', cn: '单行文字', tw: '單行文字', ru: 'Текст' },
    'arch.multiLineText': { en: 'Text', cn: '多行文字', tw: '多行文字', ru: 'Текст' },
    'arch.text.position': { en: 'place of the text', cn: '文字插入点', tw: '文字插入點', ru: 'место текста' },
    'arch.text.empty': {
      en: 'Type the text in the panel first',
      cn: '请先在面板中输入文字',
      tw: '請先在面板中輸入文字',
      ru: 'Сначала введите текст на панели',
    },
    'arch.text.width': {
      en: 'Width (0: by itself)',
      cn: '文字宽度（0 为自适应）',
      tw: '文字寬度（0 為自動）',
      ru: 'Ширина (0 — сама)',
    },
    'arch.textReset.selectObjects': {
      en: 'Select section marks whose texts were moved, then press Enter',
      cn: '选择需要复位文字的剖切符号，按 Enter 结束',
      tw: '選擇需要復位文字的剖切符號，按 Enter 結束',
      ru: 'Выберите знаки разрезов со сдвинутыми текстами и нажмите Enter',
    },
    'arch.mergeText.selectMergeTexts': {
      en: 'Select the texts to merge, then press Enter',
      cn: '选择需要合并的文字，按 Enter 结束',
      tw: '選擇需要合併的文字，按 Enter 結束',
      ru: 'Выберите объединяемые тексты и нажмите Enter',
    },
    'arch.mergeText.several': {
      en: 'Select at least two texts',
      cn: '请至少选择两个文字',
      tw: '請至少選擇兩個文字',
      ru: 'Выберите не менее двух текстов',
    },
    'arch.mergeText.mode': { en: 'Merge them to', cn: '合并为', tw: '合併為', ru: 'Объединить в' },
    'arch.mergeText.mergeSingleRow': { en: 'One line', cn: '单行', tw: '單行', ru: 'Одну строку' },
    'arch.mergeText.mergeMultiRow': { en: 'Stacked lines', cn: '多行', tw: '多行', ru: 'Несколько строк' },
    'arch.mergeText.moveToTargetPosion': {
      en: 'Click where the text goes; Enter leaves it in place of the first one',
      cn: '点击目标位置，直接按 Enter 替换原文字',
      tw: '點擊目標位置，直接按 Enter 取代原文字',
      ru: 'Укажите место текста; Enter оставит его на месте первого',
    },
    'wsd.dzText.selectText': {
      en: 'Click the figure or letter that counts on',
      cn: '点击需要递增的数字或字母',
      tw: '點擊需要遞增的數字或字母',
      ru: 'Укажите цифру или букву для увеличения',
    },
    'wsd.dzText.invalidText': {
      en: 'Nothing counts on there: click a figure, a letter or a Chinese numeral',
      cn: '该处无法递增，请点击数字、字母或中文数字',
      tw: '該處無法遞增，請點擊數字、字母或中文數字',
      ru: 'Здесь нечего увеличивать: укажите цифру или букву',
    },
    'wsd.dzText.selectBasePoint': { en: 'Base point', cn: '指定基点', tw: '指定基點', ru: 'Базовая точка' },
    'wsd.dzText.selectInsertPoint': {
      en: 'Place of the next copy; Ctrl counts down, Enter ends',
      cn: '指定插入点，按住 Ctrl 递减，按 Enter 结束',
      tw: '指定插入點，按住 Ctrl 遞減，按 Enter 結束',
      ru: 'Место следующей копии; Ctrl — по убыванию, Enter — конец',
    },
    'wsd.dzText.selectDirection': {
      en: 'Place of the first copy; the others follow at the same distance',
      cn: '指定首个副本的位置，其余按相同间距排列',
      tw: '指定首個副本的位置，其餘按相同間距排列',
      ru: 'Место первой копии; остальные следуют с тем же шагом',
    },
    'arch.dzText.increment': { en: 'Step', cn: '增量', tw: '增量', ru: 'Шаг' },
    'arch.dzText.copies': { en: 'Copies', cn: '复制方式', tw: '複製方式', ru: 'Копии' },
    'arch.dzText.single': { en: 'One by one', cn: '逐个', tw: '逐個', ru: 'По одной' },
    'arch.dzText.array': { en: 'In a row', cn: '阵列', tw: '陣列', ru: 'Рядом' },
    'arch.dzText.count': { en: 'How many', cn: '数量', tw: '數量', ru: 'Количество' },
  },
})
