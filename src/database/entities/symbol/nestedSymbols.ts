import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

export interface SymbolSource {
  /** The records of library symbols, as many as there are. */
  fetch(ids: string[]): Promise<ObjectAttrs[]>
  /** The symbols that a record uses. */
  idsIn(record: ObjectAttrs): string[]
}

/** Adds symbols that the drawing lacks, with everything that they use in turn. */
export async function addSymbolRecords(
  drawing: DbDrawing,
  records: readonly ObjectAttrs[],
  source: SymbolSource,
): Promise<void> {
  const missing = records.filter(({ id }) => !drawing.getSymbol(id))
  if (!missing.length) return
  const symbols = missing.map((record) => drawing.addSymbol(record.id as string, record))
  // What they show was not there when they were made.
  if (await processNestedSymbols(drawing, missing, source))
    for (const symbol of symbols) (symbol as { rebuild?(): void } | undefined)?.rebuild?.()
}

/** Loads the fonts of symbols and whatever symbols they use; answers whether they use any. */
export async function processNestedSymbols(
  drawing: DbDrawing,
  records: readonly ObjectAttrs[],
  source: SymbolSource,
): Promise<boolean> {
  const fonts = drawing.fontStore as { updateDrawingFont?(record: ObjectAttrs, isFromRoot: boolean): Promise<void> }
  await Promise.all(records.map((record) => fonts?.updateDrawingFont?.(record, false)))
  const nested = new Set(records.flatMap((record) => source.idsIn(record)))
  const missing = [...nested].filter((id) => !drawing.getSymbol(id))
  if (missing.length) await addSymbolRecords(drawing, await source.fetch(missing), source)
  return nested.size > 0
}
