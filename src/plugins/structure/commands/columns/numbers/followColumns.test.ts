/*
 * Checks that notes beside a column keep up with it when a commit changes or erases it. Each test
 * builds a FakeEditor with the features it needs, registers followColumns as a follower of the
 * drawing, and then works through committed transactions, since the follower acts on what a
 * transaction is about to commit. The first test goes through text, lines and a multileader in one
 * drawing and takes most steps back with undo, so each case starts from the same positions. The
 * other two cover a pillar, whose shape comes from its sizes, and dimension chains tied to a
 * column.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import dimensions from '#database/entities/dimension/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import mleader from '#database/entities/mleader/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import text from '#database/entities/text/feature.ts'
import { getLayerId } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import pillars from '#plugins/arch/objects/pillar/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import settings from '../../../settings/feature.ts'
import columns from '../feature.ts'
import { followColumns } from './followColumns.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('numbers go with their columns, stay where a column only changes its shape, and leave with it', async () => {
  const editor = new FakeEditor([core, hatch, line, mleader, multiText, polyline, rect, text, settings])
  const { drawing } = editor
  drawing.followers.add(followColumns, 'notes')
  // Each call is a transaction and commit of its own, so one undo takes back one step together
  // with whatever the follower added to it.
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  // Declared out here because the callback of the first step fills them and all later steps use
  // the same objects.
  let [column, lead, under, number, label, other]: DbEntity[] = []
  await step((transaction) => {
    const make = (typeName: string, layer: string, attrs: object) =>
      transaction.newEntity<DbEntity>(typeName, {
        ...attrs,
        layerId: getLayerId(drawing, { name: layer }, transaction),
      })
    const straight = (x1: number, y1: number, x2: number, y2: number) => make('line', 'VST_TEXT', { x1, y1, x2, y2 })
    // The rect hangs down from y, so it covers 0 to 600 both ways. The line `lead` starts at its
    // corner 600,600 and the multileader below points at its corner 600,0.
    column = make(ObjectNameEnum.Rect, 'COLUMN', { x: 0, y: 600, width: 600, height: 600, angle: 0 })
    lead = straight(600, 600, 1000, 1000)
    under = straight(1000, 1000, 1800, 1000)
    const style = { fontSize: 300, alignment: 'start', verticalMode: 1, rotate: 0 }
    number = make(ObjectNameEnum.MultiText, 'VST_TEXT', { ...style, position: p(1050, 1050), delta: deltaOf('KZ1') })
    label = make(ObjectNameEnum.MLeader, 'VST_TEXT', {
      ...{ leaders: [[[p(600, 0)]]], conectBasePoint: p(2000, -500), textContent: deltaOf('KZ1') },
    })
    // It ends beside the column.
    other = straight(700, 300, 1500, 300)
  })
  // Puts all positions into one string: the ends of lead, under and other, then the place of the
  // text, the tip of the multileader and the place of its text. A single comparison thus also
  // shows that nothing else has moved.
  const told = () => {
    const ends = [lead, under, other].map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].join())
    const { leaders, conectBasePoint } = label.attrs
    const points = [number.attrs.position, leaders[0][0][0], conectBasePoint].map(({ x, y }) => `${x},${y}`)
    return [...ends, ...points].join(' ')
  }
  const change = (models: DbEntity[], attrs: object) =>
    step((transaction) => {
      for (const model of models) {
        // The column gets new attributes, while the rest is shifted by 100 to the right, which
        // matches the x of 100 given to the column in the step where they move together.
        if (model === column) model.replaceAttrs({ ...model.attrs, ...attrs })
        else model.translate?.(p(100, 0))
        transaction.updateEntity(model)
      }
    })
  const drawn = '600,600,1000,1000 1000,1000,1800,1000 700,300,1500,300 1050,1050 600,0 2000,-500'
  expect(told()).toBe(drawn)

  // Every corner shifts by 100,-200, so the notes shift by the same: 600,600 becomes 700,400 and
  // the multileader goes along with its text. The line `other` stays, as its start is 100 away
  // from the outline.
  await change([column], { x: 100, y: 400 })
  expect(told()).toBe('700,400,1100,800 1100,800,1900,800 700,300,1500,300 1150,850 700,-200 2100,-700')
  await editor.undo()
  expect(told()).toBe(drawn)

  // Narrower: the leaders end on it again, and the numbers stay.
  await change([column], { width: 400 })
  // The old and new boxes overlap, so the step is zero and only the beginnings are put on the new
  // edge at x 400. The far end 1000,1000 and the texts keep their places.
  expect(told()).toBe('400,600,1000,1000 1000,1000,1800,1000 700,300,1500,300 1050,1050 400,0 2000,-500')
  await editor.undo()

  // Moved together they don't go twice as far.
  await change([column, lead, under, number, label], { x: 100 })
  // The notes are in the update themselves and the follower must leave them out. If it didn't, the
  // text at 1050 would end at 1250 instead of 1150.
  expect(told()).toBe('700,600,1100,1000 1100,1000,1900,1000 700,300,1500,300 1150,1050 700,0 2100,-500')
  await editor.undo()

  // Pushed aside alone a number goes on pointing at its column.
  await step((transaction) => {
    label.translate?.(p(900, -400))
    transaction.updateEntity(label)
  })
  // The shift takes the tip to 1500,-400, where there is no column. It is set back to the nearest
  // point of the outline, 600,0, while the text stays at 2900,-900.
  expect(told()).toBe('600,600,1000,1000 1000,1000,1800,1000 700,300,1500,300 1050,1050 600,0 2900,-900')
  await editor.undo()

  // Erased, it leaves nothing that names it; one that takes its place takes over the numbers.
  const ids = [column, lead, under, number, label, other].map(({ id }) => id)
  // One flag for each entity, in the order of ids. The last one is the line beside the column,
  // which has to outlive it.
  const left = () => ids.map((id) => drawing.entities().some((entity) => entity.id === id))
  const erase = (more?: (transaction: BatchRequestTransaction) => void) =>
    step((transaction) => {
      transaction.destroyEntity(drawing.getObject(ids[0]) as DbEntity)
      more?.(transaction)
    })
  await erase()
  expect(left()).toEqual([false, false, false, false, false, true])
  await editor.undo()
  expect(left()).toEqual(ids.map(() => true))
  // The new rect has the same attributes but no id, so it is another entity at the same place.
  // Something created in the same step is enough for the follower to erase nothing.
  await erase((transaction) => transaction.newEntity(ObjectNameEnum.Rect, { ...column.attrs, id: undefined }))
  expect(left()).toEqual([false, true, true, true, true, true])
})

// A pillar is placed by its centre: with 600 by 400 around 0,0 the tip at 300,200 is a corner. At
// a width of 400 that corner lies at 200,200, and the tip has to be there after the commit.
test('the number of a pillar ends at its new edge when it gets another size', async () => {
  const editor = new FakeEditor([core, block, hatch, line, mleader, multiText, polyline, pillars, settings])
  const { drawing } = editor
  drawing.followers.add(followColumns, 'notes')
  const made = new BatchRequestTransaction(drawing, editor.drawingView)
  const sizes = { horizontalSpace: 600, verticalSpace: 400 }
  const pillar = made.newEntity('pillar', { position: p(0, 0), ...sizes }) as DbEntity
  const label = made.newEntity(ObjectNameEnum.MLeader, {
    ...{ leaders: [[[p(300, 200)]]], conectBasePoint: p(2000, 1500), textContent: deltaOf('KZ1') },
    layerId: getLayerId(drawing, { name: 'VST_TEXT' }, made),
  }) as DbEntity
  await made.commit('drawn')
  const narrower = new BatchRequestTransaction(drawing, editor.drawingView)
  pillar.replaceAttrs({ ...pillar.attrs, horizontalSpace: 400 })
  narrower.updateEntity(pillar)
  await narrower.commit('narrower')
  expect(label.attrs.leaders[0][0][0]).toEqual(p(200, 200))
})

test('distances of a column leave with it, also those from an axis that passes beside it', async () => {
  const editor = new FakeEditor([core, dimensions, line, polyline, rect, text, multiText, settings, columns])
  const { drawing } = editor
  drawing.followers.add(followColumns, 'notes')
  const made = new BatchRequestTransaction(drawing, editor.drawingView)
  const layerId = (name: string) => getLayerId(drawing, { name }, made)
  // One axis runs through the column, the other passes above it.
  for (const ends of [
    { x1: 200, y1: -900, x2: 200, y2: 1500 },
    { x1: -900, y1: 900, x2: 1500, y2: 900 },
  ])
    made.newEntity('line', { ...ends, layerId: layerId('AXIS') })
  // It covers 0 to 600 both ways, so the axis at x 200 crosses it and the one at y 900 passes 300
  // above its top.
  const attrs = { x: 0, y: 600, width: 600, height: 600, angle: 0, layerId: layerId('COLUMN') }
  const column = made.newEntity(ObjectNameEnum.Rect, attrs) as DbEntity
  await made.commit('drawn')
  const chains = () => drawing.entities().filter(({ typeName }) => typeName === 'continueDimension').length
  drawing.selectSet.addEntities(drawing.entities())
  await editor.triggerCmd('columnPositionDimension', { params: { edgeCount: 4 } })
  editor.key('Enter')
  await editor.settled()
  expect(chains()).toBe(4)
  const erased = new BatchRequestTransaction(drawing, editor.drawingView)
  // Erased in a transaction that creates nothing, or the chains would stay. A chain from edge to
  // edge loses both its ends; one that starts at the axis at y 900 has a single tie left, which
  // measures nothing.
  erased.destroyEntity(column)
  await erased.commit('erased')
  expect(chains()).toBe(0)
})
