/*
 * Turns the largest solid of a part into a record of twelve measures with its own frame. The
 * mounting faces are found first, because the frame comes from them and nearly every later measure
 * is taken along its z. Jaw and step are measured only for the types that have them; the rest is
 * read off the base, the round shaft and the overall extent.
 */
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { isPlaneCircular } from '../shared/contours.ts'
import { outerEdges } from '../shared/edges.ts'
import { isPlane } from '../shared/faces.ts'
import { solidCenterAlong } from '../shared/localBox.ts'
import { indexesOf, type PinRecord } from '../shared/results.ts'
import { getMountingJawInfo } from './jaw.ts'
import { findMountingFaces, getMatchingAngle, getMountingCS, getMountingWidthOfLargeAndSmallEnd } from './mounting.ts'
import { extentAlong, getCylinderOrConicalSurfaceWithMaxRadius, getNotchNum, getStepThickness } from './shaft.ts'

/**
 * The names steer the measuring: the prefix "Clamp" turns on the jaw and the suffix "WithEdge" the
 * step, so a new type has to follow this pattern.
 */
export type NailPostType = 'StraightNailPost' | 'StraightNailPostWithEdge' | 'ClampNailPost' | 'ClampNailPostWithEdge'

/** The face on which the post stands. */
function findBaseFace(solid: TSolid, { z }: LocalCS): TFace | undefined {
  // Of the flat faces looking against z, the one lowest along z.
  return solid
    .getFaces()
    .filter((face) => isPlane(face) && face.direction().dot(z) < -0.999)
    .sort((a, b) => a.location().dot(z) - b.location().dot(z))[0]
}

/** Length and width of the base, measured along its longest straight side. */
function baseSizes(base: TFace, { x, z }: LocalCS): [length: number, width: number] {
  const [longest] = outerEdges(base)
    .filter((edge) => edge.get3DEdge()?.type === 'line')
    .sort((a, b) => b.length() - a.length())
  // A base without straight sides, such as a round one, is measured along x instead.
  const along = longest?.direction() ?? x
  const points = base.getBoundaryPoints()
  const [one, other] = [along, along.clone().cross(z)].map((direction) => extentAlong(points, direction))
  // The larger extent is the length, whichever way the longest side runs: 36 by 28 gives [36, 28].
  return [Math.max(one, other), Math.min(one, other)]
}

/** Measures the largest of the solids; nothing when it has no two mounting faces that lean towards each other. */
export function recogniseNailPost(solids: readonly TSolid[], type: NailPostType): PinRecord | undefined {
  // Sorts a copy, so the caller's list keeps its order. An empty list leaves solid undefined and
  // ends in the return below.
  const [solid] = solids.toSorted((a, b) => b.getSize() - a.getSize())
  const mountingFaces = solid && findMountingFaces(solid)
  if (!mountingFaces) return undefined
  const localCS = getMountingCS(mountingFaces)
  const { z } = localCS
  const faces = solid.getFaces()
  const points = faces.flatMap((face) => face.getBoundaryPoints())
  const jaw = type.startsWith('Clamp') ? getMountingJawInfo(solid, z) : undefined
  const { dataD, dataE } = getMountingWidthOfLargeAndSmallEnd(mountingFaces, localCS)
  const { maxRadiusFaces, maxDiameter } = getCylinderOrConicalSurfaceWithMaxRadius(faces)
  const base = findBaseFace(solid, localCS)
  const [length, width] = base ? baseSizes(base, localCS) : [0, 0]
  // The order is a contract: consumers read measures by place, from A at index 0 to L at index 11.
  // A missing base, step or jaw leaves 0 in its place, so the length stays twelve.
  const dimensions = [
    jaw ? jaw.dataA : getMatchingAngle(mountingFaces, localCS),
    getNotchNum(maxRadiusFaces, z),
    type.endsWith('WithEdge') ? getStepThickness(mountingFaces, z) : 0,
    dataD,
    dataE,
    maxDiameter,
    extentAlong(points, z),
    length,
    width,
    0,
    jaw?.dataK ?? 0,
    jaw?.dataJ ?? 0,
  ]
  if (base) isPlaneCircular(base, dimensions)
  return {
    dimensions,
    type,
    solidIds: indexesOf([solid]),
    localCS: { localCS, center: solidCenterAlong(solid, localCS) },
  }
}
