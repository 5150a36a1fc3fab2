import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { nameOf } from './draughtsman.ts'
import { beside } from './shapes.ts'

interface Tie {
  on?: string[]
}

/** A chain of dimensions. */
export interface Chain {
  id: string
  ends: Point[]
  figures: string[]
  /** Whether all of it measures something. A copy belongs only to what was copied with it. */
  isTied: boolean
}

export function chainOf(entity: DbEntity): Chain {
  const items: { linePoint1: Point; linePoint2: Point; startTie?: Tie; endTie?: Tie }[] =
    entity.attrs.customedProps.alignedDimensions
  const texts = (entity as DbEntity & { getEditTexts(): DbEntity[] }).getEditTexts()
  const figures = texts.map(({ attrs }) => /\d+/.exec(String(JSON.parse(attrs.delta)[0]?.insert))?.[0] ?? '')
  return {
    id: nameOf(entity),
    ends: [items[0].linePoint1, ...items.map(({ linePoint2 }) => linePoint2)],
    figures,
    isTied: items.every((one) => one.startTie?.on?.length && one.endTie?.on?.length),
  }
}

/** Nothing where each figure is the distance between its points. */
export function wrongFigures({ id, ends, figures }: Chain): string[] | undefined {
  const row = { start: ends[0], end: ends[ends.length - 1] }
  const along = (point: Point) => beside(row, point).ahead
  const right = ends.slice(1).map((end, i) => Math.round(Math.abs(along(end) - along(ends[i]))))
  const isWrong = right.some((length, i) => Math.abs(length - Number(figures[i])) > 1)
  return isWrong ? [`${id} says ${figures}, and is ${right}`] : undefined
}
