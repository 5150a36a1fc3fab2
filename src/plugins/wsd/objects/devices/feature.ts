/*
 * Hands the device classes of this folder to the program together with the names that its panels
 * show. The classes describe their panel rows by message keys, and the texts for those keys are
 * given here in four languages. The feature holds no logic of its own: behaviour lives in the
 * classes, wording in this table.
 */
import { feature } from '#common/feature.ts'
import { DbJLattachments, DbPLattachments } from './attachments.ts'
import { DbEquipment } from './equipment.ts'
import { DbFireHydrant } from './hydrant.ts'
import { DbOutdoorFireHydrant } from './outdoorHydrant.ts'
import { DbPool } from './pool.ts'

/**
 * A key has to match the one in a field list letter for letter, capitals included, as with
 * `wsd.pool.Ms`. A key need not repeat its field: `wsd.hydrant.depth` labels the hydrant field
 * `height`, and `wsd.pool.name` labels `buildingName`.
 */
export default feature({
  customClasses: [DbJLattachments, DbPLattachments, DbFireHydrant, DbEquipment, DbPool, DbOutdoorFireHydrant],
  messages: {
    'wsd.object.equivalent': { en: 'Fixture units', cn: '当量', tw: '當量', ru: 'Эквивалент' },
    'wsd.object.flow': { en: 'Rated flow', cn: '额定流量', tw: '額定流量', ru: 'Расход' },
    'wsd.hydrant.width': { en: 'Width', cn: '箱体宽度', tw: '箱體寬度', ru: 'Ширина' },
    'wsd.hydrant.depth': { en: 'Depth', cn: '箱体厚度', tw: '箱體厚度', ru: 'Глубина' },
    'wsd.pool.name': { en: 'Building', cn: '楼栋', tw: '樓棟', ru: 'Здание' },
    'wsd.pool.length': { en: 'Length', cn: '池长', tw: '池長', ru: 'Длина' },
    'wsd.pool.width': { en: 'Width', cn: '池宽', tw: '池寬', ru: 'Ширина' },
    'wsd.pool.m': { en: 'Persons', cn: '服务总人数', tw: '服務總人數', ru: 'Жителей' },
    'wsd.pool.bf': { en: 'Share who use it', cn: '使用人数占比', tw: '使用人數佔比', ru: 'Доля пользующихся' },
    'wsd.pool.qw': { en: 'Sewage a day', cn: '每人每日污水量', tw: '每人每日污水量', ru: 'Стоки в сутки' },
    'wsd.pool.tw': { en: 'Sewage stays', cn: '污水停留时间', tw: '污水停留時間', ru: 'Время отстаивания' },
    'wsd.pool.qn': { en: 'Sludge a day', cn: '每人每日污泥量', tw: '每人每日污泥量', ru: 'Осадок в сутки' },
    'wsd.pool.tn': { en: 'Emptied every', cn: '污泥清掏周期', tw: '污泥清掏週期', ru: 'Период очистки' },
    'wsd.pool.bx': { en: 'Water in fresh sludge', cn: '新鲜污泥含水率', tw: '新鮮污泥含水率', ru: 'Влажность свежего' },
    'wsd.pool.bn': {
      en: 'Water in old sludge',
      cn: '浓缩污泥含水率',
      tw: '濃縮污泥含水率',
      ru: 'Влажность уплотнённого',
    },
    'wsd.pool.Ms': { en: 'Left of the sludge', cn: '污泥缩减系数', tw: '污泥縮減係數', ru: 'Остаток осадка' },
    'wsd.pool.sewage': { en: 'Sewage', cn: '污水容积', tw: '污水容積', ru: 'Стоки' },
    'wsd.pool.sludge': { en: 'Sludge', cn: '污泥容积', tw: '污泥容積', ru: 'Осадок' },
    'wsd.pool.total': { en: 'Has to hold', cn: '有效容积', tw: '有效容積', ru: 'Полезный объём' },
  },
})
