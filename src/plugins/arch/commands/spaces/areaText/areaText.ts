import { UnitsEnum } from '#common/numbers/linearUnits.ts'

/** Square drawing units in a square metre. Without a unit of its own a drawing counts in millimetres. */
const inSquareMetre: Partial<Record<UnitsEnum, number>> = { [UnitsEnum.Centimeters]: 1e4, [UnitsEnum.Meters]: 1 }

export const toAreaStr = (area: number, insertUnits?: UnitsEnum, showUnit = true): string =>
  `${(area / (inSquareMetre[insertUnits ?? UnitsEnum.Undefined] ?? 1e6)).toFixed(2)}${showUnit ? 'm²' : ''}`
