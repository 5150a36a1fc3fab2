import { guid } from '#common/ids.ts'
import type { BarItem } from '#common/program/bars.ts'
import type { Toolbars } from '#common/protocol/settings.ts'
import { localTexts, type TextStorage } from '#common/page/storage.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import {
  copyOf,
  defaultLeftBarData,
  defaultRightBarData,
  defaultTopBarData,
  generalTables,
  getLeftBarData,
  LEFT_BAR_GENERAL_KEY,
  type LeftBarTables,
} from '../leftBar.ts'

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
  const general = generalOf(menus)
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

const withKeys = (item: BarItem): BarItem => ({
  ...item,
  key: item.key ?? guid(),
  children: item.children?.map(withKeys),
})
const copies = (items: readonly BarItem[]) => items.map((item) => withKeys(copyOf(item)))
const used = (columns: readonly BarItem[]) => columns.filter(({ children }) => children?.length)

/** There is always an empty column to begin. */
export function keepRoom(drafts: Drafts): void {
  const room = (): BarItem => ({ type: 'LAYOUT', key: guid(), children: [] })
  drafts.leftBarDataDraft = [...used(drafts.leftBarDataDraft), room()]
  drafts.rightBarDataDraft = [...used(drafts.rightBarDataDraft), room()]
}

type Tools = Parameters<typeof defaultLeftBarData>[0]

/** All bars as they are for whoever has arranged nothing. */
export function handleReset(drafts: Drafts, tools: Tools): void {
  drafts.leftBarDataDraft = copies(defaultLeftBarData(tools))
  drafts.rightBarDataDraft = copies(defaultRightBarData(tools))
  drafts.topBarDataDraft = copies(defaultTopBarData(tools))
  keepRoom(drafts)
}

const generalOf = ({ leftBarConfigGroup }: VelmoraApp['menus']) =>
  leftBarConfigGroup.find(({ key }) => key === LEFT_BAR_GENERAL_KEY)

export function openDrafts({ menus, registries }: Pick<VelmoraApp, 'menus' | 'registries'>): Drafts {
  const drafts: Drafts = { leftBarDataDraft: [], rightBarDataDraft: [], topBarDataDraft: [] }
  handleReset(drafts, registries.tools)
  const { simples } = generalOf(menus) ?? {}
  if (simples) drafts.leftBarDataDraft = copies(simples)
  if (menus.rightBarData) drafts.rightBarDataDraft = copies(menus.rightBarData)
  if (menus.topBarData) drafts.topBarDataDraft = copies(menus.topBarData)
  keepRoom(drafts)
  return drafts
}

/** From now on the bars are as they were arranged. The server may answer when it likes: they are kept here. */
export function handleConfirm({ menus, apiService }: Pick<VelmoraApp, 'menus' | 'apiService'>, drafts: Drafts): void {
  const columns = copies(used(drafts.leftBarDataDraft))
  const right = copies(used(drafts.rightBarDataDraft))
  void saveCustomLeftBar(columns, { ...drafts, rightBarDataDraft: right }, apiService)
  const general = generalOf(menus)
  if (general) general.simples = columns
  menus.rightBarData = right
  menus.topBarData = copies(drafts.topBarDataDraft)
  menus.changed.dispatch()
}

export const getKeySetFromBarItems = (items: readonly BarItem[]): Set<string> => new Set(barItemsToKeys(items).flat())
export const getAllKeysFromBarMenuLayouts = (columns: readonly BarItem[]): Set<string> =>
  new Set(layoutsToKeys(columns).flat(2))
