import { structureStandard } from '#common/layerStandards/structure.ts'
import { newLayer } from '#server/drawings.ts'
import type { Pen } from '#server/sample/pen.ts'

/** Of what calculation says about columns. */
export const CALCULATED = 'VCS_COLUMN_TEXT'

/** The layers of the structure's own standard, of its tables and of calculated values. */
const layers = [
  ...structureStandard.items,
  { name: 'TAB', color: '7', lineType: 'Continuous', desc: '表格' },
  { name: CALCULATED, color: '3', lineType: 'Continuous', desc: '' },
]

export function defineLayers(pen: Pen, drawingId: string): void {
  for (const { name, color, lineType, desc } of new Map(layers.map((layer) => [layer.name, layer])).values())
    pen.define('layer', name, newLayer(drawingId, { name, color, lineType, lineWeight: -3, desc }))
}

/** The layer for a purpose, as the standard names it. */
export function layerOf(purpose: string): string {
  const item = structureStandard.items.find(({ funcName }) => funcName === purpose)
  if (!item) throw new Error(`No layer is for ${purpose}`)
  return item.name
}

/** What a file in `parts/` draws. Those of one building share the axes; details and tables stand below. */
export type Part = (pen: Pen) => void
