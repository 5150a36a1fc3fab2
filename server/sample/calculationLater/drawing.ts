/*
 * Draws the same book with isLater true, so every third position, from the first on, asks for 1.25
 * times as much.
 */
import { drawBook } from '../calculation/book.ts'
import { sample } from '../sample.ts'

export default sample({
  key: 'calculationLater',
  name: 'Sample calculation 2, later',
  shown: {
    en: ['Calculation book, later', 'To be merged with the first'],
    cn: ['计算书（后续）', '与第一份合并'],
    tw: ['計算書（後續）', '與第一份合併'],
    ru: ['Расчёт, позднее', 'Для слияния с первым'],
  },
  draw: (pen, drawingId) => drawBook(pen, drawingId, true),
})
