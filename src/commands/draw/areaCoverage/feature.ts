/*
 * Registers the area coverage command with its keys, its button, its icon and its texts in four
 * languages. The message ids here are the ones the stages use for their prompts and keywords, so
 * renaming one means changing it in both places.
 */
import { feature } from '#common/feature.ts'
import { AreaCoverageCmd } from './areaCoverageCmd.ts'

export default feature({
  commands: [{ name: 'areaCoverage', keys: ['AC'], cmd: AreaCoverageCmd }],
  tools: [{ place: 'home.draw', order: 15, item: { action: { cmd: 'areaCoverage' } } }],
  icons: {
    areaCoverage: 'M3.5 7h4M3.5 12h3M3.5 17h4M16.5 7h4M17.5 12h3M16.5 17h4M8.5 4.5h7l1 7-1 8h-7l-1-8z',
  },
  messages: {
    'cmd.areaCoverage': { en: 'Area coverage', cn: '区域覆盖', tw: '區域覆蓋', ru: 'Маскировка' },
    'cmd.areaCoverage.border': { en: 'Border', cn: '边框', tw: '邊框', ru: 'Контур' },
    'cmd.areaCoverage.selectPolylines': {
      en: 'Select closed polylines that become coverages',
      cn: '选择要转换为区域覆盖的闭合多段线',
      tw: '選取要轉換為區域覆蓋的閉合聚合線',
      ru: 'Выберите замкнутые полилинии для маскировки',
    },
    'noun.coverage.inputMode': {
      en: 'Borders of all coverages',
      cn: '所有区域覆盖的边框',
      tw: '所有區域覆蓋的邊框',
      ru: 'Контуры всех маскировок',
    },
  },
})
