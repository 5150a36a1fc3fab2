/*
 * Registers the entity class of the construction note and the texts shown for it in four
 * languages. The palette of the class finds its labels here by key.
 */
import { feature } from '#common/feature.ts'
import { DbMethodDimension } from './methodDimension.ts'

/**
 * The label keys don't always match the property names: rowGap labels sectionDistanceRatio and
 * lineGap labels rowDistanceRatio. Look up the pair in getProperty of DbMethodDimension before
 * changing either.
 */
export default feature({
  customClasses: [DbMethodDimension],
  messages: {
    'kind.methodDimension': { en: 'Construction note', cn: '做法标注', tw: '做法標註', ru: 'Выноска слоёв' },
    'arch.methodDimension.textLocate': { en: 'Place of the text', cn: '文字位置', tw: '文字位置', ru: 'Место текста' },
    'arch.methodDimension.onEnd': { en: 'Behind the line', cn: '文字在线端', tw: '文字在線端', ru: 'За линией' },
    'arch.methodDimension.online': { en: 'On the line', cn: '文字在线上', tw: '文字在線上', ru: 'На линии' },
    'arch.methodDimension.textColor': { en: 'Text color', cn: '文字颜色', tw: '文字顏色', ru: 'Цвет текста' },
    'arch.methodDimension.pageWidth': { en: 'Text width', cn: '文字行宽', tw: '文字行寬', ru: 'Ширина текста' },
    'arch.methodDimension.rowGap': { en: 'Gap between rows', cn: '段间距系数', tw: '段間距係數', ru: 'Отступ строк' },
    'arch.methodDimension.lineGap': { en: 'Line spacing', cn: '行间距系数', tw: '行間距係數', ru: 'Интервал' },
    'arch.methodDimension.lineLength': { en: 'Line length', cn: '基线长度', tw: '基線長度', ru: 'Длина линии' },
    'arch.methodDimension.startGap': { en: 'Gap to the line', cn: '起始距离系数', tw: '起始距離係數', ru: 'Отступ' },
    'arch.methodDimension.dotSize': { en: 'Dot size', cn: '圆点大小', tw: '圓點大小', ru: 'Размер точек' },
  },
})
