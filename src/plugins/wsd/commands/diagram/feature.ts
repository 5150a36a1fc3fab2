import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/** Plans drawn again at a slant. */
export default feature({
  commands: [{ name: 'systemGeneration', keys: ['XTSC'], cmd: modelCmd(() => import('./systemGenerationCmd.ts')) }],
  tools: [{ place: 'left.wsd', order: 12, item: { action: { cmd: 'systemGeneration' } } }],
  icons: { systemGeneration: 'M3 20h9l8-8M12 20V6M12 6H7M8 20l4-4M16 16V9M14 9h4' },
  panels: { systemGenerationNotice: () => import('./SystemGenerationNoticeDialog.tsx') },
  messages: {
    'cmd.systemGeneration': { en: 'System diagram', cn: '系统图生成', tw: '系統圖產生', ru: 'Аксонометрическая схема' },
    'wsd.xt.selectAllFloorPlanPipelinesThatAutomaticallyGenerateSystemDiagrams': {
      en: 'Select the pipes of the plan, then press Enter',
      cn: '选择需要生成系统图的平面图管线，按 Enter 结束',
      tw: '選擇需要產生系統圖的平面圖管線，按 Enter 結束',
      ru: 'Выберите трубы плана и нажмите Enter',
    },
    'wsd.xt.clickTheSystemDiagramPosition': {
      en: 'Specify where the diagram stands',
      cn: '点击系统图放置位置',
      tw: '點擊系統圖放置位置',
      ru: 'Укажите место схемы',
    },
    'wsd.xt.noFloorplanIsSelectedToGeneratePleaseSelectAgain!': {
      en: 'No pipe of a plan was selected, or none of the chosen systems. Select again?',
      cn: '未选择需要生成的平面图，请重新选择！',
      tw: '未選擇需要產生的平面圖，請重新選擇！',
      ru: 'Не выбрано ни одной трубы плана из указанных систем. Выбрать снова?',
    },
    'wsd.diagram.noSystem': {
      en: 'None of the selected pipes belongs to the chosen systems',
      cn: '所选管线不属于已选系统',
      tw: '所選管線不屬於已選系統',
      ru: 'Среди выбранных труб нет указанных систем',
    },
    'wsd.diagram.systems': { en: 'Systems', cn: '系统', tw: '系統', ru: 'Системы' },
    'wsd.diagram.scaleX': { en: 'Scale across', cn: 'X 向比例', tw: 'X 向比例', ru: 'Масштаб по X' },
    'wsd.diagram.scaleY': { en: 'Scale into the plan', cn: 'Y 向比例', tw: 'Y 向比例', ru: 'Масштаб по Y' },
    'wsd.diagram.angle': { en: 'Angle', cn: '投影角度', tw: '投影角度', ru: 'Угол' },
    'wsd.diagram.markRiser': { en: 'Label standpipes', cn: '标注立管', tw: '標註立管', ru: 'Подписать стояки' },
    'wsd.diagram.dimension': { en: 'Label', cn: '标注方式', tw: '標註方式', ru: 'Подпись' },
    'wsd.diagram.riserMask': { en: 'As in the plan', cn: '立管标注', tw: '立管標註', ru: 'Как на плане' },
    'wsd.diagram.extractionMask': { en: 'Leader', cn: '引出标注', tw: '引出標註', ru: 'Выноска' },
  },
})
