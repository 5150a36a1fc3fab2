import { getTypeCode } from '#common/ids.ts'
import { getTypeName, type StoredTypeName, TypeEnum } from '#common/objectTypes.ts'
import type { Pen } from './pen.ts'

/** What a discipline has drawn on a plan, as `scripts/samplePlans.ts` writes it. */
export interface StoredPlan {
  /** What objects of the plan itself have got, by their places among those. */
  changes: Readonly<Record<string, object>>
  added: readonly { id: string; [attribute: string]: unknown }[]
}

/** In identifiers, for the drawing: those of the plan have their own index, what was added counts from its first one. */
export const [OF_PLAN, ADDED] = ['plan', 'added']
const named: readonly string[] = ['layer', 'textStyle', 'dimensionStyle']

/** Draws the plan and then what was drawn on it; the pen knows layers and styles of both. */
export function drawStored(pen: Pen, drawingId: string, stored: StoredPlan, drawPlan: (pen: Pen) => void): void {
  const hash = drawingId.split(':')[1]
  const here = <T>(value: T, first: number): T =>
    JSON.parse(
      JSON.stringify(value)
        .replace(new RegExp(`(\\d+):${ADDED}:(\\d+)`, 'g'), (_, type, i) => `${type}:${hash}:${first + Number(i)}`)
        .replaceAll(`:${OF_PLAN}`, `:${hash}`),
    )
  // Once to learn how many there are: what is changed names what comes after it.
  let count = 0
  const next = Number(pen.id('layer', '0').split(':')[2]) + 1
  drawPlan(pen.trial((type) => `${TypeEnum[type]}:${hash}:${next + count++}`))
  const first = next + count
  const changes = here(stored.changes, first)
  let place = 0
  drawPlan(pen.writing((type, attrs) => pen.write(type, { ...attrs, ...changes[place++] })))
  for (const { id: given, ...attrs } of here(stored.added, first)) {
    const type = getTypeName(getTypeCode(given)) as StoredTypeName
    const id = pen.write(type, attrs)
    if (named.includes(type)) pen.know(type, String(attrs.name), id)
  }
}
