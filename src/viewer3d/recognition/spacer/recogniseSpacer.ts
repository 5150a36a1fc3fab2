/*
 * Turns the solids of a spacer into lettered lengths and a set of local axes. The part type picks
 * a measurer, with the square one as the fallback. Each measurer puts the solids in order of size,
 * finds a reference face on them and takes the extents over that face. A face that cannot be found
 * ends in an exception.
 */
import type { Vector3 } from 'three'
import { Circle3d } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { getPointToPlaneDistance } from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { between, isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { ownAxes, solidCenterAlong } from '../shared/localBox.ts'
import type { PartType } from '../shared/names.ts'
import { type AttachmentApiRes, getSpacerApiRes } from '../shared/results.ts'
import {
  facesOf,
  firstVertex,
  getDirection,
  getMaxAreaFace,
  getSolidWLH,
  getWidthLength,
  getWLH,
  LEAN,
} from './extents.ts'

interface SpacerMeasures {
  data: Readonly<Record<string, number>>
  local: LocalCS
}

const circleOf = (edge: TEdge): Circle3d | undefined => {
  const curve = edge.get3DEdge()?.curve3d.getBasicCurve()
  return curve instanceof Circle3d ? curve : undefined
}

/** The arcs that bound a face; a whole circle is the rim of a hole. */
const arcsOf = (face: TFace): Circle3d[] =>
  face.getSubEdges().flatMap((edge) => (edge.startEnd() && circleOf(edge)) || [])

const isParallel = (a: TFace, b: TFace) => isVectorParall(getDirection(a), getDirection(b))

/**
 * Sorts in place, so the array of the caller changes too.
 */
const bySize = (solids: TSolid[]) => solids.sort((a, b) => b.getSize() - a.getSize())

/** The face on which a spacer with a round top stands. */
export function getBottomFace(solid: TSolid, secondSolid?: TSolid): TFace | undefined {
  const faces = solid.getFaces()
  if (secondSolid) {
    const others = secondSolid.getFaces()
    return faces.find((face) => !arcsOf(face).length && others.some((other) => isParallel(face, other)))
  }
  // A rounding has an arc at either end, a flat side of the wedge only one. Its direction is that
  // of a plane through four of its corners, which in an even wedge is parallel to the bottom.
  // Without a match the first face answers.
  const round = faces.filter((face) => arcsOf(face).length === 2)
  return faces.find((face) => round.some((other) => other !== face && isParallel(face, other))) ?? faces[0]
}

/** Measures a spacer with a round top. Sorts the solids, the largest first. */
export function getTriangleSpacer(solids: TSolid[]): SpacerMeasures {
  const [solid, secondSolid] = bySize(solids)
  const bottom = getBottomFace(solid, secondSolid)
  if (!bottom) throw new Error('bottom face not found')
  const [place, normal] = [firstVertex(bottom), getDirection(bottom)]
  let top: { circle: Circle3d; height: number } | undefined
  for (const face of solid.getFaces()) {
    const [circle] = arcsOf(face)
    const height = getPointToPlaneDistance(firstVertex(face), normal, place)
    // The height of one corner only ranks the faces; C comes from getSolidWLH. Within the
    // tolerance the earlier face stays.
    if (circle && (!top || height > top.height + TOLERANCE)) top = { circle, height }
  }
  if (!top) throw new Error('top face not found')
  const { height, width, local } = getSolidWLH(solids, bottom)
  // A bottom of 60 by 15 has parallel sides 15 and 60 apart; the second smallest distance gives A
  // = 60.
  return { data: { R: top.circle.radius(), C: height, A: getWidthLength(bottom).length, B: width }, local }
}

/** The face over which a block is measured. */
export function getBaseFace(solid: TSolid, secondSolid?: TSolid): TFace | undefined {
  if (secondSolid) {
    const largest = solid.getFaces().reduce((best, face) => (face.area() > best.area() + TOLERANCE ? face : best))
    const axes = ownAxes(largest)
    const apart = between(solidCenterAlong(secondSolid, axes), solidCenterAlong(solid, axes))
    // The base is square to the line between the two centres, so that the height runs through both
    // solids. Centres that are offset sideways may leave no such face.
    return facesOf([solid, secondSolid]).find((face) => isVectorParall(getDirection(face), apart))
  }
  const sides: { face: TFace; direction: Vector3 }[] = []
  for (const face of solid.getFaces()) {
    const direction = getDirection(face)
    if (!sides.some((side) => isVectorParall(side.direction, direction))) sides.push({ face, direction })
  }
  const along = solid.getEdges().map((edge) => edge.direction())
  // Counts, for each direction, the edges that run square to it. In a plain box that is 8 of 12,
  // which is not enough below, so getMaxAreaFace decides. A six-sided prism has 12 for its base
  // and 10 for each side, so its base wins.
  const counts = sides.map(({ direction }) => along.filter((edge) => isVectorVertical(edge, direction, LEAN)).length)
  const highest = Math.max(...counts)
  const isClear = highest > 8 && counts.every((count) => count % 2 === 0)
  return isClear ? sides[counts.indexOf(highest)].face : getMaxAreaFace(solid.getFaces())
}

function measureBlock(solids: TSolid[], extentsOver: typeof getWLH): SpacerMeasures {
  const [solid, secondSolid] = bySize(solids)
  const base = getBaseFace(solid, secondSolid)
  if (!base) throw new Error('base face not found')
  const { height, length, width } = extentsOver(solids, base)
  // The axes come from getSolidWLH whichever way the lengths are measured.
  return { data: { A: length, B: width, C: height }, local: getSolidWLH(solids, base).local }
}

/** Measures a block between its sides. Sorts the solids, the largest first. */
export const getSquareSpacer = (solids: TSolid[]) => measureBlock(solids, getWLH)

/** Measures a block whose ends may both lean, so that it has no sides for its length. Sorts the solids too. */
export const getTrapezoidalSpacer = (solids: TSolid[]) => measureBlock(solids, getSolidWLH)

const measurers: Partial<Record<PartType, (solids: TSolid[]) => SpacerMeasures>> = {
  TriangularSpacer: getTriangleSpacer,
  TrapezoidalSpacer: getTrapezoidalSpacer,
}

/** Throws when the spacer lacks a face by which it is measured. */
export function recogniseSpacer(solids: readonly TSolid[], type: PartType): AttachmentApiRes | undefined {
  // The measurer sorts this copy, so it must run before getSpacerApiRes, which then gets the
  // largest solid first; the list of the caller keeps its order.
  const sorted = [...solids]
  const { data, local } = (measurers[type] ?? getSquareSpacer)(sorted)
  return getSpacerApiRes(sorted, data, local, type)
}
