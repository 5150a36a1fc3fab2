/*
 * Registers the commands that write the size, length and slope of pipes beside them, and the one
 * that switches the display of their width. As with the names of commands elsewhere, one name
 * connects the short keys, the tool, the icon and the title under 'cmd.', and has to be changed in
 * all of these places at once. The commands are given as import functions, so their modules are
 * not imported along with this registration. The prompts are found by their full key:
 * 'wsd.pipeLabel.pick' and 'wsd.pipeLabel.place' belong to the two steps of PipeLabelJig, and a
 * subclass can replace the second through `placePrompt`.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The four tools share this place and the order 8, and the first of them is the one marked with
 * `leads`.
 */
const place = 'left.wsd'

/** What is written beside pipes, and how wide they are shown. */
export default feature({
  commands: [
    { name: 'singlePipeDiameter', keys: ['DGJ'], cmd: lazyCmd(() => import('./singlePipeDiameterCmd.ts')) },
    { name: 'pipeLengthDimension', keys: ['GCBZ'], cmd: lazyCmd(() => import('./pipeLengthDimensionCmd.ts')) },
    { name: 'pipeSlope', keys: ['GDPD'], cmd: lazyCmd(() => import('./pipeSlopeCmd.ts')) },
    { name: 'pipeThickness', keys: ['GXCX'], cmd: lazyCmd(() => import('./pipeThicknessCmd.ts')) },
  ],
  tools: [
    { place, order: 8, leads: true, item: { action: { cmd: 'singlePipeDiameter' } } },
    { place, order: 8, item: { action: { cmd: 'pipeLengthDimension' } } },
    { place, order: 8, item: { action: { cmd: 'pipeSlope' } } },
    { place, order: 8, item: { action: { cmd: 'pipeThickness' } } },
  ],
  icons: {
    singlePipeDiameter: 'M3 17h18M6 12V5h3a3.5 3.5 0 0 1 0 7zM15 12V5l4 7V5',
    pipeLengthDimension: 'M3 17h18M3 14v6M21 14v6M8 5v6h6',
    pipeSlope: 'M3 19 21 15M5 11l12-3M14 6l3 2-2 3',
    pipeThickness: 'M3 7h18M3 12h18M3 12v1h18v-1M3 16h18v3H3z',
  },
  messages: {
    'cmd.singlePipeDiameter': { en: 'Size of a pipe', cn: '单管管径', tw: '單管管徑', ru: 'Диаметр трубы' },
    'cmd.pipeLengthDimension': { en: 'Length of a pipe', cn: '管长标注', tw: '管長標註', ru: 'Длина трубы' },
    'cmd.pipeSlope': { en: 'Slope of pipes', cn: '管道坡度', tw: '管道坡度', ru: 'Уклон труб' },
    'cmd.pipeThickness': { en: 'Width of pipes on and off', cn: '管线粗细', tw: '管線粗細', ru: 'Толщина труб' },
    'hvac.pipeLine.pipelineNotDisplayThickness': {
      en: 'Pipes are shown as lines',
      cn: '管线不显示线宽',
      tw: '管線不顯示線寬',
      ru: 'Трубы показаны линиями',
    },
    'hvac.pipeLine.pipelineDisplayThickness': {
      en: 'Pipes are shown as wide as they are',
      cn: '管线显示线宽',
      tw: '管線顯示線寬',
      ru: 'Трубы показаны с толщиной',
    },
    'wsd.pipeLabel.pick': { en: 'Click the pipe', cn: '选择管线', tw: '選擇管線', ru: 'Укажите трубу' },
    'wsd.pipeLabel.place': {
      en: 'Specify where the label stands',
      cn: '指定标注位置',
      tw: '指定標註位置',
      ru: 'Укажите место надписи',
    },
    'wsd.pipeLabel.pickLabel': {
      en: 'Click the label of a length',
      cn: '选择管长标注',
      tw: '選擇管長標註',
      ru: 'Укажите надпись длины',
    },
    'wsd.pipeslope.placeArrow': {
      en: 'Specify where the arrow stands and points',
      cn: '指定箭头位置和方向',
      tw: '指定箭頭位置和方向',
      ru: 'Укажите место и направление стрелки',
    },
    'wsd.pipeslope.selectWaterPipe': {
      en: 'Select the pipes, then press Enter',
      cn: '选择管线，按 Enter 结束',
      tw: '選擇管線，按 Enter 結束',
      ru: 'Выберите трубы и нажмите Enter',
    },
    'wsd.pipeslope.selectReferenceDimension': {
      en: 'Click a text that tells the slope',
      cn: '选择参照坡度文字',
      tw: '選擇參照坡度文字',
      ru: 'Укажите текст с уклоном',
    },
  },
})
