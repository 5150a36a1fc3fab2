/*
 * Builds one grooved head with known faces and runs the face walks, the middle search and the step
 * measures on it. The faces are picked by direction, area and side, so that results can be
 * compared by identity. A last test feeds bare points to the projection comparison.
 */
import { expect, test } from 'vitest'
import { bore, circle, polygon, pushUpright, standing, vec } from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { loadBrepModel } from '../../brep/model/loading.ts'
import { checkNearbySurfaceValid, isInBottomPlane } from './checks.ts'
import { getFurthestParallelFaces } from './jaw.ts'
import type { MountingFaces } from './mounting.ts'
import {
  findMiddleSurfaces,
  findTwoCommonPlaneBetweenFaces,
  getOuterShapeInfo,
  getOuterSurface,
  traversingBothSidesFaces,
} from './outer.ts'
import { getMatchingAngleAndSmallFaceStepThickness, getMaxAndMinDisOfProjectPoints } from './stepThickness.ts'

/** A head 40 deep with a groove in its top, so that it ends in two narrow faces; its sides lean by 5 over 28. */
function grooved() {
  // The base is 30 wide at height 0 and the top 20 wide at 28. The groove from x -4 to 4 goes down
  // to 18 and leaves two tops, each 6 wide.
  const outline = polygon([-15, 0], [15, 0], [10, 28], [4, 28], [4, 18], [-4, 18], [-4, 28], [-10, 28])
  const head = [1, -1].reduce(
    (body, side) => {
      // Each hole starts at half height, where the leaning side is at 12.5, and runs square to it.
      // Its round rim is the curved edge that takesPin asks for.
      const inwards = vec(-28 * side, 0, -5).normalize()
      return bore(body, circle(0, 0, 2), 3, standing(vec(12.5 * side, 0, 14), inwards, vec(0, 1)))
    },
    pushUpright(outline, 40),
  )
  const { topology, triangulations } = solidModel('Head', [{ name: 'Head', body: head }])
  const solid = loadBrepModel(topology, triangulations).compound.getMaxSolid()!
  // With a side given, the centre must lie more than 1 off the middle. That separates the tops,
  // centred at -7 and 7, from the groove floor, which looks the same way but is centred at 0.
  const at = (x: number, y: number, z: number, side = 0) =>
    solid
      .getAllPlane()
      .filter((face) => face.area() > 20 && face.direction().dot(vec(x, y, z).normalize()) > 0.999)
      .find((face) => !side || face.getCenterByPoints()!.x * side > 1)!
  const tops = [at(0, 0, 1, -1), at(0, 0, 1, 1)]
  // The groove floor is 8 by 40, hence 320; each top has 240.
  const floor = solid.getAllPlane().find((face) => Math.abs(face.area() - 320) < 1e-6)!
  return {
    solid,
    tops,
    floor,
    bottom: at(0, 0, -1),
    ends: [at(0, 1, 0), at(0, -1, 0)],
    sides: [at(-28, 0, 5), at(28, 0, 5)],
  }
}

test('what lies round two faces of a head is found from them', () => {
  const { solid, tops, floor, bottom, ends, sides } = grooved()
  const [left, right] = tops
  const mountingFaces: MountingFaces = [sides[0], sides[1]]
  const nearby = checkNearbySurfaceValid(left, right)
  expect(new Set(nearby?.mountingFaces)).toEqual(new Set(sides))
  expect(nearby?.commonPlane?.direction().x).toBeCloseTo(1)
  expect(checkNearbySurfaceValid(ends[0], ends[1])).toBeUndefined()

  expect(new Set(findTwoCommonPlaneBetweenFaces(left, right, 'descending'))).toEqual(new Set([floor, bottom]))
  // The sides touch the mounting faces and so come first, leading to the bottom; the groove walls
  // come second and meet at the floor.
  expect(traversingBothSidesFaces(left, right, mountingFaces)).toEqual({ commonPlane1: bottom, commonPlane2: floor })
  // Both sides already border the bottom, so the walk stops in its first round and sets no edges.
  expect(getOuterSurface(left, right, bottom, mountingFaces)).toEqual({ outerFace1: sides[0], outerFace2: sides[1] })

  const faces = solid.getFaces()
  const between = findMiddleSurfaces(sides[0], sides[1], faces, [undefined, undefined])
  expect(new Set(between)).toEqual(new Set([floor, bottom, ...ends]))
  expect(
    getOuterShapeInfo(mountingFaces as [(typeof sides)[0], (typeof sides)[0]], faces, [undefined, undefined])?.distance,
  ).toBeCloseTo(40)
  // The top at 28 lies above both 0 and 18. The floor at 18 lies between 0 and 28, so its two
  // directions oppose each other.
  expect(isInBottomPlane(left, bottom, floor)).toBe(true)
  expect(isInBottomPlane(floor, bottom, left)).toBe(false)

  // Both tops are equally far from the bottom, so either may be returned.
  const { furthestFaceWithMaxArea, furthestFaceWithMinArea } = getFurthestParallelFaces(solid, vec(0, 0, 1), 4)!
  expect(furthestFaceWithMaxArea).toBe(bottom)
  expect(tops).toContain(furthestFaceWithMinArea)

  const edge = bottom.getSubEdges().find((other) => ends[0].getSubEdges().includes(other))!
  const { dataA, dataC } = getMatchingAngleAndSmallFaceStepThickness(sides[0], left, ends[0], [ends[1]], edge)
  expect(dataA).toBeCloseTo((Math.atan2(5, 28) * 180) / Math.PI)
  expect(dataC).toBeCloseTo(40)
})

test('points are compared with those below them', () => {
  // Only points within 0.5 in x are compared: 3 - 1 gives 2, 9 - 2 gives 7, and the point at x 9
  // has no partner.
  const points = [vec(0, 3), vec(5, 9)]
  expect(getMaxAndMinDisOfProjectPoints(points, [vec(0.4, 1), vec(5, 2), vec(9, 99)])).toEqual({
    maxProjectDistance: 7,
    minProjectDistance: 2,
  })
  expect(getMaxAndMinDisOfProjectPoints(points, [])).toEqual({ maxProjectDistance: 0, minProjectDistance: 0 })
})
