/*
 * Places septic tanks with the designPool command in a fake editor, first for one row of the table
 * and then for all rows merged. It checks the texts, sizes and layers of the result, and then how
 * the merged volume responds to edits and undo.
 */
import { expect, test } from 'vitest'
import archTexts from '../../../arch/shared/feature.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import devices from '../../objects/devices/feature.ts'
import type { DbPool } from '../../objects/devices/pool.ts'
import { addTank, MERGED } from '../../objects/devices/septicTank.ts'
import feature from './feature.ts'

test('the tank of the chosen row is placed with its texts; one for all buildings keeps their sum when it is resized', async () => {
  const editor = new FakeEditor([...dimensionFeatures, archTexts, devices, feature])
  const { drawing } = editor
  await editor.triggerCmd('designPool')
  editor.click(100, 100)
  // With no row chosen, a click only gives a hint.
  expect(editor.inputViewController.hint).toBe('wsd.pool.noRow')
  const values = { m: 100, bf: 0.7, qw: 150, tw: 24, qn: 0.7, tn: 90, bx: 95, Ms: 0.8, bn: 90 }
  // Two rows with equal values, so the merged tank must show twice the 12.617 of one, which is
  // 25.234.
  const rows = addTank(addTank([], values), values)
  editor.activeCmd.jig.changeParams({ rows, chosen: '2#', length: 3000 })
  editor.click(100, 100)
  editor.activeCmd.jig.changeParams({ chosen: MERGED })
  editor.click(900, 500)
  editor.cancelCmd()
  await editor.settled()
  const tanks = () => drawing.getModelsByTypeName('pool') as DbPool[]
  const written = () =>
    tanks().map((tank) =>
      tank
        .childEntities()
        .map(({ attrs }) => attrs.customedProps.content)
        .join(' '),
    )
  expect(written()).toEqual(['2# 12.617 m³', '1#+2# 25.234 m³'])
  const [first, both] = tanks()
  expect(first.attrs.customedProps).toMatchObject({ length: 3000, width: 2000, m: 100 })
  const layers = [first, ...first.childEntities()].map(({ attrs }) => drawing.getObject(attrs.layerId))
  expect(layers).toMatchObject([{ name: 'VWT_室外' }, { name: 'VWT_TEXT' }, { name: 'VWT_TEXT' }])

  // A new width leaves the summed volume as it was.
  both.editEntityByUIParams({ width: 2500 })
  expect(written()[1]).toBe('1#+2# 25.234 m³')
  // Writing m has the volume worked out anew, even though its value is the same 100 as before.
  both.editEntityByUIParams({ m: 100 })
  expect(both.attrs.customedProps.totalVolume3).not.toBe('25.234')
  await editor.undo()
  // One undo removes the merged tank along with its edits, and the first tank stays.
  expect(tanks()).toEqual([first])
})
