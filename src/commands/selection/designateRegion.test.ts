/*
 * Checks that the region command hands its corners to the `onEnd` of its caller, in one call with
 * one list. The second run shows that too few corners end the command without a call.
 */
import { expect, test, vi } from 'vitest'
import lineClass from '#database/entities/line/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import selection from './feature.ts'

test('the corners of a region go to whoever started the command', () => {
  const editor = new FakeEditor([lineClass, polygonClass, { commands: selection.commands }])
  const onEnd = vi.fn()
  const start = () => editor.triggerCmd('designateRegion', { externalUI: { onEnd } })
  start()
  editor.click(0, 0)
  editor.click(100, 0)
  editor.click(500, 500)
  // Takes back the corner at (500, 500), which is therefore missing from the result.
  editor.type('u')
  editor.click(100, 50)
  editor.key('Enter')
  expect(onEnd.mock.calls).toEqual([
    [
      [
        { x: 0, y: 0 },
        { x: 100, y: 0 },
        { x: 100, y: 50 },
      ],
    ],
  ])
  // Two corners are no region.
  start()
  editor.click(0, 0)
  editor.click(100, 0)
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  // Still the one call from the first run.
  expect(onEnd).toHaveBeenCalledTimes(1)
})
