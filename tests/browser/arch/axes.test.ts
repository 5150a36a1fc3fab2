/*
 * Builds one net of axes step by step and reads, after each change, the numbers at both ends and
 * the distances in the chains of dimensions. Every step starts from the result of the one before,
 * so their order cannot be changed without working out the expected rows anew. Undo then walks the
 * same way back. At the end a second window changes one row while a command is still open in the
 * first, to show that both changes survive.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Gives the view its size. */
const frame = [-9000, 18_000].map((y): TestObject => ({ typeName: 'line', x1: -12_000, y1: y, x2: 24_000, y2: y }))

/** The numbers of each row as they are seen at both ends of its axes. */
const rows = (user: EditorWindow) =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'axisDimension')
      .map(({ attrs: { customedProps: props } }) => {
        // The starts and the discs run in parallel, one of each per axis. A start with an opacity
        // other than zero marks a number that is hidden at this end, shown here as a dash.
        const seen = (starts: any[], discs: any[]) =>
          discs.map(({ tag }, i) => (starts[i].opacity ? '-' : tag)).join(' ')
        return [seen(props.lefts, props.lIndexNames), seen(props.rights, props.rIndexNames)]
      }),
  )
/** The distances of each chain of dimensions. */
const chains = (user: EditorWindow) =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'AxisNetDimension')
      .map(({ attrs }) =>
        attrs.customedProps.alignedDimensions
          .map(({ linePoint1: a, linePoint2: b }: any) => Math.round(Math.hypot(b.x - a.x, b.y - a.y)))
          .join(' '),
      ),
  )

/** Below the net are the numbers of upright axes, left of it those of level ones. */
const NUMBERS = -5700
/**
 * Turns the place of an upright axis into a point on its number, so that axis 3600 is clicked at
 * 3600,-5700.
 */
const below = (x: number) => ({ x, y: NUMBERS })
const left = (y: number) => ({ x: NUMBERS, y })

/** Starts a command and waits for its panel. */
async function start(user: EditorWindow, command: string, label: string): Promise<void> {
  // Without the wait, clicks and keys that follow could come before the panel is there.
  await user.command(command)
  await user.page.getByLabel(label).waitFor()
}
/**
 * The prompt is waited for because a click before it would not yet count as choosing a number.
 */
async function deleteNumber(user: EditorWindow, at: { x: number; y: number }): Promise<void> {
  await user.command('axe')
  await user.page.getByText('Select the axis numbers to delete').first().waitFor()
  await user.click(at)
  await user.page.keyboard.press('Enter')
  await user.page.keyboard.press('Enter')
}
/**
 * The usual case, where an axis carries its number at both ends.
 */
const both = (row: string) => [row, row]

test('axes are numbered with two clicks and Enter; what is added, made secondary or deleted lets the others count on', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1400, height: 900 })
  const { keyboard } = user.page
  await start(user, 'axn', 'Bays below')
  await user.click({ x: 0, y: 0 })
  await keyboard.press('Escape')
  await start(user, 'axd', 'First number')
  // Pointing at the first and the last axis is enough: those between 0 and 10800 are found and
  // numbered along with them. The same is then done from 0 to 11400.
  await user.click({ x: 0, y: -2000 })
  await user.click({ x: 10_800, y: -2000 })
  await keyboard.press('Enter')
  await user.click({ x: -2000, y: 0 })
  await user.click({ x: -2000, y: 11_400 })
  await keyboard.press('Enter')
  await keyboard.press('Escape')
  expect(await rows(user)).toEqual([both('1 2 3 4'), both('A B C D')])
  // Each side of the net has a chain of single distances and one of the total, 3 times 3600 being
  // 10800, and 4500, 2400 and 4500 being 11400. With two sides to each row that makes eight.
  expect(await chains(user)).toEqual([
    ...['3600 3600 3600', '10800', '3600 3600 3600', '10800'],
    ...['4500 2400 4500', '11400', '4500 2400 4500', '11400'],
  ])

  await start(user, 'axa', 'Secondary axis')
  // With the box ticked, the axis at 5000 does not get a main number but becomes 1/2, the first
  // one after axis 2. It splits the bay of 3600 into 1400 and 2200.
  await user.page.getByLabel('Secondary axis').click()
  await user.click(below(3600))
  await user.click({ x: 5000, y: -2500 })
  // The box is cleared again, so the next axis is a main one and gets number 5.
  await user.page.getByLabel('Secondary axis').click()
  await user.click(below(10_800))
  // A typed distance lies between the axes, however the pointer does.
  await user.move({ x: 13_000, y: -4500 })
  // The pointer is only 2200 away from the last axis, yet the typed 3000 counts: the total grows
  // from 10800 to 13800.
  await user.command('3000')
  await keyboard.press('Enter')
  await keyboard.press('Escape')
  expect((await rows(user))[0]).toEqual(both('1 2 1/2 3 4 5'))
  expect((await chains(user)).slice(0, 2)).toEqual(['3600 1400 2200 3600 3000', '13800'])

  await deleteNumber(user, below(3600))
  // With axis 2 gone the secondary axis follows axis 1 and is called 1/1, the main ones move up,
  // and the distances 3600 and 1400 join to 5000.
  expect((await rows(user))[0]).toEqual(both('1 1/1 2 3 4'))
  expect((await chains(user))[0]).toBe('5000 2200 3600 3000')
  await start(user, 'axm', 'Others count on')
  await user.page.getByLabel('Others count on').click()
  await user.click(below(7200))
  await keyboard.press('Enter')
  // The axis at 7200 was number 2. As the second secondary one after axis 1 it becomes 2/1, and
  // the main axes behind it count on from 2.
  expect((await rows(user))[0]).toEqual(both('1 1/1 2/1 2 3'))

  // The row after each undo, newest change first: the renaming, the deletion, the axis at 13800
  // and the one at 5000.
  const steps = ['1 1/1 2 3 4', '1 2 1/2 3 4 5', '1 2 1/2 3 4', '1 2 3 4']
  for (const step of steps) {
    await keyboard.press('Control+z')
    await expect.poll(async () => (await rows(user))[0]).toEqual(both(step))
  }
  expect((await chains(user)).slice(0, 2)).toEqual(['3600 3600 3600', '10800'])

  // Whatever else is chosen in the panel, dimensions by points look like those of the axes.
  await start(user, 'zd', 'Direction')
  await user.page.getByLabel('Direction').click()
  await user.page.getByText('Horizontal', { exact: true }).last().click()
  for (const [x, y] of [
    [0, 0],
    [3600, 0],
    [2000, -1500],
  ])
    await user.click({ x, y })
  await keyboard.press('Enter')
  await expect.poll(async () => (await chains(user)).at(-1)).toBe('3600')
  // The style names of all chains go into a set, so a single name proves that the new dimension
  // shares the style of those made with the axes.
  const styles = await user.page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    const items = drawing
      ?.getModelsByTypeName('AxisNetDimension')
      .flatMap(({ attrs }) => attrs.customedProps.alignedDimensions)
    return [...new Set(items?.map(({ styleId }: any) => drawing?.getObject(styleId)?.attrs.name))]
  })
  expect(styles).toEqual(['_VCH_ARCH'])
  await keyboard.press('Control+z')

  // Somebody else works on the other row meanwhile.
  const colleague = await program.open(id, { width: 1400, height: 900 })
  await start(user, 'axh', 'Both ends')
  // The number is chosen but not yet confirmed, so the command stays open while the colleague
  // deletes an axis.
  await user.click(below(3600))
  await deleteNumber(colleague, left(4500))
  // The deletion must have arrived before Enter is pressed; otherwise the command would not be
  // tried on a row that changed meanwhile.
  await expect.poll(async () => (await rows(user))[1]).toEqual(both('A B C'))
  await keyboard.press('Enter')
  const together = [['1 - 3 4', '1 2 3 4'], both('A B C')]
  expect(await rows(user)).toEqual(together)
  await expect.poll(() => rows(colleague)).toEqual(together)
  // Undo takes back only the user's own step: number 2 returns, while the axis the colleague
  // deleted stays away.
  await keyboard.press('Control+z')
  await expect.poll(() => rows(colleague)).toEqual([both('1 2 3 4'), both('A B C')])
  expect([...user.errors, ...colleague.errors]).toEqual([])
})
