/*
 * Recognises a bracket from its solids and returns its lettered measures with a local frame.
 * Repeated solids are removed and the rest sorted by size, largest first; two lead to the variant
 * with a plate, three to the one with nuts. Both variants look for the two U-shaped ends of the
 * first solid and give up without them, then measure along and across these ends. The steps after
 * the sorting rely on its order, because they take the bracket from the first position.
 */
import { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { CylindricalSurface } from '../../brep/model/surfaces.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { between, type Coords, isVectorParall, VectorUtil } from '../../brep/space/vectors.ts'
import { type LocalCS, negated, ORIGIN } from '../shared/ax2.ts'
import { getProjectPoints } from '../shared/contours.ts'
import { facesAcross, outerEdges } from '../shared/edges.ts'
import { distanceToFacePlane, getFaceCenter } from '../shared/faces.ts'
import { getHoles } from '../shared/holes.ts'
import { retrieveValidDirectionByPoints, retrieveValidDirectionVector } from '../shared/orient.ts'
import { indexesOf, type IronBracketRecord } from '../shared/results.ts'
import {
  getBoxWidthAndHeight,
  getInstallationGrooveApertureWidth,
  getUFaceProjectDirection,
  type Groove,
  recognitionUFace,
} from './uFaces.ts'

type UFaces = readonly [TFace, TFace]

const centerOf = (face: TFace) => face.getCenterByPoints() ?? face.location()

/**
 * Measured along the normal of the first end, so a sideways shift between the centres adds
 * nothing; the absolute value makes the order of the ends irrelevant.
 */
export const getBracketLength = ([first, second]: UFaces) =>
  Math.abs(VectorUtil.distanceAlong(centerOf(first), centerOf(second), first.direction()))

/** The outlines of all faces of the plate in the frame of an end of the bracket. */
export const getAssemblyPlateProjectPoints = (
  plate: TSolid,
  origin: Coords,
  vDir: Vector3,
  vxDir: Vector3,
  vyDir: Vector3,
) => plate.getFaces().flatMap((face) => getProjectPoints(face, origin, vDir, vxDir, vyDir))

/** With the plate. */
export function getBracketHeight(plate: TSolid, uFace: TFace): number {
  const { vDir, vxDir, vyDir } = getUFaceProjectDirection(uFace)
  // Plate and end must be projected with the same origin and axes, or their common box would mean
  // nothing.
  const origin = centerOf(uFace)
  return getBoxWidthAndHeight([
    ...getAssemblyPlateProjectPoints(plate, origin, vDir, vxDir, vyDir),
    ...getProjectPoints(uFace, origin, vDir, vxDir, vyDir),
  ]).height
}

/** The plate's sizes along, across and up the bracket, and where it lies. */
export function getAssemblyPlateDistanceInfo(uFace: TFace, plate: TSolid, length: number, { up, bottom }: Groove) {
  const vDir = uFace.direction()
  // With the groove's bottom as origin, x runs across, y up and z along the bracket.
  const points = getAssemblyPlateProjectPoints(plate, bottom, vDir, up.clone().cross(vDir), up)
  const extent = (axis: 'x' | 'y' | 'z') => {
    const values = points.map((point) => point[axis])
    return { min: Math.min(...values), max: Math.max(...values) }
  }
  const [across, height, along] = [extent('x'), extent('y'), extent('z')]
  // For a length of 120 and a plate from -80 to -20 along the bracket, the plate is 60 long and
  // the gaps to the ends are 20 and 40, of which 20 counts. Heights from -16 to -10 give S = 6 and
  // T = 10, the side nearer to the groove's bottom.
  return {
    assemblyPlateLength: along.max - along.min,
    // The end lies at 0, the body behind it.
    distanceBetweenAssemblyPlateAndEndPiece: Math.min(Math.abs(along.max), Math.abs(length + along.min)),
    R: across.max - across.min,
    S: height.max - height.min,
    T: Math.min(Math.abs(height.min), Math.abs(height.max)),
  }
}

export function _getLocalCS([first, second]: UFaces, solid: TSolid, hasNuts: boolean): LocalCS {
  const towards = retrieveValidDirectionVector(second, first, second.direction())
  const x = hasNuts ? towards : negated(towards)
  const center = centerOf(first)
  // Dropping the solid's centre into the plane of the end removes its position along the bracket,
  // so y depends only on which side of the end the solid lies.
  const foot = getPointToPlaneFootPoint(solid.getCenter(), center, first.direction())
  const y = retrieveValidDirectionByPoints(center, foot, getUFaceProjectDirection(first).vyDir)
  // As the cross product of the other two, z keeps the frame right-handed whichever signs they
  // got.
  return { x, y, z: x.clone().cross(y) }
}

export function getLocalCS(uFaces: UFaces, solid: TSolid, hasNuts: boolean, holeCenter: Coords = ORIGIN): LocalCS {
  const [first, second] = uFaces
  // The variant with a plate takes the ends in reverse order and needs no hole.
  if (!hasNuts) return _getLocalCS([second, first], solid, false)
  const { x, y, z } = _getLocalCS(uFaces, solid, true)
  const foot = getPointToPlaneFootPoint(holeCenter, centerOf(first), first.direction())
  const isTurned = retrieveValidDirectionByPoints(centerOf(first), foot, x).dot(x) < 0
  // x and z change sign together, since turning x alone would make the frame left-handed.
  return isTurned ? { x: negated(x), y, z: negated(z) } : { x, y, z }
}

export function recognitionBracketWithoutNuts(body: TSolid, plate: TSolid): IronBracketRecord | undefined {
  const uFaces = recognitionUFace(body)
  if (!uFaces.length) return undefined
  const [first] = uFaces
  const { A, dirInfo } = getInstallationGrooveApertureWidth(first)
  // Without the groove's directions the plate can't be placed, so there is no result at all.
  if (!dirInfo) return undefined
  const C = getBracketLength(uFaces)
  // The two renamed sizes become P and Q; what remains, R, S and T, goes into the record under its
  // own letters.
  const { assemblyPlateLength, distanceBetweenAssemblyPlateAndEndPiece, ...plateInfo } = getAssemblyPlateDistanceInfo(
    first,
    plate,
    C,
    dirInfo,
  )
  return {
    A,
    C,
    E: getBracketHeight(plate, first),
    P: assemblyPlateLength,
    Q: distanceBetweenAssemblyPlateAndEndPiece,
    ...plateInfo,
    localCS: getLocalCS(uFaces, plate, false),
    solidIds: indexesOf([body, plate]),
    hasNuts: false,
  }
}

/** The hole of a nut: of several round walls the narrowest. */
function holeOf(nut: TSolid): TFace | undefined {
  const walls = getHoles(nut)
    .flatMap(({ holeFaces }) => holeFaces.flat())
    .map((id) => nut.store.ensure<TFace>(id))
    .filter((face) => ['cylindricalSurface', 'linearExtrusionSurface'].includes(face.surfaceType() ?? ''))
  const radiusOf = (face: TFace) => {
    const surface = face.surface()
    return surface instanceof CylindricalSurface ? surface.radius() : undefined
  }
  // Radii of 5 and 3 give 2, which puts the 3 first. A pair in which one wall has no radius counts
  // as equal, and a nut without such walls yields nothing.
  return walls.sort((a, b) => {
    const [one, other] = [radiusOf(a), radiusOf(b)]
    return one === undefined || other === undefined ? 0 : one - other
  })[0]
}

/** Between the holes of two nuts, and from them to the nearer end of the bracket. */
export function getHoleDistance([, second, third]: readonly TSolid[], uFaces: readonly TFace[]) {
  // The first solid is skipped because it is the bracket. If either nut is absent or has no hole,
  // there are no distances.
  const holes = [second, third].map((nut) => nut && holeOf(nut))
  if (!holes[0] || !holes[1]) return undefined
  const [holeCenter, other] = [getFaceCenter(holes[0]), getFaceCenter(holes[1])]
  // Each hole is measured to each end. With ends 120 apart and holes 20 and 80 from the first,
  // these are 20, 80, 100 and 40, so the result is 20, and 60 between the holes.
  const toEnds = uFaces.flatMap((face) => [holeCenter, other].map((center) => distanceToFacePlane(center, face)))
  return {
    distanceBetweenHoles: holeCenter.distanceTo(other),
    distanceBetweenHoleAndUFace: Math.min(...toEnds),
    holeCenter,
  }
}

/** To the farthest of the faces that lie square to the height of an end. */
export function getDistanceBetweenHoleCenterAndGlassEdge(point: Coords, uFace: TFace): number {
  const { vxDir } = getUFaceProjectDirection(uFace)
  // Straight edges along the width of the end lead to the faces that border it there.
  const faces = outerEdges(uFace)
    .filter((edge) => edge.get3DEdge()?.type === 'line' && isVectorParall(edge.direction(), vxDir))
    .flatMap((edge) => facesAcross(edge, uFace))
  // The leading 0 is the answer when no face was found; without it the maximum would be minus
  // infinity.
  return Math.max(0, ...faces.map((face) => distanceToFacePlane(point, face)))
}

export function recognitionBracketWithNuts(solids: readonly TSolid[]): IronBracketRecord | undefined {
  const uFaces = recognitionUFace(solids[0])
  if (!uFaces.length) return undefined
  const holes = getHoleDistance(solids, uFaces)
  const holeCenter = holes?.holeCenter
  // Missing holes don't stop the recognition: F, N and Q become 0, the hole centre becomes the
  // zero point, and the frame falls back to its default origin. The larger nut decides the side to
  // which y points.
  return {
    A: getInstallationGrooveApertureWidth(uFaces[0]).A,
    C: getBracketLength(uFaces),
    F: holeCenter ? getDistanceBetweenHoleCenterAndGlassEdge(holeCenter, uFaces[0]) : 0,
    N: holes?.distanceBetweenHoles ?? 0,
    Q: holes?.distanceBetweenHoleAndUFace ?? 0,
    localCS: getLocalCS(uFaces, solids[1], true, holeCenter),
    asmHoleCenter: holeCenter ?? new Vector3(),
    solidIds: indexesOf(solids),
    hasNuts: true,
  }
}

/** A solid that lies in the same box as an earlier one is the same. */
function withoutRepeated(solids: readonly TSolid[]): TSolid[] {
  const kept: { solid: TSolid; box: ReturnType<TSolid['bBox3']> }[] = []
  for (const solid of solids) {
    const box = solid.bBox3()
    // Both corners of the boxes must agree within 0.001 in every coordinate. The earlier solid
    // stays, and later ones are compared only with those that were kept.
    const isKnown = kept.some(({ box: { min, max } }) =>
      [between(min, box.min), between(max, box.max)].every((gap) =>
        gap.toArray().every((value) => Math.abs(value) <= 1e-3),
      ),
    )
    if (!isKnown) kept.push({ solid, box })
  }
  return kept.map(({ solid }) => solid)
}

/** Measures a bracket with its assembly plate, or with its two nuts; nothing when there are more or fewer solids. */
export function recognitionIronBracket(solids: readonly TSolid[]): IronBracketRecord | undefined {
  // The sort works on the new list from withoutRepeated, so the caller's order stays as it was.
  // Repeats have to go first, because the number of solids left chooses the variant.
  const sorted = withoutRepeated(solids).sort((a, b) => b.getSize() - a.getSize())
  if (sorted.length === 2) return recognitionBracketWithoutNuts(sorted[0], sorted[1])
  return sorted.length === 3 ? recognitionBracketWithNuts(sorted) : undefined
}
