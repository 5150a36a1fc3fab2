/*
 * Runs the format painter on four horizontal lines, of which the first is red with line weight 50,
 * and checks previews, hidden entities, stored values and saved batches. The view's opacity call
 * is replaced by one that records in a set what is hidden, so the tests can see that each hidden
 * line is given back.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import formatPainter from './feature.ts'

let editor: FakeEditor
/** Entities that the view hides for the moment. */
let hidden: Set<DbEntity>

beforeEach(() => {
  editor = new FakeEditor([line, formatPainter])
  hidden = new Set()
  editor.drawingView.onSetModelRenderOpacity = (entities, opacity) => {
    // A nonzero value hides and 0 shows again. The argument may be one entity or a list, hence the
    // flat().
    for (const entity of [entities].flat()) opacity ? hidden.add(entity) : hidden.delete(entity)
  }
  for (const y of [100, 200, 300, 400]) editor.store(ObjectNameEnum.Line, y, { x1: 100, y1: y, x2: 400, y2: y })
  editor.drawing.entities()[0].replaceAttrs({ ...editor.drawing.entities()[0].attrs, color: '#ff0000', lineWeight: 50 })
})

const colors = () => editor.drawing.entities().map(({ attrs }) => attrs.color)

test('targets show their new look before Enter gives it to them, in one step', async () => {
  editor.triggerCmd('formatPainter')
  editor.click(200, 100)
  editor.click(200, 200)
  // A click on the source must not make it a target, nor end the selection.
  editor.click(200, 100)
  editor.click(200, 300)
  editor.key('Shift')
  // With Shift held, the click takes the line at 300 out again, which leaves those at 200 and 400.
  editor.click(200, 300)
  editor.keyUp('Shift')
  editor.click(200, 400)
  // Moves away from the lines, so that none counts as a target merely by being under the pointer.
  editor.move(600, 600)
  expect([...editor.previews].map(({ attrs }) => [attrs.y1, attrs.color])).toEqual([
    [200, '#ff0000'],
    [400, '#ff0000'],
  ])
  expect(hidden.size).toBe(2)
  expect(colors()).toEqual(['#ff0000', undefined, undefined, undefined])
  editor.key('Enter')
  expect(colors()).toEqual(['#ff0000', '#ff0000', undefined, '#ff0000'])
  expect(editor.drawing.entities()[1].attrs.lineWeight).toBe(50)
  expect([hidden.size, editor.previews.size, editor.activeCmd]).toEqual([0, 0, undefined])
  await editor.settled()
  expect(editor.batches).toEqual(['FormatPainterCmd'])
})

test('Esc and "S" change nothing; the panel hears who asked, and starts the command again with its choice', async () => {
  const [source] = editor.drawing.entities()
  const heard: any[] = []
  editor.externalUI = [{ cmd: 'formatPainter', externalUI: { onEnd: (data) => heard.push(data) } }]
  editor.drawing.selectSet.addEntity(source)
  editor.triggerCmd('formatPainter')
  editor.click(200, 200)
  editor.key('Escape')
  expect([hidden.size, editor.previews.size]).toEqual([0, 0])
  editor.triggerCmd('formatPainter', { model: source, options: { setColor: false } })
  editor.click(200, 200)
  editor.type('s')
  // The single entry also shows that Esc reported nothing to the panel.
  expect(heard).toMatchObject([{ setting: true, originEnt: source }])
  editor.triggerCmd('formatPainter', { model: source, options: { setColor: false } })
  editor.click(200, 200)
  editor.key('Enter')
  // With setColor off the target keeps its missing color but still takes the line weight.
  expect([colors()[1], editor.drawing.entities()[1].attrs.lineWeight]).toEqual([undefined, 50])
  await editor.settled()
  expect(editor.batches).toEqual(['FormatPainterCmd'])
})
