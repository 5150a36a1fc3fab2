/*
 * Two simple designs of one part each, made by pushing a rectangle up.
 */
import { bore, circle, push, rectangle, standing, vec } from './build.ts'
import type { Design } from './describe.ts'

export const box = (): Design => ({ name: 'Box', parts: [{ name: 'Box', body: push(rectangle(0, 0, 40, 30), 20) }] })

export function plateWithHole(): Design {
  // As thick as the bore is deep, 10, so the hole ends in the top face and goes through.
  const plate = push(rectangle(0, 0, 80, 50), 10)
  return {
    name: 'Plate with a hole',
    parts: [{ name: 'Plate', body: bore(plate, circle(0, 0, 8), 10, standing(vec(30, 25))) }],
  }
}
