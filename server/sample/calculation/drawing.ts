/*
 * Describes the first calculation sample: drawBook gets false for isLater, so all columns and
 * beams keep their usual values.
 */
import { sample } from '../sample.ts'
import { drawBook } from './book.ts'

export default sample({
  key: 'calculation',
  name: 'Sample calculation 1',
  shown: {
    en: ['Calculation book', 'Reinforcement of columns'],
    cn: ['计算书', '柱配筋'],
    tw: ['計算書', '柱配筋'],
    ru: ['Расчёт', 'Армирование колонн'],
  },
  draw: (pen, drawingId) => drawBook(pen, drawingId, false),
})
