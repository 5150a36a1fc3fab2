/*
 * Runs find and replace in a fake editor on rich texts, a table cell, a leader and a single line,
 * and checks the contents, the stored batches and undo. Most tests type the answers in the order
 * in which the command asks: the text to find, the replacement, then what to do with each hit. One
 * works through a panel instead, and the last cases test the replacing of runs alone, without an
 * editor.
 */
import { expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import annotationClass from '#database/entities/annotation/feature.ts'
import blockClasses from '#database/entities/block/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import mleaderClasses from '#database/entities/mleader/feature.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import tableClasses from '#database/entities/table/feature.ts'
import { DbTable } from '#database/entities/table/table.ts'
import textClasses from '#database/entities/text/feature.ts'
import { createDefaultMLeaderStyle } from '#database/styles/mleaderStyles.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { replacedRuns } from '../../draw/multiText/runs.ts'
import search from './feature.ts'

/** Two texts, and a table with the same letter in its first cell. */
function open() {
  const classes = [lineClass, polygonClass, textClasses, multiTextClass, blockClasses, tableClasses]
  const editor = new FakeEditor([...classes, search])
  editor.drawing.fontStore = tinyFonts()
  // The index serves both as id and as place, so the texts lie 100 apart.
  const text = (i: number, delta: object[]) => {
    const attrs = { position: { x: 100 * i, y: 0 }, fontSize: 10, delta: JSON.stringify(delta) }
    return editor.store(ObjectNameEnum.MultiText, i, attrs)
  }
  // The first text has the letter in two runs, one of them bold, to show that a replacement goes
  // through the whole text and keeps the formatting.
  const texts = [text(1, [{ insert: 'A' }, { insert: '1A', attributes: { bold: true } }]), text(2, [{ insert: 'A' }])]
  const attrs = DbTable.buildTableAttributes({ rows: 1, cols: 2, colWidth: 100, rowHeight: 40 }, 10)
  // Written into the attributes before the table is stored, so it is part of the state that undo
  // comes back to.
  attrs.cells[0][0].contents[0].content = '[{"insert":"A"}]'
  const table = editor.store(ObjectNameEnum.Table, 3, { ...attrs, position: { x: 0, y: 500 } }) as DbTable
  // Parses the current attributes anew at each call, so an earlier result stays as it was and can
  // serve as the state before.
  const contents = () => [
    ...texts.map((entity) => JSON.parse(entity.attrs.delta)),
    JSON.parse(table.attrs.cells[0][0].contents[0].content as string),
  ]
  return { editor, contents, before: contents() }
}

/**
 * In the order of the contents: first text, second text, table cell. "1A" becomes "10" and stays
 * bold.
 */
const replaced = [[{ insert: '0' }, { insert: '10', attributes: { bold: true } }], [{ insert: '0' }], [{ insert: '0' }]]

test('texts are replaced one by one or together, and come back in one step', async () => {
  const { editor, contents, before } = open()
  editor.triggerCmd('textSearch')
  // A letter that occurs nowhere gives only a hint; the command goes on and takes the next text to
  // find.
  editor.type('g')
  expect(editor.inputViewController.hint).toBe('cmd.textSearch.notFound')
  editor.type('A')
  editor.type('0')
  // Enter passes over the first text as a whole, although the letter is in it twice: a hit here is
  // a text, not an occurrence.
  editor.key('Enter')
  expect(contents()).toEqual(before)
  editor.type('r')
  expect(contents()).toEqual([before[0], replaced[1], before[2]])
  // The third hit is the last one, so the command ends by itself after it.
  editor.type('r')
  expect(contents()).toEqual([before[0], ...replaced.slice(1)])
  expect(editor.activeCmd).toBeUndefined()

  editor.triggerCmd('textSearch')
  // Only the first text still has the letter, and "a" replaces all that is left without asking
  // again.
  for (const answer of ['A', '0', 'a']) editor.type(answer)
  expect(contents()).toEqual(replaced)
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  // Each run of the command makes one batch however many texts it changed, so two undos bring
  // everything back.
  expect(editor.batches).toEqual(['TextSearchCmd', 'TextSearchCmd'])
  await editor.undo()
  await editor.undo()
  expect(contents()).toEqual(before)
})

// A leader keeps its text under another attribute than a rich text does, so the replacement has to
// find its way back there, and so does undo.
test('the text of a leader is replaced as well', async () => {
  const editor = new FakeEditor([...dimensionFeatures, polygonClass, mleaderClasses, search])
  editor.drawing.fontStore = tinyFonts()
  await createDefaultMLeaderStyle(editor.drawing)
  const leader = editor.store(ObjectNameEnum.MLeader, 1, {
    leaders: [
      [
        [
          { x: 0, y: 0 },
          { x: 100, y: 100 },
        ],
      ],
    ],
    conectBasePoint: { x: 120, y: 100 },
    textContent: '[{"insert":"Slab A"}]',
  })
  editor.triggerCmd('textSearch')
  for (const answer of ['A', 'B', 'r']) editor.type(answer)
  expect(leader.attrs.textContent).toBe('[{"insert":"Slab B"}]')
  await editor.settled()
  await editor.undo()
  expect(leader.attrs.textContent).toBe('[{"insert":"Slab A"}]')
})

test('single lines are replaced as well', () => {
  const editor = new FakeEditor([lineClass, polygonClass, textClasses, multiTextClass, annotationClass, search])
  editor.drawing.fontStore = tinyFonts()
  const attrs = { position: { x: 0, y: 0 }, format: 'A 1', fontSize: 10, direction: 0, isVisible: true }
  const single = editor.store(ObjectNameEnum.Annotation, 1, attrs)
  editor.triggerCmd('textSearch')
  for (const answer of ['A', 'B', 'a']) editor.type(answer)
  // The format is plain text, not a list of runs, and has to come back as plain text.
  expect(single.attrs.format).toBe('B 1')
})

// With every entity locked the command skips the question for a replacement and goes straight to
// the first hit. Enter then moves on and leaves the command active.
test('where no text may be changed there is only a way through them', () => {
  const { editor } = open()
  for (const entity of editor.drawing.entities()) entity.setLocked(true)
  editor.triggerCmd('textSearch')
  editor.type('A')
  expect(editor.inputViewController.prompt).toBe('cmd.textSearch.hit')
  editor.key('Enter')
  expect(editor.activeCmd).toBeDefined()
})

test('with Esc every text is as it was before, and nothing is sent', async () => {
  const { editor, contents, before } = open()
  editor.triggerCmd('textSearch')
  for (const answer of ['A', '0', 'r']) editor.type(answer)
  // The replacement already shows in the drawing before anything is committed, so Esc has
  // something to take back.
  expect(contents()).not.toEqual(before)
  editor.key('Escape')
  expect(contents()).toEqual(before)
  await editor.settled()
  expect(editor.batches).toEqual([])
})

test('a panel replaces through the command; closed without a change it leaves no step', async () => {
  const { editor, contents } = open()
  const showModal = vi.fn()
  editor.externalUI = [{ cmd: 'textSearch', externalUI: { showModal } }]
  editor.triggerCmd('textSearch')
  // The second argument of the modal is the callback that hears of its closing. This first run
  // changed nothing and must not add a batch.
  showModal.mock.calls[0][1](undefined, 'closed')
  editor.triggerCmd('textSearch')
  const { replaceText } = showModal.mock.calls[1][0]
  // The panel passes on the hits it was given by the jig's own search; here all of them are
  // replaced at once.
  replaceText('A', '0', editor.activeCmd.jig.search('A'))
  showModal.mock.calls[1][1](undefined, 'closed')
  expect(contents()).toEqual(replaced)
  await editor.settled()
  expect(editor.batches).toEqual(['TextSearchCmd'])
})

// The first case searches for the sign that "%%c" stands for on screen, so the whole code goes
// along with the 1 and only the 0 stays behind. In the second, "$&" must come out literally and
// not as the pattern that String.replace knows, and each run keeps its own attributes. An empty
// search text finds nothing rather than matching everywhere.
test.each([
  {
    of: 'a code by the sign that is seen',
    runs: [{ insert: 'A%%c10' }],
    find: '∅1',
    by: '%%d',
    expected: [{ insert: 'A%%d0' }],
  },
  {
    of: 'letters in a circle for themselves',
    runs: [{ insert: 'A' }, { insert: 'A1', attributes: { circle: true } }],
    find: 'A',
    by: '$&0',
    expected: [{ insert: '$&0' }, { insert: '$&01', attributes: { circle: true } }],
  },
  { of: 'none', runs: [{ insert: 'A' }], find: '', by: '0', expected: undefined },
])('replaced is $of', ({ runs, find, by, expected }) => {
  expect(replacedRuns(runs, find, by)).toEqual(expected)
})
