import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

const place = 'left.wsd'

/** Sprinklers: placed, measured, and their pipes sized. */
export default feature({
  commands: [
    { name: 'freeNozzle', keys: ['PTF'], cmd: modelCmd(() => import('./freeNozzleCmd.ts')) },
    { name: 'rectNozzle', keys: ['PTR'], cmd: modelCmd(() => import('./rectNozzleCmd.ts')) },
    { name: 'intersectNozzle', keys: ['PTJ'], cmd: modelCmd(() => import('./intersectNozzleCmd.ts')) },
    { name: 'nozzleSize', keys: ['PTC'], cmd: lazyCmd(() => import('./nozzleSizeCmd.ts')) },
    { name: 'sprayPipeDiameter', keys: ['PLGJ'], cmd: lazyCmd(() => import('./sprayPipeDiameterCmd.ts')) },
  ],
  tools: [
    { place, order: 5, leads: true, item: { action: { cmd: 'rectNozzle' } } },
    { place, order: 5, item: { action: { cmd: 'freeNozzle' } } },
    { place, order: 5, item: { action: { cmd: 'intersectNozzle' } } },
    { place, order: 5, item: { action: { cmd: 'nozzleSize' } } },
    { place, order: 5, item: { action: { cmd: 'sprayPipeDiameter' } } },
  ],
  icons: {
    freeNozzle: 'M12 3v6M8 9h8M9 9l-3 8M15 9l3 8M12 11v9',
    rectNozzle: 'M3 4h18v16H3zM8 9h.01M16 9h.01M8 15h.01M16 15h.01M8 9h8M8 15h8',
    intersectNozzle: 'M3 8h18M3 16h18M8 3v18M16 3v18M6 8a2 2 0 1 0 4 0 2 2 0 1 0-4 0M14 16a2 2 0 1 0 4 0 2 2 0 1 0-4 0',
    nozzleSize: 'M4 6v12M12 6v12M20 6v12M4 12h16M6 10l-2 2 2 2M18 10l2 2-2 2',
    sprayPipeDiameter: 'M3 7h7v10H3zM10 9h6v6h-6M16 11h5M16 13h5',
  },
  messages: {
    'cmd.freeNozzle': { en: 'Sprinkler', cn: '自由布置喷头', tw: '自由佈置噴頭', ru: 'Ороситель' },
    'cmd.rectNozzle': {
      en: 'Sprinklers in a rectangle',
      cn: '矩形布置喷头',
      tw: '矩形佈置噴頭',
      ru: 'Оросители в прямоугольнике',
    },
    'cmd.intersectNozzle': {
      en: 'Sprinklers at crossings',
      cn: '交点喷头',
      tw: '交點噴頭',
      ru: 'Оросители в пересечениях',
    },
    'cmd.nozzleSize': { en: 'Distances of sprinklers', cn: '喷头尺寸', tw: '噴頭尺寸', ru: 'Расстояния оросителей' },
    'cmd.sprayPipeDiameter': {
      en: 'Sizes of sprinkler pipes',
      cn: '喷淋管径',
      tw: '噴淋管徑',
      ru: 'Диаметры спринклерных труб',
    },
    'wsd.nozzle.referencePoint': {
      en: 'Specify where the sprinkler stands',
      cn: '指定喷头位置',
      tw: '指定噴頭位置',
      ru: 'Укажите место оросителя',
    },
    'wsd.nozzle.nozzleInsertPoint': {
      en: 'Specify where the next sprinkler stands',
      cn: '指定下一个喷头位置',
      tw: '指定下一個噴頭位置',
      ru: 'Укажите место следующего оросителя',
    },
    'wsd.jdpt.firstPoint': {
      en: 'Specify a corner',
      cn: '指定第一个角点',
      tw: '指定第一個角點',
      ru: 'Укажите угол',
    },
    'wsd.jdpt.lastPoint': {
      en: 'Specify the opposite corner',
      cn: '指定对角点',
      tw: '指定對角點',
      ru: 'Укажите противоположный угол',
    },
    'wsd.jdpt.selectAuxiliaryLineAsLayer': {
      en: 'Select the guide lines, then press Enter',
      cn: '选择辅助线，按 Enter 结束',
      tw: '選擇輔助線，按 Enter 結束',
      ru: 'Выберите вспомогательные линии и нажмите Enter',
    },
    'wsd.nozzle.noRoom': {
      en: 'No sprinkler fits in there',
      cn: '此范围内无法布置喷头',
      tw: '此範圍內無法佈置噴頭',
      ru: 'Здесь нет места для оросителя',
    },
    'wsd.nozzle.noCrossing': {
      en: 'No lines cross there',
      cn: '此范围内没有交点',
      tw: '此範圍內沒有交點',
      ru: 'Там нет пересечений',
    },
    'wsd.nozzle.tooMany': {
      en: 'Too many lines cross there. Choose a smaller area.',
      cn: '交点过多，请缩小范围。',
      tw: '交點過多，請縮小範圍。',
      ru: 'Слишком много пересечений. Выберите меньшую область.',
    },
    'wsd.nozzle.selectToMeasure': {
      en: 'Select the sprinklers, then press Enter',
      cn: '选择喷头，按 Enter 结束',
      tw: '選擇噴頭，按 Enter 結束',
      ru: 'Выберите оросители и нажмите Enter',
    },
    'wsd.nozzle.selectTwo': {
      en: 'Select at least two sprinklers',
      cn: '请至少选择两个喷头',
      tw: '請至少選擇兩個噴頭',
      ru: 'Выберите хотя бы два оросителя',
    },
    'wsd.nozzle.placeLine': {
      en: 'Specify where the dimension line runs',
      cn: '指定尺寸线位置',
      tw: '指定尺寸線位置',
      ru: 'Укажите место размерной линии',
    },
    'wsd.sprayPipeDiameter.choose': {
      en: 'Click the pipe through which the water comes in, then press the button in the panel',
      cn: '点取进水管线，再点击面板中的按钮',
      tw: '點取進水管線，再點擊面板中的按鈕',
      ru: 'Укажите трубу, по которой подаётся вода, затем нажмите кнопку на панели',
    },
    'wsd.plgj.loop': {
      en: 'These pipes form a ring, so none is the first. Nothing was changed.',
      cn: '管网存在环路，无法计算管径，未作修改。',
      tw: '管網存在環路，無法計算管徑，未作修改。',
      ru: 'Трубы образуют кольцо, первой нет. Ничего не изменено.',
    },
    'wsd.spray.noSprinkler': {
      en: 'No sprinkler hangs on these pipes',
      cn: '这些管线上没有喷头',
      tw: '這些管線上沒有噴頭',
      ru: 'На этих трубах нет оросителей',
    },
  },
})
