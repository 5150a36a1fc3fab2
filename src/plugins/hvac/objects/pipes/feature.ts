import { feature } from '#common/feature.ts'
import { DbCondensatePipe } from './condensatePipe.ts'
import { DbDividePipe } from './dividePipe.ts'
import { DbHvacStandpipe } from './standpipe.ts'
import { DbHvacValve } from './valve.ts'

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
    'hvac.dividePipe.filled': { en: 'Filled', cn: '填充', tw: '填充', ru: 'С заливкой' },
  },
})
