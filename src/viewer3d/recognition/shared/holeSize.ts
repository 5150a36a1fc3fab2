/*
 * Measures a hole from the faces of its walls, along the axes of the part. Walls that are all
 * cylindrical give a diameter, two cylinders joined by planes count as a slot, and other shapes
 * get the box round their outline points. A round hole takes its centre from its first wall, the
 * others from that box, turned back into model coordinates.
 */
import { Vector3 } from 'three'
import { Circle3d } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import { CylindricalSurface } from '../../brep/model/surfaces.ts'
import { between, isVectorParall } from '../../brep/space/vectors.ts'
import type { LocalCS } from './ax2.ts'
import { getFaceCenter, outlinePoints } from './faces.ts'
import { boxAlong, fromLocal } from './localBox.ts'

export interface HoleSize {
  length: number
  width: number
  /**
   * Length times width, also for a round hole: radius 4 gives 8 × 8 = 64.
   */
  area: number
  center: Vector3
}

/** The middle of the box round several faces. */
export const getTFacesCenter = (faces: readonly TFace[], localCS: LocalCS) =>
  fromLocal(boxAlong(faces.flatMap(outlinePoints), localCS).getCenter(new Vector3()), localCS)

/** How large the hole is that these walls surround, seen along z. */
export function getLayerHoleInfo(faces: readonly TFace[], localCS: LocalCS): HoleSize {
  const round = faces.filter((face) => face.surface() instanceof CylindricalSurface)
  const sized = (length: number, width: number, center = getTFacesCenter(faces, localCS)) => ({
    length,
    width,
    area: length * width,
    center,
  })
  // Without the length test an empty list would pass too, as 0 equals 0, and `round[0]` would be
  // undefined.
  if (round.length && round.length === faces.length) {
    const diameter = 2 * (round[0].surface() as CylindricalSurface).radius()
    return sized(diameter, diameter, getFaceCenter(round[0]))
  }
  // Purely cylindrical walls have returned above, so two cylinders that get here come with at
  // least one plane.
  const isSlot = round.length === 2 && faces.every((face) => round.includes(face) || face.surfaceType() === 'plane')
  if (isSlot) {
    const { length, width } = getSlotHoleSize([round[0], round[1]], localCS)
    return sized(length, width)
  }
  const { x, y } = boxAlong(faces.flatMap(outlinePoints), localCS).getSize(new Vector3())
  return sized(Math.max(x, y), Math.min(x, y))
}

/** Length and width of a slot with two round ends. */
export function getSlotHoleSize(ends: readonly [TFace, TFace], { x, y }: LocalCS): { length: number; width: number } {
  const centers = ends.map((face) =>
    face
      .getEdge()
      .boundarys.map((edge) => edge.get3DEdge()?.curve3d.getBasicCurve())
      .find((curve) => curve instanceof Circle3d)
      ?.center(),
  )
  const [first, second] = centers
  if (!first || !second) console.warn('槽孔圆弧面弧边起始点不正确')
  const radii = ends.reduce((sum, face) => sum + (face.surface() as CylindricalSurface).radius(), 0)
  // Radii 5 and 5 with centres 20 apart along x give 5 + 5 + 20 = 30. The absolute value makes the
  // order of the ends irrelevant; unless both centres are found, the radii alone count.
  const length = radii + (first && second ? Math.abs(between(first, second).dot(x)) : 0)
  // No point of one end lies across from one of the other: each end has its own width.
  const points = ends.flatMap(outlinePoints)
  let width = 0
  for (const [i, point] of points.entries()) {
    for (const other of points.slice(i + 1)) {
      const offset = between(point, other)
      // The longest offset along y wins: straight sides at y = -5 and y = 5 give 10.
      if (offset.length() > width && isVectorParall(offset, y)) width = offset.length()
    }
  }
  return { length: Math.max(length, width), width: Math.min(length, width) }
}
