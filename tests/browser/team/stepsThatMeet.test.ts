/*
 * Lets two windows change the same drawing, once while one of them is offline and once at the same
 * instant, and checks that both end with the same plan. `planOf` boils a drawing down to one line
 * of text with the dimension figures, the extent of the walls and any loose wall ends. `seen`
 * polls that text in the given windows until it matches and their transaction queues are idle, so
 * each step begins from a settled state. The steps build on each other, and the figures expected
 * later depend on all the moves before.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })

async function run(user: EditorWindow, name: string, ...answers: string[]): Promise<void> {
  await user.command(name)
  // Answers typed before the command has its `jig` might go astray.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  for (const answer of answers) await user.command(answer)
}

/** Up to the point to which it goes. */
async function grasp(user: EditorWindow, at: { x: number; y: number }): Promise<void> {
  await run(user, 'm')
  await user.click(at)
  await user.page.keyboard.press('Enter')
  await user.command('0,0')
}

async function stretch(user: EditorWindow, from: [number, number], to: [number, number], by: string): Promise<void> {
  await run(user, 's')
  // The two clicks are opposite corners of the selection box; what it takes in decides which walls
  // and ends move.
  for (const [x, y] of [from, to]) await user.click({ x, y })
  await user.page.keyboard.press('Enter')
  for (const answer of ['0,0', by]) await user.command(answer)
}

/** The figures of its dimensions, and how far its walls reach; ends that meet no other wall are named. */
const planOf = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const entities = window.VelmoraApp?.drawing?.entities() ?? []
    const figures = entities.flatMap((one) =>
      one.typeName === 'continueDimension'
        ? (one as any).getEditTexts().map((text: { getNormalString(): string }) => text.getNormalString())
        : [],
    )
    const ends = entities.flatMap(({ typeName, attrs }) =>
      typeName === 'wall' ? [attrs.customedProps.start, attrs.customedProps.end] : [],
    )
    // An end always finds itself in the list, so fewer than two matches means that no other wall
    // ends within 0.01 of it.
    const isFree = (p: { x: number; y: number }) =>
      ends.filter((q) => Math.hypot(p.x - q.x, p.y - q.y) < 0.01).length < 2
    const free = ends.filter(isFree).map(({ x, y }) => `, free at ${x} ${y}`)
    const size = ends.length ? `, ${['x', 'y'].map((way) => Math.max(...ends.map((end) => end[way]))).join(' × ')}` : ''
    return figures.join(' ') + size + free.join('')
  })

/** In both windows, once all has come to rest. */
const seen = (plan: string, ...users: EditorWindow[]) =>
  expect
    .poll(
      () =>
        Promise.all(
          users.map(async (user) => {
            // The state is read before the plan, so a plan that counts as settled was taken after
            // the queue was seen idle.
            const state = await user.page.evaluate(() => window.VelmoraApp?.drawing?.transactionQueue.state)
            return `${await planOf(user)} ${state}`
          }),
        ),
      { timeout: 40_000 },
    )
    .toEqual(users.map(() => `${plan} idle`))

test('a partition that was moved without a connection stands in the house that has grown meanwhile, and goes back there', async () => {
  // They give the view its size.
  const { id } = await program.server.newDrawing([-3000, 9000].map((y) => line(-3000, y, 12_000, y)))
  const [anna, ben] = [await program.open(id), await program.open(id)]
  for (const corners of [
    ['#0,0', '#9000,0', '#9000,6000', '#0,6000', '#0,0'],
    ['#4400,0', '#4400,6000'],
  ]) {
    await run(anna, 'wa')
    await anna.page.getByLabel('Width on the left').waitFor()
    for (const corner of corners) await anna.command(corner)
    for (let i = 0; i < 3; i++) await anna.page.keyboard.press('Escape')
  }
  // The third answer places the dimension line; the others are measured points. From 100, 4300,
  // 4500 and 8900 come the figures 4200, 200 and 4400.
  await run(anna, 'dco', '#100,100', '#4300,100', '#2000,1500', '#4500,100', '#8900,100', '')
  await seen('4200 200 4400, 9000 × 6000', anna, ben)

  await ben.page.context().setOffline(true)
  await grasp(ben, { x: 4400, y: 4000 })
  await ben.command('@400,0')
  // Asks for the plan alone and not for an idle queue, as the step can't reach the server yet.
  await expect.poll(() => planOf(ben)).toBe('4600 200 4000, 9000 × 6000')
  // The box takes in the right-hand wall but not the partition, so the house grows to 9600 and the
  // last figure to 5000.
  await stretch(anna, [11_500, 8000], [7000, -2800], '@600,0')
  await seen('4200 200 5000, 9600 × 6000', anna)
  await ben.page.context().setOffline(false)
  // Both changes hold: the partition has gone 400 to the right, and the outer wall 600, so the
  // last figure is 4400 − 400 + 600 = 4600.
  await seen('4600 200 4600, 9600 × 6000', anna, ben)

  await stretch(anna, [11_500, 8000], [-2500, 5000], '@0,500')
  await seen('4600 200 4600, 9600 × 6500', anna, ben)
  // Ben's undo takes back his own move, not Anna's later stretch: the height stays 6500.
  await ben.page.keyboard.press('Control+z')
  await seen('4200 200 5000, 9600 × 6500', anna, ben)
  await ben.page.keyboard.press('Control+y')
  await seen('4600 200 4600, 9600 × 6500', anna, ben)

  // What she has moved it since stays when he takes his part back.
  await grasp(anna, { x: 4800, y: 4000 })
  await anna.command('@300,0')
  await seen('4900 200 4300, 9600 × 6500', anna, ben)
  await ben.page.keyboard.press('Control+z')
  // The partition went from 4400 to 4800 and on to 5100. Taking back his 400 leaves it at 4700, so
  // the first figure is 4500.
  await seen('4500 200 4700, 9600 × 6500', anna, ben)
  // Being offline makes Ben's browser report failed requests, which are expected here and left
  // out.
  expect([anna.errors, ben.errors.filter((text) => !text.includes('ERR_INTERNET_DISCONNECTED'))]).toEqual([[], []])
}, 240_000)

test('two who move the first and the last axis at one instant both find their distance in the chain', async () => {
  const { id } = await program.server.newDrawing([0, 4500, 9000, 13_500].map((x) => line(x, 0, x, 6000)))
  const [anna, ben] = [await program.open(id), await program.open(id)]
  await run(anna, 'dco', '#0,6000', '#4500,6000', '#2000,7500', '#9000,6000', '#13500,6000', '')
  await seen('4500 4500 4500', anna, ben)
  // Both commands are brought to their last answer first, so that the two moves are sent as close
  // together as possible.
  await Promise.all([grasp(anna, { x: 0, y: 3000 }), grasp(ben, { x: 13_500, y: 3000 })])
  await Promise.all([anna.command('@600,0'), ben.command('@900,0')])
  // 4500 − 600 = 3900 and 4500 + 900 = 5400. There are no walls here, so the text holds figures
  // alone.
  await seen('3900 4500 5400', anna, ben)
  expect([...anna.errors, ...ben.errors]).toEqual([])
})
