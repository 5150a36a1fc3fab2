import { columns as network } from '../networks/columns.ts'
import { networkScene, p } from './scene.ts'

/** Columns on their axes, numbered, two of them with their distances. */
export const columns = networkScene(network, {
  column: ['column', { at: p(15_000, 0), width: 400, depth: 400 }],
  distances: ['measure', { at: p(10_000, 6000) }],
  'move column': ['move', { isLine: true, at: p(5100, 6000), by: p(-200, 100) }],
  'move measured column': ['move', { isLine: true, at: p(0, 0), by: p(100, 200) }],
  'move axis': ['axis', { at: p(10_000, 7500), by: p(300, 0) }],
  'move measured axis': ['axis', { at: p(0, 7500), by: p(-300, 0) }],
  size: ['size', { at: p(10_200, 0), key: 'horizontalSpace', value: 700 }],
  'size of measured column': ['size', { at: p(0, 0), key: 'verticalSpace', value: 700 }],
  'erase column': ['erase', { isLine: true, at: p(5100, 0) }],
  'erase measured column': ['erase', { isLine: true, at: p(5100, 6000) }],
  'move number': ['move', { isLine: false, at: p(10_500, 500), by: p(300, 0) }],
})
