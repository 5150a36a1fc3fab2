/*
 * Moves the numbers of columns and then replaces them by labels, in one window on one drawing. The
 * first test undoes its drags, and the second relies on finding the six numbers it started with.
 * `number` follows a single number with its two lines, while `labels` and `written` tell new
 * labels from old numbers. The clicks are at drawing coordinates, so the view set at the beginning
 * has to show the whole floor.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow

beforeAll(async () => {
  program = await startProgram()
  const id = newHeap(program.server, 'structure')
  user = await program.open(id, { width: 1400, height: 900 })
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), {
    minX: -3500,
    minY: -3500,
    maxX: 15_500,
    maxY: 9500,
  })
  await user.rendered()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/** What was asked before stands in the history, which is hidden. */
const asked = (prompt: string) => user.page.getByText(prompt).filter({ visible: true }).first().waitFor()
const start = async (command: string, prompt: string) => {
  await user.command(command)
  await asked(prompt)
}
/**
 * Two opposite corners span a box around the floor, and Enter ends the selection.
 */
const selectFloor = async () => {
  await user.click(p(-2800, -2800))
  await user.click(p(14_800, 8800))
  await user.page.keyboard.press('Enter')
}

/** Of the column at the lower left: where its number stands, and the ends of the lines between them. */
const number = () =>
  user.page.evaluate(() => {
    const entities = window.VelmoraApp?.drawing?.entities() ?? []
    // The two lines are found by their place in the list, directly before the text. Without a text
    // holding KZ1, `at` is -1 and the lookup throws.
    const at = entities.findIndex(({ attrs }) => attrs.delta?.includes('KZ1'))
    const [connection, underline] = [entities[at - 2].attrs, entities[at - 1].attrs]
    const { position } = entities[at].attrs
    const ends = [connection, underline].flatMap(({ x1, y1, x2, y2 }) => [`${x1},${y1}`, `${x2},${y2}`])
    return [`${position.x},${position.y}`, ...ends].join(' ')
  })

test('numbers are dragged with their leaders, which may be hidden and shown again', async () => {
  const { keyboard } = user.page
  // The text stands at 850,950. The connection runs from the corner of the column at 400,400 to
  // 800,900, and from there the underline goes on to 1710,900.
  const before = '850,950 400,400 800,900 800,900 1710,900'
  expect(await number()).toBe(before)
  const drag = async (from: Point, ...keys: string[]) => {
    await start('bhtd', 'Select numbers of columns')
    // A beam and a column are no numbers.
    await user.click(p(3000, 150))
    await user.click(from)
    await keyboard.press('Enter')
    await asked('New place')
    for (const key of keys) await keyboard.press(key)
  }
  await drag(p(950, 1100))
  // The pointer moves without a click, so whatever shows on the way must be gone after Escape.
  await user.move(p(3000, 3000))
  await keyboard.press('Escape')
  expect(await number()).toBe(before)

  await drag(p(950, 1100), 'b')
  await user.click(p(2500, 2500))
  // Without length they lie at the corner from which the leader would go.
  await expect.poll(number).toMatch(/ 400,400 400,400 400,400 400,400$/)
  // Kept to prove that the first undo below takes back the second drag alone and leaves the leader
  // hidden.
  const hidden = await number()
  // This time no 'b' is pressed, and the leader gets its length back. In the pattern below, `\1`
  // demands that the underline begins where the connection ends.
  await drag(p(2500, 2500))
  await user.click(p(-1500, -1500))
  // The other corner of the column is nearer now, and the other end of the line under the text.
  await expect.poll(number).toMatch(/ -200,-200 (\S+) \1 /)
  await keyboard.press('Control+z')
  await expect.poll(number).toBe(hidden)
  await keyboard.press('Control+z')
  await expect.poll(number).toBe(before)

  // The layers are shown first when nobody selects a number.
  await start('bhtd', 'Select numbers of columns')
  // Space with nothing selected leads to the layers. Escape returns from there to the selection,
  // and a second one ends the command.
  await keyboard.press('Space')
  await asked('Set the layers')
  await keyboard.press('Escape')
  await asked('Select numbers of columns')
  await keyboard.press('Escape')
  expect(user.errors).toEqual([])
})

/** Texts of multileaders, and how many there are of each. */
const labels = () =>
  user.page.evaluate(() => {
    const entities = window.VelmoraApp?.drawing?.entities() ?? []
    // Entities without `textContent` give an empty list, which `flatMap` drops, so a drawing
    // without labels gives an empty text.
    const texts = entities.flatMap(({ attrs }) => (attrs.textContent ? JSON.parse(attrs.textContent)[0].insert : []))
    return texts.sort().join(' ')
  })

/** Numbers that are no multileaders. */
const written = () =>
  user.page.evaluate(
    () =>
      (window.VelmoraApp?.drawing?.entities() ?? []).filter(({ attrs }) => /"K?G?B?Z\d"/.test(attrs.delta ?? ''))
        .length,
  )

test('columns of one size get one number, and new labels take the place of old ones', async () => {
  const { page } = user
  const { keyboard } = page
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await start('zgb', 'Select columns')
  await selectFloor()
  // The row shows that the selection has been sorted by size; the boxes are ticked after that.
  await page.getByRole('cell', { name: '600 × 600' }).waitFor()
  await page.getByRole('checkbox').first().check()
  await press('Label')
  await keyboard.press('Escape')
  // Escape came before 'Save', so there are no labels yet and the six old numbers are untouched.
  expect([await labels(), await written()]).toEqual(['', 6])

  const save = async (prefix: string) => {
    await start('zgb', 'Select columns')
    await selectFloor()
    await page.getByRole('cell', { name: '600 × 600' }).waitFor()
    await page.getByLabel('Prefix').fill(prefix)
    await press('Apply prefix')
    await page.getByRole('checkbox').first().check()
    await press('Label')
    await press('Find')
    await page.getByText('1 / 6').waitFor()
    await press('Last')
    await page.getByText('6 / 6').waitFor()
    await press('Save')
  }
  await save('KZ')
  // Six columns get four numbers, because three of one size share KZ1. The old numbers have gone
  // in the same step.
  await expect.poll(labels).toBe('KZ1 KZ1 KZ1 KZ2 KZ3 KZ4')
  expect(await written()).toBe(0)
  // The view is set again because `selectFloor` needs both of its corners on the screen.
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), {
    minX: -3500,
    minY: -3500,
    maxX: 15_500,
    maxY: 9500,
  })
  await user.rendered()
  await save('Z')
  // Still six labels, not twelve: the second round has replaced those of the first.
  await expect.poll(labels).toBe('Z1 Z1 Z1 Z2 Z3 Z4')
  expect(user.errors).toEqual([])
})
