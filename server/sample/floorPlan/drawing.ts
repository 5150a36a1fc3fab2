/*
 * Builds a sample floor plan by running the steps of its neighbours in one order. Styles and
 * blocks are defined first, because the later steps refer to them by name. Then come furnishing,
 * walls with openings and dimensions, notes, details and the printed sheet.
 */
import { sample } from '../sample.ts'
import { drawWithFollowers } from '../ties.ts'
import { drawDetails } from './details.ts'
import { defineAxisName, drawDimensions } from './dimensions.ts'
import { defineFittings } from './fittings.ts'
import { drawFurnishing } from './furnishing.ts'
import { defineNorthArrow, drawNotes } from './notes.ts'
import { defineOpenings, drawOpenings } from './openings.ts'
import { defineTitleBlock, drawSheet } from './sheet.ts'
import { defineDimensionStyles, defineStyles } from './styles.ts'
import { drawWalls } from './walls.ts'

export default sample({
  key: 'floorPlan',
  name: 'Sample floor plan',
  shown: {
    en: ['Floor plan', 'Furnished, ready to print'],
    cn: ['平面图', '带家具，可直接打印'],
    tw: ['平面圖', '附家具，可直接列印'],
    ru: ['План этажа', 'С мебелью, готов к печати'],
  },
  draw(pen, drawingId) {
    defineStyles(pen, drawingId)
    defineOpenings(pen)
    defineFittings(pen)
    defineAxisName(pen)
    defineNorthArrow(pen)
    defineTitleBlock(pen)
    drawFurnishing(pen)
    // The dimension styles are defined before the callback runs, and drawDimensions needs the
    // facades that drawWalls returns.
    drawWithFollowers(pen, defineDimensionStyles(pen), (tied) => {
      const facades = drawWalls(tied)
      drawOpenings(tied)
      drawDimensions(tied, facades)
    })
    drawNotes(pen)
    drawDetails(pen)
    drawSheet(pen)
  },
})
