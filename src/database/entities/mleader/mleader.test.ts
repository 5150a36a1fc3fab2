/*
 * Checks multileaders in a small drawing whose one style has round sizes, so that the expected
 * coordinates can be worked out by hand. The helper `leader` builds a new drawing, style and
 * entity on each call; the tests then read the built geometry, the picks, the grips or the record.
 * The cases go from layout and attachment over style overrides and picking to grip moves, a
 * changed style and transformations.
 */
import { describe, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import spline from '../spline/feature.ts'
import mleader from './feature.ts'
import { attachmentDepth } from './layout.ts'
import type { DbMLeader } from './mleader.ts'
import type { MLeaderAttrs } from './record.ts'
import type { LeaderInfo } from './style.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0. toEqual tells the two apart, so a coordinate of -0.0001, which rounds
 * to -0, would otherwise not equal 0.
 */
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]
/**
 * Parts of the geometry may be undefined; the cast lets them in, and a part that is absent ends
 * the test here with a TypeError.
 */
const boxOf = (entity: DbEntity | undefined) => {
  const { minX, minY, maxX, maxY } = (entity as DbEntity).bbox()
  return [minX, minY, maxX, maxY].map(round)
}
const text = (insert: string) => JSON.stringify([{ insert }])

/** Landings are 20 long, letters 10 high and as wide, gaps 1. */
const sizes = {
  leaderFormat: { arrowSize: 10 },
  leaderStructure: { landingGap: 20 },
  leaderContent: { textHeight: 10, landingGap: 1 },
}

/** With the left end of "AA" at (100, 0): the text is 20 wide and goes from 101 to 121. */
function leader(
  lines: Point[][],
  attrs: Partial<MLeaderAttrs> = {},
  info: Partial<Record<keyof LeaderInfo, object>> = {},
) {
  const drawing = dimensionDrawing({}, [mleader, spline])
  // Overrides are laid over the sizes group by group: with `{ leaderContent: {
  // leftConnectAttachment: 3 } }` the text height stays 10 and the gap 1. The keys of `sizes` are
  // what is walked, so a group that it lacks would be dropped.
  const leaderInfo = Object.fromEntries(
    Object.entries(sizes).map(([key, group]) => [key, { ...group, ...info[key as keyof LeaderInfo] }]),
  )
  // The `standard` flag is what the style lookup goes by when an entity names no style.
  drawing.mLeaderStyles.push(drawing.createObject('mLeaderStyle', { name: 'S', standard: true, leaderInfo }))
  // All lines go into the first group. `attrs` is spread last, so an explicit undefined there
  // takes the base point away again.
  return drawing.createNormalEntity<DbMLeader>('mLeader', {
    conectBasePoint: p(100, 0),
    leaders: [lines],
    textContent: text('AA'),
    ...attrs,
  })
}
const paths = (entity: DbMLeader) => entity.toMLeaderGeo().parts.lines.map((line) => line.getEndPoints().map(at))

describe('a leader', () => {
  test('runs from its arrow over the landing to the text, on either side', () => {
    const left = leader([[p(0, -50)]])
    expect(paths(left)).toEqual([
      [
        [0, -50],
        [80, 0],
      ],
    ])
    // The landing goes back from 100 by its 20 to 80. The text begins one gap further on, at 101,
    // and its height of 10 is centred on the landing.
    const { leftLanding, rightLanding, text: note, arrows } = left.toMLeaderGeo().parts
    expect([boxOf(leftLanding), rightLanding, boxOf(note)]).toEqual([[80, 0, 100, 0], undefined, [101, -5, 121, 5]])
    expect(arrows[0].bbox().minX).toBeCloseTo(0)

    // On the right the landing begins at 101 + 20 + 1 = 122 and ends at 142. The inner vertex
    // (170, 9) is kept between arrow and landing.
    const both = leader([[p(0, -50)], [p(200, -50), p(170, 9)]])
    expect(paths(both)).toEqual([
      [
        [0, -50],
        [80, 0],
      ],
      [
        [200, -50],
        [170, 9],
        [142, 0],
      ],
    ])
    expect(boxOf(both.toMLeaderGeo().parts.rightLanding)).toEqual([122, 0, 142, 0])
    expect(both.toMLeaderGeo().getTextLeftAndRightIndexs()).toEqual({ lIndexs: [0], rIndexs: [1] })
  })

  test('may end above and below, bow, have no landing, or not be there', () => {
    // The upper left corner of the text is (101, 5), so its middle is x = 111. One gap above the
    // top gives 6, one gap below the bottom gives -6. The leader with its arrow below takes the
    // lower point.
    const upright = leader([[p(0, -50)], [p(90, 50)]], {}, { leaderContent: { textAttachmentDirection: 1 } })
    expect(paths(upright).map((path) => path.at(-1))).toEqual([
      [111, -6],
      [111, 6],
    ])
    // The ends are those of the straight leader. The control point between them lies off the
    // chord, which passes x = 57.6 at y = -14.
    const bow = leader([[p(0, -50)]], {}, { leaderFormat: { leaderType: 2 } }).toMLeaderGeo().parts.lines[0]
    expect(bow.attrs.controlPoints.map(at)).toEqual([
      [0, -50],
      [57.6, 4],
      [80, 0],
    ])
    // With no landing the leader runs up to the base point itself, 100 instead of 80.
    expect(paths(leader([[p(0, -50)]], {}, { leaderStructure: { enableDogleg: false } }))).toEqual([
      [
        [0, -50],
        [100, 0],
      ],
    ])
    // One line without points is a note without a leader: no line, arrow or landing is built, but
    // the text is.
    const alone = leader([[]])
    expect(alone.entities().map(({ typeName }) => typeName)).toEqual(['multiText'])
    // Without a base point the pieces are not built at all, so even the text is absent.
    expect(leader([[p(0, 0)]], { conectBasePoint: undefined }).entities()).toEqual([])
  })

  test('starts its text where it was drawn to', () => {
    const geo = leader([[]]).toMLeaderGeo()
    // Drawn to the right, the base point lies one landing beyond the last point: 50 + 20 = 70.
    expect(at(geo.getBaseconnectPt([p(0, 0), p(50, 50)]))).toEqual([70, 50])
    // To the left: a landing, two gaps and the text further back.
    expect(at(geo.getBaseconnectPt([p(0, 0), p(-50, 50)]))).toEqual([-92, 50])
    // With false the points are read the other way round: the text belongs to the first one.
    expect(at(geo.getBaseconnectPt([p(50, 50), p(0, 0)], false))).toEqual([70, 50])
  })
})

describe('the landing meets the text', () => {
  // First and last row differ in height, so a depth taken from the wrong row shows. Type 3 gives
  // 10 * 1.2 = 12, type 5 gives 30 - 8 / 2 = 26, and types 7 and 8 give 30 + 8 * 0.2 = 31.6.
  const rows = { width: 10, height: 30, firstRow: 10, lastRow: 8 }
  test.each([
    [0, 0],
    [1, 5],
    [2, 10],
    [3, 12],
    [4, 15],
    [5, 26],
    [6, 30],
    [7, 31.6],
    [8, 31.6],
  ] as const)('by attachment %d, %d below its top', (type, depth) => {
    expect(attachmentDepth(type, rows)).toBeCloseTo(depth)
    const entity = leader(
      [[p(0, -50)]],
      { textContent: text('A\nA') },
      { leaderContent: { leftConnectAttachment: type } },
    )
    // The same rule is checked on a built text of two rows. The landing is at y = 0, so the y of
    // the text's top is the depth itself.
    const note = entity.toMLeaderGeo().parts.text as DbMultiText
    const own = { width: 10, height: note.height, firstRow: 10, lastRow: 10 }
    expect(note.getTextAreaAroundPoints().leftTop.y).toBeCloseTo(attachmentDepth(type, own))
  })

  test('and underlines it', () => {
    const under = (type: number) =>
      leader([[p(0, -50)]], {}, { leaderContent: { leftConnectAttachment: type } }).toMLeaderGeo().parts
    // The line starts at the end of the landing and crosses the gap: from 100, not 101, to 121.
    expect(under(3).underlines.map(boxOf)).toEqual([[100, 0, 121, 0]])
    expect(under(2).underlines).toEqual([])
    // Type 8 draws no line of its own here but sets the underline attribute in the text's delta.
    expect(JSON.parse(under(8).text?.attrs.delta ?? '')[0].attributes).toEqual({ underline: true })
  })
})

test('own values lie over those of the style, and nothing there hides one', () => {
  const entity = leader([[]], {
    color: '3',
    leaderInfo: { leaderFormat: { arrowSize: 4, arrowType: null }, leaderStructure: { landingGaps: [7, 8] } },
  })
  // The null for `arrowType` counts as not set, so the style's value shows through. The colour "by
  // block" becomes the entity's own '3', while the line type keeps its 'ByBlock'.
  const { leaderFormat, leaderStructure } = entity.mergeLeaderInfo()
  // By block is a colour of its own for colours alone.
  expect(leaderFormat).toMatchObject({
    arrowSize: 4,
    arrowType: 'closedFilled',
    leaderLineColor: '3',
    leaderLineType: 'ByBlock',
  })
  expect(leaderStructure.landingGap).toBe(20)
  // The first of the `landingGaps` steps in just when neither record nor style has a `landingGap`.
  expect(entity.mergeLeaderStruct({ landingGap: null }).landingGap).toBe(7)
  expect(entity.getCurrMLeaderInfoById('lost').attrs.name).toBe('S')
  // `arrowSize` doubles from 4 to 8, but `landingGaps` are not among the fields that scale.
  entity.scale(p(0, 0), 2)
  expect(entity.attrs.leaderInfo).toMatchObject({
    leaderFormat: { arrowSize: 8 },
    leaderStructure: { landingGaps: [7, 8] },
  })
})

test('a pick names the leader, the left landing (-1) or the right one (-2)', () => {
  const entity = leader([[p(0, -50)], [p(0, 50)], [p(200, 50)]])
  // The points lie about 1 from their targets. (40, -25), (40, 25) and (171, 25) are the middles
  // of the three leaders.
  const pick = (x: number, y: number) => entity.getLeadersItem(p(x, y), 3)
  expect([pick(90, 1), pick(130, -1), pick(40, -24), pick(40, 26), pick(171, 25), pick(300, 0)]).toEqual([
    -1,
    -2,
    0,
    1,
    2,
    null,
  ])
  expect(entity.getNearest(p(90, 2), 3)).toEqual({ snapPos: p(90, 0), minDist: 2 })
  expect(leader([[]]).toMLeaderGeo().getLeadersItem(p(0, 0), 1)).toEqual([null, null])
})

describe('grips', () => {
  test('are the vertices, the ends of the text that have leaders, and the text', () => {
    // The order matters, as the index of a grip is what moveGripPointsAt takes: vertices, left
    // end, right end, then the corner of the text.
    const grips = (lines: Point[][]) => leader(lines).getGripPoints().map(at)
    expect(grips([[p(0, -50)]])).toEqual([
      [0, -50],
      [100, 0],
      [101, 5],
    ])
    expect(grips([[p(0, -50)], [p(200, 0)]])).toEqual([
      [0, -50],
      [200, 0],
      [100, 0],
      [122, 0],
      [101, 5],
    ])
    expect(grips([[]])).toEqual([[101, 5]])
  })

  test('move a vertex, the text, or the text along its landing', () => {
    const entity = leader([[p(0, -50)]])
    entity.moveGripPointsAt(0, p(5, -40))
    // The corner goes from (101, 5) to (111, 15), so the base point moves by the same (10, 10).
    entity.moveGripPointsAt(2, p(111, 15))
    expect(entity.attrs).toMatchObject({ leaders: [[[p(5, -40)]]], conectBasePoint: p(110, 10) })
    // The outer end of the landing stays.
    entity.moveGripPointsAt(1, p(130, 99))
    // Just the part along the landing counts, so y = 99 is ignored. The landing grows from 20 to
    // 40 and its outer end stays at 90.
    expect(at(entity.attrs.conectBasePoint as Point)).toEqual([130, 10])
    expect(paths(entity)[0].at(-1)).toEqual([90, 10])

    const both = leader([[p(0, -50)], [p(200, 0)]])
    // The text moves 5 to the right between two fixed ends: the left landing becomes 20 + 5 and
    // the right one 20 - 5.
    both.moveGripPointsAt(2, p(105, 0))
    expect(paths(both).map((path) => path.at(-1))).toEqual([
      [80, 0],
      [142, 0],
    ])
    expect(both.attrs.leaderInfo?.leaderStructure?.landingGaps).toEqual([25, 15])
    // An index without a grip changes nothing.
    both.moveGripPointsAt(9, p(0, 0))
    expect(at(both.attrs.conectBasePoint as Point)).toEqual([105, 0])
  })

  test('a point on the end of a landing goes with it', () => {
    const entity = leader([[p(0, -50), p(80, 0)]])
    expect(paths(entity)).toEqual([
      [
        [0, -50],
        [80, 0],
      ],
    ])
    // Grips 0 and 1 are the vertices here and 2 is the left end, so 3 is the text. It moves up by
    // 20 and takes the vertex at (80, 0) along.
    entity.moveGripPointsAt(3, p(101, 25))
    expect(paths(entity)).toEqual([
      [
        [0, -50],
        [80, 20],
      ],
    ])
  })
})

test('a longer landing in the style leaves the end of the leader where it is', () => {
  for (const lines of [[[p(0, -50)]], [[p(200, -50)]]]) {
    const entity = leader(lines)
    const before = paths(entity)[0].at(-1)
    // The new base point has to be worked out before the style changes, while the geometry still
    // has the old landing. For a leader on the left it moves from 100 to 110, for one on the right
    // to 90.
    const base = entity.toMLeaderGeo().updateBasePtByChangeLangdingGaps(30) as Point
    const { drawing } = entity
    drawing.mLeaderStyles[0].updateAttrs((draft) => {
      draft.leaderInfo.leaderStructure.landingGap = 30
    })
    entity.replaceAttrs({ ...entity.attrs, conectBasePoint: base })
    expect(paths(entity)[0].at(-1)).toEqual(before)
  }
  // With leaders on both sides no single shift keeps both ends in place, so there is no new base
  // point.
  expect(
    leader([[p(0, 0)], [p(200, 0)]])
      .toMLeaderGeo()
      .updateBasePtByChangeLangdingGaps(30),
  ).toBeNull()
})

describe('transformations', () => {
  test('mirrored in an upright line it stays readable, with its leader on the other side', () => {
    const entity = leader([[p(0, -50)]])
    entity.mirror(p(100, 0), p(100, 1))
    // The text's 101 to 121 is mirrored to 79 to 99, and the base point stands one gap before it,
    // at 78. The leader now ends on the right, at 78 + 22 + 20 = 120.
    expect(at(entity.attrs.conectBasePoint as Point)).toEqual([78, 0])
    expect(boxOf(entity.toMLeaderGeo().parts.text)).toEqual([79, -5, 99, 5])
    expect(paths(entity)).toEqual([
      [
        [200, -50],
        [120, 0],
      ],
    ])
  })

  test('turning turns its text, a matrix alone does not; a placed block takes it whole', () => {
    const entity = leader([[p(0, -50)]])
    entity.rotate(Math.PI / 2)
    expect([at(entity.attrs.conectBasePoint as Point), entity.attrs.rotate]).toEqual([[0, 100], Math.PI / 2])
    // This matrix is a quarter turn too, but transformBy moves the points and leaves `rotate` as
    // it was.
    entity.transformBy({ a: 0, b: 1, c: -1, d: 0, tx: 0, ty: 0 })
    expect(entity.attrs.rotate).toBe(Math.PI / 2)
    const placed = leader([[p(0, -50)]])
    // The matrix mirrors and doubles. Mirrored, the text goes from -121 to -101, and doubled from
    // -242 to -202, with its letters readable.
    placed.placeBy({ a: -2, b: 0, c: 0, d: 2, tx: 0, ty: 0 })
    expect(boxOf(placed.toMLeaderGeo().parts.text)).toEqual([-242, -10, -202, 10])
    expect(paths(placed)).toEqual([
      [
        [0, -100],
        [-160, 0],
      ],
    ])
  })
})
