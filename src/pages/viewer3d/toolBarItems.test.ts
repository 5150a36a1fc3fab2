/*
 * Checks which toolbar items and display modes each kind of page shows, and how many items are
 * left out inside a frame. The toolbar cases run on a small made-up list, and each result is
 * joined into one readable string.
 */
import { expect, test } from 'vitest'
import type { ToolBarItem } from '#viewer3d/viewer/feature.ts'
import { excludedHere, getToolBar, type ToolBarOptions } from './toolBarItems.ts'

const modes = ['a', 'b', 'c', 'd', 'e'].map((id) => ({ id, message: id }))
const keys = ['info', 'compareInfo', 'structure', 'measure', 'select', 'display', 'displaySetting']
/**
 * All items share the id 'info', so the results depend on the keys alone.
 */
const items = Object.fromEntries(
  keys.map((key): [string, ToolBarItem] => [key, { id: 'info', ...(key === 'display' && { func: modes }) }]),
)

const shown = (options: ToolBarOptions) =>
  Object.entries(getToolBar(items, options)).flatMap(([key, { visible, func }]) =>
    visible ? (func ? `${key} ${func.map(({ id }) => id).join('')}` : key) : [],
  )

// A telephone gets four of the five modes, hence 'abcd'. The excludes 'nothing' and 'info@x' match
// nothing here and change nothing.
test.each([
  [{}, 'info, structure, measure, select, display abcde'],
  [{ isCompare: true }, 'compareInfo, structure, measure, displaySetting'],
  [{ isMobile: true }, 'structure, display abcd'],
  [{ isMobile: true, isCompare: true }, 'structure, displaySetting'],
  [{ excludes: ['display@b', 'select', 'nothing', 'info@x'] }, 'info, structure, measure, display acde'],
  [{ excludes: ['display'] }, 'info, structure, measure, select'],
])('%o shows %s', (options, expected) => expect(shown(options).join(', ')).toBe(expected))

// self is 1, so top 1 is a window of its own and top 2 a frame.
test.each([
  ['a window', 1, 'cad.example', '', 0],
  ['a frame of another page', 2, 'cad.example', '?model=1', 4],
  ['a frame with a shared model', 2, 'cad.example', '?model=1&share=2', 0],
  ['a tab of the desktop program', 2, '0123456789abcdef.velmora.localhost', '?model=1', 0],
])('%s leaves tools out as it should', (_, top, hostname, search, count) => {
  expect(excludedHere({ top, self: 1, location: { hostname, search } })).toHaveLength(count)
})
