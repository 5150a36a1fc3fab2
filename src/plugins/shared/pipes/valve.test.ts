/*
 * Checks the geometry of a valve by itself, without a pipe in the drawing: how long a gap it
 * needs, which lines reach out to its symbol, where its texts go, and the angle it takes from a
 * pipe's axis. A minimal subclass stands for the real valves, since the behaviour under test is in
 * the base class.
 */
import { expect, test } from 'vitest'
import { feature } from '#common/feature.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { DbBaseValve, valveAngle } from './valve.ts'

class DbGate extends DbBaseValve {
  static override readonly typeName = 'testGate'
}
const GATE = 's0:1:1'
const p = (x: number, y: number) => ({ x, y })

test('a valve is as long as it is told, with lines from the pipe to its symbol, and its texts turn with it', () => {
  const { drawing } = new FakeEditor([core, line, multiText, block, symbol, feature({ customClasses: [DbGate] })])
  // Two upright strokes at -1 and 1 make the symbol 2 wide, which is 200 at a scale of 100.
  const sides = [-1, 1].map((x) => ({ typeName: 'line', x1: x, y1: -1, x2: x, y2: 1 }))
  drawing.addSymbol(GATE, { id: GATE, nestedEntities: sides })
  const make = (horizontalLength?: number) =>
    drawing.createNormalEntity<DbGate>('testGate', {
      position: p(1000, 0),
      rotate: 90,
      sx: 100,
      sy: 100,
      customedProps: { symbolId: GATE, horizontalLength },
      nestedEntities: [{ typeName: 'multiText', delta: '[{"insert":"DN25"}]', fontSize: 3 }],
    })
  const [plain, long] = [make(), make(600)]
  expect([plain.gapOn({} as never), long.gapOn({} as never)]).toEqual([200, 600])
  const flanges = long.entities().filter(({ typeName }) => typeName === 'line')
  // The symbol reaches 100 to either side of the middle and the valve 300, so a line of 200 fills
  // each side. They run along y because the valve is turned by 90 degrees.
  expect(flanges.map(({ attrs: { y1, y2 } }) => [y1, y2].map(Math.round))).toEqual([
    [-300, -100],
    [100, 300],
  ])
  expect(plain.entities().filter(({ typeName }) => typeName === 'line')).toEqual([])
  long.updateAnos([{ x: 0, y: 2, fontSize: '3' }])
  const [text] = long.childEntities()
  // An offset of 2 upwards is 200 at this scale; turned by 90 degrees it points to the left, from
  // 1000 to 800.
  expect(text.attrs).toMatchObject({ position: { x: expect.closeTo(800), y: expect.closeTo(0) }, fontSize: 200 })
})

// Both arcs have the same top but are run through in opposite directions, so the angle must come
// from the direction of travel and not from the shape.
test.each([
  ['to the left', new GeoLine(p(0, 0), p(-10, 0)), p(-5, 0), 180],
  ['round, at its top', new GeoArc(p(10, 0), p(-10, 0), 10, false, false), p(0, 10), 180],
  ['round the other way', new GeoArc(p(-10, 0), p(10, 0), 10, false, true), p(0, 10), 0],
])('on a pipe %s it is turned along it', (_how, axis, foot, degrees) => {
  expect(valveAngle(axis, foot) % 360).toBeCloseTo(degrees)
})
