import { fans as network } from '../networks/fans.ts'
import { networkScene, p } from './scene.ts'

/** Fans with their soft connections, dampers, and an upright duct with a cap. */
export const fans = networkScene(network, {
  fan: ['fan', { at: p(6000, 1000), width: 400 }],
  damper: ['damper', { at: p(10_000, 6000) }],
  'upright duct': ['upright', { at: p(3000, 6500), shape: 'rect' }],
  'separate duct': ['duct', { from: p(12_500, 0), to: p(12_500, 6000), system: '送风', width: 400 }],
  'move fan': ['move', { isLine: true, at: p(3000, 4000), by: p(400, 0) }],
  'move damper': ['move', { isLine: false, at: p(8000, 4000), by: p(300, 0) }],
  'erase fan': ['erase', { isLine: false, at: p(2500, 500) }],
  'erase damper': ['erase', { isLine: false, at: p(6000, 2000) }],
  'erase damper of main': ['erase', { isLine: false, at: p(8000, 4000) }],
  'size of fan': ['edit fan', { at: p(3000, 4000), width: 300 }],
  'size of round fan': ['change fan', { at: p(2500, 500), key: 'length', value: 600 }],
  'widen end': ['edit duct', { at: p(10_000, 7000), width: 400 }],
  'move upright duct': ['move', { isLine: true, at: p(1500, 6500), by: p(0, 500) }],
})
