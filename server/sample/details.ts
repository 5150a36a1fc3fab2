import { chain } from './dimensions.ts'
import type { Pen } from './pen.ts'
import { text } from './records.ts'

/** What only the detail of the bathroom shows: its sizes and where the fittings stand. */
export function drawDetails(pen: Pen): void {
  const style = 'Detail 1:20'
  const across = [3420, 4170, 4620, 5500, 6120]
  const along = [6240, 8280]
  pen.draw(
    'Details',
    chain(pen, { style, isLevel: true, stops: across, from: 7640, at: 7600 }),
    chain(pen, { style, isLevel: false, stops: along, from: 6010, at: 6050 }),
    text([4520, 6340], 50, 'Ceramic tiles\n300 × 300', { align: 'middle', edge: 2 }),
  )
}
