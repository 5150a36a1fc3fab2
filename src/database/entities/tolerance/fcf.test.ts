/*
 * Checks tolerance frames from the written text to the finished drawing. The first tests cover how
 * a text is split into rows, cells and runs with their fonts; the later ones build whole frames
 * through `frame` and compare boxes, outlines and parts. Frames are made in a new drawing on each
 * call, so styles and blocks added by one test don't reach another.
 */
import { describe, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import type { DbExtract } from '../block/definition.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import polygon from '../polygon/feature.ts'
import rect from '../rect/feature.ts'
import { deltaText } from '../text/delta.ts'
import { addGDTFontToDelta, format, getDeltaRows } from './content.ts'
import type { DbFcf } from './fcf.ts'
import tolerance from './feature.ts'
import type { FcfAttrs } from './geoFcf.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = (n: number) => Math.round(n * 1000) / 1000 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]
const boxOf = (entity: DbEntity) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return [minX, minY, maxX, maxY].map(round)
}

/** Letters are 10 high and wide, the gap is 1, so a row is 12 high and a cell of two letters 22 wide. */
const frame = (text: string, attrs: Partial<FcfAttrs> = {}) =>
  dimensionDrawing({}, [rect, polygon, tolerance]).createNormalEntity<DbFcf>('featureControlFrame', {
    text,
    location: p(0, 0),
    ...attrs,
  })
const texts = (entity: DbFcf) => entity.entities().filter(({ typeName }) => typeName === 'multiText') as DbMultiText[]

describe('the text of a frame', () => {
  // Each cell is reduced to its letters, so the closing cell without runs shows up as an empty
  // string at the end of a row.
  const words = (text: string) => getDeltaRows(text, 10).map((row) => row.map((cell) => deltaText(cell)))
  test('has rows of cells and nothing that is empty', () => {
    expect(words('X%%vY\n%%vZ')).toEqual([
      ['X', 'Y', ''],
      ['Z', ''],
    ])
    expect(words('%%v%%v\n')).toEqual([])
  })
  test('writes signs in their own font', () => {
    expect(format('{\\Fgdt;n}0.05{\\Fgbgdt;m}', 10)).toEqual([
      { insert: 'n', attributes: { font: 'gdt' } },
      { insert: '0.05' },
      { insert: 'm', attributes: { font: 'gbgdt,gdt' } },
    ])
    // The list is compared name by name, so `gbgdt` doesn't count as `gdt` and gets it added,
    // while `simplex,gdt` stays unchanged.
    const fonts = (font: string) => addGDTFontToDelta([{ insert: 'A', attributes: { font } }])[0].attributes?.font
    expect(['simplex', 'simplex,gdt'].map(fonts)).toEqual(['simplex,gdt', 'simplex,gdt'])
  })
  test.each([
    { text: '1 2', runs: ['1', '2'] },
    { text: '1  2 ', runs: ['1', ' ', '2'] },
  ])('"$text" has $runs.length pieces', ({ text, runs }) => {
    // Splitting "1  2" at blanks leaves one empty piece between the two, and this becomes the run
    // with a blank. Its width is 10 · 0.6 = 6.
    expect(format(text, 10).map(({ insert }) => insert)).toEqual(runs)
    expect(format(text, 10)[1].attributes?.placeholderWidth).toBe(runs[1] === ' ' ? 6 : undefined)
  })
})

test('cells stand side by side in rows below each other, with an outline round them', () => {
  const entity = frame('AA%%vA\nA')
  // The upper row is 22 + 12 = 34 wide, and two rows of 12 reach down to -24 from the location at
  // the upper left.
  expect(boxOf(entity)).toEqual([0, -24, 34, 0])
  // Texts are anchored at the middle of their cells: 22 / 2 = 11, then 22 + 12 / 2 = 28, and 12 /
  // 2 = 6 in the second row.
  expect(texts(entity).map(({ attrs }) => at(attrs.position))).toEqual([
    [11, -6],
    [28, -6],
    [6, -18],
  ])
  const line = entity.entities().find(({ typeName }) => typeName === 'line')
  expect(boxOf(line as DbEntity)).toEqual([22, -12, 22, 0])
  const outline = [
    [0, 0],
    [34, 0],
    [34, -12],
    [12, -12],
    [12, -24],
    [0, -24],
  ]
  // The outline steps in at (12, -12), because the second row is only one letter wide.
  expect(entity.polygon?.attrs.points.map(at)).toEqual(outline)
  expect(frame('').polygon).toBeUndefined()
  // There is one rectangle for each row, but a line only between neighbouring cells, so the second
  // row has none.
  expect(entity.explode().map(({ typeName }) => typeName)).toEqual([
    'rect',
    'rect',
    'line',
    ...Array(3).fill('multiText'),
  ])
})

// The changes start from the box [0, -24, 34, 0]. A quarter turn swaps its sides, and turning back
// by 90 degrees would leave the letters at -90, so they are flipped to 90 to be readable.
test.each([
  { of: 'a mirror to the left', change: (e: DbFcf) => e.mirror(p(0, 0), p(0, 1)), box: [-34, -24, 0, 0], rotate: 0 },
  { of: 'a mirror to below', change: (e: DbFcf) => e.mirror(p(0, 0), p(1, 0)), box: [0, 0, 34, 24], rotate: 0 },
  { of: 'half a turn', change: (e: DbFcf) => e.rotate(Math.PI), box: [-34, 0, 0, 24], rotate: 0 },
  { of: 'a quarter turn', change: (e: DbFcf) => e.rotate(Math.PI / 2), box: [0, 0, 24, 34], rotate: 90 },
  { of: 'a quarter turn back', change: (e: DbFcf) => e.rotate(-Math.PI / 2), box: [-24, -34, 0, 0], rotate: 90 },
  { of: 'scaling', change: (e: DbFcf) => e.scale(p(0, 0), 2), box: [0, -48, 68, 0], rotate: 0 },
])('$of fills the changed place and stays readable', ({ change, box, rotate }) => {
  const entity = frame('AA%%vA\nA')
  change(entity)
  expect(boxOf(entity)).toEqual(box)
  expect(round(texts(entity)[0].getAngle())).toBe(rotate)
})

test('what a frame lacks it takes from its dimension style', () => {
  const entity = frame('A')
  const drawing = entity.drawing
  const style = drawing.createObject('dimensionStyle', {
    name: 'Large',
    allDim: {
      text: { height: 10, offsetToLine: 1 },
      fit: { dimScale: 3 },
      line: { dimensionLine: { weight: 'ByBlock' } },
    },
  })
  // The style has to be in the drawing's list before the frame refers to it by its identifier.
  drawing.dimensionStyles.push(style)
  entity.setProperty('styleId', style.selId)
  // The scale applies to letter and gap alike: 3 · (10 + 2 · 1) = 36.
  expect(boxOf(entity)).toEqual([0, -36, 36, 0])
  expect(entity.getPropertyByKey('dimScale')).toBe(3)
  expect(entity.entities()[0].attrs.lineWeight).toBe(0)
  entity.setProperty('dimScale', 2)
  // A scale set on the frame itself wins over that of the style: 2 · 12 = 24.
  expect(boxOf(entity)).toEqual([0, -24, 24, 0])
  expect(entity.getRefIds().map(({ value }) => value)).toContain(style.selId)
})

test('frames are alike after a move and a turn', () => {
  const [a, b] = [frame('A'), frame('A', { location: p(5, 5), direction: p(0, 1) })]
  // The matrix takes the location of `a` from (0, 0) to (5, 5) and the direction (1, 0) to (0, 1),
  // which is where `b` stands.
  expect(b.checkSimilar(a, { a: 0, b: 1, c: -1, d: 0, tx: 5, ty: 5 })).toBe(true)
  expect(a.checkSimilar(b)).toBe(false)
})

test('a frame in a stretched block is picked where it is seen', () => {
  // The empty frame is only needed for its drawing, which already knows the features.
  const { drawing } = frame('')
  const nestedEntities = [{ typeName: 'featureControlFrame', text: 'AA', location: p(0, 0) }]
  const block = drawing.createExtract<DbExtract>({ name: 'frame', nestedEntities })
  drawing.addExtract(block)
  const reference = drawing.createNormalEntity('blockReference', { extractId: block.selId, sx: 3, sy: 1 })
  const isHit = (x: number, y: number) => reference.isIntersectedWith({ x, y, width: 1, height: 1 })
  // The cell of 22 by 12 becomes 66 by 12 in the block. A pick from 65.5 on crosses the right edge
  // at 66, while one at -15 lies below the frame.
  expect([isHit(65.5, -5), isHit(65.5, -15)]).toEqual([true, false])
})
