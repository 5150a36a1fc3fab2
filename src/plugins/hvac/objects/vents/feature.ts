/*
 * Registers the vent class with the program, along with the wording of its panel and the names of
 * its symbols and folders in English, simplified and traditional Chinese and Russian. The fields
 * in vent.ts refer to these messages by plain string keys, so both have to change together.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbVent } from './vent.ts'

/**
 * The keys that begin with `hvac.vent.text.` are not written out elsewhere: vent.ts builds them
 * from the values of `fontPositionEnum`, so each ending has to equal such a value, letter case
 * included. The same values are taken apart in texts.ts, where a leading left or right gives the
 * column and a closing up or below the row. Rows of `storedNames` begin with the simplified
 * Chinese name, followed by English, traditional Chinese and Russian.
 */
export default feature({
  customClasses: [DbVent],
  messages: {
    'kind.vent': { en: 'Vent', cn: '风口', tw: '風口', ru: 'Решётка' },
    'hvac.vent.volume': { en: 'Air volume of each', cn: '单个风量', tw: '單個風量', ru: 'Расход каждой' },
    'hvac.vent.openArea': {
      en: 'Open share of its face',
      cn: '有效面积系数',
      tw: '有效面積係數',
      ru: 'Доля живого сечения',
    },
    'hvac.vent.withText': {
      en: 'Size and volume beside it',
      cn: '标注尺寸风量',
      tw: '標註尺寸風量',
      ru: 'Размер и расход рядом',
    },
    'hvac.vent.textPosition': { en: 'Place of the text', cn: '文字位置', tw: '文字位置', ru: 'Место надписи' },
    'hvac.vent.textDistance': { en: 'Its distance', cn: '文字距离', tw: '文字距離', ru: 'Отступ надписи' },
    'hvac.vent.text.up': { en: 'Above', cn: '上', tw: '上', ru: 'Сверху' },
    'hvac.vent.text.below': { en: 'Below', cn: '下', tw: '下', ru: 'Снизу' },
    'hvac.vent.text.left': { en: 'On the left', cn: '左', tw: '左', ru: 'Слева' },
    'hvac.vent.text.right': { en: 'On the right', cn: '右', tw: '右', ru: 'Справа' },
    'hvac.vent.text.leftUp': { en: 'Above on the left', cn: '左上', tw: '左上', ru: 'Сверху слева' },
    'hvac.vent.text.leftBelow': { en: 'Below on the left', cn: '左下', tw: '左下', ru: 'Снизу слева' },
    'hvac.vent.text.rightUp': { en: 'Above on the right', cn: '右上', tw: '右上', ru: 'Сверху справа' },
    'hvac.vent.text.rightBelow': { en: 'Below on the right', cn: '右下', tw: '右下', ru: 'Снизу справа' },
    ...storedNames([
      ['布置风口', 'Vents', '佈置風口', 'Решётки'],
      ['方形风口', 'Square vents', '方形風口', 'Квадратные решётки'],
      ['圆形风口', 'Round vents', '圓形風口', 'Круглые диффузоры'],
      ['条缝风口', 'Slot vents', '條縫風口', 'Щелевые решётки'],
      ['百叶风口', 'Louvres', '百葉風口', 'Жалюзийные решётки'],
      ['方形散流器', 'Square diffuser', '方形散流器', 'Квадратный диффузор'],
      ['方形回风口', 'Square return vent', '方形回風口', 'Квадратная вытяжная решётка'],
      ['圆形散流器', 'Round diffuser', '圓形散流器', 'Круглый диффузор'],
      ['旋流风口', 'Swirl diffuser', '旋流風口', 'Вихревой диффузор'],
      ['单条缝风口', 'Slot', '單條縫風口', 'Щель'],
      ['双条缝风口', 'Double slot', '雙條縫風口', 'Двойная щель'],
      ['单层百叶风口', 'Single louvre', '單層百葉風口', 'Однорядная решётка'],
      ['双层百叶风口', 'Double louvre', '雙層百葉風口', 'Двухрядная решётка'],
    ]),
  },
})
