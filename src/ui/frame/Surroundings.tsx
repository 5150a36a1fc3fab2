/*
 * Gathers the parts around the canvas into one module, so that a single dynamic import fetches
 * them all, and wraps them in the contexts they need. Each wrapper is made once, when the module
 * loads. React thus meets the same component type at every render and keeps the state inside;
 * wrapping during a render would remount the part.
 */
import type { ComponentType } from 'react'
import { intlHelper } from '#common/program/messages.ts'
import { OwnComponents } from '../bars/BarButton.tsx'
import * as custom from '../bars/custom/BottomCustomToolBar.tsx'
import * as floating from '../bars/floating/FloatingBars.tsx'
import * as sides from '../bars/LeftBar.tsx'
import * as ribbon from '../bars/Ribbon.tsx'
import * as hints from '../bars/ToolHints.tsx'
import { usePage } from '../kit/context.ts'
import * as slots from '../kit/dialogs/Slot.tsx'
import { PageWidgets } from '../kit/PageWidgets.tsx'
import type { PageTheme } from '../kit/theme.ts'
import { WidgetTheme } from '../kit/WidgetKit.tsx'
import * as header from './Header.tsx'
import { ownComponents } from './ownComponents.ts'
import * as problems from './ProblemView.tsx'
import * as status from './StatusBar.tsx'
import * as cube from './ViewCubePanel.tsx'

/** What surrounds the canvas. Its code is fetched while the drawing comes in. */

const withWidgets = <P extends object>(Part: ComponentType<P>) =>
  function FramePart(inputs: P) {
    const { theme } = usePage()
    return (
      <WidgetTheme intl={intlHelper} theme={theme as PageTheme}>
        <Part {...inputs} />
      </WidgetTheme>
    )
  }

/**
 * The theme lies outside, the own components inside it and the part innermost. The inner function
 * takes no inputs, so a part wrapped here gets no props.
 */
const withOwn = (Part: ComponentType) =>
  withWidgets(() => (
    <OwnComponents value={ownComponents}>
      <Part />
    </OwnComponents>
  ))

export const Header = withOwn(header.Header)
export const Ribbon = withOwn(ribbon.Ribbon)
export const LeftBar = withOwn(sides.LeftBar)
export const RightBar = withOwn(sides.RightBar)
export const AnnotateSwitch = withOwn(floating.AnnotateSwitch)
export const FloatingBars = withOwn(floating.FloatingBars)
export const PadCommandBar = withOwn(floating.PadCommandBar)
export const StatusBar = withOwn(status.StatusBar)
/**
 * From here on the parts get the theme but not ownComponents. withWidgets passes inputs through,
 * which ProblemView needs for its problem and onRetry.
 */
export const BottomCustomToolBar = withWidgets(custom.BottomCustomToolBar)
export const ToolHints = withWidgets(hints.ToolHints)
export const ViewCubePanel = withWidgets(cube.ViewCubePanel)
export const Slot = withWidgets(slots.Slot)
export const ProblemView = withWidgets(problems.ProblemView)
export { PageWidgets }
