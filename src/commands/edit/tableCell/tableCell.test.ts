import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import blockClasses from '#database/entities/block/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import tableClasses from '#database/entities/table/feature.ts'
import { DbTable } from '#database/entities/table/table.ts'
import textClasses from '#database/entities/text/feature.ts'
import type { ContextMenuPort } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import tableCell from './feature.ts'

type Item = Parameters<ContextMenuPort['setMenuItems']>[0][number]

/**
 * The table starts at x 0, y 500 and grows downwards. With columns of 100 and rows of 40, the
 * point 50, 480 lies in the first cell and 150, 480 in the one to its right.
 */
function open(rows = 2, cols = 2) {
  const editor = new FakeEditor([lineClass, textClasses, multiTextClass, blockClasses, tableClasses, tableCell])
  editor.drawing.fontStore = tinyFonts()
  const menu = { items: [] as Item[], isShow: false }
  const contextMenuController: ContextMenuPort = {
    get isShow() {
      return menu.isShow
    },
    setMenuItems: (items) => void (menu.items = items),
    setPosition() {},
    show: () => void (menu.isShow = true),
    hide: () => void (menu.isShow = false),
  }
  // Has to happen before a command starts, because the jig creates its menu as soon as it is
  // constructed.
  Object.assign(editor, { contextMenuController })
  const attrs = DbTable.buildTableAttributes({ rows, cols, colWidth: 100, rowHeight: 40 }, 10)
  const table = editor.store(ObjectNameEnum.Table, 1, { ...attrs, position: { x: 0, y: 500 } }) as DbTable
  const choose = (name: string) => {
    // The menu is already closed when the handler runs, and the choice must still count.
    menu.isShow = false
    menu.items.find((item) => item.name === `cmd.tableCell.${name}`)?.handle()
  }
  // Keeps what follows the last dot, so 'cmd.tableCell.mergeCell' becomes 'mergeCell' and
  // 'cmd.exit' becomes 'exit'.
  const names = () => menu.items.map(({ name }) => name.split('.').at(-1))
  return { editor, table, menu, choose, names }
}

test('the cells that were chosen are merged, and one step brings them back', async () => {
  const { editor, table, choose, names } = open()
  table.onSelectClicked({ x: 50, y: 480 })
  table.onSelectClicked({ x: 150, y: 480 }, { shift: true })
  editor.triggerCmd('modifyTableCell', { entity: table })
  expect(names()).toContain('mergeCell')
  choose('mergeCell')
  // Two of the four cells have become one, which leaves three. This and the empty selection hold
  // before the batch has settled.
  expect(table.tableCells).toHaveLength(3)
  expect(editor.drawing.selectSet.getSelectNum()).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['ModifyTableCellCmd'])
  await editor.undo()
  expect(table.tableCells).toHaveLength(4)
})

test('a table on a locked layer has no menu', async () => {
  const { editor, table, menu } = open()
  table.setLocked(true)
  table.onSelectClicked({ x: 50, y: 480 })
  editor.triggerCmd('modifyTableCell', { entity: table })
  await editor.settled()
  // The command refuses the locked table before a jig exists, so no menu opens and no command
  // stays active.
  expect([menu.isShow, editor.activeCmd]).toEqual([false, undefined])
})

test('what is impossible is not offered, and a menu that closes without a choice changes nothing', async () => {
  const { editor, table, menu, names } = open(1, 1)
  table.onSelectClicked({ x: 50, y: 480 })
  editor.triggerCmd('modifyTableCell', { entity: table })
  // One cell can be neither merged nor removed, so those three entries are missing.
  expect(names()).toEqual(['insertUpRow', 'insertBottomRow', 'insertLeftCol', 'insertRigtCol', 'splitCell', 'exit'])
  menu.isShow = false
  // The jig notices the closed menu only on its next update, which this move brings about.
  editor.move(500, 500)
  expect(editor.activeCmd).toBeUndefined()
  await editor.settled()
  expect(editor.batches).toEqual([])
})
