import { convertUnits, UnitsEnum } from '#common/numbers/linearUnits.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

type InUnits = Pick<DbDrawing, 'systemVariable'>

/** So many drawing units. Without a unit of its own a drawing counts in millimetres. */
export const millimetres = ({ systemVariable: { insertUnits } }: InUnits, length: number): number =>
  insertUnits ? convertUnits(length, UnitsEnum.Millimeters, insertUnits) : length

export const squareMetre = (drawing: InUnits): number => millimetres(drawing, 1000) ** 2

/** As areas are written: to two decimals. */
export const inSquareMetres = (drawing: InUnits, area = 0): number => Number((area / squareMetre(drawing)).toFixed(2))
