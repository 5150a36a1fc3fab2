import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import move from '#commands/modify/move/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import datumClasses from '#database/entities/datum/feature.ts'
import type { DbDatumIdentifier } from '#database/entities/datum/datumIdentifier.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import datum from './datum/feature.ts'

const { Arc, Circle, DatumIdentifier, Line } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, datumClasses, datum, clone, erase, move])
  editor.drawing.fontStore = tinyFonts()
})

const round = (n: number) => Math.round(n * 100) / 100 + 0
const at = ({ x, y }: { x: number; y: number }) => [round(x), round(y)]
type Act = string | [x: number, y: number]
async function place(command: string, ...acts: Act[]): Promise<void> {
  await editor.triggerCmd(command)
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}
async function change(entity: DbEntity, attrs: object): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing)
  entity.replaceAttrs({ ...entity.attrs, ...attrs })
  transaction.updateEntity(entity)
  await transaction.commit('palette')
}
const letters = () => editor.drawing.getModelsByTypeName(DatumIdentifier) as DbDatumIdentifier[]
const lead = (letter: DbDatumIdentifier) => letter.getGripPoints().map(at)

test('a datum letter stands square to its line, and follows it', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  const [letter] = letters()
  expect(lead(letter)).toEqual([
    [200, 100],
    [200, 160],
  ])
  expect(line.attrs.customedProps.datumIds).toEqual([letter.selId])
  // Half way along it stays half way along.
  await change(line, { x1: 100, y1: 100, x2: 100, y2: 500 })
  expect(lead(letter)).toEqual([
    [100, 300],
    [40, 300],
  ])
  await editor.undo()
  expect(lead(letter)[0]).toEqual([200, 100])
})
