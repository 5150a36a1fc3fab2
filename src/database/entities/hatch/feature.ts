/*
 * Bundles the two hatch database classes with the four-language labels of their properties into
 * one value, which a drawing takes in along with the features of other entities.
 */
import { feature } from '#common/feature.ts'
import { DbHatch } from './hatch.ts'
import { DbHatchPattern } from './hatchPattern.ts'

/**
 * The origin label holds the placeholder {c} in each language, because one text serves more than
 * one coordinate. A translation without it would show the same label for each of them.
 */
export default feature({
  classes: [DbHatchPattern, DbHatch],
  messages: {
    'noun.property.pattern': { en: 'Pattern', cn: '图案', tw: '圖案', ru: 'Образец' },
    'noun.property.predefinePattern': { en: 'Predefined', cn: '预定义', tw: '預先定義', ru: 'Стандартный' },
    'noun.property.customPattern': { en: 'Custom', cn: '自定义', tw: '自訂', ru: 'Пользовательский' },
    'noun.property.patternName': { en: 'Pattern name', cn: '图案名', tw: '圖案名稱', ru: 'Имя образца' },
    'noun.property.patternOrigin': {
      en: 'Origin {c}',
      cn: '原点 {c} 坐标',
      tw: '原點 {c} 座標',
      ru: 'Исходная точка {c}',
    },
    'noun.property.backgroundColor': { en: 'Background color', cn: '背景色', tw: '背景色', ru: 'Цвет фона' },
    'noun.property.firstColor': { en: 'Color 1', cn: '颜色 1', tw: '顏色 1', ru: 'Цвет 1' },
    'noun.property.secondColor': { en: 'Color 2', cn: '颜色 2', tw: '顏色 2', ru: 'Цвет 2' },
    'noun.property.associative': { en: 'Associative', cn: '关联', tw: '關聯', ru: 'Ассоциативность' },
    'noun.property.cumulativeArea': { en: 'Cumulative area', cn: '累计面积', tw: '累計面積', ru: 'Общая площадь' },
  },
})
