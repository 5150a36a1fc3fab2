import { Matrix4, Vector3 } from 'three'
import type { SolidTriangulation, TriangulationData, TriangulationRun } from '#common/protocol/solids.ts'
import type { TSolid } from './shapes.ts'

/** Gives the edges and faces of a solid their points, where the solid stands in the model. */
export function initSolidTriPoints(solid: TSolid, triangulation: SolidTriangulation): void {
  // Each list is a column, which is the order in which a matrix keeps its numbers.
  const matrix = new Matrix4()
  if (triangulation.matrix) matrix.fromArray(triangulation.matrix.flat())
  const edges = getEdgesTriPoints(triangulation, matrix)
  const faces = getFacesTriPoints(triangulation, matrix)
  for (const edge of solid.getEdges()) edge.set('points', edges.get(edge.get('id')))
  for (const face of solid.getFaces()) face.set('points', faces.get(face.get('id')))
}

/** Each edge as a chain without repeated points. */
export function getEdgesTriPoints(triangulation: SolidTriangulation, matrix: Matrix4): Map<string, Vector3[]> {
  const chains = pointsOfRuns(triangulation.edges, triangulation.edgeTriangulations[0], matrix)
  for (const [id, points] of chains) {
    const chain: Vector3[] = []
    for (const point of points) if (!chain.some((known) => known.equals(point))) chain.push(point)
    chains.set(id, chain)
  }
  return chains
}

/** The corners of each face's triangles. */
export function getFacesTriPoints(triangulation: SolidTriangulation, matrix: Matrix4): Map<string, Vector3[]> {
  const { faces, triangulations } = triangulation
  return new Map(faces.flatMap((group, i) => [...pointsOfRuns(group, triangulations[i], matrix)]))
}

function pointsOfRuns(
  runs: readonly TriangulationRun[],
  data: TriangulationData | undefined,
  matrix: Matrix4,
): Map<string, Vector3[]> {
  const { points, triangles } = data ?? { points: [], triangles: [] }
  let offset = 0
  return new Map(
    runs.map(({ id, count }) => {
      const numbers = triangles.slice(offset, (offset += count))
      return [id, numbers.map((number) => new Vector3().fromArray(points, 3 * number).applyMatrix4(matrix))]
    }),
  )
}
