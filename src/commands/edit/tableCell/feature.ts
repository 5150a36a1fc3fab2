/*
 * Registers the internal command that works on the cells of a table, together with its own name
 * and the labels of its menu in four languages.
 */
import { feature } from '#common/feature.ts'
import { ModifyTableCellCmd } from './modifyTableCellCmd.ts'

/**
 * The jig builds each label id from 'cmd.tableCell.' and the value of the operation, so these keys
 * must match those values letter for letter, capitals included. A key renamed here alone would
 * leave its menu entry without a text.
 */
export default feature({
  commands: [{ name: 'modifyTableCell', internal: true, cmd: ModifyTableCellCmd }],
  messages: {
    'cmd.modifyTableCell': { en: 'Cells', cn: '单元格', tw: '儲存格', ru: 'Ячейки' },
    'cmd.tableCell.insertUpRow': {
      en: 'Insert row above',
      cn: '在上方插入行',
      tw: '在上方插入列',
      ru: 'Вставить строку выше',
    },
    'cmd.tableCell.insertBottomRow': {
      en: 'Insert row below',
      cn: '在下方插入行',
      tw: '在下方插入列',
      ru: 'Вставить строку ниже',
    },
    'cmd.tableCell.insertLeftCol': {
      en: 'Insert column to the left',
      cn: '在左侧插入列',
      tw: '在左側插入欄',
      ru: 'Вставить столбец слева',
    },
    'cmd.tableCell.insertRigtCol': {
      en: 'Insert column to the right',
      cn: '在右侧插入列',
      tw: '在右側插入欄',
      ru: 'Вставить столбец справа',
    },
    'cmd.tableCell.RemoveRow': { en: 'Delete row', cn: '删除行', tw: '刪除列', ru: 'Удалить строку' },
    'cmd.tableCell.RemoveCol': { en: 'Delete column', cn: '删除列', tw: '刪除欄', ru: 'Удалить столбец' },
    'cmd.tableCell.mergeCell': { en: 'Merge cells', cn: '合并单元格', tw: '合併儲存格', ru: 'Объединить ячейки' },
    'cmd.tableCell.splitCell': { en: 'Split cells', cn: '拆分单元格', tw: '分割儲存格', ru: 'Разделить ячейки' },
  },
})
