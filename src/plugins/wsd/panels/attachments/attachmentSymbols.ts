import type { PreviewItem } from '#database/library/symbolLibrary.ts'

export interface Named {
  id: string
  description?: string
}

/** What can be placed, and how it is shown in system diagrams. */
export interface AttachmentSymbols<T extends Named = PreviewItem> {
  planes: readonly T[]
  /** The system symbol that comes with a plane symbol. */
  systemOf(plane: Named, chosen?: string): string | undefined
  /** Those that may take its place. */
  offered(plane: Named, chosen?: string): readonly T[]
}

export interface ChosenSymbols {
  symbolId: string
  sysId?: string
}

/** Those used last, as far as the library still has them. Without any plane symbol there is nothing to choose. */
export function symbolsAtOpening(symbols: AttachmentSymbols<Named>, last: ChosenSymbols): ChosenSymbols | undefined {
  const { planes } = symbols
  const known = planes.find(({ id }) => id === last.symbolId)
  const plane = known ?? planes.at(0)
  if (!plane) return undefined
  const isKept = known && symbols.offered(known, last.sysId).some(({ id }) => id === last.sysId)
  return { symbolId: plane.id, sysId: isKept ? last.sysId : symbols.systemOf(plane) }
}
