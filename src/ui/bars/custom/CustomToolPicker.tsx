/*
 * Moves tools between two trees, those still to be had and those picked, and passes each change to
 * takeStrip at once. The picked ids and both settings are read from the menus and follow
 * menus.changed, while the checked boxes are state of this component. Both trees are built from
 * the same tools, grouped by module.
 */
import { Button, Checkbox, Tree } from 'antd'
import { useMemo, useState } from 'react'
import { useEventValue, usePage, useText } from '../../kit/context.ts'
import { Icon } from '../../kit/fields/Icon.tsx'
import { tablesOf } from './customBars.ts'
import { moveBackward, moveForward, sortIds, type StripTool, takeStrip, toolsOfModules } from './strip.ts'

/**
 * A root has its module as the key, a leaf the id of its tool.
 */
interface Node {
  key: string
  title: string
  children?: Node[]
}

/** The tools of the strip below the drawing, picked from all of them and put in order. */
export function CustomToolPicker() {
  const text = useText()
  const { app } = usePage()
  const { menus } = app
  const ids = useEventValue(menus.changed, () => menus.customToolIds)
  const isOn = useEventValue(menus.changed, () => menus.enableToolbarSetting)
  const hasRightBar = useEventValue(menus.changed, () => menus.enableRightBarSetting)
  const tools = useMemo(() => toolsOfModules(tablesOf(app)), [app])
  const [wanted, setWanted] = useState<string[]>([])
  const [checked, setChecked] = useState<string[]>([])

  // A Set keeps the order of first appearance: tools of a, b, a give a, b. Both the roots and
  // sortIds go by this order.
  const modules = [...new Set(tools.map(({ module }) => module))]
  /** One root for each discipline that has any. */
  const tree = (shown: readonly StripTool[]): Node[] =>
    modules.flatMap((module) => {
      const own = shown.filter((tool) => tool.module === module)
      const children = own.map(({ id, item }) => ({ key: id, title: text(item.intlId ?? '') }))
      return children.length ? { key: module, title: text(`menu.left.${module}`), children } : []
    })
  // Picked tools are left out, so a tool stands in one tree at a time.
  const source = tree(tools.filter(({ id }) => !ids.includes(id)))
  // In the order of ids, not of tools. An id without a tool isn't shown but stays in ids.
  const picked = ids.flatMap((id) => tools.find((tool) => tool.id === id) ?? [])
  // Whether this is empty decides the key of the second Tree. defaultExpandAll works only when a
  // tree is mounted, so the first picked tool has to mount it anew to show open roots.
  const target = tree(picked)
  // A checked root reports its own key along with those of its leaves. Only keys with a colon are
  // kept, so an id must have one and a module must not.
  const known = (keys: readonly string[]) => keys.filter((key) => key.includes(':'))
  // All four buttons end here, so the ids go through sortIds whatever was done to them.
  const change = (customToolIds: readonly string[]) =>
    takeStrip(app, { customToolIds: sortIds(customToolIds, modules) })
  const button = (icon: string, id: string, from: readonly string[], act: () => void) => (
    <Button size="small" aria-label={text(id)} title={text(id)} disabled={!from.length} onClick={act}>
      <Icon name={icon} size={16} />
    </Button>
  )

  return (
    <div className="tool-picker">
      <Checkbox checked={isOn} onChange={({ target: box }) => takeStrip(app, { enableToolbarSetting: box.checked })}>
        {text('noun.customLeftBar.showStrip')}
      </Checkbox>
      <Checkbox
        checked={hasRightBar}
        onChange={({ target: box }) => takeStrip(app, { enableRightBarSetting: box.checked })}
      >
        {text('noun.customLeftBar.showRight')}
      </Checkbox>
      <Tree
        checkable
        selectable={false}
        height={320}
        treeData={source}
        checkedKeys={wanted}
        onCheck={(keys) => setWanted(known(keys as string[]))}
      />
      <div className="tool-picker-moves">
        {button('right', 'noun.customLeftBar.add', wanted, () => {
          change([...ids, ...wanted])
          // Otherwise the added ids would stay in wanted and keep the button enabled, though their
          // tree no longer has them.
          setWanted([])
        })}
        {button('close', 'noun.customLeftBar.remove', checked, () => {
          change(ids.filter((id) => !checked.includes(id)))
          // The two buttons that move tools leave the checks alone, so a second press moves the
          // same tools once more.
          setChecked([])
        })}
        {button('up', 'noun.customLeftBar.forward', checked, () => change(moveForward(ids, new Set(checked))))}
        {button('down', 'noun.customLeftBar.backward', checked, () => change(moveBackward(ids, new Set(checked))))}
      </div>
      <Tree
        checkable
        selectable={false}
        height={320}
        defaultExpandAll
        key={target.length ? 'full' : 'empty'}
        treeData={target}
        checkedKeys={checked}
        onCheck={(keys) => setChecked(known(keys as string[]))}
      />
    </div>
  )
}
