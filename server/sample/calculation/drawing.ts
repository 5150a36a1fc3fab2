import { sample } from '../sample.ts'
import { drawBook } from './book.ts'

export default sample({
  name: 'Sample calculation 1',
  draw: (pen, drawingId) => drawBook(pen, drawingId, false),
})
