import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import dimension from '../dimension/feature.ts'
import hatch from '../hatch/feature.ts'
import line from '../line/feature.ts'
import mLeader from '../mleader/feature.ts'
import multiText from '../multiText/feature.ts'
import text from '../text/feature.ts'
import polyline from '../polyline/feature.ts'
import type { DbExtract } from './definition.ts'
import blockFeature from './feature.ts'

test('changed styles reach what a block that is already drawn shows', () => {
  const drawing = testDrawing([core, line, hatch, polyline, text, multiText, dimension, mLeader, blockFeature])
  drawing.fontStore = tinyFonts()
  const letters = drawing.createNormalEntity('textStyle', { name: 'tiny', fileName: 'tiny', standard: true })
  drawing.textStyles.push(letters)
  const textStyleId = letters.selId
  const dimensions = drawing.createNormalEntity('dimensionStyle', {
    standard: true,
    allDim: { text: { textStyleId, height: 3 } },
  })
  drawing.dimensionStyles.push(dimensions)
  const leaders = drawing.createNormalEntity('mLeaderStyle', {
    standard: true,
    leaderInfo: { leaderContent: { textStyleId, textHeight: 3 } },
  })
  drawing.mLeaderStyles.push(leaders)

  const block = (nestedEntities: object[]) => {
    const definition = drawing.createExtract<DbExtract>({ nestedEntities })
    drawing.addExtract(definition)
    return { typeName: 'blockReference', extractId: definition.selId }
  }
  const delta = '[{"insert":"AA"}]'
  const shown = [
    { typeName: 'multiText', delta, position: { x: 0, y: 0 }, fontSize: 3, textStyleId },
    {
      typeName: 'alignedDimension',
      linePoint1: { x: 0, y: 0 },
      linePoint2: { x: 60, y: 0 },
      dimLinePoint: { x: 60, y: 20 },
    },
    { typeName: 'mLeader', conectBasePoint: { x: 30, y: 10 }, leaders: [[[{ x: 0, y: 0 }]]], textContent: delta },
  ]
  const references = shown.map((record) => {
    const { typeName, ...attrs } = block([block([record])])
    const reference = drawing.createNormalEntity(typeName, attrs)
    drawing.addEntity(reference)
    return reference
  })
  const sizes = () =>
    references.map((reference) => {
      reference.draw(recordingRenderer(), renderOptions)
      const { minX, minY, maxX, maxY } = reference.bbox()
      return [maxX - minX, maxY - minY]
    })

  const [[width], [, height], [leaderWidth]] = sizes()
  letters.onUpdate({ ...letters.attrs, widthFactor: 2 })
  dimensions.onUpdate({ ...dimensions.attrs, allDim: { text: { textStyleId, height: 12 } } })
  leaders.onUpdate({ ...leaders.attrs, leaderInfo: { leaderContent: { textStyleId, textHeight: 30 } } })
  const [[wide], [, high], [leaderWide]] = sizes()
  expect(wide / width).toBeCloseTo(2)
  expect(high).toBeGreaterThan(height + 8)
  expect(leaderWide).toBeGreaterThan(leaderWidth + 30)
})
