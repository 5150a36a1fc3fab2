/*
 * Describes the values asked for when vents are placed and turns them into the record of one vent.
 * The fields of a vent itself are widened by those of a row, which show only while the arrangement
 * is a row. Whenever one value changes, linkVent derives the ones that depend on it from the state
 * before the change, so size, count and air volumes stay in step. ventRecord then takes the
 * finished values, works out the throat speed and the scale of the symbol, and drops what concerns
 * only the row or the rotation.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { amount, yesNo } from '#plugins/shared/objects/fields.ts'
import type { Usual } from '../../library/usual.ts'
import { HvacType, VentFolderEnum } from '../../names.ts'
import { throatSpeed } from '../../objects/vents/airSpeed.ts'
import { sideAfter, ventFields, type VentProps, ventScale } from '../../objects/vents/vent.ts'
import { ventSize } from './ventSizes.ts'

export const ArrangementType = { free: 'free', alongLine: 'alongLine' } as const
export type ArrangementType = keyof typeof ArrangementType

export interface VentParams extends Omit<VentProps, 'airDuctId' | 'throatWindSpeed'> {
  symbolId: string
  arrangement: ArrangementType
  /** Degrees. */
  angle: number
  /** Of all vents of a row. */
  totalAirVolume: number
  ventsQuantity: number
  /** Whether a row shows how far each vent reaches. */
  isRehearsalRadius: boolean
  /** Metres. */
  rehearsalRadius: number
}

const isRow = ({ arrangement }: VentParams) => arrangement === ArrangementType.alongLine
/**
 * Relies on the symbol being the first of ventFields: it stays on top and the arrangement comes
 * right after it.
 */
const [symbol, ...values] = ventFields as unknown as readonly ParamField<VentParams>[]

export const placedVentFields: readonly ParamField<VentParams>[] = [
  symbol,
  {
    ...{ field: 'arrangement', message: 'hvac.vent.arrangement', kind: 'select', default: ArrangementType.free },
    options: Object.values(ArrangementType).map((value) => ({ value, message: `hvac.vent.${value}` })),
  },
  { ...amount('totalAirVolume', 'hvac.vent.total', { default: 1000, max: 1e9, unit: 'm³/h' }), when: isRow },
  { ...amount('ventsQuantity', 'word.count', { default: 4, min: 1, max: 1000, step: 1 }), when: isRow },
  ...values,
  amount('angle', 'word.rotation', { min: -360, max: 360, unit: '°' }),
  { ...yesNo('isRehearsalRadius', 'hvac.vent.showRadius'), when: isRow },
  {
    ...amount('rehearsalRadius', 'word.radius', { default: 2, min: 0.1, max: 100, step: 0.1, unit: 'm' }),
    when: (params) => isRow(params) && params.isRehearsalRadius,
  },
]

const other = { length: 'width', width: 'length' } as const

/** One side after the other was changed. */
function otherSide(before: VentParams, field: 'length' | 'width', value: number): number {
  const side = before[other[field]]
  // Both sides of a round vent hold its diameter, so they stay equal whether or not the scale is
  // locked.
  if (before.isCircle) return value
  // With 400×200 locked, a width of 300 gives a length of 600; unlocked, the length stays 400.
  return before.lockScale ? sideAfter(side, before[field], value) : side
}

/**
 * How the other values follow one that was changed in the panel. `name` is that of the chosen symbol, `own` what one
 * that a user made says of itself.
 */
export function linkVent(before: VentParams, field: string, value: unknown, name?: string, own?: Usual): VentParams {
  const next = { ...before, [field]: value }
  if (field === 'symbolId') {
    const usual = own ?? ventSize(name)
    if (!usual) return next
    // The first one keeps the size of last time.
    const { parent = next.parent, isCircle = false } = usual
    // Only the kind and the roundness are taken over. A round vent after 400×200 becomes 400×400,
    // as its width has to equal its length.
    const kept = { parent, isCircle, width: isCircle ? next.length : next.width }
    return { ...next, ...(before.symbolId ? usual : kept) }
  }
  if (field === 'length' || field === 'width') next[other[field]] = otherSide(before, field, Number(value))
  if (field === 'ventAirVolume') {
    // One that stands in the drawing knows of no others.
    if (!isRow(next)) return next.arrangement ? { ...next, totalAirVolume: next.ventAirVolume } : next
    // 3000 m³/h at 700 each is 4.29, so 5 vents. The tiny subtraction keeps a quotient a hair
    // above a whole number from adding a vent, and a volume of zero leaves the count alone.
    if (next.ventAirVolume > 0)
      next.ventsQuantity = Math.max(Math.ceil(next.totalAirVolume / next.ventAirVolume - 1e-9), 1)
  }
  // The total leads here: 3000 over 4 vents gives 750 each, while a free vent takes all of it. The
  // share is rounded to hundredths, so the shares of 1000 over 3 add up to 999.99.
  if (field === 'totalAirVolume' || field === 'ventsQuantity' || field === 'arrangement') {
    const share = next.totalAirVolume / (isRow(next) ? next.ventsQuantity : 1)
    next.ventAirVolume = Math.round(share * 100) / 100
  }
  return next
}

/** What is placed with such values. */
export function ventRecord(params: VentParams) {
  const { symbolId, system, parent = VentFolderEnum.SQUARE, length, height, isCircle = false } = params
  const { withText, textPosition, textDistance, ventAirVolume, areaCoefficient } = params
  const customedProps: VentProps = {
    ...{ system, parent, length, width: isCircle ? length : params.width, height, isCircle, withText, textPosition },
    ...{ textDistance, ventAirVolume, areaCoefficient, lockScale: params.lockScale ?? false },
    throatWindSpeed: throatSpeed({ ...params, isCircle }) ?? 0,
  }
  return { typeName: HvacType.VENT, symbolId, ...ventScale(customedProps), customedProps }
}
