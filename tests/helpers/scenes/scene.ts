import type { Discipline } from '../networks/discipline.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import type { Point } from '#geometry/base/types.ts'
import { wellWithin } from '../networks/shapes.ts'

/** One ordinary change by the program's own commands. It says where, never which object. */
export type Deed = (person: Draughtsman) => Promise<unknown>

/** A small drawing, and what people do in it. All places are those of the drawing's own coordinates. */
export interface Scene {
  name: string
  draw(person: Draughtsman): Promise<void>
  deeds: Readonly<Record<string, Deed>>
}

export const p = (x: number, y: number): Point => ({ x, y })

/** The place on the middle line of what lies nearest to a point: there somebody begins a branch who sees it. */
export function onLine(person: Draughtsman, types: readonly string[], at: Point): Point {
  const {
    pipeItem,
    points,
    start = pipeItem?.startPoint ?? points?.[0],
    end = pipeItem?.endPoint ?? points?.[1],
  } = person.nearest(types, at)?.attrs.customedProps ?? {}
  return start && end ? wellWithin({ start, end }, at, 0.05) : at
}

/** What can be done in every drawing, far from everything that is there. */
const everywhere: Scene['deeds'] = {
  'line far away': (person) => person.click('drawLine', {}, p(50_000, 50_000), p(53_000, 50_000)),
}

export const scene = (name: string, draw: Scene['draw'], deeds: Scene['deeds']): Scene => ({
  name,
  draw,
  deeds: { ...everywhere, ...deeds },
})

/** The drawing of a network, and things that are done there at random as well, here with values of their own. */
export const networkScene = (
  { name, draw, acts }: Discipline,
  deeds: Readonly<Record<string, readonly [act: string, values: Readonly<Record<string, unknown>>] | Deed>>,
): Scene =>
  scene(
    name,
    draw,
    Object.fromEntries(
      Object.entries(deeds).map(([title, deed]): [string, Deed] => {
        if (typeof deed === 'function') return [title, deed]
        const [act, values] = deed
        if (!acts[act]) throw new Error(`${name} knows no "${act}"`)
        return [title, async (person) => acts[act].do(person, values)]
      }),
    ),
  )
