/*
 * Opens a small dimensioned plate, brings up its dimension list, numbers all entries and shows the
 * rows, with a picture after each step. The pictures go to a fixed directory and are meant for the
 * eye; beyond finding the table and the buttons, the test checks that the window reported no
 * errors.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

/** The dimensions of a part as an inspection list. */

const at = (x: number, y: number) => ({ x, y })
const symmetrical = { tolerance: { method: 'symmetrical', upper: 0.1, precision: 1 } }
/**
 * The rectangle is given by its upper left corner and reaches down to y 0. The circle around 30 30
 * with radius 10 is measured from 20 30 to 40 30, so `<>` in its text stands for 20.
 */
const plate: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: {} },
  { typeName: 'rect', x: 0, y: 60, width: 100, height: 60 },
  { typeName: 'circle', cx: 30, cy: 30, radius: 10 },
  { typeName: 'alignedDimension', linePoint1: at(0, 60), linePoint2: at(100, 60), dimLinePoint: at(0, 75) },
  {
    typeName: 'alignedDimension',
    linePoint1: at(100, 0),
    linePoint2: at(100, 60),
    dimLinePoint: at(115, 0),
    dimensionInfo: symmetrical,
  },
  {
    typeName: 'diametricDimension',
    chordPoint: at(20, 30),
    farChordPoint: at(40, 30),
    dimensionText: '[{"insert":"2x<>H7"}]',
  },
  { typeName: 'featureControlFrame', location: at(45, 22), text: '{\\Fgdt;j}%%v0.05%%vA' },
]

let program: Program
let user: EditorWindow
let id: string
beforeAll(async () => {
  program = await startProgram()
  id = (await program.server.newDrawing(plate)).id
  user = await program.open(id, { width: 1400, height: 900 })
})
afterAll(() => program?.close())

test('trial', async () => {
  const { page } = user
  await user.tool('Annotate', 'Dimension list')
  await page.getByRole('table').waitFor()
  await user.screenshot('/tmp/extraction/1.png')
  await page.getByRole('button', { name: 'Numbers' }).click()
  await page.getByRole('menuitem', { name: 'Number all' }).click()
  await user.screenshot('/tmp/extraction/2.png')
  await page.getByRole('button', { name: 'Rows' }).click()
  await user.screenshot('/tmp/extraction/3.png')
  expect(user.errors).toEqual([])
})
