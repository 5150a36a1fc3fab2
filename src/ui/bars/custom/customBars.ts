import type { BarItem } from '#common/bars.ts'
import type { Toolbars } from '#common/protocol/settings.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/storage.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { copyOf, generalTables, getLeftBarData, LEFT_BAR_GENERAL_KEY, type LeftBarTables } from '../leftBar.ts'

/** The bars that a user arranges: how they are stored, read back and changed. */

export const LOCAL_STORAGE_KEY = 'customLeftBar'
export const LOCAL_STORAGE_KEY_RIGHT = 'customRightBar'
export const LOCAL_STORAGE_KEY_TOP = 'customTopBar'
const storageKeys: Record<keyof Toolbars, string> = {
  left: LOCAL_STORAGE_KEY,
  right: LOCAL_STORAGE_KEY_RIGHT,
  top: LOCAL_STORAGE_KEY_TOP,
}

/** Set while the server doesn't know the bars that are kept here. */
const UNSENT_KEY = 'customBarsUnsent'

/** A tool by its key, a group by those of its tools. */
type StoredItem = string | string[]

const keysIn = ({ children = [] }: BarItem): string[] => children.flatMap(({ key }) => key ?? [])

export const barItemsToKeys = (items: readonly BarItem[]): StoredItem[] =>
  items.flatMap((item): StoredItem[] => {
    if (item.type !== 'GROUP') return item.key ? [item.key] : []
    const keys = keysIn(item)
    return keys.length ? [keys] : []
  })

export const layoutsToKeys = (columns: readonly BarItem[]): StoredItem[][] =>
  columns.map(({ children = [] }) => barItemsToKeys(children))

const itemsOf = (stored: unknown, tables: LeftBarTables): BarItem[] =>
  (Array.isArray(stored) ? stored : []).flatMap((entry) => {
    const keys = Array.isArray(entry) ? entry.filter((key) => typeof key === 'string') : String(entry)
    const item = getLeftBarData(keys, tables)
    // A discipline that isn't there any more leaves an empty group.
    return item && (item.type !== 'GROUP' || item.children?.length) ? copyOf(item) : []
  })

const columnsOf = (stored: unknown[], tables: LeftBarTables): BarItem[] =>
  stored.map((column) => ({ type: 'LAYOUT', children: itemsOf(column, tables) }))

export const tablesOf = ({ registries, menus }: Pick<VelmoraApp, 'registries' | 'menus'>): LeftBarTables => ({
  ...generalTables(registries.tools),
  leftBarConfigGroup: menus.leftBarConfigGroup,
})

function parse(text: string | null | undefined): unknown[] | undefined {
  try {
    const stored = JSON.parse(text || 'null')
    return Array.isArray(stored) ? stored : undefined
  } catch {
    return undefined
  }
}

/** Bars as they were stored, here or on the server; a text that can't be read leaves its bar as it is. */
export function takeToolbars(app: Pick<VelmoraApp, 'registries' | 'menus'>, texts: Partial<Toolbars>): void {
  const { menus } = app
  const tables = tablesOf(app)
  const [left, right, top] = [parse(texts.left), parse(texts.right), parse(texts.top)]
  const general = menus.leftBarConfigGroup.find(({ key }) => key === LEFT_BAR_GENERAL_KEY)
  if (left && general) general.simples = columnsOf(left, tables)
  if (right) menus.rightBarData = columnsOf(right, tables)
  if (top) menus.topBarData = itemsOf(top, tables)
  menus.changed.dispatch()
}

export function readToolbars(storage: TextStorage = localTexts): Partial<Toolbars> {
  const read = (bar: keyof Toolbars) => storage.getItem(storageKeys[bar]) ?? undefined
  return { left: read('left'), right: read('right'), top: read('top') }
}

/** The three bars while they are being arranged. */
export interface Drafts {
  leftBarDataDraft: BarItem[]
  rightBarDataDraft: BarItem[]
  topBarDataDraft: BarItem[]
}

interface ToolbarApi {
  updateCustomTool(left: string, right: string, top: string): Promise<unknown>
}

/** Kept here whatever the server says to it. */
export async function saveCustomLeftBar(
  simples: readonly BarItem[],
  { rightBarDataDraft, topBarDataDraft }: Omit<Drafts, 'leftBarDataDraft'>,
  api: ToolbarApi,
  storage: TextStorage = localTexts,
): Promise<void> {
  const texts: Toolbars = {
    left: JSON.stringify(layoutsToKeys(simples)),
    right: JSON.stringify(layoutsToKeys(rightBarDataDraft)),
    top: JSON.stringify(barItemsToKeys(topBarDataDraft)),
  }
  for (const [bar, key] of Object.entries(storageKeys)) storage.setItem(key, texts[bar as keyof Toolbars])
  storage.setItem(UNSENT_KEY, 'true')
  await sendToolbars(texts, api, storage)
}

async function sendToolbars({ left, right, top }: Toolbars, api: ToolbarApi, storage: TextStorage): Promise<void> {
  try {
    await api.updateCustomTool(left, right, top)
    storage.removeItem(UNSENT_KEY)
  } catch (error) {
    console.warn(error)
  }
}

/** As the account has them in every browser; what the server hasn't got yet is sent, and not overwritten. */
export async function syncToolbars(
  app: Pick<VelmoraApp, 'registries' | 'menus'>,
  api: ToolbarApi & { getUserSetting2d(): Promise<{ toolbar?: Partial<Toolbars> }> },
  storage: TextStorage = localTexts,
): Promise<void> {
  const { left = '', right = '', top = '' } = readToolbars(storage)
  if (storage.getItem(UNSENT_KEY)) return sendToolbars({ left, right, top }, api, storage)
  const { toolbar = {} } = await api.getUserSetting2d()
  for (const [bar, key] of Object.entries(storageKeys)) {
    const text = toolbar[bar as keyof Toolbars]
    if (text) storage.setItem(key, text)
  }
  takeToolbars(app, toolbar)
}

export const getKeySetFromBarItems = (items: readonly BarItem[]): Set<string> => new Set(barItemsToKeys(items).flat())
export const getAllKeysFromBarMenuLayouts = (columns: readonly BarItem[]): Set<string> =>
  new Set(layoutsToKeys(columns).flat(2))

// ----- dragging -----

/** Where the pointer stands over a card. */
export type DropArea = 'outside' | 'prev' | 'mid' | 'next'

interface CardOptions {
  dir?: 'row' | 'column'
  /** The share of the card in its middle that takes what is dropped into it. */
  centerAreaThreshold?: number
  onlyInsertTop?: boolean
}

export function calcNewOffsetStatus(
  { x, y }: { x: number; y: number },
  rect: { left: number; top: number; right: number; bottom: number },
  dragged: BarItem | string,
  { dir = 'column', centerAreaThreshold = 0, onlyInsertTop }: CardOptions = {},
): DropArea {
  if (x < rect.left || x > rect.right || y < rect.top || y > rect.bottom) return 'outside'
  if (onlyInsertTop) return 'prev'
  const share = typeof dragged === 'string' || dragged.type === 'GROUP' ? 0 : centerAreaThreshold
  const [at, from, to] = dir === 'row' ? [x, rect.left, rect.right] : [y, rect.top, rect.bottom]
  const margin = ((to - from) * (1 - share)) / 2
  if (at - from <= margin) return 'prev'
  return to - at < margin ? 'next' : 'mid'
}

export interface Drag {
  data: BarItem | string
  /** Where it comes from; tools of the palette come from nowhere and stay there. */
  list?: BarItem[]
  index: number
}
export interface Drop {
  /** Without one the tool is taken out of its bar. */
  list?: BarItem[]
  /** Of the card under the pointer. */
  index: number
  area: DropArea
}

/** A tool that is dropped on another one makes a group of both. */
function dropIn(list: BarItem[], index: number, data: BarItem): void {
  const target = list[index]
  const children = [...(target.type === 'GROUP' ? (target.children ?? []) : [target]), data]
  const { icon, intlId } = target
  list[index] = {
    ...(target.type === 'GROUP' ? target : { type: 'GROUP', icon, intlId, key: crypto.randomUUID() }),
    children,
  }
}

/** Ends a drag; whether anything is different now. */
export function endDrag(
  { data, list: from, index }: Drag,
  { list: to, index: card, area }: Drop,
  read: (key: string) => BarItem | undefined,
): boolean {
  if (area === 'outside') return false
  const isInto = area === 'mid'
  let at = card + (area === 'next' ? 1 : 0)
  if (from && from === to && !isInto && (at === index || at === index + 1)) return false
  if (isInto && from === to && card === index) return false
  const item = typeof data === 'string' ? read(data) : data
  if (!item) return false
  from?.splice(index, 1)
  if (from && from === to && at > index) at--
  if (to && isInto) dropIn(to, at, item)
  else to?.splice(at, 0, from ? item : copyOf(item))
  return true
}

// ----- the strip below the drawing -----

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
