/*
 * Describes the scene of the air ducts as deeds by name on top of a network made elsewhere. Most
 * are an act of that network with its arguments; the two branches are functions, because their
 * start has to be found on a duct in the drawing.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { DUCT, duct, ducts as network } from '../networks/ducts.ts'
import { networkScene, onLine, p } from './scene.ts'

/**
 * The start is looked up when the deed runs and not when the scene is put together, since onLine
 * needs the person and the drawing as it is then.
 */
const branch = (at: Point, to: Point) => (person: Draughtsman) =>
  duct(person, { width: 320, lineType: '送风', crossSectionType: 'rect' }, onLine(person, [DUCT], at), to)

/** Supply air with an elbow, two tees, labels and vents, and a round duct of the exhaust air beside it. */
export const ducts = networkScene(network, {
  branch: branch(p(5500, 4000), p(5500, 6500)),
  'second branch': branch(p(1200, 4000), p(1200, 1500)),
  'separate duct': ['duct', { from: p(12_000, 0), to: p(12_000, 6000), system: '送风', width: 400, shape: 'rect' }],
  'move main': ['move', { isLine: true, at: p(1000, 4000), by: p(0, -300) }],
  'move branch': ['move', { isLine: true, at: p(3000, 7000), by: p(300, 0) }],
  'move tee': ['move fitting', { at: p(3000, 4000), by: p(400, 0) }],
  'erase tee': ['erase fitting', { at: p(7000, 4000) }],
  'erase labelled duct': ['erase', { isLine: true, at: p(3000, 6000) }],
  'erase round duct': ['erase', { isLine: true, at: p(3500, 500) }],
  widen: ['edit', { at: p(9500, 1000), width: 500 }],
  'widen main': ['edit', { at: p(8500, 4000), width: 630 }],
  label: ['label', { at: p(10_000, 6000), type: 'lengthDimension' }],
  vent: ['vent', { at: p(8000, 4000) }],
  stretch: ['stretch', { from: p(9000, -1e6), to: p(1e6, 1e6), by: p(700, 0) }],
})
