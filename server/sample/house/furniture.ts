/*
 * Puts symbols of the system library on the layer "Furniture", which must exist by then. The table
 * groups them by library folder, and furnish draws all groups or just the named ones. Most places
 * are reckoned from the axes of the plan, so pieces against a wall move along with it.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import type { Pen } from '../pen.ts'
import { point } from '../records.ts'
import { east, fourth, half, hall, north, south, third, thin, west, second } from './plan.ts'

/** Symbols of the library, with the middle of their backs and the side to which they look. */

const turns = { south: 0, east: 90, north: 180, west: 270 }
type Item = readonly [name: string, x: number, y: number, front: keyof typeof turns, mirrored?: boolean]

/**
 * The keys serve twice: callers choose groups by them, and they end the path under which the
 * symbol is looked up. Adding half or thin to an axis gives the face of the wall, such as 4200 -
 * 60 = 4140 for the wardrobes.
 */
const folders: Readonly<Record<string, readonly Item[]>> = {
  '平面家具/客厅': [
    ['三人沙发', 1800, hall - half, 'south'],
    ['茶几', 1800, 3050, 'south'],
    ['单人沙发', 300, 2900, 'east'],
    ['电视柜', 3450, south + half, 'north'],
    ['餐桌', 10_850, 1700, 'south'],
    ['书桌', east - half, 7950, 'west'],
  ],
  '平面家具/卧室': [
    ['双人床', west + half, 7500, 'east'],
    ['床头柜', west + half, 6350, 'east'],
    ['床头柜', west + half, 8650, 'east'],
    ...[7980, 8580].map((y): Item => ['衣柜', second - thin, y, 'west']),
    ['单人床', fourth + thin, north - half - 550, 'east'],
  ],
  平面厨具: [
    ['冰箱', 9400, hall - half, 'south'],
    ['洗菜盆', 10_400, hall - half, 'south'],
    ['灶台', 11_400, hall - half, 'south'],
  ],
  平面植物: [['盆栽', 600, 600, 'south']],
  平面洁具: [
    ['坐便器', third + thin, 6850, 'east'],
    ['洗脸盆', third + thin, 7650, 'east'],
    // Its drain lies where the pipes are.
    ['浴缸', fourth - thin - 850, north - half, 'south', true],
  ],
}

/** Only what these folders hold, when some are named. */
export function furnish(pen: Pen, only = Object.keys(folders)): void {
  // Each name must be a key of the table, as an unknown one throws here; an empty list draws
  // nothing.
  for (const folder of only)
    pen.draw(
      'Furniture',
      ...folders[folder].map(([name, x, y, front, mirrored]) => ({
        type: 'blockReference' as const,
        symbolId: symbolIdOf('arch', `二维图库/维莫拉图库/平面/${folder}`, name),
        position: point([x, y]),
        rotate: turns[front],
        sx: mirrored ? -1 : 1,
        sy: 1,
        sz: 1,
      })),
    )
}
