/*
 * Holds the walls, doors and rooms of a building with two rooms, as data for the electrical
 * drawing. Rooms name their walls by points on the axes, and their areas come from the same axes
 * less the wall thickness.
 */
import type { Building } from '../architecture/building.ts'
import type { Opening, Room, Wall } from '../architecture/house.ts'
import type { Pt } from '../regions.ts'

/** An office and the switch room beside it, by the axes of their walls. */

const outer = { thickness: 240, material: '砖' }
const inner = { thickness: 120, material: '加气块' }
export const [west, between, east] = [0, 7000, 11_400]
export const [south, north] = [0, 5000]

/**
 * Joins neighbouring points, so n points give n - 1 walls, and a ring stays open unless its first
 * point is reached again.
 */
const run = (look: Pick<Wall, 'thickness' | 'material'>, ...points: Pt[]): Wall[] =>
  points.slice(1).map((to, i) => ({ from: points[i], to, ...look }))

const door = (x: number, tag: string): Opening => ({
  ...{ at: [x, south], width: 900, faces: 0, tag, symbol: ['二维门库/平开门', '单扇平开门'] },
  props: { name: 'door', type: '普通门', height: 2100 },
})

export const building: Building = {
  walls: [
    ...run(outer, [west, south], [between, south], [east, south], [east, north], [between, north], [west, north]),
    ...run(outer, [west, north], [west, south]),
    ...run(inner, [between, south], [between, north]),
  ],
  openings: [door(900, 'M0921'), door(10_500, 'M0921')],
}

/** The walls of a room that is as high as the building, by points on their axes. */
const around = (from: number, to: number): Pt[] => [
  [(from + to) / 2, south],
  [to, 2000],
  [(from + to) / 2, north],
  [from, 2000],
]
const depth = north - south - outer.thickness
/**
 * Takes half an outer and half an inner wall off the width, so a room must have one of each at its
 * sides. The office has (7000 - 120 - 60) * 4760 / 1e6 = 32.46 square metres.
 */
const area = (from: number, to: number) => ((to - from - outer.thickness / 2 - inner.thickness / 2) * depth) / 1e6

export const rooms: readonly Room[] = [
  { name: 'Office', at: [4650, 2150], walls: around(west, between), area: area(west, between) },
  { name: 'Switch room', at: [8700, 900], walls: around(between, east), area: area(between, east) },
]
