/*
 * Draws water pipes with fixtures and break symbols on them, and checks after steps that both
 * sides still tell the same story. The drawing is read into a network of names: pipes list what
 * hangs on them, fixtures name their pipes, and pipes are open between pairs of break symbols. The
 * checks compare these lists with each other and, for breaks, with the state before the step. The
 * first drawing and the random steps share put, which looks for the nearest pipe anew each time.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { awayFrom, type Straight, wellWithin } from './shapes.ts'
import { act } from './steps.ts'

interface Pipe extends Straight {
  /** What it says that it has. */
  lists: string[]
  /** The symbols between which it isn't drawn. */
  open: string[]
}
interface Fixture {
  id: string
  at: Point
  /** The pipes that it names. */
  names: string[]
}
interface Network {
  pipes: Pipe[]
  fixtures: Fixture[]
  breaks: string[]
}

const [PIPE, BREAK] = ['waterPipe', 'brokenPipeSymbol']
const others = ['systemValve', 'wsdDevice', 'JLattachments', 'PLattachments', 'baseWsdValve', BREAK, 'nozzle']
/** The largest of them stand beside their pipe by half their size. */
const REACH = 600

/**
 * Empty ids are dropped, but one whose entity is gone stays as a text that matches no name. That
 * way the checks report the dangling reference instead of missing it.
 */
const namesIn = ({ drawing }: DbEntity, ids: readonly (string | undefined)[]): string[] =>
  ids.flatMap((id) => {
    if (!id) return []
    const entity = drawing.getObject(id) as DbEntity | undefined
    return entity && !entity.isDestroyed() ? nameOf(entity) : `${id}, which is gone`
  })
/**
 * Kinds of fixtures keep their pipes under different keys, as one id or as a list. The set removes
 * pipes named twice and keeps the order, with pipeId first, which matters to lineOf: it takes the
 * first.
 */
const linesOf = ({ pipeId, lineIds = [], pipeIds = [], pipelineIds = [], connectPipeIds = [] }: any): string[] => [
  ...new Set<string>([pipeId, ...lineIds, ...pipeIds, ...pipelineIds, ...connectPipeIds].filter(Boolean)),
]

function pipeOf(entity: DbEntity): Pipe {
  const { pipeItem, connectIds, brokenPipeSymbolPairs: pairs } = entity.attrs.customedProps
  // A pair counts only when it has both symbols. With a start and no end the pipe isn't taken as
  // open there, and neither name gets into the list.
  const open = pairs.flatMap((pair: any) =>
    pair.startSymbolId && pair.endSymbolId ? [pair.startSymbolId, pair.endSymbolId] : [],
  )
  const [lists, between] = [connectIds, open].map((ids) => namesIn(entity, ids))
  return { id: nameOf(entity), start: pipeItem.startPoint, end: pipeItem.endPoint, lists, open: between }
}

const links: Check<Network> = {
  name: 'Fixtures and pipes name each other',
  // Goes both ways, since either side can forget the other. The distance is measured only for a
  // fixture and a pipe that name each other.
  faults: ({ now: { pipes, fixtures } }) => [
    ...pipes.flatMap((pipe) =>
      pipe.lists
        .filter((id) => !fixtures.some((one) => one.id === id && one.names.includes(pipe.id)))
        .map((id) => `${pipe.id} lists ${id}`),
    ),
    ...fixtures.flatMap(({ id, at, names }) =>
      names.flatMap((name) => {
        const pipe = pipes.find((one) => one.id === name)
        if (!pipe?.lists.includes(id)) return [`${id} names ${name}`]
        const away = awayFrom(pipe, at)
        return away > REACH ? [`${id} is ${Math.round(away)} beside ${name}`] : []
      }),
    ),
  ],
}

const openings: Check<Network> = {
  name: 'Open pipes',
  faults: ({ now, before, handled }) => {
    const open = (network: Network) => network.pipes.flatMap((pipe) => pipe.open)
    // Each symbol at which a pipe is open must still stand in the drawing. One that is gone has
    // the longer text from namesIn, so it is never among the breaks.
    const lost = open(now).filter((id) => !now.breaks.includes(id))
    // Moved away by hand it stands alone.
    const idle = now.breaks.filter((id) => open(before).includes(id) && !open(now).includes(id) && !handled.has(id))
    return [...lost.map((id) => `A pipe is open at ${id}`), ...idle.map((id) => `No pipe is open at ${id} any more`)]
  },
}

const p = (x: number, y: number): Point => ({ x, y })
const SYMBOL = 's:1:fixture'
const commands = ['systemValve', 'pipeBlock', 'JLattachments', 'PLattachments', 'valveAssembly', 'brokenPipeSymbol']

/** On the pipe next to a place. What takes water stands at the end of a branch. */
async function put(person: Draughtsman, command: string, at: Point): Promise<void> {
  // Without any pipe the step does nothing, which is no fault: earlier steps may have left none.
  const pipe = person.nearest([PIPE], at)
  if (!pipe) return
  if (command === 'brokenPipeSymbol') {
    // This command gets the pipe itself, while the others get a point on it.
    await person.use(command, [pipe])
    return
  }
  const { startPoint: start, endPoint: end } = pipe.attrs.customedProps.pipeItem as Record<string, Point>
  const on = wellWithin({ start, end }, at, 0.1)
  // Only the two commands for attachments need a second point, the end of the branch: from (3600,
  // 4000) on the pipe it is (3900, 4600).
  const branch = command.endsWith('attachments') ? [p(on.x + 300, on.y + 600)] : []
  await person.click(command, { symbolId: SYMBOL }, on, ...branch)
}

async function draw(person: Draughtsman): Promise<void> {
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
  // The symbol has to be in the drawing before the first put, whose commands refer to it by this
  // id.
  person.drawing.addSymbol(SYMBOL, { id: SYMBOL, description: 'Fixture', nestedEntities })
  const pipe = (pipeLine: string, ...points: Point[]) =>
    person.click('waterPipe', { pipeLine, pipeDiameter: 25, elevation: 3 }, ...points)
  await pipe('给水', p(0, 4000), p(10_000, 4000))
  // This pipe begins on the main one at (3000, 4000), and the next crosses it at (7000, 4000)
  // without ending there.
  await pipe('给水', p(3000, 4000), p(3000, 7000))
  await pipe('给水', p(7000, 6500), p(7000, 1000))
  // One after the other, from x = 600 to x = 8100, because each put has to find the pipes as the
  // one before left them.
  for (const [i, command] of commands.entries()) await put(person, command, p(600 + i * 1500, 4000))
  await put(person, BREAK, p(7000, 2000))
}

const found = { lines: [PIPE], others }

/** What is set into water pipes or hangs on them, and where these are left out of the drawing. */
export const fixtures: Discipline<Network> = {
  name: 'fixtures',
  ...found,
  draw,
  lineOf: ({ attrs, drawing }) => drawing.getObject(linesOf(attrs.customedProps ?? {})[0]) as DbEntity | undefined,
  acts: {
    ...commonActs(found),
    pipe: act(
      10,
      (dice) => dice.run(),
      (person, { from, to }) =>
        person.click('waterPipe', { pipeLine: '给水', pipeDiameter: 25, elevation: 3 }, from, to),
    ),
    put: act(
      12,
      (dice) => ({ command: dice.pick(commands), at: dice.place() }),
      (person, { command, at }) => put(person, command, at),
    ),
    rank: act(
      3,
      (dice) => ({ at: dice.place(), command: dice.pick(['pipeLineShelter', 'pipeLineDown']) }),
      async (person, { at, command }) => {
        const pipe = person.nearest([PIPE], at)
        if (pipe) await person.use(command, [pipe])
      },
    ),
  },
  // Break symbols are among the others too, so they appear twice: as fixtures, which must agree
  // with their pipes, and as breaks, against which open pipes are held.
  see: (person) => ({
    pipes: person.entities(PIPE).map(pipeOf),
    fixtures: person.entities(...others).map((entity) => ({
      id: nameOf(entity),
      at: entity.attrs.position,
      names: namesIn(entity, linesOf(entity.attrs.customedProps)),
    })),
    breaks: person.entities(BREAK).map(nameOf),
  }),
  checks: [links, openings],
}
