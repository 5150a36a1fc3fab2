/*
 * Draws the header as a toolbar whose items and mode come from the bar configuration, and hands
 * each press to headerButtonClick together with the app.
 */
import { useRef } from 'react'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { BarItems } from '../bars/BarItems.tsx'
import { useBarConfig, useBars } from '../bars/barState.ts'
import { headerButtonClick } from '../bars/press.ts'
import { Toolbar } from '../bars/Toolbar.tsx'
import { useSidewaysWheel } from '../bars/useSidewaysWheel.ts'
import { useText } from '../kit/context.ts'
import { getHeaderBar } from './headerBar.ts'

const hookOf = ({ topbarSetting }: VelmoraApp) => topbarSetting.setTopbarConfig

export function Header() {
  const text = useText()
  const { app } = useBars()
  // A configuration without children gives an empty toolbar.
  const { mode, children = [] } = useBarConfig(getHeaderBar, hookOf)
  const header = useRef<HTMLElement>(null)
  // The selector has to fit the class names given to the toolbar below: it matches only while the
  // mode adds "left".
  useSidewaysWheel(header, '.bar-layout.left')
  return (
    <header ref={header} className="editor-header">
      <Toolbar aria-label={text('menu.header')} className={`bar-layout ${mode}`}>
        <BarItems items={children} onPress={(item) => headerButtonClick(app, item)} iconSize={16} />
      </Toolbar>
    </header>
  )
}
