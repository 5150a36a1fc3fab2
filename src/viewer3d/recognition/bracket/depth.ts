/*
 * Measures how deep a part is along z at its largest hole, bosses round that hole included.
 * getBracketD finds the two faces between which the hole lies, gathers the faces beyond them,
 * splits these into connected patches and lets a patch that covers the whole hole move the end
 * outwards. The result is the distance between the two ends. Boxes are kept in the axes of the
 * part, while face points, normals and directions stay in those of the model, so the two must not
 * be mixed without toLocal or a matrix.
 */
import { Box3, Matrix4, Vector3 } from 'three'
import { getTFaceNormal } from '../../brep/model/directions.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { isVectorParall } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { neighboursOf } from '../shared/edges.ts'
import type { HoleSize } from '../shared/holeSize.ts'
import { getFacePoints, toLocal } from '../shared/localBox.ts'
import { getTwoPlaneDistance } from '../shared/twoPlanes.ts'
import {
  buildFacesBoxes,
  convertBox3ToBox2,
  createInfiniteHoleBox,
  type FaceBox,
  filterIntersectingBoxes,
  findIntersectBoxes,
  isBoxContainedByAnother,
  projectGroup2Plane,
} from './boxes.ts'
import type { SizedHole } from './holes.ts'

/**
 * Lengths this close count as equal, so rounding doesn't turn level faces into nearer or farther
 * ones.
 */
const NEAR = 1e-5

/**
 * The two faces between which a hole lies, the upper one first. With a matrix that leads into the axes of the part,
 * the box round both; if one is missing, that round the faces in which the hole ends.
 */
export function findSideOfBoxes(
  holeBox: Box3,
  faceBoxes: readonly FaceBox[],
  localCS: LocalCS,
  size: HoleSize,
): FaceBox[]
export function findSideOfBoxes(
  holeBox: Box3,
  faceBoxes: readonly FaceBox[],
  inverse: Matrix4,
  size: HoleSize,
  baseFaces: readonly TFace[],
): Box3
export function findSideOfBoxes(
  holeBox: Box3,
  faceBoxes: readonly FaceBox[],
  axes: LocalCS | Matrix4,
  size: HoleSize,
  baseFaces: readonly TFace[] = [],
): FaceBox[] | Box3 {
  // Either form of the axes yields the same thing here, the height of the hole's middle along z of
  // the part.
  if (!(axes instanceof Matrix4)) return sidesOfHole(holeBox, faceBoxes, toLocal(size.center, axes).z, size)
  const sides = sidesOfHole(holeBox, faceBoxes, size.center.clone().applyMatrix4(axes).z, size)
  // union changes the box it is called on, and this one belongs to the caller's list, hence the
  // clone.
  if (sides.length === 2) return sides[0].box.clone().union(sides[1].box)
  return new Box3().setFromPoints(baseFaces.flatMap(getFacePoints).map((point) => point.clone().applyMatrix4(axes)))
}

function sidesOfHole(holeBox: Box3, faceBoxes: readonly FaceBox[], middle: number, size: HoleSize): FaceBox[] {
  // Seen along z a flat face that stands edge-on has no area, so it can't cover half of the hole.
  // The wall of a round hole drops out as a cylinder.
  const sides = filterIntersectingBoxes(findIntersectBoxes(faceBoxes, holeBox), holeBox)
    .filter(
      ({ face }) => face.get('totalArea', face.area()) >= size.area && face.surfaceType() !== 'cylindricalSurface',
    )
    .map((side) => ({ ...side, height: (side.box.min.z + side.box.max.z) / 2 - middle }))
  // Multiplying by sense lets one search serve both ways: of the heights 9, 4 and -9 it takes 9
  // for 1 and -9 for -1.
  const outermost = (sense: number) =>
    sides
      .filter(({ height }) => sense * height > NEAR)
      .toSorted((a, b) =>
        isEqual(a.height, b.height) ? sense * (b.face.area() - a.face.area()) : sense * (b.height - a.height),
      )[0]
  // With one side missing the other stands alone, and it may be the lower one, so callers have to
  // check the count.
  return [outermost(1), outermost(-1)].flatMap((side) => (side ? { face: side.face, box: side.box } : []))
}

/** Faces that stand out beyond the two sides. */
export function searchProtrudingFace(
  faceBoxes: readonly FaceBox[],
  size: HoleSize,
  localCS: LocalCS,
  sides: readonly FaceBox[],
) {
  // Needs at least one side; with none, lowest and highest would be infinite.
  const lowest = Math.min(...sides.map(({ box }) => box.min.z))
  const highest = Math.max(...sides.map(({ box }) => box.max.z))
  // For a width of 9 the limit lies 6 above the middle of the hole; faces that begin higher, such
  // as those of the arms, are left out.
  const limit = toLocal(size.center, localCS).y + (size.width * 2) / 3
  const others = faceBoxes.filter(({ face, box }) => box.min.y <= limit && !sides.some((side) => side.face === face))
  return {
    positiveProtrudes: others.filter(({ box }) => box.min.z >= highest - NEAR).map(({ face }) => face),
    negativeProtrudes: others.filter(({ box }) => box.max.z <= lowest + NEAR).map(({ face }) => face),
  }
}

/** Groups faces that hang together. */
export function splitProtrudingFace(faces: readonly TFace[]): TFace[][] {
  // Holds the faces not yet in a patch. Deleting from it during the loop is intended: a Set
  // doesn't visit entries removed before their turn.
  const left = new Set(faces)
  const patches: TFace[][] = []
  for (const first of left) {
    left.delete(first)
    const patch = [first]
    // The patch grows while it is walked, so neighbours of neighbours are reached as well. delete
    // is true just for a given face not yet taken, which keeps patches from sharing one.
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
  // Callers subtract from the result in place; the copy keeps the points of the face as they are.
  return points.reduce((best, point) => (point.dot(direction) > best.dot(direction) ? point : best)).clone()
}

/** Of the faces that lie wholly beyond the middle of a hole the nearest. */
export function findStepFace(faceBoxes: readonly FaceBox[], size: HoleSize, direction: Vector3): FaceBox | undefined {
  const back = direction.clone().negate()
  let best: { step: FaceBox; distance: number } | undefined
  for (const step of faceBoxes) {
    // The farthest point backwards is the nearest one forwards, so a positive distance means that
    // the whole face lies beyond the middle.
    const distance = getOutermostPointOnVDirFromFace(step.face, back).sub(size.center).dot(direction)
    if (distance > NEAR && (!best || distance < best.distance - NEAR)) best = { step, distance }
  }
  return best?.step
}

export function distanceBetweenFaces(faceA: TFace, faceB: TFace, direction: Vector3): number {
  const [a, b] = [getTFaceNormal(faceA), getTFaceNormal(faceB)]
  // Parallel planes have one distance, wherever their outermost points lie.
  if (a && b && isVectorParall(a, b)) return getTwoPlaneDistance([faceA, faceB], a, 1e-3)
  // Otherwise the outermost points count, so faceA has to be the one that lies ahead along the
  // direction.
  const top = getOutermostPointOnVDirFromFace(faceA, direction)
  return Math.abs(top.sub(getOutermostPointOnVDirFromFace(faceB, direction.clone().negate())).dot(direction))
}

/** The axis of a hole is square to the faces in which it ends. */
export function accurateDirection(sides: readonly FaceBox[], z: Vector3): Vector3 {
  for (const { face } of sides) {
    const normal = getTFaceNormal(face)
    // The two sides may look opposite ways; the flip keeps the result on the side of z, so that
    // upper and lower stay as they were.
    if (normal && isVectorParall(normal, z, 0.1)) return normal.multiplyScalar(normal.dot(z) < 0 ? -1 : 1)
  }
  return z
}

/** Of those that reach farthest, a flat one that lies across the direction. */
export function getOutermostFace(patch: readonly TFace[], side: TFace, direction: Vector3): TFace {
  const reachOf = (face: TFace) => getOutermostPointOnVDirFromFace(face, direction).dot(direction)
  // The side itself takes part, so an empty patch gives it back and there is always a highest
  // face.
  const faces = [side, ...patch].map((face) => ({ face, reach: reachOf(face) }))
  const top = Math.max(...faces.map(({ reach }) => reach))
  const highest = faces.filter(({ reach }) => reach >= top - NEAR).map(({ face }) => face)
  // A flat face is preferred because distanceBetweenFaces can then measure from plane to plane.
  return highest.find((face) => isVectorParall(getTFaceNormal(face) ?? new Vector3(), direction)) ?? highest[0]
}

/** How deep a bracket is at its largest hole, with all that stands out round it. */
export function getBracketD(holes: readonly SizedHole[], solid: TSolid, localCS: LocalCS): number {
  const [largest] = holes.toSorted((a, b) => (isEqual(a.size.area, b.size.area) ? 0 : b.size.area - a.size.area))
  // A part without holes has depth 0 here.
  if (!largest) return 0
  const { size } = largest
  const faceBoxes = buildFacesBoxes(solid.getFaces(), localCS)
  const holeBox = createInfiniteHoleBox(largest, solid, faceBoxes, localCS)
  const sides = findSideOfBoxes(holeBox, faceBoxes, localCS, size)
  const [upper, lower] = sides
  // The hole must lie between two faces; with fewer there is nothing to measure.
  if (!lower) return 0
  const { positiveProtrudes, negativeProtrudes } = searchProtrudingFace(faceBoxes, size, localCS, sides)
  const hole = convertBox3ToBox2(holeBox)
  // A patch has to contain the whole outline of the hole. A boss of radius 8 round a bore of 4.5
  // does, one beside it doesn't and the plain side stays.
  const overHole = (faces: readonly TFace[]) =>
    splitProtrudingFace(faces).find((patch) => isBoxContainedByAnother(hole, projectGroup2Plane(patch, localCS))) ?? []
  const axis = accurateDirection(sides, localCS.z)
  // With sides at -9 and 9 and a boss that ends at 12 the outcome is 21 instead of 18.
  return distanceBetweenFaces(
    getOutermostFace(overHole(positiveProtrudes), upper.face, axis),
    getOutermostFace(overHole(negativeProtrudes), lower.face, axis.clone().negate()),
    axis,
  )
}
