import { sample } from '../sample.ts'
import { drawDetails } from './details.ts'
import { defineAxisName, drawDimensions } from './dimensions.ts'
import { defineFittings } from './fittings.ts'
import { drawFurnishing } from './furnishing.ts'
import { defineNorthArrow, drawNotes } from './notes.ts'
import { defineOpenings, drawOpenings } from './openings.ts'
import { defineTitleBlock, drawSheet } from './sheet.ts'
import { defineStyles } from './styles.ts'
import { drawWalls } from './walls.ts'

export default sample({
  name: 'Sample floor plan',
  draw(pen, drawingId) {
    defineStyles(pen, drawingId)
    defineOpenings(pen)
    defineFittings(pen)
    defineAxisName(pen)
    defineNorthArrow(pen)
    defineTitleBlock(pen)
    drawFurnishing(pen)
    drawWalls(pen)
    drawOpenings(pen)
    drawDimensions(pen)
    drawNotes(pen)
    drawDetails(pen)
    drawSheet(pen)
  },
})
