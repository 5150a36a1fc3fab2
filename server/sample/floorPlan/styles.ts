/*
 * Sets up the named layers and styles that the drawing code refers to later. Everything goes
 * through pen.define, which writes the record and remembers its id under type and name, so these
 * functions have to run before a shape is drawn on one of the layers. Sizes are given as on paper,
 * and each style carries its own scale to enlarge them.
 */
import type { Pen } from '../pen.ts'
import { newLayer } from '../../drawings.ts'

/** Layers, and how texts, dimensions, leaders and tables look. */

/** Colours stand out on a dark screen and on white paper alike; 7 is white on the one and black on the other. */
const layers = [
  { name: 'Axes', color: '#e0524f', lineType: 'CENTER', lineWeight: 13 },
  { name: 'Walls', color: '7', lineWeight: 25 },
  { name: 'Partitions', color: '7', lineWeight: 25 },
  { name: 'Wall hatch', color: '7', transparency: '45', lineWeight: 9 },
  { name: 'Insulation', color: '#b0965c', lineWeight: 13 },
  { name: 'Doors', color: '#b07cd8', lineWeight: 18 },
  { name: 'Windows', color: '#2f9fd0', lineWeight: 18 },
  { name: 'Sanitary', color: '#3f8fe0', lineWeight: 18 },
  { name: 'Furniture', color: '7', transparency: '50', lineWeight: 13 },
  { name: 'Floor finish', color: '7', transparency: '70', lineWeight: 9 },
  { name: 'Dimensions', color: '#37a866', lineWeight: 13 },
  { name: 'Room names', color: '7', lineWeight: 18 },
  { name: 'Titles', color: '7', lineWeight: 18 },
  { name: 'Notes', color: '#2fb3a5', lineWeight: 18 },
  { name: 'Schedules', color: '7', transparency: '30', lineWeight: 18 },
  { name: 'Details', color: '#37a866', lineWeight: 13 },
  { name: 'Title block', color: '7', lineWeight: 25 },
  { name: 'Viewports', color: '7', transparency: '70', lineWeight: 9, printing: false },
]

/**
 * Spread into the styles that are to be the current ones of their type; the 1:20 dimension style
 * goes without it.
 */
const current = { standard: true, current: true }

/** For a scale of 1 to so many. */
const dimensionLook = (dimScale: number) => ({
  allDim: {
    line: {
      extendLine: { originOffset: 1.5, beyondLength: 1.5, fixLength: 6, fixedLengthDimLine: true },
      dimensionLine: { dimdle: 1.5 },
    },
    arrow: { first: 'architecturalTick', second: 'architecturalTick', size: 1.6 },
    text: { height: 2.2, offsetToLine: 0.7 },
    fit: { dimScale, dimtofl: true, dimtix: true, dimtmove: 2 },
  },
})

export function defineStyles(pen: Pen, drawingId: string): void {
  // Pen.draw looks layers up by these exact names and throws for an unknown one.
  for (const layer of layers) pen.define('layer', layer.name, newLayer(drawingId, layer))
  pen.define('textStyle', 'Plan', {
    ...current,
    fileName: 'arial',
    bigFontFileName: 'simsun',
    textSize: 0,
    widthFactor: 1,
  })
  // Paper sizes times the scale: letters of 2.5 become 250 units in the model.
  pen.define('mLeaderStyle', 'Plan 1:100', {
    ...current,
    leaderInfo: {
      leaderFormat: { arrowType: 'dotSmall', arrowSize: 1.8, leaderType: 1 },
      leaderStructure: { scale: 100, landingGap: 3 },
      leaderContent: { textHeight: 2.5 },
    },
  })
}

/** Answers the last one. */
export function defineDimensionStyles(pen: Pen): string {
  // With a scale of 100 the text height of 2.2 measures 220 in the model; with 20 it measures 44,
  // so both look alike on paper.
  pen.define('dimensionStyle', 'Plan 1:100', { ...current, ...dimensionLook(100) })
  return pen.define('dimensionStyle', 'Detail 1:20', dimensionLook(20))
}
