import type { BarParams } from '../../../settings/defaults.ts'
import { barDiameters, diameterAreaRecord, getDiameterByArea, getSymbolByType } from '../../bars/grades.ts'
import { barsAround, type ColumnInfo, valueOf } from '../records.ts'

/** How many bars a section has: upright along its sides, level along the others. */
export interface BarCount {
  /** Along the left side, those in the corners included. */
  m: number
  /** Along the lower one. */
  n: number
  /** All bars of a round section. */
  around?: number
}

export interface ChosenBars {
  corner: number
  /** Between the corners, along the sides B and H. */
  alongB?: number
  alongH?: number
  /** Of the steel. */
  sign: string
  /** As "4Φ22+8Φ18". */
  text: string
}

const LEAST_BAR = 12
const areaOf = (diameter: number): number => diameterAreaRecord[String(diameter)]
const thickEnough = (area: number): number | undefined => {
  const diameter = getDiameterByArea(area)
  return diameter && Math.max(diameter, LEAST_BAR)
}

/** Nothing when a bar would have to be thicker than there are any. */
export function chooseBars(
  column: ColumnInfo & { around?: number },
  { m, n, around }: BarCount,
  { reinforcementGrade }: Pick<BarParams, 'reinforcementGrade'>,
): ChosenBars | undefined {
  const [B, H, corner] = (['barB', 'barH', 'filletBar'] as const).map((key) => valueOf(column, key))
  const sign = getSymbolByType(reinforcementGrade)
  if (around) {
    const diameter = thickEnough(Math.max((column.around ?? barsAround(column)) / around, corner))
    return diameter ? { corner: diameter, sign, text: `${around}${sign}${diameter}` } : undefined
  }
  // Without bars between them the corners carry everything.
  const alone = Math.max(n > 2 ? 0 : B / 2, m > 2 ? 0 : H / 2)
  const first = thickEnough(Math.max(corner, alone))
  if (!first) return undefined
  const between = (needed: number, count: number) =>
    count > 2 ? thickEnough((needed - 2 * areaOf(first)) / (count - 2)) : 0
  const [alongB, alongH] = [between(B, n), between(H, m)]
  if (alongB === undefined || alongH === undefined) return undefined
  const counts = new Map([[first, 4]])
  for (const [diameter, count] of [
    [alongB, 2 * (n - 2)],
    [alongH, 2 * (m - 2)],
  ])
    if (diameter) counts.set(diameter, (counts.get(diameter) ?? 0) + count)
  const text = [...counts].map(([diameter, count]) => `${count}${sign}${diameter}`).join('+')
  return { corner: first, sign, text, ...(alongB && { alongB }), ...(alongH && { alongH }) }
}

const [CLOSE, WIDE] = [100, 200]

/**
 * The thinnest with a leg for each bar of a side that is strong enough at both spacings, and in the joint, where they stand
 * close; nothing when none is.
 */
export function chooseStirrup(
  column: ColumnInfo,
  { m, n, around }: BarCount,
  { stirrupDiameterList, stirrupDiameter, stirrupGradeL, stirrupGradeH }: BarParams,
): string | undefined {
  const legs = around ? 2 : Math.min(m, n)
  const close = Math.max(valueOf(column, 'miJin'), valueOf(column, 'SC_hoop'))
  const needed = Math.max(close, (valueOf(column, 'shuJin') * WIDE) / CLOSE) / legs
  const diameters = stirrupDiameterList.split(' ').map(Number)
  const diameter = barDiameters.find((one) => diameters.includes(one) && areaOf(one) >= needed)
  if (!diameter) return undefined
  return `${getSymbolByType(diameter >= stirrupDiameter ? stirrupGradeH : stirrupGradeL)}${diameter}@${CLOSE}/${WIDE}`
}
