/*
 * Checks how a bar configuration is reduced to what one editor shows, and when an item counts as
 * showing the running command. Small builders make the records, and the expected results reuse
 * them, so each case shows which items come through unchanged.
 */
import { describe, expect, test } from 'vitest'
import { type BarItem, checkLeftBarSelected, formatBarConfig, toolItem } from './bars.ts'

const tool = (cmd: string, more: Partial<BarItem> = {}): BarItem => ({ ...toolItem({ action: { cmd } }), ...more })
const layout = (...children: BarItem[]): BarItem => ({ type: 'LAYOUT', children })
const group = (...children: BarItem[]): BarItem => ({ type: 'GROUP', children })
const line = tool('line')
const wall = tool('wall')
/**
 * The editor below allows its command, so only the `visible` flag can take it out.
 */
const hidden = tool('line', { visible: () => false })
const divider: BarItem = { type: 'DIVIDER' }
/**
 * "wall" is refused: directly in a layout it stays, but inside a group it is dropped.
 */
const editor = { isAllowedCmd: (cmd: string) => cmd === 'line' }

test.each<{ of: string; config: BarItem; children: BarItem[] }>([
  { of: 'a hidden bar', config: { ...layout(line), visible: false }, children: [] },
  { of: 'refused buttons keep their place', config: layout(wall, line), children: [wall, line] },
  {
    of: 'a layout of hidden tools goes, a separator stays',
    config: layout(layout(hidden), divider),
    children: [divider],
  },
  { of: 'a group without usable tools goes', config: layout(group(wall, hidden), line), children: [line] },
  { of: 'a group shows what lies in its layouts', config: layout(group(layout(line, wall))), children: [group(line)] },
])('$of', ({ config, children }) => {
  // Taken before the call, to show that the given list keeps its length.
  const before = structuredClone(config.children?.length)
  expect(formatBarConfig(config, editor).children).toEqual(children)
  expect(config.children?.length).toBe(before)
})

describe('the running command is lit', () => {
  const of = (action: BarItem['action']): BarItem => ({ type: 'BUTTON', action })
  const arch = { cmd: 'text', subType: 'arch' }
  // An action without `subType` fits any running one, "wsd" doesn't fit "arch", and a group is
  // judged by its `defaultItem`, not by its children.
  test.each<[BarItem, typeof arch | undefined, boolean]>([
    [of({ cmd: 'text' }), arch, true],
    [of({ cmd: 'text', subType: 'wsd' }), arch, false],
    [of('text'), arch, true],
    [of({ cmd: 'text' }), undefined, false],
    [group(of({ cmd: 'text' })), arch, false],
    [{ ...group(), defaultItem: of({ cmd: 'text' }) }, arch, true],
  ])('%j %j', (item, active, expected) => expect(checkLeftBarSelected(item, active)).toBe(expected))
})
