/*
 * Tests the reading of service events, a whole run of checks against a fake port, and the placing
 * of findings. None of them needs a drawing or a server: the port, the notifier and the test for
 * free space are plain functions.
 */
import { formatMessage } from '#common/program/messages.ts'
import { expect, test, vi } from 'vitest'
import type { Bbox } from '#geometry/base/types.ts'
import { setNotifier } from '#common/program/notify.ts'
import { CheckRun } from './checkRun.ts'
import { placeFinding } from './findings.ts'
import { extractJsonFromSSE } from './service.ts'

const event = 'event: answer\ndata: [1, 2]'
const results = [{ event: 'answer', data: [1, 2] }]

// Data count as complete once a line break follows them. Without one the event stays in the buffer
// whole, name included, so that the next piece can be added to it. Data that can't be parsed are
// kept as text.
test.each<[string, string, ReturnType<typeof extractJsonFromSSE>]>([
  ['a whole event', `${event}\n\n`, { results, remainingBuffer: '' }],
  ['one that ends the piece', `${event}\n`, { results, remainingBuffer: '' }],
  ['one that is cut in its data', event, { results: [], remainingBuffer: event }],
  ['one that is cut after its name', `${event}\n\nevent: next\n`, { results, remainingBuffer: 'event: next\n' }],
  [
    'data that are no JSON',
    'event: answer\r\ndata: [DONE]\r\n\r\n',
    { results: [{ event: 'answer', data: '[DONE]' }], remainingBuffer: '' },
  ],
])('events from the service: %s', (_name, piece, expected) => {
  expect(extractJsonFromSSE(piece)).toEqual(expected)
})

const rule = (prompt: string) => ({ prompt, point: { x: 0, y: 0 }, ruleType: '' })
const form = { type: '公共建筑', archType: '多层', fireLevel: '二级' }

const finding = (prompt: string) => formatMessage('arch.check.finding', { prompt, reason: 'Too far', source: 'Code 1' })

test('findings follow each other, and stay when the service fails', async () => {
  const tell = vi.fn()
  const restore = setNotifier({ tell, ask: async () => undefined })
  const boxes = [1, 2].map((minX) => ({ minX, minY: 0, maxX: 9, maxY: 9 }))
  // The mock records a call before it runs the implementation, so the first call sees a length of
  // 1 and returns `boxes[0]`.
  const createDrawLine = vi.fn(
    (_text: string, _point: object, _previous?: object) => boxes[createDrawLine.mock.calls.length - 1],
  )
  const clearSelect = vi.fn()
  const bad = { isPass: false, reason: 'Too far', source: 'Code 1' }
  // Three answers for four rules: the fourth call finds none left and throws, as a failing service
  // would.
  const answers = [bad, { isPass: true, reason: '', source: '' }, bad]
  const checkRules = vi.fn(async (_message: string) => {
    const answer = answers.shift()
    if (!answer) throw new Error('cut off')
    return answer
  })
  const items = ['a', 'b', 'c', 'd'].map(rule)
  const run = new CheckRun({ identifyObject: () => [{ items, name: '' }], checkRules, createDrawLine, clearSelect })
  await run.check(form)
  // Put back before the expectations, so that a failing one doesn't leave the fake notifier in
  // place.
  restore()
  expect(checkRules.mock.calls[0][0]).toBe('\n    工程类别：公共建筑，建筑类型:多层，耐火等级：二级\n    a')
  // 'b' passes and draws nothing, so the finding before 'c' is that of 'a'.
  expect(createDrawLine.mock.calls.map(([text, , previous]) => [text, previous])).toEqual([
    [finding('a'), undefined],
    [finding('c'), boxes[0]],
  ])
  // Three of four rules were answered, which makes 3 / 4 * 100 = 75, while the index already
  // stands at the fourth rule.
  const { failRules, progress, isRunning, currentValidatingIndex } = run.state
  expect([failRules.length, progress, isRunning, currentValidatingIndex]).toEqual([2, 75, false, 3])
  // The selection is cleared only when a run gets to its end.
  expect(clearSelect).not.toHaveBeenCalled()
  expect(tell.mock.calls).toEqual([['arch.check.noAnswer', {}, 'error']])
})

test('findings stand where they cover nothing, else above each other', () => {
  // A box of 100 by 20 whose origin isn't its corner; just its size matters for the placing.
  const own = { minX: -5, minY: -10, maxX: 95, maxY: 10 }
  const place = (taken: Bbox[], isEmpty: (box: Bbox) => boolean) =>
    placeFinding({ x: 0, y: 0 }, own, 10, taken, isEmpty)
  // Only what lies left of the point is free, and there the first finding stands already.
  const isLeft = ({ maxX }: Bbox) => maxX <= 0
  // Up to the left is the first side with maxX <= 0: minX is 0 - 10 - 100 = -110. The second
  // finding can't stand level with the point, as its top at 10 would touch the first, and goes
  // below.
  const first = place([], isLeft)
  expect([first, place([first], isLeft)]).toEqual([
    { minX: -110, minY: 10, maxX: -10, maxY: 30 },
    { minX: -110, minY: -30, maxY: -10, maxX: -10 },
  ])
  // Nothing is free, so all rings fail and each finding goes half a gap above the one in its way:
  // 30 + 5 = 35, then 55 + 5 = 60.
  const stacked: Bbox[] = []
  for (let i = 0; i < 3; i++) stacked.push(place(stacked, () => false))
  expect(stacked.map(({ minY, maxY }) => [minY, maxY])).toEqual([
    [10, 30],
    [35, 55],
    [60, 80],
  ])
})
