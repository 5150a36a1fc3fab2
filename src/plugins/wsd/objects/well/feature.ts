/*
 * Registers the well and its label as custom classes, together with the wording of their
 * parameters in English, simplified and traditional Chinese, and Russian. The parameter fields of
 * both classes refer to these messages by key.
 */
import { feature } from '#common/feature.ts'
import { DbLayoutWell } from './well.ts'
import { DbWellDimension } from './wellDimension.ts'

/**
 * Some keys are put together at run time, so a search for the whole key doesn't find their use.
 * The label's fields append the keys of WellDimensionType, such as TOP_BOTTOM, and the alignments
 * start, middle and end to 'wsd.wellDim.'; the well's fields append above, below, center and none
 * to 'wsd.well.tag.'. Whoever renames one of those has to rename its message too.
 * 'wsd.well.number' serves both classes, as the well's number and as the label's serial number.
 */
export default feature({
  customClasses: [DbLayoutWell, DbWellDimension],
  messages: {
    'wsd.well.number': { en: 'Number', cn: '井编号', tw: '井編號', ru: 'Номер' },
    'wsd.well.diameter': { en: 'Diameter', cn: '井径', tw: '井徑', ru: 'Диаметр' },
    'wsd.well.top': { en: 'Height of its top', cn: '井面标高', tw: '井面標高', ru: 'Отметка верха' },
    'wsd.well.tag': { en: 'Number stands', cn: '编号位置', tw: '編號位置', ru: 'Место номера' },
    'wsd.well.tag.above': { en: 'Above', cn: '井上方', tw: '井上方', ru: 'Сверху' },
    'wsd.well.tag.below': { en: 'Below', cn: '井下方', tw: '井下方', ru: 'Снизу' },
    'wsd.well.tag.center': { en: 'In the well', cn: '井中心', tw: '井中心', ru: 'В колодце' },
    'wsd.well.tag.none': { en: 'Nowhere', cn: '不标注', tw: '不標註', ru: 'Нигде' },
    'wsd.wellDim.shows': { en: 'Shows', cn: '标注内容', tw: '標註內容', ru: 'Показывает' },
    'wsd.wellDim.TOP_BOTTOM': { en: 'Top and bottom', cn: '井面与井底标高', tw: '井面與井底標高', ru: 'Верх и дно' },
    'wsd.wellDim.TOP_BOTTOM_NUMBER': {
      en: 'Top, bottom and number',
      cn: '井面、井底标高与编号',
      tw: '井面、井底標高與編號',
      ru: 'Верх, дно и номер',
    },
    'wsd.wellDim.BOTTOM': { en: 'Bottom', cn: '井底标高', tw: '井底標高', ru: 'Дно' },
    'wsd.wellDim.NUMBER': { en: 'Number', cn: '井编号', tw: '井編號', ru: 'Номер' },
    'wsd.wellDim.NUMBER_BOTTOM': {
      en: 'Number and bottom',
      cn: '编号与井底标高',
      tw: '編號與井底標高',
      ru: 'Номер и дно',
    },
    'wsd.wellDim.top': { en: 'Top', cn: '井面标高', tw: '井面標高', ru: 'Верх' },
    'wsd.wellDim.bottom': { en: 'Bottom', cn: '井底标高', tw: '井底標高', ru: 'Дно' },
    'wsd.wellDim.gap': { en: 'Text from line', cn: '文字距基线', tw: '文字距基線', ru: 'От линии до текста' },
    'wsd.wellDim.alignment': { en: 'Alignment', cn: '对齐方式', tw: '對齊方式', ru: 'Выравнивание' },
    'wsd.wellDim.start': { en: 'Left', cn: '左对齐', tw: '左對齊', ru: 'Слева' },
    'wsd.wellDim.middle': { en: 'Middle', cn: '居中', tw: '居中', ru: 'По центру' },
    'wsd.wellDim.end': { en: 'Right', cn: '右对齐', tw: '右對齊', ru: 'Справа' },
    'wsd.wellDim.fits': {
      en: 'Line as long as texts',
      cn: '基线随文字',
      tw: '基線隨文字',
      ru: 'Линия по длине текста',
    },
  },
})
