import { drawBook } from '../calculation/book.ts'
import { sample } from '../sample.ts'

export default sample({
  name: 'Sample calculation 2, later',
  draw: (pen, drawingId) => drawBook(pen, drawingId, true),
})
