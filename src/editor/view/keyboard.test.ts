/*
 * Checks the two decisions taken for a key press: whether it goes to the drawing or stays in the
 * field that has the focus, and which action of the view it stands for. Plain objects play the
 * events and their targets, so no page is needed. Both tables feed one event per row to a single
 * function and compare its answer.
 */
import { describe, expect, test } from 'vitest'
import { reachesDrawing, viewKey } from './keyboard.ts'

/**
 * Without a target, `takesTyping` answers false at once, so the second table is about keys alone.
 */
const key = (key: string, more = {}) =>
  ({ key, ctrlKey: false, shiftKey: false, altKey: false, metaKey: false, target: null, ...more }) as KeyboardEvent
/**
 * An attribute counts as present when its name is a key of `more`, even with an empty value. There
 * is no `closest`, so the checks for dialogs and buttons find nothing here.
 */
const field = (tagName: string, more = {}) =>
  ({ tagName, hasAttribute: (name: string) => name in more, ...more }) as unknown as EventTarget

describe('keys typed in a field never reach the drawing', () => {
  const commandInput = { 'data-command-input': '' }
  // Order matters in `reachesDrawing`: Ctrl+Z with '12.5' in the command input passes only because
  // undo letters are tested before `takesTyping`, which would answer true for that value.
  test.each([
    { of: 'Delete on the page', event: key('Delete', { target: field('BODY') }), reaches: true },
    {
      of: 'Delete in a text field',
      event: key('Delete', { target: field('INPUT', { type: 'text' }) }),
      reaches: false,
    },
    { of: 'a blank in a text area', event: key(' ', { target: field('TEXTAREA') }), reaches: false },
    {
      of: 'Enter in rich text',
      event: key('Enter', { target: field('DIV', { isContentEditable: true }) }),
      reaches: false,
    },
    {
      of: 'Delete on a check box',
      event: key('Delete', { target: field('INPUT', { type: 'checkbox' }) }),
      reaches: true,
    },
    { of: 'Escape in a text field', event: key('Escape', { target: field('INPUT') }), reaches: true },
    { of: 'F8 in a text field', event: key('F8', { target: field('INPUT') }), reaches: true },
    {
      of: 'Enter in the empty command line',
      event: key('Enter', { target: field('INPUT', commandInput) }),
      reaches: true,
    },
    {
      of: 'Enter after a typed command',
      event: key('Enter', { target: field('INPUT', { ...commandInput, value: 'line' }) }),
      reaches: false,
    },
    {
      of: 'Ctrl+Z while a length follows the pointer',
      event: key('z', { ctrlKey: true, target: field('INPUT', { ...commandInput, value: '12.5' }) }),
      reaches: true,
    },
    { of: 'Ctrl+Z in a text field', event: key('z', { ctrlKey: true, target: field('INPUT') }), reaches: false },
    {
      of: 'a letter on a list',
      event: key('l', { target: field('INPUT', { type: 'text', readOnly: true }) }),
      reaches: true,
    },
    { of: 'a word being composed', event: key('Enter', { isComposing: true }), reaches: false },
  ])('$of: $reaches', ({ event, reaches }) => {
    expect(reachesDrawing(event)).toBe(reaches)
  })
})

// `viewKey` doesn't look at Alt for letters, so Ctrl+Alt+V and the bare v depend on
// `shortcutLetter` not giving v.
test.each([
  { of: 'Delete', event: key('Delete'), means: 'erase' },
  { of: 'Ctrl+Delete', event: key('Delete', { ctrlKey: true }), means: undefined },
  { of: 'Ctrl+V', event: key('v', { ctrlKey: true }), means: 'paste' },
  { of: 'Ctrl+Shift+V', event: key('V', { ctrlKey: true, shiftKey: true }), means: 'pasteAsBlock' },
  { of: 'Ctrl+Alt+V', event: key('v', { ctrlKey: true, altKey: true }), means: undefined },
  { of: 'the letter v', event: key('v'), means: undefined },
  { of: 'a blank', event: key(' '), means: 'repeat' },
  { of: 'Ctrl+Shift+Z', event: key('Z', { ctrlKey: true, shiftKey: true }), means: 'redo' },
])('$of means $means', ({ event, means }) => {
  expect(viewKey(event)).toBe(means)
})
