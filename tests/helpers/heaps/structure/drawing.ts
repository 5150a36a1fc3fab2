/*
 * Lays down the layers and a current text style, then runs each part found in `parts/`; a new file
 * there joins in through its default export alone.
 */
import type { Pen } from '#server/sample/pen.ts'
import { defineLayers, type Part } from './objects.ts'

/** Each topic stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

export default function draw(pen: Pen, drawingId: string): void {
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
}
