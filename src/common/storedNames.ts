import type { Texts } from './feature.ts'
import { $intl } from './messages.ts'

/**
 * The program's own types, symbols and folders are stored by one name everywhere, and shown in the user's language.
 * Names that users gave stay as they are.
 */

type Row = readonly [stored: string, en: string, tw: string, ru: string]

const idOf = (name: string) => `name.${name}`

/** Among the messages of a feature. */
export const storedNames = (rows: readonly Row[]): Record<string, Texts> =>
  Object.fromEntries(rows.map(([cn, en, tw, ru]) => [idOf(cn), { en, cn, tw, ru }]))

/** For lists that take a message where there is one. */
export const messageOfName = (name: string): string | undefined =>
  idOf(name) in $intl.messages ? idOf(name) : undefined

export const shownName = (name: string): string => $intl.messages[idOf(name)] || name
