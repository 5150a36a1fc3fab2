/*
 * Checks the symbol commands, and with them line patterns and clouds, mostly by driving a fake
 * editor with clicks, keys and typed text and then reading the entities of its drawing. The
 * geometry of section marks and legend rows is also tested directly, without a command. Each test
 * starts with a new editor that has small fonts and one symbol, so no drawing or undo history
 * passes from one test to the next. Coordinates are rounded where exact fractions do not matter.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import review from '#commands/review/feature.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import arrow from '../../objects/annotation/arrow/feature.ts'
import interView from '../../objects/annotation/interView/feature.ts'
import patterns from '../../objects/annotation/linePattern/feature.ts'
import shared from '../../shared/feature.ts'
import clouds from '../clouds/feature.ts'
import linePattern from '../patterns/feature.ts'
import { cutMarks } from './cutPoints.ts'
import feature from './feature.ts'
import { legendRows } from './legend.ts'

/** 100 wide and 200 high, about its origin. */
const SYMBOL = `s:1:${'0'.repeat(32)}`

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    ...[...dimensionFeatures, symbol, shared, arrow, interView, patterns],
    ...[feature, clouds, linePattern, review],
  ])
  editor.drawing.fontStore = tinyFonts()
  // The diagonal from (-50, -100) to (50, 100) gives the symbol its box of 100 by 200.
  const diagonal = { typeName: 'line', x1: -50, y1: -100, x2: 50, y2: 100 }
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, nestedEntities: [diagonal] })
})
const entities = () => editor.drawing.entities()
const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0. toEqual tells the two apart, and Math.round gives -0 for small
 * negative numbers.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

describe('section marks', () => {
  // Each row gives the length of the cut, the point looked towards, and then the expected tick,
  // arm and number at the first end. A point above the line gives positive heights and one below
  // gives negative ones. The arm is 1000 long but not longer than the cut: 700 in the last row,
  // still 1000 for 1500.
  test.each([
    ['far apart', 3000, p(1000, 500), [0, 600], [1000, 0], [0, 1000]],
    ['close together', 1500, p(1000, -500), [0, -600], [1000, 0], [0, -1000]],
    ['closer than an arm', 700, p(1000, -500), [0, -600], [700, 0], [0, -1000]],
  ])('%s look to the side of the pointer', (_, length, view, tick, arm, number) => {
    const { pointArray, numberTextPtArr } = cutMarks([p(0, 0), p(length, 0)], 0, 100, view)
    expect([pointArray[0][0], pointArray[0][2], numberTextPtArr[0]].map(round)).toEqual([tick, arm, number])
  })

  test('one with corners goes on until Enter; then it looks somewhere, and the next one begins', async () => {
    // Style 1 is the cut with corners, which takes points until Enter.
    await editor.triggerCmd('cutIndexSymbol', { params: { cutIndexStyle: 1 } })
    for (const [x, y] of [
      [0, 0],
      [500, 0],
      [500, 500],
      [900, 500],
    ])
      editor.click(x, y)
    editor.key('Enter')
    // After Enter a click no longer adds a corner but picks the side, so four points stay in the
    // result.
    editor.click(100, 800)
    const [{ attrs }] = entities()
    const { pointArray, numberStyleId } = attrs.customedProps
    // The middle of each triple is the clicked point itself; its neighbours are the ends of the
    // strokes drawn there.
    expect(pointArray.map((triple: Point[]) => round(triple[1]))).toEqual([
      [0, 0],
      [500, 0],
      [500, 500],
      [900, 500],
    ])
    // The outer strokes reach 600 towards the clicked side: from (0, 0) to (0, 600), and from
    // (900, 500) to (900, 1100). At the start this is the first point of the triple, at the end
    // the last.
    expect([round(pointArray[0][0]), round(pointArray[3][2])]).toEqual([
      [0, 600],
      [900, 1100],
    ])
    expect(editor.drawing.getTextStyleById(numberStyleId)?.attrs.name).toBe('_VCH_DIM')
    // The next round begins only after pending work is done, so the test waits before it looks for
    // the active command.
    await editor.settled()
    expect(editor.activeCmd).toBeDefined()
  })
})

test('a north arrow stands with its letter in one step', async () => {
  await editor.triggerCmd('drawNorthThumb', { params: { text: 'N' } })
  editor.click(500, 500)
  // The second click lies to the right of the first, hence a rotation of 0.
  editor.click(900, 500)
  const [arrow] = entities()
  expect(arrow.attrs.customedProps).toMatchObject({ rotate: 0, text: 'N' })
  expect(arrow.childEntities().map(({ attrs }) => [round(attrs.position), attrs.delta])).toEqual([
    [[500 + 17 * editor.systemSetting.globalScale, 500], '[{"insert":"N"}]'],
  ])
  // A single undo must remove the arrow together with its letter.
  await editor.undo()
  expect(entities()).toEqual([])
})

test('symbols of a legend fill their rows, and the texts stand beside them', () => {
  // The row allows a factor of 1000 / 200 = 5 by height and 2000 / 100 = 20 by width. The smaller
  // one times 0.8 gives the scale of 4. The symbol is centered in a cell 2000 wide, at (1000,
  // -500), and the text begins at 2.5 rows, which is 2500.
  const look = { rowHeight: 1000, textHeight: 3, drawingRatio: 100, textStyleId: '', angle: 0 }
  const box = { minX: -50, minY: -100, maxX: 50, maxY: 100 }
  const rows = legendRows([{ id: SYMBOL, description: 'Door' }], () => box, p(0, 0), look)
  expect(rows).toMatchObject([
    { symbolId: SYMBOL, sx: 4, position: p(1000, -500) },
    { customedProps: { content: 'Door' }, position: p(2500, -500) },
  ])
})

describe('a pattern', () => {
  const begin = () => editor.triggerCmd('linePattern', { params: { symbolId: SYMBOL, patternWidth: 200 } })
  // Gives the number of sections in each stored pattern, so [1, 2] means two patterns, the second
  // with two sections.
  const paths = () => entities().map(({ attrs }) => attrs.customedProps.dataArray.length)

  test('is stored with Enter, and the next one begins; Esc keeps what is drawn, a round section without end is dropped', async () => {
    await begin()
    editor.click(0, 0)
    editor.click(500, 0)
    editor.key('Enter')
    expect(paths()).toEqual([1])
    editor.click(0, 300)
    editor.click(500, 300)
    editor.click(500, 600)
    // "a" switches to a round section. The next click gives its end, but the point on it never
    // comes, so Esc drops this section and keeps the two straight ones before it.
    editor.inputViewController.type('a')
    editor.click(700, 700)
    editor.key('Escape')
    expect(paths()).toEqual([1, 2])
    expect(editor.activeCmd).toBeUndefined()
    // Each pattern is a step of its own, so one undo leaves the first in place.
    await editor.undo()
    expect(paths()).toEqual([1])
  })

  test('has round sections, each by its end and then a point on it; the next one goes on from the end', async () => {
    await begin()
    editor.click(0, 0)
    editor.inputViewController.type('a')
    editor.click(200, 0)
    // The end (200, 0) came first, and this is the point on the arc. Together with the start (0,
    // 0) they lie on a circle about (100, 0) with radius 100.
    editor.click(100, 100)
    // After a round section the pattern goes on straight, from the end of the arc and not from the
    // last click.
    editor.click(500, 0)
    editor.key('Enter')
    const [arc, line] = entities()[0].attrs.customedProps.dataArray
    expect(arc).toMatchObject({ type: 'arc', endPoint: p(200, 0), radius: expect.closeTo(100) })
    expect(line).toMatchObject({ type: 'line', startPoint: p(200, 0), endPoint: p(500, 0) })
    editor.key('Escape')
  })

  test('is as high as two clicks say, in whole units', async () => {
    await begin()
    editor.inputViewController.type('l')
    editor.click(0, 0)
    // The distance is the root of 300² + 400.4², about 500.3, and is stored as 500.
    editor.click(300, 400.4)
    expect(editor.activeCmd.jig.params.patternWidth).toBe(500)
    editor.key('Escape')
    // The clicks for measuring must not leave a pattern behind.
    expect(entities()).toEqual([])
  })
})

describe('a cloud', () => {
  test('surrounds its rectangle on a layer of its own', async () => {
    await editor.triggerCmd('drawCloudLine', { params: { arcLength: 1 } })
    editor.click(100, 100)
    editor.click(900, 500)
    const [cloud] = entities()
    expect([cloud.typeName, cloud.layer?.attrs.name]).toEqual(['polylinePlus', 'VCH_CLOUD'])
    const { minX, maxX, minY, maxY } = cloud.bbox()
    // The arcs bulge outwards, so the box of the cloud is larger than the clicked rectangle on
    // each side.
    expect([minX < 100, maxX > 900, minY < 100, maxY > 500]).toEqual([true, true, true, true])
  })

  test('along a free way is closed by Enter; for whoever asked for it nothing is stored', async () => {
    const taken: unknown[] = []
    // With this callback the result goes to the caller, and the drawing has to stay empty.
    const externalUI = { onEnd: (data: unknown) => taken.push(data) }
    await editor.triggerCmd('drawCloudLine', { externalUI, params: { mode: 'FreeDraw', arcLength: 1 } })
    editor.click(100, 100)
    // The free way follows moves of the pointer, without further clicks. It stops at (100, 800),
    // short of its start, so the closing comes from Enter.
    for (const [x, y] of [
      [800, 100],
      [800, 800],
      [100, 800],
    ])
      editor.move(x, y)
    editor.key('Enter')
    expect(taken).toMatchObject([{ attrs: { closed: true } }])
    expect(entities()).toEqual([])
  })

  test('becomes a comment of whoever may only read', async () => {
    Object.assign(editor.drawing, { mode: DrawingMode.read })
    await editor.triggerCmd('drawCloudLine')
    // The other command takes over some time after the first is triggered, so the name is polled.
    await expect.poll(() => editor.activeCmd?.attrs.cmdName).toBe('PadAnnotationsCmd')
  })
})

test('a wind rose gets the scale that is typed for it, and none of 0', async () => {
  await editor.triggerCmd('roseDiagram', { params: { symbolId: SYMBOL } })
  // "x" works at once as the keyword for the scale, while the numbers need Enter. The 0 is refused
  // and the typing goes on, so the 2 that follows is still read as a scale and the click
  // afterwards places the rose.
  for (const typed of ['x', '0', '2']) {
    editor.inputViewController.type(typed)
    if (typed !== 'x') editor.key('Enter')
  }
  editor.click(500, 500)
  expect(entities().map(({ attrs: { sx, sy } }) => [sx, sy])).toEqual([[2, 2]])
})
