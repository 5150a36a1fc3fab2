/*
 * Registers the cabinet class and the texts that go with it in four languages: its kind, the
 * labels of its fields, its types in the panel and the words written beside it in the plan.
 */
import { storedNames } from '#common/storedNames.ts'
import { feature } from '#common/feature.ts'
import { DbCabinet } from './cabinet.ts'

/**
 * The panel builds the keys of its type options from the keys of TYPE_TEXT, so a type that is
 * added there needs its electrical.cabinet.type message here as well. The stored names are kept
 * apart from these, because the plan shows them without the letters in front.
 */
export default feature({
  customClasses: [DbCabinet],
  messages: {
    'kind.cabinet': { en: 'Electrical cabinet', cn: '配电箱柜', tw: '配電箱櫃', ru: 'Электрощит' },
    'electrical.cabinet.depth': { en: 'Depth', cn: '厚度', tw: '厚度', ru: 'Глубина' },
    'electrical.cabinet.lineWidth': { en: 'Width of its lines', cn: '线宽', tw: '線寬', ru: 'Ширина линий' },
    'electrical.cabinet.showNumber': { en: 'Show number', cn: '显示编号', tw: '顯示編號', ru: 'Показать номер' },
    'electrical.cabinet.showType': { en: 'Show type', cn: '显示类型', tw: '顯示類型', ru: 'Показать тип' },
    // What stands below them in the plan.
    ...storedNames([
      ['照明箱', 'Lighting', '照明箱', 'Освещение'],
      ['动力箱', 'Power', '動力箱', 'Силовой'],
      ['双电源', 'Dual feed', '雙電源', 'Два ввода'],
      ['计量箱', 'Meters', '計量箱', 'Учёт'],
    ]),
    'electrical.cabinet.type.AL': { en: 'AL lighting', cn: 'AL 照明箱', tw: 'AL 照明箱', ru: 'AL освещение' },
    'electrical.cabinet.type.AP': { en: 'AP power', cn: 'AP 动力箱', tw: 'AP 動力箱', ru: 'AP силовой' },
    'electrical.cabinet.type.AT': { en: 'AT dual feed', cn: 'AT 双电源', tw: 'AT 雙電源', ru: 'AT два ввода' },
    'electrical.cabinet.type.AC': { en: 'AC control', cn: 'AC 控制箱', tw: 'AC 控制箱', ru: 'AC управление' },
    'electrical.cabinet.type.AW': { en: 'AW meters', cn: 'AW 计量箱', tw: 'AW 計量箱', ru: 'AW учёт' },
  },
})
