/*
 * Drives one coordinate mark, built anew before each test in a fake editor, through moves, the
 * explosion of a block, turns, grip drags and typed values, and checks the texts and points that
 * come out. The tests share the variables editor and mark, so the explode test can put the
 * released entity into mark and go on reading it through shown.
 */
import { beforeEach, expect, test } from 'vitest'
import explode from '#commands/modify/explode/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { setHandleDimensionType } from '../../../shared/archSettings.ts'
import shared from '../../../shared/feature.ts'
import { getTextByPrecision } from './coordinates.ts'
import feature from './feature.ts'
import type { DbPositionDimension } from './positionDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns a negative zero into plain zero, which toEqual would otherwise tell apart from 0.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
let mark: DbPositionDimension
beforeEach(async () => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature, explode])
  editor.drawing.fontStore = tinyFonts()
  const t = new BatchRequestTransaction(editor.drawing)
  // No startNumPos is given, so it is filled in 300 units left of the point, text height 3 times
  // ratio 100, at (700, 2000). The drag cases below build on that.
  mark = t.newEntity<DbPositionDimension>('positionDimension', {
    ...{ startPoint: p(1000, 2000), turnPoint: p(2000, 3000), endPoint: p(9000, 3000), startNum: '1' },
    ...{ topText: 'X=2000.00', bottomText: 'Y=1000.00', fontHeight: 3 },
  })
  await t.commit('test')
})
const shown = () => mark.getArchTexts().map(({ customedProps }) => customedProps.content)

test.each([
  ['12.3456', 2, '12.34'],
  ['12.9', 0, '12'],
  ['12', 3, '12.000'],
  ['12.5', 3, '12.500'],
])('%s with %d decimals is %s', (text, precision, expected) => {
  expect(getTextByPrecision(text, precision)).toBe(expected)
})

test('it goes on telling where its point lies, unless marks stay as they were written', () => {
  // Not 999.99, although that is what the computer has.
  mark.translate(p(-0.000_000_000_1, 500))
  expect(shown()).toEqual(['X=2500.00', 'Y=1000.00', '1'])
  mark.rotate(Math.PI / 2)
  // A quarter turn takes (1000, 2500) to (-2500, 1000); the top text shows y and the bottom one x.
  expect(shown()).toEqual(['X=1000.00', 'Y=-2500.00', '1'])
  setHandleDimensionType(editor.drawing, 'STATIC_DIMENSION')
  mark.translate(p(1, 1))
  expect(shown()).toEqual(['X=1000.00', 'Y=-2500.00', '1'])
})

test('out of a block that was moved it tells where it stands now', () => {
  const { extract } = createDbExtractInTransaction(
    new BatchRequestTransaction(editor.drawing),
    { blockName: 'Corner', basePoint: p(0, 0), entities: [mark], actionAfterCreation: 'add' },
    editor.drawing,
  )
  const insertion = editor.store('blockReference', 9, { extractId: extract.selId, position: p(500, 0) })
  editor.drawing.selectSet.addEntities([insertion])
  editor.triggerCmd('explode')
  mark = editor.drawing.entities().at(-1) as DbPositionDimension
  // The insertion at x 500 carries the point to (1500, 2000), and only the text to the east
  // changes.
  expect(shown()).toEqual(['X=2000.00', 'Y=1500.00', '1'])
})

test('however it is turned, its line is level and points away from the point', () => {
  // A half turn about the bend puts the named point at its upper right, so the tail of 7000 runs
  // left, from 2000 to -5000.
  mark.rotate(Math.PI, p(2000, 3000))
  expect([mark.attrs.startPoint, mark.attrs.endPoint].map(round)).toEqual([
    [3000, 4000],
    [-5000, 3000],
  ])
  mark.mirror(p(0, 0), p(0, 1))
  expect([mark.attrs.startPoint, mark.attrs.endPoint].map(round)).toEqual([
    [-3000, 4000],
    [5000, 3000],
  ])
  for (const { attrs } of mark.getArchTexts()) expect(attrs.rotate).toBe(0)
})

// Dragging the bend turns the leader from 45 to 135 degrees, which swings the number a quarter
// turn about the point, from (700, 2000) to (1000, 1700). The end keeps the height of its line, so
// 9999 is dropped.
test.each<[string, number, Point, Partial<Record<string, number[]>>]>([
  ['point', 0, p(1100, 2100), { startPoint: [1100, 2100], turnPoint: [2000, 3000], startNumPos: [800, 2100] }],
  ['turn', 1, p(0, 3000), { turnPoint: [0, 3000], endPoint: [7000, 3000], startNumPos: [1000, 1700] }],
  ['end', 2, p(8000, 9999), { endPoint: [8000, 3000] }],
  ['number', 3, p(5, 6), { startNumPos: [5, 6] }],
])('a drag of the %s', (_, grip, to, expected) => {
  mark.moveGripPointsAt(grip, to)
  for (const [key, point] of Object.entries(expected)) expect([key, round(mark.attrs[key])]).toEqual([key, point])
})

test('values are written in place, letters stay', () => {
  const write = (text: string, index: number) =>
    mark.replaceAttrs(mark.getAttrsAfterChangingText({ delta: deltaOf(text) }, index))
  write('X=12.5', 0)
  write('77.777', 1)
  expect(shown()).toEqual(['X=12.50', 'Y=77.77', '1'])
  // Without a number at its beginning a text is refused and the old one stays.
  write('here', 0)
  expect(shown()[0]).toBe('X=12.50')
  mark.setProperty('positionType', 'construction')
  expect(shown()).toEqual(['A=12.50', 'B=77.77', '1'])
  // Typed values last until the decimals change.
  mark.setProperty('precision', 2)
  expect(shown()[0]).toBe('A=12.50')
  mark.setProperty('precision', 0)
  expect(shown()).toEqual(['A=2000', 'B=1000', '1'])
})
