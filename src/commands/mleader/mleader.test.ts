/*
 * Drives the multileader commands through a fake editor with clicks, typed words and keys, then
 * checks the stored records, the drawn lines and the undo batches. Each test starts with a fresh
 * editor and one current style, and the expected coordinates are sums of the sizes in that style.
 * Records are read right after the input that ends a command, while batches are compared only
 * after `settled()`. The test of letter sizes calls `relativeText` directly.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbUser } from '#common/user.ts'
import type { DbMLeader } from '#database/entities/mleader/mleader.ts'
import mleader from '#database/entities/mleader/feature.ts'
import spline from '#database/entities/spline/feature.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import feature from './feature.ts'
import { relativeText } from './mleaderText.ts'

let editor: FakeEditor
/**
 * `attrs` is spread last, so a test can replace even the id; a second style beside the first needs
 * that. `structure` adds to the landing gap of 20 or overrides it.
 */
const style = (attrs: object, structure: object = {}) => {
  const leaderInfo = {
    leaderFormat: { leaderType: 1 },
    leaderStructure: { landingGap: 20, ...structure },
    leaderContent: { textHeight: 10, landingGap: 1 },
  }
  const { drawing } = editor
  drawing.mLeaderStyles.push(
    drawing.createObject('mLeaderStyle', { id: `810:${'0'.repeat(32)}:9`, leaderInfo, ...attrs }),
  )
}
// The editor has to exist before `style` is called, as that helper writes into `editor.drawing`.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, mleader, spline, feature])
  editor.drawing.fontStore = tinyFonts()
  style({ name: 'S', current: true })
})
const made = () => editor.drawing.getModelsByTypeName(ObjectNameEnum.MLeader) as DbMLeader[]
/**
 * Taken from the geometry, since the record leaves out the end at the text. Rounding hides small
 * errors of the arithmetic.
 */
const ends = (leader: DbMLeader) =>
  leader.toMLeaderGeo().parts.lines.map((line) => line.getEndPoints().map(({ x, y }) => [Math.round(x), Math.round(y)]))

// On the right the text begins at 300 + 20 + 1 = 321: the click, the landing and the gap before
// the text. On the left the same 21 is taken off: 50 - 21 = 29.
test.each([
  { side: 'right', end: [300, 200], edge: 'minX', at: 321 },
  // The landing ends where the user has clicked, and the text grows away from there.
  { side: 'left', end: [50, 200], edge: 'maxX', at: 29 },
] as const)('a remark on the $side stands where its leader leads, and says who wrote it', async ({ end, edge, at }) => {
  vi.spyOn(DbUser.instance, 'displayName', 'get').mockReturnValue('Anna')
  let request: any
  let done: any
  // Stands in for the text window: it only keeps the request and the callback, and the test calls
  // both later in the user's place.
  editor.externalUI = [
    {
      cmd: 'insertPostil',
      externalUI: { showModal: (asked: unknown, change: unknown) => ([request, done] = [asked, change]) },
    },
  ]
  await editor.triggerCmd('insertPostil')
  editor.click(100, 100)
  editor.click(end[0], end[1])
  const shown = request.updatePreview({ ...request.attrs, delta: deltaOf('Note'), inEdit: true })
  expect(shown.parseText()).toBe('Note')
  done({ ...request.attrs, delta: deltaOf('Note') }, 'apply')
  const [remark] = made()
  expect(ends(remark)).toEqual([[[100, 100], end]])
  expect(remark.getEditTexts()[0].bbox()[edge]).toBeCloseTo(at)
  // Only the arrow is stored in `leaders`; the clicked end is found again from the base point and
  // the text.
  expect(remark.attrs).toMatchObject({ customedProps: { username: 'Anna' }, leaders: [[[{ x: 100, y: 100 }]]] })
  await editor.settled()
  expect([editor.batches, editor.previews.size, editor.activeCmd]).toEqual([['InsertPostilCmd'], 0, undefined])
})

test('on a sheet letters are as high as the printed model has them', async () => {
  const { drawing } = editor
  drawing.updateAttrs((draft) => void (draft.systemVariable = { drawingRatio: 50 }))
  // Drops the style from `beforeEach`, so that `Plan` is the only current one.
  drawing.mLeaderStyles.length = 0
  style({ name: 'Plan', current: true }, { scale: 50 })
  const scales: unknown[] = []
  // `undefined` is the model, and an empty object is enough for a sheet, as the jig only asks
  // whether there is an active layout.
  for (const sheet of [undefined, {}]) {
    vi.spyOn(drawing, 'activeLayout', 'get').mockReturnValue(sheet as typeof drawing.activeLayout)
    await editor.triggerCmd('insertPostil')
    editor.click(100, 100)
    editor.move(300, 200)
    const [shown] = [...editor.previews] as DbMLeader[]
    scales.push(shown.mergeLeaderInfo().leaderStructure.scale)
    // With a single point placed, Escape leaves no remark behind, and the next round starts anew.
    editor.key('Escape')
  }
  expect(scales).toEqual([50, 1])
})

test('at the command line; broken off behind the leader it stays, before that there is nothing', async () => {
  await editor.triggerCmd('insertPostil')
  editor.click(100, 100)
  // `L` chooses the landing option and 35 is its length; the points then go on. The style sets no
  // limit, so the second point already leads to the text.
  for (const typed of ['L', '35', '#300,200', 'Two words']) editor.type(typed)
  const [remark] = made()
  expect([deltaText(remark.attrs.textContent), ends(remark)]).toEqual([
    'Two words',
    [
      [
        [100, 100],
        [300, 200],
      ],
    ],
  ])
  // 300 + 35 + 1: the typed landing has replaced the 20 of the style.
  expect(remark.getEditTexts()[0].bbox().minX).toBeCloseTo(336)
  await editor.triggerCmd('insertPostil')
  editor.click(100, 100)
  // One point makes no leader, so `confirmed` gives nothing to store.
  editor.key('Escape')
  expect(made()).toHaveLength(1)
  await editor.triggerCmd('insertPostil')
  editor.click(100, 100)
  editor.click(300, 300)
  // Here both points are set, so the leader is kept with an empty text, which sorts first below.
  editor.key('Escape')
  expect([
    made()
      .map(({ attrs }) => deltaText(attrs.textContent))
      .sort(),
    editor.activeCmd,
  ]).toEqual([['', 'Two words'], undefined])
})

test('an undo takes back the last point of a new leader; chosen ones stay the same when others go', async () => {
  const line = (x: number) => [{ x, y: 100 }]
  const attrs = { conectBasePoint: { x: 400, y: 400 }, leaders: [[line(100), line(600)]], textContent: deltaOf('AA') }
  style({ name: 'Long', id: `810:${'0'.repeat(32)}:8` }, { maxLeaderSegmentsPoints: 3 })
  const styleId = `810:${'0'.repeat(32)}:8`
  const remark = editor.store(ObjectNameEnum.MLeader, 1, { ...attrs, styleId }) as DbMLeader
  const arrows = () => remark.attrs.leaders[0].map((points) => points.map(({ x }) => x))
  await editor.triggerCmd('addMLeader', { mleader: remark })
  editor.click(500, 300)
  // Takes back the point at 500 only; the command goes on, and the leader is drawn from 300
  // instead.
  await editor.undo()
  editor.click(300, 300)
  editor.click(200, 300)
  // The record has the arrow first, so the clicks at 300 and 200 are stored in reverse. With a
  // limit of 3 points, the one at the text included, the second click completes the leader without
  // Enter.
  expect(arrows()).toEqual([[100], [600], [200, 300]])
  await editor.settled()
  // No point is pending now, so this undo takes back the whole stored leader.
  await editor.undo()
  await vi.waitFor(() => expect(arrows()).toEqual([[100], [600]]))
  editor.key('Escape')

  await editor.triggerCmd('deleteMLeader', { mleader: remark })
  const [, second] = remark.toMLeaderGeo().parts.lines.map((one) => one.getEndPoints())
  // The middle of a line is clicked because the lines can meet at their ends by the text.
  editor.click((second[0].x + second[1].x) / 2, (second[0].y + second[1].y) / 2)
  // A colleague removes the first one and adds another.
  remark.replaceAttrs({ ...remark.attrs, leaders: [[line(600), line(800)]] })
  editor.key('Enter')
  // The leader at 600 was second when chosen and is first now. It goes and 800 stays, so the
  // choice follows the leader and not its number.
  expect(arrows()).toEqual([[800]])
})

test('sizes of letters count from the first run', () => {
  // The base is 5 × 1 = 5. The second run becomes 10 / 5 = 2; the third has no size of its own,
  // takes the 5 of the first and keeps 5 × 3 / 5 = 3.
  const runs = [
    { insert: 'a', attributes: { fontSize: 5, height: 1, bold: true } },
    { insert: 'b', attributes: { fontSize: 10, height: 1 } },
    { insert: 'c', attributes: { height: 3 } },
  ]
  const { delta, fontSize } = relativeText(JSON.stringify(runs))
  expect([JSON.parse(delta), fontSize]).toEqual([
    [
      { insert: 'a', attributes: { bold: true } },
      { insert: 'b', attributes: { height: 2 } },
      { insert: 'c', attributes: { height: 3 } },
    ],
    5,
  ])
  // Without a size on the first run there is nothing to count from, so the text comes back
  // unchanged and no `fontSize` is given.
  const plain = JSON.stringify([{ insert: 'a' }, runs[1]])
  expect(relativeText(plain)).toEqual({ delta: plain })
})

test('leaders are added one after the other and removed together', async () => {
  const attrs = { conectBasePoint: { x: 400, y: 400 }, leaders: [[[]]], textContent: deltaOf('AA') }
  const remark = editor.store(ObjectNameEnum.MLeader, 1, { ...attrs, color: '3' }) as DbMLeader
  await editor.triggerCmd('addMLeader')
  // No multileader was handed over, so the first click chooses it by its text.
  editor.click(410, 400)
  for (const [x, y] of [
    [100, 100],
    [600, 200],
    [100, 600],
  ])
    editor.click(x, y)
  editor.key('Enter')
  const arrows = () => remark.attrs.leaders.map((group) => group.map((line) => line.map(({ x }) => x)))
  expect([arrows(), remark.attrs.color, editor.activeCmd]).toEqual([[[[100], [600], [100]]], '3', undefined])

  await editor.triggerCmd('deleteMLeader', { mleader: remark })
  // Chosen, left again, and chosen: the numbers are those before anything is gone.
  const middles = remark
    .toMLeaderGeo()
    .parts.lines.map((line) => line.getEndPoints())
    .map(([a, b]) => [(a.x + b.x) / 2, (a.y + b.y) / 2])
  for (const i of [0, 1, 1, 2]) editor.click(middles[i][0], middles[i][1])
  editor.key('Enter')
  // The second leader was clicked twice and is therefore not chosen; the first and the third go.
  expect(arrows()).toEqual([[[600]]])
  await editor.triggerCmd('deleteMLeader', { mleader: remark })
  editor.click(middles[1][0], middles[1][1])
  editor.key('Enter')
  // When the last leader goes, one group with one empty line remains, the same form the test began
  // with.
  expect(arrows()).toEqual([[[]]])
  await editor.settled()
  // Each added leader is a batch of its own, while a removal is one batch however many leaders it
  // takes. Two undos therefore bring back all three leaders.
  expect(editor.batches).toEqual([...Array(3).fill('AddMLeaderCmd'), ...Array(2).fill('DeleteMLeaderCmd')])
  await editor.undo()
  await editor.undo()
  expect(arrows()).toEqual([[[100], [600], [100]]])
})
