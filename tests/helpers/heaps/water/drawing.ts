/*
 * Defines the layers that the parts ask for, each once, and the text style that they share, before
 * any part draws, because parts look both up by name.
 */
import { defineTextStyle } from '#server/sample/architecture/building.ts'
import type { Pen } from '#server/sample/pen.ts'
import { defineLayers, type Part } from './objects.ts'

/** Each topic stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

export default function draw(pen: Pen, drawingId: string): void {
  defineLayers(pen, drawingId, [...new Set(parts.flatMap(({ layers }) => layers))])
  defineTextStyle(pen, 'Water')
  for (const part of parts) part.draw(pen)
}
