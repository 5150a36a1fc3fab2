import { RibbonTabs } from '../bars/Ribbon.tsx'
import { ReconnectIndicator } from '../service/ReconnectIndicator.tsx'
import { Coordinates } from './Coordinates.tsx'
import { DraftingSwitches } from './DraftingSwitches.tsx'
import * as header from './headerParts.tsx'
import { LayoutTabs } from './LayoutTabs.tsx'
import * as pad from './padParts.tsx'
import { ViewportTools } from './ViewportTools.tsx'

/** What the frame itself places in its bars by name. */
export const ownComponents = {
  ...header,
  RibbonTabs,
  Reconnect: ReconnectIndicator,
  LayoutTabs,
  Coordinates,
  ViewportTools,
  DraftingSwitches,
  fullScreen: pad.FullScreenButton,
  CanvasSize: pad.CanvasSize,
  objectSnapSelector: pad.SnapKinds,
}
