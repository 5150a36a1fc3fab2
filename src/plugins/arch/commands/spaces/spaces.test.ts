import { beforeEach, expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import table from '#database/entities/table/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import areaLines from '../../objects/spaces/areaLine/feature.ts'
import spaces from '../../objects/spaces/feature.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import commands from './feature.ts'

const p = (x: number, y: number) => ({ x, y })

let editor: FakeEditor
const records = (typeName: string) =>
  editor.drawing.getModelsByTypeName(typeName).map(({ attrs }) => attrs.customedProps)

/** Two rooms of 400 by 400 along their axes, with walls of 20. */
beforeEach(async () => {
  const entities = [core, line, arc, polyline, hatch, text, multiText, block, table]
  editor = new FakeEditor([...entities, shared, walls, spaces, areaLines, commands])
  const corners = [p(100, 100), p(900, 100), p(900, 500), p(100, 500)]
  const sides = [...corners.map((start, i) => [start, corners[(i + 1) % 4]]), [p(500, 100), p(500, 500)]]
  await commitChanges(editor as never, 'test', [], (transaction) => {
    for (const [start, end] of sides)
      transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10 } })
    transaction.updateConnectedModels()
  })
})

test('rooms become suites and storeys', async () => {
  await editor.triggerCmd('createRoom')
  editor.click(300, 300)
  editor.click(300, 300)
  editor.click(700, 300)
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
  // To the outer faces: 820 by 420.
  expect([floor.suiteId, floor.roomsIds].map((ids) => ids.length)).toEqual([1, 1])
  expect([floor.area, floor.floorArea].map(Math.round)).toEqual([288_800, 344_400])
})
