import { Box2, Box3, Vector2, Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { boxAlong, getFacePoints, toLocal } from '../shared/localBox.ts'
import type { SizedHole } from './holes.ts'

/** A face and its box along the axes of the part. */
export interface FaceBox {
  box: Box3
  face: TFace
}

export const buildFacesBoxes = (faces: readonly TFace[], localCS: LocalCS): FaceBox[] =>
  faces.map((face) => ({ face, box: boxAlong(getFacePoints(face), localCS) }))

/** A box round a hole, in the axes of the part. */
export const buildHoleBox3 = (center: Vector3, localCS: LocalCS, sizeX: number, sizeY: number, sizeZ: number) =>
  new Box3().setFromCenterAndSize(toLocal(center, localCS), new Vector3(sizeX, sizeY, sizeZ))

/** The corners of a box; z changes first, x last. */
export const getBox3Vertices = ({ min, max }: Box3): Vector3[] =>
  [min.x, max.x].flatMap((x) => [min.y, max.y].flatMap((y) => [min.z, max.z].map((z) => new Vector3(x, y, z))))

/** From where to where a box reaches along a direction. */
export function getBox3MinMaxProjection(box: Box3, direction: Vector3): { min: number; max: number } {
  const reaches = getBox3Vertices(box).map((corner) => corner.dot(direction))
  return { min: Math.min(...reaches), max: Math.max(...reaches) }
}

/** A box as wide and high as a hole that reaches through the whole part. */
export function createInfiniteHoleBox(
  hole: SizedHole,
  solid: TSolid,
  faceBoxes: readonly FaceBox[],
  localCS: LocalCS,
): Box3 {
  const walls = hole.holeFaces[0].map((id) => solid.store.ensure<TFace>(id))
  const outline = boxAlong(walls.flatMap(getFacePoints), localCS).getSize(new Vector3())
  const depth = faceBoxes.reduce((box, other) => box.union(other.box), new Box3()).getSize(new Vector3()).z
  return buildHoleBox3(hole.size.center, localCS, outline.x, outline.y, 2 * depth)
}

/** Seen along z. */
export const convertBox3ToBox2 = ({ min, max }: Box3) => new Box2(new Vector2(min.x, min.y), new Vector2(max.x, max.y))

/** What several faces cover, seen along z. */
export const projectGroup2Plane = (faces: readonly TFace[], localCS: LocalCS): Box2 =>
  convertBox3ToBox2(boxAlong(faces.flatMap(getFacePoints), localCS))

export const isBoxContainedByAnother = (box: Box2, other: Box2): boolean =>
  other.clone().expandByScalar(1e-5).containsBox(box)

export const findIntersectBoxes = (faceBoxes: readonly FaceBox[], holeBox: Box3): FaceBox[] =>
  faceBoxes.filter(({ box }) => box.intersectsBox(holeBox))

function areaOf(box: Box2): number {
  const { x, y } = box.getSize(new Vector2())
  return x * y
}

/** Those that cover more than half of a hole. */
export function filterIntersectingBoxes(faceBoxes: readonly FaceBox[], holeBox: Box3): FaceBox[] {
  const hole = convertBox3ToBox2(holeBox)
  return faceBoxes.filter(({ box }) => areaOf(convertBox3ToBox2(box).intersect(hole)) > areaOf(hole) / 2)
}
