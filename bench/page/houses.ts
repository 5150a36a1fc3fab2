/*
 * Builds a drawing full of houses and runs everyday editing steps on it, while measuring how long
 * the page can't answer. drawHouse pastes the plans of one house, drawHouses multiplies whatever
 * is in the drawing, and act runs one named entry of actions under blocked. The entries rely on
 * their order: an undo or redo works on what came before it, and leaveSearch and leaveVersions end
 * what earlier entries began.
 */
import { applyCopyDataToTransaction } from '#commands/edit/clipboard/applyCopyData.ts'
import { getCopyDataFromEntities } from '#commands/edit/clipboard/copyData.ts'
import { parseVelmoraData } from '#commands/edit/clipboard/pastedData.ts'
import { commitCopies } from '#commands/modify/commitMotions.ts'
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import type { DrawingAttrs } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { getEntitiesBbox } from '#database/core/drawing/boxes.ts'
import type { Point } from '#geometry/base/types.ts'
import { drawingPicture } from '#ui/files/pictures/drawingPicture.ts'
import { updateProperty } from '#ui/properties/updateProperty.ts'
import { now } from './clock.ts'
import type { BenchEditor } from './editor.ts'
import {
  compareVersions,
  dragGrip,
  eraseRoom,
  leaveSearch,
  leaveVersions,
  lookAtHouse,
  moveWall,
  placeDimension,
  placeDoor,
  placeRoom,
  previewPrint,
  quickSelect,
  replaceText,
  savePdf,
  saveVersion,
  searchText,
} from './oneHouse.ts'

/** Between the plans of a house, and between houses. */
const GAP = 10_000
/** So many objects are copied in one step. */
const AT_ONCE = 4000

/** Puts what other drawings show side by side into this one: the plans of one house. */
export async function drawHouse({ drawing, view }: BenchEditor, plans: readonly string[]): Promise<number> {
  let x = 0
  for (const id of plans) {
    const data = (await drawing.options.getDrawingDataById?.(id)) as { drawing: DrawingAttrs }
    const plan = await drawing.loadExternalReferenceToDrawing(data)
    const box = getEntitiesBbox(plan.entities())
    const pasted = await parseVelmoraData(getCopyDataFromEntities(plan.entities(), plan), drawing)
    const transaction = new BatchRequestTransaction(drawing, view)
    // Moves the lower left of the plan's box to (x, 0). A first box from 500 to 20500 is shifted
    // by -500, and the next plan then begins at 20000 + 10000 = 30000.
    applyCopyDataToTransaction(transaction, drawing, { ...pasted, offset: { x: x - box.minX, y: -box.minY } })
    await transaction.commit('plan')
    x += box.maxX - box.minX + GAP
  }
  return drawing.entities().length
}

const copy = (bench: BenchEditor, models: readonly DbEntity[], offsets: readonly Point[]): Promise<unknown> =>
  commitCopies(
    bench,
    'CloneCmd',
    models,
    offsets.map((translate) => [{ translate }]),
  )

/** Fills the drawing with copies of its house, in rows. */
export async function drawHouses(bench: BenchEditor, count: number): Promise<number> {
  // A list of its own, taken before anything is added, so that each batch copies the one house and
  // not its copies.
  const house = [...bench.drawing.entities()]
  const { minX, minY, maxX, maxY } = getEntitiesBbox(house)
  // Makes the whole about as wide as it is high. With 100 houses that take 40000 by 10000 each,
  // gaps included, this is sqrt(100 * 10000 / 40000) = 5 in a row, so 20 rows and 200000 either
  // way.
  const across = Math.ceil(Math.sqrt((count * (maxY - minY + GAP)) / (maxX - minX + GAP)))
  // The house itself holds place 0, so the copies take the places from 1 on. With 5 across, i = 4
  // is place 5, the first of the second row.
  const offsets = Array.from({ length: count - 1 }, (_, i) => ({
    x: ((i + 1) % across) * (maxX - minX + GAP),
    y: Math.floor((i + 1) / across) * (maxY - minY + GAP),
  }))
  // Whole houses in one step: 1500 objects each give 2. A house of more than 4000 still goes
  // alone, because splicing off 0 would never empty the list.
  const atOnce = Math.max(1, Math.floor(AT_ONCE / house.length))
  while (offsets.length) await copy(bench, house, offsets.splice(0, atOnce))
  await bench.show()
  return bench.drawing.entities().length
}

/** Keys and the pointer come before whatever else waits for the page, and timers after it. */
declare const scheduler: {
  postTask(run: () => void, options: { priority: 'user-blocking'; delay: number }): Promise<void>
}

/** The longest time for which the page answers nothing, until everything is on the screen and on the server. */
export async function blocked(bench: BenchEditor, run: () => unknown): Promise<{ longest: number; total: number }> {
  let [last, longest] = [now(), 0]
  let isOver = false
  // Asks for an urgent task every 4 ms and keeps the largest gap between two of them. The delay is
  // part of each gap, so even a page at rest gives about 4 ms and not 0.
  const beat = async () => {
    while (!isOver) {
      await scheduler.postTask(() => undefined, { priority: 'user-blocking', delay: 4 })
      const time = now()
      longest = Math.max(longest, time - last)
      last = time
    }
  }
  const start = last
  void beat()
  await run()
  let total = 0
  // Over after three looks in a row, 30 ms apart, that find no frame due and the commit queue
  // empty. One busy look starts the count again and moves the total on, so the quiet looks at the
  // end aren't in it.
  for (let rests = 0; rests < 3; ) {
    await new Promise((resolve) => setTimeout(resolve, 30))
    if (bench.isIdle() && queueOf(bench.drawing).isEmpty) rests += 1
    else {
      rests = 0
      total = now() - start
    }
  }
  isOver = true
  return { longest, total }
}

const undo = ({ editor }: BenchEditor) => editor.undo()
const redo = ({ editor }: BenchEditor) => editor.redo()
const select = ({ drawing }: BenchEditor, entities: readonly DbEntity[]) => {
  drawing.selectSet.reset()
  drawing.selectSet.addEntities([...entities], null, true)
}
const inLayer = async (bench: BenchEditor, cmd: string) => {
  const [one] = bench.drawing.getModelsByTypeName('wall')
  if (!one) throw new Error('There are no walls')
  select(bench, [one])
  await bench.editor.triggerCmd(cmd)
}

type Action = (bench: BenchEditor, objects: readonly DbEntity[]) => unknown

/** What one does all day, in this order. */
export const actions = {
  // Made a while after opening, when the graphics processor may still be at work on the drawing.
  listPicture: async ({ drawing, view }) => {
    await drawingPicture(drawing, view.canvas)
  },
  erase: (bench, objects) => {
    select(bench, objects)
    return bench.editor.triggerCmd('destroy')
  },
  eraseUndo: undo,
  eraseRedo: redo,
  eraseUndoAgain: undo,
  // Far below the houses, whose rows grow upwards from 0, so the copies don't land on any of them.
  copy: (bench, objects) => copy(bench, objects, [{ x: 0, y: -1e6 }]),
  copyUndo: undo,
  color: ({ view }, objects) => updateProperty(view, objects, { key: 'color', kind: 'color' }, '3'),
  colorUndo: undo,
  layer: (bench, objects) => {
    select(bench, objects)
    return bench.editor.triggerCmd('updateLayer', { layerId: bench.drawing.zeroLayer?.selId })
  },
  layerUndo: undo,
  search: searchText,
  replace: replaceText,
  leaveSearch,
  replaceUndo: undo,
  // Takes the whole drawing, whatever count act was given.
  areas: async (bench) => {
    select(bench, bench.drawing.entities())
    await bench.editor.triggerCmd('areaTable')
    bench.editor.cancelCmd()
  },
  off: (bench) => inLayer(bench, 'offLayer'),
  offUndo: undo,
  freeze: (bench) => inLayer(bench, 'freezeLayer'),
  freezeUndo: undo,
  lock: (bench) => inLayer(bench, 'lockLayer'),
  lockUndo: undo,
  // No undo of its own follows. openAll comes next and is undone and redone, so the later steps
  // start with openAll in effect.
  offOthers: (bench) => inLayer(bench, 'offOtherLayer'),
  openAll: (bench) => bench.editor.triggerCmd('openAllLayer'),
  openAllUndo: undo,
  openAllRedo: redo,
  lookAtHouse,
  moveWall,
  moveWallUndo: undo,
  dragGrip,
  dragGripUndo: undo,
  placeDoor,
  placeDoorUndo: undo,
  eraseRoom,
  placeRoom,
  placeRoomUndo: undo,
  eraseRoomUndo: undo,
  placeDimension,
  placeDimensionUndo: undo,
  quickSelect,
  previewPrint,
  savePdf,
  saveVersion,
  compareVersions,
  leaveVersions,
} satisfies Record<string, Action>
export type ActionName = keyof typeof actions

/** One of them, on so many objects where it is about objects. */
export async function act(
  bench: BenchEditor,
  name: ActionName,
  count: number,
): Promise<{ longest: number; total: number }> {
  const { drawing } = bench
  const objects = drawing.entities().slice(0, count)
  // The entries keep their exact types, and some take fewer parameters, so the cast is needed to
  // call any of them with both arguments.
  const measured = await blocked(bench, () => (actions[name] as Action)(bench, objects))
  // Comes after the measuring, so it isn't counted. moveWall and eraseRoom add to the selection
  // without a reset and rely on finding it empty.
  drawing.selectSet.reset()
  return measured
}
