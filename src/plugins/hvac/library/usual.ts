import type { DbObject } from '#database/core/objects/object.ts'
import type { VentFolder } from '../names.ts'

/** What a symbol that users made says of what is drawn with it: its kind, and its size when it was drawn. */
export interface Usual {
  /** The kind of a vent. */
  parent?: VentFolder
  isCircle?: boolean
  /** By which a cap is known. */
  name?: string
  length: number
  width: number
}

/** Nothing for symbols that come with the program. */
export function usualOf(symbol: DbObject | undefined): Usual | undefined {
  const usual = symbol?.attrs.usual as Usual | undefined
  return usual && usual.length > 0 && usual.width > 0 ? usual : undefined
}

/** The name of a damper or cap drawn with the symbol. */
export const valveName = (symbol: DbObject | undefined): string =>
  usualOf(symbol)?.name ?? (symbol?.attrs.description as string | undefined) ?? ''
