/*
 * Checks the geometry of leaders with plain points and no drawing: where a level tail ends, which
 * side it takes, how a text beside a line is turned, and how a zigzag breaks a line. Sides are
 * compared exactly, places after rounding to whole units. Many inputs sit right on a limit angle,
 * since the rules differ in whether the limit itself counts.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import {
  draggedEnd,
  LEFT,
  leaderAngle,
  levelEnd,
  movedTail,
  RIGHT,
  sideAfterMirror,
  sideAfterTurn,
  sideAfterTurningBy,
  tailSide,
} from './levelTail.ts'
import { longestPiece, textBesideLine } from './textPlaces.ts'
import { brokenLine } from './zigzag.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]

describe('a tail stays level', () => {
  test('it keeps its length and lies along the layout angle', () => {
    expect(round(levelEnd(p(100, 100), 50, LEFT))).toEqual([50, 100])
    expect(round(levelEnd(p(100, 100), 50, RIGHT, 90))).toEqual([100, 150])
    // Only the way along the level counts: the pointer's 99 upwards is dropped, its -30 stays.
    expect(round(draggedEnd(p(0, 0), p(-30, 99)))).toEqual([-30, 0])
    expect(tailSide(p(0, 0), p(0, -30), 90)).toBe(LEFT)
    // No side is given, so it comes from the old tail: 40 long to the left, hence 10 - 40 = -30.
    expect(round(movedTail({ turn: p(0, 0), end: p(-40, 0) }, p(10, 10)))).toEqual([-30, 10])
  })

  // At 45 `lead` includes its limit and `cutIndex` doesn't; at 270 `position` still says right,
  // `method` no longer.
  test.each([
    { angle: 230, lead: RIGHT, cutIndex: RIGHT, position: RIGHT, method: RIGHT },
    { angle: 240, lead: LEFT, cutIndex: LEFT, position: RIGHT, method: RIGHT },
    { angle: 45, lead: RIGHT, cutIndex: LEFT, position: LEFT, method: LEFT },
    { angle: 270, lead: LEFT, cutIndex: LEFT, position: RIGHT, method: LEFT },
    { angle: 0, lead: LEFT, cutIndex: LEFT, position: LEFT, method: LEFT },
  ])('on its side when the leader points at $angle', ({ angle, ...sides }) => {
    // Goes through every kind in `sideAfterTurn`, so a kind added there fails here until each row
    // names its side.
    expect(Object.fromEntries(Object.entries(sideAfterTurn).map(([kind, side]) => [kind, side(angle)]))).toEqual(sides)
  })

  test('or by how far it was turned, and across which line it was mirrored', () => {
    expect(leaderAngle(p(0, 0), p(0, -5))).toBeCloseTo(270)
    const turned = [90, 180, 270, -180, 540].map((degrees) => sideAfterTurningBy(RIGHT, (degrees * Math.PI) / 180))
    expect(turned).toEqual([RIGHT, LEFT, RIGHT, LEFT, LEFT])
    // The last line lies at exactly 45 degrees, which turns the side over for leaders alone.
    const lines = [p(0, 1), p(0, -1), p(1, 0), p(1, 1)]
    expect(lines.map((end) => sideAfterMirror(RIGHT, [p(0, 0), end]))).toEqual([LEFT, LEFT, RIGHT, RIGHT])
    expect(sideAfterMirror(RIGHT, [p(0, 0), p(1, 1)], true)).toBe(LEFT)
  })
})

// A line drawn against the reading direction swaps start and end: towards -100, 0 the text keeps
// rotation 0 and is aligned by its end.
test.each([
  { end: p(100, 0), at: 'start', reads: { position: [0, 5], rotate: 0, alignment: 'start' } },
  { end: p(-100, 0), at: 'start', reads: { position: [0, 5], rotate: 0, alignment: 'end' } },
  { end: p(0, 100), at: 'end', reads: { position: [-5, 100], rotate: 90, alignment: 'end' } },
  { end: p(0, -100), at: 'middle', reads: { position: [-5, -50], rotate: 90, alignment: 'middle' } },
  // In a system that stands upside down the reader does as well.
  { end: p(-100, 0), at: 'start', layout: 180, reads: { position: [0, -5], rotate: 180, alignment: 'start' } },
  { end: p(0, 100), at: 'start', layout: 270, reads: { position: [5, 0], rotate: 270, alignment: 'end' } },
] as const)(
  'a text along a line to $end.x, $end.y is read from below or from the right',
  ({ end, at, reads, ...more }) => {
    const { position, rotate, alignment } = textBesideLine(p(0, 0), end, { at, gap: 5, ...more })
    expect({ position: round(position), rotate: Math.round(rotate), alignment }).toEqual(reads)
  },
)

test('a broken line has its zigzag in the middle, and a text the longest piece', () => {
  // The middle is 0, 500 and the line points at 90 degrees, so -50, 150 of the zigzag turns to
  // -150, -50 and lands at -150, 450.
  expect(brokenLine(p(0, 0), p(0, 1000)).map(round)).toEqual([
    [0, 0],
    [0, 400],
    [-150, 450],
    [150, 550],
    [0, 600],
    [0, 1000],
  ])
  // The pieces measure 1, 5 and 5; of equals the first wins.
  expect(longestPiece([p(0, 0), p(1, 0), p(1, 5), p(6, 5)])).toEqual([p(1, 0), p(1, 5)])
})
