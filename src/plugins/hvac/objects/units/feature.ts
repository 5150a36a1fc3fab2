/*
 * Registers the outdoor and indoor units with their messages in four languages.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbIndoorUnit, DbOutdoorUnit } from './unit.ts'

/**
 * Each row given to storedNames starts with the Chinese name, followed by English, traditional
 * Chinese and Russian. The four particular kinds of indoor unit are also the keys under which
 * models.ts keeps their models, so those spellings have to stay the same in both places.
 */
export default feature({
  customClasses: [DbOutdoorUnit, DbIndoorUnit],
  messages: {
    'kind.outdoorUnit': { en: 'Outdoor unit', cn: '室外机', tw: '室外機', ru: 'Наружный блок' },
    'kind.indoorUnit': { en: 'Indoor unit', cn: '室内机', tw: '室內機', ru: 'Внутренний блок' },
    'hvac.unit.type': { en: 'Model', cn: '设备型号', tw: '設備型號', ru: 'Модель' },
    'hvac.unit.coldEquivalent': {
      en: 'Cooling capacity (kW)',
      cn: '制冷量 (kW)',
      tw: '製冷量 (kW)',
      ru: 'Холодопроизводительность (кВт)',
    },
    ...storedNames([
      ['多联机', 'Multi-split systems', '多聯機', 'Мультизональные системы'],
      ['室外机', 'Outdoor units', '室外機', 'Наружные блоки'],
      ['室内机', 'Indoor units', '室內機', 'Внутренние блоки'],
      ['侧出风室外机', 'Side discharge unit', '側出風室外機', 'С боковым выбросом'],
      ['顶出风室外机', 'Top discharge unit', '頂出風室外機', 'С верхним выбросом'],
      ['四面出风室内机', 'Four-way cassette', '四面出風室內機', 'Кассетный четырёхпоточный'],
      ['风管式室内机', 'Ducted unit', '風管式室內機', 'Канальный'],
      ['壁挂式室内机', 'Wall-mounted unit', '壁掛式室內機', 'Настенный'],
      ['落地式室内机', 'Floor-standing unit', '落地式室內機', 'Напольный'],
    ]),
  },
})
