/*
 * Draws cable trays by clicking through the program's own command, then checks their fittings and
 * the program's table of quantities. Acts add trays, branch off from existing ones or change their
 * properties. Each reading turns trays into runs and corners into fittings, and has the quantities
 * counted afresh, so they can be compared after any step. The checks of fittings are shared ones
 * from elsewhere; the one for quantities is made here.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { statisticRows } from '#plugins/electrical/commands/counts/statisticRows.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { fittingChecks, fittingOf, linesOf, type Run, type Runs } from './fittings.ts'
import { lengthOf, wellWithin } from './shapes.ts'
import { act, changeOf } from './steps.ts'

interface Network extends Runs {
  /** Metres by size, as the table of quantities says it. */
  counted: Record<string, number>
}

const TRAY = 'bridge'
const CORNER = 'bridgeCorner'
const systems = ['强电', '弱电']
const widths = [100, 200, 300]

function trayOf(entity: DbEntity): Run {
  // The property elevation goes by the name level from here on.
  const { start, end, system, width, height, elevation: level } = entity.attrs.customedProps
  return { id: nameOf(entity), start, end, system, width, height, level }
}

const quantities: Check<Network> = {
  name: 'Quantities',
  faults: ({ now: { runs, counted } }) => {
    const sums: Record<string, number> = {}
    for (const run of runs) {
      const size = `${run.width}x${run.height}`
      // Lengths are in millimetres and the sums in metres: a run of 5000 with 200 by 100 adds 5 to
      // "200x100". Trays of different systems share a sum when their size is the same.
      sums[size] = (sums[size] ?? 0) + lengthOf(run) / 1000
    }
    // Sizes from both sides are compared, with 0 for a missing one, so a size that is only counted
    // or only drawn is found. Less than a millimetre of difference is let pass.
    return [...new Set([...Object.keys(sums), ...Object.keys(counted)])].flatMap((size) =>
      Math.abs((sums[size] ?? 0) - (counted[size] ?? 0)) < 1e-3
        ? []
        : [`${counted[size]} m of ${size} are counted, and ${sums[size]} m are there`],
    )
  },
}

const p = (x: number, y: number): Point => ({ x, y })
/**
 * The given params come last and so can replace the height and the elevation set here.
 */
const tray = (person: Draughtsman, params: object, ...points: Point[]) =>
  person.click('drawBridge', { height: 100, elevation: 3, horizontalMode: 'mid', ...params }, ...points)

function count(person: Draughtsman): Record<string, number> {
  const { drawing } = person
  drawing.selectSet.reset()
  drawing.selectSet.addEntities(person.entities(TRAY))
  const rows = statisticRows(drawing, { standardLayers: 1, precision: 6, wireMargin: 0, wire: 0, inserting: 0 })
  // Reading must not leave the trays selected, or the next step would begin with a selection
  // nobody made.
  drawing.selectSet.reset()
  return Object.fromEntries(rows.map(({ specification, rowNum }) => [specification, rowNum]))
}

const found = { lines: [TRAY], others: [CORNER] }

export const trays: Discipline<Network> = {
  name: 'trays',
  ...found,
  lineOf: () => undefined,
  async draw(person) {
    await tray(person, { width: 300, system: '强电' }, p(0, 4000), p(10_000, 4000), p(10_000, 7500))
    // This tray and the next begin on the first one, at 4000 and 7000 along it; the last, of the
    // other system, touches none of them.
    await tray(person, { width: 200, system: '强电' }, p(4000, 4000), p(4000, 7500))
    await tray(person, { width: 200, system: '强电' }, p(7000, 4000), p(7000, 1000), p(10_000, 1000))
    await tray(person, { width: 200, system: '弱电' }, p(500, 500), p(5000, 500))
  },
  acts: {
    ...commonActs(found),
    tray: act(
      10,
      (dice) => ({ ...dice.run(), system: dice.pick(systems), width: dice.pick(widths) }),
      (person, { from, to, system, width }) => tray(person, { width, system }, from, to),
    ),
    branch: act(
      6,
      (dice) => ({ at: dice.place(), by: dice.pick([-1, 1]) * 2500, width: dice.pick(widths) }),
      async (person, { at, by, width }) => {
        const main = person.nearest([TRAY], at)?.attrs.customedProps
        if (!main) return
        // Keeps the branch a quarter of the length away from both ends. On a tray from (0, 4000)
        // to (10000, 4000), a place at (500, 7000) gives (2500, 4000), and with 2500 for by the
        // branch ends at (2500, 6500).
        const on = wellWithin(main, at)
        const isLevel = Math.abs(main.start.y - main.end.y) < 1
        // The branch takes over the system of its main tray and leaves a level one along y, any
        // other along x.
        await tray(person, { width, system: main.system }, on, isLevel ? p(on.x, on.y + by) : p(on.x + by, on.y))
      },
    ),
    change: changeOf(TRAY, (dice) => [
      { key: 'width', value: dice.pick(widths) },
      { key: 'width', value: dice.pick(widths) },
      { key: 'height', value: dice.pick([100, 150]) },
      { key: 'system', value: dice.pick(systems) },
      { key: 'elevation', value: dice.pick([3000, 3400]) },
    ]),
  },
  see: (person) => ({
    runs: person.entities(TRAY).map(trayOf),
    fittings: person.entities(CORNER).map(fittingOf),
    counted: count(person),
  }),
  joined: linesOf,
  checks: [...fittingChecks, quantities],
}
