import { defineTextStyle } from '../architecture/building.ts'
import { sample } from '../sample.ts'
import { defineLayers, type Part } from './objects.ts'

/** Each topic stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

export default sample({
  key: 'water',
  name: 'Sample water supply',
  shown: {
    en: ['Water supply', 'Pipes, valves, standpipes'],
    cn: ['给排水', '管道、阀门、立管'],
    tw: ['給排水', '管道、閥門、立管'],
    ru: ['Водоснабжение', 'Трубы, арматура, стояки'],
  },
  draw(pen, drawingId) {
    defineLayers(pen, drawingId, [...new Set(parts.flatMap(({ layers }) => layers))])
    defineTextStyle(pen, 'Water')
    for (const part of parts) part.draw(pen)
  },
})
