import type { BarItem } from '#common/program/bars.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { LEFT_BAR_GENERAL_KEY, type LeftBarTables } from '../leftBar.ts'

/** The tools that a user has picked for the strip below the drawing. */

export interface StripTool {
  id: string
  module: string
  item: BarItem
}

/** Everything that can be picked, by discipline. */
export function toolsOfModules({ GENERAL_GROUPS, leftBarConfigGroup }: LeftBarTables): StripTool[] {
  const flat = (items: readonly BarItem[] = []): BarItem[] =>
    items.flatMap((item) => (item.type === 'BUTTON' ? item : flat(item.children)))
  const modules = [
    { key: LEFT_BAR_GENERAL_KEY, items: [...GENERAL_GROUPS.values()] },
    ...leftBarConfigGroup.flatMap(({ key, children }) =>
      key && key !== LEFT_BAR_GENERAL_KEY ? { key, items: children ?? [] } : [],
    ),
  ]
  const all = modules.flatMap(({ key: module, items }) =>
    flat(items).flatMap((item) => (item.key ? { id: `${module}:${item.key}`, module, item } : [])),
  )
  return [...new Map(all.map((tool) => [tool.id, tool])).values()]
}

/** Those of one discipline stand together, in the order of the disciplines. */
export function sortIds(ids: readonly string[], modules: readonly string[]): string[] {
  const place = (id: string) => modules.indexOf(id.split(':', 1)[0])
  return [...ids].sort((a, b) => place(a) - place(b))
}

/** The checked ones change places with those before them; at the very front they stay. */
export function moveForward(ids: readonly string[], checked: ReadonlySet<string>): string[] {
  const moved = [...ids]
  const first = moved.findIndex((id) => !checked.has(id))
  for (let i = Math.max(first, 1); first >= 0 && i < moved.length; i++)
    if (checked.has(moved[i])) [moved[i - 1], moved[i]] = [moved[i], moved[i - 1]]
  return moved
}
export const moveBackward = (ids: readonly string[], checked: ReadonlySet<string>): string[] =>
  moveForward([...ids].reverse(), checked).reverse()

const STRIP_KEY = 'customToolBar'
type Strip = Pick<VelmoraApp['menus'], 'customToolIds' | 'enableToolbarSetting' | 'enableRightBarSetting'>

/** What the user's settings say of the further bars, here or on the server. */
export function takeStrip({ menus }: Pick<VelmoraApp, 'menus'>, strip: Partial<Strip>, storage = localTexts): void {
  Object.assign(menus, strip)
  const { customToolIds, enableToolbarSetting, enableRightBarSetting } = menus
  writeLocal(STRIP_KEY, { customToolIds, enableToolbarSetting, enableRightBarSetting }, storage)
  menus.changed.dispatch()
}
export const readStrip = (storage: TextStorage = localTexts): Partial<Strip> => readLocal(STRIP_KEY, {}, storage) ?? {}
