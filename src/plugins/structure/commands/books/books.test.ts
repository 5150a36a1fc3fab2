/*
 * Checks how calculation books are listed, imported, brought up to date, merged and compared. The
 * pure helpers are called with small made-up values, while the tests of drawings run on a
 * FakeEditor whose getDrawingDataById answers from books built in memory. There the path is
 * readGroup, queueGroup and commit, with updateOffest moving one shared offest on between groups.
 * Many tests use single letters as ids and names, so that an order or a grouping can be read off
 * as a word such as 'badc'.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { type Motion, transformModels } from '#commands/framework/previews/motion.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { CalcFileListRow, CalculationFileImportParams, SortOrder } from '../../objects/frame/params.ts'
import { bookOf, compareRatioValue, formOf, generateTextDelta, greatest, pairTexts } from './books.ts'
import {
  clickDrawingItem,
  downSide,
  type FileList,
  groupsIn,
  listOf,
  rowsOf,
  tick,
  upSide,
  validNumber,
} from './choosing.ts'
import books from './feature.ts'
import { queueGroup, readGroup, updateOffest } from './importing.ts'

const p = (x: number, y: number) => ({ x, y })
/**
 * Each letter becomes a drawing with that letter as its id and name: 'ab' gives two rows.
 */
const named = (names: string) => rowsOf([...names].map((name) => ({ id: name, name })))
const order = ({ drawingList }: FileList) => drawingList.map(({ drawingId }) => drawingId).join('')
const params = (more: Partial<CalculationFileImportParams> = {}): CalculationFileImportParams => ({
  ...{ drawings: [], currentFolder: { label: 'Tower', value: '1:a' }, scale: 1, rotate: 0 },
  ...{ outsideOffestDis: 50, outsideDis: 'default', sortOrder: '2' },
  ...{ ignoreBeam: false, ignoreColumn: false, ignoreWallHole: false },
  ...{ mergerAddColor: '1', mergerSubColor: '3', settingColorVal: '6' },
  ...more,
})

describe('the list of drawings', () => {
  test('names with numbers stand in their order, without the open drawing', () => {
    const rows = rowsOf(
      [
        { id: 'x', name: 'B10' },
        { id: 'y', name: 'B9' },
        { id: 'open', name: 'A' },
      ],
      'open',
    )
    expect(rows.map(({ drawingName }) => drawingName)).toEqual(['B9.dwg', 'B10.dwg'])
  })

  test('unticked drawings are merged into the ticked one above; one above all of them is left out', () => {
    // Here b starts a group that takes the unticked c, and d one that takes e. Nothing ticked
    // stands above a, so it is in no group and has no colour.
    const list = tick(listOf(named('abcde'), true), ['b', 'd'])
    expect(groupsIn(list.drawingList, true).map((rows) => rows.map(({ drawingId }) => drawingId).join(''))).toEqual([
      'bc',
      'de',
    ])
    expect(list.drawingList.map(({ showColor }) => showColor)).toEqual(['', 'red', 'red', 'red', 'red'])
    expect(groupsIn(list.drawingList, false)).toHaveLength(2)
  })

  test('marked rows move together, as far as there is room', () => {
    const click = (list: FileList, index: number, key?: 'ctrlKey' | 'shiftKey') =>
      clickDrawingItem({ ctrlKey: false, metaKey: false, shiftKey: false, ...(key && { [key]: true }) }, index, list)
    // The first click marks b and the one with shift extends that to c. Moving up gives bcad, and
    // a second time changes nothing, since b is already first.
    const marked = click(click(listOf(named('abcd'), false), 1), 2, 'shiftKey')
    expect([upSide(marked), upSide(upSide(marked)), downSide(marked), downSide(downSide(marked))].map(order)).toEqual([
      'bcad',
      'bcad',
      'adbc',
      'adbc',
    ])
    // With a and c marked apart, each passes the row below it: c passes d and a passes b, which
    // makes badc.
    expect(order(downSide(click(click(listOf(named('abcd'), false), 0), 2, 'ctrlKey')))).toBe('badc')
  })

  test('what is no number counts as none, and nothing shrinks to a point', () => {
    const typed = { scale: 'x', rotate: 'y', outsideOffestDis: '', outsideDis: 'abc' } as any
    expect(validNumber(params(typed))).toMatchObject({ scale: 1, rotate: 0, outsideOffestDis: 0, outsideDis: '0' })
    expect(validNumber(params({ scale: 0 }))).toMatchObject({ scale: 1, outsideDis: 'default' })
  })
})

// A margin of 50 on both sides makes the box 1100 by 500. At 1350 and 600 the default gap is then
// 250 and 100, a quarter of the box's own side; with '200' the step is 1100 + 200 = 1300. Orders 2
// and 3 go right and left, 0 and 1 up and down.
test.each<[Partial<CalculationFileImportParams>, [number, number]]>([
  [{ sortOrder: '2' }, [1350, 0]],
  [{ sortOrder: '0' }, [0, 600]],
  [{ sortOrder: '2', outsideDis: '200' }, [1300, 0]],
  [{ sortOrder: '3' }, [-1350, 0]],
  [{ sortOrder: '1' }, [0, -600]],
])('the next group stands beside one of 1000 by 400 with %o', (more, [x, y]) => {
  const offest = { x: 0, y: 0 }
  updateOffest({ minX: 5, minY: 5, maxX: 1005, maxY: 405 }, offest, { params: params(more) })
  expect(offest).toEqual({ x, y })
})

describe('drawings that come in', () => {
  let editor: FakeEditor
  let drawing: DbDrawing
  let others: Record<string, ObjectAttrs>

  /** A drawing with lines, and with a mark when it has a length: a block with one line. */
  const book = (letter: string, ends: readonly number[], mark = 0): ObjectAttrs => {
    const hash = letter.repeat(32)
    const id = `3:${hash}`
    const at = (code: number, index: number) => ({ id: `${code}:${hash}:${index}`, parent_id: id })
    const [layer, block] = [at(7, 1), at(33, 2)]
    // Runs from the origin to (x2, x2), so its box is as wide and as high as the number given in
    // ends or mark.
    const segment = (index: number, x2: number) => ({ ...at(4, index), layerId: layer.id, x1: 0, y1: 0, x2, y2: x2 })
    const shown = { ...at(39, 3), layerId: layer.id, extractId: block.id, position: { x: 0, y: 0 } }
    return {
      ...{ id, name: letter, layers: [{ ...layer, name: 'Texts', color: '3' }] },
      extracts: mark
        ? [{ ...block, name: 'Mark', nestedEntities: [{ ...segment(4, mark), parent_id: block.id }] }]
        : [],
      nestedEntities: [...ends.map((x2, i) => segment(10 + i, x2)), ...(mark ? [shown] : [])],
    }
  }

  beforeEach(() => {
    editor = new FakeEditor([core, line, circle, polyline, block, books])
    drawing = editor.drawing
    others = { a: book('a', [100]), b: book('b', [100, 300]), c: book('c', []) }
    // Looks the book up at each call, so a test can replace one between two imports. The copy
    // keeps the books intact, as some are read more than once.
    drawing.options.getDrawingDataById = async (id) => ({ drawing: structuredClone(others[id]) })
  })

  // Reads the groups one after the other with one map for all of them; a new call starts with an
  // empty map.
  const read = async (groups: readonly CalcFileListRow[][], opts: CalculationFileImportParams) => {
    const known = new Map<string, string>()
    const found = []
    for (const rows of groups) found.push(await readGroup(drawing, rows, opts, known, 'now'))
    return found
  }
  const frames = () => drawing.entities().filter(({ typeName }) => typeName === 'fileInfo') as any[]

  test.each<SortOrder>(['0', '1', '2', '3'])(
    'groups of any size keep clear of each other, in direction %s',
    async (sortOrder) => {
      const opts = params({ sortOrder })
      // The book c has no lines, so its group gives nothing and is dropped: four are read and
      // three come in.
      const groups = (await read([named('a'), named('c'), named('b'), named('a')], opts)).flatMap(
        (group) => group ?? [],
      )
      expect(groups).toHaveLength(3)
      const offest = { x: 1000, y: 1000 }
      const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
      for (const group of groups) {
        // Queue first, then move on: updateOffest shifts the offest for the group that follows.
        queueGroup(transaction, group, offest)
        updateOffest(group.box, offest, { params: opts })
      }
      await transaction.commit('import')
      const boxes = frames().map((frame) => frame.bbox() as Bbox)
      expect(boxes.map(({ minX, maxX }) => maxX - minX)).toEqual([200, 400, 200])
      const meets = (a: Bbox, b: Bbox) => a.minX < b.maxX && b.minX < a.maxX && a.minY < b.maxY && b.minY < a.maxY
      expect([meets(boxes[0], boxes[1]), meets(boxes[1], boxes[2])]).toEqual([false, false])
      // The layer comes once, and each frame knows what is in it.
      expect(drawing.layers.filter(({ name }) => name === 'Texts')).toHaveLength(1)
      for (const frame of frames()) {
        const inside = frame.customedProps.entitiesIds.map((id: string) => (drawing.getObject(id) as DbEntity).bbox())
        expect(inside.length).toBeGreaterThan(0)
        for (const box of inside) expect(box.minX >= frame.bbox().minX && box.maxX <= frame.bbox().maxX).toBe(true)
        // The offest goes on changing after a group is queued, so each frame needs a copy; the
        // same object in all of them would end as one value for three frames.
        expect(frame.customedProps.params.offest).not.toBe(offest)
      }
      expect(new Set(frames().map(({ customedProps }) => JSON.stringify(customedProps.params.offest))).size).toBe(3)
    },
  )

  test('a merged drawing adds only what is new, in its colour', async () => {
    const [group] = await read([named('ab')], params())
    // The book b has lines of 100 and 300. The first is the same as in a, so only the second is
    // left, in the mergerAddColor '1'; the line from a has no colour of its own.
    expect(group?.parts.map(({ entities }) => entities.map(({ attrs }) => [attrs.x2, attrs.color]))).toEqual([
      [[100, undefined]],
      [[300, '1']],
    ])
    expect(group?.info.map(({ value }) => value)).toEqual(['Tower', 'a', 'Tower', 'b', 'now'])
  })

  test('a block that has changed since an earlier import leaves that as it was', async () => {
    const sizes = []
    // The second import finds its block unchanged and uses a_Mark again. The third has another
    // length under the same name and gets a_Mark_2, so the two marks of 10 keep their size.
    for (const mark of [10, 10, 20]) {
      others.a = book('a', [], mark)
      const [group] = await read([named('a')], params())
      const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
      if (group) queueGroup(transaction, group, { x: 0, y: 0 })
      await transaction.commit('import')
      const marks = drawing.entities().filter(({ typeName }) => typeName === 'blockReference')
      sizes.push(marks.map((entity) => entity.bbox().maxX - entity.bbox().minX))
    }
    expect(sizes).toEqual([[10], [10, 10], [10, 10, 20]])
    expect(drawing.extracts.map(({ attrs }) => attrs.name)).toEqual(['a_Mark', 'a_Mark_2'])
  })

  test.each<[string, SortOrder, Motion]>([
    ['moved', '0', { translate: p(70, 30) }],
    ['turned', '1', { rotate: Math.PI / 6, base: p(0, 0) }],
    ['turned', '3', { rotate: -Math.PI / 2, base: p(500, 0) }],
    ['mirrored', '2', { mirror: [p(0, 0), p(10, 30)] }],
    ['scaled', '3', { scale: 2.5, base: p(100, 0) }],
  ])('a frame that was %s is brought up to date where it stands, in direction %s', async (_how, sortOrder, motion) => {
    const [group] = await read([named('b')], params({ sortOrder }))
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    if (group) queueGroup(transaction, group, { x: 200, y: 100 })
    await transaction.commit('import')
    const change = new BatchRequestTransaction(drawing, editor.drawingView, drawing.entities())
    transformModels(change, drawing.entities(), [motion])
    await change.commit('test')
    /** Ends of lines and corners of the frame. */
    const places = () =>
      drawing.entities().map((entity) => entity.getGripPoints().map(({ x, y }) => [x, y].map(Math.round)))
    // Taken after the motion: the update has to keep the moved, turned, mirrored or scaled place,
    // not the one of the import.
    const before = places()
    // Twice, since the new frame has to know it too.
    for (const _ of [1, 2]) {
      const [former] = frames()
      await editor.triggerCmd('calculationFileUpdate')
      drawing.selectSet.addEntities(frames())
      editor.key('Enter')
      // The update runs on after the key, so the test waits until another frame object stands in
      // place of the former one.
      await expect.poll(() => frames()[0] === former).toBe(false)
      await editor.settled()
    }
    expect(places()).toEqual(before)
  })

  test('a frame stands for its content, without what an earlier result says of itself', async () => {
    const [group] = await read([named('a')], params())
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    const frame = group && queueGroup(transaction, group, { x: 0, y: 0 })
    if (!frame) throw new Error('Nothing came in')
    const { entitiesIds = [] } = frame.customedProps
    // A note above the frame, as merging writes it.
    const note = transaction.newEntity('line', { x1: 0, y1: 900, x2: 10, y2: 900, layerId: frame.attrs.layerId })
    // The note becomes one of the frame's own entities, so only its layer can keep it out. If it
    // counted, the base point would be (0, 900) instead of (50, 150).
    frame.updateEntitiesIds([...entitiesIds, note.selId])
    await transaction.commit('import')
    const [content] = frames()[0].customedProps.entitiesIds.map((id: string) => drawing.getObject(id))
    // Also when the frame was picked together with what is in it.
    for (const picked of [[frame], [frame, content]]) {
      // Type '3' takes the upper left corner of the content: the line starts 50 inside the frame
      // and is 100 high, so that is (50, 150). In the second round the line comes up twice and has
      // to count once.
      const { entities, basePoint } = bookOf(picked, '3')
      expect([entities, basePoint]).toEqual([[content], { x: 50, y: 150 }])
    }
  })
})

describe('books', () => {
  const said = (text: string, x: number, y = 0) => ({ text, layer: 'T', at: { x, y }, height: 100 })

  test('texts pair with the nearest of their form, and not with one far away', () => {
    // Heights of 100 give a reach of 1000. The 380 at x 0 finds 400 about 14 away, the one at 6000
    // has nothing of its form within reach, and '(0.45)' has no partner of its form at all.
    const base = [said('1200-1250', 0), said('380', 0, -260), said('380', 6000), said('(0.45)', 20_000)]
    const others = [said('400', 10, -250), said('1500-1250', 5), said('380', 12_000)]
    const pairs = pairTexts(base, others, formOf).map(([own, other]) => [own.text, other.text])
    expect(pairs).toEqual([
      ['1200-1250', '1500-1250'],
      ['380', '400'],
    ])
  })

  test('of a book whose texts lie on each other all of them count', () => {
    const base = [said('1200-1250', 0)]
    const others = [said('1100-1250', 0), said('1500-1250', 0)]
    // Both others lie at the same point, so the nearest brings the second along. The other way
    // round, each of the two counts as nearest because it lies on the one that was found.
    const pairs = pairTexts(base, others, formOf).map(([own, other]) => [own.text, other.text])
    expect(pairs).toHaveLength(2)
    expect(pairTexts(others, base, formOf)).toHaveLength(2)
  })

  test('each number is the greatest one, and those from other books stand out', () => {
    const changed = { attributes: { color: '134' } }
    expect(greatest('G180-90', ['G225-80', 'G200-95'])).toEqual({
      runs: [{ insert: 'G' }, { insert: '225', ...changed }, { insert: '-' }, { insert: '95', ...changed }],
      isChanged: true,
    })
    expect(greatest('(0.45)', ['(0.40)'])).toEqual({ runs: [{ insert: '(0.45)' }], isChanged: false })
  })

  // In the first row 1.20 / 1.00 lies outside 0.9 to 1.1, and 1.00 / 0.50 gives 2.00. In the
  // second, 1 / 0 counts as 1000 and 0 / 0 as 1. Texts with fewer than three parts hold no ratios
  // and leave no result.
  test.each([
    ['1.20-0.80-1.00', '1.00-0.80-0.50', ['1.20 outRange', '1.00 inRange', '2.00 outRange']],
    ['(%)2-1-0', '1-0-0', ['2.00 outRange', '1000 outRange', '1.00 inRange']],
    ['2-4', '1-2-3', undefined],
    ['380', '380', undefined],
  ])('%s against %s', (first, second, expected) => {
    const found: { ent: string; textCompare: { ratio: string; type: string }[] }[] = []
    const status = { inCompareRatio: 0, outCompareRatio: 0 }
    compareRatioValue(first, second, 'text', found as never, { minRatio: 0.9, maxRatio: 1.1 }, status)
    expect(found[0]?.textCompare.map(({ ratio, type }) => `${ratio} ${type}`)).toEqual(expected)
    expect(status.inCompareRatio + status.outCompareRatio).toBe(expected?.length ?? 0)
  })

  test('ratios in the range have another colour than the rest', () => {
    const delta = generateTextDelta([
      { ratio: '1.00', type: 'inRange' },
      { ratio: '2.00', type: 'outRange' },
      { ratio: '0.95', type: 'inRange' },
    ])
    const runs = JSON.parse(delta) as { insert: string; attributes: { color: string } }[]
    expect(runs.map(({ insert }) => insert).join('')).toBe('1.00-2.00-0.95')
    // Five runs, since the hyphens are runs too; they have the colour of ratios outside the range.
    expect(runs.map(({ attributes }) => attributes.color)).toEqual(['212', '134', '134', '134', '212'])
  })
})
