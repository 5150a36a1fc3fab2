import { object } from '#server/sample/architecture/objects.ts'
import type { Pen } from '#server/sample/pen.ts'
import { point } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { layerOf, part, pipe, SCALE, type System } from '../objects.ts'

/** Risers beside the pipes under the ceiling: each joins pipes of two heights, and its leader tells number and size. */

interface Riser {
  system: System
  code: string
  diameter: number
  heights: readonly [bottom: number, top: number]
  /** -1 is a disc, 0 a circle, anything else the radius of a second circle. */
  inner: number
}

/** A pipe at the top to the left, one at the bottom to the right, and the label above. */
function drawRiser(pen: Pen, at: Pt, { system, code, diameter, heights: [bottom, top], inner }: Riser): void {
  const [x, y] = at
  const pipes = [
    pipe(pen, system, [x - 1800, y], at, { height: top, diameter }),
    pipe(pen, system, at, [x + 1800, y], { height: bottom, diameter }),
  ]
  // Both name each other: identifiers are dealt in order.
  const [type, hash, last] = pipes[1].split(':')
  const next = (place: number) => `${type}:${hash}:${Number(last) + place}`
  const common = { drawingRatio: SCALE, drawingRotate: 0 }
  const standpipe = {
    ...{ ...common, type: system, number: '1', diameter, material: '', direction: 'unknown' },
    ...{ bottomElevation: bottom, topElevation: top, radius: 1.5, radiusOfSmallCircle: inner },
    ...{ connectPipeIds: pipes, dimensionIds: [next(2)] },
  }
  pen.draw(layerOf(system, '立管'), object('wsdStandpipe', standpipe, { position: point(at) }))
  const label = {
    ...{ ...common, startPoint: point(at), turnPoint: point([x + 500, y + 900]), endPoint: point([x + 1300, y + 900]) },
    ...{ dimensionType: 'numberAndPipeDiameter', fontHeight: 3.5, distanceToPipe: 4, textColor: 'ByLayer' },
    ...{ isAdjustTextBaselineLength: true, textStyleId: pen.id('textStyle', 'Water') },
    ...{ dimensionPrefix: `${code}L`, standpipeNumber: '1', pipeDiameter: diameter, standPipeId: next(1) },
  }
  pen.draw(layerOf(system, '标注'), object('standpipeDimension', label))
}

export default part({
  layers: ['管线', '文字', '立管', '标注'],
  draw(pen) {
    drawRiser(pen, [16_000, 2500], { system: '给水', code: 'J', diameter: 50, heights: [0, 3], inner: 0 })
    drawRiser(pen, [16_000, 0], { system: '污水', code: 'W', diameter: 110, heights: [-0.4, 2.8], inner: 0.75 })
    drawRiser(pen, [16_000, -2500], { system: '喷淋', code: 'ZP', diameter: 100, heights: [0, 2.8], inner: -1 })
  },
})
