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

test.each([
  // A quarter from (200, 100) to (100, 200) about (100, 100).
  {
    what: 'outside an arc',
    type: Arc,
    acts: [
      [171, 171],
      [240, 240],
    ],
    foot: [170.71, 170.71],
    inside: false,
  },
  {
    what: 'inside a circle',
    type: Circle,
    acts: [
      [200, 100],
      [150, 100],
    ],
    foot: [200, 100],
    inside: true,
  },
  {
    what: 'beyond the end of an arc',
    type: Arc,
    acts: [
      [190, 145],
      [186.6, 50],
    ],
    foot: [186.6, 50],
    inside: true,
    extended: true,
  },
] as const)('$what: the letter goes along when the curve changes', async ({ type, acts, foot, inside, extended }) => {
  const record =
    type === Arc
      ? { start: { x: 200, y: 100 }, end: { x: 100, y: 200 }, radius: 100, isLargeArc: false, isSweep: false }
      : { cx: 100, cy: 100, radius: 100 }
  const curve = editor.store(type, 1, record)
  const [first, second] = acts
  await place('datumIdentifier', [...first], [...second])
  const [letter] = letters()
  expect(lead(letter)[0]).toEqual(foot)
  expect(letter.customedProps.refEnt).toMatchObject({ id: curve.id, dir: inside })
  const bows = letter.entities().filter(({ typeName }) => typeName === Arc)
  expect(bows.map((bow) => bow.getEndPoints().map(at))).toEqual(extended ? [[[200, 100], foot]] : [])
  const wider = type === Arc ? { start: { x: 300, y: 100 }, end: { x: 100, y: 300 }, radius: 200 } : { radius: 200 }
  await change(curve, wider)
  const center = 100
  expect(lead(letter)[0]).toEqual(foot.map((n) => round(center + 2 * (n - center))))
})

test('copied together they sit on the copy; alone a copy is free; erased and brought back they are tied again', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  await editor.settled()
  const { selectSet } = editor.drawing
  const copy = async (models: DbEntity[], to: [number, number]) => {
    selectSet.addEntities(models)
    await place('clone', [0, 0], to)
    editor.key('Enter')
    await editor.settled()
    selectSet.reset()
  }
  const [letter] = letters()
  await copy([line, letter], [0, 400])
  const [, second] = letters()
  const copied = editor.drawing.getObject(second.customedProps.refEnt?.id) as DbEntity
  expect([copied.attrs.y1, copied.attrs.customedProps.datumIds]).toEqual([500, [second.selId]])
  await change(copied, { y1: 600, y2: 600 })
  expect([lead(letter)[0], lead(second)[0]]).toEqual([
    [200, 100],
    [200, 600],
  ])
  await copy([letter], [500, 0])
  expect(letters()[2].customedProps.refEnt?.id).toBe(undefined)
  expect(line.attrs.customedProps.datumIds).toEqual([letter.selId])

  selectSet.addEntities([line])
  editor.triggerCmd('destroy')
  await editor.settled()
  expect([letters().length, letter.customedProps.refEnt]).toEqual([3, undefined])
  await editor.undo()
  const back = editor.drawing.getObject(line.id) as DbEntity
  await change(back, { y1: 200, y2: 200 })
  expect(lead(letter)[0]).toEqual([200, 200])

  selectSet.addEntities([letter])
  editor.triggerCmd('destroy')
  await editor.settled()
  expect(back.attrs.customedProps.datumIds).toBe(undefined)
})

test('what is moved with its line goes along once; alone it leaves the line, and its grips slide on it', async () => {
  const line = editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  await place('datumIdentifier', [150, 100], [200, 160])
  const [letter] = letters()
  editor.drawing.selectSet.addEntities([line])
  await place('move', [0, 0], [0, 50])
  expect(lead(letter)).toEqual([
    [200, 150],
    [200, 210],
  ])
  letter.moveGripPointsAt(1, { x: 250, y: 100 })
  expect(lead(letter)).toEqual([
    [250, 150],
    [250, 100],
  ])
  letter.setProperty('customedProps.textContent', 'ABC')
  expect(letter.customedProps.textContent).toBe('AB')
  editor.drawing.selectSet.reset()
  letter.setAttrsToOrigin()
  letter.translate({ x: 0, y: 300 })
  await change(line, { y1: 0, y2: 0 })
  expect(lead(letter)[0]).toEqual([250, 450])
})
