import { Matrix4, Vector3 } from 'three'
import { POINT_TYPE } from '../../model/kinds.ts'
import type { ColorIndex, EdgeLine, MeshData, ModelObject } from '../../model/meshData.ts'
import type { SceneView } from '../sceneView.ts'

/** Ends that are nearer than this are one. */
const SAME_POINT = 0.01

const keyOf = ({ x, y, z }: Vector3) => [x, y, z].map((value) => Math.round(value / SAME_POINT)).join()

function pointOf(object: Pick<EdgeLine, 'geometry' | 'matrixWorld'>, i: number): Vector3 {
  const vertex = object.geometry.index?.getX(i) ?? i
  return new Vector3()
    .fromBufferAttribute(object.geometry.getAttribute('position'), vertex)
    .applyMatrix4(object.matrixWorld)
}

const countOf = ({ geometry }: Pick<EdgeLine, 'geometry'>) =>
  geometry.index?.count ?? geometry.getAttribute('position').count

/** First and last point of an edge, in the world. */
export function endsOf(edge: EdgeLine): [Vector3, Vector3] {
  return [pointOf(edge, 0), pointOf(edge, countOf(edge) - 1)]
}

export const isClosed = (edge: EdgeLine): boolean => {
  const [start, end] = endsOf(edge)
  return (['x', 'y', 'z'] as const).every((axis) => Math.abs(start[axis] - end[axis]) <= SAME_POINT)
}

/** The middle of a circle or ellipse, where its part stands now. */
export function centerOf(view: SceneView, id: string, part?: MeshData): Vector3 | undefined {
  const { center, loc, radius, majorRadius } = view.measureDataMap.get(id) ?? {}
  const point = center ?? loc
  if (!point || !(radius || majorRadius)) return undefined
  const middle = new Vector3(point.x, point.y, point.z)
  return part ? middle.applyMatrix4(new Matrix4().copy(part.matrix).invert().premultiply(part.place)) : middle
}

/** Whether an edge lies in a face: both are made of the same points. */
function liesIn(corners: ReadonlySet<string>, edges: EdgeLine, { offset, count }: ColorIndex): boolean {
  const steps = [0, 2 * Math.floor(count / 4), count - 1]
  return steps.every((step) => corners.has(keyOf(pointOf(edges, offset + step))))
}

/** The edges that lie in a face of a part. */
export function edgesOf(part: MeshData, face: ModelObject): ColorIndex[] {
  const corners = new Set<string>()
  for (let i = 0; i < countOf(face as never); i++) corners.add(keyOf(pointOf(face, i)))
  return part.edgeColorIndex.filter(
    (record) => record.count && liesIn(corners, part.mergedEdges[record.subIndex], record),
  )
}

/** The points that one may mean by pointing at an edge or a face: ends of edges, and middles of round ones. */
export function candidatePoints(view: SceneView, object: ModelObject): Vector3[] {
  const part = view.meshDataMap.get(object.solidId ?? '')
  if ('isSprite' in object || object.specificType === POINT_TYPE.POINT) return [object.getWorldPosition(new Vector3())]
  if ('isLine' in object) {
    const center = centerOf(view, object.occId ?? '', part)
    const ends = center && isClosed(object) ? [] : endsOf(object)
    return center ? [...ends, center] : ends
  }
  if (!part || !object.occId) return []
  const found = new Map<string, Vector3>()
  for (const record of edgesOf(part, object)) {
    const edges = part.mergedEdges[record.subIndex]
    const points = [pointOf(edges, record.offset), pointOf(edges, record.offset + record.count - 1)]
    const center = centerOf(view, record.id, part)
    if (center && keyOf(points[0]) === keyOf(points[1])) points.length = 0
    for (const point of center ? [...points, center] : points) found.set(keyOf(point), point)
  }
  return [...found.values()]
}
