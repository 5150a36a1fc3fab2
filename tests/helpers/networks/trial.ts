/*
 * Plays random steps on a drawing and says after which one something in it is no longer true.
 * `stepsOf` makes the steps from a seed, `tryNetwork` plays them on a new drawing, `shortest`
 * replays ever shorter lists when a fault was found, and `tellFault` puts the result into words.
 * Within a trial the first window draws and is the one looked at, whoever acts; further windows
 * open the same drawing. At the end the drawing is opened once more and compared with the first
 * window.
 */
import { memoryTextStorage } from '#common/page/storage.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { contentOf, meet } from '../headlessClient.ts'
import type { TestServer } from '../server.ts'
import type { HistoryAction } from '#database/core/drawing/history.ts'
import { copying, deedOf, type Discipline } from './discipline.ts'
import { type Deed, Story } from './joints.ts'
import { Draughtsman, nameOf } from './draughtsman.ts'
import { Dice, type Step, tellStep } from './steps.ts'

/**
 * An `index` of -1 means that the drawing was already false before the first step.
 */
export interface Fault {
  /** Which check found it. */
  check: string
  text: string
  /** Of the step after which it was seen. */
  index: number
}

/**
 * Chance comes only from the one `Dice` of the seed, so a trial can be told by its seed, count and
 * number of people.
 */
export function stepsOf({ acts }: Discipline, seed: number, count: number, people = 1): Step[] {
  const dice = new Dice(seed)
  const weights = Object.entries(acts).map(([name, { weight }]) => [name, weight] as const)
  return Array.from({ length: count }, () => {
    const name = dice.weigh(weights)
    const step = { act: name, values: acts[name].values(dice) }
    // For one person no die is thrown and `who` is left out; `trySteps` reads a missing `who` as
    // 0.
    return people === 1 ? step : { ...step, who: dice.between(0, people - 1) }
  })
}

/** Commands remember what was used last: nobody else learns it, nor is the next trial another one for it. */
export async function withOwnMemory<T>(work: () => Promise<T>): Promise<T> {
  // Kept as a descriptor, so that a getter comes back as a getter. The global is shared by the
  // whole process: two trials at once would put back each other's memory.
  const before = Object.getOwnPropertyDescriptor(globalThis, 'localStorage')
  Object.defineProperty(globalThis, 'localStorage', { value: memoryTextStorage(), configurable: true })
  try {
    // Without this `await` the old storage would be back as soon as the work had begun.
    return await work()
  } finally {
    if (before) Object.defineProperty(globalThis, 'localStorage', before)
    else Reflect.deleteProperty(globalThis, 'localStorage')
  }
}

/** Draws a network, changes it, and works every figure out after each step. Answers the first one that is false. */
export const tryNetwork = (server: TestServer, discipline: Discipline, steps: readonly Step[]) =>
  withOwnMemory(() => trySteps(server, discipline, steps))

async function trySteps(
  server: TestServer,
  discipline: Discipline,
  steps: readonly Step[],
): Promise<Fault | undefined> {
  const { id } = await server.newDrawing()
  const all = [await Draughtsman.open(server, id, discipline.lineOf)]
  const [first] = all
  // One set for all windows: the others are opened with it, so what one adds to it the checks see
  // for each.
  const { handled } = first
  try {
    await discipline.draw(first)
    // What `draw` added as symbols is handed to the windows that are opened after it.
    const symbols = first.drawing.dataStore.getSymbols().map((symbol) => ({ ...symbol.toJSON(), id: symbol.selId }))
    // Opens windows until the highest `who` has one: a step with `who` 2 makes three of them.
    while (steps.some(({ who = 0 }) => who >= all.length))
      all.push(await Draughtsman.open(server, id, discipline.lineOf, symbols, handled))
    let before = discipline.see(first)
    const story = new Story(true)
    // An action gets its deed once, from the step after which it first shows up, and keeps it in
    // later steps.
    const deeds = new Map<HistoryAction, Deed>()
    const tell = (index: number, now: unknown) => {
      const counting = all.flatMap(({ drawing }) => drawing.operationHistory.actions)
      const fresh = counting.filter((action) => !deeds.has(action))
      // Before the first step `steps[-1]` is undefined, and the first window is taken.
      for (const action of fresh) deeds.set(action, deedOf(steps[index], all[steps[index]?.who ?? 0].touched))
      story.add(
        discipline.joined?.(now) ?? [],
        counting.map((action) => ({ action, deed: deeds.get(action) as Deed })),
      )
    }
    const faultAfter = (index: number): Fault | undefined => {
      const { touched } = all[steps[index]?.who ?? 0]
      const change = { now: discipline.see(first), before, step: steps[index], handled, touched }
      // Moves on before the checks run, since `change` already holds the former state.
      before = change.now
      tell(index, change.now)
      // The first text of the first check that finds something ends the trial, so the order of the
      // checks decides which fault is told.
      for (const { name: check, faults } of discipline.checks) {
        const [text] = faults(change)
        if (text) return { check, text, index }
      }
      const [loose] = story.looseEnds()
      if (loose) return { check: 'Loose ends', text: loose, index }
      const [doubled] = story.doubled()
      if (doubled) return { check: 'Lines on each other', text: doubled, index }
      return undefined
    }
    const start = faultAfter(-1)
    if (start) return start
    for (const [index, { act, values, who = 0 }] of steps.entries()) {
      const person = all[who]
      // Names from before the step, by which the copies it makes are told from what was there.
      const known = new Set(person.entities().map(nameOf))
      // Emptied before each act, so that the checks see what this step touched and nothing older.
      person.touched.clear()
      try {
        await discipline.acts[act].do(person, values)
        // The first window is looked at even if another one acted, so they have to meet before the
        // checks.
        if (all.length > 1) await meet(all.map(({ client }) => client))
        // Copies may be of what was put elsewhere by hand.
        if (handled.size && copying.has(act))
          for (const entity of person.entities()) if (!known.has(nameOf(entity))) handled.add(nameOf(entity))
      } catch (error) {
        // A step that throws is a fault like others, which lets `shortest` work on it too.
        return { check: 'Errors', text: String((error as Error).stack ?? error), index }
      }
      const fault = faultAfter(index)
      if (fault) return fault
    }
    const text = await differenceOnReload(server, id, first)
    return text ? { check: 'Opened again', text, index: steps.length - 1 } : undefined
  } finally {
    for (const person of all) person.close()
  }
}

/** A list that is missing is an empty one. */
const filled = (content: ReadonlyMap<string, ObjectAttrs>) =>
  new Map(
    [...content].map(([id, attrs]) => [
      id,
      Object.fromEntries(Object.entries(attrs).filter(([, value]) => !(Array.isArray(value) && !value.length))),
    ]),
  )

/** In what a window differs from one that is opened now. */
export async function differenceOnReload(
  server: TestServer,
  id: string,
  person: Draughtsman,
): Promise<string | undefined> {
  const late = await Draughtsman.open(server, id)
  try {
    const [own, its] = [person, late].map(({ drawing }) => filled(contentOf(drawing)))
    // Names from both sides, so that an object which only one window has counts as a difference.
    const different = [...new Set([...own.keys(), ...its.keys()])].filter(
      (one) => !sameData(own.get(one), its.get(one)),
    )
    if (!different.length) return undefined
    const [first] = different
    const [here, there] = [own.get(first), its.get(first)]
    const keys = Object.keys({ ...here, ...there }).filter((key) => !sameData(here?.[key], there?.[key]))
    const told = (record?: ObjectAttrs) =>
      record ? JSON.stringify(Object.fromEntries(keys.map((key) => [key, record[key]]))) : 'none'
    return `${different.length} objects differ, such as ${first}: ${told(here)} and ${told(there)}`
  } finally {
    late.close()
  }
}

/** The fewest steps after which the same check still finds something. */
export async function shortest(
  server: TestServer,
  discipline: Discipline,
  steps: readonly Step[],
  fault: Fault,
): Promise<{ steps: readonly Step[]; fault: Fault }> {
  let best = { steps: steps.slice(0, fault.index + 1), fault }
  // Halves the size of the part left out, rounding up: 10 steps are tried with 5, 3, 2 and 1, and
  // then 0 ends it.
  for (let size = Math.ceil(best.steps.length / 2); size >= 1; size = size > 1 ? Math.ceil(size / 2) : 0)
    for (let end = best.steps.length; end > 0; end -= size) {
      // Leaves out `size` steps before `end`. A negative bound would count from the back of the
      // list, hence the 0.
      const fewer = [...best.steps.slice(0, Math.max(0, end - size)), ...best.steps.slice(end)]
      const found = await tryNetwork(server, discipline, fewer)
      // Another check's fault doesn't count, or the list would shrink towards a different problem.
      // Steps after the fault are dropped at once.
      if (found?.check === fault.check) best = { steps: fewer.slice(0, found.index + 1), fault: found }
    }
  return best
}

/**
 * Tells the steps up to the fault; with an index of -1 only the first line is left.
 */
export const tellFault = ({ check, text, index }: Fault, { name }: Discipline, steps: readonly Step[]): string =>
  [`${name}, ${check}: ${text}`, ...steps.slice(0, index + 1).map((step) => `  ${tellStep(step)}`)].join('\n')
