/*
 * Drives the picking of layers through a fake editor, with a command whose jig has a single layers
 * field. The selection is read as indexes into the lines, so each check shows which whole layers
 * are lit. The first picking ends with Enter and changes the parameter, the second with Escape and
 * changes nothing; both must hand the command its own selection back.
 */
import { expect, test } from 'vitest'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { type LayersParam, layersField } from './layersField.ts'

class Jig extends ParamsJig<{ layers: string }> {
  readonly fields: LayersParam<{ layers: string }>[] = [
    layersField(this, 'layers', { label: '', value: 'Axes,Gone', disabled: false }),
  ]
  override onStartStage() {
    void this.acquireSelectionSet()
  }
}
class Cmd extends BaseCmd {
  override initJig(attrs: this['attrs']) {
    return new Jig(attrs)
  }
}

test('one object stands for its layer; Shift takes the layer out, Enter keeps the names, Esc keeps the old ones', () => {
  const editor = new FakeEditor([core, line, { commands: [{ name: 'test', cmd: Cmd }] }])
  const { drawing } = editor
  const transaction = new BatchRequestTransaction(drawing)
  const layers = ['Axes', 'Walls', 'Beams'].map((name) => getLayerId(drawing, { name }, transaction))
  void transaction.commit('layers')
  // Two lines on each layer, 100 apart.
  const lines = layers.flatMap((layerId, i) =>
    [0, 1].map((j) => {
      const y = (i * 2 + j + 1) * 100
      return editor.store(ObjectNameEnum.Line, 10 + i * 2 + j, { x1: 0, y1: y, x2: 500, y2: y, layerId })
    }),
  )
  const selected = () => drawing.selectSet.data.map((entity) => lines.indexOf(entity as DbEntity)).sort()
  editor.triggerCmd('test')
  editor.click(250, 600)
  const { jig } = editor.activeCmd as { jig: Jig }
  const [{ pick }] = jig.fields

  pick?.()
  // Axes lights up from the field's value; Gone has no entities, but its name is kept.
  expect(selected()).toEqual([0, 1])
  editor.click(250, 300)
  expect(selected()).toEqual([0, 1, 2, 3])
  editor.key('Shift')
  editor.click(250, 200, { shiftKey: true })
  editor.keyUp('Shift')
  expect(selected()).toEqual([2, 3])
  editor.key('Enter')
  expect(jig.params.layers).toBe('Gone,Walls')
  // What the command had asked for is selected as before.
  expect(selected()).toEqual([5])

  pick?.()
  // Adds Beams to the names of this stage only, and Escape drops them.
  editor.click(250, 600)
  editor.key('Escape')
  expect(jig.params.layers).toBe('Gone,Walls')
  expect([editor.activeCmd?.jig, selected()]).toEqual([jig, [5]])
})
