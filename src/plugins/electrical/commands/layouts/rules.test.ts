/*
 * Checks the layout rules with small, hand-computable figures: how many detectors guard a region,
 * how rows on arcs are cut down, and where lamps, switches and wires go. Regions and rooms are
 * built from plain corner points, so no drawing is needed. The switch cases share one room of 6 by
 * 4 m, and the lamp cases also turn it or use a room with an inward corner.
 */
import { describe, expect, test } from 'vitest'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { turnedRectangle } from '#plugins/shared/placing/arranging.ts'
import { type DetectorParams, followRadius, guarding } from './detectorRules.ts'
import { lampsIn, type RoomPlan, shortestTree, type Side, switchFor } from './lightRules.ts'
import { inSector } from './sector.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

describe('detectors', () => {
  const params: DetectorParams = { sensationR: 5.8, modelType: 0, protectArea: 60, maxSpace: 8.2, correctionFactor: 1 }
  // Sizes come in metres, as detector values do, while the rectangle is built in millimetres.
  const region = (width: number, depth: number) => turnedRectangle(p(0, 0), p(width * 1000, depth * 1000), 0)

  test.each([
    { of: 'by spacing', size: [16, 7], more: {}, rows: 1, columns: 2 },
    { of: 'by area', size: [16, 8], more: {}, rows: 1, columns: 3 },
    { of: 'where many people are', size: [16, 8], more: { correctionFactor: 0.7 }, rows: 2, columns: 2 },
    { of: 'a hair too wide', size: [16.5, 7], more: {}, rows: 1, columns: 3 },
    { of: 'without a radius', size: [16, 8], more: { maxSpace: 0 }, rows: 0, columns: 0 },
  ])('the fewest that guard a region: $of', ({ size: [width, depth], more, rows, columns }) => {
    // 16 by 7 m is 112 m², within two areas of 60, and 16 m fits two spacings of 8.2. A depth of 8
    // m makes 128 m² and needs a third detector; a width of 16.5 m exceeds 16.4 and does too.
    expect(guarding(region(width, depth), { ...params, ...more })).toMatchObject({ rows, columns })
  })

  test.each([
    { modelType: 0 as const, sensationR: 6.6, maxSpace: 9.33, protectArea: 60 },
    { modelType: 0 as const, sensationR: 7.2, maxSpace: 10.18, protectArea: 80 },
    { modelType: 1 as const, sensationR: 5.5, maxSpace: 7.78, protectArea: 30 },
    { modelType: 1 as const, sensationR: 0, maxSpace: 0, protectArea: 20 },
  ])('what a radius of $sensationR m of kind $modelType allows', (expected) => {
    // The -1 values can't pass for results, so the test fails unless followRadius writes both into
    // the object it is given. The expected spacing is the radius times the root of two: 6.6 gives
    // 9.33.
    const changed = { ...params, ...expected, maxSpace: -1, protectArea: -1 }
    followRadius(changed)
    expect(changed).toMatchObject(expected)
  })
})

test.each([
  { of: 'rows within the clicked arc', params: {}, inRows: [4, 4] },
  { of: 'no row where there is no room for it', params: { sectorRows: 3, sectorSpace: 2500 }, inRows: [4, 4] },
  { of: 'nothing for rows upon each other', params: { sectorSpace: 0 }, inRows: [] },
  { of: 'nothing for a slip of the number', params: { sectorRows: 1e9, sectorCount: 0 }, inRows: [] },
])('detectors on arcs: $of', ({ params, inRows }) => {
  // The points are start, end and one on the arc, giving a radius of 5000. Three rows 2500 apart
  // would lie at offsets 0, 2500 and 5000; the last reaches the centre and is dropped.
  const half = [p(-5000, 0), p(5000, 0), p(0, 5000)]
  const { rows } = inSector(half, { sectorRows: 2, sectorSpace: 2000, sectorCount: 4, ...params })
  expect(rows.map((row) => row.length)).toEqual(inRows)
})

describe('lamps and switches', () => {
  const roomOf = (...corners: Point[]): RoomPlan => ({
    border: itemsThrough(corners, true),
    holds: (point) => isPointInPoly(point, corners),
    middle: corners[0],
  })
  const room = roomOf(p(0, 0), p(6000, 0), p(6000, 4000), p(0, 4000))

  test('rows of lamps, at most 4 m apart; corners inwards stay free', () => {
    expect(lampsIn(room).map(({ point }) => round(point))).toEqual([
      [1500, 2000],
      [4500, 2000],
    ])
    // The grid over the 8 by 8 m rectangle has four places, and (6000, 6000) falls in the cut-out
    // corner.
    const angled = roomOf(p(0, 0), p(8000, 0), p(8000, 4000), p(4000, 4000), p(4000, 8000), p(0, 8000))
    expect(lampsIn(angled).map(({ point }) => round(point))).toEqual([
      [2000, 2000],
      [6000, 2000],
      [2000, 6000],
    ])
  })

  test('lamps of a turned room stand and lie as in a straight one', () => {
    const turned = (degrees: number, axis = 0) => {
      const angle = toRadian(degrees)
      const corners = room.border.map(({ startPoint }) => rotateVector(startPoint, angle))
      return lampsIn(roomOf(...corners), axis).map(({ point, rotate }) => [
        ...round(rotateVector(point, -angle)),
        Math.round(rotate),
      ])
    }
    const lamps = (rotate: number) => [1500, 4500].map((x) => [x, 2000, rotate])
    expect(turned(30)).toEqual(lamps(30))
    // Only the places count here, not the order in which the grid yields them, hence the sorting
    // by x.
    expect(turned(90).toSorted(([a], [b]) => a - b)).toEqual(lamps(0))
    expect(turned(90, Math.PI / 2)).toEqual(lamps(90))
  })

  const pillar = { holds: ({ x }: Point) => x < 600, half: 300 }
  // The switch would stand at 2300, 200 before the door. It moves in steps of 50 until 100 to both
  // sides is free as well: 2050 still touches the column at 2150, 2000 just clears it.
  const column = { holds: ({ x }: Point) => x > 2100 && x < 2440, half: 170 }
  test.each([
    { of: 'beside a column next to the door', door: [p(2500, 0), p(3400, 0)], obstacles: [column], at: [2000, 150] },
    { of: 'at the corner', door: [p(900, 0), p(1800, 0)], at: [500, 150] },
    { of: 'past a pillar', door: [p(1500, 0), p(2400, 0)], obstacles: [pillar], at: [800, 150] },
    { of: 'on the other side of a door in the corner', door: [p(100, 0), p(1000, 0)], at: [1200, 150] },
    { of: 'beside a door far from corners', door: [p(2500, 0), p(3400, 0)], at: [2300, 150] },
    { of: 'in the upper wall', door: [p(5000, 4000), p(4100, 4000)], at: [5500, 3850], rotate: 180 },
  ])('a switch stands $of', ({ door, obstacles, at, rotate = 0 }) => {
    const found = switchFor(door as unknown as Side, room, obstacles)
    // A half turn may come out as 180 or -180, which look the same, so the sign is dropped.
    expect(found && [...round(found.point), Math.abs(found.rotate)]).toEqual([...at, rotate])
  })

  test('the shortest tree joins everything once', () => {
    const tree = shortestTree([p(0, 0), p(10, 0), p(1, 0), p(9, 1), p(5, 0)])
    // Neither the direction of a pair nor the order of growth matters, so both are sorted away.
    // Point 3 is joined from 4 because that way rounds to 4, against 5 from 4 to 1.
    expect(tree.map((pair) => [...pair].sort().join('-')).sort()).toEqual(['0-2', '1-3', '2-4', '3-4'])
    expect(shortestTree([])).toEqual([])
  })
})
