/*
 * Draws the status bar: getFooterBar describes it for the present app and device, BarItems draws
 * the children of that description, and a pressed item goes to headerButtonClick with the app. A
 * description without children gives an empty bar.
 */
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { BarItems } from '../bars/BarItems.tsx'
import { useBarConfig, useBars } from '../bars/barState.ts'
import { headerButtonClick } from '../bars/press.ts'
import { getFooterBar } from './footerBar.ts'
import './statusBar.css'

const hookOf = ({ footerbarSetting }: VelmoraApp) => footerbarSetting.setFooterbarConfig

export function StatusBar() {
  const { app, device } = useBars()
  const { mode, children = [] } = useBarConfig(getFooterBar, hookOf)
  return (
    <footer className={`editor-status${device.isPad || device.isPhone ? ' small' : ''}`}>
      <div className={`bar-layout ${mode}`}>
        <BarItems items={children} onPress={(item) => headerButtonClick(app, item)} iconSize={16} />
      </div>
    </footer>
  )
}
