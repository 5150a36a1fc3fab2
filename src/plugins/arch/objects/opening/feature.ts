/*
 * Registers both sorts of opening, the parametric one and the library block, with the texts for
 * their kinds and properties in four languages. A second group of texts is built by storedNames
 * from rows that start with the Chinese name of a door, window or hole.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbDoorWindow } from './blockOpening.ts'
import { DbCustomDoorWindow } from './opening.ts'

/**
 * The rows for storedNames go by position and not by key: simplified Chinese, English, traditional
 * Chinese, Russian. The messages written out above them name English first, so a text copied from
 * one form to the other has to change places. The rows are spread in last, so they would replace
 * an entry above that had the same key.
 */
export default feature({
  customClasses: [DbCustomDoorWindow, DbDoorWindow],
  messages: {
    'kind.customDoorWindow': { en: 'Opening', cn: '门窗', tw: '門窗', ru: 'Проём' },
    'kind.doorWindow': { en: 'Door or window', cn: '门窗图块', tw: '門窗圖塊', ru: 'Дверь или окно' },
    'arch.doorWindow.width': { en: 'Width', cn: '宽度', tw: '寬度', ru: 'Ширина' },
    'arch.doorWindow.height': { en: 'Height', cn: '高度', tw: '高度', ru: 'Высота' },
    'arch.doorWindow.thresholdHeight': { en: 'Threshold height', cn: '门槛高', tw: '門檻高', ru: 'Высота порога' },
    'arch.doorWindow.sillHeight': { en: 'Sill height', cn: '窗台高', tw: '窗台高', ru: 'Высота подоконника' },
    'arch.doorWindow.bottomHeight': { en: 'Height of the lower edge', cn: '底高', tw: '底高', ru: 'Высота низа' },
    'arch.doorWindow.number': { en: 'Number', cn: '编号', tw: '編號', ru: 'Номер' },
    'arch.doorWindow.hideNumber': { en: 'Hide the number', cn: '隐藏编号', tw: '隱藏編號', ru: 'Скрыть номер' },
    ...storedNames([
      ['普通门', 'Ordinary door', '普通門', 'Обычная дверь'],
      ['防火门', 'Fire door', '防火門', 'Противопожарная дверь'],
      ['防火卷帘', 'Fire shutter', '防火捲簾', 'Противопожарная штора'],
      ['密闭门', 'Airtight door', '密閉門', 'Герметичная дверь'],
      ['人防门', 'Shelter door', '人防門', 'Дверь убежища'],
      ['普通窗', 'Ordinary window', '普通窗', 'Обычное окно'],
      ['高窗', 'High window', '高窗', 'Верхнее окно'],
      ['凸窗', 'Bay window', '凸窗', 'Эркер'],
      ['防火窗', 'Fire window', '防火窗', 'Противопожарное окно'],
      ['百叶窗', 'Louvre', '百葉窗', 'Жалюзи'],
      ['门连窗', 'Door with window', '門連窗', 'Дверь с окном'],
      ['子母门', 'Main and side leaf', '子母門', 'Неравные створки'],
      ['组合门窗', 'Combined', '組合門窗', 'Составной проём'],
      ['普通洞口', 'Ordinary hole', '普通洞口', 'Обычный проём'],
      ['门洞', 'Doorway', '門洞', 'Дверной проём'],
      ['窗洞', 'Window hole', '窗洞', 'Оконный проём'],
    ]),
  },
})
