import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from './draughtsman.ts'
import { type Deed, type Line, withParts } from './joints.ts'
import { type Act, act, type Step, type Window } from './steps.ts'

export interface Change<S> {
  now: S
  before: S
  step?: Step
  /** What somebody has put elsewhere by hand. */
  handled: ReadonlySet<string>
  /** What was selected for the step. */
  touched: ReadonlySet<string>
}

/** What has to be true after every change, worked out from the shapes alone. */
export interface Check<S> {
  name: string
  faults(change: Change<S>): string[]
}

/** A network with its lines, what stands on them and what is written beside them. */
export interface Discipline<S = any> {
  name: string
  /** What a step finds near a place. */
  lines: readonly string[]
  /** What stands on the lines or beside them. */
  others: readonly string[]
  acts: Readonly<Record<string, Act>>
  draw(person: Draughtsman): Promise<void>
  /** On which something stands, or of which it tells. */
  lineOf(entity: DbEntity): DbEntity | undefined
  /** The shapes and the written figures of a drawing. */
  see(person: Draughtsman): S
  checks: readonly Check<S>[]
  /** What ends at each other, and goes on doing so until somebody parts it. */
  joined?(seen: S): Line[]
}

/** More make the trials slow, and find nothing else. */
const MOST_OBJECTS = 120

/** After which there may be others of what was there. */
export const copying: ReadonlySet<string> = new Set(['copy', 'copy all in', 'mirror', 'undo', 'redo'])

/** What parts only what is selected from the rest, or nothing at all. */
const simple: ReadonlySet<string> = new Set([
  ...['move', 'drag', 'erase', 'move all in', 'mirror', 'turn', ...copying],
  ...['duct', 'tray', 'branch', 'label', 'to wall', 'vent'],
])

/** What a step means for lines that end at each other. */
export const deedOf = (step: Step | undefined, touched: ReadonlySet<string>): Deed => {
  const { act: name = '', values = {} } = step ?? {}
  const by = values.by as Point | undefined
  const isCopy = copying.has(name) && !(name === 'mirror' && !values.keeps)
  return {
    chosen: new Set(isCopy ? [] : [...touched].flatMap(withParts)),
    made: new Set(),
    folds: name === 'stretch' ? !by || by.x + by.y < 0 : !simple.has(name),
  }
}

/** What can be done with every network. */
export function commonActs({ lines, others }: Pick<Discipline, 'lines' | 'others'>): Record<string, Act> {
  const kinds = (isLine: boolean) => (isLine ? lines : others)
  const isFull = (person: Draughtsman) => person.entities().length > MOST_OBJECTS
  return {
    move: act(
      20,
      (dice) => ({ isLine: dice.chance(0.75), at: dice.place(), by: dice.offset() }),
      async (person, { isLine, at, by }) => {
        const entity = person.nearest(kinds(isLine), at)
        if (entity) await person.move([entity], by)
      },
    ),
    drag: act(
      10,
      (dice) => ({ isLine: dice.chance(0.8), at: dice.place(), by: dice.offset() }),
      async (person, { isLine, at, by }) => {
        const entity = person.nearest(kinds(isLine), at)
        if (entity) await person.drag(entity, at, by)
      },
    ),
    copy: act(
      5,
      (dice) => ({ isLine: dice.chance(0.6), at: dice.place(), by: dice.offset() }),
      async (person, { isLine, at, by }) => {
        const entity = person.nearest(kinds(isLine), at)
        if (entity && !isFull(person)) await person.copy([entity], by)
      },
    ),
    erase: act(
      8,
      (dice) => ({ isLine: dice.chance(0.75), at: dice.place() }),
      async (person, { isLine, at }) => {
        const entity = person.nearest(kinds(isLine), at)
        if (entity) await person.use('destroy', [entity])
      },
    ),
    'move all in': act(
      4,
      (dice) => ({ window: dice.window(), by: dice.offset() }),
      (person, { window, by }) => person.move(person.within(window), by),
    ),
    'copy all in': act(
      2,
      (dice) => ({ window: dice.window(), by: dice.far() }),
      async (person, { window, by }) => {
        if (!isFull(person)) await person.copy(person.within(window), by)
      },
    ),
    stretch: act(
      12,
      (dice) => dice.side(),
      (person, { from, to, by }) => person.stretch([from, to], by),
    ),
    mirror: act(
      4,
      (dice) => {
        const at = dice.place()
        const line: Window = [at, dice.chance(0.5) ? { x: at.x + 1000, y: at.y } : { x: at.x, y: at.y + 1000 }]
        return { window: dice.window(), line, keeps: dice.chance(0.3) }
      },
      async (person, { window, line, keeps }) => {
        if (!keeps || !isFull(person)) await person.mirror(person.within(window), line, keeps)
      },
    ),
    turn: act(
      2,
      (dice) => ({ window: dice.window(), base: dice.place() }),
      (person, { window, base }: { window: Window; base: Point }) => person.turn(person.within(window), base),
    ),
    undo: act(
      9,
      (dice) => ({ times: dice.pick([1, 1, 1, 2, 4]) }),
      (person, { times }) => person.replay('undo', times),
    ),
    redo: act(
      4,
      (dice) => ({ times: dice.pick([1, 1, 2]) }),
      (person, { times }) => person.replay('redo', times),
    ),
  }
}
