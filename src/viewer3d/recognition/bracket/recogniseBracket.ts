/*
 * Turns a set of solids into the measures of a bracket. The direction comes first, since the
 * boundary faces, the groove, the holes and the lengths are all taken in its axes; the groove in
 * turn needs the boundary faces, and F needs the bottom faces of the groove. The record goes on to
 * the API result, while the analysis keeps the geometry behind it.
 */
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import type { BracketAnalysis } from '../shared/highlight.ts'
import { solidCenterAlong } from '../shared/localBox.ts'
import type { PartType } from '../shared/names.ts'
import { type AttachmentApiRes, type BracketRecord, getBracketApiRes, indexesOf } from '../shared/results.ts'
import { getBracketDirection } from './axes.ts'
import { recognizeBoundingFaceByAxis, recognizeBracketThickness } from './bounds.ts'
import { getBracketD } from './depth.ts'
import { getC, getF, getG, getUShapeSize } from './groove.ts'
import { getBracketHoles } from './holes.ts'

/** Measures the largest solid; a nut in its hole is the other one. */
export function analyseBracket(solids: readonly TSolid[]): { record: BracketRecord; analysis: BracketAnalysis } {
  // Sorts a copy, so indexesOf below still sees the solids in the caller's order. At least one
  // solid is required.
  const [solid] = solids.toSorted((a, b) => b.getSize() - a.getSize())
  const { store } = solid
  const localCS = getBracketDirection(solid)
  const boundaryInfo = recognizeBoundingFaceByAxis(localCS, solid)
  const { A, B, uShapeInfo } = getUShapeSize(boundaryInfo, localCS)
  const { asmHoles, positioningHoles } = getBracketHoles(solid, localCS)
  const holes = [...asmHoles, ...positioningHoles]
  const center = solidCenterAlong(solid, localCS)
  // The first of the largest holes is the reference for F and G; without one both are 0 and the
  // center of the solid takes its place.
  const hole = asmHoles[0]?.center
  // Both ends of the groove usually lead to the same bottom faces, so the ids are made unique.
  const groundIds = new Set(uShapeInfo.bottom.flatMap(({ bottomFaces }) => bottomFaces))
  const ground = [...groundIds].map((id) => store.ensure<TFace>(id))
  const [top] = boundaryInfo.topFaces
  return {
    record: {
      A,
      B,
      C: getC(solid, localCS),
      D: getBracketD(holes, solid, localCS),
      E: (top && recognizeBracketThickness(top)) ?? 0,
      F: hole ? getF(hole, ground, localCS) : 0,
      G: hole ? getG(hole, boundaryInfo, localCS) : 0,
      localCS,
      center,
      asmHoleCenter: hole ?? center,
      solidIds: indexesOf(solids),
    },
    analysis: { store, holes, boundaryInfo, uShapeInfo },
  }
}

export const recogniseBracket = (solids: readonly TSolid[], type: PartType): AttachmentApiRes | undefined =>
  getBracketApiRes(type, analyseBracket(solids).record)
