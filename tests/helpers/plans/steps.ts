/*
 * Makes up random series of changes to a plan and puts them into words. trialOf picks a house and
 * then asks the dice for one step per turn; step draws the act and a kind first, and then the
 * places, windows and shifts which that act needs. The dice are the one thing shared between the
 * draws. What comes out is plain data: nothing is drawn or changed here, tryPlan plays the turns,
 * and tellStep tells each of them in a report.
 */
import type { Point } from '#geometry/base/types.ts'
import { BaseDice } from '../dice.ts'

/** What is found near a point and changed. */
export const kinds = ['wall', 'opening', 'pillar', 'axis', 'dimension', 'room'] as const
export type Kind = (typeof kinds)[number]

/**
 * One change of a plan, as somebody does it. It says where, never what: so it still means something when steps before it
 * are left out.
 */
export type Step =
  | { act: 'move' | 'copy'; kind: Kind; at: Point; by: Point }
  | { act: 'erase'; kind: Kind; at: Point }
  /** Everything that a window touches. */
  | { act: 'moveWindow' | 'copyWindow' | 'stretch'; from: Point; to: Point; by: Point }
  | { act: 'mirror'; from: Point; to: Point; line: [Point, Point]; keeps: boolean }
  | { act: 'turn'; from: Point; to: Point; base: Point }
  | { act: 'wall' | 'axis'; from: Point; to: Point }
  | { act: 'opening' | 'pillar' | 'room'; at: Point }
  | { act: 'measure' | 'chain'; kind: 'wall' | 'axis'; at: Point; isLevel: boolean }
  | { act: 'undo' | 'redo'; times: number }

/** Who does it, when there are several. */
export type Turn = Step & {
  who: number /** Afterwards all of them are connected and know everything. */
  meet?: boolean
}

/** Of the house with which everybody begins. */
export const WIDTH = 9000
export const DEPTH = 6000
const GRID = 100

export class Dice extends BaseDice {
  /**
   * x lies between -1000 and 10000 and y between -1000 and 7000, in whole hundreds, so some places
   * fall up to 1000 outside the house.
   */
  place = (): Point => ({
    x: GRID * this.between(-10, WIDTH / GRID + 10),
    y: GRID * this.between(-10, DEPTH / GRID + 10),
  })
  length = (): number => this.pick([-1, 1]) * this.pick([100, 200, 400, 400, 600, 900, 1200, 3000])
  /** Beside everything that was there at first. */
  far = (): Point =>
    this.pick([
      { x: 2 * WIDTH, y: 0 },
      { x: 0, y: 2 * DEPTH },
      { x: -2 * WIDTH, y: 0 },
    ])
  private window(): [Point, Point] {
    // Both places are multiples of 100, so the added 30 keeps the window's edges off such points.
    // One more GRID gives it a size even when both places are the same: x 2000 twice becomes 2030
    // to 2130.
    const [a, b] = [this.place(), this.place()]
    return [
      { x: Math.min(a.x, b.x) + 30, y: Math.min(a.y, b.y) + 30 },
      { x: Math.max(a.x, b.x) + GRID + 30, y: Math.max(a.y, b.y) + GRID + 30 },
    ]
  }
  /** All on one side of a line through the house, so that a stretch makes the house longer and no wall slanted. */
  private side(): { window: [Point, Point]; isLevel: boolean } {
    const far = 1e6
    const isLevel = this.chance(0.5)
    const { x, y } = this.place()
    const window: [Point, Point] = isLevel
      ? [
          { x: x + 30, y: -far },
          { x: far, y: far },
        ]
      : [
          { x: -far, y: y + 30 },
          { x: far, y: far },
        ]
    return { window, isLevel }
  }

  step(): Step {
    const act = this.weigh<Step['act']>([
      ['move', 24],
      ['stretch', 14],
      ['erase', 8],
      ['undo', 10],
      ['redo', 4],
      ['copy', 6],
      ['copyWindow', 3],
      ['moveWindow', 3],
      ['mirror', 4],
      ['turn', 1],
      ['wall', 6],
      ['opening', 4],
      ['pillar', 2],
      ['axis', 2],
      ['room', 4],
      ['measure', 4],
      ['chain', 3],
    ])
    // Drawn for each act, also for those that carry no kind, such as undo.
    const kind = this.weigh<Kind>([
      ['wall', 8],
      ['opening', 2],
      ['pillar', 2],
      ['axis', 3],
      ['dimension', 1],
      ['room', 1],
    ])
    switch (act) {
      case 'move':
      case 'copy':
        return { act, kind, at: this.place(), by: this.offset() }
      case 'erase':
        return { act, kind, at: this.place() }
      case 'stretch': {
        const { window, isLevel } = this.side()
        const by = this.length()
        // The shift goes along x when the window begins at an x, and along y otherwise. A place at
        // x 4000 and a length of -600 give a window from 4030 to 1000000 and a shift of -600,0.
        return { act, from: window[0], to: window[1], by: isLevel ? { x: by, y: 0 } : { x: 0, y: by } }
      }
      case 'copyWindow':
      case 'moveWindow': {
        const [from, to] = this.chance(0.4) ? this.everything : this.window()
        return { act, from, to, by: act === 'copyWindow' ? this.far() : this.offset() }
      }
      case 'mirror': {
        const [from, to] = this.chance(0.4) ? this.everything : this.window()
        const { x, y } = this.place()
        // Upright or level, so that in the mirror level walls stay level and upright ones upright.
        const line: [Point, Point] = this.pick([
          [
            { x, y },
            { x, y: y + 1000 },
          ],
          [
            { x, y },
            { x: x + 1000, y },
          ],
        ])
        return { act, from, to, line, keeps: this.chance(0.5) }
      }
      case 'turn': {
        const [from, to] = this.everything
        return { act, from, to, base: this.place() }
      }
      case 'wall':
      case 'axis': {
        const from = this.place()
        // From 500 to 6000 to either side, never 0, so the new wall or axis has a length and a
        // direction.
        const length = this.pick([-1, 1]) * GRID * this.between(5, 60)
        return {
          act,
          from,
          to: this.chance(0.5) ? { x: from.x + length, y: from.y } : { x: from.x, y: from.y + length },
        }
      }
      case 'opening':
      case 'pillar':
      case 'room':
        return { act, at: this.place() }
      case 'measure':
      case 'chain':
        // The kind drawn above could be a pillar or a room, which this step doesn't allow, so
        // another is drawn from walls and axes.
        return { act, kind: this.pick(['wall', 'wall', 'axis'] as const), at: this.place(), isLevel: this.chance(0.5) }
      case 'undo':
      case 'redo':
        return { act, times: this.pick([1, 1, 1, 2, 3, 6]) }
    }
  }
  private readonly everything: [Point, Point] = [
    { x: -1e5, y: -1e5 },
    { x: 1e5, y: 1e5 },
  ]
}

/** What stands within the outer walls at first. */
export interface House {
  partitions: readonly [Point, Point][]
  pillars: readonly Point[]
}

const row = (x1: number, y1: number, x2: number, y2: number): [Point, Point] => [
  { x: x1, y: y1 },
  { x: x2, y: y2 },
]
/**
 * Each partition ends at an outer side or on another partition. The first two houses have four
 * rooms around a crossing, the third has four without one, as its upright partitions stand apart
 * at 3000 and 5000, and the last has three.
 */
const houses: readonly House[] = [
  {
    partitions: [row(5000, 0, 5000, DEPTH), row(0, 3600, WIDTH, 3600)],
    pillars: [
      { x: WIDTH, y: 0 },
      { x: 5000, y: 3600 },
    ],
  },
  { partitions: [row(5000, 0, 5000, DEPTH), row(0, 3600, WIDTH, 3600)], pillars: [] },
  { partitions: [row(0, 3600, WIDTH, 3600), row(3000, 0, 3000, 3600), row(5000, 3600, 5000, DEPTH)], pillars: [] },
  { partitions: [row(5000, 0, 5000, DEPTH), row(0, 3600, 5000, 3600)], pillars: [{ x: 5000, y: DEPTH }] },
]

export interface Trial {
  house: House
  turns: readonly Turn[]
  people: number
}

/** Several people meet every few steps. */
export function trialOf(seed: number, count: number, people = 1): Trial {
  const dice = new Dice(seed)
  const house = dice.pick(houses)
  const turns = Array.from({ length: count }, (): Turn => {
    const step = dice.step()
    // When the dice say no, `meet` is left out rather than false, since spreading false adds
    // nothing.
    return people === 1
      ? { ...step, who: 0 }
      : { ...step, who: dice.between(0, people - 1), ...(dice.chance(0.4) && { meet: true }) }
  })
  return { house, turns, people }
}

const at = ({ x, y }: Point) => `${x},${y}`

/** As somebody would tell it who wants it done again. */
export function tellStep(turn: Turn, people: number): string {
  // A move of a wall with `at` 2000,3600 and `by` 400,0 is told as "move wall at 2000,3600 by
  // 400,0".
  const { who, meet, act, ...rest } = turn
  const words = Object.entries(rest).map(([name, value]) => {
    // Lists go first: typeof calls them objects too, and `at` would then look for x and y on the
    // list itself.
    if (Array.isArray(value)) return `${name} ${value.map(at).join(' to ')}`
    return typeof value === 'object' ? `${name} ${at(value)}` : name === 'kind' ? `${value}` : `${name} ${value}`
  })
  return `${people > 1 ? `${'ab'[who]}: ` : ''}${act} ${words.join(' ')}${meet ? ', then all meet' : ''}`
}
