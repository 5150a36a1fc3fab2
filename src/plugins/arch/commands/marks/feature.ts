import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'arch.mark.end': { en: 'Finish', cn: '结束', tw: '結束', ru: 'Завершить' },
    'arch.mark.upText': { en: 'Text above', cn: '线上文字', tw: '線上文字', ru: 'Текст сверху' },
    'arch.mark.downText': { en: 'Text below', cn: '线下文字', tw: '線下文字', ru: 'Текст снизу' },
    'arch.mark.arrow': { en: 'Arrowhead', cn: '箭头样式', tw: '箭頭樣式', ru: 'Стрелка' },
    'arch.mark.arrowSize': { en: 'Its size', cn: '箭头大小', tw: '箭頭大小', ru: 'Размер стрелки' },
    'arch.mark.alignment': { en: 'Texts stand', cn: '文字位置', tw: '文字位置', ru: 'Тексты стоят' },
    'arch.mark.start': { en: 'At the start', cn: '起点', tw: '起點', ru: 'В начале' },
    'arch.mark.middle': { en: 'In the middle', cn: '中间', tw: '中間', ru: 'Посередине' },
    'arch.mark.atEnd': { en: 'At the end', cn: '末端', tw: '末端', ru: 'В конце' },
  },
})
