import { roundTo } from '#common/numbers/rounding.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { FittingSize } from './wallSide.ts'

/** One that follows the pointer, or along a wall: evenly, each at a clicked distance, side by side. */
export const ArrangeType = { SINGLE: 0, EVENLY: 1, BY_DISTANCE: 2, SIDE_BY_SIDE: 3 } as const
export type ArrangeType = (typeof ArrangeType)[keyof typeof ArrangeType]

export interface FittingParams {
  arrangeType: ArrangeType
  /** Of its symbol. */
  id: string
  /** Along the wall. */
  cleanerLength: number
  /** Away from it. */
  cleanerWidth: number
}

const size = { kind: 'linear-unit', min: 1 } as const

export const fittingFields: readonly ParamField<FittingParams>[] = [
  {
    field: 'arrangeType',
    message: 'arch.fittings.arrangement',
    kind: 'select',
    default: ArrangeType.SINGLE,
    options: ['single', 'evenly', 'byDistance', 'sideBySide'].map((name, value) => ({
      value,
      message: `arch.fittings.${name}`,
    })),
  },
  { ...size, field: 'cleanerLength', message: 'arch.fittings.length', default: 600 },
  { ...size, field: 'cleanerWidth', message: 'arch.fittings.width', default: 450 },
  {
    field: 'id',
    message: 'arch.fittings.symbol',
    kind: 'symbol',
    default: '',
    library: { major: 'arch', folder: '平面洁具' },
  },
]

/** Of a symbol as it was drawn; nothing while the drawing lacks it. */
export function symbolBox(drawing: DbDrawing, symbolId: string): Bbox | undefined {
  if (!drawing.getSymbol(symbolId)) return undefined
  const place = { position: { x: 0, y: 0 }, sx: 1, sy: 1, rotate: 0, symbolId }
  const box = drawing.createTempEntity(ObjectNameEnum.BlockReference, place).bbox()
  return box.maxX > box.minX && box.maxY > box.minY ? box : undefined
}

/** A new symbol has its own size first. */
export function linkFitting(drawing: DbDrawing, params: FittingParams, field: string, value: unknown): FittingParams {
  const next = { ...params, [field]: value }
  const box = field === 'id' && symbolBox(drawing, next.id)
  if (!box) return next
  return {
    ...next,
    cleanerLength: Math.round(box.maxX - box.minX),
    cleanerWidth: Math.round(box.maxY - box.minY),
  }
}

export const scalesOf = ({ cleanerLength, cleanerWidth }: FittingParams, box: Bbox): FittingSize => ({
  box,
  sx: roundTo(cleanerLength / (box.maxX - box.minX), 2),
  sy: roundTo(cleanerWidth / (box.maxY - box.minY), 2),
})
