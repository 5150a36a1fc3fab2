import { type BufferGeometry, EdgesGeometry } from 'three'

/** Degrees between two triangles from which on one sees an edge; round faces have less between theirs. */
const SHARP = 25

/** Looking for the edges of more would keep the page busy for seconds. */
const MOST_TRIANGLES = 1_000_000

/** Points closer than a thousandth of a thousandth of the whole are one. */
const SIZE = 100

/** The edges of everything that a file holds, or of nothing when it is too much. */
export function edgesOfAll(geometries: Iterable<BufferGeometry>): Map<BufferGeometry, BufferGeometry> {
  const all = [...new Set(geometries)]
  const corners = all.reduce((sum, { index, attributes }) => sum + (index ?? attributes.position).count, 0)
  if (corners > 3 * MOST_TRIANGLES) return new Map()
  return new Map(
    all.flatMap((geometry) => {
      const edges = sharpEdges(geometry)
      return edges ? [[geometry, edges] as const] : []
    }),
  )
}

/** Pairs of points: borders, and where triangles meet at an angle. */
export function sharpEdges(geometry: BufferGeometry): BufferGeometry | undefined {
  if (!geometry.boundingSphere) geometry.computeBoundingSphere()
  const scale = SIZE / (geometry.boundingSphere?.radius || SIZE)
  const scaled = geometry.clone().scale(scale, scale, scale)
  const edges = new EdgesGeometry(scaled, SHARP).scale(1 / scale, 1 / scale, 1 / scale)
  return edges.getAttribute('position').count ? edges : undefined
}
