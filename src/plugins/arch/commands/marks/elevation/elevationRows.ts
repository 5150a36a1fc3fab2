import type { ElevationRow } from '../../../objects/annotation/elevation/values.ts'

/** "3F" becomes "4F" a storey higher. */
export const floorAbove = (name: string, by = 1): string => name.replace(/\d+/, (number) => String(Number(number) + by))

/** From the lowest storey up, each as high as the one below it. */
export function rowsFrom(
  elevation: string,
  { count, floorHeight, floor, fixed }: { count: number; floorHeight: number; floor: string; fixed: number },
): ElevationRow[] {
  const lowest = Number(elevation) || 0
  return Array.from({ length: count }, (_, i) => ({
    elevation: i ? (lowest + (i * floorHeight) / 1000).toFixed(fixed) : elevation,
    floor: floorAbove(floor, i),
  }))
}

/** With one more storey on top, as high as the one below it. */
export function withStorey([top = {}, next, ...others]: readonly ElevationRow[]): ElevationRow[] {
  const elevation = Number(top.elevation) || 0
  const height = next ? elevation - (Number(next.elevation) || 0) : 3
  const decimals = top.elevation?.split('.')[1]?.length ?? 0
  const added = { elevation: (elevation + height).toFixed(decimals), floor: floorAbove(top.floor ?? '') }
  return [added, top, ...(next ? [next] : []), ...others]
}
