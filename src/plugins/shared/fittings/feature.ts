import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'fitting.letGo': {
      en: 'There is no room left for a fitting: it has let go of what was joined to it',
      cn: '管件空间不足，已与相连的管段断开',
      tw: '管件空間不足，已與相連的管段斷開',
      ru: 'Фасонной части не хватает места: она отсоединилась от соседнего участка',
    },
  },
})
