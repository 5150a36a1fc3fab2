/*
 * Registers the class of air handling units with the program, together with the words for it and
 * its sections in four languages. Rows given to `storedNames` begin with the Chinese word,
 * followed by English, traditional Chinese and Russian.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbAirUnit } from './airUnit.ts'

/**
 * "空气机组" is also the value of `HavcFolderNameEnum.AirUnit`, so both have to be spelled alike.
 */
export default feature({
  customClasses: [DbAirUnit],
  messages: {
    'kind.airUnit': { en: 'Air handling unit', cn: '空气机组', tw: '空氣機組', ru: 'Приточная установка' },
    ...storedNames([
      ['空气机组', 'Air handling units', '空氣機組', 'Приточные установки'],
      ['组合式空调机组', 'Sections of air handling units', '組合式空調機組', 'Секции установок'],
      ['混合段', 'Mixing section', '混合段', 'Смесительная секция'],
      ['初效过滤段', 'Coarse filter', '初效過濾段', 'Фильтр грубой очистки'],
      ['中效过滤段', 'Fine filter', '中效過濾段', 'Фильтр тонкой очистки'],
      ['表冷段', 'Cooling coil', '表冷段', 'Охладитель'],
      ['加热段', 'Heating coil', '加熱段', 'Нагреватель'],
      ['加湿段', 'Humidifier', '加濕段', 'Увлажнитель'],
      ['风机段', 'Fan section', '風機段', 'Вентиляторная секция'],
      ['消声段', 'Silencer', '消聲段', 'Шумоглушитель'],
      ['中间段', 'Empty section', '中間段', 'Промежуточная секция'],
      ['出风段', 'Outlet section', '出風段', 'Выходная секция'],
    ]),
  },
})
