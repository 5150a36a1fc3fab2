/*
 * Formats a drawing area in square metres with two decimals, with or without the unit.
 */
import type { UnitsEnum } from '#common/numbers/linearUnits.ts'
import { inSquareMetres } from '../../../shared/units.ts'

export const toAreaStr = (area: number, insertUnits?: UnitsEnum, showUnit = true): string =>
  `${inSquareMetres({ systemVariable: { insertUnits } }, area).toFixed(2)}${showUnit ? 'm²' : ''}`
