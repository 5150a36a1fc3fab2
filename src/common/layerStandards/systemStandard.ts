/*
 * Expands short rows into complete layer standards. A row's fifth value is spread last, so it
 * replaces the continuous line or the lineweight -3.
 */
import type { LayerStandard, LayerStandardItem } from '../protocol/standards.ts'

type Row = [funcName: string, name: string, color: string, desc: string, more?: Partial<LayerStandardItem>]

/** A layer standard that every server has and nobody changes. */
export const systemStandard = (id: string, name: string, module: number, rows: Row[]): LayerStandard => ({
  id,
  name,
  type: 'SYSTEM',
  module,
  items: rows.map(([funcName, layer, color, desc, more]) => ({
    funcName,
    name: layer,
    color,
    lineType: 'Continuous',
    lineweight: -3,
    desc,
    ...more,
  })),
})

/**
 * Axis and hidden both set lineType, so of these two the later one spread wins.
 */
export const thick = { lineweight: 50 }
export const axis = { lineType: 'CENTER' }
export const hidden = { lineType: 'DASHED' }
