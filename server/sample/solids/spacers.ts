/*
 * Describes flat spacers as outlines that are pushed up to a thickness, each as a design with one
 * part.
 */
import { arc, chain, corner, polygon, pushUpright, type Outline } from './build.ts'
import type { Design } from './describe.ts'

const spacer = (name: string, outline: Outline, thickness: number): Design => ({
  name,
  parts: [{ name: 'Spacer', body: pushUpright(outline, thickness) }],
})

export const squareSpacer = () => spacer('Square spacer', polygon([0, 0], [40, 0], [40, 25], [0, 25]), 12)

export const trapezoidalSpacer = () => spacer('Trapezoidal spacer', polygon([0, 0], [40, 0], [32, 25], [0, 25]), 12)

/** Its sides run from the ends of the base to where they touch the round top. */
export function triangularSpacer() {
  const [width, height, radius] = [50, 40, 6]
  const [x, y] = [width / 2, height - radius]
  // A side meets the radius at its touching point at a right angle. With 25, 34 and 6 the angles
  // are 81.8° - 53.7°, so the arc starts at about 28°.
  const start = Math.acos(radius / Math.hypot(x, y)) - Math.atan2(y, x)
  return spacer(
    'Triangular spacer',
    chain(corner(0, 0), corner(width, 0), arc(x, y, radius, start, Math.PI - start)),
    15,
  )
}
