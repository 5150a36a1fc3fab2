/*
 * Drives copy, cut and paste through two editors, here and there, whose drawings have different
 * ids, so that both pasting back and pasting into another drawing are covered. The navigator
 * clipboard is replaced by a fake that holds one string, written, and this string is what carries
 * data from one editor to the other. A typical test stores entities, awaits copy, awaits paste and
 * then looks at the entities, tables and batches of the target drawing. The order matters, because
 * triggerCmd returns before the clipboard work is done.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { memoryStore } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import core from '#database/core/feature.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import type { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import hatch from '#database/entities/hatch/feature.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import line from '#database/entities/line/feature.ts'
import polygon from '#database/entities/polygon/feature.ts'
import table from '#database/entities/table/feature.ts'
import text from '#database/entities/text/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import { queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import clipboard from './feature.ts'
import { readTableText } from './tableText.ts'

const features = [core, line, polygon, hatch, block, text, multiText, table, clipboard]
/**
 * The shape has to match what objectNames in copyData.ts looks for, a number, a colon and 32
 * hexadecimal digits, so only the letters a to f will do. With any other letter, references to
 * layers or styles would not be followed.
 */
const idOf = (letter: string) => `3:${letter.repeat(32)}`

let here: FakeEditor
let there: FakeEditor
/**
 * What the fake clipboard holds. Tests also assign it directly to play the text of another
 * program.
 */
let written: string

// Both drawings start with the layer '0' alone, and later counts of layers build on that.
beforeEach(() => {
  written = ''
  // Both functions close over the variable and not its value, so a text that a test assigns later
  // is what the next paste reads.
  const fake = { writeText: async (value: string) => void (written = value), readText: async () => written }
  vi.stubGlobal('navigator', { clipboard: fake })
  here = new FakeEditor(features, { id: idOf('a') })
  there = new FakeEditor(features, { id: idOf('b') })
  for (const editor of [here, there]) editor.drawing.createLayer({ name: '0', isDefault: true }, true)
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Commands read and write the clipboard in promises that triggerCmd does not return. A short timer
 * lets those that are already resolvable run first.
 */
const ready = () => new Promise((resolve) => setTimeout(resolve, 5))

/**
 * The entities are selected before the command starts, so it has no need to ask for them. The wait
 * makes sure that the clipboard is written before a paste follows.
 */
async function copy(editor: FakeEditor, entities: DbEntity[], command = 'copy'): Promise<void> {
  editor.drawing.selectSet.addEntities(entities)
  editor.triggerCmd(command)
  await ready()
}
/**
 * Leave out the point for commands that ask for none, such as pasteOriginal. The changes can be
 * checked only after settled, since the click merely starts them.
 */
async function paste(editor: FakeEditor, at?: [number, number], command = 'paste'): Promise<void> {
  editor.triggerCmd(command)
  await ready()
  if (at) editor.click(...at)
  await editor.settled()
}

/**
 * Each line rises 10 to the right and 10 up, so its start (x, 50) is also the lower left corner of
 * its box. Values in more come last and win.
 */
const lineAt = (editor: FakeEditor, index: number, x: number, more = {}) =>
  editor.store(ObjectNameEnum.Line, index, { x1: x, y1: 50, x2: x + 10, y2: 60, ...more })
const starts = ({ drawing }: FakeEditor) => drawing.entities().map(({ attrs: { x1, y1 } }) => [x1, y1])

/** A block of one line, inserted once. */
function blockOf(editor: FakeEditor, name: string, length: number): DbBlockReference {
  // The line lies on the x axis from the base point, so the width of a reference tells which
  // definition it shows. Two calls with one name and different lengths give definitions that
  // clash.
  const { drawing } = editor
  const transaction = new BatchRequestTransaction(drawing)
  const content = drawing.createTempEntity(ObjectNameEnum.Line, { x1: 0, y1: 0, x2: length, y2: 0 })
  const options = { blockName: name, basePoint: { x: 0, y: 0 }, entities: [content] }
  const { blockReference } = createDbExtractInTransaction(transaction, options, drawing)
  // The commit isn't awaited, which keeps the helper synchronous and lets it be called right
  // inside the arguments of copy.
  void transaction.commit('block')
  return blockReference as DbBlockReference
}
const lengthOf = (reference: DbEntity) => reference.bbox().maxX - reference.bbox().minX

// The common box starts at (100, 50). Put at (300, 500), everything moves by (200, 450), so the
// second line goes from (200, 50) to (400, 500).
test('copies hang at their lower left corner and are one step', async () => {
  await copy(here, [lineAt(here, 1, 100), lineAt(here, 2, 200)])
  // CopyCmd takes the entities out of the selection once the clipboard is written.
  expect(here.drawing.selectSet.getSelectNum()).toBe(0)
  await paste(here, [300, 500])
  expect(starts(here).slice(2)).toEqual([
    [300, 500],
    [400, 500],
  ])
  // A single batch for both lines is what lets one undo remove them together.
  expect(here.batches).toEqual(['PasteCmd'])
  expect(here.previews.size).toBe(0)
  await here.undo()
  expect(starts(here)).toHaveLength(2)
})

// The box runs from (100, 50) to (110, 60). After a quarter turn its lower left corner is (110,
// 50), which moves to (300, 500), a shift of (190, 450). The start of the line therefore lands at
// (290, 500).
test('in turned axes copies hang at the corner that is the lower left one there', async () => {
  Object.assign(here.drawingView.coordinate, { currentAngle: Math.PI / 2 })
  await copy(here, [lineAt(here, 1, 100)])
  await paste(here, [300, 500])
  // Seen with the y axis to the left, that is where x is largest.
  expect(starts(here)[1].map(Math.round)).toEqual([290, 500])
})

test('what is locked stays out, and that is told', async () => {
  const told: unknown[] = []
  const restore = setNotifier({ tell: (id, values) => void told.push([id, values]), ask: async () => undefined })
  const [free, fixed] = [lineAt(here, 1, 100), lineAt(here, 2, 200)]
  // Only the getter of this one entity is replaced. The command asks for a selection without
  // locked entities, so one of two is dropped and counted as C.
  vi.spyOn(fixed, 'locked', 'get').mockReturnValue(true)
  await copy(here, [free, fixed])
  restore()
  expect(told).toEqual([['tips.selected.locked', { C: 1 }]])
  await paste(there, [0, 0])
  expect(starts(there)).toHaveLength(1)
})

// A text without textStyleId names nothing that could be followed, so the style travels apart, as
// standardTextStyle. A drawing without text styles takes it over, while one that has its own must
// not gain a second.
test('texts that name no style bring the standard one along, unless the drawing has its own', async () => {
  const styleOf = ({ drawing }: FakeEditor, name: string) =>
    enterTable(drawing, drawing.createObject(ObjectNameEnum.TextStyle, { name, standard: true, current: true }))
  const shown = ({ drawing }: FakeEditor) => drawing.textStyles.map(({ attrs: { name, standard } }) => [name, standard])
  styleOf(here, 'Plan')
  await copy(here, [here.store(ObjectNameEnum.MultiText, 1, { position: { x: 0, y: 0 }, fontSize: 9 })])
  await paste(there, [0, 0])
  expect(shown(there)).toEqual([['Plan', true]])

  // The clipboard still holds the first copy, so nothing is copied again. The default layer is
  // made here because beforeEach does it for two editors only.
  const third = new FakeEditor(features, { id: idOf('c') })
  third.drawing.createLayer({ name: '0', isDefault: true }, true)
  styleOf(third, 'Own')
  await paste(third, [0, 0])
  expect(shown(third)).toEqual([['Own', true]])
})

// The setting points at the style through textStyleId. After pasting it has to carry the id of the
// style in the target drawing, and a second paste must add neither another style nor another
// setting.
test('what was set for a text style comes with it, once', async () => {
  const { drawing } = here
  const style = drawing.createObject(ObjectNameEnum.TextStyle, { name: 'Plan' })
  enterTable(drawing, style)
  const properties = { textStyleId: style.selId, factor: 2 }
  drawing.addUDO(drawing.createObject(ObjectNameEnum.Udo, { sub_type: 'letters', properties }))
  const look = { position: { x: 0, y: 0 }, fontSize: 9, textStyleId: style.selId }
  await copy(here, [here.store(ObjectNameEnum.MultiText, 1, look)])
  for (const y of [0, 100]) await paste(there, [0, y])
  const [own, ...others] = there.drawing.textStyles
  expect(others).toEqual([])
  expect(there.drawing.UDOs.map(({ attrs }) => attrs.properties)).toEqual([{ textStyleId: own.selId, factor: 2 }])
  // Breaking off a third paste must leave the setting that the earlier ones brought, neither
  // doubled nor removed.
  there.triggerCmd('paste')
  await ready()
  there.key('Escape')
  expect(there.drawing.UDOs).toHaveLength(1)
})

test('a chain brings its style, and has the lines that this gives it', async () => {
  // Dimensions need a feature list of their own, so this test builds its editors itself and
  // repeats what beforeEach does for the usual pair.
  const [from, to] = ['a', 'b'].map((letter) => new FakeEditor([...dimensionFeatures, clipboard], { id: idOf(letter) }))
  for (const { drawing } of [from, to]) {
    drawing.fontStore = tinyFonts()
    // Reports each font family as added without loading one.
    vi.spyOn(drawing.fontStore, 'addFontFamily').mockResolvedValue(true)
    drawing.createLayer({ name: '0', isDefault: true }, true)
  }
  const transaction = new BatchRequestTransaction(from.drawing)
  const style = queueArchDimensionStyle(transaction)
  // Awaited, unlike in blockOf, so that the style is committed before the chain names it.
  await transaction.commit('style')
  const ends = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 5000, y: 0 }, dimLinePoint: { x: 5000, y: 1000 } }
  const item = { ...ends, styleId: style.selId, dimensionInfo: { text: { height: 1 } } }
  const customedProps = { dimensionEdition: 'arch', drawingRatio: 100, alignedDimensions: [item] }
  const chain = from.store(ObjectNameEnum.ContinueDimension, 1, { customedProps })
  // Reads the value that the first dimension of the chain works out from its style, not what its
  // record says. A style lost on the way would show here.
  const beyondLine = (one: DbEntity) =>
    ((one as DbContinueDimension).entities()[0] as DbDimension).getDimensionStyleInfo().getLine().extendLine
      .beyondLength
  await copy(from, [chain])
  await paste(to, [0, 0])
  expect([chain, to.drawing.entities()[0]].map(beyondLine)).toEqual([200, 200])
})

// There is no wait between starting the command and typing, so the point arrives while the
// clipboard is still being read. It has to be kept until there is something to place.
test('a place that is typed before the clipboard has been read counts', async () => {
  await copy(here, [lineAt(here, 1, 100)])
  here.triggerCmd('paste')
  here.type('300,500')
  await ready()
  await here.settled()
  expect(starts(here).slice(1)).toEqual([[300, 500]])
})

test('Esc leaves nothing behind; what is cut is gone only when it is on the clipboard', async () => {
  const { dataStore } = here.drawing
  const layer = here.drawing.createLayer({ name: 'Walls' }, true)
  // The layer Walls is unknown to the other drawing, so the preview needs it before anything is
  // committed.
  await copy(here, [lineAt(here, 1, 100, { layerId: layer.selId })])
  there.triggerCmd('paste')
  await ready()
  there.move(300, 300)
  expect(there.previews.size).toBe(1)
  there.key('Escape')
  // No preview, no batch, and still just the layer '0': the layer Walls that was needed for the
  // preview did not stay.
  expect([there.previews.size, there.batches, there.drawing.layerMap.size]).toEqual([0, [], 1])
  // Looking up the id in the source drawing still gives the very same layer object.
  expect(dataStore.get(layer.selId)).toBe(layer)

  // When writing is refused, copy returns false and CutCmd never gets to erasing, so the line
  // stays.
  vi.stubGlobal('navigator', { clipboard: { writeText: () => Promise.reject(new Error('refused')) } })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await copy(here, here.drawing.entities(), 'cut')
  expect(starts(here)).toHaveLength(1)
})

test('where the browser lets nobody read the clipboard, the last copy of this program is pasted', async () => {
  // NotAllowedError is the name that browsers give to a denied permission.
  const refuse = () => Promise.reject(Object.assign(new Error('refused'), { name: 'NotAllowedError' }))
  vi.stubGlobal('navigator', { clipboard: { writeText: async () => undefined, readText: refuse } })
  // The store has to be in place before copying. The fake writeText keeps nothing, so what is
  // pasted can't have come through the clipboard.
  Object.assign(here.drawing.options, { unsentStore: memoryStore() })
  await copy(here, [lineAt(here, 1, 100)])
  await paste(here, [300, 500])
  expect(starts(here)).toEqual([
    [100, 50],
    [300, 500],
  ])
})

describe('into another drawing', () => {
  test('layers come along, or meet those of the same name', async () => {
    const walls = here.drawing.createLayer({ name: 'Walls', color: '1', isCurrentLayer: true }, true)
    const doors = here.drawing.createLayer({ name: 'Doors', color: '2' }, true)
    const own = there.drawing.createLayer({ name: 'Doors', color: '5' }, true)
    // The second line also names an object of the source drawing in reactorIds, which must not
    // survive pasting.
    await copy(here, [
      lineAt(here, 1, 0, { layerId: walls.selId }),
      lineAt(here, 2, 20, { layerId: doors.selId, reactorIds: [`56:${'a'.repeat(32)}:7`] }),
    ])
    // This command keeps the coordinates and asks for no point.
    await paste(there, undefined, 'pasteOriginal')
    const [first, second] = there.drawing.entities()
    // Walls is new here and arrives with its colour. Doors exists already, so the line joins that
    // very layer object, whatever colour the copied one had.
    expect([first.layer?.name, first.color, second.layer]).toEqual(['Walls', '1', own])
    // Walls was the current layer where it came from, but pasting must not make it current here.
    expect(there.drawing.layers.filter((layer) => layer.attrs.isCurrentLayer)).toEqual([])
    expect(JSON.stringify([first.attrs, second.attrs])).not.toContain('a'.repeat(32))
    expect(starts(there)).toEqual([
      [0, 50],
      [20, 50],
    ])
  })

  // Copied together, the hatch must name the new polygon in assocIds. Copied alone, it loses the
  // association, because getCopyDataFromEntities doesn't pull in entities that are merely named.
  test('a hatch goes on following the outline that came with it', async () => {
    const points = [
      { x: 0, y: 0 },
      { x: 100, y: 0 },
      { x: 100, y: 100 },
    ]
    const outline = here.store(ObjectNameEnum.Polygon, 1, { points, closed: true })
    const filled = here.store(ObjectNameEnum.Hatch, 2, {
      associative: true,
      assocIds: [[outline.id]],
      pathGraphics: '[]',
    })
    await copy(here, [outline, filled])
    await paste(there, [500, 500])
    const [polygon, copied] = there.drawing.entities()
    expect(copied.attrs).toMatchObject({ associative: true, assocIds: [[polygon.id]] })
    await copy(here, [filled])
    await paste(there, [500, 500])
    // Index 2 is the second hatch, after the polygon and hatch of the first paste.
    expect(there.drawing.entities()[2].attrs).toMatchObject({ associative: false, assocIds: [] })
  })

  // Both drawings have a pattern called Own, with lines at 30 degrees in one and 60 in the other.
  // The copied one becomes 'Own 1', and the second paste finds it there instead of making 'Own 2'.
  test('a pattern that is another one here comes along under a free name, once', async () => {
    const patternIn = ({ drawing }: FakeEditor, dlineAngle: number) => {
      const patternLines = [{ dlineAngle, basePoint: { x: 0, y: 0 }, patternOffset: { x: 0, y: 5 } }]
      const pattern = drawing.createObject(ObjectNameEnum.HatchPattern, { name: 'Own', patternLines })
      pattern.onCreate(pattern.attrs)
      return pattern
    }
    const own = patternIn(here, 30)
    patternIn(there, 60)
    const pathGraphics = JSON.stringify([[{ typeName: 'circle', cx: 5, cy: 5, radius: 5 }]])
    const look = { patternName: 'Own', hatchPatternId: own.selId, solidFill: false }
    const hatched = here.store(ObjectNameEnum.Hatch, 1, { pathGraphics, ...look })
    await copy(here, [hatched])
    for (const x of [100, 200]) await paste(there, [x, 0])
    const angles = there.drawing.entities().map((entity) => (entity as DbHatch).getOriginPattern()[0][0])
    expect(angles).toEqual([30, 30])
    expect([...there.drawing.getHatchPatternMap().keys()]).toEqual(['Own', 'Own 1'])
  })

  test('texts of dimensions stay on their lines by the style that comes along', async () => {
    const [from, to] = ['c', 'd'].map(
      (letter) => new FakeEditor([...dimensionFeatures, clipboard], { id: idOf(letter) }),
    )
    // The standard style of the other drawing writes far too large for these distances.
    const allDim = { text: { height: 0.1, offsetToLine: 0.1 } }
    // The id is built from the id of the source drawing, so that it has the form by which copying
    // finds the style.
    const id = buildId(TypeEnum.dimensionStyle, idOf('c'), 9)
    from.drawing.dimensionStyles.push(from.drawing.createObject('dimensionStyle', { id, name: 'Small', allDim }))
    const alignedDimensions = [0, 1, 2].map((x) => ({
      linePoint1: { x, y: 0 },
      linePoint2: { x: x + 1, y: 0 },
      dimLinePoint: { x, y: 2 },
      styleId: id,
    }))
    const chain = from.store('continueDimension', 1, { customedProps: { alignedDimensions } })
    await copy(from, [chain])
    await paste(to, undefined, 'pasteOriginal')
    // Where the texts lie depends on the style, so equal boxes mean that the copied style is in
    // use. The coordinates are kept, so the boxes compare directly.
    expect(to.drawing.entities()[0].bbox()).toEqual(chain.bbox())
  })

  test('members of a group are a group again', async () => {
    const members = [lineAt(here, 1, 0), lineAt(here, 2, 20)]
    const ids = members.map(({ id }) => id as string)
    // Hands the group straight to the data store, without a transaction, so that copying can look
    // up the groups of each entity.
    here.drawing.dataStore.handleGroupCommit(
      here.drawing.createObject(ObjectNameEnum.Group, { ids, name: '', description: '' }),
      'create',
    )
    await copy(here, members)
    await paste(there, [0, 0])
    const [group] = there.drawing.groups
    // The new group must list the ids of the pasted lines, not those of the copied ones.
    expect(group.attrs.ids).toEqual(there.drawing.entities().map(({ id }) => id))
  })
})

describe('blocks of the same name', () => {
  const question = vi.fn()
  // Answers at once, as if the user had pressed the button. The mock is shared by the tests here,
  // so the reset also clears the calls counted before.
  const answerWith = (answer: boolean) =>
    question.mockReset().mockImplementation((_attrs, done) => done(answer, answer ? 'confirm' : 'cancel'))
  beforeEach(() => {
    there.externalUI = [{ cmd: 'paste', externalUI: { showModal: question } }]
  })

  // Name and content agree, so nothing is asked and both references share the definition that was
  // already there.
  test('an identical one is used', async () => {
    const own = blockOf(there, 'Door', 80)
    await copy(here, [blockOf(here, 'Door', 80)])
    await paste(there, [0, 0])
    expect(question).not.toHaveBeenCalled()
    expect(there.drawing.extracts).toHaveLength(1)
    expect(there.drawing.entities().map(({ attrs }) => attrs.extractId)).toEqual(Array(2).fill(own.attrs.extractId))
  })

  // The three references are the door of the target drawing, the frame around it and the pasted
  // door. With yes, the definition of length 80 takes over and the frame widens too. With no, the
  // pasted door shows the existing 30.
  test.each([
    { answer: true, lengths: [80, 80, 80] },
    { answer: false, lengths: [30, 30, 30] },
  ])('another one: replaced everywhere is $answer', async ({ answer, lengths }) => {
    answerWith(answer)
    const own = blockOf(there, 'Door', 30)
    // A frame block that shows the door inside.
    const { drawing } = there
    const transaction = new BatchRequestTransaction(drawing)
    // A clone goes into the frame, so the door itself stays in the drawing as an entity of its
    // own.
    const options = { blockName: 'Frame', basePoint: { x: 0, y: 0 }, entities: [own.clone()] }
    createDbExtractInTransaction(transaction, options, drawing)
    await transaction.commit('block')
    await copy(here, [blockOf(here, 'Door', 80)])
    await paste(there, [500, 500])
    expect(question).toHaveBeenCalledTimes(1)
    expect(drawing.entities().map(lengthOf)).toEqual(lengths)
    expect(drawing.extracts.map(({ attrs }) => attrs.name).sort()).toEqual(['Door', 'Frame'])
    // One undo takes back the pasted door and also the replaced definition, so door and frame
    // measure 30 again.
    await there.undo()
    expect(drawing.entities().map(lengthOf)).toEqual([30, 30])
  })
})

// Together the lines span (100, 50) to (210, 60), that is 110 by 10. Held by the lower left corner
// at (300, 400), the box ends at (410, 410).
test('pasted as a block, the copies are one reference at the picked point', async () => {
  await copy(here, [lineAt(here, 1, 100), lineAt(here, 2, 200)])
  await paste(there, [300, 400], 'pasteByBlock')
  const [reference] = there.drawing.entities() as DbBlockReference[]
  expect(reference.attrs.position).toEqual({ x: 300, y: 400 })
  expect(reference.bbox()).toEqual({ minX: 300, minY: 400, maxX: 410, maxY: 410 })
  expect((there.drawing.extracts as DbExtract[]).map((extract) => extract.entities().length)).toEqual([2])
})

// Tabs part cells and line ends part rows. A line end at the very end adds no row, a doubled quote
// inside a quoted cell stands for one, short rows are filled up with empty cells, and text without
// tabs gives undefined.
test.each([
  {
    of: 'cells of a spreadsheet',
    from: 'a\tb\r\n1\t2\r\n',
    rows: [
      ['a', 'b'],
      ['1', '2'],
    ],
  },
  { of: 'line breaks and quotes in a cell', from: '"x\n""y"""\tb', rows: [['x\n"y"', 'b']] },
  {
    of: 'rows of different length',
    from: 'a\n1\t2',
    rows: [
      ['a', ''],
      ['1', '2'],
    ],
  },
  { of: 'prose', from: 'Nothing that\nlooks like a table', rows: undefined },
])('$of', ({ from, rows }) => {
  expect(readTableText(from)).toEqual(rows)
})

test('a table of another program becomes one here; other texts paste nothing', async () => {
  written = 'Room\tArea\nKitchen\t12'
  await paste(here, [100, 100])
  const [made] = here.drawing.entities()
  expect(made.typeName).toBe(ObjectNameEnum.Table)
  expect(made.attrs).toMatchObject({ rows: 2, cols: 2 })
  written = 'only words'
  await paste(here, [100, 100])
  // With words alone the command is already over and the click places nothing, so the table from
  // before remains the one entity.
  expect([here.activeCmd, here.drawing.entities().length]).toEqual([undefined, 1])
})

// Enter confirms an empty selection instead of cancelling, so the command gets as far as the hint.
// It must then end without writing to the clipboard.
test.each(['copy', 'copyByBasePoint', 'cut'])('%s without a selection tells what it needs', async (command) => {
  const told: string[] = []
  const restore = setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined })
  here.triggerCmd(command)
  here.key('Enter')
  await ready()
  restore()
  expect([told, here.activeCmd, written]).toEqual([['cmd.paste.pleaseSelectObjectsFirst'], undefined, ''])
})
