/*
 * Registers the area line group with the program, along with its kind name and property label in
 * four languages.
 */
import { feature } from '#common/feature.ts'
import { DbArchAreaLineGroup } from './areaLineGroup.ts'

export default feature({
  customClasses: [DbArchAreaLineGroup],
  messages: {
    'kind.areaLine': { en: 'Area lines', cn: '面积线', tw: '面積線', ru: 'Контуры площадей' },
    'arch.areaLine.showName': { en: 'Show names', cn: '显示名称', tw: '顯示名稱', ru: 'Показывать имена' },
  },
})
