/*
 * Runs the text commands in a fake editor that is built anew for each test: counting copies on,
 * putting texts back, merging and placing them. Most tests store entities directly, trigger a
 * command, feed it clicks and keys as a user would, and then read the entities of the drawing. The
 * order of the input matters, since each click or key answers the stage at which the command
 * stands. Undo is used to show that what a command did was one step.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import interView from '../../objects/annotation/interView/feature.ts'
import titles from '../../objects/annotation/graph/feature.ts'
import type { DbGraphDimension } from '../../objects/annotation/graph/graphDimension.ts'
import shared from '../../shared/feature.ts'
import type { DbArchText } from '../../shared/texts/archText.ts'
import { countOn } from './counting/counting.ts'
import feature from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, interView, titles, feature])
  editor.drawing.fontStore = tinyFonts()
})
const entities = () => editor.drawing.entities()
/**
 * The cast is not checked, so this serves only while everything in the drawing has a content in
 * its customedProps.
 */
const contents = () => (entities() as DbArchText[]).map((text) => text.customedProps.content)
const round = ({ x, y }: { x: number; y: number }) => [Math.round(x), Math.round(y)]

/** Each letter is 0.5 × its height wide in this font, and 100 high. */
let count = 0
/**
 * Stores a text without running a command. The height is fontSize 1 × drawingRatio 100, so "A-09"
 * is four letters of 50, or 200 wide. The counter is not set back between tests, which keeps the
 * indexes distinct within each.
 */
const write = (content: string, x: number, y: number, props: object = {}): DbEntity =>
  editor.store('archText', ++count, {
    position: { x, y },
    customedProps: { content, fontSize: 1, drawingRatio: 100, verticalMode: 1, fontFamily: 'tiny', ...props },
  })

// Leading zeros keep their width, numbers stop at zero instead of going below it, and 99 grows a
// digit. Letters and Chinese digits go round at their ends.
test.each([
  ['007', 1, '008'],
  ['003', -5, '000'],
  ['99', 1, '100'],
  ['Z', 1, 'A'],
  ['a', -1, 'z'],
  ['九', 1, '零'],
])('%s counts on by %d to %s', (token, step, next) => {
  expect(countOn(token, step)).toBe(next)
})

describe('counting on', () => {
  // The place of this click matters beyond choosing the text: the part of the content under it is
  // what counts on.
  const pick = async (x: number, y: number, params = {}) => {
    await editor.triggerCmd('dzText', { params })
    editor.click(x, y)
  }

  test('copies follow each other; Enter makes one step of them, and what hangs on the pointer is dropped', async () => {
    write('A-09', 100, 100)
    const box = entities()[0].bbox()
    // Five short of the right edge lies on the last digit, so 09 is counted and the A stays.
    await pick(box.maxX - 5, 130)
    // The first click is the base point, the other two each leave a copy moved by their distance
    // from it: 200 and 400 up.
    for (const [x, y] of [
      [100, 100],
      [100, 300],
      [100, 500],
    ])
      editor.click(x, y)
    // A third copy now hangs on the pointer; Enter must end the command without storing it.
    editor.move(100, 700)
    editor.key('Enter')
    expect(contents()).toEqual(['A-09', 'A-10', 'A-11'])
    expect(entities().map(({ attrs }) => round(attrs.position))).toEqual([
      [100, 100],
      [100, 300],
      [100, 500],
    ])
    // A single undo takes both copies away, though they were placed by two clicks.
    await editor.undo()
    expect(contents()).toEqual(['A-09'])
  })

  test('a row is laid out at once, Ctrl counts down, and a colleague may erase the text meanwhile', async () => {
    const text = write('5', 100, 100)
    await pick(110, 130, { selectedOption: 'array', count: 3 })
    const { drawing, drawingView: view } = editor
    // The source is erased after it was picked but before anything is placed, so the copies must
    // not depend on it still being in the drawing.
    await commitChanges({ drawing, view }, 'destroy', [text], (transaction) => transaction.destroyEntity(text))
    editor.click(100, 100)
    editor.activeCmd.jig.onCtrl(false)
    // Base point and this click are 50 apart, which becomes the step of the row: 150, 200 and 250.
    // Counting down from 5 gives 4, 3 and 2.
    editor.click(150, 100)
    expect(contents()).toEqual(['4', '3', '2'])
    expect(entities().map(({ attrs }) => attrs.position.x)).toEqual([150, 200, 250])
  })

  test('a letter in a circle stays in it; where nothing counts on the command ends', async () => {
    write('^C1^C-x', 100, 100)
    // 50 to the right of the left edge falls on the circled 1, so the marks around it must survive
    // the change to 2.
    const { minX } = entities()[0].bbox()
    await pick(minX + 50, 150)
    editor.click(0, 0)
    editor.click(0, 300)
    // Cancelling drops only what still hangs on the pointer; the copy already clicked stays.
    editor.cancelCmd()
    expect(contents()).toEqual(['^C1^C-x', '^C2^C-x'])
    // A lone hyphen has nothing to count, so picking it leaves no active command.
    write('-', 600, 600)
    await pick(610, 630)
    expect(editor.activeCmd).toBeUndefined()
  })
})

test('marks count on with all that belongs to them', async () => {
  const { drawing, drawingView: view } = editor
  await commitChanges({ drawing, view }, 'graphDimension', [], (transaction) => {
    transaction.newEntity('graphDimension', {
      ...{
        parent_id: drawing.id,
        position: { x: 100, y: 500 },
        drawingRatio: 100,
        scaleVisible: true,
        type: 'national',
      },
      ...{ graphText: '2F', graphHeight: 1, scaleText: '1:100', scaleHeight: 1 },
    })
  })
  const [mark] = entities() as DbGraphDimension[]
  const [title] = mark.getMultiTexts()
  // The title is found by its own text area, as the mark also holds the scale text. Ten to the
  // right of its left middle lies on the figure of 2F.
  const [x, y] = round(title.getTextAreaAroundPoints().leftMiddle)
  await editor.triggerCmd('dzText')
  editor.click(x + 10, y)
  editor.click(0, 0)
  editor.click(0, 200)
  editor.key('Enter')
  const [, copy] = entities() as DbGraphDimension[]
  // The move of 200 up takes the position from 500 to 700. Only the picked title counts on; the
  // scale text is copied as it was.
  expect(copy.attrs).toMatchObject({ graphText: '3F', scaleText: '1:100', position: { x: 100, y: 700 } })
  expect(copy.getArchTexts().map((text) => text.customedProps.content)).toEqual(['3F', '1:100'])
})

test('numbers of a section mark go back to where they belong', async () => {
  const at = (x: number, y: number) => ({ x, y })
  const pointArray = [
    [at(100, 700), at(100, 100), at(400, 100)],
    [at(800, 700), at(800, 100), at(500, 100)],
  ]
  // Both numbers start far from their lines. Afterwards each stands 10 above the middle point of
  // its own line, so (100, 100) gives (100, 110).
  const customedProps = { pointArray, numberTextPtArr: [at(0, 0), at(9, 9)], drawingRatio: 1 }
  const mark = editor.store('cutIndexSymbol', 1, { position: at(0, 0), customedProps })
  await editor.triggerCmd('textReset')
  // Selected only after the command has started, so that Enter confirms the selection for its
  // question.
  editor.drawing.selectSet.addEntities([mark])
  editor.key('Enter')
  expect(mark.attrs.customedProps.numberTextPtArr.map(round)).toEqual([
    [100, 110],
    [800, 110],
  ])
})

describe('merging', () => {
  // Enter ends the selection, then the typed letter picks the mode: d for one line, m for stacked
  // lines. Each test finishes the command itself.
  const merge = async (mode: string) => {
    await editor.triggerCmd('textMerge')
    editor.drawing.selectSet.addEntities(entities())
    editor.key('Enter')
    editor.inputViewController.type(mode)
  }

  test('one line reads as the texts did, and takes the place of the first', async () => {
    // Written out of reading order and 5 higher than its neighbour, which must still count as the
    // same line. A space goes between the two Latin words but none before the Chinese character.
    write('south', 400, 205)
    write('Room', 100, 200)
    write('门', 100, 50)
    await merge('d')
    editor.key('Enter')
    expect(contents()).toEqual(['Room south门'])
    expect(round(entities()[0].attrs.position)).toEqual([100, 200])
    await editor.undo()
    expect(contents()).toHaveLength(3)
  })

  // The lines lie 200 − 50 = 150 apart and the letters are 100 high, hence the factor 1.5.
  test('stacked lines go where the pointer shows them, 150 apart', async () => {
    write('1', 100, 200)
    write('2', 100, 50)
    await merge('m')
    editor.click(500, 500)
    const [text] = entities() as DbArchText[]
    expect(text.customedProps).toMatchObject({ content: '1\n2', lineSpacingFactor: 1.5 })
    const { minY, maxY } = text.bbox()
    expect([minY, maxY].map(Math.round)).toEqual([250, 600])
  })
})

test('texts are placed as high as the output scale says, on the layer of the discipline', async () => {
  await editor.triggerCmd('archSingleRowText', { subType: 'wsd', params: { textContent: 'H^L2^LO', textHeight: 5 } })
  editor.click(300, 300)
  const [text] = entities() as DbArchText[]
  expect(text.layer?.attrs.name).toBe('VWT_TEXT')
  // The height on paper is stored unscaled as fontSize; the scale is kept beside it as
  // drawingRatio.
  expect(text.customedProps).toMatchObject({ fontSize: 5, drawingRatio: editor.systemSetting.globalScale })
  // The marks around the 2 become a run of their own, so they no longer show up in the inserted
  // strings.
  const runs = JSON.parse(text.getTextModel().attrs.delta)
  expect(runs.map(({ insert }: { insert: string }) => insert)).toEqual(['H', '2', 'O'])
  // Writing it anew where it stands keeps the lowered letter.
  expect(text.getAttrsAfterChangingText(text.getEditTexts()[0].attrs).customedProps.content).toBe('H^L2^LO')
})
