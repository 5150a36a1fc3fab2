export const toRadian = (degrees: number): number => (degrees * Math.PI) / 180

/** Degrees that were typed come back as they were: 30° would be 29.999999999999996. */
export function toDegree(radians: number): number {
  const degrees = (radians * 180) / Math.PI
  const typed = Math.round(degrees * 1e6) / 1e6
  return Math.abs(degrees - typed) < 1e-12 ? typed + 0 : degrees
}

/** The same angle from 0 to below a whole turn. */
export function withinTurn(angle: number, turn: number): number {
  if (angle >= 0 && angle < turn) return angle + 0
  const rest = angle % turn
  const wrapped = rest < 0 ? rest + turn : rest
  // A tiny negative angle is rounded up to the whole turn.
  return wrapped === turn ? 0 : wrapped + 0
}

export const normalizeDegrees = (angle: number): number => withinTurn(angle, 360)
