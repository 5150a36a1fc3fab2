/*
 * Registers the wire and its loop number tag as custom classes of the drawing, together with the
 * names of both, and of their two labels, in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbLoopNumber } from './loopNumber.ts'
import { DbPlaneWiring } from './planeWiring.ts'

export default feature({
  customClasses: [DbPlaneWiring, DbLoopNumber],
  messages: {
    'kind.planeWiring': { en: 'Wire', cn: '导线', tw: '導線', ru: 'Провод' },
    'kind.loopNumber': { en: 'Tag of a loop', cn: '回路标注', tw: '迴路標註', ru: 'Обозначение группы' },
    'electrical.loopNumber': { en: 'Loop number', cn: '回路编号', tw: '迴路編號', ru: 'Номер группы' },
    'electrical.wire.label': { en: 'Label', cn: '导线标注', tw: '導線標註', ru: 'Марка провода' },
  },
})
