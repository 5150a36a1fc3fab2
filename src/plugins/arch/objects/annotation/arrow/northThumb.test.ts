/*
 * Checks the north arrow through what a user sees of it: the point of its needle, the place of its
 * letter, and the letter's size and turn. Each test gets a fresh editor and makes its arrows by a
 * committed transaction. The numbers follow from the defaults: radius 12 at 1:100 is 1200, and the
 * letter stands 1700 from the centre.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import type { DbNorthThumb } from './northThumb.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
async function make(customedProps: object = {}): Promise<DbNorthThumb> {
  const t = new BatchRequestTransaction(editor.drawing)
  const arrow = t.newEntity<DbNorthThumb>('northThumb', { position: p(0, 0), customedProps })
  // The letter is a child object that has to be made explicitly; without this call look would find
  // no text to read.
  arrow.updateMtext()
  await t.commit('test')
  return arrow
}
/** The point of the needle, the letter, its height and how it is turned. */
function look(arrow: DbNorthThumb) {
  // The first grip is the centre, which is skipped.
  const [, tip, label] = arrow.getGripPoints()
  const { fontSize, rotate } = arrow.getEditTexts()[0].attrs
  return [round(tip), round(label), fontSize, rotate]
}

// Each row expects point, letter, font size and turn, in the order of look. The turn stays 0
// throughout, since the letter is to remain upright. A drag of the point to 500 changes the
// direction only: the needle keeps its 1200.
test.each<[string, (arrow: DbNorthThumb) => void, unknown[]]>([
  ['as it is made', () => {}, [[0, 1200], [0, 1700], 500, 0]],
  ['at 1:50', (arrow) => arrow.setProperty('customedProps.drawingRatio', 50), [[0, 600], [0, 850], 250, 0]],
  ['at no scale', (arrow) => arrow.setProperty('customedProps.drawingRatio', -1), [[0, 1200], [0, 1700], 500, 0]],
  ['upside down', (arrow) => void arrow.mirror(p(0, 0), p(1, 0)), [[0, -1200], [0, -1700], 500, 0]],
  ['turned', (arrow) => arrow.rotate(Math.PI / 2, p(0, 0)), [[-1200, 0], [-1700, 0], 500, 0]],
  ['twice as large', (arrow) => arrow.scale(p(0, 0), 2), [[0, 2400], [0, 3400], 1000, 0]],
  ['dragged at its point', (arrow) => arrow.moveGripPointsAt(1, p(500, 0)), [[1200, 0], [1700, 0], 500, 0]],
  ['with its letter dragged', (arrow) => arrow.moveGripPointsAt(2, p(9, 8)), [[0, 1200], [9, 8], 500, 0]],
  ['dragged away', (arrow) => arrow.moveGripPointsAt(0, p(100, 0)), [[100, 1200], [100, 1700], 500, 0]],
])('the needle and its letter %s', async (_, change, expected) => {
  const arrow = await make()
  change(arrow)
  expect(look(arrow)).toEqual(expected)
})

test('a needle that is dragged on starts from where the drag began', async () => {
  const origin = await make({ layoutAngle: 10, rotate: 80 })
  const arrow = origin.clone()
  // Both steps are given the same origin, as in one drag. The last one points to 0 degrees, and
  // less the layoutAngle of 10 that leaves -10.
  for (const to of [p(0, -5), p(5, 0)]) arrow.moveGripPointsAt(1, to, undefined, origin)
  expect([arrow.customedProps.rotate, ...look(arrow)]).toEqual([-10, [1200, 0], [1700, 0], 500, 0])
})

test('the painter takes over the look, an edit all letters', async () => {
  const [arrow, other] = [await make(), await make({ radius: 6, text: 'S' })]
  arrow.format(other)
  // The radius comes over from the other arrow, but not its letter S.
  expect(arrow.customedProps).toMatchObject({ radius: 6, text: '北' })
  const edited = { delta: deltaOf('a"b') }
  expect(arrow.getAttrsAfterChangingText(edited).customedProps.text).toBe('a"b')
  expect(arrow.getChildrenAttrsChangingText(edited)?.delta).toBe(deltaOf('a"b'))
  expect(arrow.explodeModel().map(({ typeName }) => typeName)).toEqual(['polylinePlus', 'circle', 'archText'])
})
