/*
 * Sets out the changes that can be made to the water network, most of them as acts with values and
 * two as functions that draw a branch with the pipe command. The acts find their objects by place,
 * so these points depend on where the network draws its pipes.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { water as network } from '../networks/water.ts'
import { networkScene, onLine, p } from './scene.ts'

/**
 * Both branches share these pipe values and differ only in their points. If no pipe is found near
 * `at`, `onLine` returns `at` itself and the branch begins there unattached.
 */
const branch = (at: Point, to: Point) => (person: Draughtsman) =>
  person.click('waterPipe', { pipeLine: '给水', pipeDiameter: 25, elevation: 3 }, onLine(person, ['waterPipe'], at), to)

/** Cold water with two branches, and a sewer; with sizes, lengths, slopes and valves. */
export const water = networkScene(network, {
  branch: branch(p(8500, 4000), p(8500, 7000)),
  'second branch': branch(p(5500, 4000), p(5500, 1500)),
  'pipe across': ['pipe', { from: p(4500, -500), to: p(4500, 2500), system: '给水', size: 40 }],
  'move main': ['move', { isLine: true, at: p(1000, 4000), by: p(0, -300) }],
  'move branch': ['move', { isLine: true, at: p(3000, 6500), by: p(400, 0) }],
  'erase labelled pipe': ['erase', { isLine: true, at: p(3000, 6000) }],
  'erase sewer': ['erase', { isLine: true, at: p(3000, 500) }],
  size: ['size', { at: p(7000, 2000), size: 65 }],
  'size of main': ['size', { at: p(1000, 4000), size: 100 }],
  height: ['height', { at: p(9000, 500), key: 'endElevation', height: -700 }],
  label: ['label', { at: p(9300, 4000) }],
  valve: ['valve', { at: p(9000, 500) }],
  'erase valve': ['erase', { isLine: false, at: p(1000, 4000) }],
  stretch: ['stretch', { from: p(9500, -1e6), to: p(1e6, 1e6), by: p(700, 0) }],
})
