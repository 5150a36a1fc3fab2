/*
 * Supplies the headings under which standards.ts groups layer standards for a picker, and the word
 * that marks the current one, each in four languages.
 */
import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'dialog.layerManage.private': { en: 'Own standards', cn: '个人标准', tw: '個人標準', ru: 'Личные стандарты' },
    'dialog.layerManage.company': {
      en: 'Company standards',
      cn: '企业标准',
      tw: '企業標準',
      ru: 'Стандарты организации',
    },
    'dialog.layerManage.system': { en: 'System standards', cn: '系统标准', tw: '系統標準', ru: 'Системные стандарты' },
    'dialog.layerManage.currentStandardFlag': { en: 'Current', cn: '当前', tw: '目前', ru: 'Текущий' },
  },
})
