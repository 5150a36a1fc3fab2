import { sample } from '../sample.ts'
import { defineLayers, type Part } from './objects.ts'

/** Each topic stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

export default sample({
  key: 'structure',
  name: 'Sample structure',
  shown: {
    en: ['Structure', 'Columns, beams, reinforcement'],
    cn: ['结构', '柱、梁、配筋'],
    tw: ['結構', '柱、梁、配筋'],
    ru: ['Конструкции', 'Колонны, балки, армирование'],
  },
  draw(pen, drawingId) {
    defineLayers(pen, drawingId)
    pen.define('textStyle', 'Structure', {
      standard: true,
      current: true,
      fileName: 'arial',
      bigFontFileName: 'simsun',
      textSize: 0,
      widthFactor: 1,
    })
    for (const draw of parts) draw(pen)
  },
})
