/*
 * Finds the holes of a solid, measures them and splits them into the largest ones and the rest.
 * getBracketHoles tries three searches in turn: the general one, one for a notch open at the
 * bottom, and one that follows full cylinders. Each result passes through holesFilter, and the
 * first search that leaves something wins. The searches share the Hole form, in which holeFaces
 * lists layers of wall faces and baseFaces the faces around them; the filter and the size look at
 * the first layer.
 */
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { CylindricalSurface } from '../../brep/model/surfaces.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { facesAcross, neighboursOf, outerEdges } from '../shared/edges.ts'
import { getLayerHoleInfo, type HoleSize } from '../shared/holeSize.ts'
import { getHoles, type Hole } from '../shared/holes.ts'
import { toLocal } from '../shared/localBox.ts'

export interface SizedHole extends Hole {
  size: HoleSize
  center: HoleSize['center']
}

export interface BracketHoles {
  /** The largest, and all that are as large. */
  asmHoles: SizedHole[]
  positioningHoles: SizedHole[]
}

const facesOf = (solid: TSolid, ids: readonly string[]) => ids.map((id) => solid.store.ensure<TFace>(id))

/** A hole has the size of its first layer. */
export const getHoleSize = (solid: TSolid, hole: Hole, localCS: LocalCS): HoleSize =>
  getLayerHoleInfo(facesOf(solid, hole.holeFaces[0]), localCS)

/** Holes that run across the plates; a bolt's shaft is round too, but bulges. */
export function holesFilter(solid: TSolid, hole: Hole, { z }: LocalCS): boolean {
  return facesOf(solid, hole.holeFaces[0]).every((face) => {
    if (face.surface() instanceof CylindricalSurface) return isVectorParall(face.direction(), z, 0.1)
    // Flat walls must stand along z. Other curved surfaces, and faces without a surface, pass
    // unchecked.
    return !face.surface()?.isFlat() || isVectorVertical(face.direction(), z, 0.1)
  })
}

/** The holes by which a bracket is mounted, and those that keep it in place. */
export function getBracketHoles(solid: TSolid, localCS: LocalCS): BracketHoles {
  // Kept as functions so that a later search runs only when the earlier ones left no hole after
  // filtering.
  const searches = [
    () => getHoles(solid),
    () => getOpenHoles(solid, localCS),
    () => getHolesByCylindricalSurface(solid),
  ]
  let found: Hole[] = []
  for (const search of searches) {
    found = search().filter((hole) => holesFilter(solid, hole, localCS))
    if (found.length) break
  }
  const sized = found
    .map((hole): SizedHole => {
      const size = getHoleSize(solid, hole, localCS)
      // Areas equal within the tolerance count as a tie, so such holes keep the order in which
      // they were found.
      return { ...hole, size, center: size.center }
    })
    .toSorted((a, b) => (isEqual(a.size.area, b.size.area) ? 0 : b.size.area - a.size.area))
  // Compares width and length rather than area, so a hole of equal area but another shape goes to
  // positioningHoles. With no holes this is never called, and sized[0] isn't read.
  const isLargest = ({ size }: SizedHole) =>
    isEqual(size.width, sized[0].size.width) && isEqual(size.length, sized[0].size.length)
  return { asmHoles: sized.filter(isLargest), positioningHoles: sized.filter((hole) => !isLargest(hole)) }
}

/** The two lowest edges over the middle of the part, when there is nothing below them. */
export function getOpenHoleCenterEdges(solid: TSolid, localCS: LocalCS): TEdge[] {
  const edges = solid.getEdges().flatMap((edge) => {
    const ends = edge.ends()
    return ends ? { edge, start: toLocal(ends.start, localCS), end: toLocal(ends.end, localCS) } : []
  })
  const points = edges.flatMap(({ start, end }) => [start, end])
  const [left, right] = [Math.min(...points.map(({ x }) => x)), Math.max(...points.map(({ x }) => x))]
  const [bottom, top] = [Math.min(...points.map(({ y }) => y)), Math.max(...points.map(({ y }) => y))]
  const middle = (left + right) / 2
  // With x from 0 to 100 the middle is 50, and an edge from 40 to 60 gives -10 * 10, which is
  // negative, so it crosses. Edges that don't extend along x are left out.
  const crossing = edges
    .filter(({ start, end }) => (start.x - middle) * (end.x - middle) <= 0 && Math.abs(start.x - end.x) > 1e-6)
    .toSorted((a, b) => Math.round((a.start.y + a.end.y - b.start.y - b.end.y) * 1e4))
  // With y from 0 to 50, a lowest crossing edge that starts below 5 means the part is closed
  // underneath, so there is no notch.
  const isAtBottom = crossing[0]?.start.y < bottom + (top - bottom) / 10
  return crossing.length < 2 || isAtBottom ? [] : crossing.slice(0, 2).map(({ edge }) => edge)
}

/** For each of the two faces in which a notch is open, the edges along the notch. */
export function getOpenHoleContoursMap(centerEdges: readonly TEdge[], { z }: LocalCS): Map<TFace, TEdge[]> {
  const contours = new Map<TFace, TEdge[]>()
  for (const centerEdge of centerEdges) {
    const around = facesAcross(centerEdge).toSorted((a, b) => b.area() - a.area())
    // A flat face square to z is preferred; failing that, the largest face at the edge is taken.
    const face = around.find((near) => near.surface()?.isFlat() && isVectorParall(near.direction(), z)) ?? around[0]
    if (!face || contours.has(face)) continue
    const outline = outerEdges(face)
    const start = outline.findIndex((edge) => centerEdges.includes(edge))
    if (start >= 0) contours.set(face, contourFrom(outline, start))
  }
  // Two center edges may lead to the same face, or to none; then the notch has no two open sides
  // and isn't reported.
  return contours.size === 2 ? contours : new Map()
}

function contourFrom(outline: readonly TEdge[], start: number): TEdge[] {
  const first = outline[start]
  const found = new Set([first])
  if (first.get3DEdge()?.type === 'circle') return [first]
  // Goes both ways from the first edge. Edges parallel to it don't count as turns; the first edge
  // in another direction is still kept, and the second ends the walk.
  for (const step of [1, -1]) {
    let turns = 0
    for (let i = 1; i < outline.length; i++) {
      const edge = outline[(start + step * i + i * outline.length) % outline.length]
      if (!isVectorParall(edge.direction(), first.direction()) && ++turns === 2) break
      found.add(edge)
    }
  }
  return [...found]
}

/** A notch that is open at the bottom of the part. */
export function getOpenHoles(solid: TSolid, localCS: LocalCS): Hole[] {
  const contours = getOpenHoleContoursMap(getOpenHoleCenterEdges(solid, localCS), localCS)
  const walls = [...contours].flatMap(([face, edges]) => edges.flatMap((edge) => facesAcross(edge, face)))
  if (!walls.length) return []
  // All walls form one layer, because the size is measured on the first layer alone.
  return [{ holeFaces: [[...new Set(walls.map(({ id }) => id))]], baseFaces: [...contours.keys()].map(({ id }) => id) }]
}

/** Walking round its outline, one comes back to where one was twice. */
function isFullCylinder(face: TFace): boolean {
  if (!(face.surface() instanceof CylindricalSurface)) return false
  // A vertex is put in when met and taken out when met again, and each time the set is empty
  // counts as a return. Two closed rims joined by a seam, met as a a, a b, b b, b a, empty it
  // after the second and after the last vertex: 2.
  const open = new Set<string>()
  let returns = 0
  for (const id of outerEdges(face).flatMap((edge) => edge.subShapes())) {
    if (!id) continue
    if (!open.delete(id)) open.add(id)
    if (!open.size) returns++
  }
  return returns === 2
}

export function getHolesByCylindricalSurface(solid: TSolid): Hole[] {
  const cylinders = solid
    .getFaces()
    .filter((face) => isFullCylinder(face) && face.store.adjoin.getFaceDirection(face) !== 'convex')
  const ids = cylinders.map(({ id }) => id)
  // A stepped hole has several cylinders; once one of them has led to the others, they must not
  // start holes of their own.
  const used = new Set<string>()
  return ids.flatMap((id) => {
    if (used.has(id)) return []
    const hole = getHoleInfoByCylSurfaceIds(solid, id, ids)
    for (const wall of hole.holeFaces.flat()) used.add(wall)
    return hole
  })
}

/** Follows a hole from one full cylinder to the next. */
export function getHoleInfoByCylSurfaceIds(solid: TSolid, id: string, cylinderIds: readonly string[]): Hole {
  const walls = new Set([id])
  const baseFaces = new Set<string>()
  // The Set grows during the loop, and its iteration also visits what was added, so the whole
  // chain of cylinders is followed.
  for (const wall of walls) {
    for (const near of neighboursOf(solid.store.ensure<TFace>(wall), true)) {
      if (cylinderIds.includes(near.id)) walls.add(near.id)
      else if (near.id !== wall) baseFaces.add(near.id)
    }
  }
  // Each cylinder becomes a layer of its own, with the starting one first, so that one sets the
  // size.
  return { holeFaces: [...walls].map((wall) => [wall]), baseFaces: [...baseFaces] }
}
