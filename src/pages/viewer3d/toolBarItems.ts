import type { ToolBarItem } from '#viewer3d/viewer/feature.ts'

export interface ToolBarOptions {
  isMobile?: boolean
  isCompare?: boolean
  /** Keys of items, or "key@sub-item". */
  excludes?: readonly string[]
}

/** Where items are shown that aren't everywhere. */
const inModel = new Set(['info', 'PMI', 'select', 'hidden', 'explodedView', 'extraction', 'display'])
const inComparison = new Set(['compareInfo', 'checkDifferences', 'displaySetting'])
const onDesktop = new Set(['compareInfo', 'measure', 'profile', 'coordinateSystem', ...inModel])
onDesktop.delete('display')

/** How many display modes a telephone offers. */
const MOBILE_MODES = 4

/** The items of the toolbar for one kind of page. The list itself stays as it is. */
export function getToolBar(
  items: Readonly<Record<string, ToolBarItem>>,
  { isMobile = false, isCompare = false, excludes = [] }: ToolBarOptions,
): Record<string, ToolBarItem> {
  const away = new Set(excludes)
  return Object.fromEntries(
    Object.entries(items).map(([key, item]) => {
      const isWrong = (isCompare ? inModel : inComparison).has(key) || (isMobile && onDesktop.has(key))
      const func = item.func
        ?.slice(0, isMobile && key === 'display' ? MOBILE_MODES : undefined)
        .filter(({ id }) => !away.has(`${key}@${id}`))
      return [key, { ...item, func, visible: (item.visible ?? true) && !isWrong && !away.has(key) }]
    }),
  )
}

/** Another page that shows a model in a frame has tools of its own, unless the model was shared with it. */
const IN_FRAMES = ['info', 'hidden', 'select', 'coordinateSystem']

/** The tabs of the desktop program are frames as well. Only there are names that end so. */
const TAB = '.velmora.localhost'

interface Place {
  top: unknown
  self: unknown
  location: Pick<Location, 'search' | 'hostname'>
}

export const excludedHere = ({ top, self, location }: Place = window): string[] =>
  top === self || location.hostname.endsWith(TAB) || location.search.includes('share') ? [] : IN_FRAMES
