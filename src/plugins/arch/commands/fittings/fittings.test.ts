import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import commands from './feature.ts'
import { ArrangeType, scalesOf } from './fittingParams.ts'
import { sideBySide, spreadEvenly, standingAt } from './wallSide.ts'

const box = { minX: 0, minY: -450, maxX: 600, maxY: 50 }

test('as many fittings as have room share a wall, or stand side by side up to the pointer', () => {
  expect(spreadEvenly(2000, 600)).toEqual([1, 3, 5].map((sixth) => (sixth * 2000) / 6))
  expect(spreadEvenly(500, 600)).toEqual([])
  expect(sideBySide(2000, 600, 1300)).toEqual([300, 900])
  expect(sideBySide(2000, 600, 9000)).toHaveLength(3)
})

test('the middle of the back stands at the wall, wherever the symbol has its origin', () => {
  const size = scalesOf({ arrangeType: 1, id: '', cleanerLength: 500, cleanerWidth: 500 }, box)
  expect([size.sx, size.sy]).toEqual([0.83, 1])
  // The wall is on the left, the room to the right of it.
  const side = { start: { x: 1000, y: 0 }, way: { x: 0, y: 1 }, into: { x: 1, y: 0 }, length: 3000 }
  const { position, rotate } = standingAt(side, 700, size)
  expect(rotate).toBeCloseTo(90)
  expect([position.x, position.y]).toEqual([expect.closeTo(1050), expect.closeTo(700 - 300 * 0.83)])
})

test('a second click on the wall fills only the gaps of its row, and a locked wall serves as well', async () => {
  const editor = new FakeEditor([core, line, block, symbol, shared, walls, commands])
  const id = `s:1:${'0'.repeat(32)}`
  const nestedEntities = [{ typeName: 'line', x1: 0, y1: -50, x2: 100, y2: 0 }]
  editor.drawing.addSymbol(id, { id, nestedEntities })
  const props = { start: { x: 100, y: 500 }, end: { x: 500, y: 500 }, leftWidth: 10, rightWidth: 10 }
  editor.store('wall', 1, { customedProps: props }).setLocked(true)
  const params = { id, arrangeType: ArrangeType.EVENLY, cleanerLength: 100, cleanerWidth: 50 }
  await editor.triggerCmd('arrangeBathFitting', { params })
  const places = () =>
    editor.drawing.getModelsByTypeName('blockReference').map(({ attrs }) => Math.round(attrs.position.x))
  editor.click(300, 508)
  const row = places()
  expect(row).toHaveLength(4)
  editor.click(200, 508)
  expect([places(), editor.inputViewController.hint]).toEqual([row, 'arch.fittings.isThere'])
  // The other side has room for as many.
  editor.click(200, 492)
  expect(places()).toHaveLength(8)
})
