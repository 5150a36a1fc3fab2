/*
 * Checks how a leader with text behaves when it is turned, mirrored, dragged, rescaled, edited and
 * painted with the look of another. Before each test a new fake editor with tiny fonts is set up,
 * and make commits a leader into its drawing. The tests then change that object directly and
 * compare rounded coordinates, so small floating point errors do not matter.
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
import type { DbLeadDimension } from './leadDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]
const turn = (degrees: number) => (degrees * Math.PI) / 180

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/** A straight leader to the lower left and one with a bend; the baseline runs to the right. */
async function make(attrs: object = {}): Promise<DbLeadDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  // The first leader bends at the start of the baseline and so counts as straight; the second has
  // a bend of its own.
  const polylines = [
    [p(0, 0), p(-1000, 0)],
    [p(-500, -500), p(-500, -2000)],
  ]
  // The given attributes come last, so a test can override any of these.
  const given = { start: p(0, 0), end: p(3000, 0), polylines, upText: '11', downText: '0', fontSize: 5, ...attrs }
  const lead = t.newEntity<DbLeadDimension>('leadDimension', given)
  await t.commit('test')
  return lead
}
/**
 * One row for each text: content, rounded x and y, rotation.
 */
const textsOf = (lead: DbLeadDimension) =>
  lead.getArchTexts().map(({ attrs, customedProps }) => [customedProps.content, ...round(attrs.position), attrs.rotate])

// Each row expects the end of a baseline that starts at the origin with a length of 3000. Halving
// the scale halves that length, a scale of 0 is refused, and a drag to (-700, 900) keeps only the
// level part.
test.each<[string, (lead: DbLeadDimension) => void, number[]]>([
  ['as it is made', () => {}, [3000, 0]],
  // The first leader leaves at 180 degrees: turned by these it points to 230 and 240.
  ['turned by 50 degrees', (lead) => lead.rotate(turn(50), p(0, 0)), [3000, 0]],
  ['turned by 60 degrees', (lead) => lead.rotate(turn(60), p(0, 0)), [-3000, 0]],
  ['mirrored to the side', (lead) => void lead.mirror(p(0, 0), p(0, 1)), [-3000, 0]],
  ['mirrored downwards', (lead) => void lead.mirror(p(0, 0), p(1, 0)), [3000, 0]],
  ['at 1:50', (lead) => lead.setProperty('drawingRatio', 50), [1500, 0]],
  ['at no scale', (lead) => lead.setProperty('drawingRatio', 0), [3000, 0]],
  ['with another layout angle', (lead) => lead.setProperty('drawingRotate', 90), [0, 3000]],
  ['dragged at its end', (lead) => lead.moveGripPointsAt(1, p(-700, 900)), [-700, 0]],
])('the baseline stays level %s', async (_, change, expected) => {
  const lead = await make()
  change(lead)
  expect(round(lead.attrs.end)).toEqual(expected)
})

test('leaders follow the baseline that is dragged, and keep what they point to', async () => {
  const lead = await make()
  // Grip 0 is the start: the end and the straight leader's bend go along, while the tips and the
  // other bend stay.
  lead.moveGripPointsAt(0, p(100, 200))
  expect(lead.attrs).toMatchObject({ start: p(100, 200), end: p(3100, 200) })
  expect(lead.attrs.polylines).toEqual([
    [p(100, 200), p(-1000, 0)],
    [p(-500, -500), p(-500, -2000)],
  ])
  expect(lead.getLeadLines().map(({ typeName }) => typeName)).toEqual(['line', 'polylinePlus'])
  // Grip 3 is the bend of the second leader, because the straight one before it has a grip for its
  // tip only.
  lead.moveGripPointsAt(3, p(0, 7))
  expect(lead.attrs.polylines[1]).toEqual([p(0, 7), p(-500, -2000)])
})

test('texts stand above and below the baseline, on either side and upright', async () => {
  const lead = await make()
  // The gap is 0.3 of the height 5 at a ratio of 100, hence 150 above and below.
  const expected = [
    ['11', 0, 150, 0],
    ['0', 0, -150, 0],
  ]
  expect(textsOf(lead)).toEqual(expected)
  lead.mirror(p(0, 0), p(0, 1))
  expect(textsOf(lead)).toEqual(expected)
  // The baseline now runs to the left while the text still reads to the right, so the text is
  // anchored at its other end.
  expect(lead.getArchTexts()[0].customedProps.alignment).toBe('end')
  // Index 1 is the lower text; the upper one must stay as it was.
  lead.replaceAttrs(lead.getAttrsAfterChangingText({ delta: deltaOf('111') }, 1))
  expect([lead.attrs.upText, lead.attrs.downText, textsOf(lead)[1][0]]).toEqual(['11', '111', '111'])
})

test('a leader without arrowheads, painted with the look of another', async () => {
  const [lead, other] = [await make(), await make({ arrow1: 'none', drawingRatio: 50, upText: '0' })]
  const before = lead.entities().length
  lead.format(other)
  // The two entities that vanish are the arrowheads of the two leaders. The text is not part of
  // the look, but the scale is, so the baseline shrinks to 1500.
  expect([before - lead.entities().length, lead.attrs.upText, round(lead.attrs.end)]).toEqual([2, '11', [1500, 0]])
})

test('a text slides along the baseline up to its end, and keeps its distance from there', async () => {
  const lead = await make()
  const placesOf = () => textsOf(lead).map(([, ...place]) => place)
  expect(lead.getGripPoints().slice(-2)).toEqual([p(0, 150), p(0, -150)])
  // Before the texts come two grips of the baseline, one of the straight leader and two of the
  // bent one.
  const [upper, lower] = [5, 6]
  lead.moveGripPointsAt(upper, p(1000, 777))
  // A point beyond the end is held at the end, 3000.
  lead.moveGripPointsAt(lower, p(9999, 0))
  const slid = [
    [1000, 150, 0],
    [3000, -150, 0],
  ]
  expect(placesOf()).toEqual(slid)
  // Lengthening the baseline by 1000 carries both texts along, since their distance is measured
  // from its end.
  lead.moveGripPointsAt(1, p(4000, 0))
  expect(placesOf()).toEqual(slid.map(([x, ...rest]) => [x + 1000, ...rest]))
  lead.mirror(p(0, 0), p(0, 1))
  expect(placesOf()).toEqual(slid.map(([x, ...rest]) => [-x - 1000, ...rest]))
  lead.scale(p(0, 0), 2)
  expect(placesOf()[0]).toEqual([-4000, 300, 0])
  // An edit that repeats the present alignment must not undo the slide.
  lead.editEntityByUIParams({ upText: '11', alignment: 'start' })
  expect(placesOf()[0]).toEqual([-4000, 300, 0])
  // Another alignment drops the slide, so the text goes to the end of the baseline at -8000.
  lead.setProperty('alignment', 'end')
  expect(placesOf()[0]).toEqual([-8000, 300, 0])
  lead.editEntityByUIParams({ alignment: 'start' })
  expect(placesOf()[0]).toEqual([0, 300, 0])
})
