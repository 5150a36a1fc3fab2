import { bore, circle, push, rectangle, standing, vec } from './build.ts'
import { solidModel } from './describe.ts'

export const box = () => solidModel('Box', [{ name: 'Box', body: push(rectangle(0, 0, 40, 30), 20) }])

export function plateWithHole() {
  const plate = push(rectangle(0, 0, 80, 50), 10)
  return solidModel('Plate with a hole', [
    { name: 'Plate', body: bore(plate, circle(0, 0, 8), 10, standing(vec(30, 25))) },
  ])
}
