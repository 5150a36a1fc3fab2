import type { Major } from '#common/protocol/library.ts'
import type { Shape } from '../sample/records.ts'

/** A symbol that comes with the program. What else it says stands in its record as it is. */
export interface LibrarySymbol {
  /** Once in its folder. Its identifier is made of it, so a name that was released stays. */
  name: string
  /** Where parts of the program know the symbol by it. */
  id?: string
  /** Its parts lie on the layers that they name, or on "0". */
  shapes: readonly Shape[]
  description?: string
  [attribute: string]: unknown
}

/** What a file of this folder exports: symbols by the path of their folder, such as "二维门库/平开门". */
export interface SymbolSet {
  major: Major
  folders: Readonly<Record<string, readonly LibrarySymbol[]>>
}

export const symbolSet = (value: SymbolSet): SymbolSet => value
