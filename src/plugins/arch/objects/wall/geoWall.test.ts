/*
 * Checks wall geometry on plain records and lines, without a drawing. Where a test needs a wall it
 * starts from one level wall, whose unequal widths put the left face at y = 100 and the right one
 * at y = -200, so that mixed-up sides show at once. Expected points can be worked out by hand from
 * these numbers.
 */
import { expect, test } from 'vitest'
import { GeoLine } from '#geometry/line/line.ts'
import type { WallProps } from '../../shared/contacts.ts'
import { endShape, type Leg } from './corners.ts'
import { GeoWall, settledEnd } from './geoWall.ts'

const p = (x: number, y: number) => ({ x, y })
const wall = { type: 'line', start: p(0, 0), end: p(1000, 0), leftWidth: 100, rightWidth: 200 } as const

test('corners lie left and right of the way from start to end, of round walls on both circles', () => {
  expect(GeoWall.linePoints(wall.start, wall.end, 100, 200)).toEqual({
    startLeft: p(0, 100),
    startRight: p(0, -200),
    endRight: p(1000, -200),
    endLeft: p(1000, 100),
  })
  // Counter-clockwise round (0, 0): the centre is on the left.
  const round = GeoWall.arcPoints(p(1000, 0), p(-1000, 0), 1000, false, false, 100, 200)
  // The left face is nearer the centre, 1000 - 100 = 900, and the right one farther out, 1000 +
  // 200 = 1200.
  expect(round).toMatchObject({ leftRadius: 900, rightRadius: 1200, startLeft: p(900, 0), startRight: p(1200, 0) })
})

test('a point lies on a wall between its faces, on its axis only when that is asked', () => {
  const on = (x: number, y: number, onAxis?: boolean) => GeoWall.isPtOnWall(wall, p(x, y), onAxis)
  expect([on(500, 100), on(500, -200), on(500, 101), on(1001, 0), on(500, 50, true), on(500, 0, true)]).toEqual([
    true,
    true,
    false,
    false,
    false,
    true,
  ])
})

test('of equally frequent materials that of the older wall counts', () => {
  // Without an order index there is no id either, which stands for a wall that isn't stored yet;
  // such walls are counted after the stored ones.
  const of = (material: string, orderIndex?: number) => ({ material, orderIndex, id: orderIndex ? 'x' : undefined })
  expect(GeoWall.getMostMaterials([of('brick', 5), of('RC', 2), of('brick')])).toBe('brick')
  // One each: the lower index 2 puts RC first, and the first of equal counts wins.
  expect(GeoWall.getMostMaterials([of('brick', 5), of('RC', 2)])).toBe('RC')
  expect(GeoWall.getMostMaterials([])).toBe('钢筋砼')
})

test('the end of a glass wall is divided across its corner', () => {
  const [a, b] = [new GeoLine(p(0, 0), p(300, 0)), new GeoLine(p(300, 0), p(300, 300))]
  // Three parts of 100 + 100 + 200... counted along both lines would not fit here: the points are
  // 100 before the corner and 100 after it.
  expect(GeoWall.getGrassCurtainWallsBorderPoints([a, b], 3)).toEqual([p(200, 0), p(300, 100)])
  expect(GeoWall.getGrassCurtainWallsBorderPoints([a, b], 2)).toEqual([p(300, 0)])
  expect(GeoWall.getGrassCurtainWallsBorderPoints([a, new GeoLine(p(0, 9), p(9, 9))], 3)).toEqual([])
})

test('an end within another wall goes to its axis, unless a short wall would turn round', () => {
  const axis = new GeoLine(wall.start, wall.end)
  // Both ends lie inside the other wall. Its axis is crossed at (500, 0), 80 along this line of
  // length 40: beyond the end, which may go there, but past the end for the start too, which would
  // reverse the wall.
  const own = new GeoLine(p(500, 80), p(500, 40))
  expect(settledEnd(axis, wall, own, own.end)).toEqual(p(500, 0))
  expect(settledEnd(axis, wall, own, own.start)).toBeUndefined()
})

test('walls that lie on each other end as one, and others meet the face of the wider one', () => {
  const props = { ...wall, material: 'brick' } as WallProps
  const twin: Leg = { wall: { ...props, leftWidth: 120 }, end: 'end' }
  expect(endShape({ wall: props, end: 'end' }, [twin])).toMatchObject({
    ...{ left: p(1000, 100), right: p(1000, -200), isOpen: false },
    lines: [[expect.anything(), expect.anything()]],
  })
  // Upwards from the joint, with both of them to its left.
  const upright = { ...props, start: p(1000, 0), end: p(1000, 900) }
  // The order of the others must not matter: the upright wall's left face x = 900 meets y = 120,
  // the face of the wider twin, not y = 100.
  for (const others of [
    [{ wall: props, end: 'end' } as Leg, twin],
    [twin, { wall: props, end: 'end' } as Leg],
  ])
    expect(endShape({ wall: upright, end: 'start' }, others).left).toEqual(p(900, 120))
})
