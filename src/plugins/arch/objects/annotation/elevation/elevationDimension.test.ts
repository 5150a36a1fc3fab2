/*
 * Checks the elevation mark through a fake editor: where its texts stand, how long its line is,
 * when its number follows a move, and how its content is edited and read back. Each test starts
 * with a new drawing and makes its marks through a transaction, as commands do. Most expectations
 * rest on one scale: 1000 units of height in the drawing are 1.000 in the text. Functions that
 * turn rows into text and back are also tested directly.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import writing from '#commands/draw/multiText/feature.ts'
import type { TextEditorRequest } from '#commands/draw/multiText/textEditorPort.ts'
import clone from '#commands/modify/clone/feature.ts'
import move from '#commands/modify/move/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { ExternalResult } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { setHandleDimensionType } from '../../../shared/archSettings.ts'
import shared from '../../../shared/feature.ts'
import type { DbElevationDimension } from './elevationDimension.ts'
import walls from '../../wall/feature.ts'
import feature from './feature.ts'
import { GeoElevationDimension } from './geoElevationDimension.ts'
import { contentsOf, getElevationData, rowsOf } from './values.ts'

const p = (x: number, y: number): Point => ({ x, y })

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, viewport, shared, feature, walls, move, clone, writing])
  // Texts are measured in several tests, so the drawing needs fonts with which their boxes can be
  // computed.
  editor.drawing.fontStore = tinyFonts()
})
async function make(attrs: object = {}): Promise<DbElevationDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  // The text fits the place, as y 3000 reads 3.000. Attrs come last, so an elevationContent of
  // undefined removes this default and lets the nested texts speak.
  const record = { position: p(1000, 3000), elevationContent: '3.000', fontSize: 3, ...attrs }
  const mark = t.newEntity<DbElevationDimension>('elevationDimension', record)
  await t.commit('test')
  return mark
}
const shown = (mark: DbElevationDimension) => mark.getArchTexts().map(({ customedProps }) => customedProps.content)
/**
 * Read from the flags alone. textSide finds the same words from the boxes, and comparing both
 * shows that the flags and the layout agree.
 */
const sides = ({ attrs: { backwards, upsideDown } }: DbElevationDimension) =>
  `${upsideDown ? 'below' : 'above'} ${backwards ? 'left' : 'right'}`
/** Where the letters are, seen from the point that is named. */
function textSide(mark: DbElevationDimension): string {
  // The middle of the box decides, so a text that reaches a little over the point still counts for
  // its main side.
  const { minX, maxX, minY, maxY } = mark.getMultiTexts()[0].bbox()
  const { x, y } = mark.attrs.position
  return `${(minY + maxY) / 2 > y ? 'above' : 'below'} ${(minX + maxX) / 2 > x ? 'right' : 'left'}`
}

describe('texts are where the mark is turned to', () => {
  // Drags test the borders between quadrants: 0 degrees counts as below, 90 still as right and 180
  // as above. The mirrors take one axis from each range: 45 degrees turns both flags over, 135
  // neither.
  test.each<[string, (mark: DbElevationDimension) => void, string]>([
    ['as it is made', () => {}, 'above right'],
    ['dragged to 90 degrees', (mark) => mark.modifyDimension(p(1000, 4000)), 'above right'],
    ['dragged to 180 degrees', (mark) => mark.modifyDimension(p(0, 3000)), 'above left'],
    ['dragged to 0 degrees', (mark) => mark.modifyDimension(p(2000, 3000)), 'below right'],
    ['dragged below to the left', (mark) => mark.moveGripPointsAt(1, p(0, 2000)), 'below left'],
    ['mirrored in a level line', (mark) => mark.mirror(p(0, 0), p(1, 0)), 'below right'],
    ['mirrored in an upright line', (mark) => mark.mirror(p(0, 1), p(0, 0)), 'above left'],
    ['mirrored at 45 degrees', (mark) => mark.mirror(p(0, 0), p(1, 1)), 'below left'],
    ['mirrored at 135 degrees', (mark) => mark.mirror(p(0, 0), p(-1, 1)), 'above right'],
    ['turned upside down', (mark) => mark.rotate(Math.PI), 'below left'],
  ])('%s', async (_, change, expected) => {
    const mark = await make()
    change(mark)
    // A remainder of 0 shows that the letters stay upright, even after half a turn.
    expect([sides(mark), textSide(mark), mark.getArchTexts()[0].attrs.rotate % 360]).toEqual([expected, expected, 0])
  })
})

test('its line is as long as what stands on it, and longer when it is dragged', async () => {
  const mark = await make({ floorContent: '2F' })
  // Grip 2 is the far end of the line, and the mark stands at x 1000.
  const reach = () => mark.getGripPoints()[2].x - 1000
  const [elevation, floor] = mark.getMultiTexts().map((text) => text.bbox())
  expect(floor.minX).toBeGreaterThan(elevation.maxX)
  expect(reach()).toBeCloseTo(floor.maxX - 1000)
  const before = reach()
  // The y of 9999 must have no effect, since the end moves along the line alone.
  mark.moveGripPointsAt(2, p(1000 + before + 500, 9999))
  expect(reach()).toBeCloseTo(before + 500)
  // The storey text goes along to the new end of the line.
  expect(mark.getMultiTexts()[1].bbox().maxX - 1000).toBeCloseTo(before + 500)
  // A point behind the base point, at 100 units on the wrong side, is ignored and the length
  // stays.
  mark.moveGripPointsAt(2, p(900, 3000))
  expect(reach()).toBeCloseTo(before + 500)
})

test('a moved mark tells its new height, unless marks stay as they were written', async () => {
  const mark = await make()
  // From y 3000 to 4500, so the text gains 1.500. The move sideways does not count.
  mark.translate(p(500, 1500))
  expect(shown(mark)).toEqual(['4.500'])
  mark.moveGripPointsAt(0, p(0, 0))
  expect(shown(mark)).toEqual(['±0.000'])
  // With static marks the same kind of move leaves the text alone.
  setHandleDimensionType(editor.drawing, 'STATIC_DIMENSION')
  mark.translate(p(0, 1500))
  expect(shown(mark)).toEqual(['±0.000'])
  setHandleDimensionType(editor.drawing, 'DYNAMIC_DIMENSION')
  // The setting is dynamic again here, so it is the content that prevents a change: several
  // storeys, or a text that is no number.
  for (const elevationContent of ['6.000\n3.000', 'FL']) {
    const other = await make({ elevationContent })
    other.translate(p(0, 1500))
    expect(shown(other)).toEqual([elevationContent])
  }
})

test('in a plan there are no heights: among walls a mark keeps what it says, moved or copied', async () => {
  const mark = await make()
  const t = new BatchRequestTransaction(editor.drawing)
  const wall = t.newEntity('wall', { customedProps: { start: p(0, 0), end: p(5000, 0) } })
  await t.commit('test')
  const contents = () =>
    editor.drawing
      .entities()
      .flatMap((one) => (one.typeName === mark.typeName ? shown(one as DbElevationDimension) : []))
  // The wall is selected together with the mark, which makes this a move within a plan. 24 metres
  // would otherwise show in the number.
  for (const name of ['move', 'clone']) {
    editor.drawing.selectSet.addEntities([mark, wall])
    editor.triggerCmd(name)
    for (const text of ['0,0', '0,24000', '']) editor.type(text)
  }
  expect(contents()).toEqual(['3.000', '3.000'])
  editor.drawing.selectSet.addEntities([mark])
  editor.triggerCmd('move')
  for (const text of ['0,0', '0,500']) editor.type(text)
  // Alone and away from walls the moved mark counts again, by 500 units. The copy was not selected
  // and keeps its text.
  expect(contents()).toEqual(['3.500', '3.000'])

  // In a room also when it is tidied up alone.
  const [w, d] = [7000, 9000]
  // Shifted 20,000 to the left, clear of the wall above. The remainder in the loop joins the last
  // corner to the first, so the room is closed.
  const room = [p(0, 0), p(w, 0), p(w, d), p(0, d)].map((corner) => p(corner.x - 20_000, corner.y))
  const walls = new BatchRequestTransaction(editor.drawing)
  for (const [i, start] of room.entries()) walls.newEntity('wall', { customedProps: { start, end: room[(i + 1) % 4] } })
  await walls.commit('test')
  // The middle of the room: -20,000 + 3500 and 9000 / 2. Both moves that follow end inside it.
  const level = await make({ position: p(-16_500, 4500), elevationContent: '±0.000' })
  level.translate(p(0, 450))
  level.moveGripPointsAt(0, p(-16_500, 3000))
  expect(shown(level)).toEqual(['±0.000'])
})

test('a single elevation is written in place, several ones in the dialog', async () => {
  const mark = await make()
  const [text] = mark.getEditTexts()
  // Writing the same text back must change nothing in the record.
  expect(mark.getAttrsAfterChangingText({ ...text.attrs }, 0)).toEqual(mark.attrs)
  mark.replaceAttrs(mark.getAttrsAfterChangingText({ ...text.attrs, delta: deltaOf('3.3') }, 0))
  // What is typed in place stays as typed and is not filled up to 3.300.
  expect([mark.attrs.elevationContent, shown(mark)]).toEqual(['3.3', ['3.3']])
  // The lowest storey comes first, as in the dialog. One row has no floor and one has brackets of
  // its own.
  const elevationArchTableData = [
    { elevation: '0' },
    { elevation: '3', floor: '2F' },
    { elevation: '(6)', floor: '3F' },
  ]
  mark.editEntityByUIParams({ newAttrs: { fixed: 2, position: p(9, 9) }, elevationArchTableData })
  // The order is turned round, with the highest on top. Two decimals apply to the plain numbers,
  // '(6)' is kept, and the missing floor holds its line with a space.
  expect(shown(mark)).toEqual(['(6)\n3.00\n±0.00', '3F\n2F\n '])
  // The position from the dialog is dropped, and with several storeys no text is open for writing
  // in place.
  expect([mark.attrs.position, mark.getEditTexts()]).toEqual([p(1000, 3000), []])
  expect(mark.getPropertyByKey('associatedTextContent')).toBe('(6)&3F$3.00&2F$0.00&')
  expect(mark.getEditEntityAttrs().elevationArchTableData).toHaveLength(3)
})

test.each([
  ['another storey', '6.000\n3.000', '6.000\n3.000'],
  ['nothing on its last line', '3.500\n', '3.500'],
])('it takes %s while it is written in place', async (_, text, expected) => {
  const mark = await make()
  // Stands in for the text editor: it asks for a preview once and applies the text at once.
  const showModal = (request: TextEditorRequest, changed: (attrs: object, type: ExternalResult) => void) => {
    const written = { ...request.attrs, delta: deltaOf(text) }
    expect(request.updatePreview({ ...written, inEdit: true })).toBeDefined()
    changed(written, 'apply')
  }
  editor.externalUI = [{ cmd: 'any', externalUI: { showModal } }]
  editor.triggerCmd('updateMultiText', { entity: mark })
  // The change arrives after the command has returned, so the content is read when the editor has
  // settled.
  await editor.settled()
  expect(mark.attrs.elevationContent).toBe(expected)
})

test('commands get the whole record, with texts in their places', async () => {
  const attrs = (await make()).attrs
  const built = new GeoElevationDimension(attrs, editor.drawing).buildAttrs([{ elevation: '6', floor: '' }])
  // The contents are taken out so that the new mark has to read them from its nested texts.
  const { id: _id, elevationContent: _elevation, floorContent: _floor, ...record } = built
  const mark = await make({ ...record, elevationContent: undefined })
  expect(shown(mark)).toEqual(['6.000', ' '])
  expect(textSide(mark)).toBe('above right')
  const { x, y } = (built.nestedEntities ?? [])[0].position
  expect(mark.getArchTexts()[0].attrs.position).toEqual({ x, y })
})

test('rows are read as they were written', () => {
  const brackets = { fixed: 3, floorBracket: true, elevationBracket: true }
  // A row with a floor but no elevation reads as zero, and a row with neither is dropped.
  const rows = [
    { elevation: '3', floor: '2F' },
    { elevation: '', floor: '1F' },
    { elevation: '', floor: '' },
  ]
  const { elevation, floor } = contentsOf(brackets, rows)
  expect([elevation, floor]).toEqual(['(3.000)\n(±0.000)', '(2F)\n(1F)'])
  // Brackets and the sign before zero are added for show and taken off again on reading.
  expect(rowsOf(brackets, elevation, floor)).toEqual([
    { elevation: '3.000', floor: '2F' },
    { elevation: '0.000', floor: '1F' },
  ])
  // Typed in place without its brackets.
  expect(rowsOf(brackets, '3.000')).toEqual([{ elevation: '3.000', floor: '' }])
})

// Four units below the datum are -0.004. With two decimals they round to zero, and the minus sign
// goes too. A height a hair under 3000 still reads 3.000.
test.each([
  [-4, 3, '-0.004'],
  [-4, 2, '0.00'],
  [0, undefined, '0'],
  [2999.9999999, 3, '3.000'],
])('a point %d above the datum reads with %s decimals %s', (y, fixed, expected) => {
  expect(getElevationData(p(700, y), p(0, 0), fixed, editor.drawing)).toEqual([{ elevation: expected }])
})

test('a mark with a single text for elevations and storeys tells its rows, and gets two texts when it is edited', async () => {
  // Each run carries its elevation and floor as attributes, so the rows need not be guessed from
  // the joined text.
  const runs = [
    { insert: '6.000 3F\n', attributes: { elevation: '6.000', floor: '3F' } },
    { insert: '3.000 2F', attributes: { elevation: '3.000', floor: '2F' } },
  ]
  const text = { typeName: 'archText', position: p(1300, 3400), customedProps: { content: JSON.stringify(runs) } }
  const mark = await make({ elevationContent: undefined, nestedEntities: [text] })
  expect(shown(mark)).toEqual(['6.000 3F\n3.000 2F'])
  expect(mark.getPropertyByKey('associatedTextContent')).toBe('6.000&3F$3.000&2F')
  mark.translate(p(0, 500))
  // A move does not split the text. Writing the rows back from the dialog does.
  expect(shown(mark)).toHaveLength(1)
  const { elevationArchTableData } = mark.getEditEntityAttrs()
  mark.editEntityByUIParams({ newAttrs: {}, elevationArchTableData })
  expect(shown(mark)).toEqual(['6.000\n3.000', '3F\n2F'])
})
