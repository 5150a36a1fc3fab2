import {
  BAR_PLACES,
  type BarEditor,
  type BarItem,
  type BarPlace,
  checkBarItem,
  type Tool,
} from '#common/program/bars.ts'

/** The records of the ribbon, and how its tools find room. */

export interface RibbonRegion {
  /** The title, by which it is known too. */
  regionName: string
  /** What finds no room goes into the list of the region. */
  isAdaptive: boolean
  firstDisplayItems: { children: BarItem[] }
  /** What always stands in the list. */
  otherHideItems: { children: BarItem[] }
}

export interface RibbonTab {
  key: string
  title: string
  configData: RibbonRegion[]
}

const TABS = ['home', 'insert', 'annotate', 'view', 'layout']

interface RibbonOptions {
  editor: BarEditor
  text(id: string): string
  /** Only what the editor allows: the drawing is open for reading. */
  lock?: boolean
  /** Which sheet is shown now; -1 is the model. */
  newIndex?: number
}

const tabOf = (place: string) => place.split('.')[0]

/**
 * The tabs with their regions, from the tools of all features. What may be done while reading is little: it stands in
 * one tab, each tool once.
 */
export function initData(
  tools: readonly Tool<BarItem>[],
  { editor, text, lock = false, newIndex = -1 }: RibbonOptions,
): RibbonTab[] {
  const regionOf = (place: BarPlace, except: ReadonlySet<string | undefined>): RibbonRegion[] => {
    const all = tools.flatMap((tool) => (tool.place === place ? tool.item : []))
    // Fields change what they show.
    const isForReading = (item: BarItem) =>
      item.type !== 'COMPONENT' && !except.has(item.key) && checkBarItem(item, editor)
    const children = lock ? all.filter(isForReading) : all
    const regionName = text(`menu.ribbon.${place}`)
    return children.length
      ? [{ regionName, isAdaptive: true, firstDisplayItems: { children }, otherHideItems: { children: [] } }]
      : []
  }
  const tab = (key: string, places: readonly BarPlace[]): RibbonTab[] => {
    const configData: RibbonRegion[] = []
    for (const place of places) {
      const shown = configData.flatMap((region) => region.firstDisplayItems.children.map((item) => item.key))
      configData.push(...regionOf(place, new Set(shown)))
    }
    return configData.length ? [{ key, title: text(`menu.ribbon.${key}`), configData }] : []
  }
  const shownTabs = TABS.filter((key) => key !== 'layout' || newIndex >= 0)
  const places = BAR_PLACES.filter((place) => shownTabs.includes(tabOf(place)))
  if (!lock)
    return shownTabs.flatMap((key) =>
      tab(
        key,
        places.filter((place) => tabOf(place) === key),
      ),
    )
  const isView = (place: string) => tabOf(place) === 'view'
  return tab('view', [...places.filter(isView), ...places.filter((place) => !isView(place))])
}

/** What was pressed becomes the face of the groups that have it. */
export function chooseFace(tabs: readonly RibbonTab[], pressed: BarItem): readonly RibbonTab[] {
  const { icon, action, intlId } = pressed
  if (!icon || !action) return tabs
  const change = (item: BarItem): BarItem => {
    const { defaultItem, children = [], isReplaceSelectedName } = item
    if (!defaultItem || !children.some((child) => child.intlId === intlId)) return item
    return { ...item, defaultItem: { ...defaultItem, icon, action, ...(isReplaceSelectedName && { intlId }) } }
  }
  const changeAll = ({ children }: { children: BarItem[] }) => ({ children: children.map(change) })
  return tabs.map((tab) => ({
    ...tab,
    configData: tab.configData.map((region) => ({
      ...region,
      firstDisplayItems: changeAll(region.firstDisplayItems),
      otherHideItems: changeAll(region.otherHideItems),
    })),
  }))
}

// ----- room -----

/** In pixels, as the style sheet has them: of a small tool with its gap, at the mouse and under fingers. */
export const SMALL = 29
export const SMALL_TOUCHED = 37
const LARGE = 44
const LARGE_EDGE = 8
const MORE = 16
const REGION_EDGE = 11

export interface Arrangement {
  large: BarItem[]
  /** Small tools and fields: an upper and a lower row. */
  rows: [BarItem[], BarItem[]]
  /** What stands in the list alone. */
  rest: BarItem[]
  width: number
}

const isLarge = (item: BarItem) => item.type !== 'COMPONENT' && (item.iconSize ?? 0) >= 24

/** The first `count` buttons of a region; fields stay in any case, in the lower row unless they name the upper one. */
export function arrange(
  { firstDisplayItems, otherHideItems }: RibbonRegion,
  measure: (text: string) => number,
  count = Infinity,
  small = SMALL,
): Arrangement {
  const { children } = firstDisplayItems
  const fields = children.filter((item) => item.type === 'COMPONENT')
  const buttons = children.filter((item) => item.type !== 'COMPONENT' && item.type !== 'DIVIDER')
  const inOrder = [...buttons.filter(isLarge), ...buttons.filter((item) => !isLarge(item))]
  const shown = inOrder.slice(0, count)
  const large = shown.filter(isLarge)
  const rows: Arrangement['rows'] = [[], []]
  const widths = [0, 0]
  const put = (item: BarItem, row: 0 | 1, width: number) => {
    rows[row].push(item)
    widths[row] += width
  }
  for (const field of fields) put(field, field.gridAreas?.startsWith('1') ? 0 : 1, (field.width ?? 100) + 5)
  for (const item of shown.slice(large.length)) put(item, widths[0] <= widths[1] ? 0 : 1, small)
  const largeWidth = (item: BarItem) =>
    1 + Math.max(LARGE, Math.ceil(measure((item.defaultItem ?? item).intlId ?? '')) + LARGE_EDGE)
  const rest = [...inOrder.slice(shown.length), ...otherHideItems.children]
  const width =
    large.reduce((sum, item) => sum + largeWidth(item), 0) +
    Math.max(...widths) +
    (rest.length ? MORE : 0) +
    REGION_EDGE
  return { large, rows, rest, width }
}

/** As much of each region as there is room for. The region with the most small tools gives up its last one first. */
export function fitRegions(
  regions: readonly RibbonRegion[],
  measure: (text: string) => number,
  room: number,
  size = SMALL,
): Arrangement[] {
  const fitted = regions.map((region) => arrange(region, measure, Infinity, size))
  const counts = fitted.map(
    ({ large, rows }) => large.length + rows.flat().filter((i) => i.type !== 'COMPONENT').length,
  )
  const widthOf = (all: readonly Arrangement[]) => all.reduce((sum, one) => sum + one.width, 0)
  /** Two rows become narrower together: one of the last two tools that went may still find room. */
  const refilled = () => {
    for (const [i, region] of regions.entries())
      while (fitted[i].rest.length > region.otherHideItems.children.length) {
        const more = arrange(region, measure, counts[i] + 1, size)
        if (widthOf(fitted.with(i, more)) > room) break
        fitted[i] = more
        counts[i]++
      }
    return fitted
  }
  for (;;) {
    if (widthOf(fitted) <= room) return refilled()
    // One button of each region stays, so that its list can be recognised.
    const small = fitted.map(({ large }, i) => counts[i] - Math.max(large.length, 1))
    // Large tools go when no small one is left.
    const candidates = Math.max(...small) > 0 ? small : counts.map((count) => count - 1)
    const most = Math.max(...candidates)
    if (most <= 0) return fitted
    const at = candidates.lastIndexOf(most)
    fitted[at] = arrange(regions[at], measure, --counts[at], size)
  }
}
