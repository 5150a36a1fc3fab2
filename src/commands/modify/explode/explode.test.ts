/*
 * Explodes a block reference, a circle and a continued dimension together, then one of the
 * resulting polylines, and undoes both steps. It checks the kinds and places of the parts, the
 * message about what was left, and the names of the commits.
 */
import { expect, test, vi } from 'vitest'
import { buildId } from '#common/ids.ts'
import { setNotifier } from '#common/program/notify.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import explode from './feature.ts'

const p = (x: number, y: number) => ({ x, y })
const side = (startPoint: object, endPoint: object) => ({ type: 'line', startPoint, endPoint })
const item = (x: number) => ({ linePoint1: p(x, 0), linePoint2: p(x + 100, 0), dimLinePoint: p(x + 100, 50) })

test('parts take the place of objects, one level at a time; what has none stays and is counted', async () => {
  // Catches the messages of the command, so that the count of objects left can be checked.
  const tell = vi.fn()
  const restore = setNotifier({ tell, ask: async () => undefined })
  const editor = new FakeEditor([...dimensionFeatures, explode])
  const { drawing } = editor
  const block = drawing.createExtract<DbExtract>({
    id: buildId(TypeEnum.extract, drawing.id as string, 9),
    name: 'Door',
    nestedEntities: [
      { typeName: 'polylinePlus', color: '3', dataArray: [side(p(0, 0), p(10, 0)), side(p(10, 0), p(10, 10))] },
      { typeName: 'annotation', name: 'number', position: p(0, 20), direction: 0 },
    ],
  })
  drawing.addExtract(block)
  // The key in edit is the name of the annotation in the block, and its value becomes the text.
  editor.store('blockReference', 1, { extractId: block.selId, position: p(100, 100), edit: { number: 'D1' } })
  editor.store('circle', 2, { cx: 300, cy: 300, radius: 50 })
  editor.store('continueDimension', 3, { customedProps: { alignedDimensions: [item(400), item(500)] } })
  const kinds = () => drawing.entities().map(({ typeName }) => typeName)

  editor.triggerCmd('explode')
  editor.type('all')
  editor.key('Enter')
  // The circle has no parts and stays. The two items measure from 400 to 500 and from 500 to 600,
  // which makes three distinct places for the points.
  expect(kinds()).toEqual([
    ...['circle', 'polylinePlus', 'annotation', 'alignedDimension', 'alignedDimension', 'point', 'point', 'point'],
  ])
  expect(tell.mock.calls).toEqual([['cmd.explode.left', { count: 1 }, 'info']])
  const [, polyline, text] = drawing.entities()
  // The corners from 0 to 10 are shifted by the position of the reference, (100, 100); so is the
  // text, from (0, 20) to (100, 120).
  expect([polyline.bbox(), polyline.attrs.color]).toEqual([{ minX: 100, minY: 100, maxX: 110, maxY: 110 }, '3'])
  expect(text.attrs).toMatchObject({ format: 'D1', position: p(100, 120) })
  await editor.settled()
  expect(editor.batches).toEqual(['ExplodeCmd'])

  // The next level: the polyline has two sides and falls into two lines.
  drawing.selectSet.addEntities([polyline])
  editor.triggerCmd('explode')
  expect(kinds().filter((kind) => kind === 'line')).toHaveLength(2)
  await editor.settled()
  await editor.undo()
  await editor.undo()
  // Sorted, because only the kinds matter here and not the order in which undo brings them back.
  expect(kinds().toSorted()).toEqual(['blockReference', 'circle', 'continueDimension'])
  restore()
})
