/*
 * Drives the arc command through a fake editor the way a user would, with typed text, clicks and
 * keys, and checks the stored arc. Each test gets a fresh editor, so entities and batches of one
 * test don't reach the next. A table runs the ways of giving an arc against one circle, and the
 * later tests cover angle settings, keywords, Ctrl and Enter. Results are read back from the
 * drawing through drawn() and rounded before they are compared.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import arcClass from '#database/entities/arc/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import { arcCenter, arcMiddle } from '#geometry/arc/arcMath.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import arc from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([arcClass, lineClass, arc])
})

/**
 * A string is typed as input, a pair is clicked as a point of the drawing.
 */
type Act = string | [number, number]

function act(steps: Act[]): void {
  for (const step of steps) {
    if (typeof step === 'string') editor.type(step)
    else editor.click(...step)
  }
}

/**
 * Takes the last arc, because a test may draw several; undefined while there is none.
 */
const drawn = () => editor.drawing.entities().findLast(({ typeName }) => typeName === ObjectNameEnum.Arc)?.attrs as any
/**
 * Rounds to three decimals. Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: { x: number; y: number }) => [x, y].map((v) => Math.round(v * 1e3) / 1e3 + 0)

// All on the circle about (200, 200) with radius 100; the middle tells which part of it was drawn.
const [right, top, left] = [
  [300, 200],
  [200, 300],
  [100, 200],
] as [number, number][]
const center: Act = [200, 200]
/**
 * The offset in x and y of a point at 45 degrees on the circle, about 70.711. A quarter from right
 * to top therefore has its middle at about (270.711, 270.711).
 */
const diagonal = 100 / Math.SQRT2

// The end points of sce and cse, (200, 500) and (200, 250), lie off the circle on purpose: only
// their direction from the centre counts, and the arc still ends at (200, 300). The chord of
// hypot(100, 100), about 141.42, spans a quarter of this circle.
test.each([
  { way: 's', of: 'three points', acts: [right, top, left], middle: [200, 300] },
  { way: 's', of: 'three points the other way round', acts: [left, top, right], middle: [200, 300] },
  { way: 'sce', of: 'start, centre, end', acts: [right, center, [200, 500]], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'sca', of: 'start, centre, angle', acts: [right, center, '90'], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'sca', of: 'a clockwise angle', acts: [right, center, '-90'], middle: [200 + diagonal, 200 - diagonal] },
  {
    way: 'scl',
    of: 'start, centre, chord',
    acts: [right, center, String(Math.hypot(100, 100))],
    middle: [200 + diagonal, 200 + diagonal],
  },
  { way: 'sec', of: 'start, end, centre', acts: [right, top, center], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'sea', of: 'start, end, angle', acts: [right, top, '90'], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'sed', of: 'start, end, direction', acts: [right, top, '90'], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'ser', of: 'start, end, radius', acts: [right, top, '100'], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'cse', of: 'centre, start, end', acts: [center, right, [200, 250]], middle: [200 + diagonal, 200 + diagonal] },
  { way: 'csa', of: 'centre, start, angle', acts: [center, right, '180'], middle: [200, 300] },
  {
    way: 'csl',
    of: 'centre, start, chord',
    acts: [center, right, String(Math.hypot(100, 100))],
    middle: [200 + diagonal, 200 + diagonal],
  },
] as { way: string; of: string; acts: Act[]; middle: number[] }[])('an arc by $of', ({ way, acts, middle }) => {
  editor.triggerCmd('drawArc', { subType: way })
  act(acts)
  // The last answer alone must end the command; no Enter follows.
  expect(editor.activeCmd).toBeUndefined()
  expect(round(arcCenter(drawn()))).toEqual([200, 200])
  expect(round(arcMiddle(drawn()))).toEqual(middle.map((v) => Math.round(v * 1e3) / 1e3))
})

// With the base at 90 and the direction turned round, a typed 90 still starts at the arc's own
// start, (300, 200), and runs clockwise to (200, 100). The base doesn't shift it; only the
// direction counts.
test('an included angle is counted from the start of the arc, clockwise where the drawing counts so', () => {
  const { drawing } = editor
  drawing.replaceAttrs({ ...drawing.attrs, systemVariable: { angleBase: 90, angleDir: 1 } })
  editor.triggerCmd('drawArc', { subType: 'csa' })
  act([center, right, '90'])
  expect(round(arcMiddle(drawn()))).toEqual([200 + diagonal, 200 - diagonal].map((v) => Math.round(v * 1e3) / 1e3))
})

test('keywords lead from way to way and keep what was said', async () => {
  editor.triggerCmd('drawArc', { subType: '3p' })
  // C leads from s to sce and A from there to sca. The start and centre given before are kept, so
  // only the angle is left to say.
  act([right, 'c', center, 'a', '90'])
  expect(round(drawn().end)).toEqual(top)
  editor.triggerCmd('drawArc')
  // The ends are about 141.42 apart, and a radius of 20 spans at most 40, so the answer yields no
  // arc and the command stays open.
  act([right, 'e', top, 'r', '20'])
  // Too small to reach both ends.
  expect(editor.activeCmd).toBeDefined()
  // The size of the radius is now enough, and its negative sign asks for the larger of the two
  // arcs.
  act(['-100'])
  expect(drawn().isLargeArc).toBe(true)
  await editor.settled()
  // Two arcs give two batches; the refused radius left none.
  expect(editor.batches).toEqual(['DrawArcCmd', 'DrawArcCmd'])
})

test('Ctrl draws the arc to its other side, and back', () => {
  // One press turns the counterclockwise quarter into the clockwise three quarters, and a second
  // press restores it.
  for (const [presses, isSweep] of [
    [1, true],
    [2, false],
  ] as const) {
    editor.triggerCmd('drawArc', { subType: 'sce' })
    act([right, center])
    editor.move(200, 300)
    for (let i = 0; i < presses; i++) editor.key('Control')
    editor.click(200, 300)
    expect(drawn()).toMatchObject({ isSweep, isLargeArc: isSweep })
  }
})

test('Enter in place of the start goes on from the last line along its direction; straight ahead there is no arc', () => {
  editor.triggerCmd('drawArc')
  // With an empty drawing there is nothing to go on from, so the way stays s.
  editor.key('Enter')
  expect(editor.activeCmd.jig.childStageType).toBe('s')
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  editor.key('Enter')
  // (300, 100) lies on the extension of the line, so no arc comes of it and the command waits for
  // another end.
  editor.click(300, 100)
  expect(editor.activeCmd).toBeDefined()
  editor.click(200, 200)
  // The arc leaves (200, 100) to the right and ends straight above it, which makes a half circle
  // about (200, 150), counterclockwise.
  expect(drawn()).toMatchObject({ start: { x: 200, y: 100 }, end: { x: 200, y: 200 }, radius: 50, isSweep: false })

  // After the start Enter says nothing.
  editor.triggerCmd('drawArc')
  editor.click(500, 500)
  // There are entities to go on from here, but an answer has been given already, and that alone
  // keeps Enter from changing the way.
  editor.key('Enter')
  expect(editor.activeCmd.jig.childStageType).toBe('s')
})
