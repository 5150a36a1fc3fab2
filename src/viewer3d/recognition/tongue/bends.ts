import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { between, type Coords, isVectorParall } from '../../brep/space/vectors.ts'
import {
  facesAcross,
  findParallelEdge,
  hasIntersectionPonit,
  isParallLine,
  outerEdges,
  pointToLineDistance,
} from '../shared/edges.ts'
import { type Base, edgeNormal, findLongestParallelEdge } from './base.ts'
import type { InsertTab } from './insertTab.ts'

export interface BendMeasures {
  /** In degrees, from the base to the tab. */
  O_BendAngle: number[]
  M_bendUnfoldLength: number
  N_BendTimes: number
}

export interface Section {
  /** The kind of curve of its edges, such as "line". */
  type: string
  sectionEdges: TEdge[]
}

const typeOf = (edge: TEdge) => edge.get3DEdge()?.type ?? ''
const lengthOf = (edges: readonly TEdge[]) => edges.reduce((sum, edge) => sum + edge.length(), 0)

function liesBetweenSameFaces(a: TEdge, b: TEdge): boolean {
  const [one, other] = [a, b].map((edge) => new Set(edge.store.adjoin.getEdge(edge)))
  return one.size === other.size && [...one].every((id) => other.has(id))
}

export function divideBoundraysByLineType(edges: readonly TEdge[]): Section[] {
  const sections: Section[] = []
  for (const edge of edges) {
    const last = sections.at(-1)
    const goesOn = last && (typeOf(edge) === last.type || liesBetweenSameFaces(edge, last.sectionEdges[0]))
    if (goesOn) last.sectionEdges.push(edge)
    else sections.push({ type: typeOf(edge), sectionEdges: [edge] })
  }
  return sections
}

/** The angle by which a strip turns between two straight edges that follow one another, in degrees. */
function bendAngle(from: TEdge, to: TEdge): number {
  const [a, b] = [from.startEnd(), to.startEnd()]
  if (!a || !b) return 0
  // Edges may be stored either way round: the strip leads from the far end of the one to the far end of the other.
  const points = [a.start, a.end].flatMap((p) => [b.start, b.end].map((q) => ({ p, q, distance: p.distanceTo(q) })))
  const { p, q } = points.sort((m, n) => m.distance - n.distance)[0]
  const before = between(p === a.start ? a.end : a.start, p)
  const after = between(q, q === b.start ? b.end : b.start)
  return (before.angleTo(after) * 180) / Math.PI
}

/** Follows a strip along one of its sides; the given edges lead back to where it begins and are turned round. */
export function computeBendKeyDimension(edges: TEdge[], excludedFaceIds: readonly string[]): BendMeasures {
  const sections = divideBoundraysByLineType(edges.reverse())
  const lines = sections.filter(({ type }) => type === 'line')
  const O_BendAngle = lines.slice(1).map((line, i) => bendAngle(lines[i].sectionEdges.at(-1)!, line.sectionEdges[0]))
  const end = sections.findIndex(({ type, sectionEdges }) => {
    if (type === 'line') return false
    const face = facesAcross(sectionEdges[0]).find(({ id }) => !excludedFaceIds.includes(id))
    if (!face) return false
    const others = outerEdges(face).filter((edge) => typeOf(edge) !== 'line' && !sectionEdges.includes(edge))
    return Math.abs(lengthOf(others) - lengthOf(sectionEdges)) > 0.01
  })
  const strip = end < 0 ? sections : sections.slice(0, end)
  return {
    O_BendAngle,
    M_bendUnfoldLength: lengthOf(strip.flatMap(({ sectionEdges }) => sectionEdges)),
    N_BendTimes: Math.max(0, lines.length - 1 - (end < 0 ? 0 : 1)),
  }
}

/** Follows the narrow side of the sheet from the front of the tab over the bends to the base. */
export function recognitionBentDimension(
  solid: TSolid,
  tab: InsertTab,
): (BendMeasures & { highLight: string[] }) | undefined {
  const [start] = tab.insertingSurfaceWidthEdge
  const side = start && facesAcross(start, solid.store.ensure<TFace>(tab.insertingSurfaceIds[0]))[0]
  if (!side) return undefined
  const around = outerEdges(side)
  const isSmooth = (a: TEdge, b: TEdge) => {
    const [p, q] = [a.ends(), b.ends()]
    if (!p || !q) return false
    const joint = [p.start, p.end].find((point) => [q.start, q.end].some((other) => other.distanceTo(point) < 1e-3))
    return !!joint && a.getTangentVec(joint).cross(b.getTangentVec(joint)).length() < 0.01
  }
  const strip = [start]
  for (;;) {
    const last = strip.at(-1)!
    const next = around.find(
      (edge) => !strip.includes(edge) && hasIntersectionPonit(last, edge) && isSmooth(last, edge),
    )
    if (!next) break
    strip.push(next)
  }
  const measures = computeBendKeyDimension(strip, [side.id])
  return { ...measures, highLight: strip.map((edge) => edge.get('id') ?? edge.id) }
}

const sameLength = (a: TEdge, b: TEdge) => Math.abs(a.length() - b.length()) < 0.001

/** Of several edges the one that goes on beside another: a parallel one, else one as long, else the farthest. */
export function findNextSideEdge(edge: TEdge, candidates: readonly (TEdge | undefined)[]): TEdge {
  let farthest: { edge: TEdge; distance: number } | undefined
  let parallel: TEdge | undefined
  let equal: TEdge | undefined
  for (const other of candidates) {
    const center = other?.curveCenter()
    if (!other || !center || other.id === edge.id) continue
    const distance = pointToLineDistance(center, edge)
    const isParallel = isParallLine(edge, other)
    const isFarther = !farthest || distance > farthest.distance
    if (isFarther) farthest = { edge: other, distance }
    if (isParallel && (isFarther || !parallel)) parallel = other
    else if (sameLength(edge, other) && (isFarther || !equal)) equal = other
  }
  return parallel ?? equal ?? farthest?.edge ?? edge
}

/** The edge of a face across from another one that lies nearest to a point. */
export function getNearBentBaseEdge(face: TFace, edge: TEdge, point: Coords): TEdge {
  const normal = edgeNormal(face, edge)
  const [nearest] = outerEdges(face)
    .filter((other) => other !== edge && isVectorParall(edgeNormal(face, other), normal))
    .sort((a, b) => pointToLineDistance(point, a) - pointToLineDistance(point, b))
  return nearest ?? edge
}

/** Where the two sides of a bent base come together, for each pair of its faces. */
export function findBentBaseConnectionFace({ baseFaces, length_edges }: Pick<Base, 'baseFaces' | 'length_edges'>) {
  if (!baseFaces.length || !length_edges.length) return undefined
  const connectionFaceIds: string[] = []
  let [[connectionFaceEdge]] = length_edges
  for (const [i, pair] of baseFaces.entries()) {
    let edges: (TEdge | undefined)[] = length_edges[i]
    if (pair[0] !== pair[1]) {
      const known = length_edges[i]
      edges = pair.map((face, k) =>
        findLongestParallelEdge(
          known[k],
          outerEdges(face).filter((edge) => !known.includes(edge)),
        ),
      )
      if (edges.includes(undefined)) return undefined
    }
    const visited = new Set<TFace>(pair)
    const cross = () => edges.map((edge) => edge && facesAcross(edge).find((face) => !visited.has(face)))
    let [first, second] = cross()
    while (first && second && first !== second) {
      const next = [first, second].map((face, k) => findParallelEdge(edges[k]!, outerEdges(face)).parallelEdge)
      if (!next[0] || !next[1]) break
      edges = next
      connectionFaceEdge = next[0]
      visited.add(first).add(second)
      const beyond = cross()
      if (!beyond[0] && !beyond[1]) break
      ;[first, second] = beyond
    }
    const met = first ?? second
    if (met) connectionFaceIds.push(met.id)
  }
  return { connectionFaceIds, connectionFaceEdge }
}
