/*
 * Runs the commands for datum letters, roughness symbols, tolerance frames and centre marks in a
 * fake editor, with typed words and clicks as input. Each test places or stores entities, changes
 * them through commits, and compares grips, boxes and references with worked coordinates. The main
 * concern is the tie between a symbol and the curve it stands on: what follows, what stays, and
 * what copying, erasing or undoing does to it. The editor is shared by the helpers and made anew
 * before each test, so ids and drawings do not carry over.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import move from '#commands/modify/move/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { turning } from '#database/entities/base/motions.ts'
import datumClasses from '#database/entities/datum/feature.ts'
import type { DbDatumIdentifier } from '#database/entities/datum/datumIdentifier.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import datum from './datum/feature.ts'
import mleaderClasses from '#database/entities/mleader/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import roughnessClasses from '#database/entities/roughness/feature.ts'
import type { DbMechSurfaceRoughness } from '#database/entities/roughness/roughness.ts'
import * as roughnessStyles from '#database/styles/roughnessStyles.ts'
import roughness from './roughness/feature.ts'
import markClasses from '#database/entities/centerMark/feature.ts'
import type { DbCenterMark } from '#database/entities/centerMark/centerMark.ts'
import toleranceClasses from '#database/entities/tolerance/feature.ts'
import type { DbFcf } from '#database/entities/tolerance/fcf.ts'
import { type DbGBFcf, GB_FCF } from '#database/entities/tolerance/gbFcf.ts'
import centerMark from './centerMark/feature.ts'
import tolerance from './tolerance/feature.ts'
import { paramsOfText, textOf } from './tolerance/toleranceText.ts'

const { Arc, Circle, DatumIdentifier, Line } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    ...dimensionFeatures,
    ...[rect, datumClasses, markClasses, mleaderClasses, roughnessClasses, toleranceClasses],
    ...[centerMark, datum, roughness, tolerance],
    ...[clone, erase, move],
  ])
  editor.drawing.fontStore = tinyFonts()
})

/**
 * Adding 0 turns -0 into 0. `toEqual` tells the two apart, so a coordinate such as -0.001, which
 * rounds to -0, would otherwise fail against 0.
 */
const round = (n: number) => Math.round(n * 100) / 100 + 0
const at = ({ x, y }: { x: number; y: number }) => [round(x), round(y)]
type Act = string | [x: number, y: number]
/**
 * Strings are typed and pairs are clicked, in the order given. The command is awaited first
 * because its jig has to be running before it can take input.
 */
async function place(command: string, ...acts: Act[]): Promise<void> {
  await editor.triggerCmd(command)
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}
/**
 * Attributes are merged at the top level only, so a caller that changes one custom property has to
 * pass the others along. The change goes through a commit, which is what makes tied symbols
 * follow. With an empty object it commits what a grip has already moved.
 */
async function change(entity: DbEntity, attrs: object): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing)
  entity.replaceAttrs({ ...entity.attrs, ...attrs })
  transaction.updateEntity(entity)
  await transaction.commit('palette')
}
const letters = () => editor.drawing.getModelsByTypeName(DatumIdentifier) as DbDatumIdentifier[]
/**
 * The first grip is the foot on the curve, the second the place of the letter.
 */
const lead = (letter: DbDatumIdentifier) => letter.getGripPoints().map(at)

test('a datum letter stands square to its line, and follows it', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  const [letter] = letters()
  // The line was picked at x 150, but the foot lies at x 200, straight below the second click at
  // (200, 160).
  expect(lead(letter)).toEqual([
    [200, 100],
    [200, 160],
  ])
  expect(line.attrs.customedProps.datumIds).toEqual([letter.selId])
  // Half way along it stays half way along.
  await change(line, { x1: 100, y1: 100, x2: 100, y2: 500 })
  // Half of the upright line from (100, 100) to (100, 500) is (100, 300). The letter keeps its
  // distance of 60 and its side: left of the line's direction was up before and is now towards
  // smaller x, so 100 - 60 = 40.
  expect(lead(letter)).toEqual([
    [100, 300],
    [40, 300],
  ])
  // One undo takes back the line and the letter that followed it.
  await editor.undo()
  expect(lead(letter)[0]).toEqual([200, 100])
})

test.each([
  // A quarter from (200, 100) to (100, 200) about (100, 100).
  {
    what: 'outside an arc',
    type: Arc,
    acts: [
      [171, 171],
      [240, 240],
    ],
    foot: [170.71, 170.71],
    inside: false,
  },
  {
    what: 'inside a circle',
    type: Circle,
    acts: [
      [200, 100],
      [150, 100],
    ],
    foot: [200, 100],
    inside: true,
  },
  {
    what: 'beyond the end of an arc',
    type: Arc,
    acts: [
      [190, 145],
      [186.6, 50],
    ],
    foot: [186.6, 50],
    inside: true,
    extended: true,
  },
] as const)('$what: the letter goes along when the curve changes', async ({ type, acts, foot, inside, extended }) => {
  const record =
    type === Arc
      ? { start: { x: 200, y: 100 }, end: { x: 100, y: 200 }, radius: 100, isLargeArc: false, isSweep: false }
      : { cx: 100, cy: 100, radius: 100 }
  const curve = editor.store(type, 1, record)
  const [first, second] = acts
  await place('datumIdentifier', [...first], [...second])
  const [letter] = letters()
  expect(lead(letter)[0]).toEqual(foot)
  // `dir` records the side of the curve the letter stands on, true for the inside.
  expect(letter.customedProps.refEnt).toMatchObject({ id: curve.id, dir: inside })
  const bows = letter.entities().filter(({ typeName }) => typeName === Arc)
  // A foot beyond the arc's end gets an extra arc from that end, (200, 100), to the foot. The
  // point (186.6, 50) is at distance 100 from the centre, so it lies on the full circle but off
  // the quarter.
  expect(bows.map((bow) => bow.getEndPoints().map(at))).toEqual(extended ? [[[200, 100], foot]] : [])
  const wider = type === Arc ? { start: { x: 300, y: 100 }, end: { x: 100, y: 300 }, radius: 200 } : { radius: 200 }
  await change(curve, wider)
  const center = 100
  // The centre stays at (100, 100) and the radius doubles, so the foot keeps its angle at twice
  // the distance: 170.71 becomes 100 + 2 * 70.71 = 241.42.
  expect(lead(letter)[0]).toEqual(foot.map((n) => round(center + 2 * (n - center))))
})

test('copied together they sit on the copy; alone a copy is free; erased and brought back they are tied again', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  await editor.settled()
  const { selectSet } = editor.drawing
  // Enter ends the clone command after one copy. The selection is emptied afterwards, or the next
  // call would copy these models as well.
  const copy = async (models: DbEntity[], to: [number, number]) => {
    selectSet.addEntities(models)
    await place('clone', [0, 0], to)
    editor.key('Enter')
    await editor.settled()
    selectSet.reset()
  }
  const [letter] = letters()
  await copy([line, letter], [0, 400])
  const [, second] = letters()
  const copied = editor.drawing.getObject(second.customedProps.refEnt?.id) as DbEntity
  // The copy of the line lies at 100 + 400 = 500 and lists the copied letter, not the one it was
  // copied from.
  expect([copied.attrs.y1, copied.attrs.customedProps.datumIds]).toEqual([500, [second.selId]])
  await change(copied, { y1: 600, y2: 600 })
  // Only the letter on the copied line moves to 600; the first stays on its own line at 100.
  expect([lead(letter)[0], lead(second)[0]]).toEqual([
    [200, 100],
    [200, 600],
  ])
  await copy([letter], [500, 0])
  // A letter copied without its line gets no reference, and the line's list does not grow.
  expect(letters()[2].customedProps.refEnt?.id).toBe(undefined)
  expect(line.attrs.customedProps.datumIds).toEqual([letter.selId])

  selectSet.addEntities([line])
  editor.triggerCmd('destroy')
  await editor.settled()
  // Erasing the line leaves all three letters in the drawing; the one that stood on it merely
  // loses its reference.
  expect([letters().length, letter.customedProps.refEnt]).toEqual([3, undefined])
  await editor.undo()
  // The line is fetched by its id, so nothing here rests on the undo giving back the same object.
  // The change after it shows that the tie works again and is not just a stored id.
  const back = editor.drawing.getObject(line.id) as DbEntity
  await change(back, { y1: 200, y2: 200 })
  expect(lead(letter)[0]).toEqual([200, 200])

  selectSet.addEntities([letter])
  editor.triggerCmd('destroy')
  await editor.settled()
  // With its last letter gone the line has no list at all, rather than an empty one.
  expect(back.attrs.customedProps.datumIds).toBe(undefined)
})

test('what is moved with its line goes along once; alone it leaves the line, and its grips slide on it', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  const [letter] = letters()
  editor.drawing.selectSet.addEntities([line])
  await place('move', [0, 0], [0, 50])
  // Only the line is selected, and the letter comes along through its tie. The foot goes from 100
  // to 150; a shift applied twice would show as 200.
  expect(lead(letter)).toEqual([
    [200, 150],
    [200, 210],
  ])
  letter.moveGripPointsAt(1, { x: 250, y: 100 })
  // Dragging the letter to (250, 100) slides the foot to x 250 on the line at y 150, and the
  // letter may change sides.
  expect(lead(letter)).toEqual([
    [250, 150],
    [250, 100],
  ])
  letter.setProperty('customedProps.textContent', 'ABC')
  // Text beyond two characters is cut off.
  expect(letter.customedProps.textContent).toBe('AB')
  editor.drawing.selectSet.reset()
  letter.setAttrsToOrigin()
  letter.translate({ x: 0, y: 300 })
  await change(line, { y1: 0, y2: 0 })
  // Moved by itself, the letter goes from 150 to 450 and is no longer tied, so sending the line to
  // y 0 does not touch it.
  expect(lead(letter)[0]).toEqual([250, 450])
})

/**
 * Pairs the content of each text the symbol draws with its rotation in degrees.
 */
const textsOf = (entity: DbEntity) =>
  (entity as DbMechSurfaceRoughness)
    .entities()
    .filter(({ typeName }) => typeName === ObjectNameEnum.MultiText)
    .map((text) => [(text as any).parseText(), round(text.attrs.rotate)])

test('a roughness symbol stands on its surface with its value, and turns with it', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('createMechSurfaceRoughness', 'V', 'Ra 6.3', 'B', [150, 100], [200, 60])
  const [symbol] = editor.drawing.getModelsByTypeName(ObjectNameEnum.SurfaceRoughness) as DbMechSurfaceRoughness[]
  expect([at(symbol.attrs.position), at(symbol.customedProps.symbolPoint)]).toEqual([
    [200, 100],
    [0, -1],
  ])
  // Below the line the sign hangs, and its text can still be read.
  expect(textsOf(symbol)).toEqual([['Ra 6.3', 0]])
  // The top of the box is at the line's own height, so nothing of the symbol reaches across it.
  expect(symbol.bbox().maxY).toBeCloseTo(100)
  await change(line, { x1: 100, y1: 100, x2: 100, y2: 500 })
  // The symbol stood to the right of the line's direction. Once the line runs upwards, right is
  // (1, 0), and the text is turned by 90 degrees along with it.
  expect([at(symbol.attrs.position), at(symbol.customedProps.symbolPoint), textsOf(symbol)]).toEqual([
    [100, 300],
    [1, 0],
    [['Ra 6.3', 90]],
  ])

  await editor.triggerCmd('updateMechSurfaceRoughness', { entity: symbol })
  // V asks for the value, the next string answers, and the empty one ends the edit.
  for (const typed of ['V', 'Rz 1.6', '']) editor.type(typed)
  expect(textsOf(symbol)).toEqual([['Rz 1.6', 90]])
  // A font size of 3.4 is refused and leaves the property unset, while 5 is taken.
  for (const [value, stored] of [
    [3.4, undefined],
    [5, 5],
  ]) {
    symbol.setProperty('customedProps.data.fontSize', value)
    expect(symbol.customedProps.data.fontSize).toBe(stored)
  }
  // Words and negative lengths are refused, but an empty text counts as 0.
  for (const [value, stored] of [
    ['word', undefined],
    [-1, undefined],
    ['', 0],
  ]) {
    symbol.setProperty('customedProps.offsetLen', value)
    expect(symbol.customedProps.offsetLen).toBe(stored)
  }
})

test('on a leader the symbol stands apart; its arrow can be put elsewhere, and its style has its size', async () => {
  const { drawing } = editor
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('createMechSurfaceRoughness', 'L', [150, 100], [260, 200])
  const [symbol] = drawing.getModelsByTypeName(ObjectNameEnum.SurfaceRoughness) as DbMechSurfaceRoughness[]
  const grips = () => symbol.getGripPoints().map(at)
  expect(grips()).toEqual([
    [150, 100],
    [260, 200],
  ])
  await change(line, { y1: 50, y2: 50 })
  // The arrow follows the line down to y 50 while the symbol stays at (260, 200).
  expect(grips()).toEqual([
    [150, 50],
    [260, 200],
  ])
  symbol.moveGripPointsAt(0, { x: 400, y: 400 })
  // Putting the arrow where there is no curve drops the reference.
  expect([grips(), symbol.customedProps.refEnt]).toEqual([
    [
      [400, 400],
      [260, 200],
    ],
    undefined,
  ])
  const height = () => symbol.bbox().maxY - symbol.bbox().minY
  // The arrow is put onto the symbol's own place, so the leader adds nothing to the box and the
  // height measured is that of the symbol.
  symbol.moveGripPointsAt(0, { x: 260, y: 200 })
  await change(symbol, {})
  const before = height()
  const standard = await roughnessStyles.createDefaultMechSurfaceRoughnessStyle(drawing)
  const properties = { ...standard.properties, scale: { dimension: 3 } }
  await editor.settled()
  await change(symbol, { customedProps: { ...symbol.customedProps, styleId: standard.selId } })
  // Naming the default style changes nothing in size; only the later change of its scale to 3
  // does. The symbol itself is not edited for that, and undoing the style change shrinks it again.
  expect(height()).toBeCloseTo(before)
  await roughnessStyles.updateMechSurfaceRoughnessStyle(drawing, null, standard, { properties })
  expect(height()).toBeGreaterThan(2 * before)
  await editor.settled()
  await editor.undo()
  expect(height()).toBeCloseTo(before)
})

test('a tolerance frame stays, its leader follows the line, and a letter on the frame follows the frame', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('createTolerance', 'V', '0.02', [150, 100], [200, 200], [260, 200])
  editor.key('Enter')
  const [frame] = editor.drawing.getModelsByTypeName(GB_FCF) as DbGBFcf[]
  const grips = () => frame.getGripPoints().map(at)
  // The frame's grip comes first, then the tip of the leader, then its corner. The tip was clicked
  // at x 150 but stands square below the corner, at x 200.
  expect(grips()).toEqual([
    [260, 200],
    [200, 100],
    [200, 200],
  ])
  expect(frame.customedProps.fcf.text).toContain('%%v0.02')
  await change(line, { y1: 50, y2: 50 })
  expect(grips()).toEqual([
    [260, 200],
    [200, 50],
    [200, 200],
  ])

  const [[a, b]] = frame.getEdges()
  // The letter is placed on the middle of a frame edge, 40 above it, so the frame takes the part
  // of the curve.
  const middle: [number, number] = [(a.x + b.x) / 2, (a.y + b.y) / 2]
  await place('datumIdentifier', middle, [middle[0], middle[1] + 40])
  const [letter] = letters()
  expect(letter.customedProps.refEnt?.id).toBe(frame.selId)
  const before = letter.attrs.position
  frame.moveGripPointsAt(0, { x: 360, y: 200 })
  await change(frame, {})
  // The frame goes from x 260 to 360 and the letter goes along by 100, while the tip and the
  // corner of the leader keep their points.
  expect([grips().slice(1), at(letter.attrs.position)]).toEqual([
    [
      [200, 50],
      [200, 200],
    ],
    at({ x: before.x + 100, y: before.y }),
  ])
  // The end of the leader that is put elsewhere leaves the line.
  frame.moveGripPointsAt(1, { x: 10, y: 10 })
  await change(frame, {})
  await change(line, { y1: 0, y2: 0 })
  expect([grips()[1], frame.customedProps.guideLine.ref]).toEqual([[10, 10], undefined])
})

test('a leader without a corner stays level when its frame is stored, and when its line moves', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 0, x2: 100, y2: 300 })
  await place('createTolerance', 'V', '0.02', [100, 150], [200, 150])
  editor.key('Enter')
  const [frame] = editor.drawing.getModelsByTypeName(GB_FCF) as DbGBFcf[]
  const tip = () => at(frame.getGripPoints()[1])
  expect(tip()).toEqual([100, 150])
  await change(line, { x1: 60, x2: 60 })
  // The tip keeps y 150, the height of the frame, and takes only the new x 60 from the line.
  expect(tip()).toEqual([60, 150])
})

test('a tolerance frame lies level in a turned coordinate system, and its leader keeps its points', async () => {
  // The angle is set twice, in radians and in degrees, as the two are read separately.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  await place('createTolerance', [150, 100], [150, 300], '')
  const [frame] = editor.drawing.getModelsByTypeName(GB_FCF) as DbGBFcf[]
  const grips = () => frame.getGripPoints().map(at)
  const { minX, maxX, minY, maxY } = frame.bbox()
  // A quarter turn makes "level" run upwards on the sheet, so the box has to be far higher than it
  // is wide.
  expect([grips(), maxY - minY > 10 * (maxX - minX)]).toEqual([
    [
      [150, 300],
      [150, 100],
    ],
    true,
  ])
  frame.setProperty('position.x', 200)
  frame.setProperty('position.y', 400)
  // Setting the position moves the frame alone; the tip stays at (150, 100). Translating, below,
  // shifts both by 10.
  expect(grips()).toEqual([
    [200, 400],
    [150, 100],
  ])
  frame.translate({ x: 10, y: 0 })
  expect([grips(), frame.attrs.rotate]).toEqual([
    [
      [210, 400],
      [160, 100],
    ],
    90,
  ])
})

test('in a turned block symbols are turned as they are seen', async () => {
  editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', 'L', 'AB', [150, 100], [150, 160])
  await place('createTolerance', [200, 100], [230, 160], '')
  await place('createMechSurfaceRoughness', 'L', [250, 100], [290, 180])
  const symbols = editor.drawing.entities().filter(({ typeName }) => typeName !== Line)
  expect(symbols).toHaveLength(3)
  for (const symbol of symbols) {
    const { minX, minY, maxX, maxY } = symbol.bbox()
    const placed = symbol.clone()
    placed.placeBy?.(turning(Math.PI / 2))
    const box = placed.bbox()
    // A quarter turn takes (x, y) to (-y, x), so the new smallest x is -maxY and the new smallest
    // y is the old minX. The box of the turned clone has to match that for each kind of symbol.
    const turned = [-maxY, minX, -minY, maxX].map((n) => expect.closeTo(n, 3))
    expect([box.minX, box.minY, box.maxX, box.maxY], symbol.typeName).toEqual(turned)
  }
})

test('tolerance frames of both kinds are edited, and keep what the panel has no field for', async () => {
  // More than the panel shows: a fourth datum in the first row and a whole second row. Both have
  // to come back unchanged, D as part of the third datum field.
  const text = '{\\Fgdt;j}%%v0.1%%vA%%vB%%vC%%vD\n0.5%%vE'
  expect(textOf({ ...paramsOfText(text), topText: '', bottomText: '' })).toBe(text)
  const frame = editor.store(ObjectNameEnum.FeatureControlFrame, 1, { text, location: { x: 0, y: 0 } }) as DbFcf
  await editor.triggerCmd('updateGBFcf', { entity: frame })
  for (const typed of ['V', '0.3', '']) editor.type(typed)
  expect(frame.attrs.text).toBe(text.replace('0.1', '0.3'))
  // A plain frame is edited in its own text and is not turned into the other kind.
  expect(frame.attrs).not.toHaveProperty('customedProps')
  const second = editor.store(ObjectNameEnum.FeatureControlFrame, 2, {
    text: '0.7',
    location: { x: 0, y: 50 },
  }) as DbFcf
  await editor.triggerCmd('updateGBFcf', { entity: second })
  for (const typed of ['V', '0.8', '']) editor.type(typed)
  // Without a sign the value is the first cell, and the text gets no separator in front.
  expect(second.attrs.text).toBe('0.8')
})

test('centre marks follow their circles, each in one step for all', async () => {
  const circle = editor.store(Circle, 1, { cx: 100, cy: 100, radius: 50 })
  editor.store(Arc, 2, {
    start: { x: 400, y: 300 },
    end: { x: 300, y: 400 },
    radius: 100,
    isLargeArc: false,
    isSweep: false,
  })
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  await editor.triggerCmd('createCenterMark')
  const marks = editor.drawing.getModelsByTypeName(ObjectNameEnum.CenterMark) as DbCenterMark[]
  // The arc runs from (400, 300) to (300, 400) with radius 100, so its mark stands on the centre
  // (300, 300).
  expect(marks.map((mark) => [at(mark.attrs.position), round(mark.customedProps.radius)])).toEqual([
    [[100, 100], 50],
    [[300, 300], 100],
  ])
  await editor.settled()
  expect(editor.batches).toEqual(['CreateCenterMarkCmd'])
  const [mark] = marks
  await change(circle, { cx: 200, radius: 80 })
  // Extension points are measured from the mark: radius 80 plus an extension of 3.5.
  expect(at(mark.extensionPoints()[1])).toEqual([83.5, 0])
  expect(at(mark.attrs.position)).toEqual([200, 100])
  mark.moveGripPointsAt(6, { x: 281, y: 100 })
  // With the centre at 200 and radius 80, x 281 is just 1 beyond the circle, and the extension
  // stays at 3.5. So it does when set to -20.
  expect(mark.customedProps.rightExtension).toBe(3.5)
  mark.setProperty('customedProps.rightExtension', -20)
  expect(mark.customedProps.rightExtension).toBe(3.5)
  mark.setProperty('customedProps.showExtension', false)
  mark.moveGripPointsAt(6, { x: 400, y: 100 })
  // Hidden extensions have no grips. Five are left, so index 6 moves nothing.
  expect([mark.getGripPoints().length, mark.customedProps.rightExtension]).toEqual([5, 3.5])
})

test('on an outline the letter keeps to its segment, also when another one gets a corner', async () => {
  // Since `slice(1)` drops the first corner, `corners[i]` is the one before the current, where the
  // segment starts.
  const outline = (...corners: [number, number][]) => ({
    dataArray: corners.slice(1).map(([x, y], i) => ({
      type: 'line',
      startPoint: { x: corners[i][0], y: corners[i][1] },
      endPoint: { x, y },
    })),
  })
  const curve = editor.store(ObjectNameEnum.PolylinePlus, 1, outline([100, 100], [300, 100], [300, 300]))
  await place('datumIdentifier', [300, 150], [360, 200])
  const [letter] = letters()
  expect(lead(letter)[0]).toEqual([300, 200])
  await change(curve, outline([100, 100], [400, 100], [400, 300]))
  expect(lead(letter)[0]).toEqual([400, 200])
  await change(curve, outline([100, 100], [200, 50], [400, 100], [400, 300]))
  // The new corner splits the first segment, so the letter's segment is now the third instead of
  // the second. The letter still stands half way along it, 60 to the side.
  expect(lead(letter)).toEqual([
    [400, 200],
    [460, 200],
  ])
})
