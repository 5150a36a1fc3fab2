import { beforeEach, describe, expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import openings from '../../objects/opening/feature.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import walls from '../../objects/wall/feature.ts'
import type { DbWall } from '../../objects/wall/wall.ts'
import shared from '../../shared/feature.ts'
import { InsertMode } from '../../shared/openingKinds.ts'
import drawing from './feature.ts'
import type { OpeningSettings } from './openingSettings.ts'
import { besideAxis, besideEnd, inCells, withGaps } from './places.ts'

const DOOR = 's:1:00000000000000000000000000000001'
const WINDOW = 's:1:00000000000000000000000000000002'
const p = (x: number, y: number) => ({ x, y })
const ports = [
  { position: p(-0.5, 0), connAngle: 180 },
  { position: p(0.5, 0), connAngle: 0 },
]
const leaf = { typeName: 'line', x1: -0.5, y1: 0, x2: -0.5, y2: 1 }

let editor: FakeEditor
const wall = (start: { x: number; y: number }, end: { x: number; y: number }, more = {}) =>
  commitChanges(editor as never, 'test', [], (transaction) => {
    transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10, ...more } })
    transaction.updateConnectedModels()
  })
const draw = (settings: Partial<OpeningSettings> = {}) =>
  editor.triggerCmd('drawDoorWindow', {
    params: {
      ...{ kind: 'door', doorSymbol: DOOR, windowSymbol: WINDOW, doorWidth: 90, windowWidth: 100, holeWidth: 100 },
      ...{ insertMode: InsertMode.FreeInsert, ...settings },
    },
  })
const stored = () => editor.drawing.getModelsByTypeName('customDoorWindow') as DbCustomDoorWindow[]
const places = () => stored().map(({ attrs: { position } }) => [position.x, position.y].map(Math.round))

beforeEach(async () => {
  const entities = [core, line, arc, polyline, hatch, text, annotation, multiText, block, symbol]
  editor = new FakeEditor([...entities, shared, walls, openings, drawing])
  editor.drawing.addSymbol(DOOR, { id: DOOR, ports, description: '单扇平开门', nestedEntities: [leaf] })
  editor.drawing.addSymbol(WINDOW, { id: WINDOW, ports, nestedEntities: [leaf] })
  await wall(p(100, 500), p(1000, 500))
})

test.each([
  ['equal cells', inCells({ from: 0, to: 3000 }, 3), [500, 1500, 2500]],
  ['equal gaps', withGaps({ from: 0, to: 3000 }, 3, 900), [525, 1500, 2475]],
  ['half way between two ends', [besideEnd({ from: 0, to: 3000 }, 1500, 100, 900)], [2450]],
  ['half way between two axes', [besideAxis({ from: 0, to: 3000 }, 1500, 100, 900)], [550]],
  ['half way in a round wall', [besideAxis({ from: 0, to: 3000 }, 1500, 100, 900, true)], [2450]],
])('%s', (_name, found, expected) => expect(found).toEqual(expected))

describe('doors and windows', () => {
  test('stand in their wall as they hung at the pointer; Shift turns the hinge, and each is a step', async () => {
    await draw()
    editor.click(300, 508)
    editor.keyUp('Shift')
    editor.click(600, 492)
    const [first, second] = stored()
    expect(places()).toEqual([
      [300, 500],
      [600, 500],
    ])
    expect([first, second].map(({ attrs: { rotate, sx } }) => [rotate, sx])).toEqual([
      [0, 90],
      [180, -90],
    ])
    expect(first.customedProps).toMatchObject({ tag: 'M0121', name: 'door', isAutoTag: true })
    expect(first.getTagText()?.customedProps.content).toBe('M0121')
    const [host] = editor.drawing.getModelsByTypeName('wall') as DbWall[]
    expect(host.partners()).toEqual([first, second])
    await editor.undo()
    await editor.settled()
    expect(places()).toEqual([[300, 500]])
    editor.key('Escape')
    expect(places()).toEqual([[300, 500]])
  })

  test('what has no room is not placed, and the prompt says why', async () => {
    await draw({ kind: 'hole' })
    editor.click(500, 500)
    editor.click(560, 500)
    expect(editor.inputViewController.hint).toBe('arch.opening.noRoom')
    editor.click(500, 800)
    expect(editor.inputViewController.hint).toBe('arch.opening.noWall')
    expect(places()).toEqual([[500, 500]])
  })

  test.each([
    { insertMode: InsertMode.StackWidthInsert, distance: 50, expected: [[200, 500]] },
    { insertMode: InsertMode.FullInsert, expected: [[550, 500]] },
  ])('$insertMode', async ({ expected, ...settings }) => {
    await draw({ kind: 'window', ...settings })
    editor.click(220, 500)
    expect(places()).toEqual(expected)
    const isFull = settings.insertMode === InsertMode.FullInsert
    expect(stored()[0].attrs).toMatchObject({ sx: isFull ? 900 : 100, sy: 20 })
  })

  test('several are spread evenly; a count that is too large is lowered', async () => {
    await draw({ kind: 'window', insertMode: InsertMode.WallEquallyInsert, count: 20 })
    editor.click(500, 500)
    expect(editor.inputViewController.hint).toBe('arch.doorWindow.countExceed')
    expect(editor.activeCmd.jig.params.count).toBe(9)
    editor.type('3')
    expect(places()).toEqual([])
    editor.key('Enter')
    expect(places()).toEqual([
      [300, 500],
      [550, 500],
      [800, 500],
    ])
  })

  test('a typed length counts from the end of the free stretch', async () => {
    await draw()
    editor.move(500, 500)
    editor.type('200')
    expect(places()).toEqual([[345, 500]])
  })

  test('a number of another kind of door is asked for', async () => {
    await draw()
    editor.click(300, 500)
    const OTHER = DOOR.replace(/1$/, '3')
    editor.drawing.addSymbol(OTHER, { id: OTHER, ports, nestedEntities: [leaf] })
    editor.activeCmd.jig.changeParams({ doorSymbol: OTHER })
    editor.click(700, 500)
    expect(places()).toHaveLength(1)
    editor.type('M9')
    expect(stored()[1].customedProps).toMatchObject({ tag: 'M9', isAutoTag: false })
  })
})
