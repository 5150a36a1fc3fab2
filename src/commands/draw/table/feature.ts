/*
 * Registers the table command with its key, its two buttons, its icon and the messages that the
 * jig shows.
 */
import { feature } from '#common/feature.ts'
import { InsertTableCmd } from './insertTableCmd.ts'

/**
 * In the cn texts 列 is a column, in the tw texts it is a row and 欄 the column, so neither can be
 * copied from the other. The jig fills {C} with the cell limit.
 */
export default feature({
  commands: [{ name: 'insertTable', keys: ['TB'], cmd: InsertTableCmd }],
  tools: [
    { place: 'home.text', order: 4, item: { action: { cmd: 'insertTable' } } },
    { place: 'insert', order: 5, item: { action: { cmd: 'insertTable' }, iconSize: 24 } },
  ],
  icons: {
    insertTable: 'M3.5 4.5h17v15h-17zM3.5 9.5h17M3.5 14.5h17M10 9.5v10',
  },
  messages: {
    'cmd.insertTable': { en: 'Table', cn: '表格', tw: '表格', ru: 'Таблица' },
    'cmd.table.colWidth': { en: 'Column width', cn: '列宽', tw: '欄寬', ru: 'Ширина столбца' },
    'cmd.table.rowHeight': { en: 'Row height', cn: '行高', tw: '列高', ru: 'Высота строки' },
    'cmd.table.impossible': {
      en: 'Sizes are greater than 0, rows and columns are whole numbers, and a table has at most {C} cells.',
      cn: '尺寸必须大于 0，行数和列数必须为整数，且表格最多有 {C} 个单元格。',
      tw: '尺寸必須大於 0，列數和欄數必須為整數，且表格最多有 {C} 個儲存格。',
      ru: 'Размеры больше 0, число строк и столбцов целое, а ячеек не более {C}.',
    },
  },
})
