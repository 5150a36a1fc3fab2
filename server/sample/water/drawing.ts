import { defineTextStyle } from '../architecture/building.ts'
import { sample } from '../sample.ts'
import { defineLayers, type Part } from './objects.ts'

/** Each topic stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

export default sample({
  name: 'Sample water supply',
  draw(pen, drawingId) {
    defineLayers(pen, drawingId, [...new Set(parts.flatMap(({ layers }) => layers))])
    defineTextStyle(pen, 'Water')
    for (const part of parts) part.draw(pen)
  },
})
