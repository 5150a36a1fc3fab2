/*
 * Describes the scene of the heating pipes as deeds by name on a network made elsewhere. Most name
 * an act and its arguments, while the branches call the act for pipes themselves, with a start
 * point found in the drawing.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { heating as network } from '../networks/heating.ts'
import { networkScene, onLine, p } from './scene.ts'

/**
 * Both ends of the choice matter: the system is given by the caller, the start is searched among
 * the condensatePipe entities near the given point at the moment the deed runs. The height is 3
 * for both branches.
 */
const branch = (system: string, at: Point, to: Point) => async (person: Draughtsman) =>
  network.acts.pipe.do(person, { system, height: 3, from: onLine(person, ['condensatePipe'], at), to })

/** Supply and return, a refrigerant pipe, standpipes with their numbers, and valves. */
export const heating = networkScene(network, {
  branch: branch('空冷供水', p(8500, 4050), p(8500, 7000)),
  'branch of return': branch('空冷回水', p(5000, 3550), p(5000, 1000)),
  riser: ['riser', { at: p(10_000, 7000), system: '空冷供水' }],
  valve: ['valve', { at: p(6000, 2000) }],
  'move main': ['move', { isLine: true, at: p(1500, 3600), by: p(0, -200) }],
  'move branch': ['move', { isLine: true, at: p(3000, 1200), by: p(-400, 0) }],
  'move riser': ['move', { isLine: true, at: p(6000, 500), by: p(300, 0) }],
  'number of riser': ['number', { at: p(0, 4000), key: 'number', value: 7 }],
  'size of riser': ['number', { at: p(0, 4000), key: 'diameter', value: 40 }],
  height: ['height', { at: p(6000, 6000), key: 'endElevation', height: 2.8 }],
  'erase riser': ['erase', { isLine: true, at: p(0, 4000) }],
  'erase branch': ['erase', { isLine: true, at: p(3400, 1200) }],
  'erase valve': ['erase', { isLine: false, at: p(8000, 3600) }],
})
