/*
 * Describes plans with wells, standpipes, pipes and a row of sprinklers between walls, and checks
 * the labels and chains of distances that belong to them. draw makes the first plan, the acts
 * change it with values from dice, and see turns the entities into plain data that refer to each
 * other by name. The checks compare such data from before and after a step, so names have to last
 * from one to the next. In draw the sprinklers and walls must stand before sizes measures them.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Chain, chainOf, wrongFigures } from './chains.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { heightAt } from './pipes.ts'
import { beside, endsAt, isOn, NEAR, near, place, type Straight, writtenIn } from './shapes.ts'
import { act } from './steps.ts'

/** A well or a standpipe with its number. */
interface Upright {
  id: string
  at: Point
  number: string
  /** Of a standpipe its diameter, of a well the height of its top. */
  size: number
  /** How far beside its middle pipes may end in it. */
  reach: number
  system: string
}
interface Pipe extends Straight {
  system: string
  heights: readonly [number, number]
}
interface Label {
  id: string
  kind: string
  at: Point
  text: string
  of?: string
}
interface Wall extends Straight {
  half: number
}
interface Network {
  uprights: Upright[]
  pipes: Pipe[]
  labels: Label[]
  nozzles: { id: string; at: Point }[]
  walls: Wall[]
  chains: Chain[]
}

const [PIPE, WALL, NOZZLE, CHAIN] = ['waterPipe', 'wall', 'nozzle', 'continueDimension']
const [WELL, STANDPIPE] = ['layoutWell', 'wsdStandpipe']
const [WELL_LABEL, STANDPIPE_LABEL] = ['wellDim', 'standpipeDimension']

/**
 * Brings both kinds into one form, though they keep their values under different names. A well
 * reaches as far as its radius, so one with a diameter of 1000 has a reach of 500, while pipes
 * have to end at the very middle of a standpipe, but for NEAR.
 */
function uprightOf(entity: DbEntity): Upright {
  const { position: at, customedProps: props } = entity.attrs
  const isWell = entity.typeName === WELL
  const [size, reach, system] = isWell
    ? [props.hight, props.wellDiameter / 2, props.pipeType]
    : [props.diameter, NEAR, props.type]
  return { id: nameOf(entity), at, number: props.number, size, reach, system }
}
function labelOf(entity: DbEntity): Label {
  const { position, customedProps: props } = entity.attrs
  // A label holds the id of either a well or a standpipe. If that is erased, `of` is left out just
  // as if there had never been one, and the check below can rely on that.
  const of = entity.drawing.getObject(props.wellId ?? props.standPipeId) as DbEntity | undefined
  return {
    ...{ id: nameOf(entity), kind: entity.typeName, at: props.startPoint ?? position, text: writtenIn(entity) },
    ...(of && !of.isDestroyed() && { of: nameOf(of) }),
  }
}
/**
 * The cross product of both directions, which grows with their lengths, so that hardly any turn
 * passes. For two walls of 3500, one upright and one that is off by 1 at its end, it is 3500 and
 * not below 1.
 */
const isParallel = (a: Wall, b: Wall): boolean =>
  Math.abs((a.end.x - a.start.x) * (b.end.y - b.start.y) - (a.end.y - a.start.y) * (b.end.x - b.start.x)) < 1

const labels: Check<Network> = {
  name: 'Numbers at wells and standpipes',
  faults: ({ now, before, step }) =>
    now.labels.flatMap(({ id, kind, at, text, of: name }) => {
      const one = now.uprights.find((other) => other.id === name)
      // A label without an owner is a fault only if it had one before this step, and not after an
      // undo.
      const isLost = before.labels.some((label) => label.id === id && label.of) && step?.act !== 'undo'
      if (!one) return isLost ? [`${id} says ${text} of nothing`] : []
      if (!near(at, one.at, 1)) return [`${id} (${text}) begins at ${place(at)}, and ${one.id} is at ${place(one.at)}`]
      // In two wells that were put into each other a pipe may end in either.
      const isShared = (other: Upright) => other !== one && other.reach > NEAR && near(other.at, one.at, 2 * one.reach)
      if (kind === WELL_LABEL && now.uprights.some(isShared)) return []
      const ending = now.pipes.filter(
        (pipe) => pipe.system === one.system && (isOn(pipe, one.at) || endsAt(pipe, one.at, one.reach)),
      )
      // Of no pipes this is Infinity, but then it isn't used below.
      const lowest = Math.min(...ending.map((pipe) => heightAt(pipe, one.at)))
      // A well W1 with its top at 0.3 and its lowest pipe at -1.2 needs W1, 0.300 and -1.200 in
      // its text; without a pipe the last one isn't asked for. Standpipe 2 of 100 needs -2 and
      // DN100.
      const right =
        kind === WELL_LABEL
          ? [one.number, one.size.toFixed(3), ...(ending.length ? [lowest.toFixed(3)] : [])]
          : [`-${one.number}`, `DN${one.size}`]
      const missing = right.find((part) => !text.includes(part))
      return missing === undefined ? [] : [`${id} says ${text}, and is ${right.join(' ')}`]
    }),
}

const figures: Check<Network> = {
  name: 'Distances of sprinklers',
  faults: ({ now, before, step, touched, handled }) =>
    now.chains.flatMap((chain) => {
      const { id, ends, figures: written } = chain
      const wrong = wrongFigures(chain)
      if (wrong) return wrong
      const row = { start: ends[0], end: ends[ends.length - 1] }
      // Places are compared by how far along the present row they lie, so what has only moved
      // sideways still counts as met.
      const along = (point: Point) => beside(row, point).ahead
      const former = before.chains.find((one) => one.id === id)
      // Whoever touches the chain itself may take it off what it measured. A stretch is the
      // exception, as it takes hold of many things at once.
      const isByHand = handled.has(id) || (touched.has(id) && step?.act !== 'stretch')
      if (!former?.isTied || isByHand || step?.act === 'undo' || step?.act === 'redo') return []
      // It goes on meeting what it met, in whatever order that stands now.
      const meets = (point: Point) => ends.some((end) => Math.abs(along(point) - along(end)) < 1)
      const isOnFace = (wall: Wall, point: Point) => Math.abs(Math.abs(beside(wall, point).aside) - wall.half) < 1
      // Counts the ends that have neither a sprinkler at the same place along the row nor the face
      // of a wall under them.
      const looseIn = ({ nozzles, walls }: Network, all: readonly Point[]) =>
        all.filter(
          (end) =>
            !nozzles.some(({ at }) => Math.abs(beside(row, at).ahead - along(end)) < 1) &&
            !walls.some((wall) => isOnFace(wall, end) && isOn(wall, end, wall.half + 1)),
        ).length
      const isTurned = now.walls.some((wall) =>
        before.walls.some(({ id, ...was }) => id === wall.id && !isParallel(wall, { id, ...was })),
      )
      const isRow = former.ends.filter((end) => before.nozzles.some(({ at }) => near(at, end, 1))).length > 1
      // Once a wall has turned, its old face is no measure any more. For a row of at least two
      // sprinklers it is then enough that no more ends hang on nothing than before, and the closer
      // look below is left out only if that fails.
      if (isTurned && isRow && looseIn(now, ends) > looseIn(before, former.ends))
        return [`${id} (${written}) measures up to nothing`]
      return former.ends.flatMap((old) => {
        const nozzle = before.nozzles.find((one) => near(one.at, old, 1))
        // What stood in the face of a wall may be either.
        if (nozzle && before.walls.some((one) => isOnFace(one, old))) return []
        // Found again by name, wherever it is now. An erased one gives undefined and is no fault.
        const same = nozzle && now.nozzles.find((one) => one.id === nozzle.id)
        if (same && !meets(same.at)) return [`${id} (${written}) has left its sprinkler at ${place(same.at)}`]
        const isNozzle = before.nozzles.some((one) => Math.abs(along(one.at) - along(old)) < 1)
        // Where two lay on each other it may be either.
        const standing = before.walls.filter((one) => isOnFace(one, old) && isOn(one, old, one.half + 1))
        // A slanted one may leave the row behind.
        const square = isNozzle ? [] : standing.filter(({ start, end }) => Math.abs(along(start) - along(end)) < 1)
        const still = square.flatMap((wall) => now.walls.filter((one) => one.id === wall.id && isParallel(one, wall)))
        // One face that is still met is enough, and walls that are gone or turned aren't asked
        // about.
        const isLeft = still.length > 0 && !still.some((wall) => ends.some((end) => isOnFace(wall, end)))
        return isLeft ? [`${id} (${written}) has left ${still[0].id}`] : []
      })
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
const NUMBER = ['1', '2', '3', '7', '12']

const SYMBOL = 's:1:round-well'

async function draw(person: Draughtsman): Promise<void> {
  // The circle has a diameter of 1, so that the scale of 1000 in `well` makes it as wide as the
  // wellDiameter there.
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
  person.drawing.addSymbol(SYMBOL, { id: SYMBOL, description: 'Well', nestedEntities })
  const pipe = (pipeLine: string, elevation: number, ...points: Point[]) =>
    person.click('waterPipe', { pipeLine, pipeDiameter: 100, elevation }, ...points)
  const wall = (start: Point, end: Point) =>
    person.change([], (transaction) => {
      transaction.newEntity(WALL, { customedProps: { start, end, leftWidth: 100, rightWidth: 100 } })
    })
  await pipe('污水', -1.2, p(500, 500), p(9000, 500), p(9000, 3000))
  // The property is set in thousandths of what the entity holds: -1500 stands for -1.5. So the
  // pipe falls from -1.2, and its height depends on where a well stands.
  await person.setProperty([person.nearest([PIPE], p(3000, 500)) as DbEntity], 'endElevation', -1500)
  for (const [i, at] of [p(500, 500), p(5000, 500), p(9000, 3000)].entries()) await well(person, at, `W${i + 1}`)
  await pipe('给水', 3, p(500, 3000), p(6000, 3000))
  for (const at of [p(500, 3000), p(3500, 3000)]) await standpipe(person, at)
  await wall(p(0, 4500), p(0, 8000))
  // With 100 to each side the inner faces of the walls are at x = 100 and 9900, both 1400 away
  // from the outer sprinklers at 1500 and 8500.
  await wall(p(10_000, 4500), p(10_000, 8000))
  await pipe('喷淋', 3, p(1500, 6000), p(8500, 6000))
  const places = [1500, 4500, 8500].map((x) => p(x, 6000))
  await person.change([], (transaction) => {
    for (const position of places)
      transaction.newEntity(NOZZLE, { position, customedProps: { relativeDrawingRatio: 125, elevation: 3 } })
  })
  await sizes(person)
}

/** The label begins at the well, at the far end of a leader. */
async function well(person: Draughtsman, position: Point, number: string): Promise<void> {
  // The well has to be there before the label is clicked at the same position.
  await person.change([], (transaction) => {
    const props = { number, hight: 0.3, wellDiameter: 1000, pipeType: '污水' }
    transaction.newEntity(WELL, { position, symbolId: SYMBOL, sx: 1000, sy: 1000, customedProps: props })
  })
  await person.click('wellDimension', { type: 1 }, position, p(position.x + 900, position.y + 1200))
}
const standpipe = (person: Draughtsman, at: Point) =>
  person.click(
    STANDPIPE,
    { pipeType: '给水', isDimension: true, bottomElevation: 0, topElevation: 6 },
    at,
    p(at.x + 500, at.y + 700),
  )
async function sizes(person: Draughtsman): Promise<void> {
  const { editor, drawing } = person
  const nozzles = person.entities(NOZZLE)
  // Fewer than two make no row to measure.
  if (nozzles.length < 2) return
  // Whatever was selected before would be measured along with the sprinklers.
  drawing.selectSet.reset()
  drawing.selectSet.addEntities(nozzles)
  await editor.triggerCmd('nozzleSize', {
    params: { isSideNeedDimension: true, sideDimensionType: 'wall', maxDistance: 3 },
  })
  editor.key('Enter')
  // At 1000 above the row that draw has made.
  editor.click(5000, 7000)
  editor.cancelCmd()
  await person.client.queue.whenEmpty()
}

const found = { lines: [PIPE, WALL, WELL, STANDPIPE, NOZZLE], others: [WELL_LABEL, STANDPIPE_LABEL, CHAIN] }

export const risers: Discipline<Network> = {
  name: 'risers',
  ...found,
  draw,
  // A chain that was moved by hand may meet something by chance.
  lineOf: (entity) => {
    // The second point, as the first may lie at a wall. For anything but a chain there is no
    // point, and so no line.
    const [, at] = entity.typeName === CHAIN ? chainOf(entity).ends : []
    return at && entity.drawing.entities().find((one) => one.typeName === NOZZLE && near(one.attrs.position, at, 1))
  },
  acts: {
    ...commonActs(found),
    number: act(
      8,
      (dice) => ({ at: dice.place(), number: dice.pick(NUMBER) }),
      async (person, { at, number }) => {
        const found = person.nearest([WELL, STANDPIPE], at)
        // A well has its number under a plain name, a standpipe under a path. With neither in the
        // plan, nothing happens.
        if (found)
          await person.setProperty([found], found.typeName === WELL ? 'number' : 'customedProps.number', number)
      },
    ),
    size: act(
      5,
      (dice) => ({ at: dice.place(), size: dice.pick([50, 65, 150]), top: dice.pick([0.1, 0.5]) }),
      async (person, { at, size, top }) => {
        const found = person.nearest([WELL, STANDPIPE], at)
        if (found?.typeName === WELL) await person.setProperty([found], 'hight', top)
        else if (found) await person.setProperty([found], 'customedProps.diameter', size)
      },
    ),
    height: act(
      4,
      (dice) => ({ at: dice.place(), key: dice.pick(['startElevation', 'endElevation']), by: dice.pick([-200, 100]) }),
      async (person, { at, key, by }) => {
        const found = person.nearest([PIPE], at)
        // Read in metres and set in thousandths: -1.2 with a change of -200 becomes -1400.
        if (found) await person.setProperty([found], key, Number(found.attrs.customedProps[key]) * 1000 + by)
      },
    ),
    well: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => well(person, at, 'W9'),
    ),
    standpipe: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => standpipe(person, at),
    ),
  },
  see: (person) => ({
    uprights: person.entities(WELL, STANDPIPE).map(uprightOf),
    pipes: person.entities(PIPE).map((entity) => {
      const { pipeItem, type: system, startElevation, endElevation } = entity.attrs.customedProps
      const { startPoint: start, endPoint: end } = pipeItem
      return { id: nameOf(entity), start, end, system, heights: [startElevation, endElevation] }
    }),
    labels: person.entities(WELL_LABEL, STANDPIPE_LABEL).map(labelOf),
    nozzles: person.entities(NOZZLE).map((entity) => ({ id: nameOf(entity), at: entity.attrs.position })),
    walls: person.entities(WALL).map((entity) => {
      // One side is enough for `half`, as the walls are drawn equally wide on both.
      const { start, end, leftWidth: half } = entity.attrs.customedProps
      return { id: nameOf(entity), start, end, half }
    }),
    chains: person.entities(CHAIN).map(chainOf),
  }),
  checks: [labels, figures],
}
