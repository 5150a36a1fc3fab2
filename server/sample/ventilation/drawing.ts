import { sample } from '../sample.ts'
import { ductLayers, ductRun, LETTERS } from './ducts.ts'
import { defineLayers, drawLinked } from './linked.ts'
import { NUMBERS, pipeLayers, pipeRuns } from './pipes.ts'

export default sample({
  name: 'Sample ventilation',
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
