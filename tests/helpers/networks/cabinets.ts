/*
 * Extends the trials of wires with cabinets, alarms and the tables that count them. `draw` sets up
 * a plan, the acts change it at places the dice give, and `see` reads the drawing back into plain
 * values. The checks work on those values alone: one compares the text at each cabinet with its
 * number, the other compares sums over the table rows with what stands in the plan. The rows are
 * as old as the last `tabulate`, so the second check keeps quiet after other acts.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { statisticRows } from '#plugins/electrical/commands/counts/statisticRows.ts'
import { createDevices } from '#plugins/electrical/objects/devices/deviceRecord.ts'
import type { Check, Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { lengthOf, place } from './shapes.ts'
import { act, editOf } from './steps.ts'
import { CABINET, DEVICE, mayBeParts, WIRE, wire, type Wires, wires } from './wires.ts'

interface Cabinet {
  id: string
  at: Point
  number: string
  size: string
  texts: string[]
}
interface Row {
  size: string
  unit: string
  quantity: number
}
interface Network extends Wires {
  cabinets: Cabinet[]
  alarms: number
  rows: Row[]
}

const TABLE = 'table'
const FIRE = '消防'
const ALARM = `s:1:${'b'.repeat(32)}`
const FAR = { x: 0, y: -60_000 }

function cabinetOf(entity: DbEntity): Cabinet {
  const { position: at, customedProps: props } = entity.attrs
  const texts = entity.childEntities().map(({ attrs }) => String(attrs.format))
  // Has to be spelled like the specification in the table, since the check compares both as
  // strings: a length of 800 and a thickness of 300 begin it with "800x300x".
  const size = `${props.length}x${props.thickness}x${props.height}`
  return { id: nameOf(entity), at, number: props.number, size, texts }
}
/** Its rows below the headings: specification, unit and quantity. That of fire protection has only the last. */
const rowsOf = ({ attrs }: DbEntity): Row[] =>
  attrs.cells.slice(1).map((row: { contents: { content?: string }[] }[]) => {
    // Only the first content of a cell is read, and a cell without one counts as an empty delta,
    // '[]'.
    const texts = row.map(({ contents: [one] }) => deltaText(one?.content ?? '[]'))
    if (texts.length === 3) return { size: FIRE, unit: '', quantity: Number(texts[2]) }
    return { size: texts[3], unit: texts[4], quantity: Number(texts[5]) }
  })

const labels: Check<Network> = {
  name: 'Numbers of cabinets',
  // Only the first text counts. A cabinet with a number but without texts is a fault too, as
  // undefined differs from the number.
  faults: ({ now }) =>
    now.cabinets.flatMap(({ id, at, number, texts }) =>
      texts[0] === number ? [] : [`${id} at ${place(at)} says ${texts}, and is ${number}`],
    ),
}

const table: Check<Network> = {
  name: 'Table of the plan',
  faults({ now: { wires: all, devices, cabinets: own, alarms, rows }, step }) {
    // It tells of the plan as it was when it was made.
    if ((step && step.act !== 'table') || mayBeParts(all)) return []
    // Without matching rows the sum is 0, so a kind that is missing from both the plan and the
    // table passes.
    const sumOf = (isWanted: (row: Row) => boolean) =>
      rows.filter(isWanted).reduce((sum, { quantity }) => sum + quantity, 0)
    // Lengths are divided by 1000 to get the metres of the table: wires of 2000 and 2500 make 4.5,
    // and both sums below have to come within 0.002 of that.
    const metres = all.reduce((sum, one) => sum + lengthOf(one) / 1000, 0)
    // Each wire lies in a conduit, which has a row as well.
    const told = [true, false].map((isWire) =>
      sumOf(({ unit, size }) => unit.endsWith('wireUnit') && size.includes('-') === isWire),
    )
    if (told.some((sum) => Math.abs(sum - metres) > 0.002))
      return [`The table has ${told} m, and ${metres} m are there`]
    const guarded = sumOf(({ size }) => size === FIRE)
    if (guarded !== alarms) return [`The table has ${guarded} alarms, and ${alarms} are there`]
    // The devices include the cabinets and the alarms, so both are taken off: 9 devices with 3
    // cabinets and 2 alarms leave 4 lamps.
    const lamps = devices.length - own.length - alarms
    const counted = sumOf(({ unit }) => unit.endsWith('lampUnit'))
    if (counted !== lamps) return [`The table has ${counted} lamps, and ${lamps} are there`]
    // Sizes come from the plan and from the rows, so one that stands on a single side is found as
    // well: a row for a size whose last cabinet was erased gives 1 against 0. Three parts between
    // the x mark a row as a cabinet's.
    return [...new Set([...own, ...rows.filter(({ size }) => size.split('x').length === 3)].map(({ size }) => size))]
      .map((size) => [size, sumOf((row) => row.size === size), own.filter((one) => one.size === size).length] as const)
      .filter(([, has, are]) => has !== are)
      .map(([size, has, are]) => `The table has ${has} cabinets of ${size}, and ${are} are there`)
  },
}

const p = (x: number, y: number): Point => ({ x, y })
const cabinet = (person: Draughtsman, at: Point, count: number) =>
  person.click('electricalCabinet', { count, length: 800, thickness: 300, textHeight: 3 }, at)

const alarm = (person: Draughtsman, position: Point) =>
  person.change([], (transaction) => {
    createDevices([{ symbolId: ALARM, position, scale: 500 }], transaction)
  })

/** Of all that is there, made anew. */
async function tabulate(person: Draughtsman): Promise<void> {
  const { editor, drawing } = person
  // The former tables go first because `see` gathers the rows of every table, and old ones would
  // be counted twice.
  const former = person.entities(TABLE)
  if (former.length) await person.use('destroy', former)
  drawing.selectSet.reset()
  drawing.selectSet.addEntities(person.entities(WIRE, DEVICE, CABINET))
  const { hear } = await person.open('planeStatistic')
  hear('confirm', statisticRows(drawing, { standardLayers: 1, precision: 3, wireMargin: 0, wire: 0, inserting: 0 }))
  hear('closed')
  editor.click(FAR.x, FAR.y)
  await person.leave()
  // The second table is made from the devices alone, so the selection is set anew. It is put at
  // twice the distance, y = -120000 instead of -60000, apart from the first.
  drawing.selectSet.reset()
  drawing.selectSet.addEntities(person.entities(DEVICE))
  await editor.triggerCmd('fireStatistic')
  editor.click(FAR.x, 2 * FAR.y)
  await person.leave()
}

/**
 * Spread after `wires` below, so these lists replace its own.
 */
const found = { lines: [...wires.lines, CABINET], others: wires.others }

/** Cabinets with the wires that end at them, and the table that counts both. */
export const cabinets: Discipline<Network> = {
  ...wires,
  name: 'cabinets',
  ...found,
  async draw(person) {
    await wires.draw(person)
    await cabinet(person, p(1000, 8500), 3)
    // The middle one of the three cabinets is skipped and gets no wire here.
    const [first, , last] = person.entities(CABINET).map(({ attrs }) => attrs.position)
    await wire(person, 'WL1', first, p(1000, 6000))
    await wire(person, 'WL2', last, p(5000, 6000))
    const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
    // The symbol is added before the alarms, which refer to it by its id.
    person.drawing.addSymbol(ALARM, { id: ALARM, description: 'Alarm', type: FIRE, nestedEntities })
    for (const at of [p(3000, 8000), p(8000, 8000)]) await alarm(person, at)
    await tabulate(person)
  },
  acts: {
    ...wires.acts,
    cabinet: act(
      4,
      (dice) => ({ at: dice.place(), count: dice.between(1, 3) }),
      (person, { at, count }) => cabinet(person, at, count),
    ),
    alarm: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => alarm(person, at),
    ),
    edit: editOf(CABINET, (dice) => [
      { number: dice.pick(['AL7', 'AP2']) },
      { length: dice.pick([600, 1000]) },
      { thickness: dice.pick([200, 400]) },
    ]),
    number: act(
      4,
      (dice) => ({ at: dice.place() }),
      async (person, { at }) => {
        const found = person.nearest([CABINET], at)
        if (found) await person.use('markEleCabinet', [found], `#${at.x},${at.y}`)
      },
    ),
    table: act(6, () => ({}), tabulate),
  },
  // The rows of both tables end up in one list. `rowsOf` gives those with three cells the size
  // FIRE, which keeps them apart in the sums.
  see: (person) => ({
    ...wires.see(person),
    cabinets: person.entities(CABINET).map(cabinetOf),
    alarms: person.entities(DEVICE).filter(({ attrs }) => attrs.symbolId === ALARM).length,
    rows: person.entities(TABLE).flatMap(rowsOf),
  }),
  checks: [...wires.checks, labels, table],
}
