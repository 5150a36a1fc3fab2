import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { symbolBox } from '../fittings/fittingParams.ts'
import type { RowLook } from './parkingRow.ts'

/** What the car in a bay is called in the library. */
export const CAR = '小汽车'

export function carLook(drawing: DbDrawing, carSymbolId?: string): Omit<RowLook, 'drawingRatio'> {
  const box = carSymbolId ? symbolBox(drawing, carSymbolId) : undefined
  return { carSymbolId, carLength: box && box.maxY - box.minY }
}
