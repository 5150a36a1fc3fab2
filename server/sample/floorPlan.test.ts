/*
 * Checks the geometry of the generated floor plan: the segments of a polyline must join end to
 * end, and the arc of each door must be centred on the start of its leaf and finish at the leaf's
 * end.
 */
import { expect, test } from 'vitest'
import { floorPlan } from './floorPlan.ts'

interface Pt {
  x: number
  y: number
}

const attrsOf = (type: string, layer?: string): any[] =>
  floorPlan()
    .filter((piece) => piece.type === type && (!layer || piece.layer === layer))
    .map(({ attrs }) => attrs)

test('polylines have no gaps', () => {
  for (const { dataArray, closed } of attrsOf('polylinePlus')) {
    const starts: Pt[] = dataArray.map((item: { startPoint: Pt }) => item.startPoint)
    const ends: Pt[] = dataArray.map((item: { endPoint: Pt }) => item.endPoint)
    expect(starts.slice(1)).toEqual(ends.slice(0, -1))
    if (closed) expect(ends.at(-1)).toEqual(starts[0])
  }
})

test('every door turns about its hinge', () => {
  const leaves = attrsOf('polylinePlus', 'Doors').map(({ dataArray }) => dataArray[0])
  const swings = attrsOf('arc', 'Doors')
  expect(swings).toHaveLength(leaves.length)
  swings.forEach(({ start, end, radius, isSweep }, i) => {
    // The centre of a stored counter-clockwise arc lies left of its chord.
    const [dx, dy] = [end.x - start.x, end.y - start.y]
    const chord = Math.hypot(dx, dy)
    // Distance from the chord to the centre, divided by the chord because the normal (-dy, dx) is
    // as long as the chord. A quarter turn of radius 900 gives 636.4 / 1272.8 = 0.5.
    const side = (isSweep ? 1 : -1) * (Math.sqrt(radius ** 2 - chord ** 2 / 4) / chord)
    expect((start.x + end.x) / 2 - dy * side).toBeCloseTo(leaves[i].startPoint.x)
    expect((start.y + end.y) / 2 + dx * side).toBeCloseTo(leaves[i].startPoint.y)
    expect(end).toEqual(leaves[i].endPoint)
  })
})
