/*
 * Measures the processor time of one undo while two people share a drawing. The first draws the
 * flats and moves the partition of flat 0, which is the step to be undone. The second then moves
 * partitions, and both clients meet before the measurement begins.
 */
import { meet } from '#testing/headlessClient.ts'
import { Draughtsman } from '#testing/networks/draughtsman.ts'
import { withOwnMemory } from '#testing/networks/trial.ts'
import type { TestServer } from '#testing/server.ts'
import type { Point } from '#geometry/base/types.ts'

const p = (x: number, y: number): Point => ({ x, y })
/** Four flats in a row, each with a partition and two rooms. */
const FLATS = 4
const WIDTH = 9000
const DEPTH = 6000

async function drawFlats(person: Draughtsman): Promise<void> {
  const wall = (half: number, ...points: Point[]) =>
    person.click('drawWall', { type: 'line', widths: { leftWidth: half, rightWidth: half } }, ...points)
  const end = FLATS * WIDTH
  await wall(120, p(0, 0), p(end, 0), p(end, DEPTH), p(0, DEPTH), p(0, 0))
  for (let i = 0; i < FLATS; i++) {
    const x = i * WIDTH
    // The outer wall already stands at x 0, so only the later flats get a wall on their left.
    if (i) await wall(120, p(x, 0), p(x, DEPTH))
    await wall(60, p(x + 5000, 0), p(x + 5000, DEPTH))
    await wall(60, p(x + 5000, 3600), p(x + WIDTH, 3600))
    // One point lies left of the partition, the other two lie right of it, below and above the
    // cross wall at 3600.
    for (const at of [p(x + 1500, 1500), p(x + 7000, 1800), p(x + 7000, 4800)]) await person.click('createRoom', {}, at)
  }
}

const partitionOf = (person: Draughtsman, flat: number) => person.nearest(['wall'], p(flat * WIDTH + 5000, 5500))

/**
 * How long the page computes for an undo, after so many steps of a colleague: in other flats of the building, or on the
 * very same walls.
 */
export const measureUndo = (server: TestServer, steps: number, isBeside: boolean): Promise<number> =>
  withOwnMemory(async () => {
    const { id } = await server.newDrawing()
    const a = await Draughtsman.open(server, id)
    await drawFlats(a)
    const b = await Draughtsman.open(server, id)
    const all = [a.client, b.client]
    const move = async (person: Draughtsman, flat: number, by: number) => {
      const partition = partitionOf(person, flat)
      if (partition) await person.move([partition], p(by, 0))
    }
    await move(a, 0, 400)
    await meet(all)
    // Flats 2 and 3 take turns, or flat 0 takes every step. The shifts run 100, 100, -100, -100,
    // so after four steps the partitions are back where they were.
    for (let i = 0; i < steps; i++) await move(b, isBeside ? 0 : 2 + (i % 2), i % 4 < 2 ? 100 : -100)
    await meet(all)
    const before = process.cpuUsage()
    await a.replay('undo', 1)
    const { user, system } = process.cpuUsage(before)
    for (const person of [a, b]) person.close()
    // The usage comes in microseconds; the result is in milliseconds.
    return (user + system) / 1000
  })
