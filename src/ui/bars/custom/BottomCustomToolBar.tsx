/*
 * Shows a row of buttons for the tool ids kept in the menus and follows them through
 * menus.changed. The row is there only while its setting is on, at least one id is picked and the
 * device is no pad. A press on a button goes to triggerButton with the pressed item.
 */
import { useMemo, useRef } from 'react'
import { useEventValue, useText } from '../../kit/context.ts'
import { BarButton } from '../BarButton.tsx'
import { useBars } from '../barState.ts'
import { triggerButton } from '../press.ts'
import { Toolbar } from '../Toolbar.tsx'
import { useSidewaysWheel } from '../useSidewaysWheel.ts'
import { tablesOf } from './customBars.ts'
import { toolsOfModules } from './strip.ts'

/** The tools that the user has picked, in a row below the drawing. */
export function BottomCustomToolBar() {
  const text = useText()
  const { app, device } = useBars()
  const { menus } = app
  const isOn = useEventValue(menus.changed, () => menus.enableToolbarSetting && menus.customToolIds.length > 0)
  const ids = useEventValue(menus.changed, () => menus.customToolIds)
  const strip = useRef<HTMLDivElement>(null)
  const isShown = isOn && !device.isPad
  const tools = useMemo(() => {
    if (!isShown) return []
    const all = new Map(toolsOfModules(tablesOf(app)).map(({ id, item }) => [id, item]))
    // The order is that of ids. An id without a tool gives [], which flatMap drops: a, x, b with x
    // unknown shows a and b.
    return ids.flatMap((id) => all.get(id) ?? [])
  }, [app, ids, isShown])

  useSidewaysWheel(strip, undefined, isShown)

  // This return must stay behind the hooks, as React needs the same hooks in the same order on
  // each render.
  if (!isShown) return null
  return (
    <div className="bottom-tools" ref={strip}>
      <Toolbar aria-label={text('noun.customLeftBar.strip')}>
        {tools.map((item) => (
          <BarButton key={item.key} item={item} onPress={(pressed) => triggerButton(app, pressed)} />
        ))}
      </Toolbar>
    </div>
  )
}
