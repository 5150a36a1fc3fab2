/*
 * Registers four structure commands together with their toolbar buttons, icons and texts in four
 * languages. Nothing is computed here; the parts hang together by strings, so a button, its icon
 * and its message meet only where their names agree. The command modules sit behind dynamic
 * imports and are not loaded until their loader is called. A button can hand a sub-type to its
 * command, which reads it from its attributes, while a command typed by its keys comes without one
 * and has to fall back on a default.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { structureTool } from '../../menu/bar.ts'
import { LabelToggleEnum } from './labels/markers.ts'

/**
 * Builds the button of one marker kind from the kind alone. SOLID gives the sub-type SOLID, the
 * key LabelToggleSOLID, the icon name labelToggle.SOLID and the message id
 * structure.labelToggle.SOLID. A further kind therefore needs an icon and a message under exactly
 * these names, besides its entry in the enum and its place in the list of tools. The buttons built
 * here share one command and differ in the sub-type they hand on.
 */
const marker = (subType: keyof typeof LabelToggleEnum) =>
  structureTool('tools', 'labelToggle', {
    ...{ subType, key: `LabelToggle${subType}`, icon: `labelToggle.${subType}` },
    intlId: `structure.labelToggle.${subType}`,
  })

/**
 * The jigs ask for these messages by id, so an id can't be renamed here alone:
 * structure.samePoint, for one, is what the section line command answers when the second click
 * repeats the first. The texts of centerTable stand under cmd.tableCenter, with the words the
 * other way round from the name of the command. Placeholders such as {count} and {layerName} are
 * filled in by name and must be spelled alike in all languages. The English count message also
 * chooses its form: 1 gives "1 selected object is", 6 gives "6 selected objects are".
 */
export default feature({
  commands: [
    { name: 'labelToggle', keys: ['BZQH'], cmd: lazyCmd(() => import('./labels/labelToggleCmd.ts')) },
    { name: 'sectionLine', keys: ['PDX'], cmd: lazyCmd(() => import('./sectionLineCmd.ts')) },
    { name: 'resultantForce', keys: ['HLD'], cmd: lazyCmd(() => import('./resultantForceCmd.ts')) },
    { name: 'centerTable', keys: ['BGJZ'], cmd: lazyCmd(() => import('./centering/centerTableCmd.ts')) },
  ],
  tools: [
    ...[LabelToggleEnum.CORNERBAR, LabelToggleEnum.SOLID, LabelToggleEnum.HOLLOW].map(marker),
    structureTool('tools', 'sectionLine'),
    structureTool('tools', 'sectionLine', {
      ...{ subType: 'double', key: 'DoubleSectionLine', icon: 'doubleSectionLine' },
      intlId: 'structure.sectionLine.double',
    }),
    structureTool('tools', 'resultantForce'),
    structureTool('tools', 'centerTable'),
  ],
  icons: {
    'labelToggle.CORNERBAR': 'M4 4v16h16M8 16h.01M8 8h.01M16 16h.01M9.5 14.5a2 2 0 1 1-3 3 2 2 0 0 1 3-3z',
    'labelToggle.SOLID': 'M4 12a8 8 0 1 0 16 0 8 8 0 1 0-16 0M8 12a4 4 0 1 0 8 0 4 4 0 1 0-8 0M10.5 12h3M12 10.5v3',
    'labelToggle.HOLLOW': 'M4 12a8 8 0 1 0 16 0 8 8 0 1 0-16 0M8 12a4 4 0 1 0 8 0 4 4 0 1 0-8 0',
    sectionLine: 'M3 12h6l1.5-6 3 12 1.5-6h6',
    doubleSectionLine: 'M3 8h6l1.5-4 3 8 1.5-4h6M3 17h6l1.5-4 3 8 1.5-4h6',
    resultantForce: 'M5 14a7 7 0 1 0 14 0 7 7 0 1 0-14 0M12 9v10M7 14h10M12 3v3',
    centerTable: 'M3.5 4.5h17v15h-17zM3.5 12h17M9 8.25h6M9 15.75h6',
  },
  messages: {
    'cmd.labelToggle': { en: 'Marks of bars', cn: '钢筋标注切换', tw: '鋼筋標註切換', ru: 'Пометки стержней' },
    'structure.labelToggle.CORNERBAR': { en: 'Corner bars', cn: '角筋标注', tw: '角筋標註', ru: 'Угловые стержни' },
    'structure.labelToggle.SOLID': { en: 'Solid bars', cn: '实心标注', tw: '實心標註', ru: 'Сплошные стержни' },
    'structure.labelToggle.HOLLOW': { en: 'Hollow bars', cn: '空心标注', tw: '空心標註', ru: 'Полые стержни' },
    'structure.labelToggle.pick': {
      en: 'Click on the part of a label, or draw a window around parts',
      cn: '点选标注中的钢筋，或框选多个',
      tw: '點選標註中的鋼筋，或框選多個',
      ru: 'Укажите часть надписи или охватите части рамкой',
    },
    'cmd.sectionLine': { en: 'Section line', cn: '剖断线', tw: '剖斷線', ru: 'Линия сечения' },
    'structure.sectionLine.double': {
      en: 'Double section line',
      cn: '双剖断线',
      tw: '雙剖斷線',
      ru: 'Двойная линия сечения',
    },
    'structure.sectionLine.first': { en: 'First point', cn: '指定第一点', tw: '指定第一點', ru: 'Первая точка' },
    'structure.sectionLine.second': { en: 'Second point', cn: '指定第二点', tw: '指定第二點', ru: 'Вторая точка' },
    'structure.samePoint': {
      en: 'The two points are the same; choose another one.',
      cn: '两点重合，请重新指定。',
      tw: '兩點重合，請重新指定。',
      ru: 'Точки совпадают; укажите другую.',
    },
    'cmd.resultantForce': { en: 'Resultant force', cn: '合力点', tw: '合力點', ru: 'Равнодействующая' },
    'structure.resultantForce.select': {
      en: 'Select outlines with their forces written beside them',
      cn: '选择标有荷载的轮廓线',
      tw: '選擇標有荷載的輪廓線',
      ru: 'Выберите контуры с надписанными усилиями',
    },
    'structure.resultantForce.none': {
      en: 'No force is written there, or they add up to 0. Select other outlines.',
      cn: '未找到荷载或合力为 0，请重新选择。',
      tw: '未找到荷載或合力為 0，請重新選擇。',
      ru: 'Усилий нет, или их сумма равна 0. Выберите другие контуры.',
    },
    'cmd.centerTable': {
      en: 'Center texts in cells',
      cn: '表格文字居中',
      tw: '表格文字置中',
      ru: 'Тексты в середину ячеек',
    },
    'cmd.tableCenter.selectTable': {
      en: 'Select tables, or the lines of one',
      cn: '选择表格或表格线',
      tw: '選擇表格或表格線',
      ru: 'Выберите таблицы или их линии',
    },
    'cmd.tableCenter.respecifyLayer': { en: 'Table layer', cn: '指定表格图层', tw: '指定表格圖層', ru: 'Слой таблиц' },
    'cmd.tableCenter.entityOnLayer': {
      en: 'an object on the layer of the tables',
      cn: '表格所在图层的图元',
      tw: '表格所在圖層的圖元',
      ru: 'объект на слое таблиц',
    },
    'cmd.tableCenter.nothing': {
      en: 'All texts stand in the middle already.',
      cn: '文字均已居中。',
      tw: '文字均已置中。',
      ru: 'Все тексты уже стоят посередине.',
    },
    'cmd.tableCenter.left': {
      en: '{count, plural, one {# selected object is} other {# selected objects are}} no table, and left alone.',
      cn: '所选图元中有 {count} 个不是表格，已略过。',
      tw: '所選圖元中有 {count} 個不是表格，已略過。',
      ru: 'Не таблицы и оставлены как есть: {count}.',
    },
    'cmd.tableCenter.error.wrongLayer': {
      en: 'Tables lie on the layer “{layerName}”.',
      cn: '请选择图层“{layerName}”上的表格。',
      tw: '請選擇圖層「{layerName}」上的表格。',
      ru: 'Таблицы лежат на слое «{layerName}».',
    },
    'cmd.tableCenter.error.noRectangleCells': {
      en: 'There are no cells in it.',
      cn: '未找到矩形单元格。',
      tw: '未找到矩形儲存格。',
      ru: 'В нём нет ячеек.',
    },
  },
})
