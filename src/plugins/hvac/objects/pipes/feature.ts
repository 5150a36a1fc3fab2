/*
 * Registers the four pipe entities and the texts for their names, fields and valve catalogue in
 * four languages. The names of valve groups are not written out but combined from two small
 * tables, views and groups, and handed to storedNames along with the single names.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbCondensatePipe } from './condensatePipe.ts'
import { DbDividePipe } from './dividePipe.ts'
import { DbHvacStandpipe } from './standpipe.ts'
import { DbHvacValve } from './valve.ts'

/**
 * Columns are cn, en, tw, ru. Chinese texts go before the group name, the others after it, hence
 * the leading spaces: the second view with the first group gives 系统阀门, 'Valves in diagrams', 系統閥門
 * and 'Арматура на схемах'.
 */
const views = [
  ['平面', '', '平面', ''],
  ['系统', ' in diagrams', '系統', ' на схемах'],
] as const
/**
 * Same column order as views. Each group is paired with each view, so the four rows here yield
 * eight names, and a new row adds two.
 */
const groups = [
  ['阀门', 'Valves', '閥門', 'Арматура'],
  ['电动阀门', 'Motorised valves', '電動閥門', 'Арматура с приводом'],
  ['附件', 'Accessories', '附件', 'Принадлежности'],
  ['仪表', 'Meters', '儀表', 'Приборы'],
] as const

/**
 * The hvac.dividePipe keys are the ones that dividePipeFields names as messages, so renaming one
 * means changing both places.
 */
export default feature({
  customClasses: [DbCondensatePipe, DbHvacStandpipe, DbHvacValve, DbDividePipe],
  messages: {
    'kind.condensatePipe': { en: 'Pipe', cn: '暖通水管', tw: '暖通水管', ru: 'Труба' },
    'kind.hvacStandpipe': { en: 'Standpipe', cn: '立管', tw: '立管', ru: 'Стояк' },
    'kind.hvacValve': { en: 'Valve', cn: '水管阀件', tw: '水管閥件', ru: 'Арматура' },
    'kind.dividePipe': { en: 'Branch joint', cn: '分歧管', tw: '分歧管', ru: 'Разветвитель' },
    'hvac.pipe.refrigerant': { en: 'Refrigerant', cn: '冷媒管径', tw: '冷媒管徑', ru: 'Хладагент' },
    'hvac.pipe.liquid': { en: 'Liquid line', cn: '液管管径', tw: '液管管徑', ru: 'Жидкостная линия' },
    'hvac.pipe.gas': { en: 'Gas line', cn: '气管管径', tw: '氣管管徑', ru: 'Газовая линия' },
    'hvac.dividePipe.length': { en: 'Length of its body', cn: '主体长度', tw: '主體長度', ru: 'Длина корпуса' },
    'hvac.dividePipe.branch': { en: 'Length of its stubs', cn: '分支长度', tw: '分支長度', ru: 'Длина патрубков' },
    'hvac.dividePipe.model': { en: 'Model', cn: '型号', tw: '型號', ru: 'Модель' },
    ...storedNames([
      ['水管阀件', 'Pipe valves', '水管閥件', 'Трубная арматура'],
      ...views.flatMap(([cn, en, tw, ru]) =>
        groups.map((group) => [`${cn}${group[0]}`, group[1] + en, `${tw}${group[2]}`, group[3] + ru] as const),
      ),
      ['平衡阀', 'Balancing valve', '平衡閥', 'Балансировочный клапан'],
      ['电动二通阀', 'Motorised valve', '電動二通閥', 'Двухходовой клапан с приводом'],
      ['电动三通阀', 'Motorised three-way valve', '電動三通閥', 'Трёхходовой клапан с приводом'],
      ['变径', 'Reducer', '變徑', 'Переход'],
      ['流量计', 'Flow meter', '流量計', 'Расходомер'],
      ['能量表', 'Heat meter', '能量表', 'Теплосчётчик'],
    ]),
    'hvac.dividePipe.filled': { en: 'Filled', cn: '填充', tw: '填充', ru: 'С заливкой' },
  },
})
