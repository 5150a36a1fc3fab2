/** The tools of all bars are plain records: whoever adds a command says where it stands, and the bars show it. */

export const BarType = {
  /** Items shown together, with one of them as the face. */
  GROUP: 'GROUP',
  /** A component that a feature has registered by name. */
  COMPONENT: 'COMPONENT',
  /** A row or column; the top level of every bar is one. */
  LAYOUT: 'LAYOUT',
  BUTTON: 'BUTTON',
  DIVIDER: 'DIVIDER',
} as const
export type BarType = keyof typeof BarType

export const LayoutMode = {
  LEFT: 'left',
  RIGHT: 'right',
  CENTER: 'center',
  BETWEEN: 'between',
  LEFT_0: 'left-0',
} as const
export type LayoutMode = (typeof LayoutMode)[keyof typeof LayoutMode]

/** Asked each time that the bar is prepared or drawn. One that is absent is not false. */
export type BarFlag = boolean | (() => boolean)

export interface CommandAction {
  cmd: string
  subType?: string
  /** The tool stays usable though the editor doesn't allow the command. */
  ignoreAllowed?: BarFlag
}

export interface BarItem {
  type: BarType
  /** Own bars are stored as keys. One in lower case alone names a group, so tools have a capital: "DrawLine". */
  key?: string
  /** Message identifier of label and tooltip. */
  intlId?: string
  /** Name of a path among the `icons` of the features. */
  icon?: string
  visible?: BarFlag
  /** Whoever embeds the page may hide it by each of these names among the visible parts of the application. */
  part?: string | readonly string[]
  /** Projects that are set up for this discipline leave it out. */
  notIn?: string
  disabled?: BarFlag
  /** A command, or the name of one of the features' `actions`. */
  action?: string | CommandAction
  /** Name among the features' `barComponents`. */
  component?: string
  children?: BarItem[]
  /** The face of a group. */
  defaultItem?: BarItem
  /** With the face its label changes too. */
  isReplaceSelectedName?: boolean
  mode?: LayoutMode
  /** Of the parent's width. */
  percent?: number
  /** Drawn as switched on, also while no command of its runs. */
  isSelected?: BarFlag
  iconSize?: number
  /** Pixels that a component takes in the ribbon; 100 without it. */
  width?: number
  /** Of a component in the ribbon: beginning with 1 it stands in the upper row. */
  gridAreas?: string
  textWrap?: string
  placeSelf?: string
  layoutDirection?: 'row' | 'column'
}

/**
 * Where tools stand: "home.draw" is the region "draw" in the tab "home" of the ribbon, "view" the region of that tab
 * without a name of its own. The right bar takes the place of the left one while a drawing is open for reading, and
 * `menu` is the list behind the sign beside the logo, and `float` a small bar over the drawing.
 */
export const BAR_PLACES = [
  'home.clipboard',
  'home.draw',
  'home.modify',
  'home.text',
  'home.layers',
  'home.properties',
  'insert',
  'insert.blocks',
  'insert.references',
  'insert.groups',
  'annotate',
  'annotate.text',
  'annotate.dimension',
  'annotate.styles',
  'view',
  'view.select',
  'view.macro',
  'view.settings',
  'layout',
  'left.general',
  'left.arch',
  'left.wsd',
  'left.arch-electric',
  'left.hvac',
  'left.electrical',
  'left.structure',
  'right',
  'header',
  'float',
  'menu',
] as const
export type BarPlace = (typeof BAR_PLACES)[number]

/** Without a type the item is a button. One that starts a command is named after it, and so are its icon and label. */
export interface ToolItem extends Omit<BarItem, 'type' | 'children' | 'defaultItem'> {
  type?: BarType
  children?: ToolItem[]
  defaultItem?: ToolItem
}

export interface Tool<Item = ToolItem> {
  place: BarPlace
  /**
   * Smaller numbers come first. Tools without one follow in the order of their features and, within one, in the order
   * in which it names them. What finds no room in the ribbon goes into a list, the last ones first.
   */
  order?: number
  /** In the left bar the others of its `order` are behind it. */
  leads?: boolean
  /** With `iconSize: 24` it is a large one, which leads its region. */
  item: Item
}

/** The whole record of a tool, and of those in it. */
export function toolItem({ children, defaultItem, ...item }: ToolItem): BarItem {
  const cmd = typeof item.action === 'object' ? item.action.cmd : undefined
  return {
    type: 'BUTTON',
    ...(cmd && { key: cmd[0].toUpperCase() + cmd.slice(1), icon: cmd, intlId: `cmd.${cmd}` }),
    ...item,
    ...(children && { children: children.map(toolItem) }),
    ...(defaultItem && { defaultItem: toolItem(defaultItem) }),
  }
}

/** The commands that an editor allows. */
export interface BarEditor {
  isAllowedCmd(cmd: string, subType?: string): boolean
}

/** Whether a button with a named action may stand in the bar. */
export type ActionCheck = (item: BarItem) => boolean

export const getBooleanResult = (flag: BarFlag | undefined): boolean | undefined =>
  typeof flag === 'function' ? flag() : flag

const isVisible = (item: BarItem) => getBooleanResult(item.visible) !== false

/** Whether an item may stand in a bar of this editor. */
export function checkBarItem(item: BarItem, editor: BarEditor, check: ActionCheck = () => true): boolean {
  if (!isVisible(item)) return false
  if (item.type !== BarType.BUTTON) return true
  const { action } = item
  if (typeof action !== 'object') return check(item)
  return getBooleanResult(action.ignoreAllowed) === true || editor.isAllowedCmd(action.cmd, action.subType)
}

/** What a group shows: everything in it that can be used, without the layouts around it. */
function groupChildren(items: readonly BarItem[], editor: BarEditor, check?: ActionCheck): BarItem[] {
  return items.flatMap((item) => {
    if (!checkBarItem(item, editor, check)) return []
    if (item.type !== BarType.LAYOUT && item.type !== BarType.GROUP) return [item]
    const children = groupChildren(item.children ?? [], editor, check)
    return item.type === BarType.LAYOUT ? children : children.length ? [{ ...item, children }] : []
  })
}

function prepare(items: readonly BarItem[], editor: BarEditor, check?: ActionCheck): BarItem[] {
  return items.flatMap((item) => {
    if (!isVisible(item)) return []
    if (item.type === BarType.GROUP) return groupChildren([item], editor, check)
    if (item.type !== BarType.LAYOUT) return [item]
    const children = prepare(item.children ?? [], editor, check)
    return children.length ? [{ ...item, children }] : []
  })
}

/**
 * The configuration of a bar as one editor shows it; the given one stays as it is. Buttons of commands that the editor
 * refuses keep their place, greyed.
 */
export function formatBarConfig(config: BarItem, editor: BarEditor, check?: ActionCheck): BarItem {
  const { type, mode } = config
  return { type, mode, children: isVisible(config) ? prepare(config.children ?? [], editor, check) : [] }
}

/** Whether an item shows the running command. */
export function checkLeftBarSelected(item: BarItem, active?: { cmd: string; subType?: string }): boolean {
  if (!active) return false
  if (item.type === BarType.GROUP)
    return item.defaultItem?.type === BarType.BUTTON && checkLeftBarSelected(item.defaultItem, active)
  const { action } = item
  if (item.type !== BarType.BUTTON || !action) return false
  if (typeof action === 'string') return action === active.cmd
  return action.cmd === active.cmd && (action.subType === undefined || action.subType === active.subType)
}
