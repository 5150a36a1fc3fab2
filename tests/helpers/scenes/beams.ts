import { beams as network } from '../networks/beams.ts'
import { networkScene, p } from './scene.ts'

/** A grid of beams on three columns. */
export const beams = networkScene(network, {
  beam: ['beam', { from: p(7500, 0), to: p(7500, 6000), width: 200 }],
  'beam on': ['beam', { from: p(10_000, 0), to: p(14_000, 0), width: 300 }],
  column: ['column', { at: p(10_000, 0) }],
  'column under beams': ['column', { at: p(5000, 6000) }],
  'move beam': ['move', { isLine: true, at: p(2500, 3000), by: p(400, 0) }],
  'move outer beam': ['move', { isLine: true, at: p(1500, 6000), by: p(0, 500) }],
  'move column': ['move', { isLine: false, at: p(0, 0), by: p(300, 0) }],
  'erase beam': ['erase', { isLine: true, at: p(5000, 3000) }],
  'erase column': ['erase', { isLine: false, at: p(5000, 0) }],
  width: ['width', { at: p(2500, 3000), width: 350 }],
  'width of outer beam': ['width', { at: p(10_000, 3000), width: 400 }],
  stretch: ['stretch', { from: p(7000, -1e6), to: p(1e6, 1e6), by: p(900, 0) }],
})
