import { newLayer } from '../../drawings.ts'
import { buildingIds } from '../architecture/objects.ts'
import type { Pen } from '../pen.ts'
import type { Shape } from '../records.ts'

/** Ducts, fittings, pipes and what belongs to them name each other, so all get their identifiers before they are written. */
export interface Linked {
  /** What the others call it. */
  name?: string
  layer: string
  shape: (idOf: (name: string) => string) => Shape
  /** What it shows besides. */
  inner?: readonly Shape[]
}

/** Right after the text style `after`. */
export function drawLinked(pen: Pen, after: string, list: readonly Linked[]): void {
  const place = buildingIds(pen, after)
  const places = new Map(list.map(({ name }, i) => [name, i]))
  const idOf = (name: string) => {
    const i = places.get(name)
    if (i === undefined) throw new Error(`There is no "${name}"`)
    return place(i)
  }
  const ids = list.map(({ layer, shape }) => pen.draw(layer, shape(idOf))[0])
  for (const [i, { layer, inner = [] }] of list.entries()) pen.inside(ids[i]).draw(layer, ...inner)
}

/** Layers by name, as the settings of ducts and pipes have them. */
export function defineLayers(pen: Pen, drawingId: string, looks: Readonly<Record<string, [string, string?]>>): void {
  for (const [name, [color, lineType = 'Continuous']] of Object.entries(looks))
    pen.define('layer', name, newLayer(drawingId, { name, color, lineType, lineWeight: -3, desc: '' }))
}
