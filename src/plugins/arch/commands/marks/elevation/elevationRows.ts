import type { ElevationRow } from '../../../objects/annotation/elevation/values.ts'
import { written } from './absolute.ts'

/** Which storeys a mark names. */
export interface Storeys {
  floors: number
  floorHeight: number
  /** An example whose number is that of the storey, or "none". */
  floorNumStyle: string
  startFloorNum: number
  /** Elevations are typed, not measured. */
  manualInput: boolean
  fixed: number
  /** What somebody has written there, the highest storey first. */
  rows: readonly ElevationRow[]
}

export const NO_NAMES = 'none'
export const floorNumStyles = [NO_NAMES, '1F', 'F1', '1层', '1楼', 'L1'] as const

const DIGITS = /\d+/
const floorName = (style: string, number: number): string =>
  style === NO_NAMES ? '' : style.replace(DIGITS, String(number))
/** "3F" becomes "4F" a storey higher. */
const floorAbove = (name: string): string => name.replace(DIGITS, (number) => String(Number(number) + 1))

/** The highest storey first, as in the drawing. `elevation` is that of the lowest one. */
export function storeyRows(elevation: string, storeys: Storeys): ElevationRow[] {
  const { floors, floorHeight, floorNumStyle, startFloorNum, manualInput, fixed, rows } = storeys
  const lowest = Number(elevation) || 0
  const row = (_: unknown, i: number): ElevationRow => {
    const own = rows.at(-1 - i)
    const above = (manualInput && own?.elevation) || written(lowest + (i * floorHeight) / 1000, fixed)
    return { elevation: i ? above : elevation, floor: own?.floor ?? floorName(floorNumStyle, startFloorNum + i) }
  }
  return Array.from({ length: floors }, row).toReversed()
}

export const withoutElevations = (rows: readonly ElevationRow[]): ElevationRow[] => rows.map(({ floor }) => ({ floor }))

/** With one more storey on top, as high as the one below it. */
export function withStorey([top = {}, next, ...others]: readonly ElevationRow[]): ElevationRow[] {
  const elevation = Number(top.elevation) || 0
  const height = next ? elevation - (Number(next.elevation) || 0) : 3
  const decimals = top.elevation?.split('.')[1]?.length ?? 0
  const added = { elevation: (elevation + height).toFixed(decimals), floor: floorAbove(top.floor ?? '') }
  return [added, top, ...(next ? [next] : []), ...others]
}
