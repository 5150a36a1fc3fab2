import { type UnitShape, UnitShapeEnum } from '../../names.ts'

/** Kilograms of a cubic metre. */
const DENSITY = 1.212

/** "m^3/h" and its like: how much of a cubic metre, and in how many seconds. */
function unitOf(text: string): { size: number; isHourly: boolean } {
  const [quantity, time] = text.split('/')
  return { size: quantity === 'm^3' ? 1 : quantity === 'Kg' ? 1 / DENSITY : 1 / 1000, isHourly: time === 'h' }
}

/** A volume of air in another unit; without one in cubic metres, for the same time. */
export function getAirVolume(unit: string, airVolume: number, target?: string): number {
  const from = unitOf(unit)
  const volume = airVolume * from.size
  if (!target) return volume
  const [quantity] = target.split('/')
  const to = unitOf(target)
  const size = quantity === 'Kg' || quantity === 'L' ? to.size : 1
  const perTime = from.isHourly === to.isHourly ? 1 : to.isHourly ? 3600 : 1 / 3600
  return (volume / size) * perTime
}

export interface AirFlow {
  airVolume: number
  airUnit: string
  crossSectionType: UnitShape
  width: number
  height?: number
}

/** Metres in a second; nothing without air or a section. */
export function calculateAirSpeed({
  airVolume,
  airUnit,
  crossSectionType,
  width,
  height = 0,
}: AirFlow): number | undefined {
  const area = crossSectionType === UnitShapeEnum.circle ? (Math.PI * width * width) / 4 : width * height
  const speed = getAirVolume(airUnit, airVolume, 'm^3/s') / (area / 1e6)
  return speed > 0 && Number.isFinite(speed) ? speed : undefined
}
