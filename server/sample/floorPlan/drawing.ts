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
    en: ['Furnished plan', 'A sheet, ready to print'],
    cn: ['家具布置图', '可直接打印的图纸'],
    tw: ['家具配置圖', '可直接列印的圖紙'],
    ru: ['План с мебелью', 'Лист, готовый к печати'],
  },
  draw(pen, drawingId) {
    defineStyles(pen, drawingId)
    defineOpenings(pen)
    defineFittings(pen)
    defineAxisName(pen)
    defineNorthArrow(pen)
    defineTitleBlock(pen)
    drawFurnishing(pen)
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
