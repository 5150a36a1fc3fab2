/*
 * Tests how the texts of a block reference are edited, with a door that has two texts of its own
 * and a plain one without. The jig asks for one text per stage, and the command then stores only
 * what differs, as a single batch that undo takes back. A further block has a field in its
 * definition, whose value each reference keeps for itself.
 */
import { expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import annotationClass from '#database/entities/annotation/feature.ts'
import blockClasses from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import lineClass from '#database/entities/line/feature.ts'
import textClasses from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import annotation from './feature.ts'

/**
 * Keys are the names shown as prompts, values the stored texts. The value A 1 has a blank, which
 * must not count as Enter.
 */
const texts = { number: 'A1', name: 'A 1' }

/** A door with two texts of its own, and one without. */
function open() {
  const editor = new FakeEditor([lineClass, textClasses, annotationClass, blockClasses, annotation])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const leaf = { typeName: ObjectNameEnum.Line, x1: 0, y1: 0, x2: 100, y2: 0 }
  const block = drawing.createExtract({
    id: buildId(TypeEnum.extract, drawing.id!, 50),
    name: 'door',
    nestedEntities: [leaf],
  })
  drawing.addExtract(block)
  const fields = Object.entries(texts).map(([name, format], i) => ({
    typeName: ObjectNameEnum.Annotation,
    id: buildId(TypeEnum.annotation, drawing.id!, 60 + i),
    name,
    format,
    position: { x: 0, y: 20 * i },
  }))
  // The leaf is drawn from x 0 to 100 at the height of the insertion, so a click at (50, 100)
  // meets the door and one at (50, 300) the plain block.
  const insert = (index: number, y: number, nestedEntities: object[] = []) =>
    editor.store(ObjectNameEnum.BlockReference, index, {
      extractId: block.selId,
      position: { x: 0, y },
      nestedEntities,
    })
  return { editor, door: insert(1, 100, fields) as DbBlockReference, plain: insert(2, 300) }
}

const written = (door: DbBlockReference) =>
  Object.fromEntries(door.annotations().map(({ attrs }: DbEntity) => [attrs.name, attrs.format]))

test('the texts of a block are asked for one after the other, and what differs is stored in one step', async () => {
  const { editor, door } = open()
  editor.triggerCmd('updateAnnotation')
  // Without texts there is nothing to change.
  editor.click(50, 300)
  expect(editor.drawing.selectSet.getSelectNum()).toBe(0)
  editor.click(50, 100)
  expect(editor.inputViewController.prompt).toBe('number')
  // Enter without typing keeps A1 and goes on to the next text.
  editor.key('Enter')
  expect(editor.inputViewController.prompt).toBe('name')
  // This answers the last text, so it also ends the command.
  editor.type('1 A')
  expect(written(door)).toEqual({ number: 'A1', name: '1 A' })
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['UpdateAnnotationCmd'])
  await editor.undo()
  expect(written(door)).toEqual(texts)
})

test('confirming everything as it is stores nothing', async () => {
  const { editor, door } = open()
  // With the entity given there is no owner to pick, and the first Enter already answers the first
  // text.
  editor.triggerCmd('updateAnnotation', { entityId: door.id })
  editor.key('Enter')
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  await editor.settled()
  expect(editor.batches).toEqual([])
})

test('fields of the block are filled in for this reference alone', async () => {
  const { editor } = open()
  const { drawing } = editor
  // The field is part of the block, so both references share it; what they show for it comes from
  // their own edit record.
  const field = { typeName: ObjectNameEnum.Annotation, name: 'TITLE', format: 'none', position: { x: 0, y: 0 } }
  const frame = drawing.createExtract({ id: buildId(TypeEnum.extract, drawing.id!, 70), name: 'frame', annos: [field] })
  drawing.addExtract(frame)
  const [sheet, other] = ['House', 'Barn'].map((TITLE, i) =>
    editor.store(ObjectNameEnum.BlockReference, 71 + i, {
      extractId: frame.selId,
      position: { x: 500 * i, y: 600 },
      edit: { TITLE },
    }),
  )
  editor.triggerCmd('updateAnnotation', { entityId: sheet.id })
  expect(editor.inputViewController.prompt).toBe('TITLE')
  editor.type('Mill')
  await editor.settled()
  // The barn must keep its value, since writing to the shared field would change both.
  expect([sheet.attrs.edit, other.attrs.edit]).toEqual([{ TITLE: 'Mill' }, { TITLE: 'Barn' }])
  await editor.undo()
  expect(sheet.attrs.edit).toEqual({ TITLE: 'House' })
})
