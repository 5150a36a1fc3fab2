import { type BufferGeometry, EdgesGeometry } from 'three'

/** Degrees between two triangles from which on one sees an edge; round faces have less between theirs. */
const SHARP = 25

/** Looking for the edges of more would keep the page busy for seconds. */
const MOST_TRIANGLES = 1_000_000

/** Points closer than a thousandth of a thousandth of the whole are one. */
const SIZE = 100

/** Pairs of points: borders, and where the triangles of a file meet at an angle. */
export function sharpEdges(geometry: BufferGeometry): BufferGeometry | undefined {
  const points = geometry.getAttribute('position')
  if ((geometry.index ?? points).count > 3 * MOST_TRIANGLES) return undefined
  if (!geometry.boundingSphere) geometry.computeBoundingSphere()
  const scale = SIZE / (geometry.boundingSphere?.radius || SIZE)
  const scaled = geometry.clone().scale(scale, scale, scale)
  const edges = new EdgesGeometry(scaled, SHARP).scale(1 / scale, 1 / scale, 1 / scale)
  return edges.getAttribute('position').count ? edges : undefined
}
