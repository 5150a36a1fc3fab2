/*
 * Checks helpers of the comments on plain objects: what others drew becomes path data, texts and
 * files, a change is applied to the parts of an unsent comment, and a box is kept inside a
 * rectangle. Each result is compared as a whole value, so no page or editor has to exist.
 */
import { expect, test } from 'vitest'
import { drawnOf } from './drawn.ts'
import { changePreviews } from './previews.ts'
import { limitInRect } from './showPlace.ts'

const at = (x: number, y: number) => ({ x, y })

test('what others drew becomes paths near the origin; what is no drawing is left out', () => {
  // With the same far point as origin, path coordinates are written as small differences: 5e8 + 10
  // comes out as 10.
  const far = 5e8
  const arc = {
    type: 'arc',
    radius: 5,
    isLargeArc: false,
    isSweep: true,
    startPoint: at(far, 0),
    endPoint: at(far + 10, 0),
  }
  const line = { type: 'line', startPoint: at(far + 10, 0), endPoint: at(far + 10, 10) }
  // The null and the NaN point fail the point check, so two segments remain and only the first
  // writes an M. In the handDraw list the string opens a path and, being no plain colour, gives
  // white; points pair up as segment ends, the 7 is skipped, and the last point finds no partner
  // and is dropped.
  const { paths, texts, files } = drawnOf(
    [
      'a text',
      {
        type: 'drawCloudLine',
        line: { dataArray: [arc, line, null, { startPoint: at(0, Number.NaN) }], color: '#ff0000' },
      },
      { type: 'handDraw', info: ['url(#a)', at(far, 0), at(far, 1), at(far, 1), at(far + 2, 1), 7, at(far, 9)] },
      { type: 'textComment', text: { content: 'a\nb', pos: at(far, 3), fontSize: 2, color: 'red' } },
      { type: 'image', image: { path: 'a.png', pos: at(1, 2) } },
      { type: 'image', path: 'written in a panel.png' },
      { type: 'drawCloudLine', line: { dataArray: 'no list' } },
    ],
    at(far, 0),
  )
  // Clockwise from the left end of a chord is over it: in a picture whose y points upwards that is the way of sweep 0.
  expect(paths).toEqual([
    { d: 'M0 0A5 5 0 0 0 10 0L10 10', color: '#ff0000', width: 0 },
    { d: 'M0 0L0 1M0 1L2 1', color: 'white', width: 0 },
  ])
  expect(texts).toEqual([{ lines: ['a', 'b'], at: at(0, 3), size: 2, color: 'red' }])
  // A file keeps its drawing coordinates, unlike paths and texts. The second image has no position
  // under an image field, so it isn't placed.
  expect(files).toMatchObject([{ type: 'image', pos: at(1, 2) }])
})

test('parts of a comment come back where they were', () => {
  const [one, two, three] = [1, 2, 3].map((index) => ({ index, type: 'voice' as const }))
  const all = [one, two, three]
  const without = changePreviews(all, { operate: 'DELETE', data: [two] })
  expect(without).toEqual([one, three])
  // The part is appended and then sorted by index, which brings it back to the middle.
  expect(changePreviews(without, { operate: 'UNDO', subOperate: 'DELETE', data: [two] })).toEqual(all)
  expect(changePreviews(all, { operate: 'REDO', subOperate: 'CLEAR', data: all })).toEqual([])
  // CREATE is the one operation whose undoing takes parts away.
  expect(changePreviews(all, { operate: 'UNDO', subOperate: 'CREATE', data: [three] })).toEqual([one, two])
})

test('a window stays on the canvas', () => {
  const canvas = { left: 100, top: 50, width: 400, height: 300 }
  const put = (left: number, top: number, width = 200) => limitInRect({ left, top, width, height: 100 }, canvas)
  expect(put(200, 100)).toEqual(at(200, 100))
  // The padding of 8 counts at the far edges too: 100 + 400 - 8 - 200 = 292 and 50 + 300 - 8 - 100
  // = 242.
  expect(put(450, 340)).toEqual(at(292, 242))
  expect(put(0, 0)).toEqual(at(108, 58))
  // One that is too wide begins where it can be read.
  expect(put(0, 100, 900).x).toBe(108)
})
