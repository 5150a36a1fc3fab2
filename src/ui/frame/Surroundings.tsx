import type { ComponentType } from 'react'
import { OwnComponents } from '../bars/BarButton.tsx'
import { BottomCustomToolBar } from '../bars/custom/BottomCustomToolBar.tsx'
import * as floating from '../bars/floating/FloatingBars.tsx'
import * as sides from '../bars/LeftBar.tsx'
import * as ribbon from '../bars/Ribbon.tsx'
import { ToolHints } from '../bars/ToolHints.tsx'
import * as header from './Header.tsx'
import { ownComponents } from './ownComponents.ts'
import * as status from './StatusBar.tsx'
import { ViewCubePanel } from './ViewCubePanel.tsx'

/** What surrounds the canvas. Its code is fetched while the drawing comes in. */

const withOwn = (Part: ComponentType) =>
  function FramePart() {
    return (
      <OwnComponents value={ownComponents}>
        <Part />
      </OwnComponents>
    )
  }

export const Header = withOwn(header.Header)
export const Ribbon = withOwn(ribbon.Ribbon)
export const LeftBar = withOwn(sides.LeftBar)
export const RightBar = withOwn(sides.RightBar)
export const AnnotateSwitch = withOwn(floating.AnnotateSwitch)
export const FloatingBars = withOwn(floating.FloatingBars)
export const PadCommandBar = withOwn(floating.PadCommandBar)
export const StatusBar = withOwn(status.StatusBar)
export { BottomCustomToolBar, ToolHints, ViewCubePanel }
