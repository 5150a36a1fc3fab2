/*
 * Joins the outer edges of several faces into one outline. Edges that occur twice are dropped, the
 * rest are chained by shared vertices, and collinear neighbours are merged last.
 */
import type { TFace } from '../../brep/model/face.ts'
import { type EdgeInfo, merageCollinearEdge } from '../../brep/model/mergedEdges.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import type { DataStore } from '../../brep/model/store.ts'
import { outerEdges } from '../shared/edges.ts'

const touches = (a: TEdge, b: TEdge) => a.subShapes().some((id) => id && b.subShapes().includes(id))

/** One outline of several faces that adjoin: edges between them drop out. */
export function merageFacesBoundary(store: DataStore, faceIds: readonly string[]): EdgeInfo[] {
  const edges = faceIds.flatMap((id) => outerEdges(store.ensure<TFace>(id)))
  const open = edges.filter((edge, i) => edges.indexOf(edge) === i && edges.lastIndexOf(edge) === i)
  // Without a shared edge nothing was cut out, so the edges keep their order and need no chaining.
  if (open.length === edges.length) return merageCollinearEdge(edges)
  const chain = open.splice(0, 1)
  while (open.length) {
    const next = open.findIndex((edge) => touches(edge, chain[chain.length - 1]))
    if (next < 0) {
      console.error('合并面过程有误')
      // What was chained so far is still returned, without the edges that don't connect.
      break
    }
    chain.push(...open.splice(next, 1))
  }
  return merageCollinearEdge(chain)
}
