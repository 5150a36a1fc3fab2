/*
 * Plays whole text commands on a fake editor, with a mock in place of the text editor. A test
 * triggers a command and answers its prompts, which makes the mock keep the request; then `done`
 * reports a text back as the real editor would. Results are read from the attributes, the previews
 * and the names of the stored batches. Storing is asynchronous, so `settled` has to be awaited
 * before batches are compared.
 */
import { describe, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import { DbWithChildren } from '#database/entities/block/withChildren.ts'
import mleaderClasses from '#database/entities/mleader/feature.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import tableClasses from '#database/entities/table/feature.ts'
import { DbTable } from '#database/entities/table/table.ts'
import { deltaText, type RunAttributes } from '#database/entities/text/delta.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import annotation from '../annotation/feature.ts'
import multiText from './feature.ts'
import { removeRedundantFontSize } from './fontSizes.ts'
import { isWritingAt, type TextHolder } from './textTarget.ts'
import type { TextEditorRequest } from './textEditorPort.ts'

/** A letter that its child shows and that it notes itself. */
class Sign extends DbWithChildren {
  /**
   * `open` registers the class under this name, and the test of symbols creates one through it.
   */
  static override readonly typeName = ObjectNameEnum.DatumIdentifier
  static override readonly drawingAttributeName = 'datums'

  getEditTexts() {
    // Each temporary text carries the `cid` of its child, by which `getChildrenAttrsChangingText`
    // finds the child again.
    return this.childEntities().map(({ cid, attrs: { position, format } }) =>
      this.drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
        cid,
        position,
        fontSize: 10,
        ...written(format as string),
      }),
    )
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs) {
    return { ...this.attrs, letter: deltaText(delta) }
  }
  getChildrenAttrsChangingText({ cid, delta }: ObjectAttrs) {
    const child = this.childEntities().find((one) => one.cid === cid)
    // Undefined when no child has this `cid`, so that nothing is changed there.
    return child && { ...child.attrs, format: deltaText(delta) }
  }
}

/** An editor whose text editor is this test. */
function open() {
  const editor = new FakeEditor([
    ...dimensionFeatures,
    tableClasses,
    mleaderClasses,
    { classes: [Sign] },
    multiText,
    annotation,
  ])
  editor.drawing.fontStore = tinyFonts()
  // `done` does nothing until a command has opened the editor; `showModal` then replaces it.
  const opened: { request?: TextEditorRequest; done(attrs: ObjectAttrs, type?: string): void } = { done() {} }
  const showModal = vi.fn((request, changed) => {
    opened.request = request
    // What a test passes is laid over the requested attributes, so `done({})` means confirming the
    // text unchanged.
    opened.done = (attrs, type = 'apply') => changed({ ...request.attrs, ...attrs }, type)
  })
  editor.externalUI = [{ cmd: 'any', externalUI: { showModal } }]
  return { editor, opened }
}

/**
 * Goes through a real transaction, unlike `store`, and so adds a batch of its own that later
 * comparisons must allow for.
 */
async function commit<T extends DbEntity>({ drawing }: FakeEditor, typeName: string, attrs: ObjectAttrs): Promise<T> {
  const transaction = new BatchRequestTransaction(drawing)
  const entity = transaction.newEntity<T>(typeName, attrs)
  await transaction.commit()
  return entity
}

const textsOf = ({ drawing }: FakeEditor, typeName: string = ObjectNameEnum.MultiText) =>
  drawing.getModelsByTypeName(typeName).map(({ attrs }) => attrs)
const written = (insert: string) => ({ delta: JSON.stringify([{ insert }]) })

test('a text is written where it was clicked, as high and as turned as was asked for', async () => {
  const { editor, opened } = open()
  editor.triggerCmd('createMultiText')
  // Gives the height stage a pointer position to measure from, as the text has no place yet.
  editor.move(100, 100)
  // An empty answer leaves a value as it is.
  editor.type('l')
  editor.key('Enter')
  expect(editor.activeCmd.jig.childStageType).toBe('')
  editor.type('h')
  // Measured from where the pointer was.
  editor.move(100, 102.46)
  expect(editor.inputViewController.prompt).toBe('cmd.specify.A')
  // The distance is 102.46 - 100 = 2.46, which is stored rounded as the 2.5 expected below.
  editor.click(100, 102.46)
  editor.type('r')
  editor.type('30')
  // The typed 30 has already answered the rotation, so this click gives the place and opens the
  // editor.
  editor.click(300, 200)
  expect(opened.request).toMatchObject({
    isCreatingText: true,
    isSimpleText: false,
    attrs: { fontSize: 2.5, rotate: 30, position: { x: 300, y: 200 } },
  })
  // The pointer belongs to the editor now.
  editor.click(500, 500)
  // A click beside the text must not end the command by itself; that is left to the text editor.
  expect(editor.activeCmd).toBeDefined()
  const preview = opened.request!.updatePreview({ ...opened.request!.attrs, ...written('AA') })
  expect(editor.previews).toContain(preview)
  opened.done(written('AA'))
  expect(textsOf(editor)).toMatchObject([{ ...written('AA'), fontSize: 2.5, rotate: 30 }])
  // The preview must vanish with the command, or it would lie over the stored text.
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['CreateMultiTextCmd'])
})

// The blanks reach `onEnd` and are trimmed away there, while Esc cancels before a text is handed
// over. Neither may leave a preview or a batch.
test.each([
  { of: 'nothing but blanks', end: (o: ReturnType<typeof open>) => o.opened.done(written(' \n')) },
  { of: 'Esc', end: (o: ReturnType<typeof open>) => o.editor.key('Escape') },
])('$of leaves no text behind', async ({ end }) => {
  const all = open()
  all.editor.triggerCmd('createMultiText')
  all.editor.click(300, 200)
  end(all)
  expect(all.editor.activeCmd).toBeUndefined()
  expect(all.editor.previews.size).toBe(0)
  await all.editor.settled()
  expect(all.editor.batches).toEqual([])
})

test('a text of one line stands on the base layer, with its middle at the point when that was asked for', () => {
  const { editor, opened } = open()
  editor.triggerCmd('createAnnotation')
  // J opens the alignment stage and C picks the middle, after which the click is again taken as
  // the place.
  editor.type('j')
  editor.type('c')
  editor.click(300, 200)
  expect(opened.request?.isSimpleText).toBe(true)
  opened.done(written('A1'))
  const [text] = textsOf(editor, ObjectNameEnum.Annotation)
  expect(text).toMatchObject({ format: 'A1', alignment: 'middle', verticalMode: 2, direction: 0, widthFactor: 1 })
  // This type keeps its content as plain text in `format`, so no `delta` may be stored beside it.
  expect(text.delta).toBeUndefined()
})

describe('what is written already', () => {
  test('changes in one step; unchanged it stays as it is', async () => {
    const { editor, opened } = open()
    const attrs = { ...written('A'), fontSize: 10, position: { x: 0, y: 0 } }
    const text = editor.store(ObjectNameEnum.MultiText, 1, attrs)
    const single = editor.store(ObjectNameEnum.Annotation, 2, { format: 'A', position: { x: 0, y: 50 } })
    // Each text is opened twice, first confirmed unchanged and then changed. Only the second may
    // store anything, which makes two batches for four edits.
    for (const entity of [text, single]) {
      editor.triggerCmd('updateMultiText', { entity })
      opened.done({})
      editor.triggerCmd('updateMultiText', { entity })
      opened.done(written('A1'))
    }
    expect(text.attrs.delta).toBe(written('A1').delta)
    expect(single.attrs.format).toBe('A1')
    await editor.settled()
    expect(editor.batches).toEqual(['UpdateMultiTextCmd', 'UpdateMultiTextCmd'])
  })

  test('without a letter it is erased, but the attribute of a block stays', async () => {
    const { editor, opened } = open()
    const place = { position: { x: 0, y: 0 } }
    const text = await commit<DbEntity>(editor, ObjectNameEnum.MultiText, { ...written('A'), fontSize: 10, ...place })
    const single = await commit<DbEntity>(editor, ObjectNameEnum.Annotation, { format: 'A', ...place })
    // What sets the attribute of a block apart from the annotation before it is the `name`.
    const attribute = await commit<DbEntity>(editor, ObjectNameEnum.Annotation, { format: 'A', name: 'NO', ...place })
    for (const entity of [text, single, attribute]) {
      editor.triggerCmd('updateMultiText', { entity })
      opened.done(written(' '))
      await editor.settled()
    }
    expect([text, single, attribute].map((one) => one.isDestroyed())).toEqual([true, true, false])
    await editor.undo()
    await editor.undo()
    // After two steps back the erased annotation exists again, and the attribute reads 'A' as
    // well.
    expect(textsOf(editor, ObjectNameEnum.Annotation).map(({ format }) => format)).toEqual(['A', 'A'])
  })

  test('the note of a leader is written anew in its place; Esc leaves it', () => {
    const { editor, opened } = open()
    const attrs = {
      conectBasePoint: { x: 100, y: 0 },
      leaders: [[[{ x: 0, y: -50 }]]],
      textContent: written('A').delta,
    }
    // Stored directly, since this test looks only at attributes and never undoes anything.
    const leader = editor.store(ObjectNameEnum.MLeader, 1, attrs) as TextHolder
    const start = () => {
      editor.triggerCmd('updateMultiText', { entity: leader })
      opened.request!.updatePreview({ ...opened.request!.attrs, ...written('A1') })
    }
    start()
    // While its note is being written, the leader marks which of its texts that is; the mark must
    // be gone after Esc.
    expect(leader.editingTextIndex).toBe(0)
    editor.key('Escape')
    expect([leader.attrs.textContent, leader.editingTextIndex]).toEqual([written('A').delta, undefined])
    start()
    opened.done(written('A1'))
    expect(leader.getEditTexts()[0].parseText()).toBe('A1')
  })

  test('in a table only the clicked cell changes, and keeps all its texts', () => {
    const { editor, opened } = open()
    const attrs = DbTable.buildTableAttributes({ rows: 2, cols: 2, colWidth: 100, rowHeight: 40 }, 10)
    const [[first]] = attrs.cells
    // Gives the top left cell two contents, which the editor has to show as one text with a line
    // break between them.
    first.contents = ['A', '1'].map((insert) => ({ ...first.contents[0], content: written(insert).delta }))
    const table = editor.store(ObjectNameEnum.Table, 1, attrs) as DbTable
    const textOf = (row: number, col: number) => table.attrs.cells[row][col].contents.map(({ content }) => content)
    // With columns 100 wide and rows 40 high, running downwards, (50, -20) is the middle of the
    // first cell.
    editor.triggerCmd('updateMultiText', { entity: table, dbPoint: { x: 50, y: -20 } })
    const { request } = opened
    expect(JSON.parse(request?.attrs.delta)).toEqual([{ insert: 'A' }, { insert: '\n' }, { insert: '1' }])
    const preview = request!.updatePreview({ ...request!.attrs, ...written('A0'), inEdit: true })
    expect(preview.parseText()).toBe('A0')
    opened.done(written('A0'))
    // The two contents have become one, because the editor hands back a single text.
    expect(textOf(0, 0)).toEqual([written('A0').delta])
    expect(textOf(1, 1)).toEqual(['[{"insert":""}]'])
  })

  test('however often a cell is written, the drawing holds one table', async () => {
    const { editor, opened } = open()
    const attrs = DbTable.buildTableAttributes({ rows: 1, cols: 1, colWidth: 100, rowHeight: 40 }, 10)
    const table = await commit<DbTable>(editor, ObjectNameEnum.Table, attrs)
    const blocks = editor.drawing.extracts as DbExtract[]
    // Notes for each block whether it is destroyed and how many entities it holds, so a block or
    // text left over from an edit would show up as a difference.
    const held = () => blocks.map((block) => [block.isDestroyed(), block.entities().length])
    const before = held()
    for (const text of ['A', 'A0', '1']) {
      editor.triggerCmd('updateMultiText', { entity: table, dbPoint: { x: 50, y: -20 } })
      // Previews take part in each round too, since they must not leave anything in the drawing
      // either.
      opened.request!.updatePreview({ ...opened.request!.attrs, ...written(text), inEdit: true })
      opened.done(written(text))
      await editor.settled()
    }
    expect(held()).toEqual(before)
    expect(table.getEditTexts()[0].parseText()).toBe('1')
    // The block behind the table must hold the last text alone, without those of earlier rounds.
    const texts = (table.extract()?.entities() ?? []).filter(isDbMultiText)
    expect(texts.map((text) => text.parseText())).toEqual(['1'])
  })

  test('the texts of a symbol belong to it, to its child or to both, and are stored in one step', async () => {
    const { editor, opened } = open()
    const inner = { typeName: ObjectNameEnum.Annotation, position: { x: 0, y: 0 }, format: 'A' }
    const sign = await commit<Sign>(editor, ObjectNameEnum.DatumIdentifier, { nestedEntities: [inner] })
    const [child] = sign.childEntities()
    editor.triggerCmd('updateMultiText', { entity: sign })
    const preview = opened.request!.updatePreview({ ...opened.request!.attrs, ...written('A0') })
    // The preview shows the new text while the stored child still has the old one, so Esc would
    // have nothing to restore.
    expect([preview.parseText(), child.attrs.format]).toEqual(['A0', 'A'])
    opened.done(written('A1'))
    // The letter comes from `getAttrsAfterChangingText`, the format from
    // `getChildrenAttrsChangingText`.
    expect([sign.attrs.letter, child.attrs.format]).toEqual(['A1', 'A1'])
    await editor.settled()
    // The first batch is that of `commit`. Symbol and child share the one after it, so a single
    // undo takes back both.
    expect(editor.batches.slice(1)).toEqual(['UpdateMultiTextCmd'])
    await editor.undo()
    expect([sign.attrs.letter, child.attrs.format]).toEqual([undefined, 'A'])
    // The text stands at (0, 0) with size 10, so (1, 1) hits it and (500, 0) is far outside.
    expect([isWritingAt(sign, { x: 1, y: 1 }), isWritingAt(sign, { x: 500, y: 0 })]).toEqual([true, false])
  })
})

describe('sizes that say nothing new are left out', () => {
  const run = (insert: string, attributes?: RunAttributes) => ({ insert, ...(attributes && { attributes }) })
  // First case: 10 and 5 × 2 = 10 are alike, so 10 moves to the text and only bold stays. Second:
  // 10 and 12 differ, so runs and size 4 remain. Third: 4 × 3 = 12 is the size of the style, so no
  // size is left at all.
  test.each([
    {
      of: 'the same size in two forms',
      runs: [run('a', { fontSize: 10 }), run('b', { fontSize: 5, height: 2, bold: true })],
      expected: { runs: [run('a'), run('b', { bold: true })], fontSize: 10 },
    },
    { of: 'different sizes', runs: [run('a', { fontSize: 10 }), run('b', { fontSize: 12 })] },
    { of: 'that of the style', runs: [run('a', { height: 3 })], expected: { runs: [run('a')], fontSize: undefined } },
  ])('$of', ({ runs, expected = { runs, fontSize: 4 } }) => {
    const { delta, fontSize } = removeRedundantFontSize({ delta: JSON.stringify(runs), fontSize: 4 }, 4, 12)
    // `toEqual` treats an undefined property like a missing one, so the deleted size matches the
    // expected undefined.
    expect({ runs: JSON.parse(delta), fontSize }).toEqual(expected)
  })
})
