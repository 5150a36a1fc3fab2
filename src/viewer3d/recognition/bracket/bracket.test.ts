/*
 * Builds channel-shaped sample bodies with holes and bosses and checks what analyseBracket finds
 * in them. Each body is turned into a model, moved by a matrix and loaded before its solids are
 * analysed. The table repeats this for all of partPlaces, so the same sizes have to come out
 * wherever the part lies. The other two tests work on the analysis itself: one hands its axes and
 * its first hole to the box and depth helpers, the other counts what getHighLightList picks from
 * it.
 */
import { type Box3, Matrix4, Vector3 } from 'three'
import { expect, test } from 'vitest'
import {
  arc,
  type Body,
  bore,
  boreAcross,
  chain,
  circle,
  corner as cornerAt,
  join,
  place,
  polygon,
  push,
  pushUpright,
  standing,
  vec,
} from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { partPlaces, placeModel } from '#testing/parts.ts'
import { TFace } from '../../brep/model/face.ts'
import { loadBrepModel } from '../../brep/model/loading.ts'
import { getHighLightList } from '../shared/highlight.ts'
import { buildFacesBoxes, buildHoleBox3, getBox3MinMaxProjection } from './boxes.ts'
import { findSideOfBoxes, findStepFace } from './depth.ts'
import type { SizedHole } from './holes.ts'
import { analyseBracket } from './recogniseBracket.ts'

/** With a groove 20 deep, over 24 of full body and between arms 5 thick if nobody says otherwise. */
function channel({ gap = 8, right = 5, corner = 0, edge = 0, floor = 24, length = 60 } = {}): Body {
  // By default inner is 4 and the outline runs from -9 to 9, 18 wide. With right at 15 the end
  // moves to 19 and the width becomes 28.
  const inner = gap / 2
  const [left, end] = [-inner - 5, inner + right]
  // Goes round counter-clockwise from the lower left; the third number of a point rounds that
  // corner.
  const outline = polygon(
    [left, 0],
    [end, 0],
    [end, floor + 20, edge],
    [inner, floor + 20],
    [inner, floor, corner],
    [-inner, floor, corner],
    [-inner, floor + 20],
    [left, floor + 20, edge],
  )
  return pushUpright(outline, length)
}

/** Seen along its grooves an H. */
const doubleChannel = pushUpright(
  polygon([-9, 0], [-4, 0], [-4, 20], [4, 20], [4, 0], [9, 0], [9, 64], [4, 64], [4, 44], [-4, 44], [-4, 64], [-9, 64]),
  60,
)

/**
 * Arcs of radius 2.5 round a middle at 41.5 still end at 44 and span 4 to 9, so the plain sizes
 * hold though the arms have no flat top.
 */
const roundArmed = pushUpright(
  chain(
    cornerAt(-9, 0),
    cornerAt(9, 0),
    arc(6.5, 41.5, 2.5, 0, Math.PI),
    cornerAt(4, 24),
    cornerAt(-4, 24),
    arc(-6.5, 41.5, 2.5, 0, Math.PI),
  ),
  60,
)

/**
 * Shapes pushed in this frame grow along x: a boss placed at 9 and 3 high ends at 12, a slot
 * placed at -9 and 18 deep comes out at 9.
 */
const across = (x: number, y: number, z: number) => standing(vec(x, y, z), vec(1, 0), vec(0, 1))
/** A boss on the right side, 3 high. */
const withBoss = (y: number, radius: number) => join(channel(), place(push(circle(0, 0, radius), 3), across(9, y, 10)))
/**
 * Two half circles of radius 4 with their middles 20 apart, thus 28 long and 8 high.
 */
const slot = chain(arc(10, 0, 4, -Math.PI / 2, Math.PI / 2), arc(-10, 0, 4, Math.PI / 2, 1.5 * Math.PI))

function analyse(body: Body, matrix = new Matrix4()) {
  const { topology, triangulations } = placeModel(solidModel('Bracket', [{ name: 'Bracket', body }]), matrix)
  return analyseBracket(loadBrepModel(topology, triangulations).compound.getAllSolid())
}

/**
 * Follows from the default channel with a hole at height 10: 8 + 5 + 5 = 18, and 24 - 10 = 14 of
 * the body is left above the middle of the hole.
 */
const plain = { A: 8, B: 8, C: 60, D: 18, E: 5, F: 14, G: 10 }

// A case names just the values that differ from the plain ones. The boss round the hole adds its 3
// to 18; the one beside it spans 12 to 28 along the part while the hole spans -19.5 to -10.5, so
// 18 stays.
test.each<[string, Body, Partial<typeof plain>]>([
  ['a boss round the hole', boreAcross(withBoss(0, 8), 4.5, 21, [-9, 0, 10]), { D: 21 }],
  ['a boss beside the hole', boreAcross(withBoss(20, 8), 4.5, 18, [-9, -15, 10]), {}],
  ['more width than height', boreAcross(channel({ gap: 36 }), 4.5, 46, [-23, 0, 10]), { A: 36, B: 36, D: 46 }],
  [
    'a bottom larger than its sides',
    boreAcross(channel({ gap: 60, floor: 15, length: 30 }), 3, 70, [-35, 0, 7]),
    { A: 60, B: 60, C: 30, D: 70, F: 8, G: 7 },
  ],
  [
    'ends larger than its sides',
    boreAcross(channel({ gap: 60, length: 12 }), 3, 70, [-35, 0, 10]),
    { A: 60, B: 60, C: 12, D: 70 },
  ],
  [
    'a hole nearly as high as the body below its groove',
    boreAcross(channel({ gap: 28, floor: 8, length: 110 }), 3.5, 38, [-19, 0, 4]),
    { A: 28, B: 28, C: 110, D: 38, F: 4, G: 4 },
  ],
  ['a second groove below', boreAcross(doubleChannel, 4.5, 18, [-9, 0, 32]), { F: 12, G: 32 }],
  ['one arm much thicker', boreAcross(channel({ right: 15 }), 4.5, 28, [-9, 0, 10]), { D: 28, E: 15 }],
  ['rounded corners in its groove', boreAcross(channel({ corner: 2 }), 4.5, 18, [-9, 0, 10]), {}],
  ['rounded edges', boreAcross(channel({ edge: 2 }), 4.5, 18, [-9, 0, 10]), {}],
  ['arms that end round', boreAcross(roundArmed, 4.5, 18, [-9, 0, 10]), {}],
  ['a slot', bore(channel(), slot, 18, across(-9, 0, 10)), {}],
  ['a smaller hole too', boreAcross(boreAcross(channel(), 3, 18, [-9, 20, 6]), 4.5, 18, [-9, 0, 10]), {}],
  ['no hole', channel(), { D: 0, F: 0, G: 0 }],
])('a bracket with %s', (_name, body, differing) => {
  // A precision of 4 lets a value be off by less than 0.00005 at each place.
  for (const [place, matrix] of partPlaces) {
    const { record } = analyse(body, matrix)
    for (const [letter, value] of Object.entries({ ...plain, ...differing }))
      expect(record[letter], `${letter} ${place}`).toBeCloseTo(value, 4)
  }
})

test('the faces beside a hole are known by their boxes', () => {
  const { analysis, record } = analyse(boreAcross(withBoss(0, 8), 4.5, 21, [-9, 0, 10]))
  const { localCS } = record
  const { store, holes } = analysis
  const { size, baseFaces } = holes[0] as SizedHole
  const faceBoxes = buildFacesBoxes(store.getAllOf(TFace), localCS)
  const sizeOf = (box: Box3) => box.getSize(new Vector3()).toArray().map(Math.round)
  // The basis leads from the axes of the part into the model, so its inverse leads back; neither
  // shifts the origin.
  const inverse = new Matrix4().makeBasis(localCS.x, localCS.y, localCS.z).invert()
  // As wide as the bore of radius 4.5, and at 100 far deeper than the 21 of the part.
  const holeBox = buildHoleBox3(size.center, localCS, 9, 9, 100)
  const ends = baseFaces.map((id) => store.ensure<TFace>(id))
  // The left side and the boss, which ends 21 from it; without any faces those in which the hole ends.
  expect(sizeOf(findSideOfBoxes(holeBox, faceBoxes, inverse, size, []))).toEqual([60, 44, 21])
  // Without boxes no side can be found, so this result comes from the base faces alone.
  expect(sizeOf(findSideOfBoxes(holeBox, [], inverse, size, ends))).toEqual([60, 44, 21])
  const { min, max } = getBox3MinMaxProjection(holeBox, new Vector3(0, 0, 1))
  expect(max - min).toBeCloseTo(100)
  // Of what lies to the right of the hole's middle the arm is nearest.
  const outwards = localCS.z.clone().multiplyScalar(Math.sign(localCS.z.x))
  // The arm begins at x = 4, before its outer side at 9 and the boss. The sign is needed because z
  // may run either way along the model's x.
  expect(findStepFace(faceBoxes, size, outwards)?.face.bBox3().min.x).toBeCloseTo(4)
})

test('what was found of a bracket can be shown', () => {
  const { analysis } = analyse(boreAcross(channel(), 4.5, 18, [-9, 0, 10]))
  const sizes = ['baseFace', 'holeFace', 'sideFace', 'topFace', 'bottomFace', 'uEdge'] as const
  // With all names off, the one switched on below is counted alone.
  const none = Object.fromEntries(sizes.map((name) => [name, false]))
  // The groove has a bottom edge and two arms at each end, and one bottom.
  expect(sizes.map((name) => getHighLightList(analysis, { ...none, [name]: true }).length)).toEqual([2, 1, 2, 2, 1, 8])
  // The sum of the counts above: 2 + 1 + 2 + 2 + 1 + 8.
  expect(getHighLightList(analysis)).toHaveLength(16)
})
