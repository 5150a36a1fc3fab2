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
  },
})
