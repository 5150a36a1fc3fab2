/*
 * Checks the API layer from the single request up to whole drawing files and sockets, without a
 * network. Requests run through a real HttpClient whose fetch is replaced, operations are compared
 * by the path or body they build, and file parsing is fed with hand-cut chunks of bytes. Error
 * events are gathered in one list that is emptied after each test, so a test sees only its own.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { analysisDrawingData } from './drawingData.ts'
import { convertStreamingDataWithFetchBody, DrawingFiles, mergeDrawingPartialEntities } from './drawingFile.ts'
import { type ApiServiceErrorEvent, eventApiServiceError, parseApiServiceResponse } from './errors.ts'
import { HttpClient, splitFetch } from './httpClient.ts'
import { operations } from './operations.ts'
import { SocketManager } from './socketClient.ts'

/**
 * A Response with status 204 may not carry a body and its construction would throw, so that status
 * is sent as 200.
 */
const answering = (status: number, body?: unknown) =>
  vi.fn<typeof fetch>(async () => Response.json(body ?? null, { status: status === 204 ? 200 : status }))
const clientOf = (send: typeof fetch, timeout?: number) =>
  new HttpClient({ gateway: 'http://here.test/', authorization: () => 'Bearer t', fetch: send, timeout })

const events: ApiServiceErrorEvent[] = []
eventApiServiceError.addEventListener((event) => events.push(event))
// Emptied in place, because the listener above keeps pushing into this same array.
afterEach(() => events.splice(0))

describe('requests', () => {
  test.each([
    [400, 'REQUEST_FAIL'],
    [401, 'UNAUTHORIZE'],
    [403, 'FORBIDDEN'],
    [404, 'NOT_FOUND'],
    [410, 'NOT_FOUND'],
    [422, '422'],
    [500, '500'],
    [302, 'RESPONSE_FAIL'],
  ])('an answer with status %i fails as %s', (status, code) => {
    expect(() => parseApiServiceResponse({ status, data: {} })).toThrow(expect.objectContaining({ code, status }))
  })

  test('an error under a good status fails too, and no server error disturbs the user with a dialog', async () => {
    // The status is 200 here, so the failure can only come from the error object in the body.
    await expect(clientOf(answering(200, { error: { code: 'X', message: 'no' } })).get('a')).rejects.toMatchObject({
      code: 'X',
    })
    await expect(clientOf(answering(500)).get('a')).rejects.toMatchObject({ status: 500 })
    expect(events).toEqual([])
  })

  test('silence is told once, without the headers of the request', async () => {
    // This promise settles only when the signal aborts, so the test ends only if the client itself
    // gives up after its 5 ms.
    const never: typeof fetch = (_, init) =>
      new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    await expect(clientOf(never, 5).get('a')).rejects.toMatchObject({ code: 'ECONNABORTED' })
    // Matching against an array also checks its length, so a second event for the same timeout
    // would fail here.
    expect(events).toMatchObject([{ status: 408, code: 'ECONNABORTED', message: 'tips.apiService.timeout' }])
    expect(JSON.stringify(events)).not.toContain('Bearer')
  })

  test('the session goes to the own server alone', async () => {
    const send = answering(200, {})
    await clientOf(send).get('a', { params: { q: 'a&b #1', none: undefined } })
    // This address begins with the same letters as the gateway but names another host. Comparing
    // by prefix alone would send the header there.
    await clientOf(send).get('http://here.test.evil.example/a')
    const [own, foreign] = send.mock.calls.map(([url, init]) => ({ url, headers: init?.headers }))
    expect(own).toEqual({ url: 'http://here.test/a?q=a%26b%20%231', headers: { Authorization: 'Bearer t' } })
    expect(foreign.headers).toEqual({})
  })

  test('slices are fetched together and joined in their order', async () => {
    const sizes: number[] = []
    const list = Array.from({ length: 101 }, (_, i) => i)
    const joined = await splitFetch(list, 50, async (slice) => {
      sizes.push(slice.length)
      // The delay is worked out as each slice starts: 4, 3 and 2 ms when all three start together.
      // The last slice then finishes first, so joining by time of arrival would give a wrong
      // order.
      await new Promise((resolve) => setTimeout(resolve, 5 - sizes.length))
      return slice
    })
    expect(sizes).toEqual([50, 50, 1])
    expect(joined).toEqual(list)
  })
})

describe('operations', () => {
  // Each request is built inside its test through a function, so an error while building fails
  // that one row and not the whole table.
  test.each([
    {
      of: 'a zip is an export of the drawing format',
      made: () => operations.exportDrawingDwgOrPdf({ drawingId: '3:a', type: 'zip' }),
      path: 'uie/api/v1.0/sdk/dwg/export/drawing/3%3Aa?type=zip&editor=true&userId=',
    },
    {
      of: 'the root folders of title blocks',
      made: () => operations.getArchPrimitiveFolder({ major: 'frame', isStd: false }),
      path: 'api/contentHub/v1.0/frame-folder?&isStd=false',
    },
    {
      of: 'folders of title blocks lie among the common ones',
      made: () => operations.getPrimitiveFoldersInFolder('f', 'frame'),
      path: 'api/contentHub/v1.0/primitiveFolder/f/folders',
    },
    {
      of: 'projects by identifier',
      // The key is the encoded form of ids[] and is repeated for each identifier; the colon within
      // an identifier is encoded too.
      made: () => operations.getProjectsByIds(['1:a', '1:b']),
      path: 'api/drawingHub/v1.0/project/batch?ids%5B%5D=1%3Aa&ids%5B%5D=1%3Ab',
    },
  ])('$of', ({ made, path }) => expect(made().path).toBe(path))

  test('a region has both corners or none', () => {
    // Only min is given, so the body carries no corner at all. toEqual treats keys with the value
    // undefined as absent.
    const { body } = operations.exportDrawingPdfRegion({ sessionId: '', drawingId: '3:a', min: { x: 1, y: 1 } })
    expect(body).toEqual({ regionArg: { template: 'A0', layout: undefined }, entityIds: undefined })
  })
})

describe('drawing files', () => {
  const bytes = (text: string) => new TextEncoder().encode(text)
  async function* inChunks(...chunks: Uint8Array[]) {
    yield* chunks
  }

  test('lines and letters may be cut anywhere', async () => {
    const long = 'x'.repeat(20_000)
    // Besides good records there are a line that isn't JSON, an empty line, a very long record and
    // a last record that ends in spaces without a line break. Only the records may come out, in
    // the order of the text.
    const text = bytes(
      `{"id":"4:a:1","n":"Küche 厨房"}\nno json\n\n{"id":"4:a:2"}\n{"id":"4:a:4","n":"${long}"}\n{"id":"4:a:3"}  `,
    )
    const expected = [{ id: '4:a:1', n: 'Küche 厨房' }, { id: '4:a:2' }, { id: '4:a:4', n: long }, { id: '4:a:3' }]
    // One byte per chunk cuts every letter that takes several bytes in UTF-8, such as ü with two
    // and 厨 with three.
    const cuts = Array.from(text, (byte) => Uint8Array.of(byte))
    // The cut at 30 falls inside a letter as well: 房 takes bytes 30 to 32 of the text, so the
    // first chunk ends with only the first of its three bytes.
    for (const chunks of [cuts, [text], [text.subarray(0, 30), text.subarray(30)]])
      expect(await convertStreamingDataWithFetchBody(inChunks(...chunks))).toEqual(expected)
    // A line break in the middle of a record leaves two lines, neither of which is JSON. Both are
    // reported to the callback, hence two calls, and the record after them is still read.
    const broken = bytes('{"id":"4:a:1"\n"n":1}\n{"id":"4:a:2"}\n')
    const leaveOut = vi.fn()
    const whole = convertStreamingDataWithFetchBody(inChunks(broken), undefined, undefined, leaveOut)
    expect(await whole).toEqual([{ id: '4:a:2' }])
    expect(leaveOut).toHaveBeenCalledTimes(2)
  })

  test('what changed since takes the place of old records', () => {
    const lines = ['{"id":"a"}', '{"id":"b"}', '{"id":"c"}']
    const partial = {
      b: { deleted: true },
      c: { rawString: '{"id":"c","new":1}' },
      d: { rawString: '{"id":"d"}' },
      e: { deleted: true },
    }
    // The untouched line comes back parsed, while changed and new records stay raw strings. The
    // record b is gone, d is added at the end, and deleting e, which was never there, has no
    // effect.
    expect(mergeDrawingPartialEntities(lines, partial)).toEqual([{ id: 'a' }, '{"id":"c","new":1}', '{"id":"d"}'])
  })

  test('content goes to its owner, and arcs turn to the sense that they have in memory', () => {
    const hash = 'a'.repeat(32)
    // The spy keeps the expected message out of the test output and counts it: one call for the
    // whole run, though two records are damaged.
    const named = vi.spyOn(console, 'error').mockImplementation(() => undefined)
    const info = analysisDrawingData([
      { id: `3:${hash}` },
      { id: `33:${hash}:1`, parent_id: `3:${hash}` },
      { id: `5:${hash}:2`, parent_id: `33:${hash}:1`, isSweep: true, cid: 'c1' },
      { id: `10:${hash}:3`, parent_id: 'gone', dataArray: [{ type: 'arc', isSweep: true }] },
      { id: `53:${hash}:4`, parent_id: `3:${hash}` },
      // Damaged ones are left out.
      { id: 5, parent_id: `3:${hash}` } as never,
      { id: `4:${hash}:5`, parent_id: [5] } as never,
    ])
    expect(named).toHaveBeenCalledOnce()
    named.mockRestore()
    // The sweep of the arc with its own record is turned from true to false, while the one inside
    // dataArray keeps its value. A record whose parent doesn't exist lands in the drawing itself
    // instead of being lost.
    expect(info?.drawing).toMatchObject({
      extracts: [{ nestedEntities: [{ id: `5:${hash}:2`, isSweep: false }] }],
      nestedEntities: [{ id: `10:${hash}:3`, dataArray: [{ isSweep: true }] }],
      textStyles: [{ id: `53:${hash}:4` }],
    })
    expect(info?.drawing.extracts[0].nestedEntities[0]).not.toHaveProperty('cid')
  })

  // The first answer has a good status but no record, the second a readable record but a bad
  // status. Checking only one of the two would let the other through.
  test.each([
    ['an error page', new Response('<p>Error</p>', { status: 200 })],
    ['a refusal', new Response('{"id":"3:a"}', { status: 500 })],
  ])('%s opens no empty drawing', async (_, response) => {
    const files = new DrawingFiles({ http: clientOf(async () => response) })
    await expect(files.getDrawingFromPartial({ drawingId: '3:a' })).rejects.toThrow()
  })
})

test('a lost socket opens again and says so', () => {
  vi.useFakeTimers()
  const made: WebSocket[] = []
  // Stands in for the WebSocket class and records each instance, so the test can call the handlers
  // that the manager sets. The readyState of 1 means open.
  class FakeSocket {
    readyState = 1
    constructor() {
      made.push(this as unknown as WebSocket)
    }
    close() {}
  }
  const manager = new SocketManager()
  const heard: unknown[] = []
  manager.events.opened.addEventListener(({ key }) => heard.push(`${key} opened`))
  manager.events.reopend.addEventListener(({ key, retry }) => heard.push(`${key} again after ${retry.count}`))
  const close = { code: 1006, reason: '', wasClean: false } as CloseEvent
  manager.add(
    { key: 'k', url: 'ws://x', WebSocket: FakeSocket as unknown as typeof WebSocket },
    { retry: { interval: 10, max: -1 } },
  )
  made[0].onopen?.({} as Event)
  // The first socket is lost after opening and the second before it ever opened. Each time the 10
  // ms of the retry interval pass and the next socket is made, so the third is made[2].
  for (const at of [0, 1]) {
    made[at].onclose?.(close)
    vi.advanceTimersByTime(10)
  }
  made[2].onopen?.({} as Event)
  // The count is 2 because no successful opening came between the two losses. A reopening is told
  // by its own event and not by a second opened.
  expect(heard).toEqual(['k opened', 'k again after 2'])
  manager.remove('k')
  vi.useRealTimers()
})
