/*
 * Runs the commands for rooms, suites, storeys, tables and hatch holes in a fake editor and checks
 * what they leave in the drawing. Before each test a new editor gets the same five walls, which
 * enclose two rooms side by side. Clicks and keys drive the commands, and the results are read
 * back from the stored records. Within a test the steps build on each other, so their order
 * matters: suites and storeys need the rooms made before them.
 */
import { beforeEach, expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arc from '#database/entities/arc/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import table from '#database/entities/table/feature.ts'
import text from '#database/entities/text/feature.ts'
import { lineItem, transformItems } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import areaLines from '../../objects/spaces/areaLine/feature.ts'
import spaces from '../../objects/spaces/feature.ts'
import type { DbRoom } from '../../objects/spaces/room.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import lines from './areaLines/feature.ts'
import commands from './feature.ts'
import { spaceRows } from './table/spaceRows.ts'

const p = (x: number, y: number) => ({ x, y })

let editor: FakeEditor
/**
 * Reads the drawing at each call, so a result kept from before a command does not show what the
 * command changed.
 */
const records = (typeName: string) =>
  editor.drawing.getModelsByTypeName(typeName).map(({ attrs }) => attrs.customedProps)

/** Two rooms of 400 by 400 along their axes, with walls of 20. */
beforeEach(async () => {
  const entities = [core, line, arc, polyline, hatch, text, multiText, block, table]
  editor = new FakeEditor([...entities, rect, circle, shared, walls, spaces, areaLines, commands, lines])
  const corners = [p(100, 100), p(900, 100), p(900, 500), p(100, 500)]
  // The modulo leads the last corner back to the first, which closes the outer ring. The fifth
  // side, at x = 500, parts the two rooms.
  const sides = [...corners.map((start, i) => [start, corners[(i + 1) % 4]]), [p(500, 100), p(500, 500)]]
  await commitChanges(editor as never, 'test', [], (transaction) => {
    for (const [start, end] of sides)
      transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10 } })
  })
})

test('rooms become suites and storeys', async () => {
  // Made in another drawing.
  lastUsed.set('params.createSuite', { name: 'kind.suite 7' })
  // Both remembered names end in 7, yet the first suite and storey below are expected to be number
  // 1: counting goes by this drawing.
  lastUsed.set('params.createFloor', { name: 'kind.floor 7', floorNum: 7 })
  await editor.triggerCmd('createRoom')
  editor.click(300, 300)
  // A second click into the same space adds no room. Three clicks leave two records.
  editor.click(300, 300)
  editor.click(700, 300)
  // Between the wall faces a room measures 400 - 10 - 10 = 380 each way, and 380 * 380 = 144,400.
  expect(records('room').map(({ number, area }) => [number, Math.round(area)])).toEqual([
    [1001, 144_400],
    [1002, 144_400],
  ])
  await editor.triggerCmd('createSuite')
  editor.click(300, 200)
  editor.key('Enter')
  // It has its suite already.
  editor.click(300, 200)
  editor.key('Enter')
  expect(records('suite').map(({ name, roomsIds, area }) => [name, roomsIds.length, Math.round(area)])).toEqual([
    ['kind.suite 1', 1, 144_400],
  ])
  await editor.triggerCmd('createFloor')
  editor.click(300, 200)
  editor.click(700, 200)
  editor.key('Enter')
  const [floor] = records('floor')
  expect([floor.name, floor.floorNum]).toEqual(['kind.floor 1', 1])
  // To the outer faces: 820 by 420.
  expect([floor.suiteId, floor.roomsIds].map((ids) => ids.length)).toEqual([1, 1])
  // The first area is the sum of the rooms, 2 * 144,400 = 288,800; the second is that of the
  // outline, 820 * 420 = 344,400.
  expect([floor.area, floor.floorArea].map(Math.round)).toEqual([288_800, 344_400])
  // The outline of a storey stays off the paper.
  const printed = ['suite', 'floor'].map((type) => editor.drawing.getModelsByTypeName(type)[0] as DbEntity)
  expect(printed.map(({ layer }) => layer?.printing)).toEqual([true, false])
})

test('a space with two names counts once in the total of a table', async () => {
  await editor.triggerCmd('createRoom')
  editor.click(300, 300)
  editor.click(700, 300)
  const rows = () =>
    spaceRows(editor.drawing, editor.drawing.getModelsByTypeName('room') as DbRoom[], {
      headings: { floor: '', suite: '', number: '', room: '', area: '' },
      total: '',
    }).rows.map((row) => row.at(-1))
  // The first entry is the empty heading. The total adds the rounded values of the rows, 0.14 +
  // 0.14; the exact areas would come to 0.2888 and show 0.29.
  expect(rows()).toEqual(['', '0.14', '0.14', '0.28'])
  // No other wall starts at x = 500, so this finds the one between the rooms.
  const wall = editor.drawing.getModelsByTypeName('wall').find(({ attrs }) => attrs.customedProps.start.x === 500)
  await commitChanges(editor as never, 'test', [], (transaction) => transaction.destroyEntity(wall as DbEntity))
  // Both rooms now report the joined space of 780 by 380, which is 296,400 or 0.30. The total has
  // it once, not 0.60.
  expect(rows()).toEqual(['', '0.30', '0.30', '0.30'])
})

test('a room is edited in one step, and its walls close the area again', async () => {
  await editor.triggerCmd('createRoom')
  editor.click(300, 300)
  const [room] = editor.drawing.getModelsByTypeName('room')
  await editor.triggerCmd('UPDATE_ROOM', { entity: room })
  // Stands in for a message from the dialog. It only makes a preview, so the record keeps its old
  // name until Enter.
  editor.activeCmd.jig.take({ name: 'Bath', squareMetres: 0.2 })
  expect(records('room')).toMatchObject([{ name: 'kind.room' }])
  editor.key('Enter')
  expect(records('room')).toMatchObject([{ name: 'Bath', area: 200_000 }])
  // One undo brings back the name and the area together, and the area is again the one the walls
  // enclose.
  await editor.commitUndo()
  expect(records('room').map(({ name, area }) => [name, Math.round(area)])).toEqual([['kind.room', 144_400]])
})

test('holes are cut out of a hatch and filled again', async () => {
  const square = (x: number, size: number) => {
    const corners = [p(x, 600), p(x + size, 600), p(x + size, 600 + size), p(x, 600 + size)]
    return { dataArray: corners.flatMap((corner, i) => lineItem(corner, corners[(i + 1) % 4])), closed: true }
  }
  const inner = square(130, 40)
  const loop = { typeName: 'polylinePlus', ...square(100, 300) }
  // Moves the small square up by 100, so that it lies at x 130 to 170 and y 700 to 740, well
  // inside the hatch.
  const moved = inner.dataArray.map((item) => transformItems([item], { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 100 })[0])
  editor.store('hatch', 50, { pathGraphics: JSON.stringify([[loop]]), patternName: 'SOLID', solidFill: true })
  editor.store('polylinePlus', 51, { dataArray: moved, closed: true })
  // Reaches from x = 390 to 430, while the hatch ends at x = 400.
  editor.store('polylinePlus', 52, square(390, 40))
  editor.store('rect', 53, { x: 200, y: 750, width: 30, height: 30, angle: 0 })
  editor.store('circle', 54, { cx: 330, cy: 750, radius: 20 })
  const area = () => Math.round((editor.drawing.getModelsByTypeName('hatch')[0] as DbHatch).getArea())
  await editor.triggerCmd('addHole')
  // The first click picks the hatch at a spot clear of the other shapes; the later ones pick the
  // holes.
  editor.click(300, 850)
  // One that crosses the border is no hole.
  editor.click(430, 620)
  editor.click(130, 720)
  editor.key('Enter')
  // The hatch is 300 by 300 and the accepted square 40 by 40. The crossing one takes nothing away.
  expect(area()).toBe(90_000 - 1600)
  await editor.triggerCmd('addHole')
  editor.click(300, 850)
  editor.click(200, 740)
  editor.click(350, 750)
  editor.key('Enter')
  // The rectangle takes 30 * 30 = 900 and the circle of radius 20 takes 400π, about 1257.
  expect(area()).toBe(90_000 - 1600 - 900 - Math.round(400 * Math.PI))
  await editor.triggerCmd('delHole')
  // A point inside the square hole fills that one alone, which gives its 1600 back.
  editor.click(150, 720)
  expect(area()).toBe(90_000 - 900 - Math.round(400 * Math.PI))
})
