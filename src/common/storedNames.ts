import type { Texts } from './feature.ts'
import { $intl } from './program/messages.ts'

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

/** Units are written in the letters of the language. */
export const unitNames = storedNames([
  ['mm', 'mm', 'mm', 'мм'],
  ['cm', 'cm', 'cm', 'см'],
  ['dm', 'dm', 'dm', 'дм'],
  ['m', 'm', 'm', 'м'],
  ['km', 'km', 'km', 'км'],
  ['inch', 'inch', 'inch', 'дюйм'],
  ['mm²', 'mm²', 'mm²', 'мм²'],
  ['cm²', 'cm²', 'cm²', 'см²'],
  ['dm²', 'dm²', 'dm²', 'дм²'],
  ['m²', 'm²', 'm²', 'м²'],
  ['km²', 'km²', 'km²', 'км²'],
  ['inch²', 'inch²', 'inch²', 'дюйм²'],
  ['mm³', 'mm³', 'mm³', 'мм³'],
  ['cm³', 'cm³', 'cm³', 'см³'],
  ['m³', 'm³', 'm³', 'м³'],
  ['inch³', 'inch³', 'inch³', 'дюйм³'],
  ['m³/h', 'm³/h', 'm³/h', 'м³/ч'],
  ['L', 'L', 'L', 'л'],
  ['L/s', 'L/s', 'L/s', 'л/с'],
  ['kW', 'kW', 'kW', 'кВт'],
  ['h', 'h', 'h', 'ч'],
  ['d', 'd', 'd', 'сут'],
])
