/**
 * How the program does on large drawings, each figure beside a yardstick of the same run.
 *
 *   npm run bench
 *   npm run bench -- --only pointer --size 100000
 *   npm run bench -- --quick
 */
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import type { BrowserContext, Page } from 'playwright-core'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Program } from '#testing/program.ts'
import { storeBuilding } from './drawing.ts'
import { geometryBench } from './geometry.ts'
import { median } from './page/clock.ts'
import type { ActionName } from './page/houses.ts'
import type {} from './page/models.ts'
import { noteGraphicsStart, type Opening } from './page/opening.ts'
import type { Measured } from './page/rows.ts'
import { root, startMeasured } from './program.ts'
import { measureUndo } from './undo.ts'
import { earlierFigures, type Figure, type Row, save, table } from './results.ts'
import { writeRecords } from './sqlite.ts'

/**
 * The names tie the figures to their titles. `satisfies` checks the entries but keeps each name as
 * a literal type, which `Name` needs; declaring the list as `Row[]` would turn the names into
 * plain strings.
 */
const rows = [
  { name: 'load', title: 'record stream to database / JSON.parse', aim: '3 ×' },
  { name: 'compare', title: 'comparing two versions / loading one of them', aim: '1 ×' },
  { name: 'open', title: 'opening to the complete picture / fetching and parsing', aim: '3.6 ×, small 10 ×' },
  { name: 'first', title: 'first part of the picture / the complete one', aim: '0.25 ×' },
  { name: 'longest', title: 'longest task of opening, without starting the graphics', aim: '100 ms' },
  { name: 'zoom', title: 'script of a zoom frame / the same calls in a bare page', aim: '1.3 ×, growth 1' },
  { name: 'pointer', title: 'script of a pointer move / one search in a bare page', aim: '10 ×' },
  { name: 'slowest', title: 'slowest of 1,000 pointer moves', aim: '16 ms' },
  { name: 'smart', title: 'pointer move of the smart dimension / without a command', aim: '2 ×' },
  { name: 'select', title: 'longest frame of selecting 50,000 / full redraw', aim: '1.5 ×' },
  { name: 'palette', title: 'selecting everything with the property palette / without', aim: '1.5 ×' },
  { name: 'preview', title: 'frame of a preview / full redraw', aim: '0.2 ×' },
  { name: 'moving', title: 'frame of 20,000 moving entities / full redraw', aim: '0.2 ×' },
  { name: 'move', title: 'moving 10,000, acknowledged / SQLite alone', aim: '4 ×' },
  { name: 'recolor', title: 'meshes built for 100 new colours', aim: '0', unit: 'meshes' },
  { name: 'memory', title: 'memory of a line / its parsed record', aim: '4 ×', unit: 'bytes' },
  { name: 'wall', title: 'dragging the end of one of 5,000 walls / of 60', aim: '2 ×' },
  { name: 'opening', title: 'moving a hole over 5,000 walls / over 60', aim: '2 ×' },
  { name: 'rooms', title: 'committing the move of a wall among 300 rooms / among 3', aim: '2 ×' },
  { name: 'pipe', title: 'committing the move of a pipe among 10,000 / among 200', aim: '3 ×' },
  { name: 'water', title: 'sizes and diagram of 2,000 sprinkler pipes / of 200', aim: '15 ×' },
  { name: 'duct', title: 'committing the push of a duct among 5,000 / among 100', aim: '3 ×' },
  { name: 'wire', title: 'drawing a wire across 20 others among 10,000 / among 200', aim: '3 ×' },
  { name: 'book', title: 'bringing in a calculation drawing of 20,000 / copying it', aim: '3 ×' },
  // The longest time for which the page answers nothing: in a plan of many houses / in one house.
  { name: 'erase', title: 'erasing in a plan of many houses / in a house', aim: '1 ×, many below 1 s' },
  { name: 'eraseUndo', title: 'undoing the erasing, many houses / one', aim: '1 ×, many below 1 s' },
  { name: 'eraseRedo', title: 'erasing again, many houses / one', aim: '1 ×, many below 1 s' },
  { name: 'copy', title: 'copying in a plan of many houses / in a house', aim: '1 ×, many below 1 s' },
  { name: 'copyUndo', title: 'undoing the copy, many houses / one', aim: '1 ×, many below 1 s' },
  { name: 'color', title: 'a new colour in a plan of many houses / in a house', aim: '1 ×, many below 1 s' },
  { name: 'colorUndo', title: 'undoing the colour, many houses / one', aim: '1 ×, many below 1 s' },
  { name: 'layer', title: 'another layer in a plan of many houses / in a house', aim: '1 ×, many below 1 s' },
  { name: 'layerUndo', title: 'undoing the layer, many houses / one', aim: '1 ×, many below 1 s' },
  { name: 'search', title: 'first search for a text in many houses / in one', aim: '100 ms' },
  { name: 'areas', title: 'table of the areas of many houses / of one', aim: '100 ms' },
  { name: 'off', title: 'the layer of the walls off, many houses / one', aim: '100 ms' },
  { name: 'freeze', title: 'the layer of the walls frozen, many houses / one', aim: '100 ms' },
  { name: 'lock', title: 'the layer of the walls locked, many houses / one', aim: '100 ms' },
  { name: 'offOthers', title: 'all other layers off, many houses / one', aim: '100 ms' },
  { name: 'openAll', title: 'all layers on again, many houses / one', aim: '100 ms' },
  { name: 'openAllUndo', title: 'undoing all layers on, many houses / one', aim: '100 ms' },
  { name: 'replace', title: 'replacing a text in many houses / in one', aim: '1 ×' },
  { name: 'moveWall', title: 'moving a wall in a plan of many houses / in a house', aim: '1 ×' },
  { name: 'dragGrip', title: 'dragging the grip of a wall, many houses / one', aim: '1 ×' },
  { name: 'placeDoor', title: 'placing a door, many houses / one', aim: '1 ×' },
  { name: 'placeRoom', title: 'placing the name of a room, many houses / one', aim: '1 ×' },
  { name: 'placeDimension', title: 'placing a dimension, many houses / one', aim: '1 ×' },
  { name: 'quickSelect', title: 'selecting by a property in many houses / in one', aim: '100 ms' },
  { name: 'previewPrint', title: 'preview of printing a house among many / alone', aim: '1 ×' },
  { name: 'savePdf', title: 'PDF of a house among many / alone', aim: '1 ×' },
  { name: 'compareVersions', title: 'comparing versions of many houses / of one', aim: '100 ms' },
  { name: 'listPicture', title: 'picture for the list of drawings, many houses / one', aim: '100 ms' },
  { name: 'undoElsewhere', title: 'undo under a colleague’s steps in other flats / under none', aim: '2 ×' },
  { name: 'undoBeside', title: 'undo under a colleague’s steps on the same walls / under none', aim: '20 ×' },
  { name: 'modelOpen', title: 'first picture of a model / of a bare scene', aim: '2 ×' },
  { name: 'modelFrame', title: 'full frame of a model / of a bare scene', aim: '1.4 ×' },
  { name: 'modelLit', title: 'frame in which a face lights up / full frame', aim: '0.1 ×' },
  { name: 'modelPick', title: 'pick in a model / full frame', aim: '0.05 ×' },
] satisfies Row[]
/**
 * With this union a misspelt row in `groups` or in a call of `add` fails to compile.
 */
type Name = (typeof rows)[number]['name']

/** What is done to many objects at once. */
const steps = [
  ...(['erase', 'eraseUndo', 'eraseRedo', 'copy', 'copyUndo'] as const),
  ...(['color', 'colorUndo', 'layer', 'layerUndo'] as const),
]

/** What `--only` chooses from, with the rows that are measured together. */
const groups = {
  load: ['load'],
  compare: ['compare'],
  memory: ['memory'],
  open: ['open', 'first', 'longest'],
  zoom: ['zoom'],
  pointer: ['pointer', 'slowest', 'smart'],
  select: ['select', 'palette'],
  preview: ['preview', 'moving'],
  move: ['move'],
  recolor: ['recolor'],
  walls: ['wall', 'opening'],
  rooms: ['rooms'],
  pipes: ['pipe'],
  water: ['water'],
  ducts: ['duct'],
  wires: ['wire'],
  books: ['book'],
  houses: [
    ...steps,
    ...(['search', 'areas', 'off', 'freeze', 'lock', 'offOthers', 'openAll', 'openAllUndo'] as const),
    ...(['replace', 'moveWall', 'dragGrip', 'placeDoor', 'placeRoom', 'placeDimension'] as const),
    ...(['quickSelect', 'previewPrint', 'savePdf', 'compareVersions', 'listPicture'] as const),
  ],
  models: ['modelOpen', 'modelFrame', 'modelLit', 'modelPick'],
  undo: ['undoElsewhere', 'undoBeside'],
  geometry: [],
} satisfies Record<string, Name[]>
type Group = keyof typeof groups

/**
 * Options that aren't listed here make `parseArgs` throw. All sizes and ports arrive as text and
 * are converted where they are used.
 */
const { values } = parseArgs({
  options: {
    only: { type: 'string' },
    size: { type: 'string' },
    port: { type: 'string', default: '0' },
    // Each row once, with its smallest sizes: whether it can still be measured.
    quick: { type: 'boolean', default: false },
  },
})
const { quick } = values
// A wrong group is refused here, before a server or browser is started, because otherwise `wants`
// would be false for each group and the run would end without figures.
if (values.only && !(values.only in groups)) {
  console.error(`--only takes one of: ${Object.keys(groups).join(', ')}`)
  process.exit(2)
}
/**
 * Without `--only` every group is wanted.
 */
const wants = (group: Group) => !values.only || values.only === group
/** Most drawings are no larger, and what opening takes by itself shows in them. */
const SMALL = 10_000
const QUICK = 10_000
/**
 * A size given by hand wins over `--quick` and replaces both usual sizes.
 */
const sizes = values.size ? [Number(values.size)] : quick ? [QUICK] : [100_000, 300_000]
const figures: Figure[] = []

const WINDOW = { width: 1280, height: 800, query: quick ? '&quick' : '' }
/**
 * The median of these openings is reported, so a single slow one doesn't decide the figure.
 */
const OPENINGS = quick ? 1 : 5

/** A page of the program without a drawing. */
async function openEmpty(program: Program): Promise<Page> {
  const { page } = await program.open('', { ...WINDOW, now: true })
  await page.waitForFunction(() => window.VelmoraApp?.getCanvasOwner())
  return page
}

/**
 * Clocks tick in tenths of a millisecond, which is more than a page needs to answer an event. A page that shuts itself off
 * from others has one that is twenty times as fine.
 */
async function refineClock(context: BrowserContext): Promise<void> {
  // Only the document is fetched here and passed on with two more headers, as these decide whether
  // the page is isolated. Scripts, pictures and requests for data go on unchanged.
  await context.route('**/*', async (route) => {
    if (route.request().resourceType() !== 'document') return route.continue()
    const response = await route.fetch()
    const headers = {
      ...response.headers(),
      'cross-origin-opener-policy': 'same-origin',
      'cross-origin-embedder-policy': 'credentialless',
    }
    await route.fulfill({ response, headers })
  })
}

/** Bytes for each line in one of its forms. */
async function heldBytes(page: Page, id: string, form: 'records' | 'objects'): Promise<number> {
  const client = await page.context().newCDPSession(page)
  const used = async () => {
    // Without a collection before each reading, garbage from earlier work would be counted as
    // memory of the lines.
    await client.send('HeapProfiler.collectGarbage')
    return (await client.send('Runtime.getHeapUsage')).usedSize
  }
  // The page keeps what it was last told to hold. Letting go of it first gives a clean starting
  // point, which matters because this function is called twice on the same page.
  await page.evaluate((drawing) => window.benchmark.records.hold(window.benchmark.app, drawing, 'nothing'), id)
  const before = await used()
  const lines = await page.evaluate(
    ([drawing, kind]) => window.benchmark.records.hold(window.benchmark.app, drawing, kind),
    [id, form] as const,
  )
  const after = await used()
  await client.detach()
  // The growth is spread over the number of lines the page reports: 12,000,000 bytes more for
  // 60,000 lines are 200 bytes each.
  return (after - before) / lines
}

/** A model of 2,000 parts with a million triangles and their edges. */
async function measureModels(program: Program): Promise<void> {
  console.log('A model of 2,000 parts …')
  const { page } = await program.openModel('Box', WINDOW)
  const measured = await page.evaluate(() => window.measureModels())
  // The keys that the page returns are used as row names unchanged, so they have to match the
  // names in `rows`.
  for (const [row, { value, yardstick }] of Object.entries(measured)) {
    figures.push({ row, size: 2000, value, yardstick })
    console.log(`  ${row}: ${value.toPrecision(3)} / ${yardstick?.toPrecision(3)}`)
  }
  // Closing the whole context rather than the page alone also ends its session, so the next
  // measurement starts in a fresh one.
  await page.context().close()
}

/** The same drag in a small plan and in a large one. */
async function measureWalls(program: Program): Promise<void> {
  console.log('Plans of 60 and of 5,000 walls …')
  // Each size gets its own drawing and its own page. Both drags run one after the other in that
  // page, so the second one meets the plan as the first has left it.
  const measureIn = async (across: number) => {
    const { id } = await program.server.newDrawing([])
    const { page } = await program.open(id, WINDOW)
    await page.evaluate((rooms) => window.benchmark.walls.storeWalls(window.benchmark.editor, rooms), across)
    const wall = await page.evaluate(() => window.benchmark.walls.dragEnd(window.benchmark.editor))
    const opening = await page.evaluate(() => window.benchmark.walls.moveOpening(window.benchmark.editor))
    await page.context().close()
    return { wall, opening }
  }
  const small = await measureIn(5)
  // A quick run takes the small plan for both sides, which makes the ratio 1. That does no harm,
  // as quick figures are neither saved nor shown in the table.
  const large = quick ? small : await measureIn(50)
  for (const row of ['wall', 'opening'] as const) {
    const [yardstick, value] = [small[row], large[row]]
    figures.push({ row, size: 5000, value, yardstick })
    console.log(`  ${row}: ${value.toPrecision(3)} / ${yardstick.toPrecision(3)}`)
  }
}

/** The same move in a storey of few rooms and in one of many. */
async function measureRooms(program: Program): Promise<void> {
  console.log('Storeys of 3 and of 300 rooms …')
  // The number of rooms is the product of both arguments: 3 × 1 for the yardstick and 20 × 15 =
  // 300 for the large storey.
  const measureIn = async (across: number, rows: number) => {
    const { id } = await program.server.newDrawing([])
    const { page } = await program.open(id, WINDOW)
    const time = await page.evaluate(
      ([columns, lines]) => window.benchmark.walls.moveAmongRooms(window.benchmark.editor, columns, lines),
      [across, rows] as const,
    )
    await page.context().close()
    return time
  }
  const yardstick = await measureIn(3, 1)
  const value = quick ? yardstick : await measureIn(20, 15)
  figures.push({ row: 'rooms', size: 300, value, yardstick })
  console.log(`  rooms: ${value.toPrecision(3)} / ${yardstick.toPrecision(3)}`)
}

/** The same step among few objects and among many. */
async function measureAmong(
  program: Program,
  row: 'pipe' | 'water' | 'duct' | 'wire',
  [few, many]: [number, number],
  step: (page: Page, count: number) => Promise<number>,
): Promise<void> {
  console.log(`${row}: plans of ${few} and of ${many} …`)
  // A new drawing for each count keeps the objects of the small plan out of the large one. The
  // page is closed before the next one opens, so the two don't compete for the processor.
  const measureIn = async (count: number) => {
    const { id } = await program.server.newDrawing([])
    const { page } = await program.open(id, WINDOW)
    const time = await step(page, count)
    await page.context().close()
    return time
  }
  const yardstick = await measureIn(few)
  const value = quick ? yardstick : await measureIn(many)
  // The figure is filed under the larger count even in a quick run, where only the smaller one was
  // measured.
  figures.push({ row, size: many, value, yardstick })
  console.log(`  ${row}: ${value.toPrecision(3)} / ${yardstick.toPrecision(3)}`)
}
/**
 * The inner function runs in the browser and can't see variables from here, so the count has to be
 * handed over as an argument of `evaluate`. The three functions below do the same.
 */
const measurePipes = (program: Program) =>
  measureAmong(program, 'pipe', [200, 10_000], (page, count) =>
    page.evaluate((n) => window.benchmark.pipes.movePipe(window.benchmark.editor, n), count),
  )
/**
 * The large plan has ten times as many pipes as the small one, so work that grows evenly with them
 * would give a ratio of about 10, within the aim of 15.
 */
const measureWater = (program: Program) =>
  measureAmong(program, 'water', [200, 2000], (page, count) =>
    page.evaluate((n) => window.benchmark.water.sizeAndDraw(window.benchmark.editor, n), count),
  )
const measureDucts = (program: Program) =>
  measureAmong(program, 'duct', [100, 5000], (page, count) =>
    page.evaluate((n) => window.benchmark.ducts.pushDuct(window.benchmark.editor, n), count),
  )
const measureWires = (program: Program) =>
  measureAmong(program, 'wire', [200, 10_000], (page, count) =>
    page.evaluate((n) => window.benchmark.wires.drawAcross(window.benchmark.editor, n), count),
  )

async function measureBooks(program: Program): Promise<void> {
  const size = quick ? 2000 : 20_000
  console.log(`A calculation drawing of ${size.toLocaleString('en')} objects …`)
  // The building is stored before the page opens, so the time for generating and committing it
  // isn't part of what the page measures.
  const id = await storeBuilding(program.server, size)
  const { page } = await program.open(id, WINDOW)
  const measured = await page.evaluate(
    (drawing) => window.benchmark.books.bringIn(window.benchmark.editor, drawing),
    id,
  )
  // The spread brings in both the value and its yardstick, as the page measures the two in one
  // call.
  figures.push({ row: 'book', size, ...measured })
  console.log(`  book: ${measured.value.toPrecision(3)} / ${measured.yardstick?.toPrecision(3)}`)
  await page.context().close()
}

const HOUSES = 115
/** Each action on one house is tried so often. */
const ROUNDS = 3
/** What a house is made of, by the names of samples. */
const PLANS = ['house', 'electrical plan', 'ventilation', 'water supply', 'structure'].map((name) => `Sample ${name}`)

/** What one does all day, in a plan of many houses and in a single one. */
async function measureHouses(program: Program): Promise<void> {
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  // A sample that the server doesn't have yields an empty list, which `flatMap` drops, so the
  // house is then drawn from the remaining ones without an error.
  const plans = PLANS.flatMap((plan) => body.find(({ name }) => name === plan)?.id ?? [])
  // Draws one house and, for more than one, lets the page make the others from it. The returned
  // number of objects is that of the single house, whatever the count, and later serves as the
  // smallest number to act on.
  const draw = async (houses: number) => {
    const { id } = await program.server.newDrawing([])
    const { page } = await program.open(id, WINDOW)
    // Zero switches off the time limit of Playwright, which long steps in a plan of many houses
    // could exceed.
    page.setDefaultTimeout(0)
    const objects = await page.evaluate((ids) => window.benchmark.houses.drawHouse(window.benchmark.editor, ids), plans)
    if (houses > 1)
      await page.evaluate((count) => window.benchmark.houses.drawHouses(window.benchmark.editor, count), houses)
    await page.context().close()
    return { id, objects }
  }
  /** Times of one go swing by half; the first one is slower than all others. */
  const measureIn = async (id: string, objects: number, rounds: number, only?: readonly string[]) => {
    const opened = await program.open(id, { ...WINDOW, now: true })
    const { page } = opened
    page.setDefaultTimeout(0)
    // Waiting for the picture keeps the rest of the opening out of the first action's time.
    await opened.rendered()
    // The page decides which actions exist and in which order they run. Keeping that order is
    // essential, because an undo takes back whatever was done just before it.
    const names = await page.evaluate(() => Object.keys(window.benchmark.houses.actions) as ActionName[])
    // Each step has its undo after it.
    const round = names.filter((name) => !only || only.includes(name) || name === 'eraseUndoAgain')
    const times = new Map<string, number[]>(names.map((name) => [name, []]))
    // The whole round is repeated rather than each action by itself, so every undo still directly
    // follows its step. Three rounds of a, b give a, b, a, b, a, b.
    for (const name of Array.from({ length: rounds }, () => round).flat()) {
      const { longest } = await page.evaluate(
        ([action, count]) => window.benchmark.houses.act(window.benchmark.editor, action, count),
        [name, objects] as const,
      )
      times.get(name)?.push(longest)
    }
    await page.context().close()
    // The caller gets a function that looks up the median of an action. It may be asked only for
    // actions that were part of the round, since the others have no times.
    return (name: string) => median(times.get(name) as number[])
  }
  console.log(`Plans of a house and of ${HOUSES} …`)
  const house = await draw(1)
  // The single house is measured once, and its times are the yardstick for all three numbers of
  // objects below.
  const alone = await measureIn(house.id, house.objects, quick ? 1 : ROUNDS)
  // A quick run has shown by now that each action still works, so it skips the large plan and adds
  // no figures for houses.
  if (quick) return
  const { id } = await draw(HOUSES)
  for (const objects of [house.objects, 5000, 20_000]) {
    // At 20,000 objects only the steps that work on many objects at once are measured, while at
    // 5000 and at the size of one house all rows of the group are.
    const rowsOf = objects > 5000 ? steps : groups.houses
    const isOne = objects === house.objects
    // The smallest number of objects is tried three times because short times swing more; the
    // larger ones run once. All three goes open the same stored drawing anew.
    const times = await measureIn(id, objects, isOne ? ROUNDS : 1, rowsOf === steps ? steps : undefined)
    for (const row of rowsOf) {
      const [value, yardstick] = [times(row), alone(row)]
      figures.push({ row, size: objects, value, yardstick })
      console.log(`  ${row} of ${objects}: ${value.toPrecision(3)} / ${yardstick.toPrecision(3)}`)
    }
  }
}

/**
 * The parameter hides the global `wants`, so a caller can narrow the run to fewer groups than the
 * command line asks for, as the one for the small drawing does.
 */
async function measure(program: Program, size: number, wants: (group: Group) => boolean): Promise<void> {
  console.log(`A drawing of ${size.toLocaleString('en')} objects …`)
  const id = await storeBuilding(program.server, size)
  const add = (row: Name, { value, yardstick }: Measured) => {
    figures.push({ row, size, value, yardstick })
    console.log(`  ${row}: ${value.toPrecision(3)}${yardstick === undefined ? '' : ` / ${yardstick.toPrecision(3)}`}`)
  }

  // These four share one page without a drawing, which spares the others the picture and the
  // editor's work on it. It is opened only if at least one of them is wanted.
  if ((['load', 'compare', 'memory', 'open'] as const).some(wants)) {
    const page = await openEmpty(program)
    if (wants('load'))
      add('load', await page.evaluate((drawing) => window.benchmark.records.load(window.benchmark.app, drawing), id))
    if (wants('compare'))
      add(
        'compare',
        await page.evaluate((drawing) => window.benchmark.records.compare(window.benchmark.app, drawing), id),
      )
    if (wants('memory'))
      add('memory', {
        value: await heldBytes(page, id, 'objects'),
        yardstick: await heldBytes(page, id, 'records'),
      })
    if (wants('open')) {
      // Fetching and parsing the same drawing without showing it is the yardstick for opening; its
      // number of runs goes down from 15 to 3 for drawings above 10,000 objects.
      const plain = await page.evaluate(
        ([drawing, runs]) => window.benchmark.records.fetchAndParse(window.benchmark.app, drawing, runs),
        // Short times swing.
        [id, size > SMALL ? 3 : 15] as const,
      )
      const openings: Opening[] = []
      for (let i = 0; i < OPENINGS; i++) {
        // The browser knows the program, but not the drawing.
        const empty = await openEmpty(program)
        // What that page still fetches and builds isn't the drawing's time.
        await empty.waitForLoadState('networkidle')
        // The drawing opens in the context of the empty page, whose cache already has the
        // program's files. A new context would have to load them again and add that to the time.
        const context = empty.context()
        // The script has to be registered before the page with the drawing is opened, as
        // Playwright runs it ahead of that page's own scripts.
        await context.addInitScript(noteGraphicsStart)
        const { page: opened } = await program.open(id, { context })
        openings.push(await opened.evaluate(() => window.benchmark.opening))
        await context.close()
      }
      // Each part gets its own median, so the three numbers needn't come from the same opening.
      // With five openings of 900, 950, 1000, 1100 and 3000 ms the slow one has no effect and 1000
      // is reported.
      const [first, complete, longest] = (['first', 'complete', 'longest'] as const).map((part) =>
        median(openings.map((opening) => opening[part])),
      )
      add('open', { value: complete, yardstick: plain })
      // The median of the complete picture is the value of one row and the yardstick of the next,
      // so both rows rest on the same openings.
      add('first', { value: first, yardstick: complete })
      add('longest', { value: longest })
    }
    await page.context().close()
  }

  const inEditor = (['zoom', 'pointer', 'select', 'preview', 'move', 'recolor'] as const).filter(wants)
  // Leaving here spares opening a large drawing when none of the groups that need the editor is
  // wanted.
  if (!inEditor.length) return
  // The finer clock has to be arranged before the page loads, because the headers count only when
  // the document arrives. The interception can therefore be removed straight afterwards.
  const { page } = await program.open(id, { ...WINDOW, prepare: refineClock })
  // The way round through this program would be counted with every request.
  await page.context().unrouteAll()
  // From here on the browser has a mouse, whose events can be repeated.
  await page.mouse.move(WINDOW.width / 2, WINDOW.height / 2)
  if (wants('zoom')) add('zoom', await page.evaluate(() => window.benchmark.rows.zoom(window.benchmark.editor)))
  if (wants('pointer')) {
    const { typical, slowest } = await page.evaluate(() => window.benchmark.rows.pointer(window.benchmark.editor))
    add('pointer', typical)
    add('slowest', slowest)
    add('smart', await page.evaluate(() => window.benchmark.rows.smartDimension(window.benchmark.editor)))
  }
  // All groups from here on share this page, so their order is part of the conditions: each starts
  // from what the one before has left behind.
  if (wants('select')) {
    add('select', await page.evaluate((n) => window.benchmark.rows.select(window.benchmark.editor, n), size))
    add('palette', await page.evaluate(() => window.benchmark.rows.palette(window.benchmark.editor)))
  }
  if (wants('preview')) {
    const { line, moved } = await page.evaluate(() => window.benchmark.rows.preview(window.benchmark.editor))
    add('preview', line)
    add('moving', moved)
  }
  if (wants('move')) {
    // The page returns the records it has moved, and writing those same records with SQLite alone,
    // outside the browser, gives the yardstick.
    const { time, records } = await page.evaluate(() => window.benchmark.rows.move(window.benchmark.editor))
    add('move', { value: time, yardstick: writeRecords(records) })
  }
  if (wants('recolor'))
    add('recolor', {
      value: (await page.evaluate(() => window.benchmark.rows.recolor(window.benchmark.editor))).meshes,
    })
  await page.context().close()
}

/** The columns are the steps of the colleague. */
async function measureUndos({ server }: Program): Promise<void> {
  // An undo without any steps of a colleague is measured once and is the yardstick for both rows
  // and all numbers of steps.
  const alone = await measureUndo(server, 0, false)
  for (const steps of quick ? [2] : [20, 100, 400])
    for (const [row, isBeside] of [
      ['undoElsewhere', false],
      ['undoBeside', true],
    ] as const) {
      const value = await measureUndo(server, steps, isBeside)
      // In a quick run the result is only printed.
      if (!quick) figures.push({ row, size: steps, value, yardstick: alone })
      console.log(`  ${row} under ${steps}: ${value.toPrecision(3)} / ${alone.toPrecision(3)}`)
    }
}

// The geometry runs in this process, so when it is the only group asked for, neither server nor
// browser is started.
if (values.only !== 'geometry') {
  const program = await startMeasured(Number(values.port))
  // The program is closed even if a measurement throws. The error then still ends the run, and
  // nothing is saved, since saving comes after this block.
  try {
    if (wants('models')) await measureModels(program)
    if (wants('walls')) await measureWalls(program)
    if (wants('rooms')) await measureRooms(program)
    if (wants('pipes')) await measurePipes(program)
    if (wants('water')) await measureWater(program)
    if (wants('ducts')) await measureDucts(program)
    if (wants('wires')) await measureWires(program)
    if (wants('books')) await measureBooks(program)
    if (wants('houses')) await measureHouses(program)
    if (wants('undo')) await measureUndos(program)
    // When `--only` names one of the groups above, the large drawings aren't built, as nothing
    // would be measured in them. Without `--only` the empty text matches none of the names and the
    // sizes are run.
    if (
      !['models', 'walls', 'rooms', 'pipes', 'water', 'ducts', 'wires', 'books', 'houses', 'undo'].includes(
        values.only ?? '',
      )
    ) {
      // The small drawing is added for the opening rows alone, and only when neither a size nor a
      // quick run was asked for. `--only open` thus gives three sizes: 10,000, 100,000 and
      // 300,000.
      if (!values.size && !quick && wants('open')) await measure(program, SMALL, (group) => group === 'open')
      for (const size of sizes) await measure(program, size, wants)
    }
  } finally {
    await program.close()
  }
  if (!quick) {
    const folder = join(root, 'bench/out')
    // The earlier figures are read before the new ones are saved into the same folder, so this run
    // isn't compared with itself.
    const earlier = earlierFigures(folder)
    const file = save(folder, figures)
    console.table(table(rows, figures, earlier))
    console.log(`Written to ${file}`)
  }
}
// These speeds have no yardstick and are printed in a table of their own; they don't enter the
// saved figures. `--only geometry --quick` therefore measures nothing.
if (wants('geometry') && !quick)
  console.table(
    Object.fromEntries(
      geometryBench().map(({ name, perSecond }) => [name, { 'millions a second': perSecond.toFixed(2) }]),
    ),
  )
// Ends the process even if something still holds it open. An error above never gets this far, so
// it isn't turned into a success.
process.exit(0)
