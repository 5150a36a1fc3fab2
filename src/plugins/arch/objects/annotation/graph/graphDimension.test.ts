/*
 * Tests the drawing title in a fake editor: where its scale stands, what turning and mirroring
 * leave as it is, and how it is made, formatted and coloured. Each test gets a fresh editor with
 * tiny fonts, commits its titles through make and then changes them in place. Distances are taken
 * by gap along the writing, so one expectation serves level and upright titles alike.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import type { DbGraphDimension } from './graphDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
async function make(attrs: object = {}): Promise<DbGraphDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  // The given attributes come last, so a test can replace the default text, even with undefined.
  const title = t.newEntity<DbGraphDimension>('graphDimension', { graphText: '11', ...attrs })
  await t.commit('test')
  return title
}
/** From the end of the title to the beginning of the scale, along the writing and across it. */
function gap(title: DbGraphDimension): number[] {
  const [first, second] = title.getMultiTexts().map((text) => text.getTextAreaAroundPoints())
  const along = { x: first.rightBottom.x - first.leftBottom.x, y: first.rightBottom.y - first.leftBottom.y }
  const length = Math.hypot(along.x, along.y)
  const [dx, dy] = [second.leftBottom.x - first.rightBottom.x, second.leftBottom.y - first.rightBottom.y]
  // Dot and cross product with the direction of the title. Upright, along is (0, L) and the offset
  // (0, 420), which gives 420 and 0. Adding 0 turns -0 into 0, which toEqual tells apart.
  return [(dx * along.x + dy * along.y) / length, (dy * along.x - dx * along.y) / length].map((n) => Math.round(n) + 0)
}

// The distances fit factor × title height × drawing ratio, as in 0.1 × 7 × 100 = 70; the length of
// the title plays no part.
test.each<[string, (title: DbGraphDimension) => void, number]>([
  ['as it is made', () => {}, 420],
  ['longer', (title) => title.replaceAttrs(title.getAttrsAfterChangingText({ delta: deltaOf('1111') }, 0)), 420],
  ['higher', (title) => title.setProperty('graphHeight', 10), 600],
  ['closer', (title) => title.setProperty('factor', 0.1), 70],
  ['at 1:50', (title) => title.setProperty('drawingRatio', 50), 210],
  ['upright', (title) => title.setProperty('drawingRotate', 90), 420],
  ['scaled', (title) => title.scale(p(0, 0), 2), 840],
])('the scale stands beside a title %s', async (_, change, expected) => {
  const title = await make()
  change(title)
  expect(gap(title)).toEqual([expected, 0])
})

test.each<[string, (title: DbGraphDimension) => void]>([
  ['turned', (title) => title.rotate(Math.PI, p(5000, 5000))],
  ['mirrored', (title) => title.mirror(p(5000, 0), p(5000, 1))],
])('%s, its middle goes along and the writing stays as it is', async (_, change) => {
  const title = await make({ scaleVisible: false })
  const { minX, maxX } = title.bbox()
  change(title)
  const after = title.bbox()
  // Both changes send x to 10000 - x, which swaps the edges: a box from 100 to 900 would end up
  // from 9100 to 9900.
  expect([after.minX, after.maxX].map(Math.round)).toEqual([10_000 - maxX, 10_000 - minX].map(Math.round))
  // The scale is hidden here, yet getMultiTexts must still give both texts for gap to measure.
  expect([gap(title), title.getArchTexts()[0].attrs.rotate]).toEqual([[420, 0], 0])
})

test('a hidden scale is not drawn, underlined or written', async () => {
  const title = await make()
  // Read beforehand, because the same title is changed in place.
  const { maxX } = title.bbox()
  title.setProperty('scaleVisible', false)
  expect([title.bbox().maxX < maxX, title.getEditTexts().length, title.entities().length]).toEqual([true, 1, 3])
})

test('a command may place the texts alone', async () => {
  const text = (content: string, x: number) =>
    archTextRecord({ content, fontSize: 7 }, { position: p(x, 9), rotate: 0 })
  const title = await make({ graphText: undefined, nestedEntities: [text('1', 100), text('1:50', 900)] })
  expect([title.attrs.position, title.attrs.graphText, title.attrs.scaleText]).toEqual([p(100, 9), '1', '1:50'])
  // The texts were given 800 apart, but only the place of the first one counts; the scale moves to
  // its usual distance.
  expect(gap(title)).toEqual([420, 0])
})

test('the painter takes over sizes and lines, never what is written', async () => {
  // The other title differs in text, height and type, so a text taken over by mistake would show.
  const [title, other] = [await make(), await make({ graphText: '0', graphHeight: 10, type: 'national' })]
  title.format(other)
  expect(title.attrs).toMatchObject({ graphText: '11', graphHeight: 10, type: 'national' })
  expect(title.getArchTexts().map(({ customedProps }) => customedProps.fontSize)).toEqual([10, 5])
})

test('the lines of a title look like its layer, whichever is current', async () => {
  const { drawing } = editor
  const add = (name: string, color: string, more = {}) => drawing.createLayer({ name, color, ...more }, true)
  const own = add('Titles', '3')
  // A line that followed the current layer would come out as Doors with colour 5.
  add('Doors', '5', { isCurrentLayer: true })
  const title = await make({ layerId: own.selId })
  const lines = () =>
    title.entities().flatMap(({ typeName, layer, color }) => {
      return typeName === 'polylinePlus' ? `${layer?.name} ${color}` : []
    })
  // The set merges equal lines, so a single entry means that they all agree, and no lines at all
  // would fail too.
  expect(new Set(lines())).toEqual(new Set(['Titles 3']))
  title.setProperty('color', '1')
  expect(new Set(lines())).toEqual(new Set(['Titles 1']))
})
