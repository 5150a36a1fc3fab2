import { guid } from '#common/ids.ts'
import { BAR_PLACES, type BarEditor, type BarItem, formatBarConfig, type Tool } from '#common/program/bars.ts'
import { DISCIPLINES, type MenuGroup } from '#editor/app/menus.ts'

/** What the left bar holds: tabs of the disciplines, and the tools of the general one, which the user may arrange. */

export const LEFT_BAR_GENERAL_KEY = 'general'
export const LEFT_BAR_GENERAL = 'menu.left.general'

/** Where items are found by the keys under which arranged bars are stored. */
export interface LeftBarTables {
  /** Groups have keys in lower case: those of their places. */
  GENERAL_GROUPS: ReadonlyMap<string, BarItem>
  GENERAL_MENUS: ReadonlyMap<string, BarItem>
  leftBarConfigGroup: readonly MenuGroup[]
}

const ofPlace = (tools: readonly Tool<BarItem>[], wanted: string) =>
  tools.flatMap(({ place, item }) => (place === wanted ? item : []))

export function generalTables(tools: readonly Tool<BarItem>[]): Omit<LeftBarTables, 'leftBarConfigGroup'> {
  const general = tools.filter(({ place }) => !/^(left|right|header|float|menu)\b/.test(place))
  const places = BAR_PLACES.filter((place) => general.some((tool) => tool.place === place))
  const group = (place: string): BarItem => {
    const children = ofPlace(general, place).filter(({ type }) => type === 'BUTTON')
    return { type: 'GROUP', key: place, intlId: `menu.ribbon.${place}`, icon: children[0]?.icon, children }
  }
  const buttons = flat(tools.map(({ item }) => item)).filter(({ type, key }) => type === 'BUTTON' && key)
  return {
    GENERAL_GROUPS: new Map(places.map((place) => [place, group(place)])),
    // Of the tools that stand in several places, the first counts.
    GENERAL_MENUS: new Map(buttons.reverse().map((item) => [item.key as string, item])),
  }
}

const column = (children: BarItem[]): BarItem => ({ type: 'LAYOUT', children })

/** How many tools of a region stand in the left bar by themselves; the rest is in its group. */
const LEADING = { 'home.draw': 5, 'home.modify': 5, 'home.text': 2 }

export function defaultLeftBarData(tools: readonly Tool<BarItem>[]): BarItem[] {
  const { GENERAL_GROUPS } = generalTables(tools)
  const own = ofPlace(tools, 'left.general')
  const regions = Object.entries(LEADING).flatMap(([place, count]) => {
    const group = GENERAL_GROUPS.get(place)
    const all = group?.children ?? []
    if (!group) return []
    return column(all.length > count ? [...all.slice(0, count), { ...group, icon: 'more' }] : all)
  })
  return own.length ? [...regions, column(own)] : regions
}

/** The bar of drawings that are open for reading. */
export const defaultRightBarData = (tools: readonly Tool<BarItem>[]): BarItem[] => [column(ofPlace(tools, 'right'))]

/** Where the left bar has no tools of its own, the one in the header has a list for each region of the ribbon. */
export function defaultTopBarData(tools: readonly Tool<BarItem>[]): BarItem[] {
  const groups = [...generalTables(tools).GENERAL_GROUPS]
  return groups.flatMap(([place, group]) =>
    place in LEADING || place === 'layout' || !group.children?.length ? [] : group,
  )
}

const flat = (items: readonly BarItem[]): BarItem[] =>
  items.flatMap((item) => (item.type === 'GROUP' ? flat(item.children ?? []) : item))

/** A discipline has more tools than a window is high: those of one `order` are behind the one that leads. */
function behindLeading(discipline: string, tools: readonly Tool<BarItem>[]): BarItem[] {
  const topics = new Map<number, BarItem[]>()
  for (const { order = Infinity, leads, item } of tools) {
    const others = topics.get(order) ?? []
    topics.set(order, leads ? [item, ...others] : [...others, item])
  }
  return [...topics].flatMap(([order, items]) => {
    const children = flat(items)
    if (children.length < 3) return items
    const [defaultItem] = children
    const { icon, intlId } = defaultItem
    return { type: 'GROUP', key: `${discipline}${order}`.toLowerCase(), icon, intlId, defaultItem, children }
  })
}

/** The tabs that the features fill. */
export const disciplineGroups = (tools: readonly Tool<BarItem>[]): MenuGroup[] =>
  DISCIPLINES.flatMap((key) => {
    if (key === LEFT_BAR_GENERAL_KEY) return { key, intlId: LEFT_BAR_GENERAL, icon: key }
    const items = behindLeading(
      key,
      tools.filter(({ place }) => place === `left.${key}`),
    )
    return items.length ? { key, intlId: `menu.left.${key}`, icon: key, children: [column(items)] } : []
  })

export function getLeftBarDataItemByKey(key: string, tables: LeftBarTables): BarItem | undefined {
  const table = key === key.toLowerCase() ? tables.GENERAL_GROUPS : tables.GENERAL_MENUS
  const found = table.get(key)
  if (found) return found
  const items = tables.leftBarConfigGroup
    .flatMap(({ children = [] }) => children)
    .flatMap(({ children = [] }) => children)
    .flatMap((item) => (item.type === 'GROUP' ? [item, ...(item.children ?? [])] : item))
  const other = items.find((item) => item.key === key)
  return other && copyOf(other)
}

/** Deep, with the flags that are functions. */
export const copyOf = (item: BarItem): BarItem => ({
  ...item,
  ...(typeof item.action === 'object' && { action: { ...item.action } }),
  ...(item.defaultItem && { defaultItem: copyOf(item.defaultItem) }),
  ...(item.children && { children: item.children.map(copyOf) }),
})

/** A list of keys gives a group of these tools, a single key its item, or nothing. */
export function getLeftBarData(keys: string | readonly string[], tables: LeftBarTables): BarItem | undefined {
  if (typeof keys !== 'string') {
    const children = keys
      .map((key) => getLeftBarDataItemByKey(key, tables))
      .filter((item): item is BarItem => item?.type === 'BUTTON')
    // What was a group of its own keeps its name; any other is named after its first tool.
    const own = [...tables.GENERAL_GROUPS.values()].find((group) => keysOf(group).join() === keys.join())
    const { icon, intlId } = own ? { icon: 'more', intlId: own.intlId } : (children[0] ?? {})
    return { type: 'GROUP', key: guid(), icon, intlId, children }
  }
  const item = getLeftBarDataItemByKey(keys, tables)
  if (item?.type !== 'GROUP' || !item.defaultItem) return item
  const { defaultItem: _face, ...rest } = copyOf(item)
  return rest
}

const keysOf = ({ children = [] }: BarItem) => children.flatMap(({ key }) => key ?? [])

/** The columns as an editor shows them; those without any tool are left out. */
export const formatLeftBarSimples = (editor: BarEditor, layouts: readonly BarItem[]): BarItem[] =>
  layouts.flatMap((layout) => {
    const { children = [] } = formatBarConfig(layout, editor)
    return children.length ? { ...layout, children } : []
  })
