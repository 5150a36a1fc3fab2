/*
 * Checks texts and tables on the canvas: which font draws a letter, how a double click opens a
 * text for writing, and how a column is widened with the mouse. Fonts are judged by single pixels,
 * the rest by the attributes and models in the page. The table's attributes are built here with
 * the program's own table class and then stored like any other object.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DbTable } from '#database/entities/table/table.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

/** Thin lines have soft edges. */
const isRed = ([red, green, blue]: Rgb) => red > 100 && green < 60 && blue < 60
/**
 * A height of 1000 makes the strokes easy to hit with a single pixel. Whatever is in more replaces
 * the defaults.
 */
const text = (insert: string, more = {}) => ({
  typeName: 'multiText' as const,
  delta: JSON.stringify([{ insert }]),
  position: { x: 0, y: 0 },
  fontSize: 1000,
  color: '1',
  ...more,
})

test('texts are written with the fonts that the drawing names', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'textStyle', name: 'Standard', standard: true, current: true, fileName: 'txt.shx', widthFactor: 1 },
    // An area from one font, strokes from another.
    text('■', { fontFamily: 'SimSun' }),
    text('L', { position: { x: 5000, y: 0 } }),
  ])
  const window = await program.open(id)
  // The middle of the filled square.
  expect(isRed(await window.color({ x: 600, y: 500 }))).toBe(true)
  // The foot of the letter, and the room to the right of its stem.
  expect(isRed(await window.color({ x: 5400, y: 0 }))).toBe(true)
  expect(isRed(await window.color({ x: 5500, y: 600 }))).toBe(false)
  expect(window.errors).toEqual([])
})

test('a text is opened by a double click, and its first key already moves the caret', async () => {
  const { id } = await program.server.newDrawing([text('Room')])
  const editor = await program.open(id)
  // The mouse works in page coordinates, so the point in the drawing is converted first.
  const { x, y } = await editor.at({ x: 500, y: 500 })
  await editor.page.mouse.dblclick(x, y)
  await editor.page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  // Home and End put the digits at the two ends. If the first key were lost, the 1 would land
  // where the double click had set the caret.
  for (const key of ['Home', '1', 'End', '2', 'Control+Enter']) await editor.page.keyboard.press(key)
  await editor.page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
  const delta = () => editor.page.evaluate(() => window.VelmoraApp?.drawing?.entities()[0].attrs.delta)
  expect(JSON.parse(await delta())).toEqual([{ insert: '1Room2' }])
  expect(editor.errors).toEqual([])
})

const columns = (editor: EditorWindow) =>
  editor.page.evaluate(() => {
    const table = window.VelmoraApp?.drawing?.getModelsByTypeName('table')[0] as unknown as DbTable | undefined
    return { widths: table?.widths.map(Math.round), selected: table?.focusCells.length }
  })

test('a click selects a cell of a table, and its edge can be dragged', async () => {
  const attrs = DbTable.buildTableAttributes({ rows: 3, cols: 3, colWidth: 1000, rowHeight: 400 }, 200)
  const { id } = await program.server.newDrawing([{ ...attrs, typeName: 'table' } as TestObject])
  const editor = await program.open(id)
  // Columns are 1000 wide and rows 400 high, going down from the origin, so this is the middle
  // cell.
  await editor.click({ x: 1500, y: -600 })
  expect(await columns(editor)).toEqual({ widths: [1000, 1000, 1000], selected: 1 })
  // The edge between the second and third columns is at x 2000. A click takes hold of it and
  // another at 2600 lets go, so the second column grows from 1000 to 1600. The third keeps its
  // width, and the cell stays selected.
  await editor.click({ x: 2000, y: -600 })
  await editor.move({ x: 2300, y: -600 })
  await editor.click({ x: 2600, y: -600 })
  await editor.page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
  expect(await columns(editor)).toEqual({ widths: [1000, 1600, 1000], selected: 1 })

  // Opened after the change, so its widths come from what was stored.
  const other = await program.open(id)
  expect((await columns(other)).widths).toEqual([1000, 1600, 1000])
  expect([...editor.errors, ...other.errors]).toEqual([])
})
