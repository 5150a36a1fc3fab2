/*
 * Draws a small plan of air ducts with labels, vents and a wall, offers acts that change it with
 * random places and sizes, and tells whether the drawing still agrees with itself. The acts work
 * on the drawing through the commands of a Draughtsman. After that, see turns the entities into
 * plain records, and the checks compare these with each other and, for some faults, with the
 * records from before the step. Records refer to each other by the names that nameOf and named
 * give, so a link is followed by searching for an equal id.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { apart, beside, lengthOf, meeting, NEAR, near, place, type Straight, wellWithin, writtenIn } from './shapes.ts'
import { fittingChecks, fittingOf, linesOf, named, type Run, type Runs } from './fittings.ts'
import { act, changeOf, editOf } from './steps.ts'

interface Label {
  id: string
  kind: string
  at: Point
  text: string
  duct?: string
  /** From which it measures. */
  wall?: string
}
/**
 * The faces of the wall lie at the distance half on both sides of the line from start to end.
 */
interface Wall extends Straight {
  half: number
}
export interface Duct extends Run {
  isRound: boolean
}
interface Network extends Runs {
  runs: Duct[]
  flanges: { id: string; fitting?: string; port: number; middle: Point; width: number }[]
  labels: Label[]
  walls: Wall[]
  vents: { id: string; at: Point; text: string; right: string; duct?: string }[]
}

export const DUCT = 'airDuct'
const LABEL = 'customAirDuctDimension'
const VENT = 'vent'
const WALL = 'wall'
/**
 * These are types of entities, by which fittings are found and read. The list joining below holds
 * names of commands, which can differ: threeWay stands there, airDuctTee here.
 */
const FITTINGS = ['airDuctElbow', 'airDuctTee', 'airDuctFourWay', 'reducer', 'zigZagBend']
const SYMBOL = 's0:1:1'
export const systems = ['送风', '排风']
export const widths = [320, 400, 500, 630]
/** Commands that put a fitting between selected ducts. */
const joining = ['airDuctElbow', 'threeWay', 'airDuctFourWay', 'reducer']
/**
 * With rect in it twice, an even pick gives a rectangular duct two times out of three.
 */
const shapes = ['rect', 'rect', 'circle']

export function ductOf(entity: DbEntity): Duct {
  const { start, end, lineType: system, width, height, centerLineElevation: level } = entity.attrs.customedProps
  const isRound = entity.attrs.customedProps.crossSectionType === 'circle'
  return { id: nameOf(entity), start, end, system, width, height, level, isRound }
}
/** Farther than any network. */
const FAR = 1e6
/**
 * Shifts the axis by half to either side, along its normal. For the wall from (-500, 5500) to
 * (9000, 5500) with a half of 100, the shift is (0, 100), and the faces lie at y 5600 and y 5400.
 * A wall without length would divide by zero.
 */
const faces = ({ start, end, half }: Wall): Pick<Straight, 'start' | 'end'>[] => {
  const length = apart(start, end)
  const aside = { x: (-half * (end.y - start.y)) / length, y: (half * (end.x - start.x)) / length }
  return [1, -1].map((side) => ({
    start: { x: start.x + side * aside.x, y: start.y + side * aside.y },
    end: { x: end.x + side * aside.x, y: end.y + side * aside.y },
  }))
}

/**
 * Zero gets a plus, and there are always two decimals: 2.9 becomes +2.90.
 */
const signed = (metres: number) => `${metres < 0 ? '-' : '+'}${Math.abs(metres).toFixed(2)}`
/**
 * The level is that of the centre line in metres, while width and height are in millimetres.
 * Dividing by 2000 therefore gives half the size in metres, and the label tells the underside. A
 * duct of 500×200 at level 3 reads 500×200 BL+2.90, and a round one of 400 reads ∅400 BL+2.80.
 */
const sizeOf = ({ width, height, level, isRound }: Duct) =>
  isRound ? `∅${width} BL${signed(level - width / 2000)}` : `${width}×${height} BL${signed(level - height / 2000)}`

const written: Check<Network> = {
  name: 'What labels say',
  faults: ({ now: { runs, labels }, before, step }) =>
    labels.flatMap(({ id, kind, text, duct: name }) => {
      const duct = runs.find((one) => one.id === name)
      // A label without a duct is a fault only in the step in which it lost it, since afterwards
      // the former record has no duct either. After an undo it is let pass.
      const isLost = before.labels.some((label) => label.id === id && label.duct) && step?.act !== 'undo'
      if (!duct) return isLost ? [`${id} says ${text} of nothing`] : []
      // The text of these depends on a wall too, so the next check measures it.
      if (kind === 'wall') return []
      // Kinds other than length must match the text of sizeOf to the letter. A length may be off
      // by half a unit: for 1234.5 both 1234 and 1235 pass, and the last hundredth of 0.51 leaves
      // room for floating point.
      const right = kind === 'length' ? String(Math.round(lengthOf(duct))) : sizeOf(duct)
      // Rounding is free between two figures.
      const isRight = text === right || (kind === 'length' && Math.abs(Number(text) - lengthOf(duct)) < 0.51)
      return isRight ? [] : [`${id} says ${text}, and is ${right} (${duct.id})`]
    }),
}

/**
 * The cross product divided by both lengths is the sine of the angle between the lines.
 * Multiplying the limit by the lengths instead makes it independent of size: over a length of
 * 10,000 the directions may part by about 1.
 */
const isParallel = (a: Straight, b: Straight): boolean =>
  Math.abs((a.end.x - a.start.x) * (b.end.y - b.start.y) - (a.end.y - a.start.y) * (b.end.x - b.start.x)) <
  1e-4 * lengthOf(a) * lengthOf(b)

const distances: Check<Network> = {
  name: 'Distances from walls',
  faults: ({ now: { runs, labels, walls } }) =>
    labels.flatMap(({ id, text, at: put, duct: name, wall: wallName }) => {
      const [duct, wall] = [runs.find((one) => one.id === name), walls.find((one) => one.id === wallName)]
      // Only labels that know both a duct and a wall that still exist are measured here. A lost
      // duct is left to the check before this one.
      if (!duct || !wall) return []
      // Square to the duct, from its side to the nearer face of the wall, wherever the label stands.
      const length = lengthOf(duct)
      const { ahead } = beside(duct, put)
      // The label's own place is projected onto the axis of the duct, so its distance to the side
      // doesn't change the result.
      const at = {
        x: duct.start.x + (ahead * (duct.end.x - duct.start.x)) / length,
        y: duct.start.y + (ahead * (duct.end.y - duct.start.y)) / length,
      }
      const across = { x: -(duct.end.y - duct.start.y) / length, y: (duct.end.x - duct.start.x) / length }
      // The wall may be on either side, so the measuring line goes through the axis in both
      // directions.
      const [from, beyond] = [1, -1].map((way) => ({ x: at.x + way * FAR * across.x, y: at.y + way * FAR * across.y }))
      const met = faces(wall).flatMap((face) => meeting({ start: from, end: beyond }, face) ?? [])
      // The measuring line can miss the wall in two ways. Beside a parallel wall it may pass
      // beyond the wall's end, and then any text is accepted. In other cases the label has to show
      // a dash.
      if (!met.length)
        return isParallel(duct, wall) || text === '—' ? [] : [`${id} says ${text}, and ${wall.id} isn't there`]
      // The nearer face counts, and half the width leads from the axis to the side of the duct.
      // For a duct 500 wide on y 4000 and faces at 5400 and 5600 that is 1400 - 250 = 1150.
      const right = Math.min(...met.map((point) => apart(at, point))) - duct.width / 2
      // A wall in a duct has no distance from it.
      if (right < 0) return []
      // A text that is no number becomes NaN, which fails the comparison. A dash is thus reported
      // wherever the wall can be met.
      return Math.abs(Number(text) - Math.abs(right)) < 1
        ? []
        : [`${id} says ${text}, and is ${Math.round(right)} (${wall.id})`]
    }),
}

const standing: Check<Network> = {
  name: 'Where labels stand',
  faults: ({ now: { runs, labels }, handled }) =>
    labels.flatMap(({ id, at, text, duct: name }) => {
      const duct = runs.find((one) => one.id === name)
      // What somebody has put elsewhere by hand may stay there, and a label without a duct has no
      // place to be compared with.
      if (!duct || handled.has(id)) return []
      const { ahead, aside, length } = beside(duct, at)
      const isOn = Math.abs(aside) < duct.width / 2 + NEAR && ahead > -NEAR && ahead < length + NEAR
      return isOn ? [] : [`${id} (${text}) at ${place(at)} isn't on its duct`]
    }),
}

const flanges: Check<Network> = {
  name: 'Flanges',
  faults: ({ now }) =>
    now.flanges.flatMap(({ id, fitting: name, port, middle, width }) => {
      // The port is the index of a mouth of the fitting. A missing fitting and a port that it
      // doesn't have both end as belonging to nothing.
      const mouth = now.fittings.find((one) => one.id === name)?.mouths[port]
      if (!mouth) return [`${id} belongs to nothing`]
      const isThere = near(mouth.point, middle) && Math.abs(mouth.width - width) < NEAR
      return isThere ? [] : [`${id} at ${place(middle)} has left its mouth at ${place(mouth.point)}`]
    }),
}

const vents: Check<Network> = {
  name: 'Vents',
  faults: ({ now, before, handled, step }) =>
    now.vents.flatMap(({ id, at, text, right, duct: name }) => {
      // This holds for every vent, also for one moved by hand or brought back by an undo, because
      // the exceptions come only further down.
      if (!text.includes(right)) return [`${id} says ${text}, and is ${right}`]
      const former = before.vents.find((one) => one.id === id)
      // A vent that has lost its link is still measured against the duct it had before the step,
      // provided that duct exists. Otherwise losing the link would hide that it was moved away.
      const duct = now.runs.find((one) => one.id === (name ?? former?.duct))
      // It has its place in the room, also where its duct no longer reaches it.
      const isSame = former && near(former.at, at)
      if (!duct || handled.has(id) || isSame || step?.act === 'undo' || step?.act === 'redo') return []
      const { ahead, aside, length } = beside(duct, at)
      const isIn = Math.abs(aside) < duct.width / 2 + NEAR && ahead > -NEAR && ahead < length + NEAR
      return isIn ? [] : [`${id} at ${place(at)} has left its duct`]
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
/**
 * The params come last and so replace the usual values. Several points are clicked within one run
 * of the command, which is how the starting plan gets its corners.
 */
export const duct = (person: Draughtsman, params: object, ...points: Point[]) =>
  person.click('drawAirDuct', { alignment: 'center', horizontalOffset: 0, height: 200, ...params }, ...points)

/** On the axis of the duct that is nearest to a place, and clear of its ends. */
export function inside(person: Draughtsman, at: Point): Point | undefined {
  // The nearest duct is chosen by its bounding box, so the place needn't lie on it. The result can
  // be undefined, and callers then do nothing.
  const found = person.nearest([DUCT], at)
  return found && wellWithin(found.attrs.customedProps, at)
}
async function label(person: Draughtsman, at: Point, type: string): Promise<void> {
  const on = inside(person, at)
  if (on) await person.click('airDuctDimension', { type }, on, { x: on.x + 600, y: on.y + 600 })
}
/** From the nearest wall. */
async function toWall(person: Draughtsman, at: Point): Promise<void> {
  // Both are sought from the given place, not from the point on the axis. The wall is then clicked
  // in the middle of its axis, which for the one in the starting plan is (4250, 5500).
  const [on, wall] = [inside(person, at), person.nearest([WALL], at)]
  if (!on || !wall) return
  const { start, end } = wall.attrs.customedProps
  await person.click(
    'airDuctDimension',
    { type: 'distanceToWall' },
    on,
    p((start.x + end.x) / 2, (start.y + end.y) / 2),
  )
}
async function vent(person: Draughtsman, at: Point): Promise<void> {
  const on = inside(person, at)
  // With this length and width the check of the vents expects 300×200 in its text.
  const usual = { symbolId: SYMBOL, parent: '百叶风口', length: 300, width: 200, ventAirVolume: 1000, system: '送风' }
  if (on) await person.click('placedVent', usual, on)
}

async function draw(person: Draughtsman): Promise<void> {
  // The symbol has to be known to the drawing before the first vent refers to it by its id.
  person.drawing.addSymbol(SYMBOL, {
    id: SYMBOL,
    description: '单层百叶风口',
    nestedEntities: [{ typeName: 'line', x1: -500, y1: -500, x2: 500, y2: 500 }],
  })
  await duct(person, { width: 500, lineType: '送风' }, p(0, 4000), p(10_000, 4000), p(10_000, 7000))
  // This duct and the next begin on the axis of the first, at x 3000 and x 7000, so the plan has
  // branches from the start.
  await duct(person, { width: 320, lineType: '送风' }, p(3000, 4000), p(3000, 7500))
  await duct(person, { width: 400, lineType: '送风' }, p(7000, 4000), p(7000, 1000), p(9500, 1000))
  await duct(person, { width: 400, lineType: '排风', crossSectionType: 'circle' }, p(500, 500), p(5000, 500))
  for (const at of [p(1500, 4000), p(3000, 6000), p(8500, 4000), p(2500, 500)]) {
    await label(person, at, 'multipleDimension')
    await label(person, at, 'lengthDimension')
  }
  for (const at of [p(5000, 4000), p(8000, 1000)]) await vent(person, at)
  const customedProps = { start: p(-500, 5500), end: p(9000, 5500), leftWidth: 100, rightWidth: 100 }
  await person.change([], (transaction) => {
    transaction.newEntity(WALL, { customedProps })
  })
  // This has to follow the creation of the wall, because toWall returns without a label when it
  // finds none.
  await toWall(person, p(5000, 4100))
}

const found = { lines: [DUCT, WALL], others: [LABEL, VENT] }
/**
 * Only the first of the lines counts. Where there is none, the Draughtsman doesn't note the entity
 * as moved away from its line.
 */
const lineOf = (entity: DbEntity): DbEntity | undefined => {
  const [id] = (entity as DbEntity & { lineIds?: readonly string[] }).lineIds ?? []
  return id ? (entity.drawing.getObject(id) as DbEntity | undefined) : undefined
}

export const ducts: Discipline<Network> = {
  name: 'ducts',
  ...found,
  draw,
  lineOf,
  acts: {
    ...commonActs(found),
    'move fitting': act(
      6,
      (dice) => ({ at: dice.place(), by: dice.offset() }),
      async (person, { at, by }) => {
        const fitting = person.nearest(FITTINGS, at)
        if (fitting) await person.move([fitting], by)
      },
    ),
    'erase fitting': act(
      3,
      (dice) => ({ at: dice.place() }),
      async (person, { at }) => {
        const fitting = person.nearest(FITTINGS, at)
        if (fitting) await person.use('destroy', [fitting])
      },
    ),
    duct: act(
      10,
      (dice) => ({ ...dice.run(), system: dice.pick(systems), width: dice.pick(widths), shape: dice.pick(shapes) }),
      (person, { from, to, system, width, shape }) =>
        duct(person, { width, lineType: system, crossSectionType: shape }, from, to),
    ),
    branch: act(
      6,
      (dice) => ({ at: dice.place(), by: dice.pick([-1, 1]) * 2500, width: dice.pick(widths) }),
      async (person, { at, by, width }) => {
        const on = inside(person, at)
        const main = person.nearest([DUCT], at)?.attrs.customedProps
        if (!on || !main) return
        // A duct whose ends differ by less than 1 in y gets a branch up or down, any other one a
        // branch along x. From (5000, 4000) on a level duct, -2500 leads to (5000, 1500).
        const isLevel = Math.abs(main.start.y - main.end.y) < 1
        const to = isLevel ? { x: on.x, y: on.y + by } : { x: on.x + by, y: on.y }
        await duct(person, { width, lineType: main.lineType, crossSectionType: main.crossSectionType }, on, to)
      },
    ),
    join: act(
      5,
      (dice) => ({ first: dice.place(), second: dice.place(), command: dice.pick(joining) }),
      async (person, { first, second, command }) => {
        // Both places may be nearest to the same duct, and the Set below then passes it once. The
        // texts are typed only while the command is still asking.
        const ducts = [first, second].flatMap((at) => person.nearest([DUCT], at) ?? [])
        // Some ask where the air goes.
        await person.use(command, [...new Set(ducts)], '', `#${second.x},${second.y}`)
      },
    ),
    'offset bend': act(
      3,
      (dice) => ({ first: dice.place(), second: dice.place() }),
      async (person, { first, second }) => {
        const [a, b] = [first, second].map((at) => inside(person, at))
        if (a && b) await person.click('zigZagBend', {}, a, b)
      },
    ),
    'part or join': act(
      3,
      (dice) => ({ at: dice.place() }),
      async (person, { at }) => {
        const on = inside(person, at)
        if (on) await person.click('breakAndMerge', {}, on)
      },
    ),
    raise: { ...changeOf(DUCT, (dice) => [{ key: 'centerLineElevation', value: dice.pick([3000, 3400]) }]), weight: 3 },
    edit: {
      ...editOf(DUCT, (dice) => [
        { crossSectionType: dice.pick(shapes) },
        { width: dice.pick(widths) },
        { width: dice.pick(widths) },
        { height: dice.pick([160, 200, 250]) },
        { lineType: dice.pick(systems) },
        { centerLineElevation: dice.pick([3, 3.4]) },
      ]),
      weight: 12,
    },
    label: act(
      4,
      (dice) => ({ at: dice.place(), type: dice.pick(['multipleDimension', 'lengthDimension', 'arrowDimension']) }),
      (person, { at, type }) => label(person, at, type),
    ),
    'to wall': act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => toWall(person, at),
    ),
    vent: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => vent(person, at),
    ),
  },
  see: (person) => ({
    runs: person.entities(DUCT).map(ductOf),
    fittings: person.entities(...FITTINGS).map(fittingOf),
    flanges: person.entities('flange').map((entity) => {
      const { start, end, fittingId, port } = entity.attrs.customedProps
      const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 }
      return { id: nameOf(entity), fitting: named(entity, fittingId), port, middle, width: apart(start, end) }
    }),
    labels: person.entities(LABEL).map((entity) => {
      const { type, airDuctId, wallId } = entity.attrs.customedProps
      return {
        ...{ id: nameOf(entity), kind: type, at: entity.attrs.position, text: writtenIn(entity) },
        ...{ duct: named(entity, airDuctId), wall: named(entity, wallId) },
      }
    }),
    walls: person.entities(WALL).map((entity) => {
      // The left width serves for both sides, which fits the wall in draw with its 100 and 100.
      const { start, end, leftWidth: half } = entity.attrs.customedProps
      return { id: nameOf(entity), start, end, half }
    }),
    vents: person.entities(VENT).map((entity) => {
      const { length, width } = entity.attrs.customedProps
      // The text is gathered from the child entities, so the check reads what is shown, while the
      // expected text comes from the vent's own length and width.
      const texts = (entity as DbEntity & { childEntities(): DbEntity[] }).childEntities()
      return {
        ...{ id: nameOf(entity), at: entity.attrs.position, right: `${length}×${width}` },
        text: texts.map(({ attrs }) => attrs.format).join(' '),
        duct: named(entity, lineOf(entity)?.selId),
      }
    }),
  }),
  joined: linesOf,
  checks: [written, distances, standing, ...fittingChecks, flanges, vents],
}
