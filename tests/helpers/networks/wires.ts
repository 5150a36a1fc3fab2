/*
 * Describes electrical wires, lamps and what is written at them for the trials. `see` reads the
 * drawing into records, and the checks hold these against each other and against those from before
 * the step: gaps where wires cross, metres in the table, loop numbers, numbers of conductors, and
 * wires that end at devices. Wires have to exist before tags and signs, which are put on the
 * nearest one, and the lamp's symbol before the first lamp. Counting goes through the window's
 * selection, so looking at a drawing also empties that.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { statisticRows } from '#plugins/electrical/commands/counts/statisticRows.ts'
import { createDevices } from '#plugins/electrical/objects/devices/deviceRecord.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { apart, endsAt, isOn, lengthOf, meeting, near, place, type Straight, wellWithin } from './shapes.ts'
import { act } from './steps.ts'

/**
 * `start` and `end` are those of the whole wire, gaps or not; `shown` holds the pieces between the
 * gaps.
 */
interface Wire extends Straight {
  loop: string
  /** What one sees of it. */
  shown: Pick<Straight, 'start' | 'end'>[]
  sign?: string
}
export interface Wires {
  wires: Wire[]
  devices: { id: string; ports: Point[] }[]
  /** Loop numbers on leaders. */
  tags: { id: string; text: string; at: Point; wire?: string }[]
  /** With the number of conductors. */
  signs: { id: string; at: Point }[]
  /** In metres, as the table of quantities says it. */
  counted: number
}

export const WIRE = 'planeWiring'
const TAG = 'loopNumber'
const SIGN = 'blockReference'
export const DEVICE = 'device'
export const CABINET = 'cabinet'
/**
 * Name of the symbol that `draw` adds itself. Lamps refer to it, also those of later steps.
 */
const LAMP = `s:1:${'a'.repeat(32)}`
/**
 * Half of a lamp's width: it is put at a scale of 500, and its circle has a radius of 0.5, which
 * makes 250.
 */
const SIZE = 250
const loops = ['WL1', 'WL2', 'WL3']

function wireOf(entity: DbEntity): Wire {
  const { dataArray, loopNumber: loop, numberOfWires } = entity.attrs.customedProps
  // From the start of the first item to the end of the last, whatever lies between. The list must
  // not be empty.
  const ends = (items: PolylineItem[]) => ({ start: items[0].startPoint, end: items[items.length - 1].endPoint })
  const shown = (entity as DbEntity & { entities(): DbEntity[] }).entities().map((one) => ends(one.attrs.dataArray))
  // Despite its name `numberOfWires` is used as the id of an object: the sign that stands on the
  // wire.
  const sign = numberOfWires ? (entity.drawing.getObject(numberOfWires) as DbEntity | undefined) : undefined
  return { id: nameOf(entity), ...ends(dataArray), loop, shown, ...(sign && { sign: nameOf(sign) }) }
}
/** Wires end at the middles of its sides. */
const portsOf = ({ typeName, attrs: { position, rotate = 0, sx, customedProps } }: DbEntity): Point[] => {
  // A cabinet has a length and a thickness; other devices count as squares of `sx`.
  const [width, depth] = typeName === CABINET ? [customedProps.length, customedProps.thickness] : [sx, sx]
  return [0, 90, 180, 270].map((degrees) => {
    const angle = ((degrees + rotate) * Math.PI) / 180
    // At 90 and 270 degrees the depth counts, otherwise the width: a cabinet of 800 by 300 has
    // ports 400 and 150 from its middle. The side is chosen before `rotate` is added, so ports
    // turn with the device.
    const half = (degrees % 180 ? depth : width) / 2
    return { x: position.x + Math.cos(angle) * half, y: position.y + Math.sin(angle) * half }
  })
}

/** On each side of a wire that crosses, at 1:100. */
const GAP = 100

/**
 * Looks both ways: each proper crossing needs a gap in exactly one of its wires, and a wire may
 * have gaps only where it is crossed.
 */
const gaps: Check<Wires> = {
  name: 'Gaps at crossings',
  faults: ({ now: { wires } }) => {
    const isSeen = (wire: Wire, point: Point) => wire.shown.some((piece) => isOn(piece, point, 0.1))
    // Each pair is taken once. A wire that ends on another one meets it there and doesn't cross
    // it.
    const crossings = wires.flatMap((a, i) =>
      wires.slice(i + 1).flatMap((b) => {
        const point = meeting(a, b)
        if (!point || endsAt(a, point, 0.01) || endsAt(b, point, 0.01)) return []
        // Two that end within a millimetre of each other meet there.
        return endsAt(a, point, 1) && endsAt(b, point, 1) ? [] : [{ a, b, point }]
      }),
    )
    const wrong = crossings.flatMap(({ a, b, point }) => {
      // Where nothing would be left of one it stays whole.
      if (Math.min(lengthOf(a), lengthOf(b)) < 3 * GAP) return []
      // A third one that crosses there lies on top of both.
      const isAlone = !crossings.some((other) => other.point !== point && near(other.point, point, 2 * GAP))
      // Both seen at the point means that no wire was cut, neither seen that both were. Either is
      // wrong, so the two answers have to differ.
      return isAlone && isSeen(a, point) === isSeen(b, point)
        ? [`${a.id} and ${b.id} cross at ${place(point)}, and ${isSeen(a, point) ? 'none has' : 'both have'} a gap`]
        : []
    })
    const lost = wires.flatMap((wire) => {
      const length = lengthOf(wire)
      // Looks at the middle of every 60 along the wire: one of 600 is seen at 30, 90 and so on up
      // to 570. A gap is about 200 wide, so it can't slip between two such places.
      const places = Array.from({ length: Math.floor(length / 60) }, (_, i) => {
        const share = ((i + 0.5) * 60) / length
        return {
          x: wire.start.x + (wire.end.x - wire.start.x) * share,
          y: wire.start.y + (wire.end.y - wire.start.y) * share,
        }
      })
      const own = crossings.filter(({ a, b }) => a === wire || b === wire)
      // Within reach of one of its own crossings a wire may be hidden; the 1 leaves room for
      // rounding.
      const missing = places.find((at) => !isSeen(wire, at) && !own.some(({ point }) => near(point, at, GAP + 1)))
      return missing ? [`${wire.id} has a gap at ${place(missing)}, where nothing crosses it`] : []
    })
    return [...wrong, ...lost]
  },
}

/** In older drawings wires were cut where others lie over them: two that lie like such parts may be taken for one. */
export const mayBeParts = (all: readonly Wire[]): boolean =>
  all.some((a, i) =>
    all
      .slice(i + 1)
      .some((b) =>
        [a.start, a.end].some((end) =>
          [b.start, b.end].some((other) => apart(end, other) > 1 && apart(end, other) < 3 * GAP),
        ),
      ),
  )

const counted: Check<Wires> = {
  name: 'Quantities',
  faults: ({ now: { wires, counted: told } }) => {
    // Where wires may be taken for parts of one, the table may count the space between them too,
    // so the sum says nothing.
    if (mayBeParts(wires)) return []
    const sum = wires.reduce((all, wire) => all + lengthOf(wire) / 1000, 0)
    // The sum is in metres, so the two may be up to a millimetre apart.
    return Math.abs(sum - told) < 1e-3 ? [] : [`${told} m are counted, and ${sum} m are there`]
  },
}

/**
 * A tag has to say the loop of its wire and point at the wire. One without a wire is a fault only
 * if it had one before the step, and the step wasn't an undo.
 */
const tags: Check<Wires> = {
  name: 'Loop numbers',
  faults: ({ now, before, step }) =>
    now.tags.flatMap(({ id, text, at, wire: name }) => {
      const wire = now.wires.find((one) => one.id === name)
      const isLost = before.tags.some((tag) => tag.id === id && tag.wire) && step?.act !== 'undo'
      if (!wire) return isLost ? [`${id} says ${text} of nothing`] : []
      if (wire.loop !== text) return [`${id} says ${text}, and its wire is ${wire.loop}`]
      return isOn(wire, at, 2) ? [] : [`${id} (${text}) points at ${place(at)}, where its wire isn't`]
    }),
}

const signs: Check<Wires> = {
  name: 'Numbers of conductors',
  faults: ({ now, before }) =>
    now.wires.flatMap(({ id, sign: name, start, end }) => {
      // Only a sign that was there before the step is judged; a new one gets its turn after the
      // next step.
      const sign = now.signs.find((one) => one.id === name)
      // A copy of it alone belongs to nothing.
      if (!sign || !before.signs.some((one) => one.id === name)) return []
      return isOn({ start, end }, sign.at, 2) ? [] : [`${sign.id} at ${place(sign.at)} has left ${id}`]
    }),
}

/**
 * Starts from the wires before the step: whichever ended at a port of a device has to end at that
 * device still, if both are there.
 */
const ends: Check<Wires> = {
  name: 'Wires at devices',
  faults: ({ now, before, step, touched }) => {
    // Reasons from one step forward, so undo and redo are passed over.
    if (step?.act === 'undo' || step?.act === 'redo') return []
    return before.wires.flatMap((former) =>
      [former.start, former.end].flatMap((end) => {
        const wire = now.wires.find(({ id }) => id === former.id)
        // Looks for the device at this end as it was before the step. An end in the open has none,
        // and then `same` stays undefined and nothing is asked.
        const [device, ...others] = before.devices.filter(({ ports }) => ports.some((port) => near(port, end)))
        // Where two cabinets stand side by side either may have it.
        if (others.length) return []
        const same = now.devices.find(({ id }) => id === device?.id)
        // Who moves a wire alone takes it off.
        if (!wire || !same || (touched.has(wire.id) && !touched.has(same.id))) return []
        // Of two lamps on each other either may have it.
        if (now.devices.some((other) => other !== same && near(other.ports[0], same.ports[0], 3 * SIZE))) return []
        // One that was parted has left its place there to the other part.
        const own = now.wires.filter(({ id }) => id === wire.id || !before.wires.some((one) => one.id === id))
        // Any port of the device will do, and either end of a wire, so it may change sides when
        // things move.
        const isThere = same.ports.some((port) => own.some((one) => endsAt(one, port, 1)))
        return isThere ? [] : [`${wire.id} has left ${same.id}`]
      }),
    )
  },
}

const p = (x: number, y: number): Point => ({ x, y })
export const wire = (person: Draughtsman, loopNumber: string, ...points: Point[]) =>
  person.click('planeWiring', { loopNumber, wiringPosition: 0, connectionType: 1 }, ...points)
/**
 * Needs the symbol to be in the drawing, which `draw` sees to before its first lamp.
 */
const lamp = (person: Draughtsman, position: Point) =>
  person.change([], (transaction) => {
    createDevices([{ symbolId: LAMP, position, scale: 2 * SIZE }], transaction)
  })

/**
 * A place on the nearest wire, away from its ends, or undefined if there is no wire; `tag` and
 * `sign` then do nothing.
 */
function onWire(person: Draughtsman, at: Point): Point | undefined {
  const found = person.nearest([WIRE], at)
  return found && wellWithin(wireOf(found), at, 0.2)
}
/**
 * The leader starts on the wire, goes up to the side and then 700 along x. `see` reads its first
 * point, and `tags` wants that on the wire.
 */
async function tag(person: Draughtsman, at: Point): Promise<void> {
  const on = onWire(person, at)
  if (on)
    await person.click(
      'loopNumber',
      { numberMode: 'autoRead' },
      on,
      p(on.x + 200, on.y + 400),
      p(on.x + 900, on.y + 400),
    )
}
async function sign(person: Draughtsman, at: Point, count: number): Promise<void> {
  const on = onWire(person, at)
  if (on) await person.click('numberOfWires', { count }, on)
}

async function draw(person: Draughtsman): Promise<void> {
  const half = 0.5
  // In the same order as in `portsOf`, at 0, 90, 180 and 270 degrees, on a symbol of width 1 that
  // the scale makes larger.
  const ports = [p(half, 0), p(0, half), p(-half, 0), p(0, -half)].map((position) => ({ position }))
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: half }]
  // Has to come before the lamps. Being in the data store, it is also what `trySteps` hands to the
  // other windows.
  person.drawing.addSymbol(LAMP, { id: LAMP, description: 'Lamp', type: '灯具', ports, nestedEntities })
  const lamps = [p(1000, 1000), p(5000, 1000), p(9000, 1000), p(1000, 6000), p(5000, 6000), p(9000, 6000)]
  for (const at of lamps) await lamp(person, at)
  await wire(person, 'WL1', lamps[0], lamps[1], lamps[2])
  await wire(person, 'WL2', lamps[3], lamps[4], lamps[5])
  // Runs across the two wires drawn next, at x 5000 and x 3000, so the gaps are put to the test
  // before the first step.
  await wire(person, 'WL3', p(500, 3500), p(11_000, 3500))
  await wire(person, 'WL1', lamps[1], lamps[4])
  // Ends at no lamp and crosses three others, at y 1000, 3500 and 6000.
  await wire(person, 'WL2', p(3000, 300), p(3000, 7000))
  for (const at of [p(2000, 1000), p(8000, 3500), p(5000, 5000)]) await tag(person, at)
  for (const at of [p(7000, 1000), p(3000, 5000)]) await sign(person, at, 3)
}

const found = { lines: [WIRE, DEVICE], others: [TAG, SIGN] }

const lineOf = (entity: DbEntity): DbEntity | undefined => {
  // Only the first connected id counts. An entity without such a list, or with an empty one, has
  // no line.
  const [id] = entity.attrs.customedProps?.connectIds ?? []
  return id ? (entity.drawing.getObject(id) as DbEntity | undefined) : undefined
}

/**
 * The table is made of what is selected, so the selection is set to just these wires and emptied
 * afterwards. What was selected before is lost.
 */
function count({ drawing }: Draughtsman, all: readonly DbEntity[]): number {
  drawing.selectSet.reset()
  drawing.selectSet.addEntities([...all])
  // Six decimals keep rounding far below the millimetre that `counted` allows.
  const rows = statisticRows(drawing, { standardLayers: 1, precision: 6, wireMargin: 0, wire: 0, inserting: 0 })
  drawing.selectSet.reset()
  // Other rows are left out, and those of wires are added up, as there may be several.
  return rows.filter(({ type }) => type === WIRE).reduce((sum, { rowNum }) => sum + rowNum, 0)
}

/**
 * The weights make a new wire the most frequent of the acts listed here, with 10 against 5 or
 * less. Acts that find nothing near leave the drawing as it is, and are checked like the others.
 */
export const wires: Discipline<Wires> = {
  name: 'wires',
  ...found,
  draw,
  lineOf,
  acts: {
    ...commonActs(found),
    wire: act(
      10,
      (dice) => ({ ...dice.run(), loop: dice.pick(loops) }),
      (person, { from, to, loop }) => wire(person, loop, from, to),
    ),
    'wire between': act(
      5,
      (dice) => ({ from: dice.place(), to: dice.place(), loop: dice.pick(loops) }),
      async (person, { from, to, loop }) => {
        // Two places may have the same nearest device, which is why the two positions are compared
        // before a wire is drawn.
        const [a, b] = [from, to].map((at) => person.nearest([DEVICE], at)?.attrs.position)
        if (a && b && a !== b) await wire(person, loop, a, b)
      },
    ),
    lamp: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => lamp(person, at),
    ),
    loop: act(
      5,
      (dice) => ({ at: dice.place(), isTag: dice.chance(0.4), loop: dice.pick(loops) }),
      async (person, { at, isTag, loop }) => {
        // Set at a tag, the loop has to reach the wire, and set at a wire, its tags: `tags` wants
        // both to say the same.
        const found = person.nearest([isTag ? TAG : WIRE], at)
        if (found) await person.setProperty([found], 'loopNumber', loop)
      },
    ),
    raise: act(
      4,
      (dice) => ({ at: dice.place(), isUp: dice.chance(0.5) }),
      async (person, { at, isUp }) => {
        const found = person.nearest([WIRE], at)
        if (found) await person.use(isUp ? 'wireUp' : 'wireDown', [found], '')
      },
    ),
    tag: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => tag(person, at),
    ),
    sign: act(
      3,
      (dice) => ({ at: dice.place(), count: dice.between(2, 5) }),
      (person, { at, count: n }) => sign(person, at, n),
    ),
  },
  // The wires are counted from the same entities that were just read, so `counted` compares the
  // table with the same drawing.
  see: (person) => ({
    wires: person.entities(WIRE).map(wireOf),
    devices: person.entities(DEVICE, CABINET).map((entity) => ({ id: nameOf(entity), ports: portsOf(entity) })),
    tags: person.entities(TAG).map((entity) => {
      const { points, text } = entity.attrs.customedProps
      const wire = lineOf(entity)
      return { id: nameOf(entity), text: deltaText(text.delta), at: points[0], ...(wire && { wire: nameOf(wire) }) }
    }),
    signs: person.entities(SIGN).map((entity) => ({ id: nameOf(entity), at: entity.attrs.position })),
    counted: count(person, person.entities(WIRE)),
  }),
  checks: [gaps, counted, tags, signs, ends],
}
