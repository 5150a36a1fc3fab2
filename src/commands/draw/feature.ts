import { feature } from '#common/feature.ts'

/** What the prompts of several drawing commands are made of. */
export default feature({
  messages: {
    'tips.draw.impossible': {
      en: 'Nothing can be drawn from this.',
      cn: '无法据此绘制对象。',
      tw: '無法據此繪製物件。',
      ru: 'По этим данным ничего не построить.',
    },
    'tips.draw.nothingToContinue': {
      en: 'There is no line or arc to go on from.',
      cn: '没有可继续的直线或圆弧。',
      tw: '沒有可繼續的線或弧。',
      ru: 'Нет линии или дуги, которую можно продолжить.',
    },
  },
})
