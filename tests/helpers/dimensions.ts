/*
 * Prepares drawings for dimension tests in which expected positions can be worked out by hand.
 * `dimensionDrawing` builds an empty test drawing with the features listed here, gives it the tiny
 * font and a text style that uses it, and adds a standard dimension style made from the round
 * sizes and the caller's overrides.
 */
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Feature } from '#common/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import dimension from '#database/entities/dimension/feature.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import point from '#database/entities/point/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import text from '#database/entities/text/feature.ts'
import { testDrawing } from './drawing.ts'
import { tinyFonts } from './tinyFont.ts'

export const dimensionFeatures: Feature[] = [
  ...[core, line, arc, circle, polyline, point, hatch, block, text, multiText, annotation, dimension],
]

/** Sizes that are easy to add up: figures are 10 high and 5 wide, everything else is 1 or 10. */
export const roundSizes: StyleOverrides = {
  text: { height: 10, offsetToLine: 1 },
  arrow: { size: 10 },
  line: { extendLine: { originOffset: 1, beyondLength: 1 } },
}

/** A drawing whose dimensions have round sizes and the tiny font. */
export function dimensionDrawing(allDim: StyleOverrides = {}, features: Feature[] = []): DbDrawing {
  // Further features come behind the basic ones, so their classes are registered later within the
  // same kind.
  const drawing = testDrawing([...dimensionFeatures, ...features])
  drawing.fontStore = tinyFonts()
  // Marked both standard and current, so a test need not choose a text style itself.
  const style = drawing.createObject('textStyle', { name: 'tiny', fileName: 'tiny', standard: true, current: true })
  drawing.textStyles.push(style)
  // Overrides are merged group by group: `{ text: { height: 20 } }` keeps `offsetToLine` at 1 and
  // leaves arrow and line as they are. The merge goes one level deep, so whoever overrides
  // `extendLine` has to give both of its values.
  const merged = Object.fromEntries(
    Object.entries({ ...roundSizes, ...allDim }).map(([key, group]) => [
      key,
      { ...roundSizes[key as keyof StyleOverrides], ...group },
    ]),
  )
  // The merged values are the style's own, so they hold for dimensions that bring no overrides.
  drawing.dimensionStyles.push(
    drawing.createObject('dimensionStyle', { name: 'Round', standard: true, allDim: merged }),
  )
  return drawing
}
