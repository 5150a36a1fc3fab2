/*
 * Checks the recognition of tongues against sample parts and against bodies built here with known
 * sizes. Bodies go through the same loading as real models, so expected values can be read off the
 * outlines. The first block tries each type in several placements; the later ones single out
 * necks, base proportions, rounded edges, further holes, seams and merged faces.
 */
import { Vector3 } from 'three'
import { describe, expect, test, vi } from 'vitest'
import {
  arc,
  bore,
  boreAcross,
  chain,
  circle,
  join,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  standing,
  vec,
  type Body,
  type Corner,
  type Outline,
} from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { sampleModels } from '#server/sample/solids/index.ts'
import { loadPart, partPlaces } from '#testing/parts.ts'
import type { TFace } from '../../brep/model/face.ts'
import { loadBrepModel } from '../../brep/model/loading.ts'
import { recognitionBase } from './base.ts'
import { findBentBaseConnectionFace, findNextSideEdge, getNearBentBaseEdge } from './bends.ts'
import { checkMergedFace, recognitionInsertTab } from './insertTab.ts'
import { recogTongue, type TongueType } from './recogTongue.ts'

function loadBody(body: Body) {
  const { topology, triangulations } = solidModel('Tongue', [{ name: 'Tongue', body }])
  return loadBrepModel(topology, triangulations).compound.getAllSolid()
}

/**
 * Shared by the samples and most bodies below. In the necked one the tab runs from 11 to 39 in
 * height, which gives A = 28, and its hole at 27 leaves G = 12; a radius of 3.5 gives F = 7.
 */
const tab = { A: 28, B: 24, C: 5, F: 7, G: 12, H: 50, I: 24 }
const none = { D: 0, E: 0, K: 0, L: 0, M: [] }
/** Three straight stretches, and two quarters of a circle with a radius of 3 inside and 8 outside. */
const unfolded = 28 + 10 + 10 + ((3 + 8) * Math.PI) / 2

/**
 * Later entries override the zeros spread before them. K comes to about 65.28: 48 of straight
 * stretches and 17.28 of arcs along the outside and inside, averaged.
 */
const measures: Record<TongueType, Record<string, number | number[]>> = {
  TTongue: { ...tab, ...none },
  StereoscopicBentTongue: { ...tab, ...none, K: unfolded, L: 2, M: [90, 90] },
  BridgeTongue: { ...tab, ...none, D: 20, E: 30 },
}

describe.each(Object.keys(measures) as TongueType[])('%s', (type) => {
  test.each(partPlaces)('%s', (_, matrix) => {
    const found = recogTongue(loadPart(type, matrix), type)!
    for (const [letter, value] of Object.entries(measures[type])) {
      const actual = [found.dimensions[letter]].flat()
      // Comparing lengths first matters for M: an empty expected list would otherwise run no check
      // at all.
      expect(actual, letter).toHaveLength([value].flat().length)
      for (const [i, number] of [value].flat().entries()) expect(actual[i], letter).toBeCloseTo(number, 4)
    }

    const views = type === 'BridgeTongue' ? [] : ['baseView']
    expect(Object.keys(found.ax2Map)).toEqual(['front', 'top', 'right', 'isometric', 'verticalInset', ...views])
    // The first three numbers of a view are skipped; the next three are its viewing direction and
    // the last three its direction to the right. Both must have length 1 and be square to each
    // other.
    for (const [, , , ...directions] of Object.values(found.ax2Map)) {
      const [view, right] = [0, 3].map((start) => new Vector3().fromArray(directions, start))
      expect([view.length(), right.length(), view.dot(right)].map((n) => Math.round(n * 1e6) / 1e6 + 0)).toEqual([
        1, 1, 0,
      ])
    }
    // The tab has its front at the top of the view through its hole, where the hole is a full circle.
    const up = new Vector3()
      .fromArray(found.ax2Map.verticalInset, 3)
      .cross(new Vector3().fromArray(found.ax2Map.verticalInset, 6))
    // The tab points along y in the bridge sample and along z in the others, before the part is
    // placed. Turning that axis with the same matrix shows that the view follows the part.
    const own = (type === 'BridgeTongue' ? new Vector3(0, 1, 0) : new Vector3(0, 0, 1)).transformDirection(matrix)
    expect(up.dot(own)).toBeCloseTo(1, 6)
  })
})

test('a part without a tab gives nothing', () => {
  // The spacer gets as far as the warning about a missing hole, which would clutter the output.
  // The empty list returns before it.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(recogTongue(loadPart('SquareSpacer'), 'TTongue')).toBeUndefined()
  expect(recogTongue([], 'TTongue')).toBeUndefined()
})

/** A tab that stands on a neck of 10, lengthwise on its base. */
function neckedTongue(base: Outline): Body {
  // The neck is 10 wide up to a height of 6, the tab 24 wide from there to 34. Measuring from the
  // base would make A 34 instead of 28.
  const outline = polygon([-5, 0], [5, 0], [5, 6], [12, 6], [12, 34], [-12, 34], [-12, 6], [-5, 6])
  const body = join(push(base, 5), place(pushUpright(outline, 5), standing(vec(0, 0, 5))))
  return bore(body, circle(0, 0, 3.5), 5, standing(vec(0, -2.5, 27), vec(0, 1), vec(1, 0)))
}

// Both bases are 50 by 24: the arcs of radius 12 sit 13 off the middle, so each end reaches 25.
test.each<[string, Outline]>([
  ['square', rectangle(-25, -12, 25, 12)],
  ['round', chain(arc(13, 0, 12, -Math.PI / 2, Math.PI / 2), arc(-13, 0, 12, Math.PI / 2, 1.5 * Math.PI))],
])('a tab begins above its neck, on a base with %s ends', (_, base) => {
  const solids = loadBody(neckedTongue(base))
  for (const type of ['TTongue', 'BridgeTongue'] as const) {
    const { dimensions, ax2Map } = recogTongue(solids, type)!
    // D and E aren't in the shared measures, so they stay unchecked for the bridge type here.
    for (const [letter, value] of Object.entries(tab)) expect(dimensions[letter], letter).toBeCloseTo(value, 6)
    // What is seen of the base lies square to its faces.
    const [, , , x, y, z] = type === 'TTongue' ? ax2Map.baseView : ax2Map.top
    expect([x, y, z].map((n) => Math.round(n * 1e6) + 0)).toEqual([0, 0, 1e6])
  }
})

test.each([
  { along: 50, across: 24, depth: 28 },
  { along: 30, across: 30, depth: 40 },
  { along: 24, across: 50, depth: 28 },
])('the depth of the tab is no measure of the base: %o', ({ along, across, depth }) => {
  const [end, side, top] = [along / 2, 2.5, 5 + depth]
  const half: Corner[] = [
    [end, 0],
    [end, 5],
    [side, 5],
    [side, top],
  ]
  // Mirrored corners are added in reverse, so the outline goes round once without crossing itself.
  const outline = polygon(...half, ...half.map(([x, z]): Corner => [-x, z]).reverse())
  const body = boreAcross(pushUpright(outline, across), 3.5, 5, [-side, 0, top - 12])
  const { A, B, H, I } = recogTongue(loadBody(body), 'TTongue')!.dimensions as Record<string, number>
  const expected = [depth, across, Math.max(along, across), Math.min(along, across)]
  for (const [i, value] of [A, B, H, I].entries()) expect(value).toBeCloseTo(expected[i], 6)
})

/** Upright on its base, with a hole in the tab. */
function tBody(rounding = 0): Body {
  // The third number rounds a corner. The inner corner at the foot of the tab stays sharp, so the
  // tab still begins at a height of 5 and A is 33 - 5 = 28.
  const half: Corner[] = [
    [25, 0, rounding],
    [25, 5, rounding],
    [2.5, 5],
    [2.5, 33, rounding],
  ]
  const outline = polygon(...half, ...half.map(([x, z, radius]): Corner => [-x, z, radius]).reverse())
  return boreAcross(pushUpright(outline, 24), 3.5, 5, [-2.5, 0, 21])
}

// With a rounding of 1 the flat side of the tab ends at 32, yet its depth must count up to the
// front at 33. The hole in the base must not be mistaken for the one in the tab.
test.each<[string, Body]>([
  ['rounded edges', tBody(1)],
  ['another hole in its base', bore(tBody(), circle(0, 0, 2), 5, standing(vec(15, 0)))],
])('a tongue with %s', (_, body) => {
  const { dimensions } = recogTongue(loadBody(body), 'TTongue')!
  for (const [letter, value] of Object.entries(tab)) expect(dimensions[letter], letter).toBeCloseTo(value, 6)
})

test('the seam in the wall of a hole is no part of its rim', () => {
  const { topology, triangulations } = sampleModels.TTongue()
  // With another surface type there is no radius to read, so the diameter comes from the rim: two
  // circles of 7π make 14π, and divided by 2π that is 7. Counting the seam of length 5 twice would
  // add about 1.6.
  topology.surfaces.find(({ type }) => type === 'cylindricalSurface')!.type = 'linearExtrusionSurface'
  const [solid] = loadBrepModel(topology, triangulations).compound.getAllSolid()
  expect(recognitionInsertTab(solid)!.F).toBeCloseTo(7, 6)
})

test.each(['TTongue', 'StereoscopicBentTongue'])(
  '%s: both sides of the sheet lead from the base to the front',
  (name) => {
    const [solid] = loadPart(name)
    const found = recognitionInsertTab(solid)!
    const front = found.insertFrontFace!
    const connection = findBentBaseConnectionFace(recognitionBase(solid, found.C, found.holeCenter))!
    expect(connection.connectionFaceIds).toEqual([front.id, front.id])

    const { boundarys } = front.getEdge()
    // The front is 24 by 5, so after sorting the first of the others is the opposite long edge,
    // and both searches have to arrive at it.
    const [long, ...others] = boundarys.toSorted((a, b) => b.length() - a.length())
    expect(findNextSideEdge(long, others)).toBe(others[0])
    expect(getNearBentBaseEdge(front, long, found.holeCenter)).toBe(others[0])
  },
)

test('a merged face ends within it where one of its parts does', () => {
  const { topology, triangulations } = solidModel('Box', [{ name: 'Box', body: push(rectangle(0, 0, 40, 30), 20) }])
  const solid = loadBrepModel(topology, triangulations).compound.getMaxSolid()!
  const { store } = solid
  const facing = (x: number, y: number, z: number) =>
    solid.getFaces().find((face) => face.direction().dot(vec(x, y, z)) > 0.999)!
  const [top, front] = [facing(0, 0, 1), facing(0, -1, 0)]
  const [upper, lower] = [top, front].map((face) => face.getEdge().boundarys)
  const shared = upper.find((edge) => lower.includes(edge))!
  // Leaving out the common edge makes the outline of the merged face run round both parts, with
  // that edge hidden inside.
  const outline = [...upper, ...lower].filter((edge) => edge !== shared)
  const wire = store.create('tWire', {
    subShapes: outline.map(({ id }) => id),
    subShapeOrients: outline.map(() => '+'),
  })
  // The joined identifiers mark the face as merged and lead back to its two parts.
  const merged = store.create<TFace>('tFace', { occId: `${top.id}-${front.id}`, subShapes: [wire.id] })
  store.adjoin.addFaceEdgeAdjoin(merged)
  const back = upper.find((edge) => edge !== shared && edge.length() === 40)!
  // The hole is 5 from the back edge and 25 from the shared one, so the shared edge lies beyond
  // the bottom and is returned. With the hole at y = 5 the distances swap, and the given edge
  // comes back.
  const ends = { holeCenter: vec(20, 25, 20), insertBottomLine: [back] }
  expect(checkMergedFace(merged.id, back, ends, back)).toBe(shared)
  expect(checkMergedFace(top.id, back, ends, back)).toBe(back)
  // Nearer to the hole than the bottom of the tab it is no end.
  expect(checkMergedFace(merged.id, back, { ...ends, holeCenter: vec(20, 5, 20) }, back)).toBe(back)
})
