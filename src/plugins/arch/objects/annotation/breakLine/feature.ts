/*
 * Registers the break line class, the name of its kind and the labels of its palette in four
 * languages. The `arch.breakLine` keys have to match those in `getProperty` of the class, which
 * looks its labels up by them.
 */
import { feature } from '#common/feature.ts'
import { DbBreakLineDimension } from './breakLineDimension.ts'

export default feature({
  customClasses: [DbBreakLineDimension],
  messages: {
    'kind.breakLine': { en: 'Break line', cn: '折断线', tw: '折斷線', ru: 'Линия обрыва' },
    'arch.breakLine.cuttingType': { en: 'Cutting', cn: '切割类型', tw: '切割類型', ru: 'Обрезка' },
    'arch.breakLine.noCutting': { en: 'Nothing', cn: '不切割', tw: '不切割', ru: 'Нет' },
    'arch.breakLine.removalOfTheExterior': { en: 'Remove outside', cn: '切除外部', tw: '切除外部', ru: 'Снаружи' },
    'arch.breakLine.excisionOfInternal': { en: 'Cut out inside', cn: '切除内部', tw: '切除內部', ru: 'Внутри' },
    'arch.breakLine.hideSide': { en: 'Hide plain sides', cn: '隐藏边线', tw: '隱藏邊線', ru: 'Скрыть стороны' },
  },
})
