/*
 * Registers the symbol picker as the panel `field.symbol`, loaded on demand, with the icons and
 * texts that the library browser and its cards look up by name. Nothing is computed here, so a key
 * that changes has to change in those components as well.
 */
import { feature } from '#common/feature.ts'

/**
 * The outline of `favorite` is repeated at the start of `favoriteOn`, which adds strokes inside
 * it, so a new star has to be drawn in both. `{name}` in the texts for own and shared folders is
 * filled with the folder's title by the browser and must stay in each language.
 */
export default feature({
  panels: { 'field.symbol': () => import('./SymbolField.tsx') },
  icons: {
    favorite: 'M12 4l2.5 5.2 5.5.8-4 4 1 5.6-5-2.7-5 2.7 1-5.6-4-4 5.5-.8z',
    favoriteOn: 'M12 4l2.5 5.2 5.5.8-4 4 1 5.6-5-2.7-5 2.7 1-5.6-4-4 5.5-.8zM9 12h6M10 15h4M12 8v8',
    newFolder: 'M3.5 18.5v-13h6l2 2.5h9v10.5zM12 10.5v5.5M9.25 13.25h5.5',
  },
  messages: {
    'symbolLibrary.newFolder': { en: 'New folder', cn: '新建文件夹', tw: '新增資料夾', ru: 'Новая папка' },
    'symbolLibrary.folder': { en: 'Folder', cn: '文件夹', tw: '資料夾', ru: 'Папка' },
    'symbolLibrary.mine': { en: '{name} (my own)', cn: '{name}（个人）', tw: '{name}（個人）', ru: '{name} (мои)' },
    'symbolLibrary.ofCompany': {
      en: '{name} (shared)',
      cn: '{name}（企业）',
      tw: '{name}（企業）',
      ru: '{name} (общие)',
    },
    'symbolLibrary.favorites': { en: 'Favorites', cn: '收藏', tw: '收藏', ru: 'Избранное' },
    'symbolLibrary.recent': { en: 'Used last', cn: '最近使用', tw: '最近使用', ru: 'Недавние' },
    'symbolLibrary.addFavorite': {
      en: 'Add to the favorites',
      cn: '加入收藏',
      tw: '加入收藏',
      ru: 'Добавить в избранное',
    },
    'symbolLibrary.removeFavorite': {
      en: 'Take out of the favorites',
      cn: '取消收藏',
      tw: '取消收藏',
      ru: 'Убрать из избранного',
    },
    'symbolLibrary.search': { en: 'Search', cn: '搜索', tw: '搜尋', ru: 'Поиск' },
    'symbolLibrary.layout': { en: 'Symbols in a row', cn: '每行数量', tw: '每行數量', ru: 'Символов в ряду' },
    'symbolLibrary.symbols': { en: 'Symbols', cn: '图块', tw: '圖塊', ru: 'Символы' },
    'symbolLibrary.none': { en: 'Nothing here', cn: '此处为空', tw: '此處為空', ru: 'Здесь пусто' },
    'symbolLibrary.failed': {
      en: 'The library could not be read.',
      cn: '无法读取图库。',
      tw: '無法讀取圖庫。',
      ru: 'Не удалось прочитать библиотеку.',
    },
  },
})
