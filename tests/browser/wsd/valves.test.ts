/*
 * Checks valves and the other things that stand on pipes: how they are placed, replaced and
 * turned, and what becomes of them when their pipe is cut, deleted, scaled or copied. Most steps
 * are made in one window and compared in a second, small one on the same drawing. valvesOf and
 * thingsOf describe the objects as sorted strings, so a test can compare whole states, also after
 * an undo, without regard to the order of the objects.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Of a window in which only the objects count: without a graphics card each pixel takes its time. */
const small = { width: 480, height: 360 }
const frame = [line(0, 0, 10_000, 0), line(0, 7000, 10_000, 7000)]

/** The kind of each valve, where it stands, its direction and its pipe. */
const valvesOf = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    // Everything inside evaluate runs in the page, so helpers of the test can't be used there and
    // the drawing is looked up anew.
    const { drawing } = window.VelmoraApp ?? {}
    return (drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'baseWsdValve')
      .map(({ attrs }) => {
        const { x, y } = attrs.position
        const pipe = drawing?.getObject(attrs.customedProps.pipeId)
        // A valve whose pipe can't be found gets an empty list of ends, so its text stops after
        // "on" and the comparison fails visibly.
        const ends = (pipe?.attrs.customedProps.points ?? []).map(
          (end: Point) => `${Math.round(end.x)} ${Math.round(end.y)}`,
        )
        const kind = drawing?.getSymbol(attrs.customedProps.symbolId)?.attrs.description
        // The ends of the pipe tell on which piece the valve stands, which an id wouldn't show.
        // The remainder by 360 makes a full turn read as 0°.
        return `${kind} ${Math.round(x)} ${Math.round(y)} ${Math.round(attrs.rotate % 360)}° on ${ends.join(' – ')}`
      })
      .sort()
  })
const isLit = async (user: EditorWindow, point: Point) => Math.max(...(await user.color(point))) > 120

test('valves are put on pipes along them, take the place of others, and belong to the piece on which they stand', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id, small)
  const { page } = user
  const both = async (expected: string[]) => {
    for (const window of [user, other]) await expect.poll(() => valvesOf(window)).toEqual(expected)
  }
  await user.command('SG')
  await page.getByLabel('Height', { exact: true }).waitFor()
  // Three clicks make two pipes that meet at (9000, 5000), one level and one upright.
  for (const point of [p(4000, 5000), p(9000, 5000), p(9000, 2000)]) await user.click(point)
  await page.keyboard.press('Escape')

  await user.command('FM')
  await page.getByRole('option', { name: 'Gate valve', exact: true }).click()
  // The click is 20 above the pipe, yet the valve is expected at y = 5000: it's drawn onto the
  // axis and takes the pipe's direction.
  await user.click(p(6000, 5020))
  // This is the corner where both pipes meet, and the expected list has no valve there.
  await user.click(p(9000, 5000))
  await user.click(p(9000, 3500))
  await page.getByRole('option', { name: 'Check valve' }).click()
  await user.click(p(8000, 5000))
  const [level, upright] = ['4000 5000 – 9000 5000', '9000 5000 – 9000 2000']
  // Written in the order in which sort() puts the strings, since valvesOf returns them sorted.
  const placed = [
    `止回阀 8000 5000 0° on ${level}`,
    `闸阀 6000 5000 0° on ${level}`,
    `闸阀 9000 3500 90° on ${upright}`,
  ]
  await both(placed)
  // The pipe is open in them.
  expect([await isLit(user, p(6100, 5000)), await isLit(user, p(6300, 5000))]).toEqual([false, true])

  // A gauge may stay upright, whatever its pipe does.
  await page.getByRole('option', { name: 'Pressure gauge' }).click()
  await user.click(p(9000, 2600))
  // The gate valve on this pipe stands at 90°; after this key the gauge is at 0° though its pipe
  // is still upright.
  await page.keyboard.press('n')
  const gauge = `压力表 9000 2600 0° on ${upright}`
  await both([gauge, ...placed].sort())
  await page.keyboard.press('Escape')
  // One undo takes away the gauge together with what the key did to it.
  await page.keyboard.press('Control+z')
  await both(placed)

  // All gate valves become ball valves.
  await user.command('FM')
  await page.getByRole('option', { name: 'Ball valve' }).click()
  await page.keyboard.press('r')
  await page.keyboard.press('s')
  // Picks one gate valve as the sample, a little off the axis of its pipe. After Enter and the
  // next key, the gate valve on the other pipe changes as well, while the check valve stays.
  await user.click(p(6000, 5060))
  await page.keyboard.press('Enter')
  await page.keyboard.press('a')
  await both(placed.map((valve) => valve.replace('闸阀', '球阀')).sort())
  await page.keyboard.press('Escape')
  // Both replacements count as one step, so a single undo brings the gate valves back.
  await page.keyboard.press('Control+z')
  await both(placed)

  // Cut in two, each half has its own.
  await user.command('GXDK')
  for (const point of [p(7000, 5000), p(7400, 5000)]) await user.click(point)
  // The cut from 7000 to 7400 leaves pieces from 4000 to 7000 and from 7400 to 9000. The valve at
  // 6000 must now refer to the first and the one at 8000 to the second; the upright pipe isn't
  // touched.
  const halves = [
    '止回阀 8000 5000 0° on 7400 5000 – 9000 5000',
    '闸阀 6000 5000 0° on 4000 5000 – 7000 5000',
    placed[2],
  ]
  await both(halves)
  await page.keyboard.press('Escape')
  // Selects the left piece at a spot away from its valve. Deleting the pipe has to take the valve
  // at 6000 with it, and one undo has to restore both.
  await user.click(p(4800, 5000))
  await page.keyboard.press('Delete')
  await both([halves[0], placed[2]])
  await page.keyboard.press('Control+z')
  await both(halves)
  // The second undo takes back the cut, and both valves belong to the one long pipe again.
  await page.keyboard.press('Control+z')
  await both(placed)
  expect([...user.errors, ...other.errors]).toEqual([])
})

/** What each is called in its panel, and a point of it. */
const things: Readonly<Record<string, [title: string, x: number, y: number]>> = {
  baseWsdValve: ['Valve', -650, -5470],
  pipeDiameterDimension: ['Pipe size', 1300, -5000],
  systemValve: ['Valve in a diagram', 4850, -5470],
  nozzle: ['Sprinkler', 8300, -5275],
  JLattachments: ['Tap or shower', 12_500, -5250],
  PLattachments: ['Drain', 16_000, -5300],
  layoutWell: ['Well', -800, -7050],
  wellDim: ['Label of a well', 2850, -7850],
  RainwaterInlet: ['Gully', 5700, -7400],
  extinguisher: ['Extinguishers', 7680, -7460],
  fireHydrant: ['Fire hydrant', 9900, -7380],
  wsdDevice: ['Equipment', 11_250, -7400],
  pool: ['Septic tank', 13_000, -7400],
}
/** Of each thing how many pipes reach it, and where its texts stand within its box. */
const thingsOf = ({ page }: EditorWindow) =>
  page.evaluate((types) => {
    const drawing = window.VelmoraApp?.drawing
    return (drawing?.entities() ?? [])
      .filter(({ typeName }) => types.includes(typeName))
      .map((thing: any) => {
        const pipes = (thing.lineIds ?? []).map((id: string) => drawing?.getObject(id))
        // Being listed in lineIds isn't enough: the pipe's axis must also pass within the thing's
        // reach of its position. A pipe that is gone gives undefined, which fails the comparison
        // and isn't counted.
        const reached = pipes.filter((pipe: any) => pipe?.axis.getNearest(thing.position).minDist <= thing.reach)
        const { minX, maxX, minY, maxY } = thing.bbox()
        const texts = thing.childEntities().map(({ attrs: { position: at } }: any) => {
          // Shares of the box don't change when the thing is moved or evenly scaled: a text 200
          // into a box 400 wide gives 0.5, and so does 400 into 800.
          const shares = [(at.x - minX) / (maxX - minX), (at.y - minY) / (maxY - minY)]
          return shares.map((share) => share.toFixed(1)).join('/')
        })
        return [thing.typeName, reached.length, ...texts].join(' ')
      })
      .sort()
  }, Object.keys(things))

const numbersOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'layoutWell')
      .map((well) => well.childEntities()[0].attrs.format),
  )

test('everything that stands on pipes or beside them is one object with its values', async () => {
  const id = newHeap(program.server, 'water')
  const user = await program.open(id, { width: 1500, height: 1000 })
  const other = await program.open(id, small)
  const { page } = user
  for (const [type, [title, x, y]] of Object.entries(things)) {
    const at = await user.at(p(x, y))
    await page.mouse.dblclick(at.x, at.y)
    await page.getByRole('region', { name: title, exact: true }).waitFor()
    const selected = await page.evaluate(() =>
      window.VelmoraApp?.drawing?.selectSet.data.map(({ typeName }) => typeName),
    )
    // The double click has to select the thing as a whole, not one of its parts or a pipe next to
    // it.
    expect(selected).toEqual([type])
    if (type === 'layoutWell') {
      await page.getByLabel('Number', { exact: true }).fill('Y7')
      // A name is a step when it is whole.
      await page.getByLabel('Number', { exact: true }).press('Enter')
      // The second well keeps its number, so the change reached only the one that was opened.
      await expect.poll(() => numbersOf(other)).toEqual(['Y7', 'Y2'])
    }
    await page.keyboard.press('Escape')
    // Waits until the panel is gone, so that it can't cover the next thing or be taken for its
    // panel.
    await page.getByRole('region', { name: title, exact: true }).waitFor({ state: 'hidden' })
  }
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('what belongs to a thing on pipes stays with it when all are scaled or copied', async () => {
  const id = newHeap(program.server, 'water')
  const user = await program.open(id)
  const other = await program.open(id, small)
  const { page } = user
  const before = await thingsOf(user)
  expect(before.filter((thing) => thing.startsWith('layoutWell'))).toEqual([
    'layoutWell 1 0.5/0.8',
    'layoutWell 2 0.5/0.8',
  ])
  // The steps build on each other: the copy is made of the scaled drawing. Scaling leaves the
  // descriptions as they were, and copying gives each of them twice.
  for (const [command, value, expected] of [
    ['SC', '2', before],
    ['CO', '0,-40000', [...before, ...before].sort()],
  ] as const) {
    await user.command('SA')
    await user.command(command)
    // The base point comes first; then the value is typed, a factor of 2 or an offset of 40,000
    // downwards.
    await user.click(p(8000, -6400))
    await user.command(value)
    await page.keyboard.press('Escape')
    for (const window of [user, other]) await expect.poll(() => thingsOf(window)).toEqual(expected)
  }
  await page.keyboard.press('Control+z')
  // Only the copy is undone. The drawing is still scaled, which its descriptions don't show, so
  // they equal those from the start.
  await expect.poll(() => thingsOf(other)).toEqual(before)
  expect([...user.errors, ...other.errors]).toEqual([])
})
