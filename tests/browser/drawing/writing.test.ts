/*
 * Follows the writing of texts from the keyboard to the stored runs: raised letters, circles,
 * fractions, copying between texts, input of composed characters, replacing, styles and missing
 * fonts. The helpers open a text, wait until no command is running and read the runs of the texts
 * in the drawing. Stored runs are read after the command has ended, and an undo is given time to
 * be drawn before the next look.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

/**
 * Not current by default, so that only the standard style starts as the current one.
 */
const style = (name: string, more = {}): TestObject => ({
  typeName: 'textStyle',
  name,
  fileName: 'arial',
  widthFactor: 1,
  current: false,
  ...more,
})
const standard = style('Standard', { standard: true, current: true })
/**
 * Each run is a piece of text with its own attributes, in the order of writing.
 */
const text = (y: number, runs: object[]): TestObject => ({
  typeName: 'multiText',
  delta: JSON.stringify(runs),
  position: { x: 0, y },
  fontSize: 300,
  verticalMode: 3,
})
/** Gives the view its size. */
const line: TestObject = { typeName: 'line', x1: 0, y1: 0, x2: 9000, y2: 6000 }

/**
 * Entities without runs, such as the line, are skipped, so the lists hold only texts.
 */
const contents = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap(({ attrs }) =>
      attrs.delta ? [JSON.parse(attrs.delta)] : [],
    ),
  )
const idle = ({ page }: EditorWindow) => page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
/**
 * Waits for the window to draw again before the result is read.
 */
const undo = async (editor: EditorWindow) => {
  await editor.page.keyboard.press('Control+z')
  await editor.frames()
}

/** With the keyboard in the text at the point. */
async function open(editor: EditorWindow, point: { x: number; y: number }) {
  const { page } = editor
  const { x, y } = await editor.at(point)
  await page.mouse.dblclick(x, y)
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
}

test('a text is written with signs of several letters, which another text takes over; each is one step', async () => {
  const { id } = await program.server.newDrawing([line, standard, text(2000, [{ insert: 'Other ' }])])
  // The clipboard needs permissions that belong to a browser context. This one is new, so it has
  // to be signed in before a drawing is opened.
  const context = await program.browser.newContext({
    viewport: { width: 1280, height: 720 },
    locale: 'en',
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  await program.signIn(context)
  const editor = await program.open(id, { context })
  const { page } = editor
  const { keyboard } = page
  const press = (name: string) => page.locator('.text-editor-bar').getByRole('button', { name, exact: true }).click()

  await editor.command('t')
  await editor.click({ x: 2000, y: 4500 })
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  await keyboard.type('m')
  // Pressed before and after the 2, so that this digit alone is raised.
  await press('Superscript')
  await keyboard.type('2')
  await press('Superscript')
  await keyboard.type(' A12')
  // Nothing is selected here. The circle goes round the word before the caret, A12, and leaves out
  // the space in front of it.
  await press('In a circle')
  await press('Fraction')
  // The fraction has two fields of its own. Typing starts once the upper one has the keyboard, Tab
  // leads to the lower one, and Enter gives the keyboard back to the text.
  await page.waitForSelector('#fraction-up:focus')
  await keyboard.type('3')
  await keyboard.press('Tab')
  await keyboard.type('16')
  await keyboard.press('Enter')
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  await keyboard.type('x')
  // Over the fraction and the circle in two steps.
  for (let i = 0; i < 3; i++) await keyboard.press('Shift+ArrowLeft')
  await keyboard.press('Control+c')
  await keyboard.press('Control+Enter')
  await idle(editor)
  // The part that is copied: the circled word, the two halves of the fraction and the plain x.
  const signs = [
    { insert: 'A12', attributes: { circle: true } },
    { insert: '3', attributes: { stackType: 'horizontal', stack: 'up' } },
    { insert: '16', attributes: { stackType: 'horizontal', stack: 'down' } },
    { insert: 'x' },
  ]
  const raised = { insert: '2', attributes: { stack: 'up', height: 0.7, thickness: 0.6 } }
  const written = [{ insert: 'm' }, raised, { insert: ' ' }, ...signs]
  expect(await contents(editor)).toEqual([[{ insert: 'Other ' }], written])

  await open(editor, { x: 300, y: 1850 })
  await keyboard.press('End')
  await keyboard.press('Control+v')
  // Composed input cannot be made with plain key presses, so it is sent through the browser's
  // debugging protocol. The letters n and ni are only provisional; the character that follows
  // takes their place.
  const client = await context.newCDPSession(page)
  for (const letters of ['n', 'ni'])
    await client.send('Input.imeSetComposition', { selectionStart: 2, selectionEnd: 2, text: letters })
  await client.send('Input.insertText', { text: '你' })
  await keyboard.press('Control+Enter')
  await idle(editor)
  // The pasted x and the new character have the same plain look, so they join into one run.
  const taken = [{ insert: 'Other ' }, ...signs.slice(0, 3), { insert: 'x你' }]
  expect(await contents(editor)).toEqual([taken, written])
  // The paste and the composed character were one visit to the text and go together. The second
  // undo removes the whole text written first.
  await undo(editor)
  expect(await contents(editor)).toEqual([[{ insert: 'Other ' }], written])
  await undo(editor)
  expect(await contents(editor)).toEqual([[{ insert: 'Other ' }]])
  expect(editor.errors).toEqual([])
})

test('texts are found and replaced, styles made, and missing fonts replaced', async () => {
  // No font of this name is at hand, which is what brings up the button for missing fonts.
  const lost = style('Old', { fileName: 'lost.shx' })
  const { id } = await program.server.newDrawing([
    line,
    standard,
    lost,
    text(5000, [{ insert: 'Room 1' }]),
    text(3000, [{ insert: 'Room 2' }]),
  ])
  const editor = await program.open(id, { width: 1280, height: 720 })
  const { page } = editor
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  await editor.command('fi')
  await page.getByLabel('Find', { exact: true }).fill('Room')
  await page.getByLabel('Replace by').fill('Office')
  await button('Replace all').click()
  // Closing the panel also ends the command.
  await page.locator('.floating-panel header button').click()
  await idle(editor)
  expect(await contents(editor)).toEqual([[{ insert: 'Office 1' }], [{ insert: 'Office 2' }]])

  const styles = () =>
    page.evaluate(() =>
      window.VelmoraApp?.drawing?.textStyles.map(({ attrs }) => [attrs.name, attrs.fileName, attrs.current]),
    )
  await editor.command('st')
  await button('New style').click()
  await page.getByLabel('Name', { exact: true }).fill('Notes')
  await page.keyboard.press('Enter')
  await button('OK').click()
  await idle(editor)
  await button(/^Missing fonts/).click()
  await button('Replace').click()
  await page.waitForSelector('.missing-font-button', { state: 'detached' })
  // The new style has become the current one in place of Standard, and only the style with the
  // missing font has another file.
  const made = [
    ['Standard', 'arial', false],
    ['Old', 'simplex', false],
    ['Notes', 'arial', true],
  ]
  expect(await styles()).toEqual(made)
  // The undo takes back the replacement alone. The old file name returns, and with it the button.
  await undo(editor)
  await page.waitForSelector('.missing-font-button')
  expect((await styles())?.[1]).toEqual(['Old', 'lost.shx', false])
  expect(editor.errors).toEqual([])
})
