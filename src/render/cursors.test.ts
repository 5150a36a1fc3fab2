/*
 * Checks the pointer's lines as rounded end points, and its SVG text by fragments.
 */
import { expect, test } from 'vitest'
import { createCursor, createCursorByCross, createCursorLinesByType, getCommentSvg } from './cursors.ts'

test('the cross shows where the axes lead', () => {
  // Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart.
  const arms = (...args: Parameters<typeof createCursorByCross>) =>
    createCursorByCross(...args).map(({ x1, y1, x2, y2 }) => [x1, y1, x2, y2].map((n) => Math.round(n) + 0))
  expect(arms(10)).toEqual([
    [-5, 0, 15, 0],
    [0, -5, 0, 15],
  ])
  expect(arms(10, Math.PI / 2)[0]).toEqual([0, -5, 0, 15])
  expect(arms(10, 0, true)).toEqual([])
  expect(createCursorLinesByType(10, 4, 'rect')).toEqual([])
})

test('a cross that keeps level is shown all the same', () => {
  // The angle of 1 must not show up in the expected `rotate(0)`.
  const look = { kind: 'cross', angle: 1, cursorSize: 10, selectorSize: 4, color: 'red' } as const
  expect(createCursor({ ...look, notFollowUcs: true })).toMatch(/d="M-10 .*rotate\(0\)/)
})

test.each([
  ['#ff8000', '#007fff'],
  ['red', '#FFF'],
])('the pin of a comment in %s stands out by %s', (color, contrast) => {
  // Size 25 at scale 2 gives the width 50.
  const pin = getCommentSvg(color, undefined, 25, 2)
  expect(pin).toContain('width="50"')
  expect(pin).toContain(`fill="${contrast}"`)
})
