/*
 * Checks how column tables are read and how bars and stirrups are chosen for them. Most cases hand
 * plain geometry to the calculations, with the default settings changed in a few fields, and
 * compare the text that would be written. The last test stores real entities in a fake editor,
 * because finding tables among single lines depends on entity types. Expected values rest on the
 * default settings, so changing a default can move them.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { itemsThrough, rectangleItems } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { defineWallPillarSetting, type WallPillarSetting } from '../../settings/defaults.ts'
import {
  createTableText,
  getInterSectPoints,
  getReinforcementInfo,
  getStirrupInfo,
  getStirrupLength,
  tablesIn,
} from './fillColumnTable.ts'

/**
 * The bar calculation reads just the outline; the box is there for the stirrups, whose usual
 * length is taken from it.
 */
const square = (side: number) => ({
  dataArray: rectangleItems({ x: 0, y: 0 }, { x: side, y: side }),
  box: { minX: 0, minY: 0, maxX: side, maxY: side },
})
type Changes = { [G in keyof WallPillarSetting]?: Partial<WallPillarSetting[G]> }
/**
 * Merges group by group, so a case that changes one field keeps the defaults of its neighbours; a
 * group left out spreads as nothing.
 */
const settings = ({ HTSZ, XJCS, JSSZ }: Changes = {}): WallPillarSetting => ({
  HTSZ: { ...defineWallPillarSetting.HTSZ, ...HTSZ },
  XJCS: { ...defineWallPillarSetting.XJCS, ...XJCS },
  JSSZ: { ...defineWallPillarSetting.JSSZ, ...JSSZ },
})

// The cap of 5 % gives 12,500 / 12 = 1042 for each bar, more than the 1018 of a 36, hence 40. With
// a side of 200 each bar needs only 33, and the lower limit of 12 decides. A side of 1000 at scale
// 2 is 1,000,000 / 2² = 250,000 again, so the result equals that of the first row.
test.each<[string, number, number, Changes, string | undefined]>([
  // 1 % of 250,000 for 12 bars: 208 each, and a bar of 16 has 201.
  ['the ratio of the setting', 500, 12, {}, '12\uE53218'],
  ['the least ratio of its seismic grade', 500, 12, { JSSZ: { reinforcementRatio: 0.1 } }, '12\uE53216'],
  ['no more than 5 %', 500, 12, { JSSZ: { reinforcementRatio: 50 } }, '12\uE53240'],
  ['no thinner bar than 12', 200, 12, {}, '12\uE53212'],
  ['a section drawn twice as large', 1000, 12, { HTSZ: { detailScale: 2 } }, '12\uE53218'],
  // 12,250 for each of four bars.
  ['nothing when every bar is too thin', 3500, 4, {}, undefined],
  ['nothing for an unknown grade', 500, 12, { JSSZ: { seismicGrade: 'level9' as never } }, undefined],
])('longitudinal bars follow %s', (_what, side, count, changes, expected) => {
  expect(getReinforcementInfo(square(side), count, settings(changes))).toBe(expected)
})

/** A hoop in the cover of a rectangle, 8 wide. */
const hoop = (width: number, height: number) => ({
  dataArray: rectangleItems({ x: 24, y: 24 }, { x: width - 24, y: height - 24 }),
  closed: true,
})
const wall = { dataArray: rectangleItems({ x: 0, y: 0 }, { x: 1200, y: 200 }) }

// The hoop runs from 24 to 476, so it is 4 · 452 = 1808 long, while the core lies 28 inside the
// outline: 500 - 56 = 444. In the second row 12 stays below the limit of 14 and takes the symbol
// of the first steel; the limit itself already counts as thick. A characteristic of 5 asks for
// fifty times 0.578, about 28.9, and a cover of 300 exceeds half the side, which leaves an area of
// 0.
test.each<[string, Changes, string | undefined]>([
  // 0.1 · 14.3 / 270 of a core of 444², for a hoop of 1808: 0.578 for each millimetre. 12 at 200 has 0.565, at 150 0.754.
  ['the weakest that is strong enough, thick ones of another steel', {}, '\uE53212@150'],
  ['of the first steel up to a diameter', { XJCS: { stirrupDiameter: 14 } }, '\uE53012@150'],
  // 0.578 for the weaker steel of thick ones, and 0.433 for the other, which 10 at 150 would have.
  [
    'by the strength of their own steel',
    { XJCS: { stirrupGradeL: 'HRB400', stirrupGradeH: 'HPB300', stirrupDiameterList: '10 12' } },
    '\uE53012@150',
  ],
  ['none when all are too weak', { JSSZ: { stirrupCharacteristic: 5 } }, undefined],
  ['none for a steel of unknown strength', { XJCS: { stirrupGradeL: 'HTRB630' } }, undefined],
  ['none where the cover leaves no core', { HTSZ: { protectionLayer: 300 } }, undefined],
])('stirrups: %s', (_what, changes, expected) => {
  // Without a choice the whole result is undefined, and the optional chaining passes that on for
  // the last three rows.
  expect(getStirrupInfo(square(500), [hoop(500, 500)], settings(changes))?.text).toBe(expected)
})

test('stirrups of a long column hold as much of its core as is asked for', () => {
  const asked = settings({ JSSZ: { stirrupCharacteristic: 0.2 }, XJCS: { stirrupGradeL: 'HPB300' } })
  const outline = { ...wall, box: { minX: 0, minY: 0, maxX: 1200, maxY: 200 } }
  const { text } = getStirrupInfo(outline, [hoop(1200, 200)], asked) ?? {}
  // The steel symbol in front is no digit, so the pattern catches only diameter and spacing.
  // Without a match both turn into NaN, and the comparison below fails instead of passing by
  // accident.
  const [, diameter, spacing] = /(\d+)@(\d+)/.exec(text ?? '') ?? []
  // Volume of one hoop: its bar area times the length round 1152 by 152, which is the wall less 24
  // on each side. The core it is divided by lies 28 inside, so 1144 by 144, times the spacing.
  const steel = (Math.PI / 4) * Number(diameter) ** 2 * 2 * (1152 + 152)
  expect(steel / (1144 * 144 * Number(spacing))).toBeGreaterThan((0.2 * 14.3) / 270)
})

test('the length of stirrups leaves out hooks and counts legs that lie on each other once', () => {
  const at = (x: number, y: number): Point => ({ x, y })
  const arms = [rectangleItems(at(0, 0), at(600, 200)), rectangleItems(at(0, 0), at(200, 600))]
  const rings = arms.map((dataArray) => ({ dataArray, closed: true }))
  // The ends are 260 apart, so this counts as a tie and not as a ring. Its outer pieces are hooks
  // of about 45 each, and only the longest straight part, 300, remains.
  const tie = { dataArray: itemsThrough([at(40, 60), at(0, 40), at(0, 340), at(40, 320)]) }
  // Both arms are 1600 round, and share 200 along either outer side.
  expect(getStirrupLength(rings, settings())).toBeCloseTo(2800)
  expect(getStirrupLength([tie], settings())).toBeCloseTo(300)
})

test('texts go into the rows that are as high as the lowest one; others keep their place in the list', () => {
  const at = (x: number, y: number): Point => ({ x, y })
  // One continuous path that runs back over the sides to get from line to line, as a table drawn
  // with a single polyline does. Its rows are 40, 40, 300, 40 and 40 high.
  const lines = [at(0, 0), at(0, 460), at(100, 460), at(100, 0), at(0, 0), at(0, 40), at(100, 40), at(100, 80)]
  const more = [at(0, 80), at(0, 380), at(100, 380), at(100, 420), at(0, 420)]
  const rows = getInterSectPoints(itemsThrough([...lines, ...more]))
  expect(rows).toEqual({ span: [0, 100], edges: [0, 40, 80, 380, 420, 460] })
  // The row of 300 is skipped without using up a text, whereas the empty first text does use up
  // the lowest row. So bars lands between 40 and 80, and elevation above the high row.
  const texts = rows ? createTableText(rows, ['', 'bars', 'elevation', 'number']) : []
  expect(texts.map(({ delta, position }) => [JSON.parse(delta)[0].insert, position.y])).toEqual([
    ['bars', 60],
    ['elevation', 400],
    ['number', 440],
  ])
  // A slanted line is neither level nor upright, so there are no rows to find.
  expect(getInterSectPoints(itemsThrough([at(0, 0), at(50, 50)]))).toBeUndefined()
})

test('a table drawn with single lines in a frame has a table for each column', () => {
  const editor = new FakeEditor([core, line, polyline])
  const frame = { dataArray: rectangleItems({ x: 0, y: 0 }, { x: 200, y: 460 }), closed: true }
  const level = (y: number) => ({ x1: 0, y1: y, x2: 200, y2: y })
  // The frame alone encloses a single cell and is therefore no table by itself; its sides join
  // these four lines. Together they give eight cells, stacked into two tables of four rows.
  const inside = [{ x1: 100, y1: 460, x2: 100, y2: 0 }, ...[40, 80, 420].map(level)]
  const picked = [
    editor.store(ObjectNameEnum.PolylinePlus, 10, frame),
    ...inside.map((ends, i) => editor.store(ObjectNameEnum.Line, 11 + i, ends)),
  ]
  // The third row, 340 high above a lowest one of 40, is what marks the table as upright. Seen
  // from the side, the rows would all be 100 high and none would stand out.
  const edges = [0, 40, 80, 420, 460]
  expect(tablesIn(picked).map((table) => getInterSectPoints(table.dataArray()))).toEqual([
    { span: [0, 100], edges },
    { span: [100, 200], edges },
  ])
})
