/*
 * Drives the opening commands through a fake editor, from clicks, keys and typed text to the
 * entities that end up in the drawing, and checks a few plain calculations directly. Before each
 * test the editor is built anew with two symbols and one horizontal wall, on which many of the
 * expected coordinates rest. A test starts the command with draw, acts on the editor and reads the
 * result back through stored and places. Undo has to be followed by settled before the drawing is
 * read. Tests of standing openings draw them first and then commit changes to the stored model.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import annotation from '#database/entities/annotation/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import table from '#database/entities/table/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import openings from '../../objects/opening/feature.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import walls from '../../objects/wall/feature.ts'
import type { DbWall } from '../../objects/wall/wall.ts'
import shared from '../../shared/feature.ts'
import { InsertMode } from '../../shared/openingKinds.ts'
import { doorFilter, doorGroups } from './doorGroups.ts'
import { doorwayAfter } from './doorway/doorwayLines.ts'
import drawing from './feature.ts'
import { changeOpening, openingValues, type OpeningValues, refusalOf } from './openingEdits.ts'
import { mainLeafWidth, type OpeningSettings } from './openingSettings.ts'
import { besideAxis, besideEnd, inCells, withGaps } from './places.ts'
import { scheduleRows } from './schedule/scheduleRows.ts'

const DOOR = 's:1:00000000000000000000000000000001'
const WINDOW = 's:1:00000000000000000000000000000002'
const p = (x: number, y: number) => ({ x, y })
/**
 * The ports lie exactly 1 apart, so the scale of an opening is its width: sx 90 makes a door of
 * 90.
 */
const ports = [
  { position: p(-0.5, 0), connAngle: 180 },
  { position: p(0.5, 0), connAngle: 0 },
]
const leaf = { typeName: 'line', x1: -0.5, y1: 0, x2: -0.5, y2: 1 }

let editor: FakeEditor
/**
 * Both sides are 10 wide unless a test says otherwise, which makes the wall 20 thick; that is the
 * sy of 20 expected of windows below.
 */
const wall = (start: { x: number; y: number }, end: { x: number; y: number }, more = {}) =>
  commitChanges(editor as never, 'test', [], (transaction) => {
    transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10, ...more } })
  })
/**
 * What a test passes is spread last and wins over the defaults. FreeInsert takes the place along
 * the wall from the pointer as it is, without moving it to an end, an axis or a cell.
 */
const draw = (settings: Partial<OpeningSettings> = {}) =>
  editor.triggerCmd('drawDoorWindow', {
    params: {
      ...{ kind: 'door', doorSymbol: DOOR, windowSymbol: WINDOW, doorWidth: 90, windowWidth: 100, holeWidth: 100 },
      ...{ insertMode: InsertMode.FreeInsert, ...settings },
    },
  })
const stored = () => editor.drawing.getModelsByTypeName('customDoorWindow') as DbCustomDoorWindow[]
/**
 * Positions come out of calculations along the wall, so they are rounded before they are compared.
 */
const places = () => stored().map(({ attrs: { position } }) => [position.x, position.y].map(Math.round))

beforeEach(async () => {
  const entities = [core, line, arc, polyline, hatch, text, annotation, multiText, block, symbol, table]
  editor = new FakeEditor([...entities, shared, walls, openings, drawing])
  editor.drawing.addSymbol(DOOR, { id: DOOR, ports, description: '单扇平开门', nestedEntities: [leaf] })
  editor.drawing.addSymbol(WINDOW, { id: WINDOW, ports, nestedEntities: [leaf] })
  // This wall is 900 long, from x 100 to x 1000. Changing it shifts the numbers expected in the
  // tests that draw in it.
  await wall(p(100, 500), p(1000, 500))
})

// Worked through: three cells of 1000 have their middles at 500, 1500 and 2500. Gaps are (3000 - 3
// * 900) / 4 = 75, so the first middle is 75 + 450 = 525 and the next ones follow 975 apart. Half
// way, the far end gives 3000 - 100 - 450 = 2450 and the first axis 0 + 100 + 450 = 550.
test.each([
  ['equal cells', inCells({ from: 0, to: 3000 }, 3), [500, 1500, 2500]],
  ['equal gaps', withGaps({ from: 0, to: 3000 }, 3, 900), [525, 1500, 2475]],
  ['half way between two ends', [besideEnd({ from: 0, to: 3000 }, 1500, 100, 900)], [2450]],
  ['half way between two axes', [besideAxis({ from: 0, to: 3000 }, 1500, 100, 900)], [550]],
  ['half way in a round wall', [besideAxis({ from: 0, to: 3000 }, 1500, 100, 900, true)], [2450]],
])('%s', (_name, found, expected) => expect(found).toEqual(expected))

// One description may belong to several groups, and what fits none of the named ones goes to the
// others. The result keeps the order of doorGroups, so the expected lists must have it too.
test.each([
  ['电动卷帘门', ['rollingDoor']],
  ['双门推拉门', ['slidingDoor', 'airTightDoor']],
  ['转门及平开门', ['others']],
  ['单扇平开门', ['verticalHingedDoor']],
  ['Our front door', ['others']],
])('%s is found among %j', (description, expected) => {
  const groups = doorFilter([{ description }])
  expect(doorGroups.filter((group) => groups[group].length)).toEqual(expected)
})

describe('doors and windows', () => {
  test('stand in their wall as they hung at the pointer; Shift turns the hinge, and each is a step', async () => {
    await draw()
    // The clicks are 8 off the centre line, once on each side; both doors must still end up on the
    // line at y 500.
    editor.click(300, 508)
    editor.keyUp('Shift')
    editor.click(600, 492)
    const [first, second] = stored()
    expect(places()).toEqual([
      [300, 500],
      [600, 500],
    ])
    // The second door differs in two things at once, the side of the pointer and the Shift key,
    // which together give the half turn and the negative sx.
    expect([first, second].map(({ attrs: { rotate, sx } }) => [rotate, sx])).toEqual([
      [0, 90],
      [180, -90],
    ])
    // Widths and heights go into the number in hundreds: 90 gives 01 and a height of 2100 gives
    // 21.
    expect(first.customedProps).toMatchObject({ tag: 'M0121', name: 'door', isAutoTag: true })
    expect(first.getTagText()?.customedProps.content).toBe('M0121')
    const [host] = editor.drawing.getModelsByTypeName('wall') as DbWall[]
    expect(host.partners()).toEqual([first, second])
    // Undo in the running command takes back the second door alone. Escape afterwards must neither
    // remove the first nor bring the second back.
    await editor.undo()
    await editor.settled()
    expect(places()).toEqual([[300, 500]])
    editor.key('Escape')
    expect(places()).toEqual([[300, 500]])
  })

  test('a window that was made a bay gets its own symbol back in the same panel', async () => {
    await draw({ kind: 'window', windowWidth: 700 })
    editor.click(550, 500)
    editor.cancelCmd()
    await editor.settled()
    const [window] = stored()
    // Does nothing until the command opens its panel; then the fake showDialog puts the command's
    // own listener here, and the test can speak as the panel.
    let hear: (event: string, values?: object) => void = () => undefined
    const showDialog = (_key: string, _inputs: object, listener: typeof hear) => {
      hear = listener
      return {}
    }
    Object.assign(editor, { dialogs: { showDialog, closeDialog: () => undefined } })
    await editor.triggerCmd('updateDoorWindow', { entity: window })
    const looks: unknown[] = []
    for (const specialDoor of ['rectangularBayWindow', ''] as const) {
      // The values are read anew in each round, so the second change starts from the bay that the
      // first one made. The change has to settle before the window is looked at.
      hear('change', { ...openingValues(window), specialDoor })
      await editor.settled()
      looks.push([window.customedProps.specialDoor, window.attrs.symbolId])
    }
    expect(looks).toEqual([
      ['rectangularBayWindow', ''],
      ['', WINDOW],
    ])
  })

  // Without a typed width the main leaf gets two thirds: 900 gives 600 and 1500 gives 1000. A
  // typed 900 holds in a door of 1500, but 1000 is more than a door of 900 has, so that falls back
  // to two thirds.
  test.each([
    [900, 0, 600],
    [1500, 0, 1000],
    [1500, 900, 900],
    [900, 1000, 600],
  ])('the main leaf of a door of %i for which %i was typed has %i', (width, typed, leafWidth) =>
    expect(mainLeafWidth(width, typed)).toBe(leafWidth),
  )

  test('what has no room is not placed, and the prompt says why', async () => {
    await draw({ kind: 'hole' })
    editor.click(500, 500)
    // The first hole takes 450 to 550 and this one would need 510 to 610, so they would overlap by
    // 40.
    editor.click(560, 500)
    expect(editor.inputViewController.hint).toBe('arch.opening.noRoom')
    editor.click(500, 800)
    expect(editor.inputViewController.hint).toBe('arch.opening.noWall')
    const [host] = editor.drawing.getModelsByTypeName('wall') as DbWall[]
    host.setLocked(true)
    editor.click(800, 500)
    expect(editor.inputViewController.hint).toBe('tips.select.locked')
    host.setLocked()
    // Nor in a wall that nobody sees.
    host.setCustomDisplay(false)
    // There is room for a hole at 800, from 750 to 850, so it is the hidden wall alone that keeps
    // it out.
    editor.click(800, 500)
    expect(places()).toEqual([[500, 500]])
  })

  // The pointer at 220 is nearer to the end at 100, so the window's middle is 100 + 50 + 100 / 2 =
  // 200. In full mode the middle is (100 + 1000) / 2 = 550 wherever the pointer is.
  test.each([
    { insertMode: InsertMode.StackWidthInsert, distance: 50, expected: [[200, 500]] },
    { insertMode: InsertMode.FullInsert, expected: [[550, 500]] },
  ])('$insertMode', async ({ expected, ...settings }) => {
    await draw({ kind: 'window', ...settings })
    editor.click(220, 500)
    expect(places()).toEqual(expected)
    // In full mode the width of 900 comes from the free stretch and the windowWidth of 100 is
    // passed over.
    const isFull = settings.insertMode === InsertMode.FullInsert
    expect(stored()[0].attrs).toMatchObject({ sx: isFull ? 900 : 100, sy: 20 })
  })

  test('axes that cross the wall give the distance, and what lies between them', async () => {
    await commitChanges(editor as never, 'test', [], (transaction) => {
      const layerId = transaction.newLayer({ name: 'DOTE' } as LayerAttrs)?.selId
      // An axis is a plain line here, long enough to cross the wall at y 500.
      for (const x of [200, 600, 900]) transaction.newEntity('line', { x1: x, y1: 0, x2: x, y2: 900, layerId })
    })
    await draw({ insertMode: InsertMode.AxisInsert, distance: 20 })
    // The pointer lies between the axes at 200 and 600 and nearer to the first: 200 + 20 + 90 / 2
    // = 265.
    editor.click(300, 500)
    editor.activeCmd.jig.changeParams({ insertMode: InsertMode.AxisEquallyInsert, count: 2 })
    // Between 600 and 900 two cells of 150 have their middles at 675 and 825. Unlike the single
    // door before, these wait for Enter.
    editor.click(700, 500)
    editor.key('Enter')
    expect(places()).toEqual([
      [265, 500],
      [675, 500],
      [825, 500],
    ])
  })

  test('axes lie within walls that cross there: so many go between them as have room beside those', async () => {
    await wall(p(400, 500), p(400, 900))
    await commitChanges(editor as never, 'test', [], (transaction) => {
      const layerId = transaction.newLayer({ name: 'DOTE' } as LayerAttrs)?.selId
      for (const x of [400, 720]) transaction.newEntity('line', { x1: x, y1: 0, x2: x, y2: 900, layerId })
    })
    await draw({ kind: 'window', insertMode: InsertMode.AxisEquallyInsert, count: 3 })
    // The span from 400 to 720 would hold three windows of 100, but in three cells the first would
    // begin at about 403, inside the crossing wall that reaches to 410. Two cells of 160 put the
    // middles at 480 and 640, which leaves room.
    editor.click(500, 500)
    expect(editor.activeCmd.jig.params.count).toBe(2)
    editor.key('Enter')
    expect(places()).toEqual([
      [480, 500],
      [640, 500],
    ])
    // The pointer rests on what it has placed, and nobody has asked for more there.
    expect(editor.inputViewController.hint).toBe('')
  })

  test('the pointer moves what it shows, and a new symbol shows at once', async () => {
    // The spy has to be there before the command starts, or previews made earlier would be missing
    // from the count.
    const made = vi.spyOn(editor.drawing, 'createPreviewEntity')
    const doors = () => made.mock.calls.filter(([typeName]) => typeName === 'customDoorWindow').length
    await draw()
    editor.move(300, 500)
    const before = doors()
    for (const x of [310, 320, 330]) editor.move(x, 500)
    // Moving along the wall must reuse the preview; a new entity at each move would raise this
    // count.
    expect(doors()).toBe(before)
    editor.activeCmd.jig.changeParams({ doorSymbol: WINDOW })
    expect(made.mock.lastCall?.[1]).toMatchObject({ symbolId: WINDOW })
  })

  test('several are spread evenly; a count that is too large is lowered', async () => {
    await draw({ kind: 'window', insertMode: InsertMode.WallEquallyInsert, count: 20 })
    editor.click(500, 500)
    expect(editor.inputViewController.hint).toBe('arch.doorWindow.countExceed')
    // The lowered count is written back to the parameters: 900 / 100 leaves room for 9.
    expect(editor.activeCmd.jig.params.count).toBe(9)
    // Typing changes the count and places nothing yet. For three the gaps are (900 - 300) / 4 =
    // 150, so the middles are 250 apart, beginning at 100 + 150 + 50 = 300.
    editor.type('3')
    expect(places()).toEqual([])
    editor.key('Enter')
    expect(places()).toEqual([
      [300, 500],
      [550, 500],
      [800, 500],
    ])
  })

  test('a single one is placed with the click', async () => {
    await draw({ kind: 'window', insertMode: InsertMode.WallEquallyInsert, count: 1 })
    // With a count of one no Enter is needed, and the window goes to the middle of the wall
    // although the click was at 300.
    editor.click(300, 500)
    expect(places()).toEqual([[550, 500]])
  })

  test('a colleague erases the wall while openings are counted', async () => {
    await draw({ kind: 'window', insertMode: InsertMode.WallEquallyInsert, count: 2 })
    editor.click(500, 500)
    await commitChanges(editor as never, 'test', [], (transaction) => {
      for (const one of editor.drawing.getModelsByTypeName('wall')) transaction.destroyEntity(one)
    })
    // The wall that was clicked is gone by now, so Enter must notice that, place nothing and leave
    // the command running for another wall.
    editor.key('Enter')
    expect(places()).toEqual([])
    expect(editor.inputViewController.hint).toBe('arch.opening.noWall')
    expect(editor.activeCmd).toBeDefined()
  })

  test('a typed length counts from the end of the free stretch', async () => {
    await draw()
    editor.move(500, 500)
    // The length runs to the near edge of the door and not to its middle: 100 + 200 + 90 / 2 =
    // 345. The pointer at 500 is nearer to the end at 100, which is why it counts from there.
    editor.type('200')
    expect(places()).toEqual([[345, 500]])
  })

  test('a number of another kind of door is asked for', async () => {
    await draw()
    editor.click(300, 500)
    const OTHER = DOOR.replace(/1$/, '3')
    editor.drawing.addSymbol(OTHER, { id: OTHER, ports, nestedEntities: [leaf] })
    // Same width, other symbol: the automatic number would be the one the first door already has,
    // so the click places nothing until a number is typed. That number then counts as the user's
    // own.
    editor.activeCmd.jig.changeParams({ doorSymbol: OTHER })
    editor.click(700, 500)
    expect(places()).toHaveLength(1)
    editor.type('M9')
    expect(stored()[1].customedProps).toMatchObject({ tag: 'M9', isAutoTag: false })
  })
})

describe('an opening that stands', () => {
  // Edits the first opening in the drawing, in a transaction of its own. The model is changed
  // first and then handed to the transaction.
  const change = (changes: Partial<OpeningValues>) => {
    const [opening] = stored()
    return commitChanges(editor as never, 'test', [opening], (transaction) => {
      changeOpening(opening, changes, () => undefined)
      transaction.updateEntity(opening)
    })
  }

  test('changes in what was asked; its number follows, and everything else stays', async () => {
    await draw({ thresholdHeight: 30 })
    editor.keyUp('Shift')
    editor.click(500, 500)
    editor.key('Escape')
    // This is wider than the whole wall of 900 and still goes through, since room is judged
    // separately by refusalOf.
    await change({ width: 1200 })
    await change({ symbolId: WINDOW })
    const [opening] = stored()
    // The hinge was turned with Shift before placing, so sx has to keep its minus sign through the
    // new width and the new symbol.
    expect(opening.attrs).toMatchObject({ sx: -1200, sy: 1200, symbolId: WINDOW, position: p(500, 500) })
    expect(opening.customedProps).toMatchObject({ width: 1200, thresholdHeight: 30, tag: 'M1221', isAutoTag: true })
    // The text beside the opening is brought up to date; a second one must not appear.
    expect(opening.getTagTexts().map(({ customedProps }) => customedProps.content)).toEqual(['M1221'])
    await change({ numbering: 'OWN', tag: 'X' })
    // An automatic number would follow the new height, but one's own has to stay X.
    await change({ height: 2400 })
    expect(openingValues(opening)).toMatchObject({ tag: 'X', height: 2400, width: 1200 })
  })

  test('becomes a bay window and an ordinary one again', async () => {
    // A window of 1500 doesn't fit in the wall of 900, so it gets a longer one.
    await wall(p(5000, 0), p(9000, 0))
    await draw({ kind: 'window', windowWidth: 1500 })
    editor.click(7000, 0)
    editor.key('Escape')
    await change({ specialDoor: 'rectangularBayWindow' })
    const [opening] = stored()
    // A bay is built in its real size, so it isn't scaled; the ordinary window is a unit symbol
    // stretched to 1500 by 20.
    expect(opening.attrs).toMatchObject({ sx: 1, sy: 1 })
    expect(opening.extract()?.entities()).toHaveLength(4)
    await change({ specialDoor: '', symbolId: WINDOW })
    expect(opening.attrs).toMatchObject({ sx: 1500, sy: 20, symbolId: WINDOW })
    expect(opening.extract()?.id).toBe(WINDOW)
  })

  test('gets no wider than its wall has room', async () => {
    await draw()
    editor.click(500, 500)
    editor.click(700, 500)
    const [opening] = stored()
    // The neighbour at 700 begins at 655, which leaves 155 beside the middle at 500. A width of
    // 320 needs 160 on each side and is refused; 200 needs 100 and fits.
    expect(refusalOf(opening, { width: 320 })).toEqual({ id: 'arch.opening.noRoom', values: { width: 320 } })
    expect(refusalOf(opening, { width: 200 })).toBeUndefined()
  })
})

describe('what follows openings', () => {
  // Runs after the outer setup and leaves two doors and a hole, in this order, with the command
  // ended. The hole is drawn by changing the kind in the running command.
  beforeEach(async () => {
    await draw()
    for (const x of [300, 500]) editor.click(x, 500)
    editor.activeCmd.jig.changeParams({ kind: 'hole', holeWidth: 120 })
    editor.click(800, 500)
    editor.key('Escape')
  })

  test('numbers, and the table that counts them', async () => {
    // Openings with the same number share a row, whose last column counts them. The hole of 120
    // has 01 in its number just as the doors of 90 have.
    expect(scheduleRows(stored())).toEqual([
      ['D0121', '120', '2100', '1'],
      ['M0121', '90', '2100', '2'],
    ])
    await editor.triggerCmd('doorWindowTag')
    editor.type('O')
    editor.key('Enter')
    // Each prefix counts for itself, so the hole begins again at 1 after two doors.
    expect(stored().map((opening) => opening.getTagText()?.customedProps.content)).toEqual(['M1', 'M2', 'D1'])
    await editor.triggerCmd('doorWindowTable')
    editor.key('Enter')
    editor.click(200, 200)
    const [table] = editor.drawing.getModelsByTypeName('table')
    expect(table.attrs).toMatchObject({ rows: 4, cols: 4, position: p(200, 200) })
    await editor.triggerCmd('doorWindowTag')
    editor.type('R')
    editor.key('Enter')
    expect(stored().map((opening) => opening.getTagTexts().length)).toEqual([0, 0, 0])
    // One undo has to bring back the texts that were removed together.
    await editor.undo()
    await editor.settled()
    expect(stored()[1].getTagText()?.customedProps.content).toBe('M2')
  })

  test('doorway lines on both sides of the wall, and then on one', async () => {
    const [door] = stored()
    const heights = () => door.getDoorway().map(({ attrs: { y1 } }) => Math.round(y1))
    await editor.triggerCmd('doorwayLine')
    const { jig } = editor.activeCmd
    const pick = () => {
      editor.drawing.selectSet.addEntities([door])
      editor.key('Enter')
    }
    jig.changeParams({ posType: 'double' })
    pick()
    // The lines lie on the faces of the wall, 10 to each side of y 500. Sorting compares them as
    // text, which is right here because both have three digits.
    expect(heights().sort()).toEqual([490, 510])
    jig.changeParams({ operType: 'deleteLine', posType: 'single' })
    pick()
    // Deleting a single line needs a click to tell the side; y 530 lies beyond the face at 510, so
    // the line at 490 remains.
    editor.click(300, 530)
    expect(heights()).toEqual([490])
    expect(door.getTagTexts()).toHaveLength(1)
    await editor.undo()
    await editor.settled()
    expect(heights()).toHaveLength(2)
  })

  // Undefined means that nothing changes, as when a middle line is to be deleted where there are
  // two outer ones; null means that no line is left. Adding the outside to an inside line gives
  // double, and deleting the inside from double leaves the outside.
  test.each([
    [undefined, 'addLine', 'single', 'outside', 'outside'],
    ['inside', 'addLine', 'single', 'outside', 'double'],
    ['double', 'deleteLine', 'middle', 'inside', undefined],
    ['double', 'deleteLine', 'single', 'inside', 'outside'],
    ['inside', 'deleteLine', 'single', 'inside', null],
    ['middle', 'deleteLine', 'double', 'inside', undefined],
    ['middle', 'deleteLine', 'allPos', 'inside', null],
  ] as const)('lines %s, %s %s: %s', (now, operType, posType, clicked, expected) => {
    const after = doorwayAfter(now && { posType: now }, { operType, posType, offset: 0 }, clicked)
    // Passes null and undefined on as they are, because toBe tells them apart and they are
    // different answers.
    expect(after ? after.posType : after).toBe(expected)
  })
})
