/*
 * Tests the checks on a new block's options and the data passed on to the command, against a
 * hand-made drawing with just the members needed here. The cases of the table change a few fields
 * of a valid set of options, so the change explains the result.
 */
import { expect, test } from 'vitest'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type CreateBlockOptions, getChangedData, verifyOptions } from './newBlock.ts'

const options: CreateBlockOptions = {
  blockName: 'Door',
  basePoint: { x: 1, y: 2 },
  setBasePositionOnJig: false,
  setSelectionOnJig: false,
  entityCount: 3,
  actionAfterCreation: 'convert',
  units: 4,
}
const block = (name: string, selId: string) => ({ attrs: { name }, selId, entities: () => [] })
/**
 * Wall is inserted twice, once among the drawing's own entities and once in a layout, so its case
 * expects 2. Nothing refers to 'o', so 'a,b' expects 0.
 */
const drawing = {
  extracts: [block('Wall', 'w'), block('a,b', 'o')],
  entities: () => [{ attrs: { extractId: 'w' } }, { attrs: {} }],
  layouts: [{ entities: () => [{ attrs: { extractId: 'w' } }] }],
} as unknown as DbDrawing

test.each<[string, Partial<CreateBlockOptions>, string | number | undefined]>([
  ['a free name', {}, undefined],
  ['blanks alone', { blockName: '  ' }, 'noun.minLength'],
  ['250 letters', { blockName: ` ${'x'.repeat(250)} ` }, undefined],
  ['251 letters', { blockName: 'x'.repeat(251) }, 'noun.maxLength'],
  ['a block in use, with blanks around it', { blockName: ' Wall ' }, 2],
  ['an unused block whose letters nobody would allow today', { blockName: 'a,b' }, 0],
  ['a comma', { blockName: 'c,d' }, 'noun.TheCharactersAreNotSupported'],
  ['points, blanks, hyphens and Chinese', { blockName: '门 1.2-b' }, undefined],
  ['nothing selected', { entityCount: 0 }, 'noun.noSelection'],
  ['objects that are picked later', { entityCount: 0, setSelectionOnJig: true }, undefined],
])('a new block with %s', (_what, changes, expected) => {
  expect(verifyOptions({ ...options, ...changes }, drawing)).toBe(expected)
})

test('the command hears nothing of what it asks for itself', () => {
  // toEqual would report a basePoint or a setSelectionOnJig of false as extra keys, so this also
  // proves that they are left out.
  expect(getChangedData({ ...options, blockName: ' Door ', setBasePositionOnJig: true })).toEqual({
    setBasePositionOnJig: true,
    blockName: 'Door',
    actionAfterCreation: 'convert',
    units: 4,
  })
  expect(getChangedData(options)).toMatchObject({ basePoint: { x: 1, y: 2 } })
})
