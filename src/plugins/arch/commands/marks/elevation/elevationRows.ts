import type { ElevationRow } from '../../../objects/annotation/elevation/values.ts'

/** "3F" becomes "4F" a storey higher. */
const floorAbove = (name: string, by: number): string => name.replace(/\d+/, (number) => String(Number(number) + by))

/** From the lowest storey up, each as high as the one below it. */
export function rowsFrom(
  elevation: string,
  { count, floorHeight, floor, fixed }: { count: number; floorHeight: number; floor: string; fixed: number },
): ElevationRow[] {
  return Array.from({ length: count }, (_, i) => ({
    elevation: i ? (Number(elevation) + (i * floorHeight) / 1000).toFixed(fixed) : elevation,
    floor: floorAbove(floor, i),
  }))
}
