import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import { createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { cornerOf, OBJECTS_PER_ROOM, ROOM, roomsAcross } from '../building.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'
import { callsOf, listen } from './glCalls.ts'

/** What is measured in an open drawing, in milliseconds unless the name says otherwise. */

export interface Measured {
  value: number
  /** What the value is compared with. */
  yardstick?: number
}

async function fullRedraw(bench: BenchEditor): Promise<number> {
  const times: number[] = []
  for (let i = 0; i < 5; i++) times.push(await bench.redraw())
  return median(times)
}

/** Rooms from the lower left corner of the building on, with the width of one around them. */
function rooms(columns: number, rows: number): Bbox {
  const [minX, minY] = cornerOf(-1, -1)
  const [maxX, maxY] = cornerOf(columns + 1, rows)
  return { minX, minY, maxX, maxY }
}

/** Somebody who zooms all day has a program that the browser has compiled well. */
const WARM_UP = repeats(1000)
const ZOOM_FRAMES = repeats(300)
/** Between two steps of a wheel, in milliseconds: long enough for the processor to have done other things. */
const WHEEL_PAUSE = 50

/** The least that a page needs to answer an event: it asks for a frame, in which nothing but this work is done. */
function barePage(type: 'wheel' | 'pointermove', work: () => void) {
  // Beside the body: the program hears all that happens in there.
  const element = document.documentElement.appendChild(document.createElement('div'))
  let inFrame = 0
  element.addEventListener(type, (event) => {
    event.preventDefault()
    requestAnimationFrame(() => {
      const start = now()
      work()
      inFrame = now() - start
    })
  })
  return {
    element,
    /** The program has frames of its own, so only this one counts. */
    async time(run: () => void): Promise<number> {
      const start = now()
      run()
      const before = now() - start
      await new Promise((resolve) => requestAnimationFrame(resolve))
      return before + inFrame
    },
  }
}

/** The wheel zooms in and out about the middle of the whole drawing. */
export async function zoom(bench: BenchEditor): Promise<Measured> {
  const { gl, middle: at } = bench
  const step = (i: number) => bench.script(() => bench.wheel(at, i % 2 ? 100 : -100))
  let calls = () => {}
  const page = barePage('wheel', () => calls())
  const plainStep = () => page.time(() => bench.wheel(at, 100, page.element))
  const pause = () => new Promise((resolve) => setTimeout(resolve, WHEEL_PAUSE))
  const show = async (region?: Bbox) => {
    await bench.show(region)
    calls = await callsOf(gl, () => step(0))
    await step(1)
  }
  // Only the script is looked at, and painting would take most of the time.
  gl.enable(gl.RASTERIZER_DISCARD)
  // Of a small part: there is less to wait for.
  await show(rooms(1, 1))
  for (let i = 1; i <= WARM_UP; i++) {
    await step(i)
    await plainStep()
  }
  await show()
  const frames: number[] = []
  const plain: number[] = []
  for (let i = 1; i <= ZOOM_FRAMES; i++) {
    await pause()
    frames.push(await step(i))
    await pause()
    plain.push(await plainStep())
  }
  gl.disable(gl.RASTERIZER_DISCARD)
  page.element.remove()
  await bench.settled()
  return { value: median(frames), yardstick: median(plain) }
}

const MOVES = repeats(1000)
/** Of these all count for the slowest; the typical one is that of somebody who has drawn for a while. */
const FIRST_MOVES = repeats(1000)
/** How far from the pointer snapping looks, in pixels. */
const SNAP_RANGE = 10

function twoRooms(): Bbox {
  const [minX, minY] = cornerOf(5, 5)
  return { minX, minY, maxX: minX + 2 * ROOM[0], maxY: minY + 2 * ROOM[1] }
}
/** All over the canvas, in small steps. */
const placeOnWay = ({ width, height }: { width: number; height: number }, i: number): Point => ({
  x: width * (0.5 + 0.4 * Math.sin(i / 37)),
  y: height * (0.5 + 0.4 * Math.sin(i / 23)),
})

/** A line is being drawn over a few rooms, and every kind of point may be snapped to. */
export async function pointer(bench: BenchEditor): Promise<{ typical: Measured; slowest: Measured }> {
  const { editor, drawing, view } = bench
  await bench.show(twoRooms())
  const { objectSnap, osnapTrack, polar } = editor.systemSetting.snapSetting
  objectSnap.isActive = osnapTrack.isActive = polar.isActive = true
  objectSnap.snapOptions = [
    'point',
    'end',
    'mid',
    'center',
    'geoCenter',
    'quadrant',
    'insert',
    'perpendicular',
    'tangentPoint',
    'intersection',
    'nearest',
    'extensionPoint',
    'parallelPoint',
  ]
  editor.triggerCmd('drawLine')
  bench.click(bench.middle)
  const moves: number[] = []
  const searches: number[] = []
  const range = SNAP_RANGE / view.getTransform().a
  let box: Bbox
  // A search alone takes less than a microsecond: nothing that waits for an event could be compared with that.
  const page = barePage('pointermove', () => void drawing.searchEntities(box))
  for (let i = 0; i < FIRST_MOVES + MOVES; i++) {
    const at = placeOnWay(view.canvasSize, i)
    box = createByCenterAndDistance(view.pointInCanvas(at), range)
    searches.push(await page.time(() => bench.moveTo(at, page.element)))
    moves.push(await bench.script(() => bench.moveTo(at)))
  }
  page.element.remove()
  editor.cancelCmd()
  const typical = { value: median(moves.slice(FIRST_MOVES)), yardstick: median(searches.slice(FIRST_MOVES)) }
  return { typical, slowest: { value: Math.max(...moves) } }
}

const ROUNDS = repeats(6)
const MOVES_OF_ROUND = repeats(200)

/** The command that offers a dimension for what lies under the pointer, beside moves without a command. */
export async function smartDimension(bench: BenchEditor): Promise<Measured> {
  const { editor, view } = bench
  await bench.show(twoRooms())
  const moves: number[] = []
  const plain: number[] = []
  for (let round = 0; round < ROUNDS; round++)
    for (const times of [plain, moves]) {
      if (times === moves) await editor.triggerCmd('smartDimension')
      for (let i = 0; i < MOVES_OF_ROUND; i++) {
        const at = placeOnWay(view.canvasSize, round * MOVES_OF_ROUND + i)
        const time = await bench.script(() => bench.moveTo(at))
        // In the first round the browser compiles.
        if (round) times.push(time)
      }
      editor.cancelCmd()
    }
  return { value: median(moves), yardstick: median(plain) }
}

/** The corners of a window on the screen. */
function cornersOf({ view }: BenchEditor, { minX, minY, maxX, maxY }: Bbox): [Point, Point] {
  return [view.pointInPage({ x: minX, y: maxY }), view.pointInPage({ x: maxX, y: minY })]
}

const SELECTED = 50_000

/** Two clicks open and close a window over 50,000 entities. */
export async function select(bench: BenchEditor, objects: number): Promise<Measured> {
  const across = roomsAcross(objects)
  await bench.show(rooms(across, across + 1))
  const yardstick = await fullRedraw(bench)
  const wanted = Math.min(SELECTED, objects / 2)
  const [from, to] = cornersOf(bench, rooms(across, Math.ceil(wanted / OBJECTS_PER_ROOM / across)))
  const times: number[] = []
  for (let i = 0; i < 3; i++) {
    await bench.frames(() => bench.click(from))
    await bench.frames(() => bench.moveTo(to))
    times.push(Math.max(...(await bench.frames(() => bench.click(to)))))
    const count = bench.drawing.selectSet.getSelectNum()
    if (count < 0.9 * wanted) throw new Error(`The window selected ${count} entities`)
    await bench.frames(() => bench.drawing.selectSet.reset())
  }
  return { value: median(times), yardstick }
}

/** Everything is selected: with the palette that shows what it has in common, and without. */
export async function palette(bench: BenchEditor): Promise<Measured> {
  const { editor, drawing } = bench
  await bench.show()
  const selecting = async (isOpen: boolean): Promise<number> => {
    editor.pageState?.set('propertyVisible', isOpen)
    const times: number[] = []
    for (let i = 0; i < 3; i++) {
      await bench.settled()
      const frames = await bench.frames(() => editor.triggerCmd('selectAll'))
      while (isOpen && !document.querySelector('.property-row')) frames.push(await bench.frame())
      times.push(frames.reduce((sum, time) => sum + time, 0))
      await bench.frames(() => drawing.selectSet.reset())
    }
    return median(times)
  }
  const yardstick = await selecting(false)
  const value = await selecting(true)
  editor.pageState?.set('propertyVisible', false)
  return { value, yardstick }
}

const FOLLOWING_FRAMES = repeats(40)
/** Entities that are being moved. Those inside blocks count as well, and more than 50,000 are refused. */
const FOLLOWING = 20_000

async function follow(bench: BenchEditor): Promise<number> {
  const { width, height } = bench.view.canvasSize
  const times: number[] = []
  for (let i = 0; i < FOLLOWING_FRAMES; i++) {
    const at = { x: width * (0.5 + 0.4 * Math.sin(i / 5)), y: height * (0.5 + 0.4 * Math.cos(i / 7)) }
    times.push(await bench.frame(() => bench.moveTo(at)))
  }
  return median(times)
}

/** A line that is being drawn across the whole building; a part of the building that is being moved. */
export async function preview(bench: BenchEditor): Promise<{ line: Measured; moved: Measured }> {
  await bench.show()
  const { editor, drawing } = bench
  const yardstick = await fullRedraw(bench)
  editor.triggerCmd('drawLine')
  bench.click(bench.middle)
  const line = await follow(bench)
  editor.cancelCmd()
  await bench.frames(() => drawing.selectSet.addEntities(drawing.entities().slice(0, FOLLOWING), null, true))
  editor.triggerCmd('move')
  if (!drawing.selectSet.getSelectNum()) throw new Error('So many entities may not be moved')
  bench.click(bench.middle)
  const moved = await follow(bench)
  editor.cancelCmd()
  await bench.frames(() => drawing.selectSet.reset())
  return { line: { value: line, yardstick }, moved: { value: moved, yardstick } }
}

const MOVED = 10_000

/** From the click that ends the command until the server has acknowledged it. */
export async function move(bench: BenchEditor): Promise<{ time: number; records: string[] }> {
  await bench.show()
  const { editor, drawing } = bench
  const entities = drawing.entities().slice(0, MOVED)
  const times: number[] = []
  for (let i = 0; i < 5; i++) {
    await bench.frames(() => drawing.selectSet.addEntities(entities, null, true))
    editor.triggerCmd('move')
    const { x, y } = bench.middle
    bench.click({ x, y })
    await bench.frames(() => bench.moveTo({ x: x + 50, y: y + 20 }))
    const start = now()
    bench.click(i % 2 ? { x: x - 50, y: y - 20 } : { x: x + 50, y: y + 20 })
    await queueOf(drawing).whenEmpty()
    times.push(now() - start)
    await bench.settled()
  }
  return { time: median(times), records: entities.map((entity) => JSON.stringify(entity.attrs)) }
}

const RECOLORED = repeats(100)

/** Bytes that one entity's new colour sends to the graphics memory, and the meshes that were built for all of them. */
export async function recolor(bench: BenchEditor): Promise<{ bytes: number; meshes: number }> {
  await bench.show()
  const { drawing, view, gl } = bench
  let bytes = 0
  let meshes = 0
  const end = listen(gl, (name, args) => {
    if (!/^(buffer|tex)(Sub)?(Data|Image2D)$/.test(name)) return
    const data = args.find((value) => ArrayBuffer.isView(value)) as Uint8Array | undefined
    bytes += data?.byteLength ?? 0
    if (name === 'bufferData' && args[0] === gl.ARRAY_BUFFER) meshes++
  })
  const entities = drawing.entities()
  for (let i = 0; i < RECOLORED; i++) {
    const entity = entities[Math.floor((i * entities.length) / RECOLORED)]
    const transaction = new BatchRequestTransaction(drawing, view)
    entity.updateAttrs((draft) => {
      draft.color = String(1 + (i % 6))
    })
    transaction.updateEntity(entity)
    await bench.frames(() => void transaction.commit('color'))
  }
  end()
  await queueOf(drawing).whenEmpty()
  return { bytes: bytes / RECOLORED, meshes }
}
