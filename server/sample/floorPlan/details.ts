import { chain } from './dimensions.ts'
import { bathtub } from './fittings.ts'
import { bathroom } from './furnishing.ts'
import type { Pen } from '../pen.ts'
import { text } from '../records.ts'

/** What only the detail of the bathroom shows: its sizes and where the fittings stand. */
export function drawDetails(pen: Pen): void {
  const { floor, toilet, basin } = bathroom
  const style = 'Detail 1:20'
  const across = [floor.x[0], floor.x[0] + bathtub.depth, toilet, basin, floor.x[1]]
  pen.draw(
    'Details',
    chain(pen, { style, isLevel: true, stops: across, from: 7640, at: 7600 }),
    chain(pen, { style, isLevel: false, stops: floor.y, from: 6010, at: 6050 }),
    text([4520, 6340], 50, 'Ceramic tiles\n300 × 300', { align: 'middle', edge: 2 }),
  )
}
