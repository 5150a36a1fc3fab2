import type { Vector3 } from 'three'
import { buildVector3, type Coords, isVectorParall } from '../space/vectors.ts'
import type { EdgeDirection, EdgeKind } from './adjoin.ts'
import type { TFace } from './face.ts'
import type { TEdge } from './shapes.ts'

/** Radians, and the volume between three unit vectors, below which two faces run on into each other. */
const FLAT = 1e-6

/** Puts the outer wire of each face before its holes. */
export function adjustWireSort(faces: readonly TFace[]): void {
  for (const face of faces) {
    const wires = face.subShapes()
    // Where a wire shares its name with a shape of another kind, its record goes by a new one.
    const outerWire = face.get('outerWire')
    const outer = wires.findIndex((id) => id && outerWire && face.store.get(id)?.get('id') === outerWire)
    if (outer < 0) console.warn('something error')
    if (outer <= 0) continue
    for (const name of ['normals', 'subShapes', 'subShapeOrients']) {
      const list = face.get<unknown[] | undefined>(name)
      if (list) face.set(name, [...list.slice(outer, wires.length), ...list.slice(0, outer)])
    }
    // Its neighbours are known only for the wires that the description has.
    face.store.adjoin.reverseFace(face, wires.slice(0, outer).filter((id) => id).length)
  }
}

/** Notes of each face whether it is flat, hollow or bulging. */
export function faceDirection(faces: readonly TFace[]): void {
  for (const face of faces) {
    const type = face.surface()?.isFlat() ? 'tangent' : face.orient() === '-' ? 'concave' : 'convex'
    face.store.adjoin.setFaceDirection(face, type)
  }
}

/** The normal of a flat face; a curved one has none. */
export function getTFaceNormal(face: TFace): Vector3 | undefined {
  return face.surface()?.isFlat() ? face.direction() : undefined
}

const facesAt = (edge: TEdge): TFace[] =>
  edge.store.adjoin.getEdge(edge).flatMap((id) => edge.store.get<TFace>(id) ?? [])

/** Notes how the faces at an edge meet. The kinds of all faces must be known. */
export function edgeDirection(edge: TEdge): void {
  if (!edge.get3DEdge()?.curve3d.typeName.includes('3d')) return
  // The centre of a circle, which stands for the edge elsewhere, has no tangent.
  const point = edge.middle()
  if (!point) {
    console.warn('no have midPt')
    return
  }
  const faces = facesAt(edge)
  if (!faces.length) return
  const { type, angle } = vectorAngle(faces[0], faces.length === 2 ? faces[1] : faces[0], edge, point)
  edge.store.adjoin.setEdgeDirection(edge, type, angle)
}

export function vectorAngle(face1: TFace, face2: TFace, edge: TEdge, point: Coords): EdgeDirection {
  const angle = edge.get('isSewnEdge') || edge.get('isSmoothEdge') ? Math.PI : angleAt(face1, face2, edge, point)
  const isFlat = [0, Math.PI, 2 * Math.PI].some((flat) => Math.abs(angle - flat) < FLAT)
  return { angle, type: isFlat ? flatKind(edge) : angle < Math.PI ? 'concave' : 'convex' }
}

function angleAt(face1: TFace, face2: TFace, edge: TEdge, point: Coords): number {
  const a = face1.normalAt(point)
  const b = face2.normalAt(point)
  if (!a.lengthSq() || !b.lengthSq()) return 0
  const along = edge.getTangentVec(point)
  if (edge.store.adjoin.getFaceEdgeOri(face1, edge)?.ori !== '+') along.negate()
  const angle = a.angleTo(b)
  const side = a.clone().cross(b).dot(along)
  if (Math.abs(side) < FLAT) return angle
  return side > 0 ? angle + Math.PI : Math.PI - angle
}

function flatKind(edge: TEdge): EdgeKind {
  const kinds = facesAt(edge).map((face) => edge.store.adjoin.getFaceDirection(face))
  const [hollow, bulging] = [kinds.includes('concave'), kinds.includes('convex')]
  if (hollow === bulging) return 'tangent'
  return hollow ? 'concave-tangent' : 'convex-tangent'
}

export interface UFaceDirs {
  uFaceVDir1?: Vector3
  uFaceVDir2?: Vector3
}

/** For each of two faces a normal, its own or that of a neighbour, that is parallel to a direction. */
export function getUFaceDirs(
  faces: readonly [TFace, TFace],
  direction: Coords,
  excluded: readonly string[] = [],
): UFaceDirs {
  const [uFaceVDir1, uFaceVDir2] = faces.map((face) => {
    const around = (face.store.adjoin.getAdjoinFaces(face) ?? []).flat().map((id) => face.store.ensure<TFace>(id))
    return [face, ...around]
      .filter((near) => !excluded.includes(near.surfaceType() ?? ''))
      .flatMap((near) => getTFaceNormal(near) ?? [])
      .find((normal) => isVectorParall(normal, direction))
  })
  if (uFaceVDir1 || uFaceVDir2 || !excluded.length) return { uFaceVDir1, uFaceVDir2 }
  const all = getUFaceDirs(faces, direction)
  return {
    uFaceVDir1: all.uFaceVDir1 ?? buildVector3(direction),
    uFaceVDir2: all.uFaceVDir2 ?? buildVector3(direction),
  }
}
