import { risers as network } from '../networks/risers.ts'
import { networkScene, p } from './scene.ts'

/** A sewer with numbered wells, standpipes, and a row of sprinklers with its distances from the walls. */
export const risers = networkScene(network, {
  well: ['well', { at: p(7500, 500) }],
  standpipe: ['standpipe', { at: p(6000, 3000) }],
  'number of well': ['number', { at: p(5000, 500), number: '7' }],
  'number of standpipe': ['number', { at: p(3500, 3000), number: '7' }],
  'size of standpipe': ['size', { at: p(500, 3000), size: 65, top: 0 }],
  'height of well': ['size', { at: p(9000, 3000), size: 0, top: 0.5 }],
  'height of sewer': ['height', { at: p(2500, 500), key: 'startElevation', by: 100 }],
  'move well': ['move', { isLine: true, at: p(500, 500), by: p(-500, 0) }],
  'move standpipe': ['move', { isLine: true, at: p(500, 3000), by: p(0, 400) }],
  'move sprinkler': ['move', { isLine: true, at: p(4500, 6000), by: p(300, 0) }],
  'move wall': ['move', { isLine: true, at: p(10_000, 7500), by: p(500, 0) }],
  'erase well': ['erase', { isLine: true, at: p(9000, 3000) }],
  'erase standpipe': ['erase', { isLine: true, at: p(3500, 3000) }],
  'erase sprinkler': ['erase', { isLine: true, at: p(8500, 6000) }],
})
