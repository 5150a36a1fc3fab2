/*
 * Creates the sample floor plan for a user and fills it within one callback. All steps share one
 * pen, which hands its records to addObject; styles and blocks are defined before the steps that
 * draw with them.
 */
import { TypeEnum } from '#common/objectTypes.ts'
import type { User } from '../accounts.ts'
import type { Drawings } from '../drawings.ts'
import { drawDetails } from './details.ts'
import { defineAxisName, drawDimensions } from './dimensions.ts'
import { defineFittings } from './fittings.ts'
import { drawFurnishing } from './furnishing.ts'
import { defineNorthArrow, drawNotes } from './notes.ts'
import { defineOpenings, drawOpenings } from './openings.ts'
import { Pen } from './pen.ts'
import { defineTitleBlock, drawSheet } from './sheet.ts'
import { defineStyles } from './styles.ts'
import { drawWalls } from './walls.ts'

/** The drawing that a new server has to show. */
export function drawFloorPlan(drawings: Drawings, owner: User): void {
  drawings.create(owner, { name: 'Sample floor plan' }, (drawing, zeroLayerId) => {
    const pen = new Pen((type, attrs) => drawings.addObject(drawing, TypeEnum[type], attrs))
    // The id of this layer comes from create, so the pen is told of it instead of defining it.
    pen.know('layer', '0', zeroLayerId)
    defineStyles(pen, drawing.id)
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
  })
}
