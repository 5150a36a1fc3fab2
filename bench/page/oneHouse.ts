import { comparisonOf } from '#editor/app/comparisonApp.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { defaultParams, type PrintDraft } from '#ui/print/pageSetting.ts'
import type { BenchEditor } from './editor.ts'

/** What one does on a single house, by the pointer and in dialogs, whatever else is in the drawing. */

/** Where the plan of the first house lies. */
const PLAN = { minX: 0, minY: 0, maxX: 25_000, maxY: 25_000 }

/** Those of the first house, from its lower left. Undone steps put objects elsewhere among the others. */
function ofHouse({ drawing }: BenchEditor, typeName: string): DbEntity[] {
  const found = drawing.searchEntities(PLAN).filter((entity) => entity.typeName === typeName)
  if (!found.length) throw new Error(`There is no ${typeName}`)
  return found.sort((a, b) => a.bbox().minY - b.bbox().minY || a.bbox().minX - b.bbox().minX)
}
const wallsOf = (bench: BenchEditor): DbEntity[] => ofHouse(bench, 'wall')
const middle = ({ minX, minY, maxX, maxY } = { minX: 0, minY: 0, maxX: 0, maxY: 0 }): Point => ({
  x: (minX + maxX) / 2,
  y: (minY + maxY) / 2,
})

export async function lookAtHouse(bench: BenchEditor): Promise<void> {
  await bench.show(mergeBboxArray(wallsOf(bench).map((wall) => wall.bbox())))
}

/** Moves the pointer to a place of the drawing, and clicks there. */
async function clickAt(bench: BenchEditor, ...points: readonly Point[]): Promise<void> {
  for (const point of points) {
    const place = bench.view.pointInPage(point)
    await bench.script(() => bench.moveTo(place))
    await bench.script(() => bench.click(place))
  }
}

const pause = (time = 5) => new Promise((resolve) => setTimeout(resolve, time))
/** Some steps begin by asking the server for something. */
async function until<T>(isThere: () => T, what: string): Promise<NonNullable<T>> {
  for (let i = 0; i < 2000; i++) {
    const found = isThere()
    if (found) return found
    await pause()
  }
  throw new Error(`There is no ${what}`)
}

/** A command that goes on after it has made something. */
async function adding(bench: BenchEditor, work: () => Promise<unknown>): Promise<void> {
  const { length } = bench.drawing.entities()
  await work()
  await until(() => bench.drawing.entities().length > length, 'new object')
  bench.editor.cancelCmd()
}

export async function moveWall(bench: BenchEditor): Promise<void> {
  const [wall] = wallsOf(bench)
  bench.drawing.selectSet.addEntities([wall], null, true)
  const from = middle(wall.bbox())
  await bench.editor.triggerCmd('move')
  await clickAt(bench, from, add(from, { x: 0, y: -700 }))
}

export async function dragGrip(bench: BenchEditor): Promise<void> {
  const [entity] = wallsOf(bench)
  const gripPoint = entity.getGripPoints()[1]
  await bench.editor.triggerCmd('moveVertex', { entity, index: 1, gripPoint })
  await clickAt(bench, add(gripPoint, { x: 0, y: -700 }))
}

/** Into a wall that has no opening yet. */
export const placeDoor = (bench: BenchEditor): Promise<void> =>
  adding(bench, async () => {
    const isFree = (wall: DbEntity) =>
      !bench.drawing.searchEntities(wall.bbox()).some(({ typeName }) => typeName === 'customDoorWindow')
    const wall = wallsOf(bench).find(isFree)
    await bench.editor.triggerCmd('drawDoorWindow', { params: { kind: 'door', doorWidth: 1100 } })
    // The picture of the door comes from the library.
    await pause(500)
    await clickAt(bench, middle(wall?.bbox()))
  })

let place: Point | undefined
export async function eraseRoom(bench: BenchEditor): Promise<void> {
  const [room] = ofHouse(bench, 'room')
  place = room.attrs.customedProps.txtPos
  bench.drawing.selectSet.addEntities([room], null, true)
  await bench.editor.triggerCmd('destroy')
}
export const placeRoom = (bench: BenchEditor): Promise<void> =>
  adding(bench, async () => {
    await bench.editor.triggerCmd('createRoom')
    await clickAt(bench, place as Point)
  })

export const placeDimension = (bench: BenchEditor): Promise<void> =>
  adding(bench, async () => {
    const [first] = wallsOf(bench)
    const { minX, minY, maxX } = first.bbox()
    await bench.editor.triggerCmd('rotatedDimension')
    await clickAt(bench, { x: minX, y: minY }, { x: maxX, y: minY }, { x: minX, y: minY - 700 })
  })

// ----- dialogs -----

const find = <T extends Element>(selector: string, text = ''): Promise<T> =>
  until(
    () => [...document.querySelectorAll<T>(selector)].find((one) => one.textContent?.includes(text)),
    `${selector} ${text}`,
  )
const press = async (selector: string, text?: string) => (await find<HTMLElement>(selector, text)).click()

/** All of the kind of the first object that have its first property in common. */
export async function quickSelect(bench: BenchEditor): Promise<void> {
  const { editor, drawing } = bench
  await editor.triggerCmd('quickSelect')
  await press('.ant-btn-primary', 'Select')
  await until(() => drawing.selectSet.data.length, 'object like the first')
}

const openPrint = async ({ editor }: BenchEditor) => {
  const window = { windowSize: { x: 0, y: 0, width: 0, height: 0 }, polygonPts: [] }
  const params = { ...defaultParams, printRegion: 'display', printType: 'pdf' }
  await editor.triggerCmd('print', { draft: { ...window, params, frames: [] } as unknown as PrintDraft })
}
/** Of what is seen. */
export async function previewPrint(bench: BenchEditor): Promise<void> {
  await openPrint(bench)
  await press('.dialog-print button', 'Preview')
  await find('.dialog-print-preview canvas[data-page="1"]')
  await press('.dialog-print-preview button', 'Cancel')
  await press('.dialog-print button', 'Cancel')
}
export async function savePdf(bench: BenchEditor): Promise<void> {
  // Nobody can answer the question of the system where to put the file.
  Reflect.deleteProperty(window, 'showSaveFilePicker')
  await openPrint(bench)
  await press('.dialog-print button', 'Save')
  await until(() => !document.querySelector('.dialog-print'), 'file')
}

// ----- versions -----

export async function saveVersion({ drawing }: BenchEditor): Promise<void> {
  await window.benchmark.app.apiService.createHistoryVersion(drawing.id as string, { name: String(Date.now()) })
}
export async function compareVersions({ drawing }: BenchEditor): Promise<void> {
  const { app } = window.benchmark
  const { versions } = comparisonOf(app)
  const [version] = await app.apiService.getVersions(drawing.id as string)
  await versions.cacheData()
  await versions.startCompare(version.versionDrawingId)
}
export async function leaveVersions(): Promise<void> {
  const { versions } = comparisonOf(window.benchmark.app)
  versions.clearCurrentRenderData()
  await versions.applyCacheData()
}

// ----- texts -----

async function write(field: string, value: string): Promise<void> {
  const input = await find<HTMLInputElement>(`#text-search-${field}`)
  // What React has set it would not take for a change.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, value)
  input.dispatchEvent(new Event('input', { bubbles: true }))
}

export async function searchText({ editor }: BenchEditor): Promise<void> {
  await editor.triggerCmd('textSearch')
  await write('find', 'sewer')
  await find('.text-search-results li', 'sewer')
}
/** The first one that was found. */
export async function replaceText(_bench: BenchEditor): Promise<void> {
  await write('replacement', 'drain')
  await press('.text-search-buttons button', 'Next')
  await press('.text-search-buttons button:nth-of-type(2):not([disabled])')
}
export const leaveSearch = ({ editor }: BenchEditor): void => editor.cancelCmd()
