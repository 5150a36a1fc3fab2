import type { Point } from '#geometry/base/types.ts'
import { BaseDice } from '../dice.ts'
import type { Draughtsman } from './draughtsman.ts'

/**
 * One change of a drawing, as somebody does it: what he does, and the places and values with which he does it. It says
 * where, never what: so it still means something when steps before it are left out.
 */
export interface Step {
  act: string
  values: Readonly<Record<string, unknown>>
  /** Who does it, when there are several. */
  who?: number
}

/** Something that can be done again and again. */
export interface Act {
  /** The heavier, the more often. */
  weight: number
  values(dice: Dice): Readonly<Record<string, unknown>>
  do(person: Draughtsman, values: any): unknown
}
export const act = <V extends Readonly<Record<string, unknown>>>(
  weight: number,
  values: (dice: Dice) => V,
  carryOut: (person: Draughtsman, values: V) => unknown,
): Act => ({ weight, values, do: carryOut })

/** Another value for one property of what lies near a place. */
export const changeOf = (type: string, choices: (dice: Dice) => readonly { key: string; value: unknown }[]): Act =>
  act(
    9,
    (dice) => ({ at: dice.place(), ...dice.pick(choices(dice)) }),
    async (person, { at, key, value }) => {
      const found = person.nearest([type], at)
      if (found) await person.setProperty([found], key, value)
    },
  )

/** The same in the panel that a double click opens. */
export const editOf = (type: string, choices: (dice: Dice) => readonly object[]): Act =>
  act(
    6,
    (dice) => ({ at: dice.place(), ...dice.pick(choices(dice)) }),
    async (person, { at, ...changes }) => {
      const found = person.nearest([type], at)
      if (found) await person.edit(found, changes)
    },
  )

/** In which networks are drawn. */
export const WIDTH = 12_000
export const DEPTH = 8000
const GRID = 100
const FAR = 1e6

export type Window = readonly [from: Point, to: Point]
const everything: Window = [
  { x: -FAR, y: -FAR },
  { x: FAR, y: FAR },
]

export class Dice extends BaseDice {
  place = (): Point => ({
    x: GRID * this.between(-5, WIDTH / GRID + 5),
    y: GRID * this.between(-5, DEPTH / GRID + 5),
  })
  length = (): number => this.pick([-1, 1]) * this.pick([100, 300, 400, 700, 1100, 1600, 3000])
  /** From a place along one of the axes. */
  run(): { from: Point; to: Point } {
    const from = this.place()
    const length = this.pick([-1, 1]) * GRID * this.between(8, 60)
    const to = this.chance(0.5) ? { x: from.x + length, y: from.y } : { x: from.x, y: from.y + length }
    return { from, to }
  }
  /** Beside everything that was there at first. */
  far = (): Point =>
    this.pick([
      { x: 2 * WIDTH, y: 0 },
      { x: 0, y: 2 * DEPTH },
      { x: -2 * WIDTH, y: 0 },
    ])
  window(): Window {
    if (this.chance(0.4)) return everything
    const [a, b] = [this.place(), this.place()]
    return [
      { x: Math.min(a.x, b.x) + 30, y: Math.min(a.y, b.y) + 30 },
      { x: Math.max(a.x, b.x) + GRID + 30, y: Math.max(a.y, b.y) + GRID + 30 },
    ]
  }
  /** All on one side of a line: a stretch makes everything longer there, and nothing slanted. */
  side(): { from: Point; to: Point; by: Point } {
    const { x, y } = this.place()
    const by = this.length()
    return this.chance(0.5)
      ? { from: { x: x + 30, y: -FAR }, to: { x: FAR, y: FAR }, by: { x: by, y: 0 } }
      : { from: { x: -FAR, y: y + 30 }, to: { x: FAR, y: FAR }, by: { x: 0, y: by } }
  }
}

const at = ({ x, y }: Point) => `${x},${y}`
const isPoint = (value: unknown): value is Point => typeof value === 'object' && value !== null && 'x' in value
const told = (value: unknown): string =>
  isPoint(value) ? at(value) : Array.isArray(value) ? value.map(told).join(' to ') : String(value)

/** As somebody would tell it who wants it done again. */
export const tellStep = ({ act, values, who }: Step): string =>
  `${who === undefined ? '' : `${'ab'[who]}: `}${act} ${Object.entries(values)
    .map(([name, value]) => `${name} ${told(value)}`)
    .join(', ')}`
