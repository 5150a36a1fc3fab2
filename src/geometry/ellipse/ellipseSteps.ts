const STEPS = 150
const MAX_HALVINGS = 300

/** Length of the ellipse with semi-axes `a` and `b` between two eccentric angles, in whichever order. */
export function countEllipseArcLength(startAngle: number, endAngle: number, a: number, b: number): number {
  const step = (endAngle - startAngle) / STEPS
  const speed = (u: number) => Math.hypot(a * Math.sin(u), b * Math.cos(u))
  let sum = 0
  for (let i = 0; i < STEPS; i++) sum += speed(startAngle + (i + 0.5) * step)
  // What the middles of the steps miss is nearly all due to the change of speed from end to end.
  const change = (u: number) => ((a - b) * (a + b) * Math.sin(2 * u)) / 2 / (speed(u) || Infinity)
  return Math.abs(sum * step + ((change(endAngle) - change(startAngle)) * step * step) / 24)
}

/** Halves a range of eccentric angles until the length from the base angle is right. */
function search(
  lengthTo: (angle: number) => number,
  [start, middle, end]: [number, number, number],
  targetLength: number,
  countNum: number,
  growsUpwards: boolean,
): number {
  for (let count = (countNum || 0) + 1; ; count++) {
    const length = lengthTo(middle)
    if (Number.isNaN(length)) return end
    if (Math.abs(length - targetLength) <= 1e-9 * targetLength || count > MAX_HALVINGS) return middle
    if (length > targetLength === growsUpwards) end = middle
    else start = middle
    middle = (start + end) / 2
  }
}

/** The eccentric angle at `targetLength` counter-clockwise from the base angle. */
export function getSuitableAngleInEllipseArc(
  baseAngle: number,
  startAngle: number,
  midAngle: number,
  endAngle: number,
  a: number,
  b: number,
  targetLength: number,
  countNum = 0,
): number {
  const lengthTo = (angle: number) => countEllipseArcLength(baseAngle, angle, a, b)
  return search(lengthTo, [startAngle, midAngle, endAngle], targetLength, countNum, true)
}

/** The eccentric angle at `targetLength` clockwise from the base angle. */
export function getSuitableAngleInEllipseArcReverse(
  baseAngle: number,
  startAngle: number,
  midAngle: number,
  endAngle: number,
  a: number,
  b: number,
  targetLength: number,
  countNum = 0,
): number {
  const lengthTo = (angle: number) => countEllipseArcLength(angle, baseAngle, a, b)
  return search(lengthTo, [startAngle, midAngle, endAngle], targetLength, countNum, false)
}
