/*
 * Lays a grid of walls from the origin and times the script that editing them takes: dragging an
 * end, moving an opening along a wall, and committing a moved wall among rooms. The functions find
 * their walls by grid coordinates. A grid must be in the drawing before dragEnd and moveOpening
 * run, while moveAmongRooms stores its own. Waiting for the commit queue stays outside the times,
 * and the repeated measurements are answered as medians.
 */
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'

const ROOM = 4000
const DRAGS = repeats(25)
const MOVES = repeats(10)

/** Walls between square rooms: as many in a row, and as many rows, as one says. */
export async function storeWalls(bench: BenchEditor, across: number, rows = across): Promise<number> {
  const { drawing, view } = bench
  const transaction = new BatchRequestTransaction(drawing, view)
  const wall = (start: Point, end: Point) =>
    transaction.newEntity('wall', { parent_id: drawing.id, customedProps: { start, end } })
  for (let i = 0; i <= across; i++)
    for (let j = 0; j <= rows; j++) {
      const [x, y] = [i * ROOM, j * ROOM]
      // A corner starts one wall along x and one along y, except at the far edges, so none is
      // stored twice: 2 across and 2 rows give 6 level and 6 upright walls.
      if (i < across) wall({ x, y }, { x: x + ROOM, y })
      if (j < rows) wall({ x, y }, { x, y: y + ROOM })
    }
  const start = now()
  void transaction.commit('walls')
  // The commit isn't awaited, so this counts only what it does before giving back control.
  const time = now() - start
  await queueOf(drawing).whenEmpty()
  return time
}

/** Milliseconds of script for dragging the end of a wall a little aside and back, joints and all. */
export async function dragEnd(bench: BenchEditor): Promise<number> {
  const { editor, drawing, view } = bench
  await bench.show({ minX: -ROOM, minY: -ROOM, maxX: 3 * ROOM, maxY: 3 * ROOM })
  const entity = drawing
    .entities()
    .find(({ attrs }) => attrs.customedProps?.end.x === ROOM && attrs.customedProps.end.y === 0)
  if (!entity) throw new Error('There are no walls')
  const times: number[] = []
  for (let i = 0; i < DRAGS; i++) {
    // Read anew for each drag, because the one before moved the end: even drags go to y 700, odd
    // ones back to 0.
    const gripPoint = entity.getGripPoints()[2]
    const target = { x: ROOM, y: i % 2 ? 0 : 700 }
    let time = await bench.script(() => void editor.triggerCmd('moveVertex', { entity, index: 2, gripPoint }))
    for (let step = 1; step <= MOVES; step++) {
      const y = gripPoint.y + ((target.y - gripPoint.y) * step) / MOVES
      time += await bench.script(() => bench.moveTo(view.pointInPage({ x: ROOM, y })))
    }
    time += await bench.script(() => bench.click(view.pointInPage(target)))
    times.push(time)
    await queueOf(drawing).whenEmpty()
  }
  return median(times)
}

/** Milliseconds of script for one move of the pointer along a wall with a hole that is about to be put there. */
export async function moveOpening(bench: BenchEditor): Promise<number> {
  const { editor, view } = bench
  await bench.show({ minX: -ROOM, minY: -ROOM, maxX: 3 * ROOM, maxY: 3 * ROOM })
  await editor.triggerCmd('drawDoorWindow', { params: { kind: 'hole' } })
  const times: number[] = []
  for (let i = 0; i < DRAGS * MOVES; i++) {
    // With 25 drags x runs from 4700 to 7100 and starts over, which stays on the wall from 4000 to
    // 8000 in a grid at least two rooms across.
    const x = ROOM + 700 + (i % DRAGS) * 100
    times.push(await bench.script(() => bench.moveTo(view.pointInPage({ x, y: ROOM }))))
  }
  editor.cancelCmd()
  return median(times)
}

/** Milliseconds of script for committing the move of one wall, with the areas of the rooms beside it. */
export async function moveAmongRooms(bench: BenchEditor, across: number, rows: number): Promise<number> {
  const { drawing, view } = bench
  await storeWalls(bench, across, rows)
  const storey = new BatchRequestTransaction(drawing, view)
  for (let i = 0; i < across * rows; i++) {
    // The middle of a room, counted row by row: with 3 across, i = 4 gives (6000, 6000).
    const txtPos = { x: ((i % across) + 0.5) * ROOM, y: (Math.floor(i / across) + 0.5) * ROOM }
    storey.newEntity('room', { parent_id: drawing.id, customedProps: { name: `${i + 1}`, txtPos } })
  }
  void storey.commit('rooms')
  await queueOf(drawing).whenEmpty()
  const wall = drawing
    .entities()
    .find(({ attrs: { customedProps: own } }) => own?.start?.x === ROOM && own.end.x === ROOM && own.start.y === 0)
  if (!wall) throw new Error('There are no walls')
  const times: number[] = []
  for (let i = 0; i < DRAGS; i++) {
    const transaction = new BatchRequestTransaction(drawing, view)
    // Moved before the clock starts, so only the commit counts. The wall alternates between x 4300
    // and 4000, so each commit has a real change.
    wall.moveGripPointsAt(1, { x: ROOM + (i % 2 ? 0 : 300), y: ROOM / 2 })
    transaction.updateEntity(wall)
    const start = now()
    void transaction.commit('wall')
    times.push(now() - start)
    await queueOf(drawing).whenEmpty()
  }
  return median(times)
}
