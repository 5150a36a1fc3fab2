/*
 * Tests the steps between asking for a drawing and building its objects: collecting symbol ids,
 * merging an offline copy, reading the records and sharing pending questions. Network calls,
 * feature switches and the class registry are replaced by small fakes, and the offline copy lives
 * in a memory store. Each test makes its own fakes, so none depends on another having run.
 */
import { expect, test, vi } from 'vitest'
import { memoryStore } from '#common/page/storage.ts'
import type { RecordsListener } from '#database/api/drawingFile.ts'
import { DrawingLoader } from './drawingLoader.ts'
import { mergeLocalDrawing } from './offlineCopy.ts'
import { PendingAnswers } from './pendingAnswers.ts'
import { getSymbolIds } from './symbolIds.ts'

const hash = (digit: string) => digit.repeat(32)
/**
 * Code 1 gives an ordinary symbol and 25 one that counts as a title block, which the expected
 * order below relies on.
 */
const symbol = (digit: string, code = 1) => `s:${code}:${hash(digit)}`

test('finds every library symbol that a drawing record uses, once', () => {
  const asked: string[] = []
  const ids = getSymbolIds(
    {
      blockReferences: [{ symbolId: symbol('a') }, { symbolId: symbol('f', 25) }, { symbolId: 'no symbol' }],
      extracts: [{ graphics: { blockReferences: [{ symbolId: symbol('b') }] }, nestedEntities: [] }],
      layouts: [{ blockReferences: [{ symbolId: symbol('a') }] }],
      nestedEntities: [
        { id: `23:${hash('1')}:4`, cells: [[{ contents: [{ extractId: symbol('c') }, { extractId: '33:x:1' }] }]] },
        // Damaged ones hide nothing of what follows.
        ...['no list', [null], [[null, 7]]].map((cells) => ({ id: `23:${hash('1')}:8`, cells })),
        { id: `41:${hash('1')}:5`, dataArray: [{ typeName: 'blockReference', attrs: { symbolId: symbol('d') } }] },
        { id: `40:${hash('1')}:6`, customedProps: { symbolId: 'of any form' } },
        { id: `39:${hash('1')}:7`, nestedEntities: [{ symbolId: symbol('e') }] },
      ],
    },
    ({ type, idSet }) => {
      asked.push(type)
      if (type === 'drawing') idSet.add('added by a plug-in')
    },
  )
  // The order matters. The title block f comes first although a stands before it in the record.
  // The plug-in's id follows b because the layout is searched, and announced as a drawing, before
  // the nested entities of the drawing itself.
  expect(ids).toEqual([
    symbol('f', 25),
    symbol('a'),
    symbol('b'),
    'added by a plug-in',
    symbol('c'),
    symbol('d'),
    'of any form',
    symbol('e'),
  ])
  // Once for the layout, which goes through the same function, and once for the drawing.
  expect(asked.filter((type) => type === 'drawing')).toHaveLength(2)
})

test('an offline copy is merged again at every opening without doubling anything', async () => {
  const store = memoryStore()
  const key = 'offline-drawing:3:x'
  const copy = { id: '3:x', name: 'old name', last_update: '2020', lines: [{ id: '4:x:2' }], remarks: 'kept', arcs: [] }
  await store.set(key, copy)
  const opened = { drawing: { id: '3:x', name: 'new name', lines: [{ id: '4:x:1' }] } }
  await mergeLocalDrawing(opened, store)
  // The name stays the opened one, the empty arcs are left out, remarks are taken over, and the
  // line with the unknown id is appended.
  expect(opened.drawing).toEqual({
    id: '3:x',
    name: 'new name',
    lines: [{ id: '4:x:1' }, { id: '4:x:2' }],
    remarks: 'kept',
  })
  await mergeLocalDrawing(opened, store)
  expect(opened.drawing.lines).toHaveLength(2)
  const kept = await store.get<{ last_update: string }>(key)
  // Merging stamps the stored copy with the present time in place of 2020, which keeps a copy that
  // is still in use from being cleaned away.
  expect(Date.parse(kept?.last_update ?? '')).toBeGreaterThan(Date.parse('2025'))
})

// With initLoad on, the listener hears nothing until the result is there, except for a version,
// which is streamed regardless and asked for by its own id.
test.each([
  { of: 'as it comes in', asked: '3:x', isSeenEarly: true },
  { of: 'in one go', initLoad: true, asked: '3:x', isSeenEarly: false },
  { of: 'as a version, whatever is switched on', initLoad: true, version: '3:v', asked: '3:v', isSeenEarly: true },
])('a drawing is read $of', async ({ initLoad = false, version, asked, isSeenEarly }) => {
  const getDrawingFromPartial = vi.fn(async ({ onRecords }: { onRecords: RecordsListener; drawingId: string }) => {
    // The door stands inside an array whose data is still a JSON string, so finding it proves that
    // such strings are searched too.
    await onRecords([{ customType: 'wall' }, { dataArray: '[{"attrs":{"sub_type":"door"}}]' }])
    return { drawing: { id: asked, matrices: { a: '[1]' } } }
  })
  const api = { files: { getDrawingFromPartial }, http: { call: async () => undefined } }
  const features = { isOpened: (key: string) => initLoad && key === 'initLoad' }
  const need = vi.fn()
  const loader = new DrawingLoader({ api, features, classes: { need } } as never)
  const onRecords = vi.fn()
  // The server keeps no moves beside this one: those in its record hold.
  expect(await loader.getDrawingInfoById('3:x', version, onRecords)).toEqual({
    drawing: { id: asked },
    entityMatrixMap: { a: '[1]' },
  })
  expect(getDrawingFromPartial.mock.calls.map(([{ drawingId }]) => drawingId)).toEqual([asked])
  expect(onRecords).toHaveBeenCalledTimes(isSeenEarly ? 1 : 0)
  // Objects of disciplines find their classes, however deep they stand.
  expect(need).toHaveBeenLastCalledWith(new Set(['wall', 'door']))
})

test('only a question that is on its way is shared, and a failure is not remembered', async () => {
  const answers = new PendingAnswers<number>()
  const ask = vi.fn(async () => {
    // The mock counts a call before running it, so the first question fails and later ones answer
    // with their number.
    if (ask.mock.calls.length === 1) throw new Error('no answer')
    return ask.mock.calls.length
  })
  // Both are asked before the first settles, so they share one call and one failure.
  const first = [answers.ask('a', ask), answers.ask('a', ask)]
  for (const answer of first) await expect(answer).rejects.toThrow('no answer')
  // Each is awaited before the next is asked. A remembered failure would reject here, a remembered
  // answer would give 2 twice, and a second call above would shift the numbers to 3 and 4.
  expect([await answers.ask('a', ask), await answers.ask('a', ask)]).toEqual([2, 3])
})
