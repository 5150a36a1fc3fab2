/*
 * Runs the list command in a fake editor, once with a panel and otherwise with the command line as
 * its output. A line of known length and an arc of known angles give values that can be worked out
 * by hand.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import arcClass from '#database/entities/arc/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import type { ExternalResult } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { ListEntry } from './entries.ts'
import list from './feature.ts'

let editor: FakeEditor
beforeEach(async () => {
  // The command is loaded beforehand, because the tests trigger it without waiting and look at the
  // outcome at once.
  for (const { cmd } of list.commands ?? []) if ('load' in cmd) await cmd.load()
  editor = new FakeEditor([arcClass, lineClass, list])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 400, y2: 100, color: '1' })
})

test('what is picked is listed until the list is closed', () => {
  const shown: ListEntry[][] = []
  let close: (data: unknown, result: ExternalResult) => void = () => undefined
  const showModal = ({ data }: { data?: ListEntry[] }, answer: typeof close) => {
    if (data) shown.push(data)
    close = answer
  }
  // Must be in place before the command starts, which looks for its panel first of all.
  editor.externalUI = [{ cmd: 'liList', externalUI: { showModal: showModal as never } }]
  editor.triggerCmd('liList')
  editor.click(200, 100)
  editor.key('Enter')
  const values = Object.fromEntries(shown[0].map(({ label, value }) => [label, value]))
  expect(values).toMatchObject({ 'noun.layer': '0', 'word.color': '1' })
  expect(editor.activeCmd).toBeDefined()
  // Any result but "apply" ends the command.
  close(undefined, 'closed')
  expect(editor.activeCmd).toBeUndefined()
})

test('without a panel the command line has the list', () => {
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  editor.triggerCmd('liList')
  // The line runs from x = 100 to 400, hence 300.
  expect(editor.inputViewController.history).toContain('noun.length.default: 300 mm')
  expect(editor.activeCmd).toBeUndefined()
})

test('directions count from where the drawing has its 0, the angle between two of them does not', () => {
  const { drawing } = editor
  // Zero lies at 90° and angles run clockwise, so a direction a reads 90 - a: the start at 0°
  // becomes 90°, the end at 90° becomes 0°. The sweep between them stays 90°.
  drawing.replaceAttrs({ ...drawing.attrs, systemVariable: { angleBase: 90, angleDir: 1 } })
  const [start, end] = [
    { x: 300, y: 200 },
    { x: 200, y: 300 },
  ]
  drawing.selectSet.addEntities([editor.store(ObjectNameEnum.Arc, 2, { start, end, radius: 100 })])
  editor.triggerCmd('liList')
  const { history } = editor.inputViewController
  expect(history.filter((line) => line.includes('Angle'))).toEqual([
    'noun.property.startAngle: 90°',
    'noun.property.endAngle: 0°',
    'noun.property.totalAngle: 90°',
  ])
})
