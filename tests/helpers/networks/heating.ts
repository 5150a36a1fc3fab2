/*
 * Draws supply, back and refrigerant pipes with standpipes, labels and valves, and checks that
 * what stands on a pipe keeps up with it. The helpers pipe, riser and valve turn a place into
 * clicks and serve both the first drawing and the random steps. After that the drawing is read
 * into plain records joined by name. Two checks here compare standpipes with their labels and with
 * the pipes that end at them, and the shared checks for pipes run along with them.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { heightAt, type Pipe, pipeChecks, type Pipes, shownOf } from './pipes.ts'
import { endsAt, near, place, wellWithin, writtenIn } from './shapes.ts'
import { act } from './steps.ts'

interface Riser {
  id: string
  at: Point
  system: string
  /** What its label has to say. */
  words: string[]
  /**
   * The lower one comes first, whichever way round the standpipe was given.
   */
  heights: readonly [number, number]
  pipes: string[]
}
interface Network extends Pipes {
  risers: Riser[]
  labels: { id: string; at: Point; text: string; of?: string }[]
}

const [PIPE, RISER, LABEL, VALVE, JOINT] = [
  'condensatePipe',
  'hvacStandpipe',
  'standpipeDimension',
  'hvacValve',
  'dividePipe',
]
const SYMBOL = 's0:1:1'
const REFRIGERANT = '冷媒管'
const systems = ['空冷供水', '空冷回水', REFRIGERANT]
const heights = [3, 2.5]

function pipeOf(entity: DbEntity): Pipe {
  // A pipe without an end elevation is level, so it gets the same height twice.
  const { points, type: system, elevation, endElevation = elevation, shelter: rank } = entity.attrs.customedProps
  const [start, end] = points
  return { id: nameOf(entity), start, end, system, heights: [elevation, endElevation], rank, shown: shownOf(entity) }
}
function riserOf(entity: DbEntity): Riser {
  const { position: at, customedProps: props } = entity.attrs
  const { type: system, number, diameter, liquidPipe, gasPipe, bottomElevation, topElevation } = props
  // Both refrigerant sizes have to be there, as in ∅9.53 and ∅15.88. If one is missing or 0, the
  // label has to show the diameter instead, such as DN25.
  const size = liquidPipe && gasPipe ? [`∅${liquidPipe}`, `∅${gasPipe}`] : [`DN${diameter}`]
  const pipes = (props.connectPipeIds as string[]).map((id) => nameOf(entity.drawing.getObject(id) as DbEntity))
  // Sorting matters to the check of pipes, which reads these as bottom and top: 3 and 0 become [0,
  // 3]. Unsorted, no pipe would lie between them.
  return {
    ...{ id: nameOf(entity), at, system, words: [`-${number}`, ...size], pipes },
    heights: [Math.min(bottomElevation, topElevation), Math.max(bottomElevation, topElevation)],
  }
}

const labels: Check<Network> = {
  name: 'Numbers at standpipes',
  faults: ({ now, before, step }) =>
    now.labels.flatMap(({ id, at, text, of: name }) => {
      const riser = now.risers.find((one) => one.id === name)
      // A label without a standpipe is a fault only if it had one before this step. One that had
      // none already isn't blamed again, and an undo may leave it alone.
      const isLost = before.labels.some((label) => label.id === id && label.of) && step?.act !== 'undo'
      if (!riser) return isLost ? [`${id} says ${text} of nothing`] : []
      if (!near(at, riser.at, 1))
        return [`${id} (${text}) begins at ${place(at)}, and ${name} is at ${place(riser.at)}`]
      // The label may say more than this, in any order, but each word must occur: number 7 with
      // diameter 25 asks for -7 and DN25.
      return riser.words.every((word) => text.includes(word)) ? [] : [`${id} says ${text}, and is ${riser.words}`]
    }),
}

const risers: Check<Network> = {
  name: 'Pipes at standpipes',
  faults: ({ now }) =>
    now.risers.flatMap(({ id, at, system, heights: [bottom, top], pipes: known }) => {
      // Here only the system and the place in plan count, not the height.
      const ending = now.pipes.filter((pipe) => pipe.system === system && endsAt(pipe, at))
      // The small margin lets a pipe at exactly the top or bottom count: with a top of 3, a pipe
      // at 3 is reached and one at 3.5 isn't.
      const reached = ending.filter((pipe) => heightAt(pipe, at) > bottom - 1e-6 && heightAt(pipe, at) < top + 1e-6)
      const missing = reached.find((pipe) => !known.includes(pipe.id))
      if (missing) return [`${id} doesn't know ${missing.id}, which ends at it`]
      // This looks among all that end here and not just those within reach. A pipe above the top
      // needn't be named, but it may be.
      const stranger = known.find((name) => !ending.some((pipe) => pipe.id === name))
      return stranger ? [`${id} names ${stranger}, which doesn't end at it`] : []
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Refrigerant has its own command, with a size for liquid and one for gas, where water has a
 * single diameter.
 */
const pipe = (person: Draughtsman, system: string, elevation: number, ...points: Point[]) =>
  system === REFRIGERANT
    ? person.click('refrigerantPipeDraw', { pipeLine: system, liquid: 9.53, gas: 15.88, elevation }, ...points)
    : person.click('waterPipeLine', { pipeLine: system, insideDiameter: 25, elevation }, ...points)
/**
 * From 0 to 3 it spans both heights that the steps choose from, so a pipe of its system that ends
 * here at 2.5 or 3 has to be known to it.
 */
const riser = (person: Draughtsman, pipeType: string, at: Point) =>
  person.click(
    'waterStandpipe',
    { pipeType, isDimension: true, bottomElevation: 0, topElevation: 3, liquidPipe: 9.53, gasPipe: 15.88 },
    at,
    p(at.x + 500, at.y + 700),
  )

/** On the pipe that is nearest to a place, and clear of its ends. */
function onPipe(person: Draughtsman, at: Point): Point | undefined {
  // If no pipe is found there is no place either, and those who call this leave out their click.
  const found = person.nearest([PIPE], at)
  if (!found) return undefined
  const [start, end]: Point[] = found.attrs.customedProps.points
  return wellWithin({ start, end }, at)
}
async function valve(person: Draughtsman, at: Point): Promise<void> {
  const on = onPipe(person, at)
  if (on) await person.click('pipeValveAssembly', { symbolId: SYMBOL }, on)
}

async function draw(person: Draughtsman): Promise<void> {
  // Has to come before the valves below, which refer to the symbol by its id.
  person.drawing.addSymbol(SYMBOL, {
    id: SYMBOL,
    description: '闸阀',
    ports: [{ position: p(-1, 0) }, { position: p(1, 0) }],
    nestedEntities: [{ typeName: 'line', x1: -1, y1: -1, x2: 1, y2: 1 }],
  })
  const [supply, back] = systems
  await pipe(person, supply, 3, p(0, 4000), p(10_000, 4000), p(10_000, 7000))
  await pipe(person, back, 3, p(0, 3600), p(10_400, 3600), p(10_400, 7000))
  // On its way to y = 1000 this branch crosses the back pipe at (3000, 3600), both at height 3.
  // The refrigerant pipe further down crosses the two long ones at 2.5.
  await pipe(person, supply, 3, p(3000, 4000), p(3000, 1000))
  await pipe(person, back, 3, p(3400, 3600), p(3400, 1000))
  await pipe(person, REFRIGERANT, 2.5, p(6000, 500), p(6000, 7500))
  // Both standpipes stand on the first point of a pipe of their own system, so the check has
  // joints to look at from the start.
  await riser(person, supply, p(0, 4000))
  await riser(person, REFRIGERANT, p(6000, 500))
  for (const at of [p(1500, 4000), p(8000, 3600)]) await valve(person, at)
}

const found = { lines: [PIPE, RISER], others: [VALVE, LABEL] }

/** Water, condensate and refrigerant on their way through a house, with what stands on their pipes. */
export const heating: Discipline<Network> = {
  name: 'heating',
  ...found,
  draw,
  // Valves hold the id of a pipe and labels that of a standpipe. The pipe is asked for first, and
  // what has neither leads to no line.
  lineOf: ({ attrs: { customedProps }, drawing }) =>
    drawing.getObject(customedProps?.pipeId ?? customedProps?.standPipeId) as DbEntity | undefined,
  acts: {
    ...commonActs(found),
    pipe: act(
      10,
      (dice) => ({ ...dice.run(), system: dice.pick(systems), height: dice.pick(heights) }),
      (person, { from, to, system, height }) => pipe(person, system, height, from, to),
    ),
    bundle: act(
      3,
      (dice) => ({ ...dice.run(), aside: dice.length() }),
      (person, { from, to, aside }) =>
        person.click(
          'multiPipeDraw',
          {},
          from,
          to,
          Math.abs(from.x - to.x) < 1 ? p(to.x + aside, to.y) : p(to.x, to.y + aside),
        ),
    ),
    connect: act(
      5,
      (dice) => ({ first: dice.place(), second: dice.place() }),
      async (person, { first, second }) => {
        // Both points are found before the click, and they may lie on the same pipe.
        const [a, b] = [first, second].map((at) => onPipe(person, at))
        if (a && b) await person.click('pipeConnect', {}, a, b)
      },
    ),
    branch: act(
      3,
      (dice) => ({ first: dice.place(), second: dice.place() }),
      async (person, { first, second }) => {
        const [a, b] = [first, second].map((at) => onPipe(person, at))
        if (a && b) await person.click(JOINT, { arrange: 'connectPipe' }, a, b)
      },
    ),
    height: act(
      5,
      (dice) => ({ at: dice.place(), key: dice.pick(['startElevation', 'endElevation']), height: dice.pick(heights) }),
      async (person, { at, key, height }) => {
        const pipe = person.nearest([PIPE], at)
        // The property takes a thousand times what the commands take as elevation: 2.5 is set as
        // 2500.
        if (pipe) await person.setProperty([pipe], key, height * 1000)
      },
    ),
    number: act(
      5,
      (dice) => ({ at: dice.place(), key: dice.pick(['number', 'diameter']), value: dice.pick([7, 12, 50]) }),
      async (person, { at, key, value }) => {
        const found = person.nearest([RISER], at)
        // This changes the words that riserOf expects, so the label has to follow within the step:
        // after number 12 it must say -12.
        if (found) await person.setProperty([found], `customedProps.${key}`, value)
      },
    ),
    riser: act(
      3,
      (dice) => ({ at: dice.place(), system: dice.pick(systems) }),
      (person, { at, system }) => riser(person, system, at),
    ),
    valve: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => valve(person, at),
    ),
  },
  see: (person) => ({
    pipes: person.entities(PIPE).map(pipeOf),
    valves: person.entities(VALVE).map((entity) => {
      // A valve whose pipe isn't found gets no pipe key at all, rather than one that is undefined.
      const pipe = entity.drawing.getObject(entity.attrs.customedProps.pipeId) as DbEntity | undefined
      return { id: nameOf(entity), at: entity.attrs.position, ...(pipe && { pipe: nameOf(pipe) }) }
    }),
    risers: person.entities(RISER).map(riserOf),
    labels: person.entities(LABEL).map((entity) => {
      const { startPoint: at, standPipeId } = entity.attrs.customedProps
      const of = entity.drawing.getObject(standPipeId) as DbEntity | undefined
      // A destroyed standpipe counts as none. The label then has no name to look for, and the
      // check decides by the state before whether it was lost just now.
      return { id: nameOf(entity), at, text: writtenIn(entity), ...(of && !of.isDestroyed() && { of: nameOf(of) }) }
    }),
  }),
  checks: [...pipeChecks, risers, labels],
}
