/*
 * Describes the status bar as data, for StatusBar to draw: sheet tabs and status at the left,
 * tools by device and the settings button at the right. Nothing is drawn or registered here.
 */
import type { BarItem } from '#common/program/bars.ts'
import type { Device } from '#common/page/device.ts'
import type { BarState } from '../bars/barState.ts'

const component = (name: string): BarItem => ({ type: 'COMPONENT', component: name })

const group = (item: BarItem): BarItem => ({ type: 'GROUP', children: [item] })

/** On a tablet there is no room for more. */
const padItems = ['fullScreen', 'CanvasSize', 'objectSnapSelector']
const desktopItems = ['Coordinates', 'ViewportTools', 'DraftingSwitches']
const phoneItems = ['ViewportTools']

/** What stands at the right of the status bar, by what the application shows and on which device. */
export function handleUIConfig(footerTools: boolean | undefined, { isPad, isPhone }: Device): string[] {
  // A setting of true or false outweighs the device; only without one does a telephone get the
  // short list. So true gives a telephone the desktop items, and false gives a tablet those of a
  // telephone.
  if (footerTools ?? !isPhone) return isPad ? padItems : desktopItems
  return phoneItems
}

export function getFooterBar({ app, device }: BarState): BarItem {
  const right = handleUIConfig(app.appSetting.appUIVisibleConfig.footerTools, device)
  const settings: BarItem = {
    type: 'BUTTON',
    icon: 'settings',
    intlId: 'menu.settings',
    action: 'openSettings',
    visible: app.registries.panels.has('setting-dialog'),
  }
  // Each tool at the right stands in a group of its own.
  return {
    type: 'LAYOUT',
    mode: 'between',
    children: [
      { type: 'LAYOUT', mode: 'left', percent: 100, children: [component('LayoutTabs'), component('frame.status')] },
      { type: 'LAYOUT', mode: 'right', children: [...right.map((name) => group(component(name))), group(settings)] },
    ],
  }
}
