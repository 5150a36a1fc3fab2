/*
 * Builds a small drawing in a fake editor and checks what the area check says about it. One
 * transaction adds a walled corridor with two doors, two texts, a lift and a stair; then
 * identifyArea turns the entities into prompts, and getAreaType names the kind of area. Prompts
 * are compared as whole strings, so wording, spacing, decimals and order all count.
 */
import { expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import elevator from '../../objects/elevator/feature.ts'
import openings from '../../objects/opening/feature.ts'
import stairs from '../../objects/stairs/doubleRun/feature.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import { getAreaType } from './areas.ts'
import { identifyArea } from './rules.ts'

const DOOR = 's:1:00000000000000000000000000000001'
const p = (x: number, y: number) => ({ x, y })

test('texts tell what a space among walls is for; lifts and stairs tell their sizes', async () => {
  const entities = [core, line, arc, hatch, text, multiText, block, symbol]
  const editor = new FakeEditor([...entities, shared, walls, openings, elevator, stairs])
  const { drawing } = editor
  const ports = [
    { position: p(-0.5, 0), connAngle: 180 },
    { position: p(0.5, 0), connAngle: 0 },
  ]
  // The doors below refer to this symbol by its id, so it is there before them. An sx of 1000
  // brings its ports, half a unit either side of the middle, 1000 apart, which is the door width.
  drawing.addSymbol(DOOR, { id: DOOR, ports, nestedEntities: [] })
  // A corridor of 10 by 3 metres between walls of 200.
  const corners = [p(0, 0), p(10_200, 0), p(10_200, 3200), p(0, 3200)]
  await commitChanges(editor as never, 'test', [], (transaction) => {
    // The modulo closes the ring: the fourth wall runs from (0, 3200) back to (0, 0). Side 0 lies
    // along y = 0 and side 2 along y = 3200, where the doors are put.
    const sides = corners.map((start, i) =>
      transaction.newEntity('wall', {
        customedProps: { start, end: corners[(i + 1) % 4], leftWidth: 100, rightWidth: 100 },
      }),
    )
    const door = (position: object, wallId: string, type: string) =>
      transaction.newEntity('customDoorWindow', {
        ...{ position, symbolId: DOOR, sx: 1000, sy: 1000 },
        customedProps: { name: 'door', type, width: 1000, wallId },
      })
    door(p(1100, 0), sides[0].selId, '普通门')
    // Nobody escapes through a lift.
    door(p(9000, 3200), sides[2].selId, '电梯门')
    const words = (at: object, content: string) =>
      transaction.newEntity('multiText', { position: at, fontSize: 300, delta: deltaOf(content) })
    words(p(5000, 1500), '走道')
    // At y = 9000 this text is outside the walls, which end at 3200, and it leaves no trace in the
    // expected prompts.
    words(p(5000, 9000), '办公室')
    // Only the door width is given; the expected 1.60 and 1.40 metres are not set here.
    transaction.newEntity('elevator', { position: p(9000, 5000), customedProps: { doorWidth: 1100 } })
    transaction.newEntity('doubleRunStair', {
      position: p(20_000, 0),
      customedProps: { stepWidth: 260, stepHeight: 150, stepSum: 20 },
    })
  })
  const { items, name } = identifyArea(drawing, drawing.entities(), 1)
  expect(name).toBe('区块: 1')
  expect(items.map(({ prompt }) => prompt)).toEqual([
    // To the farthest corner: 9 metres along and 3 across.
    '区域类型: 疏散距离, 最远点至疏散门的疏散距离: 9.49 米',
    '电梯轿厢宽度: 1.60 米, 轿厢深度: 1.40 米, 电梯门宽度: 1.10 米',
    '踏步宽度: 0.26 米, 踏步高度: 0.15米, 踏步数量: 20',
  ])
  expect(items[2].point).toEqual(p(20_000, 0))
  // What counts is the list that is passed, not what the drawing holds.
  expect(identifyArea(drawing, [], 1).items).toEqual([])
  // With a corridor and a stair in one list the corridor decides; the stair alone gives the other
  // kind.
  expect(getAreaType(drawing.entities())).toBe('疏散距离')
  expect(getAreaType(drawing.getModelsByTypeName('doubleRunStair') as never)).toBe('楼梯间')
})
