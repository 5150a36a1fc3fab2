/*
 * Pairs the drawing of the tray network with changes to it. Entries written as an act with values
 * are resolved by `networkScene`, which throws on loading if the network lacks that act; the two
 * branches are functions and pass through as they are. The coordinates must match what the network
 * draws.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { trays as network } from '../networks/trays.ts'
import { networkScene, onLine, p } from './scene.ts'

const looks = { width: 200, system: '强电', height: 100, elevation: 3, horizontalMode: 'mid' }
/**
 * The start is worked out when the deed runs, so it follows a tray that was moved before, while
 * `to` stays fixed.
 */
const branch = (at: Point, to: Point) => (person: Draughtsman) =>
  person.click('drawBridge', looks, onLine(person, ['bridge'], at), to)

/** Two systems of trays, one with a corner and two tees. */
export const trays = networkScene(network, {
  branch: branch(p(2000, 4000), p(2000, 6500)),
  'second branch': branch(p(8500, 4000), p(8500, 6500)),
  'separate tray': ['tray', { from: p(12_000, 0), to: p(12_000, 6000), system: '强电', width: 200 }],
  'move main': ['move', { isLine: true, at: p(1000, 4000), by: p(0, -300) }],
  'move branch': ['move', { isLine: true, at: p(4000, 7000), by: p(300, 0) }],
  'move other system': ['move', { isLine: true, at: p(2000, 500), by: p(0, 300) }],
  'erase tee': ['erase', { isLine: false, at: p(4000, 4000) }],
  'erase branch': ['erase', { isLine: true, at: p(4000, 7000) }],
  'erase end': ['erase', { isLine: true, at: p(9500, 1000) }],
  widen: ['change', { at: p(10_000, 7000), key: 'width', value: 200 }],
  'widen main': ['change', { at: p(8500, 4000), key: 'width', value: 200 }],
  stretch: ['stretch', { from: p(9000, -1e6), to: p(1e6, 1e6), by: p(700, 0) }],
})
