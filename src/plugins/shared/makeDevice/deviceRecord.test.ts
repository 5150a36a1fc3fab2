/*
 * Checks that a device record drawn in one drawing looks the same when another drawing loads it.
 * The first test sends a block reference and a text through `deviceShapes` and `deviceRecord`,
 * then reads the result back as a symbol of a second drawing. The second test covers only the
 * turning and scaling of `intoDevice`.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import multiText from '#database/entities/multiText/feature.ts'
import text from '#database/entities/text/feature.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { deviceRecord, deviceShapes, intoDevice } from './deviceRecord.ts'

const features = [core, line, block, text, multiText, symbol]
/**
 * The letter has to be a hex digit, because the test searches the record for ids of this form.
 */
const drawingId = (letter: string) => `3:${letter.repeat(32)}`
const SYMBOL = `s:1:${'d'.repeat(32)}`
/**
 * Adding 0 turns -0 into 0, which `toEqual` tells apart.
 */
const round = (value: number) => Math.round(value) + 0

test('a device looks the same in another drawing, whatever it was made of', async () => {
  const here = new FakeEditor(features, { id: drawingId('a') })
  const { drawing } = here
  const layer = (name: string, color: string) => drawing.createLayer({ name, color, lineType: 'Continuous' }, true)
  const [zero, pipes, walls] = [layer('0', '7'), layer('Pipes', '3'), layer('Walls', '5')]
  const transaction = new BatchRequestTransaction(drawing)
  const side = (layerId: string, y: number) =>
    drawing.createTempEntity<DbEntity>(ObjectNameEnum.Line, { x1: 0, y1: y, x2: 10, y2: y, layerId, color: 'ByLayer' })
  const { extract } = createDbExtractInTransaction(
    transaction,
    {
      ...{ blockName: 'Lamp', basePoint: { x: 0, y: 0 }, actionAfterCreation: 'add' },
      entities: [side(zero.selId, 0), side(pipes.selId, 5)],
    },
    drawing,
  )
  const style = queueTextStyle(transaction, { name: 'Tall', textSize: 3 } as never)
  // Turned by 90 and doubled, the block's line at y = 5 lands 10 to the left of the base point and
  // runs 20 upwards.
  const place = { position: { x: 100, y: 50 }, rotate: 90, sx: 2, sy: 2, sz: 1, color: 'ByLayer' }
  const made = [
    transaction.newEntity<DbEntity>('blockReference', { ...place, extractId: extract.selId, layerId: walls.selId }),
    transaction.newEntity<DbEntity>('multiText', {
      ...{ text: 'L1', position: { x: 110, y: 50 }, textStyleId: style.selId, layerId: zero.selId, color: '2' },
    }),
  ]
  await transaction.commit('test')

  const record = deviceRecord(deviceShapes(made, intoDevice({ x: 100, y: 50 })), drawing)
  // Nothing in it means anything in this drawing alone.
  expect(JSON.stringify(record)).not.toMatch(/"c\d+"|\d+:[0-9a-f]{32}/)
  // The shapes are moved as copies, so the block reference still stands where it was placed.
  expect(made[0].attrs.position).toEqual({ x: 100, y: 50 })

  const there = new FakeEditor(features, { id: drawingId('b') }).drawing
  // The clone keeps the record apart from the second drawing, since the record is read again
  // below.
  const device = there.addSymbol(SYMBOL, { id: SYMBOL, ...structuredClone(record) }) as DbSymbol
  const shown = device.entities().map(({ typeName, attrs, color }) => {
    const { x1, y1, x2, y2, position } = attrs
    return [typeName, color, ...[x1 ?? position.x, y1 ?? position.y, x2, y2].filter((n) => n !== undefined).map(round)]
  })
  // The line on "0" takes colour 5 from Walls, where the block lies; the other keeps 3 from Pipes,
  // and the text keeps its own 2.
  expect(shown).toEqual([
    ['line', '5', 0, 0, 0, 20],
    ['line', '3', -10, 0, -10, 20],
    ['multiText', '2', 10, 0],
  ])
  // In the record `textStyleId` holds the name of the style, which the device finds among its own
  // styles.
  expect(device.ownTextStyle(record.nestedEntities[2].textStyleId)?.attrs.textSize).toBe(3)
})

test('what was drawn along turned axes is straight in its device', () => {
  const { drawing } = new FakeEditor(features)
  const slanted = drawing.createTempEntity<DbEntity>(ObjectNameEnum.Line, { x1: 100, y1: 50, x2: 130, y2: 90 })
  // The line runs 30 across and 40 up, so it is 50 long. Turned back by its own angle and doubled,
  // it goes from 0 to 100 along x.
  const [{ attrs }] = deviceShapes([slanted], intoDevice({ x: 100, y: 50 }, 2, Math.atan2(4, 3)))
  expect([attrs.x1, attrs.y1, attrs.x2, attrs.y2].map(round)).toEqual([0, 0, 100, 0])
})
