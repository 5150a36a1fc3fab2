/*
 * Registers the commands, panel, tools, icons and texts for placing and editing indoor and outdoor
 * units. Both placing commands run the same module, while editing goes to the shared field editor,
 * which is told the two unit types through `spec`. The panel and the command modules are imported
 * through functions, so registering the feature does not load them.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType } from '../../names.ts'

/**
 * These two values serve several purposes at once: they name the commands and tools, key the icons
 * and the context menu, and list what `updateHvacUnit` edits. A changed value therefore reaches
 * all of these places together, but not the `cmd.` texts below, whose keys are written out.
 */
const { OUTDOORUNIT, INDOORUNIT } = HvacType
/**
 * Wrapped once and used for both commands, so the placing code has to find out from the command
 * which unit it is to place.
 */
const place = modelCmd(() => import('./placeUnitCmd.ts'))

/**
 * Each message has the same four languages, and a new one should keep to that. Names in braces are
 * filled in when the text is shown, so they must be spelled alike in each language:
 * `hvac.unit.found` needs `{count}`, `{total}` and `{model}`, `hvac.unit.tooMuch` only `{total}`.
 * Their order within the sentence is free.
 */
export default feature({
  commands: [
    { name: OUTDOORUNIT, keys: ['SWJ'], cmd: place },
    { name: INDOORUNIT, keys: ['SNJ'], cmd: place },
    {
      name: 'updateHvacUnit',
      cmd: lazyCmd(() => import('#plugins/shared/objects/editFieldsCmd.ts')),
      spec: { edits: [OUTDOORUNIT, INDOORUNIT] },
      internal: true,
    },
  ],
  panels: { hvacUnitPanel: () => import('./UnitPanel.tsx') },
  tools: [hvacTool('units', OUTDOORUNIT), hvacTool('units', INDOORUNIT)],
  contextMenu: { [OUTDOORUNIT]: [OUTDOORUNIT], [INDOORUNIT]: [INDOORUNIT] },
  icons: {
    [OUTDOORUNIT]: 'M2 5h20v14H2zM14 12a5 5 0 1 0-10 0a5 5 0 1 0 10 0M9 7v10M4 12h10M17 9h3M17 12h3M17 15h3',
    [INDOORUNIT]: 'M2 5h20v8H2zM5 10h14M7 16v3M12 16v3M17 16v3',
  },
  messages: {
    'cmd.outdoorUnit': { en: 'Outdoor units', cn: '室外机', tw: '室外機', ru: 'Наружные блоки' },
    'cmd.indoorUnit': { en: 'Indoor units', cn: '室内机', tw: '室內機', ru: 'Внутренние блоки' },
    'cmd.updateHvacUnit': { en: 'Unit', cn: '修改室内外机', tw: '修改室內外機', ru: 'Блок' },
    'hvac.unit.place': {
      en: 'Specify where the unit stands',
      cn: '指定设备插入点',
      tw: '指定設備插入點',
      ru: 'Укажите место блока',
    },
    'hvac.unit.besideWall': { en: 'Beside a wall', cn: '沿墙布置', tw: '沿牆佈置', ru: 'У стены' },
    'hvac.unit.distance': {
      en: 'Type the distance from the wall',
      cn: '请输入距墙距离',
      tw: '請輸入距牆距離',
      ru: 'Введите расстояние до стены',
    },
    'hvac.unit.wholeNumber': {
      en: 'Type a whole number from 0',
      cn: '请输入非负整数',
      tw: '請輸入非負整數',
      ru: 'Введите целое число от 0',
    },
    'hvac.unit.outWall': {
      en: 'Click the outer side of the wall',
      cn: '请点选外墙外侧',
      tw: '請點選外牆外側',
      ru: 'Укажите наружную сторону стены',
    },
    'hvac.unit.innerWall': {
      en: 'Click the inner side of the wall',
      cn: '请点选墙体内侧',
      tw: '請點選牆體內側',
      ru: 'Укажите внутреннюю сторону стены',
    },
    'hvac.unit.noWall': { en: 'There is no wall', cn: '此处没有墙体', tw: '此處沒有牆體', ru: 'Здесь нет стены' },
    'hvac.unit.addUnits': {
      en: 'Choose by indoor units',
      cn: '按室内机选型',
      tw: '按室內機選型',
      ru: 'Подобрать по внутренним блокам',
    },
    'hvac.unit.corner': {
      en: 'First corner of a window about the indoor units',
      cn: '框选室内机：指定第一个角点',
      tw: '框選室內機：指定第一個角點',
      ru: 'Первый угол рамки вокруг внутренних блоков',
    },
    'hvac.unit.diagonal': { en: 'Opposite corner', cn: '指定对角点', tw: '指定對角點', ru: 'Противоположный угол' },
    'hvac.unit.found': {
      en: '{count} indoor units need {total} kW: {model}',
      cn: '{count} 台室内机共 {total} kW：{model}',
      tw: '{count} 台室內機共 {total} kW：{model}',
      ru: 'Внутренних блоков: {count}, всего {total} кВт: {model}',
    },
    'hvac.unit.tooMuch': {
      en: 'No outdoor unit serves {total} kW: choose fewer indoor units',
      cn: '没有满足 {total} kW 的室外机，请减少室内机',
      tw: '沒有滿足 {total} kW 的室外機，請減少室內機',
      ru: 'Нет наружного блока на {total} кВт: выберите меньше внутренних',
    },
    'hvac.unit.noIndoor': {
      en: 'There are no indoor units with a capacity in the window',
      cn: '框选范围内没有带制冷量的室内机',
      tw: '框選範圍內沒有帶製冷量的室內機',
      ru: 'В рамке нет внутренних блоков с мощностью',
    },
    'hvac.unit.details': { en: 'Details of the model', cn: '详细参数', tw: '詳細參數', ru: 'Данные модели' },
    'hvac.unit.heating': { en: 'Heating (kW)', cn: '制热量 (kW)', tw: '製熱量 (kW)', ru: 'Обогрев (кВт)' },
    'hvac.unit.power': { en: 'Power (kW)', cn: '功率 (kW)', tw: '功率 (kW)', ru: 'Мощность (кВт)' },
    'hvac.unit.size': { en: 'Size (mm)', cn: '外形尺寸 (mm)', tw: '外形尺寸 (mm)', ru: 'Размеры (мм)' },
    'hvac.unit.weight': { en: 'Weight (kg)', cn: '重量 (kg)', tw: '重量 (kg)', ru: 'Масса (кг)' },
  },
})
