/*
 * Bundles the axis number entity class with its interface labels in English, simplified and
 * traditional Chinese and Russian, and exports both as one feature definition; the geometry and
 * text sizing are worked out elsewhere.
 */
import { feature } from '#common/feature.ts'
import { DbAxisDimension } from './axisDimension.ts'

/**
 * Two keys read the same in English and Russian but differ in Chinese, so they can't be merged.
 * The height factor is relative: sizesOf divides it by DEFAULT_COEFFICIENT, so that value, or 0,
 * leaves the size unchanged.
 */
export default feature({
  customClasses: [DbAxisDimension],
  messages: {
    'kind.axisDimension': { en: 'Axis numbers', cn: '轴号', tw: '軸號', ru: 'Марки осей' },
    'arch.axis.data': { en: 'Axis numbers', cn: '轴号数据', tw: '軸號資料', ru: 'Марки осей' },
    'arch.axis.radius': { en: 'Bubble radius', cn: '轴圈半径', tw: '軸圈半徑', ru: 'Радиус' },
    'arch.axis.leadLine1': {
      en: 'Leaders 1',
      cn: '引线长度 1',
      tw: '引線長度 1',
      ru: 'Выноски 1',
    },
    'arch.axis.leadLine2': {
      en: 'Leaders 2',
      cn: '引线长度 2',
      tw: '引線長度 2',
      ru: 'Выноски 2',
    },
    'arch.axis.circleWriting': {
      en: 'Writing',
      cn: '圈内文字',
      tw: '圈內文字',
      ru: 'Надпись',
    },
    'arch.axis.writing.narrowed': { en: 'All of one height', cn: '等高', tw: '等高', ru: 'Одной высоты' },
    'arch.axis.writing.wide': { en: 'Wide letters', cn: '宽体', tw: '寬體', ru: 'Широкие буквы' },
    'arch.axis.writing.standard': { en: 'Standard', cn: '标准', tw: '標準', ru: 'Обычная' },
    'arch.axis.writing.large': { en: 'Large', cn: '加大', tw: '加大', ru: 'Крупная' },
    'arch.axis.textFontSizeCoefficient': {
      en: 'Height factor',
      cn: '字高系数',
      tw: '字高係數',
      ru: 'Доля высоты',
    },
    'arch.axis.hideAxisText': { en: 'Hide the numbers', cn: '隐藏轴号', tw: '隱藏軸號', ru: 'Скрыть номера' },
  },
})
