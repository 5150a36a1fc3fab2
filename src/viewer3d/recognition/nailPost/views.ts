/*
 * Derives a part's named views from the directions of its faces. The base face gives the viewing
 * axis, the smaller of the two side faces gives up, and their cross product the third axis. The
 * views are signs and turns of these three, and only the section can take its origin from the
 * part.
 */
import { Quaternion } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { formatAx2, negated, ORIGIN, type ViewAx2 } from '../shared/ax2.ts'
import { outerEdges } from '../shared/edges.ts'
import { retrieveValidDirectionVector } from '../shared/orient.ts'

const EIGHTH = Math.PI / 4

/** From where a part is drawn that stands on a base face and has two faces at its sides. */
export function transform3DDataInto2DProjection(
  baseFace: TFace,
  face: TFace,
  twoFaces: readonly TFace[],
  sectionFace: TFace,
): Record<string, ViewAx2> {
  const [one, other] = twoFaces
  if (!one || !other) return {}
  const away = retrieveValidDirectionVector(baseFace, face, baseFace.direction())
  const [smaller, larger] = one.area() > other.area() ? [other, one] : [one, other]
  const up = retrieveValidDirectionVector(larger, smaller, smaller.direction())
  const right = up.clone().cross(away)
  const [left, down] = [negated(right), negated(away)]
  // The right-hand factor acts first: 45 degrees about left, then 45 about up.
  const turn = new Quaternion().setFromAxisAngle(up, EIGHTH).multiply(new Quaternion().setFromAxisAngle(left, EIGHTH))
  // Without outer edges this is undefined, and the section starts at ORIGIN.
  const [longest] = outerEdges(sectionFace).toSorted((a, b) => b.length() - a.length())
  return {
    front: formatAx2(ORIGIN, away, right),
    back: formatAx2(ORIGIN, down, left),
    right: formatAx2(ORIGIN, left, away),
    top: formatAx2(ORIGIN, up, right),
    isometric: formatAx2(ORIGIN, down.clone().applyQuaternion(turn), left.clone().applyQuaternion(turn)),
    'sectionA-A': formatAx2(longest?.middle() ?? ORIGIN, negated(up), left),
  }
}
