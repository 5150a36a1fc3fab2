/*
 * Describes water pipes for the trials: what is drawn at first, which steps may follow, and what
 * has to hold after each. `see` turns the entities into records, and the checks compare those of
 * now with those from before the step without reaching into the drawing. Labels and valves are
 * tied to their pipe by `lineOf`, and the checks on labels rest on that tie. `label` and `valve`
 * serve both the first drawing and the random steps, and do nothing where no pipe is found.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { netChecks, type Pipe, pipeChecks, type Pipes, shownOf } from './pipes.ts'
import { apart, awayFrom, beside, lengthOf, near, place, wellWithin, writtenIn } from './shapes.ts'
import { act } from './steps.ts'

/**
 * `label` is there only for a pipe that shows its own size; labels that are entities of their own
 * are in `Network.labels`.
 */
interface WaterPipe extends Pipe {
  size: number
  /** What stands beside it as a part of it. */
  label?: { text: string; at: Point }
}
interface Label {
  id: string
  kind: string
  at: Point
  text: string
  /** Of which it tells, and beside which it stands. */
  pipe?: string
}
interface Network extends Pipes {
  pipes: WaterPipe[]
  labels: Label[]
}

const PIPE = 'waterPipe'
const LABELS = ['pipeDiameterDimension', 'pipeLengthDimension', 'arrowDimension']
const VALVE = 'baseWsdValve'
const STANDPIPE = 'wsdStandpipe'
/**
 * Supply and foul water. The `pipe` act puts the first at an elevation of 3 and the second at
 * -0.5.
 */
const systems = ['给水', '污水']
const sizes = [25, 40, 65, 100]

function pipeOf(entity: DbEntity): WaterPipe {
  const { pipeItem, type, diameter, startElevation, endElevation, shelter, labelPipeDim, text } =
    entity.attrs.customedProps
  // The size at the pipe is taken over only if it is switched on and there is a text, so `own`
  // passes over the other pipes.
  return {
    ...{ id: nameOf(entity), start: pipeItem.startPoint, end: pipeItem.endPoint, system: type, size: diameter },
    ...{ heights: [startElevation, endElevation], rank: shelter, shown: shownOf(entity) },
    ...(labelPipeDim && text && { label: { text: deltaText(text.delta), at: text.position } }),
  }
}
function labelOf(entity: DbEntity): Label {
  const { attrs, typeName } = entity
  const pipe = lineOf(entity)
  const common = { id: nameOf(entity), kind: typeName, ...(pipe && { pipe: nameOf(pipe) }) }
  // A label without `toldOf` has a position and a text of its own. One with it is read from its
  // line: it stands at the middle of that, and says `upText`.
  if (!attrs.toldOf) return { ...common, at: attrs.position, text: writtenIn(entity) }
  const { startPoint: a, endPoint: b } = attrs.dataArray[0]
  return { ...common, at: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }, text: attrs.upText }
}

/**
 * Going through `Number` drops zeros at the end: 2.50 becomes 2.5, and 3.00 becomes 3.
 */
const rounded = (value: number, decimals: number) => String(Number(value.toFixed(decimals)))

/** What a label has to say of a pipe. */
function truth(pipe: WaterPipe, { kind, text }: Label): string {
  // Coordinates are in millimetres, and labels speak of metres: a pipe of 4000 is to say L=4m.
  const metres = lengthOf(pipe) / 1000
  if (kind === 'pipeDiameterDimension') return `DN${pipe.size}`
  if (kind === 'pipeLengthDimension') return `L=${rounded(metres, 2)}m`
  // The difference has no sign, so a pipe drawn the other way round has the same slope. Heights
  // 0.1 apart over 10 m give i = 0.01.
  const slope = `i = ${rounded(Math.abs(pipe.heights[0] - pipe.heights[1]) / metres, 4)}`
  // Whether the length belongs to it is seen from the label's own text, which ends in m if it
  // does.
  return text.endsWith('m') ? `${slope} ${rounded(metres, 3)}m` : slope
}
/** Rounding is free between two figures. */
const isSaid = (text: string, right: string): boolean => {
  // Figures may be up to 0.011 apart, and what stands around them must be the same: L=4.01m passes
  // for L=4m, L=4.02m doesn't.
  const figures = (one: string) => (one.match(/[\d.]+/g) ?? []).map(Number)
  const [own, its] = [figures(text), figures(right)]
  return (
    text.replace(/[\d.]+/g, '') === right.replace(/[\d.]+/g, '') &&
    own.every((one, i) => Math.abs(one - its[i]) < 0.011)
  )
}

/**
 * A label whose pipe can't be found is a fault only if it had one before the step, and the step
 * wasn't an undo.
 */
const written: Check<Network> = {
  name: 'What labels say',
  faults: ({ now: { pipes, labels }, before, step }) =>
    labels.flatMap((label) => {
      const pipe = pipes.find(({ id }) => id === label.pipe)
      // A copy beside no pipe keeps its figure, and may have found one in a step that was taken back.
      const isLost = before.labels.some(({ id, pipe: former }) => id === label.id && former) && step?.act !== 'undo'
      if (!pipe && !isLost) return []
      if (!pipe) return [`${label.id} says ${label.text} of nothing`]
      const right = truth(pipe, label)
      return isSaid(label.text, right) ? [] : [`${label.id} says ${label.text}, and is ${right} (${pipe.id})`]
    }),
}

/** From a pipe to what is written beside it. A copy may be put farther away than what a command writes. */
const BESIDE = 2200

/**
 * Leaves out labels in `handled`, as their distance was somebody's choice, and those without a
 * pipe, which are up to `written`.
 */
const standing: Check<Network> = {
  name: 'Where labels stand',
  faults: ({ now: { pipes, labels }, handled }) =>
    labels.flatMap((label) => {
      const pipe = pipes.find(({ id }) => id === label.pipe)
      if (!pipe || handled.has(label.id)) return []
      const away = awayFrom(pipe, label.at)
      return away < BESIDE
        ? []
        : [`${label.id} (${label.text}) stands at ${place(label.at)}, ${Math.round(away)} from its pipe`]
    }),
}

/**
 * What the size says is checked at each pipe that shows one. How far away it stands is judged only
 * where the pipe was there before and one of its ends has moved.
 */
const own: Check<Network> = {
  name: 'Sizes at pipes',
  faults: ({ now: { pipes }, before }) =>
    pipes.flatMap((pipe) => {
      const { id, size, label } = pipe
      const was = before.pipes.find((one) => one.id === id)
      if (!label) return []
      if (label.text !== `DN${size}`) return [`${id} says ${label.text}, and is ${size}`]
      const away = awayFrom(pipe, label.at)
      // It has a grip of its own.
      const isByHand = !was || (near(was.start, pipe.start) && near(was.end, pipe.end))
      // Of one that has become a part of it, it takes the size as far away as somebody had put that.
      const isMerged = (one: WaterPipe) =>
        one.label && Math.abs(awayFrom(one, one.label.at) - away) < 1 && !pipes.some((other) => other.id === one.id)
      // A pipe that had a size before is measured against itself; otherwise a pipe that is gone
      // now and had its size equally far away, to within 1, is taken as the source.
      const owner = was?.label ? was : before.pipes.find(isMerged)
      const former = owner?.label ? awayFrom(owner, owner.label.at) : 0
      // A size that stood 3000 away may stand up to 3001 away, while for one that stood 300 away
      // the limit remains 2200.
      return away < Math.max(BESIDE, former + 1) || isByHand ? [] : [`${id} has its size ${Math.round(away)} beside it`]
    }),
}

/**
 * `toldOf` goes before `pipeId`: the first is looked for on labels that are read from a line, the
 * second is used for the rest.
 */
const lineOf = ({ attrs, drawing }: DbEntity): DbEntity | undefined =>
  drawing.getObject(attrs.toldOf?.id ?? attrs.customedProps?.pipeId) as DbEntity | undefined

/**
 * Pipes come first, as labels and valves look for the nearest one and would find nothing.
 */
async function draw(person: Draughtsman): Promise<void> {
  const p = (x: number, y: number) => ({ x, y })
  const pipe = (pipeLine: string, pipeDiameter: number, elevation: number, ...points: Point[]) =>
    person.click('waterPipe', { pipeLine, pipeDiameter, elevation }, ...points)
  await pipe('给水', 65, 3, p(0, 4000), p(10_000, 4000))
  // Starts on the first pipe, as the next one does, so there are branches from the beginning. The
  // next one also has a corner.
  await pipe('给水', 25, 3, p(3000, 4000), p(3000, 7000))
  await pipe('给水', 40, 3, p(7000, 4000), p(7000, 1000), p(9000, 1000))
  await pipe('污水', 100, -0.5, p(1000, 500), p(11_000, 500))
  const main = person.nearest([PIPE], p(5000, 500))
  // Gives the two ends of this pipe different heights, so that the slope written at x 6000 isn't
  // 0.
  if (main) await person.setProperty([main], 'endElevation', -600)
  for (const at of [p(1500, 4000), p(5000, 4000), p(3000, 5500), p(7000, 2500), p(6000, 500)]) await label(person, at)
  await person.click('singlePipeDiameter', { dimStyle: 'beside' }, p(8500, 4000), p(8500, 4500))
  for (const at of [p(1000, 4000), p(8000, 1000)]) await valve(person, at)
}

/** All labels that there are, one after the other along the pipe. */
async function label(person: Draughtsman, at: Point): Promise<void> {
  const pipe = person.nearest([PIPE], at)
  if (!pipe) return
  const { startPoint: start, endPoint: end } = pipe.attrs.customedProps.pipeItem
  const length = apart(start, end)
  // A step of length 1 along the pipe, from which places on it and beside it are worked out.
  const way = { x: (end.x - start.x) / length, y: (end.y - start.y) / length }
  // Keeps the place between a fifth and four fifths of the length, away from the ends: on a pipe
  // of 10 000, 1500 becomes 2000 and 9000 becomes 8000.
  const ahead = Math.min(length * 0.8, Math.max(length * 0.2, beside({ start, end }, at).ahead))
  const on = { x: start.x + way.x * ahead, y: start.y + way.y * ahead }
  // At right angles to the pipe: for one that runs towards greater x, `off(700)` lies 700 higher
  // in y and `off(-400)` 400 lower. The three labels get different distances so as not to lie on
  // each other.
  const off = (by: number) => ({ x: on.x - way.y * by, y: on.y + way.x * by })
  await person.click('singlePipeDiameter', { dimStyle: 'lead' }, on, off(700))
  await person.click('pipeLengthDimension', { type: 'add' }, on, off(400))
  await person.click('pipeSlope', { pipeLineLen: true }, on, off(-400))
}
async function valve(person: Draughtsman, at: Point): Promise<void> {
  const pipe = person.nearest([PIPE], at)
  if (!pipe) return
  const { startPoint: start, endPoint: end } = pipe.attrs.customedProps.pipeItem
  const position = wellWithin({ start, end }, at, 0.3)
  // Turns the direction into degrees: a pipe that runs towards greater y gives 90.
  const rotate = (Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI
  await person.change([], (transaction) => {
    transaction.newEntity(VALVE, { position, rotate, customedProps: { horizontalLength: 300 } })
  })
}

/**
 * Given both to the discipline and to `commonActs`, so that the two speak of the same kinds.
 */
const found = { lines: [PIPE], others: [...LABELS, VALVE] }

/**
 * The first figure of an act is its weight: `pipe` with 10 comes up more often than `slope` with
 * 3. An act that finds no pipe changes nothing, and the checks run after it all the same.
 */
export const water: Discipline<Network> = {
  name: 'water',
  ...found,
  draw,
  lineOf,
  acts: {
    ...commonActs(found),
    pipe: act(
      10,
      (dice) => ({ ...dice.run(), system: dice.pick(systems), size: dice.pick(sizes) }),
      (person, { from, to, system, size }) =>
        person.click(
          'waterPipe',
          { pipeLine: system, pipeDiameter: size, elevation: system === '给水' ? 3 : -0.5 },
          from,
          to,
        ),
    ),
    size: act(
      7,
      (dice) => ({ at: dice.place(), size: dice.pick(sizes) }),
      async (person, { at, size }) => {
        const pipe = person.nearest([PIPE], at)
        if (pipe) await person.setProperty([pipe], 'diameter', size)
      },
    ),
    height: act(
      4,
      (dice) => ({
        at: dice.place(),
        key: dice.pick(['startElevation', 'endElevation']),
        height: dice.pick([3000, 2900, -500, -600]),
      }),
      async (person, { at, key, height }) => {
        const pipe = person.nearest([PIPE], at)
        if (pipe) await person.setProperty([pipe], key, height)
      },
    ),
    slope: act(
      3,
      (dice) => ({ at: dice.place(), slope: dice.pick([0.01, 0.02]) }),
      async (person, { at, slope }) => {
        const pipe = person.nearest([PIPE], at)
        if (pipe) await person.setProperty([pipe], 'slope', slope)
      },
    ),
    label: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => label(person, at),
    ),
    valve: act(
      3,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => valve(person, at),
    ),
  },
  // Goes through `nameOf` for every pipe, label and valve, so that a record can be found again
  // among those from before the step. A valve without a pipe has no `pipe` at all.
  see: (person) => ({
    pipes: person.entities(PIPE).map(pipeOf),
    labels: person.entities(...LABELS).map(labelOf),
    risers: person.entities(STANDPIPE).map(({ attrs: { position: at } }) => ({ at })),
    valves: person.entities(VALVE).map((entity) => {
      const pipe = lineOf(entity)
      return { id: nameOf(entity), at: entity.attrs.position, ...(pipe && { pipe: nameOf(pipe) }) }
    }),
  }),
  checks: [written, standing, own, ...pipeChecks, ...netChecks],
}
