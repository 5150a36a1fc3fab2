/*
 * Registers the tray and its fitting as custom classes, together with the texts that the panel and
 * palette show for them in English, simplified and traditional Chinese, and Russian.
 */
import { feature } from '#common/feature.ts'
import { DbBridge } from './bridge.ts'
import { DbBridgeCorner } from './bridgeCorner.ts'

/**
 * Some of these keys are put together elsewhere, so a search for the whole key won't find their
 * use: `reachKeys` in bridgeCorner.ts gives the ending of `electrical.tray.reach1`, and each value
 * of `bridgeSystems` is appended to `electrical.tray.system.` in fields.ts. A system that is added
 * or renamed there needs its key here.
 */
export default feature({
  customClasses: [DbBridge, DbBridgeCorner],
  messages: {
    'kind.bridge': { en: 'Cable tray', cn: '桥架', tw: '橋架', ru: 'Кабельный лоток' },
    'kind.bridgeCorner': { en: 'Tray fitting', cn: '桥架配件', tw: '橋架配件', ru: 'Соединитель лотков' },
    'electrical.tray.elevation': { en: 'Height of its bottom', cn: '底标高', tw: '底標高', ru: 'Отметка низа' },
    'electrical.tray.reach1': { en: 'Length of arm 1', cn: '端1长度', tw: '端1長度', ru: 'Длина плеча 1' },
    'electrical.tray.reach2': { en: 'Length of arm 2', cn: '端2长度', tw: '端2長度', ru: 'Длина плеча 2' },
    'electrical.tray.reach3': { en: 'Length of arm 3', cn: '端3长度', tw: '端3長度', ru: 'Длина плеча 3' },
    'electrical.tray.reach4': { en: 'Length of arm 4', cn: '端4长度', tw: '端4長度', ru: 'Длина плеча 4' },
    'electrical.tray.system.强电': { en: 'Power', cn: '强电', tw: '強電', ru: 'Силовой' },
    'electrical.tray.system.照明': { en: 'Lighting', cn: '照明', tw: '照明', ru: 'Освещение' },
    'electrical.tray.system.动力': { en: 'Machines', cn: '动力', tw: '動力', ru: 'Двигатели' },
    'electrical.tray.system.弱电': { en: 'Weak current', cn: '弱电', tw: '弱電', ru: 'Слаботочный' },
    'electrical.tray.system.通信': { en: 'Communication', cn: '通信', tw: '通信', ru: 'Связь' },
    'electrical.tray.system.消防': { en: 'Fire protection', cn: '消防', tw: '消防', ru: 'Пожарный' },
    'electrical.tray.system.安防': { en: 'Security', cn: '安防', tw: '安防', ru: 'Охрана' },
    'electrical.tray.system.控制': { en: 'Control', cn: '控制', tw: '控制', ru: 'Управление' },
  },
})
