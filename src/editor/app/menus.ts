/** A group of the left bar: its key or message identifier names it. */
export interface MenuGroup {
  key?: string
  intlId?: string
  visible?: boolean
  children?: unknown[]
  [field: string]: unknown
}

export interface MenuRegistration {
  data: MenuGroup
  index?: number
  overwrite?: boolean
}

/** The groups of the left bar, one for each discipline and a general one. */
export class LeftBarMenus {
  readonly leftBarConfigGroup: MenuGroup[] = []
  /** The discipline whose tab is open. */
  selected = 'general'

  getPluginModulesInfo(): { useds: string[]; selected: string } {
    const useds = this.leftBarConfigGroup.flatMap(({ key, visible }) => (key && visible !== false ? [key] : []))
    return { useds: [...new Set(useds)], selected: this.selected }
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
  }

  unregister({ data }: Pick<MenuRegistration, 'data'>): void {
    const drop = (test: (group: MenuGroup) => boolean) => {
      const at = this.leftBarConfigGroup.findIndex(test)
      if (at >= 0) this.leftBarConfigGroup.splice(at, 1)
    }
    if (data.key) drop((group) => group.key === data.key)
    if (data.intlId) drop((group) => group.intlId === data.intlId)
  }
}
