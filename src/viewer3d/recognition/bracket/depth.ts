import { Box2, Box3, Vector2, Vector3 } from 'three'
import { getTFaceNormal } from '../../brep/model/directions.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { isVectorParall } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { neighboursOf } from '../shared/edges.ts'
import type { HoleSize } from '../shared/holeSize.ts'
import { boxAlong, getFacePoints, toLocal } from '../shared/localBox.ts'
import { getTwoPlaneDistance } from '../shared/twoPlanes.ts'
import type { SizedHole } from './holes.ts'

/** A face and its box along the axes of the part. */
export interface FaceBox {
  box: Box3
  face: TFace
}

const NEAR = 1e-5

export const buildFacesBoxes = (faces: readonly TFace[], localCS: LocalCS): FaceBox[] =>
  faces.map((face) => ({ face, box: boxAlong(getFacePoints(face), localCS) }))

/** A box round a hole, in the axes of the part. */
export const buildHoleBox3 = (center: Vector3, localCS: LocalCS, sizeX: number, sizeY: number, sizeZ: number) =>
  new Box3().setFromCenterAndSize(toLocal(center, localCS), new Vector3(sizeX, sizeY, sizeZ))

/** Seen along z. */
const flatten = ({ min, max }: Box3) => new Box2(new Vector2(min.x, min.y), new Vector2(max.x, max.y))

function areaOf(box: Box2): number {
  const { x, y } = box.getSize(new Vector2())
  return x * y
}

/** Those that cover more than half of a hole. */
export function filterIntersectingBoxes(faceBoxes: readonly FaceBox[], holeBox: Box3): FaceBox[] {
  const hole = flatten(holeBox)
  return faceBoxes.filter(({ box }) => areaOf(flatten(box).intersect(hole)) > areaOf(hole) / 2)
}

/** The two faces between which a hole lies, the upper one first. */
export function findSideOfBoxes(
  holeBox: Box3,
  faceBoxes: readonly FaceBox[],
  localCS: LocalCS,
  size: HoleSize,
): FaceBox[] {
  const middle = toLocal(size.center, localCS).z
  const sides = filterIntersectingBoxes(
    faceBoxes.filter(({ box }) => box.intersectsBox(holeBox)),
    holeBox,
  )
    .filter(
      ({ face }) => face.get('totalArea', face.area()) >= size.area && face.surfaceType() !== 'cylindricalSurface',
    )
    .map((side) => ({ ...side, height: (side.box.min.z + side.box.max.z) / 2 - middle }))
  const outermost = (sense: number) =>
    sides
      .filter(({ height }) => sense * height > NEAR)
      .toSorted((a, b) =>
        isEqual(a.height, b.height) ? sense * (b.face.area() - a.face.area()) : sense * (b.height - a.height),
      )[0]
  return [outermost(1), outermost(-1)].flatMap((side) => (side ? { face: side.face, box: side.box } : []))
}

/** Faces that stand out beyond the two sides. */
export function searchProtrudingFace(
  faceBoxes: readonly FaceBox[],
  size: HoleSize,
  localCS: LocalCS,
  sides: readonly FaceBox[],
) {
  const lowest = Math.min(...sides.map(({ box }) => box.min.z))
  const highest = Math.max(...sides.map(({ box }) => box.max.z))
  const limit = toLocal(size.center, localCS).y + (size.width * 2) / 3
  const others = faceBoxes.filter(({ face, box }) => box.min.y <= limit && !sides.some((side) => side.face === face))
  return {
    positiveProtrudes: others.filter(({ box }) => box.min.z >= highest - NEAR).map(({ face }) => face),
    negativeProtrudes: others.filter(({ box }) => box.max.z <= lowest + NEAR).map(({ face }) => face),
  }
}

/** Groups faces that hang together. */
export function splitProtrudingFace(faces: readonly TFace[]): TFace[][] {
  const left = new Set(faces)
  const patches: TFace[][] = []
  for (const first of left) {
    left.delete(first)
    const patch = [first]
    for (const face of patch) for (const near of neighboursOf(face, true)) if (left.delete(near)) patch.push(near)
    patches.push(patch)
  }
  return patches
}

/** The point of a face that lies farthest along a direction. */
export function getOutermostPointOnVDirFromFace(face: TFace, direction: Vector3): Vector3 {
  const points = getFacePoints(face)
  if (!points.length) {
    console.error('Error: 存在异常面 无法得到正确的最远点')
    return new Vector3()
  }
  return points.reduce((best, point) => (point.dot(direction) > best.dot(direction) ? point : best))
}

export function distanceBetweenFaces(faceA: TFace, faceB: TFace, direction: Vector3): number {
  const [a, b] = [getTFaceNormal(faceA), getTFaceNormal(faceB)]
  if (a && b && isVectorParall(a, b)) return getTwoPlaneDistance([faceA, faceB], a, 1e-3)
  const top = getOutermostPointOnVDirFromFace(faceA, direction)
  return Math.abs(top.sub(getOutermostPointOnVDirFromFace(faceB, direction.clone().negate())).dot(direction))
}

/** The axis of a hole is square to the faces in which it ends. */
function accurateDirection(sides: readonly FaceBox[], z: Vector3): Vector3 {
  for (const { face } of sides) {
    const normal = getTFaceNormal(face)
    if (normal && isVectorParall(normal, z, 0.1)) return normal.multiplyScalar(normal.dot(z) < 0 ? -1 : 1)
  }
  return z
}

/** Of those that reach farthest, a flat one that lies across the direction. */
function getOutermostFace(patch: readonly TFace[], side: TFace, direction: Vector3): TFace {
  const reachOf = (face: TFace) => getOutermostPointOnVDirFromFace(face, direction).dot(direction)
  const faces = [side, ...patch].map((face) => ({ face, reach: reachOf(face) }))
  const top = Math.max(...faces.map(({ reach }) => reach))
  const highest = faces.filter(({ reach }) => reach >= top - NEAR).map(({ face }) => face)
  return highest.find((face) => isVectorParall(getTFaceNormal(face) ?? new Vector3(), direction)) ?? highest[0]
}

/** How deep a bracket is at its largest hole, with all that stands out round it. */
export function getBracketD(holes: readonly SizedHole[], solid: TSolid, localCS: LocalCS): number {
  const [largest] = holes.toSorted((a, b) => (isEqual(a.size.area, b.size.area) ? 0 : b.size.area - a.size.area))
  if (!largest) return 0
  const { size } = largest
  const faceBoxes = buildFacesBoxes(solid.getFaces(), localCS)
  const walls = largest.holeFaces[0].map((id) => solid.store.ensure<TFace>(id))
  const outline = boxAlong(walls.flatMap(getFacePoints), localCS).getSize(new Vector3())
  const reach = faceBoxes.reduce((box, other) => box.union(other.box), new Box3()).getSize(new Vector3()).z
  const holeBox = buildHoleBox3(size.center, localCS, outline.x, outline.y, 2 * reach)
  const sides = findSideOfBoxes(holeBox, faceBoxes, localCS, size)
  const [upper, lower] = sides
  if (!lower) return 0
  const { positiveProtrudes, negativeProtrudes } = searchProtrudingFace(faceBoxes, size, localCS, sides)
  const hole = flatten(holeBox)
  const overHole = (faces: readonly TFace[]) =>
    splitProtrudingFace(faces).find((patch) =>
      flatten(boxAlong(patch.flatMap(getFacePoints), localCS))
        .expandByScalar(NEAR)
        .containsBox(hole),
    ) ?? []
  const axis = accurateDirection(sides, localCS.z)
  return distanceBetweenFaces(
    getOutermostFace(overHole(positiveProtrudes), upper.face, axis),
    getOutermostFace(overHole(negativeProtrudes), lower.face, axis.clone().negate()),
    axis,
  )
}
