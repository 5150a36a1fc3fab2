import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'

/** Plain geometry for those who check what the program says, with formulas of its own. */

export interface Straight {
  id: string
  start: Point
  end: Point
}

/** Nobody sees less, in millimetres. */
export const NEAR = 0.5

export const place = ({ x, y }: Point): string => `${Math.round(x)},${Math.round(y)}`
export const apart = (a: Point, b: Point): number => Math.hypot(b.x - a.x, b.y - a.y)
export const near = (a: Point, b: Point, reach = NEAR): boolean => apart(a, b) <= reach
export const lengthOf = ({ start, end }: Pick<Straight, 'start' | 'end'>): number => apart(start, end)

/** How far along a line a point stands, from its start, and how far beside it. */
export function beside({ start, end }: Pick<Straight, 'start' | 'end'>, { x, y }: Point) {
  const length = apart(start, end) || 1
  const way = { x: (end.x - start.x) / length, y: (end.y - start.y) / length }
  const [dx, dy] = [x - start.x, y - start.y]
  return { ahead: dx * way.x + dy * way.y, aside: dy * way.x - dx * way.y, length }
}
/** The place on a line that is nearest to a point, and clear of its ends by a share of its length. */
export function wellWithin({ start, end }: Pick<Straight, 'start' | 'end'>, point: Point, clear = 0.25): Point {
  const { ahead, length } = beside({ start, end }, point)
  const share = Math.min(1 - clear, Math.max(clear, ahead / length))
  return { x: start.x + (end.x - start.x) * share, y: start.y + (end.y - start.y) * share }
}
export function awayFrom(line: Pick<Straight, 'start' | 'end'>, point: Point): number {
  if (lengthOf(line) < 1e-6) return apart(line.start, point)
  const { ahead, aside, length } = beside(line, point)
  return Math.hypot(Math.max(-ahead, 0, ahead - length), aside)
}
export const isOn = (line: Pick<Straight, 'start' | 'end'>, point: Point, reach = NEAR): boolean =>
  awayFrom(line, point) <= reach
export const endsAt = ({ start, end }: Pick<Straight, 'start' | 'end'>, point: Point, reach = NEAR): boolean =>
  near(start, point, reach) || near(end, point, reach)

/** Where two lines cross or one ends on the other; nothing where they are parallel. */
export function meeting(a: Pick<Straight, 'start' | 'end'>, b: Pick<Straight, 'start' | 'end'>): Point | undefined {
  const [v, w] = [a, b].map(({ start, end }) => ({ x: end.x - start.x, y: end.y - start.y }))
  const turn = v.x * w.y - v.y * w.x
  if (Math.abs(turn) < 1e-3 * Math.hypot(v.x, v.y) * Math.hypot(w.x, w.y)) return undefined
  const [dx, dy] = [b.start.x - a.start.x, b.start.y - a.start.y]
  const at = (dx * w.y - dy * w.x) / turn
  const point = { x: a.start.x + v.x * at, y: a.start.y + v.y * at }
  return isOn(a, point) && isOn(b, point) ? point : undefined
}

/** How much of their way two lines run on each other. */
export function shared(a: Straight, b: Straight): number {
  const [from, to] = [beside(a, b.start), beside(a, b.end)]
  if (Math.abs(from.aside) > NEAR || Math.abs(to.aside) > NEAR) return 0
  return Math.min(from.length, Math.max(from.ahead, to.ahead)) - Math.max(0, Math.min(from.ahead, to.ahead))
}

/** All that is written in an object. */
export const writtenIn = (entity: DbEntity): string =>
  ((entity as DbEntity & { entities?(): DbEntity[] }).entities?.() ?? [])
    .filter(({ isText }) => isText)
    .map(({ attrs }) => (attrs.delta ? deltaText(attrs.delta) : String(attrs.format ?? attrs.textContent ?? '')))
    .join(' ')
