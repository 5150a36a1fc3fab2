import { fixtures as network } from '../networks/fixtures.ts'
import { networkScene, p } from './scene.ts'

/** What is set into water pipes or hangs on them, and breaks of these. */
export const fixtures = networkScene(network, {
  branch: ['pipe', { from: p(9500, 4000), to: p(9500, 7000) }],
  'pipe across': ['pipe', { from: p(5000, 1500), to: p(9000, 1500) }],
  valve: ['put', { command: 'systemValve', at: p(3000, 6000) }],
  tap: ['put', { command: 'JLattachments', at: p(9400, 4000) }],
  break: ['put', { command: 'brokenPipeSymbol', at: p(3000, 6500) }],
  'move valve': ['move', { isLine: false, at: p(600, 4000), by: p(200, 0) }],
  'move main': ['move', { isLine: true, at: p(1500, 4000), by: p(0, -300) }],
  'move branch': ['move', { isLine: true, at: p(3000, 6500), by: p(-200, 0) }],
  'erase valve': ['erase', { isLine: false, at: p(600, 4000) }],
  'erase tap': ['erase', { isLine: false, at: p(3900, 4600) }],
  'erase broken pipe': ['erase', { isLine: true, at: p(7000, 1500) }],
  'under others': ['rank', { at: p(7000, 6000), command: 'pipeLineDown' }],
})
