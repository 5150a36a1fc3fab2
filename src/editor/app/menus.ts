import type { BarItem } from '#common/program/bars.ts'
import { disciplines } from '#common/disciplines.ts'
import { EventManager } from '#common/events.ts'

/** A group of the left bar: its key or message identifier names it. */
export interface MenuGroup extends Partial<BarItem> {
  /** What the user has made of the general tab. */
  simples?: BarItem[]
}

export interface MenuRegistration {
  data: MenuGroup
  index?: number
  overwrite?: boolean
}

/** The tabs in their order. Each key is also that of the basic setting which shows or hides the tab. */
const { arch, wsd, electrical, hvac, structure } = disciplines
export const DISCIPLINES = [
  ...['general', arch.bar, wsd.bar, electrical.bar, hvac.bar, 'electrical', structure.bar],
] as const

/** The groups of the left bar, one for each discipline and a general one, and the bars that the user has arranged. */
export class LeftBarMenus {
  readonly leftBarConfigGroup: MenuGroup[] = []
  /** The discipline whose tab is open. */
  selected = 'general'
  /** Disciplines that answer a right click with menus of their own while their tab is shown. */
  readonly ownContextMenus = new Set<string>()
  /** The bar beside a drawing that is open for reading, and the one in the header; absent until the user changes them. */
  rightBarData?: BarItem[]
  topBarData?: BarItem[]
  /** The strip below the drawing: tools as "module:Key", in their order. */
  customToolIds: readonly string[] = []
  enableToolbarSetting = false
  /** The right bar stands beside the drawing while it is edited, too. */
  enableRightBarSetting = false
  /** The named action that was pressed last. */
  activedAction?: string
  readonly changed = new EventManager()

  /** Without a setting of its own a tab is shown. */
  getPluginModulesInfo(regular: Readonly<Record<string, unknown>> = {}): { useds: string[]; selected: string } {
    const useds = this.leftBarConfigGroup.flatMap(({ key, visible }) =>
      key && visible !== false && (regular[key] ?? true) ? [key] : [],
    )
    return { useds: [...new Set(useds)], selected: this.selected }
  }

  select(key: string): void {
    this.selected = key
    this.changed.dispatch()
  }

  register({ data, index, overwrite = false }: MenuRegistration): void {
    const groups = this.leftBarConfigGroup
    const same = (group: MenuGroup) => (data.key ? group.key === data.key : group.intlId === data.intlId)
    const at = index ?? groups.findIndex(same)
    const found = index === undefined ? at >= 0 : at > 0 && at < groups.length
    if (found) {
      if (overwrite) groups[at] = data
    } else if (at <= 0) groups.unshift(data)
    else groups.push(data)
    this.changed.dispatch()
  }

  unregister({ data }: Pick<MenuRegistration, 'data'>): void {
    const drop = (test: (group: MenuGroup) => boolean) => {
      const at = this.leftBarConfigGroup.findIndex(test)
      if (at >= 0) this.leftBarConfigGroup.splice(at, 1)
    }
    if (data.key) drop((group) => group.key === data.key)
    if (data.intlId) drop((group) => group.intlId === data.intlId)
    this.changed.dispatch()
  }
}
