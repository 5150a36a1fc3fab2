import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { facesAcross } from './edges.ts'

/** A hole, by the identifiers of its faces. */
export interface Hole {
  /** Its walls: those at the loop where it begins, then layer by layer what borders on them. */
  holeFaces: string[][]
  /** The faces that it passes through. */
  baseFaces: string[]
}

/** A face with more holes is a sieve, and no part is fixed through one. */
const SIEVE = 10

const hasHoles = (face: TFace) => face.subShapes().length > 1

/** The faces around a loop of a face. */
export const getContourAdjoinFaceIds = (face: TFace, loop: readonly TEdge[]): string[] => [
  ...new Set(loop.flatMap((edge) => facesAcross(edge, face).map(({ id }) => id))),
]

/** The rim of a hole is sharp, that of a boss hollow. */
export const isCorrectHole = (hole: Hole, rim: readonly TEdge[]) =>
  hole.baseFaces.length > 0 &&
  rim.every((edge) => edge.store.adjoin.getEdgeDirection(edge)?.type.startsWith('convex') ?? true)

/** The holes that begin at an inner outline of a face. */
export function getHoles(solid: TSolid): Hole[] {
  const used = new Set<string>()
  const holes: Hole[] = []
  for (const face of solid.getFaces()) {
    const loops = face.getEdge().holes
    if (loops.length > SIEVE) continue
    for (const loop of loops) {
      const first = getContourAdjoinFaceIds(face, loop).filter((id) => !hasHoles(face.store.ensure<TFace>(id)))
      if (first.every((id) => used.has(id))) continue
      const hole = walkHole(face, first)
      for (const id of hole.holeFaces.flat()) used.add(id)
      if (isCorrectHole(hole, loop)) holes.push(hole)
    }
  }
  return holes
}

function walkHole({ store }: TFace, first: string[]): Hole {
  const holeFaces = [first]
  const baseFaces = new Set<string>()
  const seen = new Set(first)
  for (let ring = first; ring.length; ) {
    const next: string[] = []
    for (const id of ring.flatMap((wall) => store.adjoin.getAdjoinFaces(wall)?.flat() ?? [])) {
      if (hasHoles(store.ensure<TFace>(id))) baseFaces.add(id)
      else if (baseFaces.size < 2 && !seen.has(id)) {
        seen.add(id)
        next.push(id)
      }
    }
    if (next.length) holeFaces.push(next)
    ring = next
  }
  return { holeFaces, baseFaces: [...baseFaces] }
}

/** Whether each face that a hole passes through has an outline that runs along the outside of one of its walls. */
export function isBaseFacesMatchHole(solid: TSolid, { holeFaces, baseFaces }: Hole): boolean {
  const { store } = solid
  const rims = new Set(holeFaces.flat().flatMap((id) => store.ensure<TFace>(id).getEdge().boundarys))
  return baseFaces.every((id) =>
    store
      .ensure<TFace>(id)
      .getEdge()
      .holes.some((loop) => loop.some((edge) => rims.has(edge))),
  )
}
