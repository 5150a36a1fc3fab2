/*
 * Checks the page helpers and the reading of user agent strings without a real browser or server.
 * Each test runs on fake timers, so the delays of the log and of the download pass only when a
 * test advances them. Storage and page fetching are handed in as arguments, while the console and
 * the document are replaced as globals. These replacements have to be undone after each test, or
 * the next one would inherit them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  createLogs,
  formatDate,
  getResourceUrl,
  isDev,
  loopFetch,
  openDownloadDialog,
  type PageRequest,
} from './page.ts'
import { memoryTextStorage } from './storage.ts'
import { UAParser } from './userAgent.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('dates', () => {
  // Months count from zero, so 2 is March. The stamp is made from local time because `formatDate`
  // reads local parts, which keeps the expected text the same in other time zones.
  const time = new Date(2026, 2, 5, 9, 7, 30).getTime()
  expect(formatDate(time)).toBe('2026-03-05')
  expect(formatDate(String(time), true)).toBe('2026-03-05 09:07:30')
  expect(formatDate(time, { fullNum: false, includeTime: true })).toBe('2026-3-5 9:7:30')
  // The day of stamp 0 depends on the time zone, so the two forms are only compared with each
  // other. An empty text would also become 0 as a number, yet has to come back empty.
  expect(formatDate(0)).toBe(formatDate('0'))
  expect([formatDate('abc'), formatDate('')]).toEqual(['abc', ''])
})

test('a development host may be declared an ordinary one', () => {
  const storage = memoryTextStorage()
  expect([isDev('localhost', storage), isDev('example.org', storage), isDev(undefined, storage)]).toEqual([
    true,
    false,
    false,
  ])
  // Even the text "false" closes the development status, since only its presence counts.
  storage.setItem('isDevStatusClosed', 'false')
  expect(isDev('localhost', storage)).toBe(false)
})

test('the log prints in bursts', () => {
  const console = { log: vi.fn(), groupCollapsed: vi.fn(), groupEnd: vi.fn() }
  vi.stubGlobal('console', console)
  const logs = createLogs((toggle) => toggle === 'commit')
  const log = logs('commit', 'Group')
  // The same topic and title share one function, and so one queue of lines. Without a title the
  // group is called "Commits", which makes another key.
  expect(logs('commit', 'Group')).toBe(log)
  expect(logs('commit')).not.toBe(log)
  // Each call restarts the wait of 250 ms. The calls come at 0, 100 and 200 ms, so nothing is
  // printed at 300, and the whole burst appears at 450.
  for (const i of [1, 2, 3]) {
    log(i, 'x')
    vi.advanceTimersByTime(100)
  }
  expect(console.log).not.toHaveBeenCalled()
  vi.advanceTimersByTime(150)
  expect(console.groupCollapsed).toHaveBeenCalledWith('Group')
  expect(console.log.mock.calls).toEqual([
    [1, 'x'],
    [2, 'x'],
    [3, 'x'],
  ])
  // A line alone is printed without a group, and a topic that is off queues nothing, so the count
  // of groups stays at 1.
  log('alone')
  logs('render')('off')
  vi.advanceTimersByTime(250)
  expect(console.groupCollapsed).toHaveBeenCalledTimes(1)
  expect(console.log.mock.lastCall).toEqual(['alone'])
})

test('a download leaves nothing behind when it has a time-out', () => {
  const link = { href: '', download: '', click: vi.fn(), remove: vi.fn() }
  vi.stubGlobal('document', { createElement: () => link, body: { append: vi.fn() } })
  const release = vi.spyOn(URL, 'revokeObjectURL')
  openDownloadDialog(new Blob(['text']), 'macro.lsp', 0)
  // Even a time-out of 0 leaves the link in place until the timer runs, after the click.
  expect([link.download, link.click.mock.calls.length, link.remove.mock.calls.length]).toEqual(['macro.lsp', 1, 0])
  vi.runAllTimers()
  expect(link.remove).toHaveBeenCalledTimes(1)
  expect(release).toHaveBeenCalledWith(link.href)
  openDownloadDialog('/file', 'a')
  vi.runAllTimers()
  expect(link.remove).toHaveBeenCalledTimes(1)
})

test('files are addressed by identifier or path', () => {
  const id = `34:${'a'.repeat(32)}:5`
  expect(getResourceUrl(id, 'http://server')).toBe(`http://server/uie/api/v1.0/file/${encodeURIComponent(id)}`)
  expect(getResourceUrl({ path: 'a b/c&d.png' })).toMatch(/downloadByPath\?path=a%20b%2Fc%26d\.png$/)
  expect(getResourceUrl('')).toBe('')
})

// Each inner list of `batches` holds the pages requested together. With three threads, 70 items
// are missing after page 1, and ceil(70 / 50) asks for two pages, not three. A total of 500 that
// the rows don't bear out ends at page 4, the first to add nothing.
test.each([
  { of: 'page by page', options: {}, total: 120, count: 120, batches: [[1], [2], [3]] },
  { of: 'several pages at once', options: { thread: 3 }, total: 120, count: 120, batches: [[1], [2, 3]] },
  { of: 'up to a limit', options: { max: 60 }, total: 120, count: 60, batches: [[1], [2]] },
  { of: 'less than a page', options: { max: 10, page_size: -1 }, total: 120, count: 10, batches: [[1]] },
  { of: 'without a total', options: {}, total: undefined, count: 50, batches: [[1]] },
  { of: 'when pages stay empty', options: {}, total: 500, count: 120, batches: [[1], [2], [3], [4]] },
])('a listing is fetched $of', async ({ options, total, count, batches }) => {
  const rows = Array.from({ length: 120 }, (_, i) => i)
  const asked: number[][] = []
  let open = 0
  const fetch = async ({ page_no, page_size }: PageRequest) => {
    // A request that starts while no other is open begins a new batch. The `await` below keeps it
    // open until its companions have started; without it each page would count as a batch of its
    // own.
    if (open++ === 0) asked.push([])
    asked.at(-1)!.push(page_no)
    await Promise.resolve()
    open--
    return { items: rows.slice((page_no - 1) * page_size, page_no * page_size), totalRows: total as number }
  }
  expect(await loopFetch(fetch, options)).toEqual(rows.slice(0, count))
  expect(asked).toEqual(batches)
})

test('a failed page fails the listing; sorting is passed on', async () => {
  const fetch = vi.fn(async ({ page_no }: PageRequest) => {
    if (page_no === 2) throw new Error('offline')
    return { items: [1], totalRows: 2 }
  })
  await expect(loopFetch(fetch, { page_size: 1, sort_by: 'name' })).rejects.toThrow('offline')
  expect(fetch.mock.calls[0]).toEqual([{ page_no: 1, page_size: 1, sort_by: 'name', sort_desc: false }])
})

// Edge also names Chrome and Safari, and the iPad names Mac OS X, so the more specific name has to
// win.
test.each([
  {
    ua: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0.1.2 Safari/537.36 Edg/126.0.3.4',
    parts: ['Edge', '126', 'Blink', 'Windows', '10', undefined, 'amd64'],
  },
  {
    ua: 'Mozilla/5.0 (iPad; CPU OS 17_4 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Mobile/15E148 Safari/604.1',
    parts: ['Safari', '17', 'WebKit', 'iOS', '17.4', 'tablet', undefined],
  },
  {
    ua: 'Mozilla/5.0 (X11; Linux x86_64; rv:127.0) Gecko/20100101 Firefox/127.0',
    parts: ['Firefox', '127', 'Gecko', 'Linux', undefined, undefined, 'amd64'],
  },
])('the browser says $ua', ({ ua, parts }) => {
  const { browser, engine, os, device, cpu } = new UAParser('').reset(ua)
  expect([browser.name, browser.major, engine.name, os.name, os.version, device.type, cpu.architecture]).toEqual(parts)
})
