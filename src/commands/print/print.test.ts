/*
 * Checks printing from the picking of a window to the name of the file. A fake editor runs the
 * print command on clicks, typed text and keys, and the mocks `onEnd` and `onEsc` take the place
 * of the interface that hears the outcome. The later tests run no command: they call the functions
 * for content, sheets, papers and names directly, with numbers that can be checked by hand. Editor
 * and mocks are fresh for each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import blockClasses from '#database/entities/block/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import viewportClass from '#database/entities/viewport/feature.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import coreClasses from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import rectClass from '#database/entities/rect/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { contentWithin } from './content.ts'
import print from './feature.ts'
import { roomyPaper, sheetOf } from './papers.ts'
import { pdfName } from './pdfName.ts'
import type { PrintResult } from './printWindow.ts'

let editor: FakeEditor
const onEnd = vi.fn<(result?: PrintResult) => void>()
const onEsc = vi.fn()

beforeEach(() => {
  editor = new FakeEditor([
    coreClasses,
    lineClass,
    rectClass,
    polygonClass,
    blockClasses,
    viewportClass,
    { ...print, mount: undefined },
  ])
  // The mocks outlive a test, and the window test reads the first recorded call, which would
  // otherwise be one of an earlier test.
  onEnd.mockReset()
  onEsc.mockReset()
})

/**
 * An empty window still counts as one: the jig cancels only where `windowSize` or `polygonPts` is
 * absent, and with no points it draws no outline.
 */
const none = { windowSize: { x: 0, y: 0, width: 0, height: 0 }, polygonPts: [] as Point[] }
const start = (attrs: object = none) => editor.triggerCmd('print', { ...attrs, externalUI: { onEnd, onEsc } })

test.each<{ of: string; steps: (string | [number, number])[]; window: number[] }>([
  {
    of: 'two corners',
    steps: [
      [100, 100],
      [300, 200],
    ],
    window: [100, 200, 200, 100],
  },
  {
    of: 'a corner and how far the other lies from it',
    steps: [[100, 100], '200,100'],
    window: [100, 200, 200, 100],
  },
  {
    of: 'a typed size, to the side of the pointer',
    steps: [[100, 100], 'd', '50', '30', [20, 400]],
    window: [50, 130, 50, 30],
  },
])('a window by $of', async ({ steps, window }) => {
  // The size case goes up and to the left: from (100, 100) the pointer at (20, 400) turns 50 by 30
  // into the corner (50, 130), which is the upper left one of the window.
  await start()
  for (const step of steps) {
    if (typeof step === 'string') editor.type(step)
    else editor.click(...step)
  }
  const { windowSize, polygonPts } = onEnd.mock.calls[0][0] as PrintResult
  const [x, y, width, height] = window
  expect(windowSize).toEqual({ x, y, width, height })
  // The third corner is the lower right one. Since y is the upper edge, the height is taken off:
  // two corners give (300, 200 - 100).
  expect(polygonPts[2]).toEqual({ x: x + width, y: y - height })
  expect(editor.previews.size).toBe(0)
})

test('without a window it ends at once, and giving up brings no result', async () => {
  await start({})
  expect(editor.activeCmd).toBeUndefined()
  await start()
  editor.type('u')
  expect(editor.activeCmd).toBeUndefined()
  // An end without a result may be reported too, so only calls that carry one are counted.
  expect(onEnd.mock.calls.filter(([result]) => result)).toEqual([])
  await start()
  editor.key('Escape')
  expect(onEsc).toHaveBeenCalledOnce()
})

test('a sheet shows its objects and, through its windows, the model', () => {
  const { drawing } = editor
  drawing.layerMap.set('2:d:7', drawing.createNormalEntity<DbLayer>('layer', { id: '2:d:7', name: 'Plan' }))
  const make = (typeName: string, attrs: object) =>
    drawing.createPreviewEntity(typeName, { ...attrs, layerId: '2:d:7' })
  const line = (x: number) => make('line', { x1: x, y1: 0, x2: x + 10, y2: 0 })
  const titleBlock = make('blockReference', { position: { x: 0, y: 0 } })
  const frame = { center: { x: 50, y: 50 }, width: 40, height: 40, innerCenter: { x: 5, y: 0 }, customScale: 1 }
  const viewport = make('viewport', { ...frame, show: true })
  vi.spyOn(viewport as DbViewport, 'isLinkModelView').mockReturnValue(true)
  vi.spyOn(viewport as DbViewport, 'getTessellationPoints').mockReturnValue([
    { x: 30, y: 30 },
    { x: 70, y: 70 },
  ])
  // The viewport is 40 wide at scale 1 around x = 5 and so shows x from -15 to 25: the line from 0
  // to 10 is seen, the one from 1000 is not.
  const [near, far] = [line(0), line(1000)]
  const model = () => [near, far]
  const sheet = { activeLayout: { entities: () => [titleBlock, viewport] }, entities: model, searchEntities: model }
  const { copies, windows } = contentWithin(sheet as unknown as DbDrawing)
  expect(copies).toEqual([titleBlock])
  expect(windows?.map((window) => window.copies)).toEqual([[near]])
})

test('sheets lie as they are wanted, with what a printer leaves empty', () => {
  expect(sheetOf('A3', true)).toEqual({ width: 420, height: 297, margin: { x: 5, y: 17 } })
  expect(sheetOf('A4 full', false)).toEqual({ width: 210, height: 297, margin: { x: 0, y: 0 } })
  // 841 * 1.5 is 1261.5, which is rounded to 1262.
  expect(sheetOf('A1+1/2', true)).toMatchObject({ width: 1262, height: 594 })
  expect(sheetOf('unknown', true)).toMatchObject({ width: 420, height: 297 })
})

test('a sheet without a title block is printed on the smallest paper that has room for it', () => {
  expect(roomyPaper(277, 190)).toBe('A4 full')
  // The short side decides: 215 is more than the 210 of A4, though 277 would fit along it. In the
  // last case 900 exceeds even the 841 of A0.
  expect(roomyPaper(215, 277)).toBe('A3 full')
  expect(roomyPaper(900, 1000)).toBeUndefined()
})

// In "../a:b" the slash and the colon become blanks, then the leading dots and blanks go. Where
// nothing is left, "drawing" is the name.
test.each([
  { typed: 'Plan 1', file: 'Plan 1.pdf' },
  { typed: ' Plan.PDF ', file: 'Plan.pdf' },
  { typed: '../a:b', file: 'a b.pdf' },
  { typed: ' .. ', file: 'drawing.pdf' },
])('a file that is called "$typed" is $file', ({ typed, file }) => {
  expect(pdfName(typed)).toBe(file)
})
