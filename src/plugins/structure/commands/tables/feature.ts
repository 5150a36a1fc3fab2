/*
 * Registers the two table commands of the structure plugin together with their tool buttons, icons
 * and texts in four languages. Each command class sits behind a dynamic import, so its module is
 * loaded on demand and not with this declaration. The parts are joined by plain strings: the name
 * of a command is repeated in its tool, its icon and its message key, and the commands look up the
 * other texts by key.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { structureTool } from '../../menu/bar.ts'

/**
 * A rename has to reach every one of those strings. The keys under structure.table.row are also
 * put together at run time: the fill command appends its field names number, elevation,
 * reinforcement and stirrup, so a search for the whole key finds no use there. The {numbers} in
 * noChoice is replaced by the column numbers joined with commas, and must stay in each
 * translation.
 */
export default feature({
  commands: [
    { name: 'drawPillarTable', keys: ['CTE'], cmd: lazyCmd(() => import('./drawPillarTableCmd.ts')) },
    { name: 'fillColumnTable', keys: ['CTF'], cmd: lazyCmd(() => import('./fillColumnTableCmd.ts')) },
  ],
  tools: [structureTool('tables', 'drawPillarTable'), structureTool('tables', 'fillColumnTable')],
  icons: {
    drawPillarTable: 'M3.5 3.5h17v17h-17zM9 3.5v17M15 3.5v17M3.5 11h17M3.5 14h17M3.5 17h17',
    fillColumnTable: 'M3.5 3.5h17v17h-17zM3.5 12h17M3.5 16h17M9 5.5h6v4H9zM7 14h6M7 18.2h9',
  },
  messages: {
    'cmd.drawPillarTable': {
      en: 'Empty column table',
      cn: '绘制空柱表',
      tw: '繪製空柱表',
      ru: 'Пустая таблица колонн',
    },
    'cmd.fillColumnTable': {
      en: 'Fill column tables',
      cn: '填充墙柱表',
      tw: '填充牆柱表',
      ru: 'Заполнить таблицы колонн',
    },
    'structure.table.columns': { en: 'Columns', cn: '柱列数', tw: '柱列數', ru: 'Число столбцов' },
    'structure.table.sizes': { en: 'Sizes of', cn: '表格尺寸', tw: '表格尺寸', ru: 'Размеры для' },
    'structure.table.ofColumns': { en: 'columns', cn: '柱', tw: '柱', ru: 'колонн' },
    'structure.table.ofWallColumns': { en: 'wall columns', cn: '墙柱', tw: '牆柱', ru: 'пилонов' },
    'structure.table.row.number': { en: 'Number', cn: '编号', tw: '編號', ru: 'Номер' },
    'structure.table.row.elevation': { en: 'Elevation', cn: '标高', tw: '標高', ru: 'Отметка' },
    'structure.table.row.reinforcement': { en: 'Bars', cn: '纵筋', tw: '縱筋', ru: 'Стержни' },
    'structure.table.row.stirrup': { en: 'Stirrups', cn: '箍筋', tw: '箍筋', ru: 'Хомуты' },
    'structure.table.selectTables': {
      en: 'Select the tables to fill, then press Enter',
      cn: '选择要填充的表格，按回车确认',
      tw: '選擇要填充的表格，按 Enter 確認',
      ru: 'Выберите таблицы и нажмите Enter',
    },
    'structure.table.nothingToFill': {
      en: 'No outline with bars and stirrups was found in these tables',
      cn: '表格中未找到带纵筋和箍筋的墙柱轮廓',
      tw: '表格中未找到帶縱筋和箍筋的牆柱輪廓',
      ru: 'В этих таблицах нет контуров со стержнями и хомутами',
    },
    'structure.table.noChoice': {
      en: 'No bar or stirrup is large enough for {numbers}',
      cn: '{numbers} 无满足要求的纵筋或箍筋',
      tw: '{numbers} 無滿足要求的縱筋或箍筋',
      ru: 'Нет достаточно толстых стержней или хомутов для {numbers}',
    },
  },
})
