import { feature } from '#common/feature.ts'
import { CHOOSE_DRAWING } from './choice.ts'

export default feature({
  panels: {
    [CHOOSE_DRAWING]: () => import('./ChooseDrawingDialog.tsx'),
  },
  messages: {
    'noun.project': { en: 'Project', cn: '项目', tw: '專案', ru: 'Проект' },
    'noun.externalReference.search': { en: 'Search drawings', cn: '搜索图纸', tw: '搜尋圖紙', ru: 'Найти чертёж' },
    'noun.externalReference.noDrawing': {
      en: 'No such drawing',
      cn: '没有符合的图纸',
      tw: '沒有符合的圖紙',
      ru: 'Таких чертежей нет',
    },
  },
})
