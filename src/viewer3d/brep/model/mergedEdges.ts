import { Vector3 } from 'three'
import { isEqual } from '../space/tolerance.ts'
import { between, buildVector3, isPointCoin, isVectorParall, midpoint } from '../space/vectors.ts'
import { Circle3d, type Ends, type TopoCurve3d } from './curves.ts'
import type { TEdge, TVertex } from './shapes.ts'

/** An edge of a wire, or several that run on from one another. */
export interface EdgeInfo {
  /** Identifiers in the store, joined by "-". */
  id: string
  /** Identifiers in the model, joined likewise. */
  _id: string
  type: string
  /** The same point twice when it is closed. */
  startEnd: Ends
  midPoint: Vector3
  vDir: Vector3
  length: number
  /** Identifiers of its vertices. */
  subShapes: string[]
  curve3d?: TopoCurve3d
  points: Vector3[]
}

const spanOf = ({ start, end }: Ends) => ({
  startEnd: { start, end },
  midPoint: midpoint(start, end),
  vDir: between(start, end).normalize(),
})

export function formattedEdgeInfo(edge: TEdge): EdgeInfo {
  const { type = '', curve3d } = edge.get3DEdge() ?? {}
  return {
    id: edge.id,
    _id: edge.get('id') ?? edge.id,
    type,
    ...spanOf(edge.ends() ?? { start: new Vector3(), end: new Vector3() }),
    length: edge.length(),
    subShapes: edge.subShapes().filter((id) => id !== undefined),
    curve3d,
    points: edge.points(),
  }
}

const isSameCircle = (a: Circle3d, b: Circle3d) =>
  isEqual(a.radius(), b.radius()) && isPointCoin(a.center(), b.center()) && isVectorParall(a.vDir(), b.vDir())

function runOn(a: EdgeInfo, b: EdgeInfo): boolean {
  if (!a.subShapes.some((id) => b.subShapes.includes(id))) return false
  if (a.type === 'line' && b.type === 'line') return isVectorParall(a.vDir, b.vDir)
  return a.curve3d instanceof Circle3d && b.curve3d instanceof Circle3d && isSameCircle(a.curve3d, b.curve3d)
}

/** Two edges that touch, as one. */
export function getMeragedEdgeInfo(added: EdgeInfo, last: EdgeInfo, positionOf: (vertex: string) => Vector3): EdgeInfo {
  const lacking = (one: EdgeInfo, other: EdgeInfo) => one.subShapes.filter((id) => !other.subShapes.includes(id))
  const outer = [...lacking(added, last), ...lacking(last, added)]
  const span =
    outer.length > 1
      ? { ...spanOf({ start: positionOf(outer[0]), end: positionOf(outer[outer.length - 1]) }), subShapes: outer }
      : { ...spanOf(added.startEnd), subShapes: added.subShapes }
  return {
    id: `${last.id}-${added.id}`,
    _id: `${last._id}-${added._id}`,
    type: added.type,
    ...span,
    length: last.length + added.length,
    curve3d: added.curve3d,
    points: [...added.points, ...last.points],
  }
}

/** The edges of a wire; those that run on straight, or round the same centre, are joined to one. */
export function merageCollinearEdge(edges: readonly TEdge[]): EdgeInfo[] {
  if (!edges.length) return []
  const { store } = edges[0]
  const positionOf = (id: string) => buildVector3(store.ensure<TVertex>(id).point())
  const merged: EdgeInfo[] = []
  for (const edge of edges) {
    const info = formattedEdgeInfo(edge)
    const last = merged[merged.length - 1]
    if (last && runOn(info, last)) merged[merged.length - 1] = getMeragedEdgeInfo(info, last, positionOf)
    else merged.push(info)
  }
  // The wire may begin in the middle of a side.
  const [first] = merged
  const last = merged[merged.length - 1]
  if (last !== first && runOn(first, last)) return [...merged.slice(1, -1), getMeragedEdgeInfo(first, last, positionOf)]
  return merged
}
