import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import lineClass from '#database/entities/line/feature.ts'
import { DbLine } from '#database/entities/line/line.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import move from '#commands/modify/move/feature.ts'
import type { Dimension } from './associatedDimensions.ts'

/** From the end of one line to the end of another. */
class Measure extends DbLine {
  static override readonly typeName = ObjectNameEnum.AlignedDimension
  static override readonly drawingAttributeName = 'alignedDimensions'

  getDimensionsByEntity(entity: DbEntity) {
    const end = [line, other].indexOf(entity) + 1
    return end ? [{ dimension: this as Dimension, options: [end] }] : []
  }
  updateByAssociatedEntity({ attrs }: DbEntity, [end]: unknown[] = []) {
    this.updateAttrs((draft) => {
      Object.assign(draft, { [`x${end}`]: attrs.x2, [`y${end}`]: attrs.y2 })
    })
    return []
  }
}

let editor: FakeEditor
let line: DbEntity
let other: DbEntity
let measure: DbEntity

beforeEach(() => {
  editor = new FakeEditor([lineClass, { classes: [Measure] }, move])
  line = editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 100, x2: 50, y2: 100 })
  other = editor.store(ObjectNameEnum.Line, 2, { x1: 0, y1: 300, x2: 50, y2: 300 })
  measure = editor.store(ObjectNameEnum.AlignedDimension, 3, { x1: 50, y1: 100, x2: 50, y2: 300 })
})

const ends = ({ attrs: { x1, y1, x2, y2 } }: DbEntity) => [x1, y1, x2, y2]
const shown = () => [...editor.previews].filter(({ typeName }) => typeName === Measure.typeName).map(ends)

test('a dimension follows what it measures, on the screen at once and in the same batch', async () => {
  editor.triggerCmd('move')
  editor.click(25, 100)
  editor.key('Enter')
  editor.click(0, 0)
  editor.move(5, 5)
  editor.move(10, 20)
  expect(shown()).toEqual([[60, 120, 50, 300]])
  expect(ends(measure)).toEqual([50, 100, 50, 300])
  editor.click(10, 20)
  expect(ends(measure)).toEqual([60, 120, 50, 300])
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['MoveCmd'])
  await editor.undo()
  expect([line.attrs.x1, measure.attrs.x1]).toEqual([0, 50])
})

test('between two moved entities it is shown once; moved itself, it goes as a whole', () => {
  editor.triggerCmd('move')
  editor.click(25, 100)
  editor.click(25, 300)
  editor.key('Enter')
  editor.click(0, 0)
  editor.move(10, 20)
  expect(shown()).toEqual([[60, 120, 60, 320]])
  editor.cancelCmd()

  editor.triggerCmd('move')
  editor.type('all')
  editor.key('Enter')
  editor.click(0, 0)
  editor.move(10, 20)
  expect(shown()).toEqual([])
  editor.click(10, 20)
  expect(ends(measure)).toEqual([60, 120, 60, 320])
})
