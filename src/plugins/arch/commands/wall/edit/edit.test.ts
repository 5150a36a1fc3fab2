/*
 * Runs the wall editing commands on a fake editor that holds two parallel walls, and checks how
 * the walls look and what is stored afterwards. Each test builds its own plan, so no setting or
 * change carries over to the next.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../../objects/wall/feature.ts'
import type { DbWall } from '../../../objects/wall/wall.ts'
import { MaterialNameEnum } from '../../../shared/materials.ts'
import shared from '../../../shared/feature.ts'
import edits from './feature.ts'

const plan = () => {
  const editor = new FakeEditor([core, line, arc, hatch, block, shared, walls, edits])
  const at = (x: number, y: number) => ({ x, y })
  // The walls share a right width of 10 but differ at the left, 10 against 30, which the panel
  // test relies on.
  const stored = [
    { start: at(100, 200), end: at(900, 200), leftWidth: 10, rightWidth: 10 },
    { start: at(100, 600), end: at(900, 600), leftWidth: 30, rightWidth: 10 },
  ].map((customedProps, i) => editor.store('wall', i + 1, { customedProps }) as DbWall)
  return { editor, stored }
}

test('all walls show their axes, and hide them again', async () => {
  const { editor, stored } = plan()
  // Counts the centre lines among what each wall draws, asked anew at every call.
  const axes = () => stored.map((wall) => wall.entities().filter(({ attrs }) => attrs.lineType === 'CENTER').length)
  for (const expected of [
    [1, 1],
    [0, 0],
  ]) {
    // The same command runs twice: the first run turns the axes on, the second turns them off.
    await editor.triggerCmd('displayWallLine')
    await editor.settled()
    expect(axes()).toEqual(expected)
  }
})

test('what is changed in the panel goes for all selected walls, the rest stays theirs', async () => {
  const { editor, stored } = plan()
  let change: ((data: object, type: string) => void) | undefined
  let shown: object | undefined
  // Keeps what the panel was opened with and lets the test send changes as a user would. The merge
  // is shallow, so widths sent by the test replace the whole widths object.
  const showModal = (inputs: { params: object }, callback: typeof change) => {
    shown = inputs.params
    change = (data, type) => callback?.({ ...inputs.params, ...data }, type)
  }
  editor.externalUI = [{ cmd: 'updateWall', externalUI: { showModal } as never }]
  await editor.triggerCmd('updateWall')
  editor.type('all')
  editor.key('Enter')
  // What they don't share is empty.
  expect(shown).toMatchObject({ widths: { rightWidth: 10 }, material: MaterialNameEnum.BRICK })
  // No left width is sent, so the walls must keep their own 10 and 30 while both right widths
  // become 20.
  change?.({ material: MaterialNameEnum.CURTWALL, widths: { rightWidth: 20 } }, 'apply')
  // Nothing is stored before the end.
  expect(stored[0].customedProps.material).toBe(MaterialNameEnum.BRICK)
  editor.key('Enter')
  await editor.settled()
  const told = stored.map(({ customedProps: { material, leftWidth, rightWidth }, layer }) => [
    material,
    leftWidth,
    rightWidth,
    layer?.name,
  ])
  // The new material also moves both walls to the curtain wall layer.
  expect(told).toEqual([
    [MaterialNameEnum.CURTWALL, 10, 20, 'VCH_CURTWALL'],
    [MaterialNameEnum.CURTWALL, 30, 20, 'VCH_CURTWALL'],
  ])
  // Both walls are changed in a single commit.
  expect(editor.batches).toEqual(['UpdateWallCmd'])
})
