import { circle, hatch, line, outline, point, polyline, rectangle, type Shape } from '../../sample/records.ts'
import { box, type Pt } from '../../sample/regions.ts'
import type { LibrarySymbol } from '../symbolSet.ts'

/** What valves are drawn with, in millimetres of paper, along a pipe that runs to the right through the origin. */

export const triangle = (...corners: [Pt, Pt, Pt]) => outline(corners)
export const filled = (shape: Shape) => hatch([shape], { pattern: 'SOLID' })

/** Two triangles that meet in the middle. */
export const halves = [triangle([0, 0], [-2, 1], [-2, -1]), triangle([0, 0], [2, 1], [2, -1])]
export const flanges = [line([-2, -1], [-2, 1]), line([2, -1], [2, 1])]
export const body = rectangle(box(-2, -1, 2, 1))
export const wheel = [line([0, 0], [0, 1.8]), line([-0.8, 1.8], [0.8, 1.8])]
export const spring = polyline([
  [0, 1.2],
  [0, 1.6],
  [-0.5, 1.8],
  [0.5, 2.2],
  [-0.5, 2.6],
  [0.5, 3],
  [0, 3.2],
])
/** Above the body, as wide as it is high. */
export const drive = [line([0, 0], [0, 1.4]), circle([0, 2.2], 0.8)]

export const onPipe = (name: string, shapes: readonly Shape[], half = 2, id?: string): LibrarySymbol => ({
  name,
  shapes,
  ports: [
    { position: point([-half, 0]), connAngle: 180 },
    { position: point([half, 0]), connAngle: 0 },
  ],
  ...(id && { id: `s:29:${id}` }),
})
