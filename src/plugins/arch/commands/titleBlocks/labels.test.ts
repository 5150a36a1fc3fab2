/*
 * Checks how title blocks are numbered, sorted and filled in, and which paper is found for one's
 * own title block. Each test starts with a new editor, a symbol with four text fields and an empty
 * label state. The label functions work on that shared state in steps: the list or the texts are
 * updated first, then what is to be submitted is derived from it.
 */
import { beforeEach, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import annotation from '#database/entities/annotation/feature.ts'
import type { DbFrame } from '#database/entities/block/reference.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { ownPaper } from './continuousPdfCmd.ts'
import feature from './feature.ts'
import { _getFrameAnnos } from './frameTexts.ts'
import * as labels from './labels.ts'

const SYMBOL = `s:25:${'0'.repeat(32)}`
let editor: FakeEditor
let state: labels.LabelState
beforeEach(() => {
  // The set keeps a feature from being registered twice if dimensionFeatures already holds it.
  editor = new FakeEditor([...new Set([...dimensionFeatures, annotation, symbol]), feature])
  const field = (name: string, format = name) => ({ typeName: 'annotation', name, format, position: { x: 0, y: 0 } })
  // Three fields hold plain text, while Date holds a variable that the drawing answers.
  const nestedEntities = [field('图号'), field('图名'), field('工程名称'), field('Date', '<%=date=%>')]
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, nestedEntities })
  // A fixed time of the last update makes the Date field read the same on every run.
  editor.drawing.attrs = { ...editor.drawing.attrs, lastUpdate: '2026-05-04T10:00:00Z' }
  state = labels.newLabelState()
})
/**
 * Puts a frame into the drawing without a commit, so undo does not remove it. The index becomes
 * part of the id and must differ between the frames of a test.
 */
function frame(index: number, x: number, y = 0, edit: Record<string, string> = {}): DbFrame {
  const { drawing } = editor
  const id = buildId(TypeEnum.blockReference, drawing.id as string, index)
  const record = { id, parent_id: drawing.id, symbolId: SYMBOL, position: { x, y }, edit }
  const made = drawing.createNormalEntity<DbFrame>('frame', record)
  drawing.addEntity(made)
  return made
}
const textOf = (one: DbFrame, name: string) => _getFrameAnnos(one).find((text) => text.name === name)?.value

// Twelve sheets are numbered and four looked at. Counting down starts at their number, so index 9
// gets 12 − 9 = 03. An empty prefix leaves out the hyphen as well.
test.each([
  ['increment', 'A', ['A-01', 'A-02', 'A-10', 'A-12']],
  ['decrease', 'A', ['A-12', 'A-11', 'A-03', 'A-01']],
  ['increment', '', ['01', '02', '10', '12']],
  ['same', 'A', ['A', 'A', 'A', 'A']],
] as const)('sheets that %s from "%s" on', (rule, prefix, expected) => {
  const frames = Array.from({ length: 12 }, (_, i) => frame(i + 1, i * 100))
  labels.updateLabelList(frames, Object.assign(state, { rule, prefix }))
  expect([0, 1, 9, 11].map((i) => state.labelList[i].label)).toEqual(expected)
})

test('sheets are counted column by column, each from the top', () => {
  // The frame at x 500 comes last although it was made first; of the two at x 0 the higher one
  // leads.
  const [a, b, c] = [frame(1, 500), frame(2, 0, 0), frame(3, 0, 300)]
  expect(labels.sortFrames([a, b, c])).toEqual([c, b, a])
})

test('what nobody edits stays: texts that differ, numbers, and what the drawing fills in itself', async () => {
  const frames = [frame(1, 0, 0, { 图号: '7', 图名: 'Plan' }), frame(2, 100, 0, { 图号: '8', 图名: 'Section' })]
  labels.updateLabelList(frames, state)
  // The project fills the field whose name is listed; an empty content must not wipe the names of
  // the sheets.
  state.projectInfoData = [
    { name: 'Project', names: ['工程名称'], content: 'City hall' },
    { name: '图名', content: '' },
  ]
  labels.updateDataAnnos(frames, state)
  expect(state.dataAnnos.map(({ name, value }) => [name, value])).toEqual([
    ['图号', labels.labelName],
    ['图名', labels.multipleContent],
    ['工程名称', 'City hall'],
    ['Date', '2026-05-04'],
  ])
  // Stands in for the dialog and answers at once with what the state would submit.
  const externalUI = {
    showModal: (_inputs: object, answer: (data: unknown, result: 'apply') => void) =>
      answer({ frames, annos: labels.updateSubmitDataAnnos(state) }, 'apply'),
  }
  await editor.triggerCmd('modifyLabel', { externalUI })
  const shown = () => frames.map((one) => ['图号', '图名', '工程名称'].map((name) => textOf(one, name)).join())
  expect(shown()).toEqual(['7,Plan,City hall', '8,Section,City hall'])
  // The block keeps working out the date itself only while no value is stored for it.
  expect(frames[0].attrs.edit.Date ?? '').toBe('')
  await editor.undo()
  expect(shown()).toEqual(['7,Plan,', '8,Section,'])
})

test('a variable that is typed refers to the attribute itself when the drawing knows that', () => {
  labels.updateDataAnnos([frame(1, 0)], state)
  state.dataAnnos = state.dataAnnos.map((item) => ({ ...item, value: '<%=scale=%>' }))
  const [texts] = labels.updateSubmitDataAnnos(state)
  // Date has a variable in its block, so whatever variable is typed there is replaced by one with
  // the name of the field. The others keep what was typed.
  expect(texts.slice(1)).toEqual([
    { name: '图名', format: '<%=scale=%>' },
    { name: '工程名称', format: '<%=scale=%>' },
    { name: 'Date', format: '<%=Date=%>' },
  ])
})

// The scale of the drawing is tried first: 42000 × 29700 at 100 is 420 × 297, an A3. The detail of
// 4200 × 5940 fits nothing at 100 and is found at 20 as 210 × 297.
test.each([
  ['A4 at the scale of the plan', 21_000, 29_700, 100, 'A4 full'],
  ['A3 at 1:100, no A1 at 1:50', 42_000, 29_700, 100, 'A3 full'],
  ['A1 at 1:50, no A3 at 1:100', 42_050, 29_700, 50, 'A1 full'],
  ['A4 for a detail in a plan', 4200, 5940, 100, 'A4 full'],
  ['on a sheet', 210, 297, 1, 'A4 full'],
])('the paper of one own title block: %s', (_what, width, height, ratio, paper) => {
  expect(ownPaper({ width, height }, ratio)).toBe(paper)
})
