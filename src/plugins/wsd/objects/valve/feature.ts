import { feature } from '#common/feature.ts'
import { DbValve } from './valve.ts'

export default feature({
  customClasses: [DbValve],
  messages: {
    'wsd.valve.length': { en: 'Length on the pipe', cn: '占管长度', tw: '佔管長度', ru: 'Длина на трубе' },
    'wsd.valve.symbol': { en: 'Symbol', cn: '图例', tw: '圖例', ru: 'Обозначение' },
  },
})
