/*
 * Draws a style of fitting as a small square picture. The strokes of its walls and middle lines
 * become the data of two paths, and their end points give the box that the picture shows.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Stroke } from '#plugins/shared/fittings/outline.ts'
import type { UnitKind } from '../../names.ts'
import { pictureOf } from '../../objects/fittings/pictures.ts'

/** Drawings point upwards, pictures downwards. */
const pathOf = (strokes: readonly Stroke[]): string =>
  strokes
    .map(({ typeName, x1, y1, x2, y2, start, end, radius, isSweep }) =>
      typeName === ObjectNameEnum.Line
        ? `M${x1} ${-y1}L${x2} ${-y2}`
        : `M${start.x} ${-start.y}A${radius} ${radius} 0 0 ${isSweep ? 1 : 0} ${end.x} ${-end.y}`,
    )
    .join('')

/** The picture by which a fitting is chosen, in the colours of the theme. */
export function FittingPicture({ kind, style }: { kind: UnitKind; style: string }) {
  const { walls, middles } = pictureOf(kind, style)
  // An arc is known by its start and counts with its two ends; a line has its ends in x1 to y2.
  const numbers = [...walls, ...middles].flatMap(({ x1, y1, x2, y2, start, end }) =>
    start
      ? [start, end]
      : [
          { x: x1, y: y1 },
          { x: x2, y: y2 },
        ],
  )
  // The y values change their sign here as they do in pathOf(), or the box would miss the paths.
  const [xs, ys] = [numbers.map(({ x }) => x), numbers.map(({ y }) => -y)]
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - left, Math.max(...ys) - top]
  const size = Math.max(width, height) * 1.1
  // The box is a square around the middle of the picture, a tenth larger than its longer side. A
  // fitting 200 wide and 100 high gets a size of 220, with 10 free at the left and 60 at the top.
  const box = [left - (size - width) / 2, top - (size - height) / 2, size, size].map(Math.round).join(' ')
  // Fittings differ in size, but their lines stay equally thick, because the stroke isn't scaled
  // with the box.
  const line = { fill: 'none', vectorEffect: 'non-scaling-stroke' } as const
  return (
    <svg width={50} height={50} viewBox={box} aria-hidden="true">
      <path {...line} d={pathOf(middles)} stroke="var(--accent)" strokeWidth={1} strokeDasharray="4 2" />
      <path {...line} d={pathOf(walls)} stroke="var(--text)" strokeWidth={1.5} />
    </svg>
  )
}
