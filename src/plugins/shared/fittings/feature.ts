/*
 * Holds the notices, in four languages, for two cases in which fittings and runs come apart: a
 * changed height, and too little room for the fitting.
 */
import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'fitting.otherHeight': {
      en: 'At its new height it passes by the fittings that held it, and is no longer joined to them',
      cn: '改变标高后已与原管件脱开',
      tw: '改變標高後已與原管件脫開',
      ru: 'На новой высоте проходит мимо своих фасонных частей и больше с ними не соединён',
    },
    'fitting.letGo': {
      en: 'There is no room left for a fitting: it has let go of what was joined to it',
      cn: '管件空间不足，已与相连的管段断开',
      tw: '管件空間不足，已與相連的管段斷開',
      ru: 'Фасонной части не хватает места: она отсоединилась от соседнего участка',
    },
  },
})
