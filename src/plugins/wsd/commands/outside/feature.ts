/*
 * Registers four commands for wells and gullies, with their key sequences, buttons, icons and
 * texts. Each command name recurs as the cmd of a button, as the key of an icon and after 'cmd.'
 * in the messages, and these have to change together. The modules are imported inside arrow
 * functions, so none loads before its command asks for it. The messages under 'wsd.ysk.' are
 * looked up in inletJig.ts, which picks one by the step and the way of laying; a key removed here
 * would leave such a step without its text.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * All four buttons use this place and order 6, which sets them apart from the equipment on pipes
 * with the same place and order 7. Only layoutWell is marked with leads. The message
 * 'wsd.ysk.selectReferenceLine' has two uses in the gully jig: it is the prompt for pointing at a
 * line, and also the hint when a click finds none. Its wording has to suit both.
 */
const place = 'left.wsd'

/** Wells and gullies outside the building. */
export default feature({
  commands: [
    { name: 'layoutWell', keys: ['BZJ'], cmd: modelCmd(() => import('./layoutWellCmd.ts')) },
    { name: 'wellDimension', keys: ['JBZ'], cmd: lazyCmd(() => import('./wellDimensionCmd.ts')) },
    { name: 'wellPosition', keys: ['JZB'], cmd: lazyCmd(() => import('./wellPositionCmd.ts')) },
    { name: 'rainwaterInlet', keys: ['YSK'], cmd: modelCmd(() => import('./rainwaterInletCmd.ts')) },
  ],
  tools: [
    { place, order: 6, leads: true, item: { action: { cmd: 'layoutWell' } } },
    { place, order: 6, item: { action: { cmd: 'wellDimension' } } },
    { place, order: 6, item: { action: { cmd: 'wellPosition' } } },
    { place, order: 6, item: { action: { cmd: 'rainwaterInlet' } } },
  ],
  icons: {
    layoutWell: 'M3 12h4M13 12h8M7 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0',
    wellDimension: 'M4 17a3 3 0 1 0 6 0 3 3 0 1 0-6 0M9 15l5-8h7M15 4h5',
    wellPosition: 'M4 17a3 3 0 1 0 6 0 3 3 0 1 0-6 0M9 15l4-7h8M15 5l3 0M15 11h5',
    rainwaterInlet: 'M3 8h18v8H3zM8 8v8M13 8v8M18 8v8M3 19h18',
  },
  messages: {
    'cmd.layoutWell': { en: 'Wells', cn: '布置井', tw: '佈置井', ru: 'Колодцы' },
    'cmd.wellDimension': { en: 'Label of a well', cn: '井标注', tw: '井標註', ru: 'Обозначение колодца' },
    'cmd.wellPosition': { en: 'Coordinates of a well', cn: '井坐标', tw: '井座標', ru: 'Координаты колодца' },
    'cmd.rainwaterInlet': { en: 'Gullies', cn: '雨水口', tw: '雨水口', ru: 'Дождеприёмники' },
    'wsd.well.ask.first': {
      en: 'Specify where the first well stands',
      cn: '指定第一个井的位置',
      tw: '指定第一個井的位置',
      ru: 'Укажите место первого колодца',
    },
    'wsd.well.ask.along': {
      en: 'Point at a line where the run ends',
      cn: '在参照线上指定终点',
      tw: '在參照線上指定終點',
      ru: 'Укажите на линии конец ряда',
    },
    'wsd.well.ask.pickPoint': {
      en: 'Specify the point from which is measured',
      cn: '指定参照点',
      tw: '指定參照點',
      ru: 'Укажите точку отсчёта',
    },
    'wsd.well.ask.pickLine': {
      en: 'Click the line from which is measured',
      cn: '选择参照线',
      tw: '選擇參照線',
      ru: 'Укажите линию отсчёта',
    },
    'wsd.well.ask.pickPipes': {
      en: 'Select the pipes, then press Enter',
      cn: '选择管线，按 Enter 结束',
      tw: '選擇管線，按 Enter 結束',
      ru: 'Выберите трубы и нажмите Enter',
    },
    'wsd.well.fromPoint': { en: 'From a point', cn: '参照点', tw: '參照點', ru: 'От точки' },
    'wsd.well.fromLine': { en: 'From a line', cn: '参照线', tw: '參照線', ru: 'От линии' },
    'wsd.well.noRun': {
      en: 'No further well fits there',
      cn: '此处无法布置下一个井',
      tw: '此處無法佈置下一個井',
      ru: 'Здесь не поместится следующий колодец',
    },
    'wsd.well.noMeeting': {
      en: 'These pipes don’t meet',
      cn: '所选管线没有交点',
      tw: '所選管線沒有交點',
      ru: 'Эти трубы не сходятся',
    },
    'wsd.well.pick': { en: 'Click the well', cn: '选择井', tw: '選擇井', ru: 'Укажите колодец' },
    'wsd.well.turn': {
      en: 'Specify the bend of the leader',
      cn: '指定引线转折点',
      tw: '指定引線轉折點',
      ru: 'Укажите излом выноски',
    },
    'wsd.well.none': { en: 'There is no well', cn: '此处没有井', tw: '此處沒有井', ru: 'Здесь нет колодца' },
    'wsd.ysk.insertPoint': {
      en: 'Specify where the gully stands',
      cn: '指定雨水口位置',
      tw: '指定雨水口位置',
      ru: 'Укажите место дождеприёмника',
    },
    'wsd.ysk.rotate': {
      en: 'Specify how it is turned, or type the angle',
      cn: '指定方向，或输入角度',
      tw: '指定方向，或輸入角度',
      ru: 'Укажите поворот или введите угол',
    },
    'wsd.ysk.replaceRainwaterInlet': {
      en: 'Select what becomes gullies, then press Enter',
      cn: '选择被替换的对象，按 Enter 结束',
      tw: '選擇被替換的物件，按 Enter 結束',
      ru: 'Выберите заменяемое и нажмите Enter',
    },
    'wsd.ysk.selectWells': {
      en: 'Select the rainwater wells, then press Enter',
      cn: '选择雨水井，按 Enter 结束',
      tw: '選擇雨水井，按 Enter 結束',
      ru: 'Выберите дождевые колодцы и нажмите Enter',
    },
    'wsd.ysk.selectReferenceLine': {
      en: 'Click the line beside which they stand',
      cn: '选择参照线',
      tw: '選擇參照線',
      ru: 'Укажите линию, вдоль которой они стоят',
    },
    'wsd.ysk.selectDirection': { en: 'Specify the side', cn: '指定方向', tw: '指定方向', ru: 'Укажите сторону' },
    'wsd.ysk.selectNextReferenceLine': {
      en: 'Point further along the line, or press Enter to end',
      cn: '沿参照线继续指定，按 Enter 结束',
      tw: '沿參照線繼續指定，按 Enter 結束',
      ru: 'Укажите дальше вдоль линии или нажмите Enter',
    },
    'wsd.ysk.transformBlock': {
      en: 'Select the blocks, then press Enter',
      cn: '选择图块，按 Enter 结束',
      tw: '選擇圖塊，按 Enter 結束',
      ru: 'Выберите блоки и нажмите Enter',
    },
    'wsd.ysk.none': {
      en: 'No gully fits there',
      cn: '此处无法布置雨水口',
      tw: '此處無法佈置雨水口',
      ru: 'Здесь не поместится дождеприёмник',
    },
  },
})
