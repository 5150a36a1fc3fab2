import { cabinets as network } from '../networks/cabinets.ts'
import { wires } from '../networks/wires.ts'
import { networkScene, p } from './scene.ts'

/** Lamps on three loops, with the numbers of these and of their conductors. */
export const wiring = networkScene(
  { ...network, name: 'wires', draw: wires.draw },
  {
    'wire between lamps': ['wire between', { from: p(9000, 1000), to: p(9000, 6000), loop: 'WL2' }],
    'wire across': ['wire', { from: p(7000, 2500), to: p(7000, 7000), loop: 'WL4' }],
    lamp: ['lamp', { at: p(11_000, 2000) }],
    cabinets: ['cabinet', { at: p(1000, 8500), count: 2 }],
    'move lamp': ['move', { isLine: true, at: p(9000, 1000), by: p(500, 300) }],
    'move middle lamp': ['move', { isLine: true, at: p(5000, 6000), by: p(0, 400) }],
    'move wire': ['move', { isLine: true, at: p(10_500, 3500), by: p(0, 300) }],
    'erase lamp': ['erase', { isLine: true, at: p(1000, 6000) }],
    'erase numbered wire': ['erase', { isLine: true, at: p(2200, 1000) }],
    'erase crossing wire': ['erase', { isLine: true, at: p(3000, 2000) }],
    loop: ['loop', { at: p(3000, 2000), isTag: false, loop: 'WL7' }],
    'loop number': ['tag', { at: p(10_000, 3500) }],
    'number of conductors': ['sign', { at: p(7000, 6000), count: 4 }],
    raise: ['raise', { at: p(10_500, 3500), isUp: true }],
    'move loop number': ['move', { isLine: false, at: p(2000, 1000), by: p(200, 200) }],
  },
)
