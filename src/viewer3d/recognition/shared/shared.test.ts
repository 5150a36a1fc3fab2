/*
 * Checks the shared helpers of part recognition on small solids and hand-made records. `load`
 * takes a sample body through the same loading step as a model and hands back its largest solid,
 * with a finder for flat faces by direction. The tests then compare faces, edges, contours and
 * results with numbers that follow from the chosen sizes. Some also check what a helper changes in
 * its arguments, so the order of statements within a test matters.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { bore, circle, polygon, push, rectangle, standing, vec } from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { loadBrepModel } from '../../brep/model/loading.ts'
import { combination } from './combination.ts'
import { calContour, isEdgesClosed, isPlaneCircular } from './contours.ts'
import { findNextVerticalPlane, hasEqualLengthParallelEdge, isCollinear, outerEdges } from './edges.ts'
import {
  _getClosestOrFurthestFacesInfo,
  _getFacesDistance,
  getHangingFaces,
  getTopSurface,
  isFaceSideOfPlane,
} from './faces.ts'
import { getAttachmentsNameMap } from './names.ts'
import { getIronBracketApiRes, getPinApiRes, getTongueApiRes } from './results.ts'
import { findAdjacentFaceAlongEdge, getCommonFaceFromAdjacentFaces } from './walks.ts'

const load = (body: ReturnType<typeof push>) => {
  const { topology, triangulations } = solidModel('Body', [{ name: 'Body', body }])
  const solid = loadBrepModel(topology, triangulations).compound.getMaxSolid()!
  // Expects a unit vector. The `!` hides a miss: if no flat face looks that way, the result is
  // undefined and a later line fails instead.
  const facing = (x: number, y: number, z: number) =>
    solid.getAllPlane().find((face) => face.direction().distanceTo(vec(x, y, z)) < 1e-6)!
  return { solid, facing }
}

/**
 * Shared by several calls; the check on `axes.z` further down shows that none of them turned it
 * round in place.
 */
const axes = { x: new Vector3(1, 0, 0), y: new Vector3(0, 1, 0), z: new Vector3(0, 0, 1) }

test('results say what a family of parts measures', () => {
  const pin = getPinApiRes({
    dimensions: [0.04, 12.345, -0.04, 0, 0, 0, 0, 0, 0, 30],
    type: 'ClampNailPost',
    solidIds: ['4', 7],
    localCS: { localCS: axes, center: vec(1, 2, 3) },
  })
  expect(pin.spec.map(({ name, value }) => [name, value])).toEqual([
    ['B', '12.3'],
    ['J', '30.0'],
  ])
  expect(pin.solidIds).toEqual([4, 7])
  // Origin first, then the two directions. `toEqual` tells -0 from 0, so the negated zeros have to
  // be written as -0.
  expect(pin.ax2Map.left).toEqual([1, 2, 3, -1, -0, -0, -0, -1, -0])
  // D = 0 has to survive here, whereas the zeros of the pin above are gone.
  const tongue = getTongueApiRes({ dimensions: { D: 0, M: [90, 45] }, ax2Map: {}, solidIds: [] }, 'BridgeTongue')
  expect(tongue?.spec.map(({ value }) => value)).toEqual(['0.0', ['90.0', '45.0']])
  // Z is no bracket letter, so it must be missing from the names checked below.
  const iron = { A: 12, Z: 3, localCS: axes, solidIds: [1], hasNuts: true }
  expect(Object.keys(getIronBracketApiRes(iron)!.ax2Map)).toEqual(['front', 'sectionA-A', 'top'])
  expect(Object.keys(getIronBracketApiRes({ ...iron, hasNuts: false })!.ax2Map)).toEqual(['front', 'right', 'top'])
  const shown = (hasNuts: boolean) =>
    getIronBracketApiRes({ ...iron, E: 46, Q: 20, hasNuts })!.spec.map(({ displayName }) => displayName)
  expect(shown(false)).toEqual(['groove width', 'height', 'assembly plate to end'])
  expect(shown(true)).toEqual(['groove width', 'height', 'hole center to end'])
  expect(axes.z.toArray()).toEqual([0, 0, 1])
  expect(() => getAttachmentsNameMap('toString')).toThrow('toString not found')
})

test('faces and edges of a box know each other', () => {
  // The box spans 0 to 40 in x, 0 to 30 in y and 0 to 20 in z; the expected numbers below follow
  // from that.
  const { solid, facing } = load(push(rectangle(0, 0, 40, 30), 20))
  const [top, bottom, front, right] = [facing(0, 0, 1), facing(0, 0, -1), facing(0, -1, 0), facing(1, 0, 0)]
  expect(_getClosestOrFurthestFacesInfo([top, bottom], 'Closest')).toMatchObject([{ face1: top, face2: bottom }])
  expect(_getClosestOrFurthestFacesInfo([top, bottom, front], 'Furthest', false, true)).toHaveLength(1)
  expect(getTopSurface(solid.getFaces(), vec(0, 0, 1), vec(0, 0, 0))).toBe(top)
  expect(isFaceSideOfPlane(vec(0, 0, 0), vec(0, 0, 1), front)).toBe(true)
  // The front face reaches from z = 0 to z = 20, so a plane at z = 5 cuts it and it lies on
  // neither side.
  expect(isFaceSideOfPlane(vec(0, 0, 5), vec(0, 0, 1), front)).toBe(false)
  expect(getHangingFaces([top, front], bottom)).toEqual([])
  const { side_edges, hasFound } = hasEqualLengthParallelEdge(top, 40)
  expect([hasFound, side_edges?.map((edge) => edge.length())]).toEqual([true, [40, 40]])
  // The edge at x = 40 that top and right have in common, 30 long.
  const shared = outerEdges(top).find((edge) => outerEdges(right).includes(edge))!
  expect(findNextVerticalPlane(top, shared)).toBe(right)
  const step = findAdjacentFaceAlongEdge(top, shared)
  // Down the right face it is 20 to the bottom, and its area is 30 × 20 = 600.
  expect([step.nextFace, step.distance, step.area]).toEqual([right, 20, 600])
  const opposite = outerEdges(top).find((edge) => edge !== shared && edge.length() === 30)!
  expect(getCommonFaceFromAdjacentFaces(top, top, shared, opposite)).toBe(top)
  // The line runs from y = -5 to y = 5 at x = 20, so it meets the 40 long edge at y = 0 and stops
  // well before the one at y = 30.
  const { interArr, interEdgeArr } = calContour(vec(20, -5, 20), vec(20, 5, 20), outerEdges(top))
  expect([interArr.length, interArr[0].toArray(), interEdgeArr[0].length()]).toEqual([1, [20, 0, 20], 40])
  // Both edges run along y, but one at x = 40 and the other at x = 0: parallel is not enough.
  expect(isCollinear(shared, opposite, vec(0, 0, 0)).isCollinear).toBe(false)
})

test('two round faces are as far apart from either side', () => {
  // The corners differ, so swapped arguments can't agree through symmetry alone.
  const { solid } = load(push(polygon([0, 0, 5], [40, 0], [40, 30, 12], [0, 30]), 20))
  const [a, b] = solid.getAllCylinder()
  expect(_getFacesDistance(a, b)).toBeCloseTo(_getFacesDistance(b, a), 9)
})

test('outlines are closed or round', () => {
  const [a, b, c, d] = [vec(0, 0), vec(5, 0), vec(5, 5), vec(0, 5)]
  // Runs against the others on purpose: the check turns such an edge round in place, which the
  // comparison after it confirms.
  const backwards = { start: c, end: b }
  const square = [{ start: a, end: b }, backwards, { start: c, end: d }, { start: d, end: a }]
  expect(isEdgesClosed(square)).toBe(true)
  expect(backwards).toEqual({ start: b, end: c })
  // The first three edges lead from a to d and never return to a.
  expect(isEdgesClosed(square.slice(0, 3))).toBe(false)
  // These three edges do form a ring, but one with sides below 1, which is expected not to count
  // as closed.
  const small = [a, vec(0.5, 0), vec(0, 0.5)]
  expect(isEdgesClosed(small.map((start, i) => ({ start, end: small[(i + 1) % 3] })))).toBe(false)

  const disc = load(push(circle(0, 0, 20), 5)).facing(0, 0, 1)
  // Places 7 and 8 hold a nearly equal length and width. For a round face the call clears both and
  // writes the diameter, twice the radius of 20, at place 9.
  const dimensions = [1, 2, 3, 4, 5, 6, 7, 40, 40.5, 0]
  expect(isPlaneCircular(disc, dimensions)).toBe(true)
  expect(dimensions.slice(7)).toEqual([0, 0, 40])
  // Square with a round hole: neither the equal sides nor the circular inner outline may make the
  // face count as round.
  const plate = load(bore(push(rectangle(0, 0, 40, 40), 5), circle(0, 0, 8), 5, standing(vec(20, 20))))
  expect(isPlaneCircular(plate.facing(0, 0, 1), [0, 0, 0, 0, 0, 0, 0, 40, 40, 0])).toBe(false)
})

test('subsets come one after the other, also of long lists', () => {
  // Subsets are ordered by their last member: those ending in 1 come first, then those ending in
  // 2, then in 3.
  expect([...combination([0, 1, 2, 3])]).toEqual([
    [0, 1],
    [0, 2],
    [1, 2],
    [0, 3],
    [1, 3],
    [2, 3],
  ])
  // There are 487,635 ways to take 4 out of 60; only the first is asked for, so the others needn't
  // be built.
  const long = combination(
    Array.from({ length: 60 }, (_, i) => i),
    4,
  )
  expect(long.next().value).toEqual([0, 1, 2, 3])
})
