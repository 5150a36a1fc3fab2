/*
 * Draws a small house, has the program write a table of its openings and one of its rooms, and
 * compares both with what stands in the drawing. The acts add walls, openings and rooms at random
 * places, or make the tables anew. The drawing is read into one picture of plan, openings and
 * table texts, and the checks look at nothing else. They tell the tables apart by the cells of the
 * first row after the heading: four for openings, three for rooms.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { Plan } from '../plans/plan.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import type { Draughtsman } from './draughtsman.ts'
import { beside } from './shapes.ts'
import { act } from './steps.ts'

interface Network {
  plan: Plan
  /** Number, width, height. */
  openings: string[]
  /** The texts of each table, without its headings. */
  tables: string[][][]
}

const [WALL, OPENING, ROOM, TABLE] = ['wall', 'customDoorWindow', 'room', 'table']
const SQUARE_METRE = 1e6
const widths = [700, 900, 1200]

/**
 * The first row is dropped as the heading. Only the first content of a cell is read, and a cell
 * without one counts as an empty delta.
 */
const rowsOf = ({ attrs }: DbEntity): string[][] =>
  attrs.cells
    .slice(1)
    .map((row: { contents: { content?: string }[] }[]) =>
      row.map(({ contents: [one] }) => deltaText(one?.content ?? '[]').trim()),
    )
function openingOf({ attrs: { sx, customedProps } }: DbEntity): string {
  return [customedProps.tag, Math.round(Math.abs(sx)), Math.round(customedProps.height)].join(' ')
}

const openings: Check<Network> = {
  name: 'Schedule of openings',
  faults({ now: { openings: all, tables }, step }) {
    // Other steps may change the house without renewing the tables, so a difference counts only
    // right after the tables are made, or when there is no step.
    if (step && step.act !== 'tables') return []
    const told = tables.flatMap((rows) => (rows[0]?.length === 4 ? rows : []))
    // The key has the form that openingOf gives: a row of M9, 900, 2100 and 2 becomes "M9 900
    // 2100" with the count 2.
    const written = new Map(told.map(([tag, width, height, count]) => [`${tag} ${width} ${height}`, Number(count)]))
    // Both sides are gone through, so an opening without a row and a row without openings are each
    // compared with 0 and reported.
    return [...new Set([...all, ...written.keys()])].flatMap((one) => {
      const [has, are] = [written.get(one) ?? 0, all.filter((other) => other === one).length]
      return has === are ? [] : [`The schedule has ${has} of ${one}, and ${are} are there`]
    })
  },
}

const rooms: Check<Network> = {
  name: 'Table of rooms',
  faults({ now: { plan, tables }, step }) {
    if (step && step.act !== 'tables') return []
    const rows = tables.flatMap((one) => (one[0]?.length === 3 ? one : []))
    if (!rows.length) return plan.rooms.length ? ['There is no table of the rooms'] : []
    // Keyed by space, so two titles in the same space add its area once.
    const spaces = new Map(plan.rooms.map(({ title }) => [plan.freeSpace.spaceAround(title), title]))
    // A title in a wall belongs to no space.
    if (spaces.has(undefined)) return []
    const areas = [...spaces.values()].map((title) => (plan.freeSpace.areaAround(title) ?? 0) / SQUARE_METRE)
    const sum = areas.reduce((all, area) => all + area, 0)
    // The last row holds the sum, in its third cell.
    const total = Number(rows[rows.length - 1][2])
    // The allowance grows with the number of spaces, since each may add its own rounding: three
    // spaces may differ by 0.033 ㎡.
    return Math.abs(total - sum) > 0.011 * areas.length
      ? [`The table has ${total} ㎡, and ${sum.toFixed(2)} are there`]
      : []
  },
}

const p = (x: number, y: number): Point => ({ x, y })
const wall = (person: Draughtsman, start: Point, end: Point, half: number) =>
  person.change([], (transaction) => {
    transaction.newEntity(WALL, { customedProps: { start, end, leftWidth: half, rightWidth: half } })
  })
async function opening(person: Draughtsman, at: Point, width: number): Promise<void> {
  const found = person.nearest([WALL], at)
  if (!found) return
  const { start, end } = found.attrs.customedProps
  const { ahead, length } = beside({ start, end }, at)
  // The clamp below needs a wall of at least width + 600, or its limits would cross. For a width
  // of 900, walls under 1700 are passed over, and so is a wall without length.
  if (length < width + 800) return
  // Keeps 300 of wall beyond both edges of the opening. On a wall of 6000 a width of 1200 holds
  // the centre between 900 and 5100, so a place 200 along moves to 900.
  const share = Math.min(length - width / 2 - 300, Math.max(width / 2 + 300, ahead)) / length
  const position = p(start.x + (end.x - start.x) * share, start.y + (end.y - start.y) * share)
  // Centres must be half of both widths and another 100 apart: 1150 for 900 beside 1200. The sign
  // of sx does not matter.
  const isTaken = person
    .entities(OPENING)
    .some(
      ({ attrs: { position: its, sx } }) =>
        Math.hypot(its.x - position.x, its.y - position.y) < (Math.abs(sx) + width) / 2 + 100,
    )
  if (isTaken) return
  const rotate = (Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI
  const size = { width, height: 2100, tag: `M${width / 100}` }
  const customedProps = { ...size, name: 'hole', type: 'hole', holeType: 'lintel', wallId: found.selId }
  await person.change([], (transaction) => {
    transaction.newEntity(OPENING, { position, rotate, sx: width, sy: 200, customedProps })
  })
}
const room = (person: Draughtsman, at: Point) => person.click('createRoom', {}, at)

/** Both tables of all that is there, made anew. */
async function tabulate(person: Draughtsman): Promise<void> {
  const { editor, drawing } = person
  const former = person.entities(TABLE)
  // Tables that stayed would be read together with the new ones, and their outdated rows would be
  // compared too.
  if (former.length) await person.use('destroy', former)
  for (const [command, type] of [
    ['doorWindowTable', OPENING],
    ['areaTable', ROOM],
  ]) {
    const all = person.entities(type)
    // Without openings or rooms there is nothing to select and no table is made; the check of
    // rooms does not ask for one then.
    if (!all.length) continue
    drawing.selectSet.reset()
    drawing.selectSet.addEntities(all)
    await editor.triggerCmd(command)
    editor.click(0, -60_000)
    await person.leave()
  }
}

const found = { lines: [WALL], others: [OPENING, ROOM] }

/** The tables of a house: of its openings and of its rooms. */
export const schedules: Discipline<Network> = {
  name: 'schedules',
  ...found,
  lineOf: () => undefined,
  async draw(person) {
    const corners = [p(0, 0), p(9000, 0), p(9000, 6000), p(0, 6000)]
    // The remainder leads from the last corner back to the first and closes the outline.
    for (const [i, corner] of corners.entries()) await wall(person, corner, corners[(i + 1) % 4], 120)
    await wall(person, p(5000, 0), p(5000, 6000), 60)
    await wall(person, p(5000, 3600), p(9000, 3600), 60)
    // An opening looks for its nearest wall and does nothing without one, so the walls must stand
    // before this.
    for (const at of [p(2500, 0), p(7000, 0), p(7000, 3600)]) await opening(person, at, 900)
    for (const at of [p(5000, 1500), p(0, 4800)]) await opening(person, at, 1200)
    for (const at of [p(2500, 3000), p(7000, 1800), p(7000, 4800)]) await room(person, at)
    await tabulate(person)
  },
  acts: {
    ...commonActs(found),
    wall: act(
      5,
      (dice) => dice.run(),
      (person, { from, to }) => wall(person, from, to, 60),
    ),
    opening: act(
      5,
      (dice) => ({ at: dice.place(), width: dice.pick(widths) }),
      (person, { at, width }) => opening(person, at, width),
    ),
    room: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => room(person, at),
    ),
    tables: act(12, () => ({}), tabulate),
  },
  see: (person) => ({
    plan: new Plan(person.entities()),
    openings: person.entities(OPENING).map(openingOf),
    tables: person.entities(TABLE).map(rowsOf),
  }),
  checks: [openings, rooms],
}
