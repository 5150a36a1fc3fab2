import type { TEdge } from '../../brep/model/shapes.ts'
import { type PlaneInfo, projectPointToPlane } from '../../brep/space/planes.ts'

interface Point {
  x: number
  y: number
  z?: number
}

/** A straight edge as it is seen in a frame. */
export interface FlatLine {
  edge: TEdge
  /** Its middle. */
  pt: Point
  /** The square of its length. */
  l: number
  start: Point
  end: Point
}

const TURN = 2 * Math.PI
const SAME = 1e-4

/** The direction from one point to another, from 0 up to a full turn. */
export function angle(from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y].map((value) => (Math.abs(value) < 1e-6 ? 0 : value))
  const dz = from.z !== undefined && to.z !== undefined ? to.z - from.z : 0
  if (!dx && !dy) return 0
  const r = Math.hypot(dx, dy, dz)
  const turned = dx > 0 || (dx === 0 && dy < 0) ? Math.asin(dy / r) : Math.acos(dx / r) * (dy > 0 ? 1 : -1)
  const result = turned < 0 ? turned + TURN : turned
  return result < SAME || TURN - result < SAME ? 0 : result
}

/** Puts straight edges together that run in one direction, whichever way round. */
export function groupLines(
  edges: readonly TEdge[],
  frame: PlaneInfo,
): { groupInfo: FlatLine[][]; angleInfo: number[] } {
  const groupInfo: FlatLine[][] = []
  const angleInfo: number[] = []
  for (const edge of edges) {
    const { type, curve3d, min = 0, max = 0 } = edge.get3DEdge() ?? {}
    if (type !== 'line' || !curve3d) continue
    const [start, end] = [min, max].map((parameter) => projectPointToPlane(curve3d.at(parameter).point, frame))
    const direction = angle(start, end) % Math.PI
    // Just below half a turn is as good as none.
    const isSame = (other: number) => [0, Math.PI].some((half) => Math.abs(Math.abs(other - direction) - half) < SAME)
    let group = angleInfo.findIndex(isSame)
    if (group < 0) {
      group = angleInfo.push(direction) - 1
      groupInfo.push([])
    }
    const pt = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 }
    groupInfo[group].push({ edge, pt, l: (end.x - start.x) ** 2 + (end.y - start.y) ** 2, start, end })
  }
  return { groupInfo, angleInfo }
}
