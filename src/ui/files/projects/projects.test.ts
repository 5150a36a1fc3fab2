import { expect, test, vi } from 'vitest'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { inNewWindow, type NewWindow } from './createDrawing.ts'
import { arabicToChinese, genNumberedName, genTargetChineseCopyName, genTargetCopyName } from './names.ts'
import { ProjectBrowser } from './projectBrowser.ts'

// Zero gives an empty text, and ten keeps its leading 一.
test.each([
  [0, ''],
  [9, '九'],
  [10, '一十'],
  [11, '一十一'],
  [20, '二十'],
  [99, '九十九'],
  [123, '一百二十三'],
  [12345, '一万二千三百四十五'],
])('%i is written %s', (n, expected) => {
  expect(arabicToChinese(n)).toBe(expected)
})

// The names are worked out while this table is built, before a test runs. A gap is filled first:
// with 1 and 3 taken, the next is 2.
test.each([
  { of: 'a first drawing', name: genTargetChineseCopyName([], '新建图纸一'), expected: '新建图纸' },
  { of: 'the third', name: genTargetChineseCopyName(['新建图纸', '新建图纸一'], '新建图纸一'), expected: '新建图纸二' },
  { of: 'a numbered one', name: genNumberedName(['Drawing 1', 'Drawing 3'], 'Drawing'), expected: 'Drawing 2' },
  { of: 'a copy', name: genTargetCopyName(['Plan'], 'Plan'), expected: 'Plan_Copy' },
  { of: 'a copy of a copy', name: genTargetCopyName(['Plan_Copy', 'Plan_Copy1'], 'Plan_Copy'), expected: 'Plan_Copy2' },
  { of: 'a copy of a numbered one', name: genTargetCopyName([], 'Plan_Copy12'), expected: 'Plan_Copy' },
  { of: 'nothing', name: genTargetCopyName([], ''), expected: '' },
])('a free name for $of', ({ name, expected }) => {
  expect(name).toBe(expected)
})

test('an answer for a group that was left counts for nothing', async () => {
  const answers = new Map<unknown, (value: unknown) => void>()
  // The resolver is kept under its endpoint. The browser sends its request before it first waits,
  // so the resolver is there once setActiveLeftItem returns.
  const call = (endpoint: unknown) => new Promise<any>((resolve) => answers.set(endpoint, resolve))
  const browser = new ProjectBrowser({ http: { call }, account: 'anna' })
  const project = (name: string) => ({
    id: `1:${name}`,
    projectId: `1:${name}`,
    name,
    createAt: '',
    lastUpdate: '',
    owner: '',
  })
  const mine = browser.setActiveLeftItem(browser.menu[0])
  // The second choice raises the browser's turn from 1 to 2, so the answer still due for turn 1
  // will be dropped.
  const shared = browser.setActiveLeftItem(browser.menu[2])
  answers.get(projectEndpoints.sharedProjects)?.({ result: { items: [project('b'), project('a')] } })
  await shared
  answers.get(projectEndpoints.ownProjects)?.({ result: { items: [project('late')] } })
  await mine
  // "late" is missing, and b, a came out sorted by name.
  expect([browser.loading, browser.top.map(({ name }) => name)]).toEqual([false, ['a', 'b']])
})

test('the window opens with the click, and goes when there is nothing to show', async () => {
  vi.stubGlobal('location', { origin: 'http://host' })
  const page = { location: { href: '' }, close: vi.fn() } satisfies NewWindow
  const open = vi.fn(() => page)
  // Replaced at once below, as a promise runs its executor synchronously.
  let finish = (_id: string) => {}
  const done = inNewWindow(new Promise<string>((resolve) => (finish = resolve)), open)
  // Checked while the identifier is still pending: the window may not wait for it.
  expect(open).toHaveBeenCalledOnce()
  finish('3:a')
  expect(await done).toBe(true)
  expect(page.location.href).toBe('http://host/editor.html?key=editor&drawing=3%3Aa')
  await expect(inNewWindow(Promise.reject(new Error('no')), open)).rejects.toThrow('no')
  // Once in all: the failure closed the page, the success before it didn't.
  expect(page.close).toHaveBeenCalledOnce()
  expect(await inNewWindow(Promise.resolve('3:b'), () => null)).toBe(false)
})
