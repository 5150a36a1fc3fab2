/*
 * Checks the edits of dimension chains twice over: as plain functions on lists of points, and as
 * commands run in a fake editor with clicks, selection and undo. Chains are built from x positions
 * and read back as x positions, so an expected result is a short row of numbers. A new editor is
 * made before each test, and the helper that adds entities works on whichever editor is current.
 */
import { beforeEach, expect, test } from 'vitest'
import dimensionCommands from '#commands/dimension/continue/feature.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { Feature } from '#common/feature.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import type { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import dimensions from './feature.ts'
import { connected, withEquations, withoutItem } from './chainEdits.ts'

/**
 * Loaded eagerly, so that the list is complete when the editor is built from it.
 */
const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    ['/src/database/**/feature.ts', '/src/plugins/arch/{objects,shared}/**/feature.ts'],
    {
      eager: true,
    },
  ),
).map((module) => module.default)

/** Along the x axis, its line 500 above. */
const chain = (...xs: number[]): ChainItem[] =>
  xs.slice(1).map((x, i) => ({
    linePoint1: { x: xs[i], y: 0 },
    linePoint2: { x, y: 0 },
    dimLinePoint: { x, y: 500 },
  }))
/**
 * The start of the first dimension, then the end of each one. A missing chain gives [undefined],
 * so a refused connection can't pass for a joined one.
 */
const stops = (items: readonly ChainItem[] = []) => [items[0]?.linePoint1.x, ...items.map((item) => item.linePoint2.x)]

test('equal neighbours become one dimension with an equation, whose figures follow the distance', async () => {
  // The lengths are 900, 900, 900 and 1300: the first three form one run from 0 to 2700, and the
  // last stays as it is.
  const items = withEquations(chain(0, 900, 1800, 2700, 4000))
  expect(stops(items)).toEqual([0, 2700, 4000])
  await add('AxisNetDimension', { customedProps: { drawingRatio: 100, alignedDimensions: items } })
  const [stored] = editor.drawing.entities() as DbContinueDimension[]
  const shown = () => stored.getEditTexts().map((text) => text.getNormalString())
  expect(shown()).toEqual(['3×900=2700', '1300'])
  // Opened for editing and left as it was.
  const [{ attrs }] = stored.getEditTexts()
  stored.replaceAttrs(stored.getAttrsAfterChangingText(attrs, 0))
  // The end of the merged dimension moves from 2700 to 3000. The count 3 stays, the share becomes
  // 3000 / 3 = 1000, and the neighbour shrinks from 1300 to 1000.
  stored.moveGripPointsAt(3, { x: 3000, y: 0 })
  expect(shown()).toEqual(['3×1000=3000', '1000'])
})

test('a dimension is taken out, and chains in line are connected, whichever way they run', () => {
  const [left, right] = withoutItem(chain(0, 100, 300, 600), 1)
  expect([stops(left), stops(right)]).toEqual([
    [0, 100],
    [300, 600],
  ])
  // Its points run from 600 to 300, so it has to be turned round before it fits behind the left
  // chain. In all three pairs the gap from 100 to 300 is filled with a dimension of its own.
  const backwards = chain(600, 300)
  for (const [a, b] of [
    [left, right],
    [right, left],
    [left, backwards],
  ])
    expect(stops(connected(a, b))).toEqual([0, 100, 300, 600])
  // The second chain begins at 200, before the first ends at 300: a gap of -100 is an overlap.
  expect(connected(chain(0, 300), chain(200, 600))).toBeUndefined()
  // Here the dimension line lies at 700 instead of 500, which is 200 aside where 1 is allowed.
  expect(connected(left, [{ ...right[0], dimLinePoint: { x: 600, y: 700 } }])).toBeUndefined()
})

/**
 * Assigned before each test; helpers must read it when they are called, not when they are defined.
 */
let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...features, dimensionCommands, dimensions])
})
const add = (typeName: string, attrs: object) =>
  commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'test', [], (transaction) =>
    transaction.newEntity(typeName, { parent_id: editor.drawing.id, ...attrs }),
  )

test('a chain that loses a dimension becomes two, and one undo makes it whole', async () => {
  await add('AxisNetDimension', { customedProps: { drawingRatio: 100, alignedDimensions: chain(0, 1000, 2000, 3000) } })
  await editor.triggerCmd('cancelDimension')
  // On the dimension line, in the middle of the second dimension, which runs from 1000 to 2000.
  editor.click(1500, 500)
  const chains = () =>
    editor.drawing.entities().map((entity: DbEntity) => stops(entity.attrs.customedProps.alignedDimensions))
  expect(chains()).toEqual([
    [0, 1000],
    [2000, 3000],
  ])
  await editor.undo()
  expect(chains()).toEqual([[0, 1000, 2000, 3000]])
})

test('a radius of a discipline stands in its own style at the scale of the drawing', async () => {
  await add('circle', { cx: 0, cy: 0, radius: 1000 })
  await editor.triggerCmd('majorRadialDimension', { subType: 'wsd' })
  editor.click(1000, 0)
  editor.click(1500, 500)
  const [, mark] = editor.drawing.entities()
  expect([mark.typeName, mark.layer?.name]).toEqual(['majorRadialDimension', 'VWT_DIM'])
  // The mark is a container; the style is set on the dimension nested in it.
  const [dimension] = mark.childEntities()
  const style = editor.drawing.dimensionStyles.find(({ selId }) => selId === dimension.attrs.styleId)
  expect(style?.attrs.name).toBe(`MAJOR_RADIA_${editor.systemSetting.globalScale}`)
})

test.each([2, 1])(
  'selected chains are connected at once; with one of them the other is asked for: %i',
  async (selected) => {
    const chains = () => editor.drawing.entities() as DbContinueDimension[]
    for (const xs of [chain(0, 1000), chain(1000, 3000)])
      await add('AxisNetDimension', { customedProps: { drawingRatio: 100, alignedDimensions: xs } })
    editor.drawing.selectSet.addEntities(chains().slice(0, selected))
    await editor.triggerCmd('connectDimension')
    // This point lies on the second chain, the one that wasn't selected. With both selected no
    // click is needed.
    if (selected === 1) editor.click(2500, 500)
    expect(editor.activeCmd).toBeUndefined()
    // The chains touch at 1000, so they join without a dimension in between, and one entity is
    // left of the two.
    expect(chains().map(({ items }) => stops(items))).toEqual([[0, 1000, 3000]])
  },
)
