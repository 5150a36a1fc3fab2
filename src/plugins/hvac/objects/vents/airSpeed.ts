export interface VentFlow {
  /** Cubic metres an hour. */
  ventAirVolume: number
  /** Of a round one the diameter; millimetres. */
  length: number
  width: number
  isCircle: boolean
  /** How much of its face is open. */
  areaCoefficient?: number
}

/** Metres in a second, with two decimals; nothing without air or an opening. */
export function throatSpeed({
  ventAirVolume,
  length,
  width,
  isCircle,
  areaCoefficient = 1,
}: VentFlow): number | undefined {
  const face = isCircle ? Math.PI * (length / 2) ** 2 : length * width
  const speed = ventAirVolume / (face * areaCoefficient * 0.0036)
  return speed > 0 && Number.isFinite(speed) ? Math.round(speed * 100) / 100 : undefined
}
