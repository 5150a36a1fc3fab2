/*
 * Ties the polyline class to the labels, in four languages, that its palette rows and grip menu
 * look up by key, so renaming a key here means renaming it in those two places too.
 */
import { feature } from '#common/feature.ts'
import { DbPolyline } from './polyline.ts'

export default feature({
  classes: [DbPolyline],
  messages: {
    'noun.property.startLineWidth': {
      en: 'Start segment width',
      cn: '起始线段宽度',
      tw: '起始線段寬度',
      ru: 'Нач. ширина',
    },
    'noun.property.endLineWidth': {
      en: 'End segment width',
      cn: '终止线段宽度',
      tw: '終止線段寬度',
      ru: 'Кон. ширина',
    },
    'noun.vertexEditor.toLine': {
      en: 'Convert to line',
      cn: '转换为直线',
      tw: '轉換為直線',
      ru: 'Преобразовать в отрезок',
    },
    'noun.vertexEditor.toArc': { en: 'Convert to arc', cn: '转换为圆弧', tw: '轉換為圓弧', ru: 'Преобразовать в дугу' },
  },
})
