/*
 * Bundles the table classes and their labels in four languages into one feature definition,
 * exported as the default.
 */
import { feature } from '#common/feature.ts'
import { DbTable } from './table.ts'
import { DbTableStyle } from './tableStyle.ts'

export default feature({
  classes: [DbTableStyle, DbTable],
  messages: {
    'noun.enableOutputScale': { en: 'Use output scale', cn: '启用出图比例', tw: '啟用出圖比例', ru: 'Масштаб вывода' },
    'noun.tableCell': { en: 'Cell', cn: '单元格', tw: '儲存格', ru: 'Ячейка' },
  },
})
