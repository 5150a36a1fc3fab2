import { sample } from '../sample.ts'
import { ductLayers, ductRun, LETTERS } from './ducts.ts'
import { defineLayers, drawLinked } from './linked.ts'
import { NUMBERS, pipeLayers, pipeRuns } from './pipes.ts'

export default sample({
  key: 'ventilation',
  name: 'Sample ventilation',
  shown: {
    en: ['Ventilation', 'Ducts, vents, an air handling unit'],
    cn: ['通风', '风管、风口、空调机组'],
    tw: ['通風', '風管、風口、空調機組'],
    ru: ['Вентиляция', 'Воздуховоды, решётки, приточная установка'],
  },
  hasWeights: false,
  draw(pen, drawingId) {
    defineLayers(pen, drawingId, { ...ductLayers, ...pipeLayers })
    const usual = { textSize: 0, widthFactor: 1, obliquingAngle: 0 }
    pen.define('textStyle', LETTERS, { ...usual, fileName: 'complex.shx', bigFontFileName: 'gbcbig.shx' })
    const numbers = { fileName: 'simplex.shx', bigFontFileName: 'hztxt.shx', textSize: 4, widthFactor: 0.8 }
    pen.define('textStyle', NUMBERS, { ...usual, ...numbers })
    drawLinked(pen, NUMBERS, [...ductRun(pen), ...pipeRuns(pen)])
  },
})
