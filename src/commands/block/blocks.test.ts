/*
 * Plays the block commands through as a user would and checks what the drawing holds afterwards. A
 * new editor with one line and one circle is made before each test, so nothing carries over.
 * `start` opens a command, `type`, `click` and `key` answer its questions in their order, and
 * `settled` is awaited before results are read. Where a test needs a finished block, `beam` first
 * makes one of the line.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import annotation from '#database/entities/annotation/feature.ts'
import blockClasses from '#database/entities/block/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polygon from '#database/entities/polygon/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import blocks from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, line, circle, polygon, polyline, annotation, blockClasses, symbol, blocks])
  editor.store('line', 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  editor.store('circle', 2, { cx: 150, cy: 200, radius: 20 })
})

const start = (name: string, attrs = {}) => editor.triggerCmd(name, attrs)
/**
 * In spite of the cast this is undefined when no block has the name, and some tests expect just
 * that.
 */
const named = (name: string) => editor.drawing.extracts.find(({ attrs }) => attrs.name === name) as DbExtract
/**
 * Collected anew at each call; the tests count on a later insertion standing behind an earlier
 * one.
 */
const references = () =>
  editor.drawing.entities().filter(({ typeName }) => typeName === 'blockReference') as DbBlockReference[]
/**
 * Without an argument the question gets no answer, which must count as a no.
 */
const answering = (answer?: string) => setNotifier({ tell: () => undefined, ask: async () => answer })

/** A block of the line, inserted where it was drawn. */
async function beam(name = 'Beam') {
  await start('createBlock')
  editor.type(name)
  // The point lies on the line and selects it. The first Enter ends the selection, the second
  // accepts the base point that is offered.
  editor.click(130, 100)
  editor.key('Enter')
  editor.key('Enter')
  await editor.settled()
  return references()[0]
}

test('selected objects become a block in their place', async () => {
  await start('createBlock')
  // A slash is forbidden in names. The question stays open, so the next text answers it again.
  editor.type('a/b')
  expect(editor.inputViewController.hint).toBe('noun.TheCharactersAreNotSupported')
  // The blanks around it are cut off, as the block is found as "Beam" below.
  editor.type(' Beam ')
  editor.click(130, 100)
  editor.key('Enter')
  editor.click(100, 100)
  await editor.settled()
  const [reference] = references()
  expect(reference.attrs.position).toMatchObject({ x: 100, y: 100 })
  // Content is kept relative to the base point: (100, 100) to (200, 100) less (100, 100) is (0, 0)
  // to (100, 0).
  expect(
    named('Beam')
      .entities()
      .map(({ attrs }) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2]),
  ).toEqual([[0, 0, 100, 0]])
  // Two objects remain, the circle and the insertion that replaced the line. One batch means that
  // a single undo takes back everything.
  expect([editor.drawing.entities().length, editor.batches]).toEqual([2, ['CreateBlockCmd']])
  await editor.commitUndo()
  expect([references(), named('Beam'), editor.drawing.entities().length]).toEqual([[], undefined, 2])
})

test('objects that no block can hold are counted, and the command waits until they are out', async () => {
  const round = editor.drawing.entities().find(({ typeName }) => typeName === 'circle') as DbEntity
  // Makes the circle something that can be selected, but not for a block.
  vi.spyOn(round, 'canSelect').mockImplementation((mode) => mode !== 'block')
  const text = vi.spyOn(editor.intl, 'formatMessage')
  // Searching the JSON finds the key whether the id is a text or an object that holds it.
  const counted = () => text.mock.calls.filter(([id]) => JSON.stringify(id).includes('noun.entityNotSupported')).length
  await start('quickCreateBlock')
  editor.click(130, 100)
  // The top of the circle: its centre is at y 200 and its radius is 20.
  editor.click(150, 180)
  editor.key('Enter')
  expect([counted(), editor.activeCmd.jig.question.key]).toEqual([1, 'entities'])
  expect(editor.inputViewController.history.at(-1)).toContain('noun.entityNotSupported')
  // With Shift held, a click takes the circle out of the selection again.
  editor.key('Shift')
  editor.click(150, 180)
  editor.keyUp('Shift')
  editor.key('Enter')
  expect(editor.activeCmd.jig.question.key).toBe('basePoint')
  editor.cancelCmd()

  // This time the selection exists before the command starts. The circle is counted once more and
  // dropped at once, which leaves the line as the answer.
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  await start('quickCreateBlock')
  expect([counted(), editor.activeCmd.jig.answers.entities]).toEqual([2, [editor.drawing.entities()[0]]])
})

test('a panel answers some of the questions, and leaves others to the drawing', async () => {
  let answer: (data: object, type: 'confirm' | 'closed') => void = () => undefined
  // Keeps the callback, so that the test decides when the panel answers.
  const showModal = (_inputs: object, changed: typeof answer) => {
    answer = changed
  }
  editor.externalUI = [{ cmd: 'createBlock', externalUI: { showModal } }]
  await start('createBlock')
  const options = { blockName: 'Beam', basePoint: { x: 0, y: 0 }, setSelectionOnJig: true, actionAfterCreation: 'add' }
  answer(options, 'confirm')
  // Closing comes after confirming and must not end the command, which still waits for the
  // objects.
  answer({}, 'closed')
  editor.click(130, 100)
  editor.key('Enter')
  await editor.settled()
  // From the base point (0, 0) the line keeps its x of 100. With "add" the block is only stored:
  // nothing is inserted, and both objects stay.
  expect([named('Beam').entities()[0].attrs.x1, references(), editor.drawing.entities().length]).toEqual([100, [], 2])
})

test('a name that is taken gives the block its new content only when the user says so', async () => {
  await beam()
  editor.store('annotation', 3, { name: 'SIZE', format: 'HEB 200', position: { x: 150, y: 230 } })
  // Selects the objects beforehand, so the name and the base point are the only questions left.
  // The small "beam" has to meet the existing "Beam".
  const again = async () => {
    const isMeant = ({ typeName }: DbEntity) => typeName === 'circle' || typeName === 'annotation'
    editor.drawing.selectSet.addEntities(editor.drawing.entities().filter(isMeant))
    await start('createBlock')
    editor.type('beam')
    editor.click(150, 200)
    await vi.waitFor(() => expect(editor.activeCmd).toBeUndefined())
    await editor.settled()
  }
  let back = answering()
  await again()
  back()
  expect(
    named('Beam')
      .entities()
      .map(({ typeName }) => typeName),
  ).toEqual(['line'])
  back = answering('cmd.createBlock.redefine')
  await again()
  // Beside the first insertion there is now one in place of the circle and the annotation.
  await vi.waitFor(() => expect(references()).toHaveLength(2))
  back()
  expect(
    named('Beam')
      .entities()
      .map(({ typeName }) => typeName),
  ).toEqual(['circle', 'annotation'])
  expect(references().every((reference) => reference.extract() === named('Beam'))).toBe(true)
  // The new attribute is seen where the block was before, and where it was made.
  expect(references().map(({ attrs }) => attrs.edit)).toEqual([{ SIZE: 'HEB 200' }, { SIZE: 'HEB 200' }])
})

test('a block is inserted by its name, turned and scaled', async () => {
  await beam()
  await start('insertBlock')
  editor.type('beam')
  editor.type('R')
  editor.type('90')
  editor.type('S')
  // Zero is no scale, so the question stays open, and the 2 after it counts in both directions.
  editor.type('0')
  editor.type('2')
  editor.click(500, 300)
  await editor.settled()
  expect(references()[1].attrs).toMatchObject({ position: { x: 500, y: 300 }, sx: 2, sy: 2, rotate: 90 })
})

test('in a turned coordinate system a block is made and inserted level', async () => {
  // The same quarter turn twice, in radians and in degrees.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  const reference = await beam()
  const drawn = reference.bbox()
  // The base point here is the line's end at (200, 100). Turned by 90 degrees, the stored (0, 100)
  // becomes (-100, 0), which leads back to the start at (100, 100). Adding 0 below turns -0 into
  // 0, because `toEqual` tells them apart.
  const [{ attrs }] = named('Beam').entities()
  // What lies level stands upright there, on its lower end.
  expect([attrs.x1, attrs.y1, attrs.x2, attrs.y2].map((n) => Math.round(n) + 0)).toEqual([0, 100, 0, 0])
  // The turn of the insertion undoes that of the content: on the drawing the line is still 100
  // wide.
  expect([reference.attrs.rotate, Math.round(drawn.maxX - drawn.minX)]).toEqual([90, 100])
  await start('insertBlock')
  editor.type('beam')
  editor.click(500, 300)
  await editor.settled()
  expect(references()[1].attrs.rotate).toBe(90)
})

describe('renaming', () => {
  test('reaches all insertions, and takes no name twice', async () => {
    const reference = await beam()
    editor.drawing.selectSet.addEntities([reference])
    await start('renameBlock')
    // Its own name is no other block's, whatever the case.
    editor.type('BEAM')
    await editor.settled()
    expect(reference.extract().attrs.name).toBe('BEAM')
    editor.drawing.selectSet.addEntities([reference])
    await start('renameBlock')
    // "CO" switches to giving this insertion a block of its own, for which even the present name
    // is taken. A second "CO" switches back, so "Girder" renames the block itself and "BEAM" is
    // gone.
    editor.type('CO')
    editor.type('beam')
    expect(editor.inputViewController.hint).toBe('tips.block.nameTaken')
    editor.type('CO')
    editor.type('Girder')
    await editor.settled()
    expect([named('Girder') === reference.extract(), named('BEAM')]).toEqual([true, undefined])
  })

  test('of one insertion leaves the others their block', async () => {
    const reference = await beam()
    const other = editor.store('blockReference', 9, { extractId: named('Beam').selId, position: { x: 0, y: 0 } })
    const annos = [{ typeName: 'text', name: 'SIZE', format: 'HEB 200', x: 0, y: 0, direction: 0, fontSize: 5 }]
    // Gives the block an attribute, to see that the copy made for one insertion takes it along.
    named('Beam').replaceAttrs({ ...named('Beam').attrs, annos })
    editor.drawing.selectSet.addEntities([reference])
    await start('renameBlock')
    editor.type('CO')
    editor.type('Girder')
    await editor.settled()
    expect([reference, other as DbBlockReference].map((one) => one.extract().attrs.name)).toEqual(['Girder', 'Beam'])
    expect(reference.definitionEntities()).toHaveLength(1)
    expect((reference.extract() as DbExtract).fields).toMatchObject([{ name: 'SIZE' }])
  })
})

describe('clipping', () => {
  test('by two corners; what is no block leaves the selection', async () => {
    const reference = await beam()
    // The circle is selected too, but only the insertion can be clipped.
    editor.drawing.selectSet.addEntities(editor.drawing.entities())
    await start('clipBlock')
    editor.click(90, 90)
    editor.click(150, 110)
    await editor.settled()
    expect(reference.attrs).toMatchObject({ boundaryType: 'rect', filterInverted: false })
    // The box is that of the clip, not the 100 to 200 that the line spans.
    expect(reference.bbox()).toEqual({ minX: 90, minY: 90, maxX: 150, maxY: 110 })
  })

  test('by a polygon, which must not cross itself', async () => {
    const reference = await beam()
    editor.drawing.selectSet.addEntities([reference])
    await start('clipBlock')
    editor.type('I')
    editor.type('P')
    // In this order the first and the third edge cross at (120, 100).
    const corners = [
      [90, 90],
      [150, 110],
      [150, 90],
      [90, 110],
    ]
    for (const [x, y] of corners) editor.click(x, y)
    editor.key('Enter')
    expect(editor.inputViewController.hint).toBe('tips.clip.crossing')
    // Takes back only the last corner while the command goes on. Three corners make a triangle,
    // which can't cross itself, so the next Enter is accepted.
    await editor.undo()
    editor.key('Enter')
    await editor.settled()
    expect(reference.attrs.boundary).toEqual(corners.slice(0, 3).map(([x, y]) => ({ x, y })))
    expect(reference.attrs).toMatchObject({ boundaryType: 'polygon', filterInverted: true })
  })
})
