/*
 * Turns a gradient and the box it fills into stops from 0 to 1 and a matrix that leads from their
 * own frame to the paper. The kind is picked by pieces of the type's name: a radial shading for
 * SPHERICAL, a linear one for the rest. Each branch first sizes its frame to the box, then the
 * shared last step moves it to the box's corner and on to the paper.
 */
import type { GradientRecord } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import { areaColor } from './ink.ts'
import type { Shading } from './surface.ts'

type Stops = Shading['stops']

const evenly = (colors: readonly string[], from = 0, to = 1): Stops =>
  colors.map((color, i) => ({ at: from + ((to - from) * i) / (colors.length - 1), color }))
const backwards = (stops: Stops): Stops => stops.map(({ at, color }) => ({ at: 1 - at, color })).reverse()
/** From the middle to both sides. */
const bothWays = (colors: readonly string[]): Stops => [
  ...evenly([...colors].reverse(), 0, 0.5),
  ...evenly(colors, 0.5, 1).slice(1),
]

/** The colours of a filling over its box. Radial ones reach its corners. */
export function shadingOf({ type, colors }: GradientRecord, box: Bbox, to: MatrixRecord, cover: number): Shading {
  const known = colors.map(areaColor)
  // A single colour is doubled because evenly divides by the count less one, which would be 0
  // here.
  const list = known.length > 1 ? known : [known[0] ?? '#ffffff', known[0] ?? '#ffffff']
  const name = type.toUpperCase()
  const isInverse = name.startsWith('INV')
  const width = box.maxX - box.minX || 1
  const height = box.maxY - box.minY || 1
  const frame = (matrix: Matrix): MatrixRecord => matrix.translate(box.minX, box.minY).prepend(to)
  if (name.includes('SPHERICAL')) {
    const stops = isInverse ? evenly(list) : backwards(evenly(list))
    const isHalf = name.includes('HEMI')
    // Distance from centre to corner in box sizes: √(0.5² + 0.5²) from the middle, √(0.5² + 1²) =
    // √5 / 2 from the middle of an edge.
    const reach = isHalf ? Math.sqrt(5) / 2 : Math.SQRT1_2
    const matrix = new Matrix().scale(width * reach, height * reach).translate(width / 2, isHalf ? 0 : height / 2)
    return { kind: 'radial', stops, frame: frame(matrix), cover }
  }
  if (name.includes('CURVED')) {
    const stops = isInverse ? evenly(list) : backwards(evenly(list))
    return { kind: 'linear', stops, frame: frame(new Matrix().scale(height, width).rotate(Math.PI / 2)), cover }
  }
  const stops = name.includes('CYLINDER') ? bothWays(isInverse ? list : [...list].reverse()) : evenly(list)
  return { kind: 'linear', stops, frame: frame(new Matrix().scale(width, height)), cover }
}
