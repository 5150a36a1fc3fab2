import { feature } from '#common/feature.ts'

/** What the managers of all kinds of styles share. */
export default feature({
  panels: { 'add-text-style-dialog': () => import('./StyleNameDialog.tsx') },
  icons: { renameStyle: 'M4 20h16M5 16l1-4L15.5 2.5l3 3L9 15z' },
  messages: {
    'step.updateDimStyleId': { en: 'Change style', cn: '更改样式', tw: '變更樣式', ru: 'Смена стиля' },
    'step.updateMLeaderStyleId': { en: 'Change style', cn: '更改样式', tw: '變更樣式', ru: 'Смена стиля' },
    'styles.new': { en: 'New style', cn: '新建样式', tw: '新增樣式', ru: 'Новый стиль' },
    'styles.newName': { en: 'New style', cn: '新建样式', tw: '新增樣式', ru: 'Новый стиль' },
    'styles.startFrom': { en: 'Start from', cn: '基于', tw: '基於', ru: 'На основе' },
    'styles.filter': { en: 'Listed styles', cn: '列出', tw: '列出', ru: 'Показать' },
    'styles.all': { en: 'All styles', cn: '所有样式', tw: '所有樣式', ru: 'Все стили' },
    'styles.used': { en: 'Styles in use', cn: '正在使用的样式', tw: '使用中的樣式', ru: 'Используемые' },
    'styles.own': { en: 'Of this drawing', cn: '本图纸的样式', tw: '本圖紙的樣式', ru: 'Этого чертежа' },
    'styles.name': { en: 'Name', cn: '名称', tw: '名稱', ru: 'Имя' },
    'styles.setCurrent': { en: 'Set current', cn: '置为当前', tw: '設為目前', ru: 'Сделать текущим' },
    'styles.rename': { en: 'Rename', cn: '重命名', tw: '重新命名', ru: 'Переименовать' },
    'styles.delete': { en: 'Delete', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'styles.delete.question': {
      en: 'Delete the style “{name}”?',
      cn: '删除样式“{name}”？',
      tw: '刪除樣式「{name}」？',
      ru: 'Удалить стиль «{name}»?',
    },
    'styles.delete.hint': {
      en: 'Undo brings it back.',
      cn: '可以撤销此操作。',
      tw: '可以復原此操作。',
      ru: 'Отмена вернёт его.',
    },
    'styles.saveMsg': {
      en: 'Save the changes of “{name}”?',
      cn: '保存对“{name}”的修改？',
      tw: '儲存對「{name}」的變更？',
      ru: 'Сохранить изменения стиля «{name}»?',
    },
    'styles.nameIsExist': {
      en: 'This name is taken.',
      cn: '该名称已存在。',
      tw: '此名稱已存在。',
      ru: 'Это имя занято.',
    },
    'styles.oneWord': {
      en: 'Latin and Chinese letters, digits and “_” only.',
      cn: '只能使用中文、英文字母、数字和“_”。',
      tw: '只能使用中文、英文字母、數字和「_」。',
      ru: 'Только латинские буквы, цифры и «_».',
    },
    'styles.nameLetters': {
      en: 'Latin and Chinese letters, digits, blanks, “-” and “_” only.',
      cn: '只能使用中文、英文字母、数字、空格、“-”和“_”。',
      tw: '只能使用中文、英文字母、數字、空格、「-」和「_」。',
      ru: 'Только латинские буквы, цифры, пробелы, «-» и «_».',
    },
  },
})
