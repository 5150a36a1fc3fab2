import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Texts that the drawing fills in itself, wherever a title block or a block has an attribute with their variable. */
export const SYSTEM_MARKS = [
  { name: 'drawing', intlId: 'systemMark.drawing' },
  { name: 'date', intlId: 'systemMark.date' },
  { name: 'scale', intlId: 'systemMark.scale' },
  { name: 'author', intlId: 'systemMark.author' },
  { name: 'version', intlId: 'systemMark.version' },
] as const

export const systemMarkOf = (name: string) =>
  SYSTEM_MARKS.find((mark) => mark.name.toLowerCase() === name.trim().toLowerCase())

export function systemValues({ attrs, systemVariable }: DbDrawing): Record<string, unknown> {
  return {
    drawing: attrs.name,
    date: String(attrs.lastUpdate ?? '').slice(0, 10),
    scale: `1:${systemVariable.drawingRatio || 1}`,
    author: attrs.owner,
    version: attrs.revision,
  }
}
