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
  isSelected?: boolean
  iconSize?: number
  gridAreas?: string
  textWrap?: string
  placeSelf?: string
  layoutDirection?: 'row' | 'column'
}

/** Where tools stand: regions and tabs of the ribbon, disciplines of the left bar, and the right bar. */
export const BAR_PLACES = [
  'home.clipboard',
  'home.draw',
  'home.modify',
  'home.text',
  'home.layers',
  'home.properties',
  'insert',
  'annotate',
  'view',
  'layout',
  'left.general',
  'left.arch',
  'left.wsd',
  'right',
] as const
export type BarPlace = (typeof BAR_PLACES)[number]

/** Without a type the item is a button. One that starts a command is named after it, and so are its icon and label. */
export type ToolItem = Omit<BarItem, 'type'> & { type?: BarType }

/** Tools of a place keep the order of the features and, within one, the order in which it names them. */
export interface Tool<Item = ToolItem> {
  place: BarPlace
  item: Item
}

/** The whole record of a tool. */
export function toolItem(item: ToolItem): BarItem {
  const cmd = typeof item.action === 'object' ? item.action.cmd : undefined
  const named = cmd && { key: cmd[0].toUpperCase() + cmd.slice(1), icon: cmd, intlId: `cmd.${cmd}` }
  return { type: 'BUTTON', ...named, ...item }
}
