import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'

/** What was used last may come from another drawing. Without a connection the panel says that it is missing. */
export function fetchSymbol(drawing: DbDrawing, id: string | undefined, show: () => void): void {
  if (!id || drawing.getSymbol(id)) return
  loadSymbols(drawing, [id]).then(show, (error) => console.warn('The symbol could not be loaded', error))
}
