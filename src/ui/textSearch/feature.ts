/*
 * Registers text search with the program: a panel that is imported on demand, the binding of its
 * dialog, and its messages in four languages.
 */
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * getObjectTypeIntl in results.ts hands out the noun.replace keys for annotations, block texts,
 * tables and dimensions, so a key renamed here must be renamed in its table too. The placeholders
 * {count} and {all} have to stay the same in each language.
 */
export default feature({
  panels: { textSearch: () => import('./FindReplacePanel.tsx') },
  init: bindDialog('textSearch', 'textSearch'),
  messages: {
    'textSearch.find': { en: 'Find', cn: '查找', tw: '尋找', ru: 'Найти' },
    'textSearch.replacement': { en: 'Replace by', cn: '替换为', tw: '取代為', ru: 'Заменить на' },
    'textSearch.found': { en: '{count} found', cn: '找到 {count} 处', tw: '找到 {count} 處', ru: 'Найдено: {count}' },
    'textSearch.next': { en: 'Next', cn: '下一处', tw: '下一處', ru: 'Далее' },
    'noun.replace.replaceAll': { en: 'Replace all', cn: '全部替换', tw: '全部取代', ru: 'Заменить все' },
    'noun.replace.replaceAllWarning': {
      en: 'Selected texts: {count}. Replace in these only, or in all {all}?',
      cn: '已选择 {count} 处文字。仅替换所选文字，还是替换全部 {all} 处？',
      tw: '已選取 {count} 處文字。僅取代所選文字，還是取代全部 {all} 處？',
      ru: 'Выбрано текстов: {count}. Заменить только в них или во всех ({all})?',
    },
    'noun.replace.annotation': { en: 'Single-line text', cn: '单行文字', tw: '單行文字', ru: 'Однострочный текст' },
    'noun.replace.blockAttribute': { en: 'Block text', cn: '块文字', tw: '圖塊文字', ru: 'Текст блока' },
    'noun.replace.tableEntity': { en: 'Table', cn: '表格', tw: '表格', ru: 'Таблица' },
    'noun.replace.dimension': { en: 'Dimension', cn: '标注', tw: '標註', ru: 'Размер' },
  },
})
