import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import titles from '../../objects/annotation/graph/feature.ts'
import type { DbGraphDimension } from '../../objects/annotation/graph/graphDimension.ts'
import shared from '../../shared/feature.ts'
import title from './title/feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, line, polyline, block, text, multiText, shared, titles, title])
})

test('title and scale stand about the click, with the text style of marks, in one step', async () => {
  await editor.triggerCmd('graphDimension')
  editor.click(500, 300)
  expect(editor.activeCmd).toBeUndefined()
  const [mark] = editor.drawing.entities() as DbGraphDimension[]
  const { position, textStyleId } = mark.attrs
  expect(position.x + mark.getWidth() / 2).toBeCloseTo(500)
  expect(position.y).toBe(300)
  expect(editor.drawing.textStyles.find(({ selId }) => selId === textStyleId)?.attrs.name).toBe('_VCH_DIM')
  await editor.undo()
  expect(editor.drawing.entities()).toEqual([])
})
