/*
 * Checks how the download manager brings a file from a request to its place, and the arithmetic of
 * transfer progress. The manager under test gets a fake server, picker and save function from
 * setup. Most cases are judged by two results: the names handed to saveAs, and the stage of the
 * record under KEY, which is 5 when the file is done and -1 when it failed. Timeouts are faked, so
 * a finished record stays until the clock is moved.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { UserError } from '#common/program/notify.ts'
import { DownloadManager, type SaveTarget } from './downloadManager.ts'
import { transferProgress } from './stages.ts'

const ID = '3:a'
/**
 * Must be built as genUniqId builds it, from drawing id, blank and type: '3:a pdf'. Otherwise
 * record() finds nothing.
 */
const KEY = `${ID} pdf`
const request = { drawingId: ID, type: 'pdf', fileName: 'Plan.pdf' }
const file = new Blob(['%PDF'])

/** A chosen file, which holds what was there before until the new content is whole. */
function chosenFile(problem?: Error) {
  const written = { text: 'old' }
  const target: SaveTarget = {
    async createWritable() {
      if (problem) throw problem
      let text = ''
      return new WritableStream<Uint8Array>({
        write(piece) {
          text += new TextDecoder().decode(piece)
        },
        close() {
          // The old text is replaced on close alone, so a pipe that breaks off leaves 'old' in
          // place.
          written.text = text
        },
      })
    },
  }
  return { written, target }
}

function setup(options: { pick?(): Promise<SaveTarget>; answer?(signal: AbortSignal): Promise<Response> } = {}) {
  const saved: string[] = []
  const manager = new DownloadManager({
    http: {
      url: (path) => path,
      // The default answer is made anew for each call, because a body can be read once. The signal
      // is passed on so that an answer can end when the manager aborts.
      open: async (_method, _url, _body, _settings, signal) => (await options.answer?.(signal)) ?? new Response('file'),
    },
    textOf: (id) => id,
    showSaveFilePicker: options.pick,
    saveAs: (_file, name) => saved.push(name),
  })
  return { manager, saved, record: () => manager.getNotification(KEY) }
}

beforeEach(() => {
  // Promises and streams must run on as usual, so just the timeouts are held: the 30 s of silence
  // and the 4 s for which a finished record stays.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
})
afterEach(() => vi.restoreAllMocks())

const exportDrawing = async () => file
/**
 * The manager knows a cancelled picker by the error's name and a refused write by its message, so
 * both can be set.
 */
const named = (name: string, message = '') => Object.assign(new Error(message), { name })

describe('where a file is put', () => {
  const refused = 'The request is not allowed by the user agent or the platform in the current context.'
  test.each<{ of: string; pick?(): Promise<SaveTarget>; more?: object; saved: string[]; stage?: number }>([
    { of: 'a browser that does not ask', saved: ['Plan.pdf'], stage: 5 },
    {
      of: 'a picker that cannot be shown',
      pick: () => Promise.reject(named('SecurityError')),
      saved: ['Plan.pdf'],
      stage: 5,
    },
    { of: 'a user who cancels', pick: () => Promise.reject(named('AbortError')), saved: [] },
    { of: 'a chosen file', pick: async () => chosenFile().target, saved: [], stage: 5 },
    {
      of: 'a chosen file that may not be written',
      // The known refusal text sends the file to saveAs instead. The full disk below has an empty
      // message, so its error is thrown on and the request ends at -1.
      pick: async () => chosenFile(named('NotAllowedError', refused)).target,
      saved: ['Plan.pdf'],
      stage: 5,
    },
    { of: 'a full disk', pick: async () => chosenFile(named('QuotaExceededError')).target, saved: [], stage: -1 },
    { of: 'a file that only the caller wants', more: { noNeedSave: true }, saved: [], stage: 5 },
  ])('$of', async ({ pick, more, saved: expected, stage }) => {
    const { manager, saved, record } = setup({ pick })
    await manager.initNotification({ ...request, ...more, exportDrawing })
    expect(saved).toEqual(expected)
    expect(record()?.stage).toBe(stage)
    // Lets the time for reading the result run out, which removes the record. After a cancelled
    // picker there was none to begin with.
    vi.runAllTimers()
    expect(record()).toBeUndefined()
  })

  test('the browser is asked within the click, and the next request does not write there', async () => {
    const { written, target } = chosenFile()
    const pick = vi.fn(async () => target)
    const { manager, saved } = setup({ pick })
    const done = manager.initNotification({ ...request, exportDrawing })
    // Checked before anything is awaited: an await ahead of the picker in initNotification would
    // make this fail.
    expect(pick).toHaveBeenCalledOnce()
    await done
    expect(written.text).toBe('%PDF')
    await manager.initNotification({
      ...request,
      showSaveFilePicker: false,
      exportDrawing: async () => new Blob(['2']),
    })
    // The first record is still at 5 and gives way at once. The new job has no target, so its file
    // goes to saveAs and the chosen one keeps its text.
    expect([written.text, saved]).toEqual(['%PDF', ['Plan.pdf']])
  })
})

describe('a request', () => {
  test('of a kind that is on its way is not made twice', async () => {
    const { manager } = setup()
    // Resolves without a file, so the request stays open at stage 0 and the second one is turned
    // away.
    const start = vi.fn(async () => undefined)
    await manager.initNotification({ ...request, exportDrawing: start })
    await manager.initNotification({ ...request, exportDrawing: start })
    expect(start).toHaveBeenCalledOnce()
  })

  test('follows the server, and fetches the file when it is ready', async () => {
    const { manager, saved, record } = setup()
    await manager.initNotification({ ...request, exportDrawing: async () => undefined })
    await manager.notify({ ...request, stage: 2 })
    expect([record()?.stage, saved]).toEqual([2, []])
    await manager.notify({ ...request, stage: 4, path: 'a/b' })
    expect([record()?.stage, saved]).toEqual([5, ['Plan.pdf']])
    // It is over.
    await manager.notify({ ...request, stage: 2 })
    expect(record()?.stage).toBe(5)
  })

  test('that breaks off says so, and can start again at once', async () => {
    const answers = [new Response(null, { status: 502 }), new Response('file')]
    const { manager, saved, record } = setup({ answer: async () => answers.shift()! })
    await manager.initNotification({ ...request, exportDrawing: async () => undefined })
    // The record is marked as failed and the promise rejects as well, so the caller of notify
    // hears of the 502.
    await expect(manager.notify({ ...request, stage: 4, path: 'a' })).rejects.toThrow('502')
    expect(record()?.stage).toBe(-1)
    // No timer has run: the new request itself removes the failed record, and it downloads at once
    // because it brings a path.
    await manager.initNotification({ ...request, path: 'a' })
    expect([record()?.stage, saved]).toEqual([5, ['Plan.pdf']])
  })

  test('whose file cannot be made says why', async () => {
    const { manager, record } = setup()
    await manager.initNotification({
      ...request,
      // The manager catches this, so initNotification resolves, and the message id of the
      // UserError becomes the reason.
      exportDrawing: () => Promise.reject(new UserError('tips.print.nothing')),
    })
    expect(record()).toMatchObject({ stage: -1, reason: { id: 'tips.print.nothing' } })
  })

  test.each([
    { of: 'the user stops', end: (manager: DownloadManager) => manager.cancel(KEY), isCancelled: true },
    { of: 'a silent server stops', end: () => vi.advanceTimersByTime(30_000), isCancelled: undefined },
  ])('that $of leaves no file', async ({ end, isCancelled }) => {
    // Stays open until the signal aborts, so the request can end through cancel or through silence
    // but not by an answer.
    const answer = (signal: AbortSignal) =>
      new Promise<Response>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
    const { manager, saved, record } = setup({ answer })
    const done = manager.initNotification({ ...request, path: 'a' })
    await vi.waitFor(() => expect(record()?.stage).toBe(4))
    end(manager)
    // In the silent case the failure is recorded in promise steps after the clock has moved, so
    // the record can be read only after this.
    await done
    expect(record()).toMatchObject({ stage: -1, ...(isCancelled && { isCancelled }) })
    expect(saved).toEqual([])
  })
})

const MiB = 1024 * 1024
test.each([
  { of: 'half of it', loaded: 2 * MiB, total: 4 * MiB, now: 2000, expected: [70, 1.02, 2] },
  { of: 'an unknown length', loaded: 2 * MiB, total: 0, now: 2000, expected: [0, 1.02, 0] },
  { of: 'two reports at once', loaded: 2 * MiB, total: 4 * MiB, now: 0, expected: [70, 0, 0] },
])('progress: $of', ({ loaded, total, now, expected }) => {
  // Half of the bytes count as 70, so the percentage is not plainly loaded by total. The first 2
  // MiB took 2000 ms, hence 2 more for the rest. A total of 0, which the manager gets when
  // content-length is missing, and a time span of 0 must yield 0 rather than Infinity or NaN.
  const { percentage, speed, estimatedTime } = transferProgress(
    { start: 0, previousTime: 0, previousLoaded: 0 },
    loaded,
    total,
    now,
  )
  expect([percentage, speed, estimatedTime]).toEqual(expected)
})
