import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'arrowDimension', keys: ['JT'], cmd: lazyCmd(() => import('./arrowDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 8, item: { action: { cmd: 'arrowDimension' } } }],
  icons: { arrowDimension: 'M4 19V9h15M15 5l4 4-4 4M7 5h4' },
  messages: {
    'cmd.arrowDimension': { en: 'Arrow with texts', cn: '箭头引注', tw: '箭頭引註', ru: 'Стрелка с текстом' },
    'arch.arrowDimension.up': { en: 'Up', cn: '上', tw: '上', ru: 'Вверх' },
    'arch.arrowDimension.startPointOfArrow': {
      en: 'where the arrow begins',
      cn: '箭头起点',
      tw: '箭頭起點',
      ru: 'начало стрелки',
    },
    'arch.arrowDimension.nextPointOfLineSection': {
      en: 'the next point',
      cn: '直段下一点',
      tw: '直段下一點',
      ru: 'следующую точку',
    },
    'arch.path.arc': { en: 'Arc', cn: '弧段', tw: '弧段', ru: 'Дуга' },
    'arch.path.through': { en: 'a point on the arc', cn: '弧上一点', tw: '弧上一點', ru: 'точку на дуге' },
  },
})
