/*
 * Turns the closed outlines of a cut into one flat body. Each outline is first moved onto the
 * surfaces it came from, then flattened to a ring of points, filled with triangles and measured
 * edge by edge. Faces and edges of all regions index one shared list of points, so every index is
 * shifted by where its ring begins.
 */
import earcut from 'earcut'
import type { MeasureData, StructureNode } from '#common/protocol/models.ts'
import type { TriangulationRun } from '#common/protocol/solids.ts'
import type { ColorIndex } from '#viewer3d/model/meshData.ts'
import { exactOutline, surfaceOf } from './exactOutlines.ts'
import { type Region, ringOf, signedArea } from './outlines.ts'
import type { Sheet } from './sheet.ts'
import { type Edge, edgeRecord, measureStretch, plain } from './stretches.ts'

/** What was cut out of one part, as a body without depth: faces and edges with their measures below it. */
export function describeCut(
  id: string,
  regions: readonly Region[],
  sheet: Sheet,
  recordOf: (face: ColorIndex) => MeasureData | undefined,
): StructureNode {
  const points: number[] = []
  const triangles: number[] = []
  const lines: number[] = []
  // Runs store a count of indices and no offset, so they have to be in the order in which
  // triangles and lines were filled.
  const runs: Record<'faces' | 'edges', TriangulationRun[]> = { faces: [], edges: [] }
  const subShapes: StructureNode[] = []

  /** The edges of an outline whose points begin at `start`. */
  const addEdges = (edges: readonly Edge[], start: number, count: number) => {
    let at = 0
    for (const edge of edges) {
      const end = at + edge.points.length - 1
      const before = lines.length
      // A straight edge becomes a single line past its inner points, a curve one line per pair of
      // points. The remainder closes the ring: with 6 points the last line runs from 5 to 0.
      const step = edge.kind === 'line' ? end - at : 1
      for (; at < end; at += step) lines.push(start + at, start + ((at + step) % count))
      const edgeId = `${id}-edge-${runs.edges.length}`
      runs.edges.push({ id: edgeId, count: lines.length - before })
      subShapes.push({ ...edgeRecord(edge, sheet), id: edgeId, occId: edgeId, type: edge.kind })
    }
  }

  for (const { outer, holes } of regions) {
    const cut = [outer, ...holes].map((outline) => {
      // Records and surfaces keep the order of the stretches, since they are looked up by the same
      // index below.
      const records = outline.map(({ face }) => face && recordOf(face))
      const surfaces = records.map(surfaceOf)
      return { outline: exactOutline(outline, sheet, surfaces), records, surfaces }
    })
    const outlines = cut.map(({ outline }) => outline)
    const rings = outlines.map(ringOf)
    const first = points.length / 3
    const starts: number[] = []
    for (const ring of rings) {
      starts.push(points.length / 3 - first)
      for (const spot of ring) points.push(...sheet.pointOf(spot).toArray())
    }
    // The first start is that of the outer ring, and earcut wants only those of holes. Its corners
    // count from this region's first point.
    const filled = earcut(rings.flat(2), starts.slice(1))
    for (const corner of filled) triangles.push(first + corner)
    const edges = cut.map(({ outline, records, surfaces }) =>
      outline.map((stretch, i) => measureStretch(stretch, sheet, records[i], surfaces[i])),
    )
    for (const [i, all] of edges.entries()) addEdges(all, first + starts[i], rings[i].length)
    // Bulges are added before the sign is dropped, so they must follow the ring's direction.
    const areas = edges.map((all, i) => Math.abs(signedArea(rings[i]) + all.reduce((sum, { bulge }) => sum + bulge, 0)))
    const girths = edges.map((all) => all.reduce((sum, { length }) => sum + length, 0))
    const rest = (values: readonly number[]) => values.slice(1).reduce((sum, value) => sum + value, 0)
    const faceId = `${id}-face-${runs.faces.length}`
    const center = plain(sheet.pointOf(rings[0][0]))
    runs.faces.push({ id: faceId, count: filled.length })
    subShapes.push({
      ...{ id: faceId, occId: faceId, type: 'plane' },
      ...{ center, loc: center, vDir: plain(sheet.plane.normal.clone().negate()) },
      ...{ totalArea: areas[0] - rest(areas), outerGirth: girths[0], innerGirth: rest(girths) },
    })
  }
  return {
    ...{ id, occId: id, type: 'tSolid', subShapes },
    ...{ faces: [runs.faces], triangulations: [{ points, triangles }] },
    ...{ edges: runs.edges, edgeTriangulations: [{ points, triangles: lines }] },
  }
}
