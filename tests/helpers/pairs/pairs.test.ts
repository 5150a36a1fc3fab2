/*
 * Plays chosen pairs of deeds in nine scenes, two people at one drawing, and expects every window
 * to look right after the undos and redos of the given mode. Each row makes one Trials, which
 * draws the scene once, copies it for each trial and remembers how it looks after given deeds, so
 * the pairs of a row share that work. One server serves all rows and is closed after the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { scenes } from '../scenes/scenes.ts'
import { startTestServer, type TestServer } from '../server.ts'
import { type Mode, tellFaults, Trials } from './pairs.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

// `npm run soak -- pairs` tries all of them.
test.each<[string, [first: string, second: string, mode: Mode][]]>([
  [
    'house',
    [
      ['move door', 'level', 'connected'],
      ['move partition', 'north arrow', 'later'],
      ['move all walls', 'level', 'connected'],
      ['move pillar', 'stretch house', 'connected'],
    ],
  ],
  [
    'water',
    [
      ['size', 'valve', 'connected'],
      ['branch', 'height', 'later'],
      ['height', 'size of main', 'away'],
      ['branch', 'label', 'connected'],
      ['branch', 'stretch', 'back'],
    ],
  ],
  [
    'ducts',
    [
      ['separate duct', 'label', 'connected'],
      ['widen', 'vent', 'later'],
      ['move main', 'vent', 'connected'],
      ['move tee', 'move branch', 'connected'],
    ],
  ],
  [
    'wires',
    [
      ['lamp', 'loop number', 'connected'],
      ['move wire', 'number of conductors', 'later'],
      ['move lamp', 'wire between lamps', 'connected'],
      ['loop number', 'move wire', 'connected'],
    ],
  ],
  [
    'beams',
    [
      ['beam', 'width of outer beam', 'connected'],
      ['move beam', 'beam on', 'back'],
      ['erase beam', 'stretch', 'back'],
    ],
  ],
  [
    'tables',
    [
      ['move all', 'fill', 'connected'],
      ['erase a text', 'move all', 'connected'],
      ['line', 'wider section', 'back'],
    ],
  ],
  [
    'fixtures',
    [
      ['erase valve', 'move branch', 'connected'],
      ['move main', 'break', 'connected'],
    ],
  ],
  [
    'groups',
    [
      ['ungroup', 'erase other of pair', 'connected'],
      ['erase member of pair', 'erase other of pair', 'back'],
    ],
  ],
  [
    'references',
    [
      ['hide roads', 'later site', 'connected'],
      ['colour of roads', 'later site', 'back'],
      ['attach another drawing', 'move site', 'away'],
    ],
  ],
])('two people at one drawing, and one takes his change back: %s', async (name, pairs) => {
  const scene = scenes.find((one) => one.name === name)
  if (!scene) throw new Error(`There is no drawing "${name}"`)
  const trials = await Trials.of(server, scene)
  for (const [first, second, mode] of pairs) {
    // What is expected once the first deed is undone is the look of the second deed alone, which
    // only holds when their order doesn't matter. This also throws when either deed changes
    // nothing by itself.
    expect(await trials.commute(first, second)).toBe(true)
    const faults = await trials.try(first, second, mode)
    // tellFaults reads the first fault, so it mustn't get an empty list. Comparing its text with
    // undefined puts the story of the fault into the failure message.
    expect(faults.length ? tellFaults(faults) : undefined).toBeUndefined()
  }
})
