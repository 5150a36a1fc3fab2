/*
 * Checks how a lift is fitted into a shaft, first through the geometry functions and then through
 * the whole command. The geometry cases share one shaft of 2000 by 2000 with its front facing
 * down. The last test draws four walls and an existing door, clicks through the command with two
 * wrong clicks on the way, and undoes the result.
 */
import { expect, test, vi } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { ApiService } from '#database/api/apiService.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import elevators from '../../objects/elevator/feature.ts'
import { defaultElevator } from '../../objects/elevator/geoElevator.ts'
import openings from '../../objects/opening/feature.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import drawing from './feature.ts'
import { carIn, isShaftLargeEnough, shaftBetween, sideTowards } from './shaft.ts'

const p = (x: number, y: number) => ({ x, y })
const DOWN = p(0, -1)
const shaft = shaftBetween(p(0, 0), p(2000, 2000), p(1, 0))

// The first shaft passes although it is 300 less deep than the car; the second is deeper than the
// car but fails, being 20 too narrow.
test.each([
  [[2000, 2000], true],
  [[1980, 2500], false],
] as const)('a shaft of %s takes a car of 2000 by 2300: %s', (size, expected) => {
  expect(isShaftLargeEnough(size, { elevatorWidth: 2000, elevatorDepth: 2300 })).toBe(expected)
})

test.each([
  // 50 in front of the car; 100 on both sides of car and counterweight.
  { at: p(1000, 1900), side: 'back', position: p(1000, 750), gap: 50, depth: 150 },
  { at: p(1900, 900), side: 'right', position: p(900, 750), gap: 50, depth: 150 },
  { at: p(-500, 1000), side: 'left', position: p(1100, 750), gap: 50, depth: 150 },
] as const)('the counterweight on the $side', ({ at, side, position, gap, depth }) => {
  // The point may lie outside the shaft: (-500, 1000) still means the left side.
  expect(sideTowards(shaft, DOWN, at)).toBe(side)
  const car = carIn(shaft, DOWN, side, defaultElevator, false)
  expect(car.position).toEqual(position)
  expect(car.customedProps).toMatchObject({ counterweightGap: gap, counterweightDepth: depth })
  const fitted = carIn(shaft, DOWN, side, defaultElevator, true).customedProps
  // Fitted, the car takes what the shaft leaves. Along the counterweight's direction that is 2000
  // - 50 gap - 150 counterweight - 100 clearance = 1700, and across it 2000 - 100 = 1900.
  expect([fitted.elevatorWidth, fitted.elevatorDepth]).toEqual(side === 'back' ? [1900, 1700] : [1700, 1900])
})

test.each([
  { others: 'SIZE', tag: 'DM0321' },
  { others: 'ORDER', tag: 'DM1' },
])('a lift stands in its shaft and its door in the wall, numbered as others are, as one step', async (numbers) => {
  const editor = new FakeEditor([
    ...[core, line, arc, polyline, hatch, text, block, symbol],
    ...[shared, walls, openings, elevators, drawing],
  ])
  const DOOR = 's:1:00000000000000000000000000000001'
  editor.drawing.addSymbol(DOOR, { id: DOOR, description: '中分双扇电梯门', nestedEntities: [] })
  // The list of door symbols comes from this stub, so the test makes no request; its single id is
  // the symbol added above.
  vi.spyOn(ApiService.instance, 'getSymbolIdsByType').mockResolvedValue([DOOR])
  await commitChanges(editor as never, 'test', [], (transaction) => {
    const numberSettingParams = { prefixStr: 'M', numberOrder: numbers.others }
    const props = { name: 'door', isAutoTag: true, numberSettingParams }
    // Created before the lift's door, which is why it comes first when both are read back. Its
    // numbering order is the one the new door is expected to follow.
    transaction.newEntity('customDoorWindow', { position: p(5000, 0), customedProps: props })
    const corners = [p(100, 100), p(900, 100), p(900, 900), p(100, 900)]
    // The remainder closes the ring: the fourth wall ends where the first begins. With 10 on
    // either side, the inner faces stand at 110 and 890.
    for (const [i, start] of corners.entries())
      transaction.newEntity('wall', {
        customedProps: { start, end: corners[(i + 1) % 4], leftWidth: 10, rightWidth: 10 },
      })
  })
  const sizes = { elevatorWidth: 600, elevatorDepth: 500, doorWidth: 300 }
  await editor.triggerCmd('createElevator', { params: sizes })
  await Promise.resolve()
  editor.click(110, 110)
  // This shaft would be 560 - 110 = 450 wide, too little for a car of 600. The next click gives
  // 780 by 780.
  editor.click(560, 890)
  expect(editor.inputViewController.hint).toBe('arch.elevator.shaftTooSmall')
  editor.click(890, 890)
  // The middle of the shaft is not beside a wall, so the command goes on asking for the door.
  editor.click(500, 500)
  expect(editor.inputViewController.hint).toBe('arch.elevator.noWallBeside')
  editor.click(900, 400)
  editor.click(300, 500)
  const [lift] = editor.drawing.getModelsByTypeName('elevator')
  const [other, door] = editor.drawing.getModelsByTypeName('customDoorWindow')
  // The door is on the right, so the car is turned by a quarter and its front stands 50 from the wall.
  expect(lift.attrs).toMatchObject({ position: p(590, 500), rotate: 90 })
  // The wall was clicked at y = 400, yet the door sits at 500, the middle of the shaft. Its sy of
  // 20 equals the wall's thickness, 10 + 10.
  expect(door.attrs).toMatchObject({ position: p(900, 500), sx: 300, sy: 20 })
  expect(door.attrs.customedProps).toMatchObject({ type: '电梯门', tag: numbers.tag })
  await editor.undo()
  await editor.settled()
  // One undo takes away both the lift and its door; the first door and the four walls stay.
  expect(editor.drawing.entities().map(({ typeName }) => typeName)).toEqual([other.typeName, ...Array(4).fill('wall')])
})
