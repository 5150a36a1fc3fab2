/*
 * Runs the check of rooms in a browser against a service whose answers the test itself decides.
 * The service looks into a shared map at each question, so a test changes the answers between two
 * runs by filling or clearing it. Findings are then read back from the drawing in the page, not
 * only from the panel. The second test starts a program of its own without the service.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { type CheckStandIn, startCheckService } from '#testing/checkService.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

const shots = process.env.SHOTS

let service: CheckStandIn
let program: Program
/** What the service says to a question that holds these words; everything else is in order. */
const verdicts = new Map<string, unknown>()

// The service comes first because the program is given it at its start.
beforeAll(async () => {
  service = await startCheckService((question) => {
    // The first entry whose words occur in the question wins. The entry is tested and not its
    // value, so an answer without a verdict is passed on as it is.
    const known = [...verdicts].find(([words]) => question.includes(words))
    return known ? known[1] : { isPass: true }
  })
  program = await startProgram({ checkService: service })
})
afterAll(async () => {
  // If the start failed halfway, what is unset is skipped and the rest still closes.
  await program?.close()
  await service?.close()
})

async function openSample(): Promise<EditorWindow> {
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = body.find(({ name }) => name === 'Sample architecture') ?? {}
  return program.open(id, { width: 1400, height: 900 })
}

/** Texts with what their lines point to. */
const findings = ({ page }: EditorWindow): Promise<{ text: string; at: string[] }[]> =>
  page.evaluate(() => {
    // The colour 1 tells findings from the rest of the drawing.
    const all = window.VelmoraApp?.drawing?.entities().filter(({ attrs }) => attrs.color === '1') ?? []
    const lines = all.filter(({ typeName }) => typeName === 'line')
    const texts = all.filter(({ typeName }) => typeName === 'multiText')
    return texts.map((text, i) => {
      // The first text belongs to the first line and so on, so lines and texts must come in the
      // same order. The start of the line is the spot it marks.
      const { x1: x, y1: y } = lines[i].attrs
      // The box is shrunk to one point. Objects without isPtInside drop out, since the optional
      // call gives undefined.
      const near = window.VelmoraApp?.drawing?.searchEntities({ minX: x, minY: y, maxX: x, maxY: y }) ?? []
      const rooms = near.filter((one) =>
        (one as typeof one & { isPtInside?(p: object): boolean }).isPtInside?.({ x, y }),
      )
      return {
        text: (text as typeof text & { getTextContent(): string }).getTextContent(),
        at: rooms.map(({ attrs }) => attrs.customedProps.name),
      }
    })
  })

test('what violates the code is marked at its spot, and stays when the service fails', async () => {
  const user = await openSample()
  const { page } = user
  await user.command('scgf')
  const panel = page.locator('.arch-check')
  await panel.waitFor()
  await user.command('all')
  await page.keyboard.press('Enter')
  await panel.getByText('Living room').waitFor()

  // What the service says is shown as it stands, and an answer without a verdict is none.
  verdicts.set('Bedroom', { isPass: false, reason: 'At most 5 m, 10%%c <b>5^U</b>', source: 'Code 5.5' })
  verdicts.set('Hall', { isPass: false, reason: 'Too far', source: 'Code 5.6' })
  verdicts.set('Kitchen', {})
  await panel.getByRole('button', { name: 'Check' }).click()
  await page.getByText('The check has stopped').waitFor()
  // Four questions were put before the empty answer stopped the check; both violations found by
  // then stay drawn.
  expect(service.questions).toHaveLength(4)
  const found = await findings(user)
  expect(found.map(({ at }) => at)).toEqual([['Bedroom'], ['Hall']])
  // The first line of the text is left out. The rest must keep %%c, the tags and ^U as plain
  // characters.
  expect(found[0].text.split('\n').slice(1)).toEqual(['Rule: At most 5 m, 10%%c <b>5^U</b>', 'Source: Code 5.5'])
  expect(await panel.getByRole('list', { name: 'Violations' }).innerText()).toContain('<b>5^U</b>')
  if (shots) await user.screenshot(`${shots}/findings.png`)

  // Each finding is a step, and a check that comes to its end forgets the selection.
  verdicts.clear()
  // With no verdicts left every question passes, so this run reaches its end.
  await panel.getByRole('button', { name: 'Check' }).click()
  await panel.getByText('Selected: 0').waitFor()
  await page.keyboard.press('Escape')
  await panel.waitFor({ state: 'detached' })
  // One step back takes away Hall alone. Were both findings one step, none would be left.
  await page.keyboard.press('Control+z')
  await expect.poll(async () => (await findings(user)).map(({ at }) => at)).toEqual([['Bedroom']])
  expect(user.errors).toEqual([])
})

test('a server without the service offers no check', async () => {
  const plain = await startProgram()
  try {
    const { id } = await plain.server.newDrawing()
    const user = await plain.open(id)
    const isOffered = () => user.page.evaluate(() => window.VelmoraApp?.editor?.isAllowedCmd('archCheck'))
    expect(await isOffered()).toBe(false)
    await user.command('scgf')
    // A panel would need time to appear, and the count below does not wait for it.
    await user.frames()
    expect(await user.page.locator('.arch-check').count()).toBe(0)
  } finally {
    await plain.close()
  }
})
