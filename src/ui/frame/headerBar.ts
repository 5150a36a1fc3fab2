/*
 * Describes the bar at the top as data, from the app's settings, the registered panels and tools,
 * and the state of the bars. The left side is the same for all devices; the right side has one
 * form for desktops and another for tablets and telephones. Conditions that can change while the
 * bar stands are given as functions, the others as values fixed when it is built.
 */
import type { BarItem } from '#common/program/bars.ts'
import type { BarState } from '../bars/barState.ts'

/**
 * What is given in more is spread last, so it can replace the type or name set before it.
 */
const component = (name: string, more: Partial<BarItem> = {}): BarItem => ({
  type: 'COMPONENT',
  component: name,
  ...more,
})
const group = (children: BarItem[], more: Partial<BarItem> = {}): BarItem => ({ type: 'GROUP', children, ...more })

/** The bar at the top. Components that nobody has registered take no room. */
export function getHeaderBar(bars: BarState): BarItem {
  const { app, page, device } = bars
  const { drawingHelper, versionHistory } = app.appSetting.appUIVisibleConfig
  const { panels } = app.registries
  // Reads isReading from bars at each call. Taken out of bars together with the app and the page,
  // it would keep the value from the time of building.
  const inEditMode = () => !bars.isReading
  // Tools that features register for the header stand between the helper and the ribbon tabs, in
  // the order of the registry. The tabs and the custom bar exclude each other through isSimple.
  const left: BarItem[] = [
    component('HeaderLogo'),
    component('DrawingHelper', { visible: drawingHelper?.show }),
    ...app.registries.tools.flatMap(({ place, item }) => (place === 'header' ? item : [])),
    component('RibbonTabs', { visible: () => !bars.isSimple }),
    group(bars.topBar, { key: 'customTopBar', visible: () => inEditMode() && bars.isSimple }),
  ]
  const palette: BarItem = {
    type: 'BUTTON',
    icon: 'property',
    intlId: 'noun.propertiesPanel',
    action: 'togglePropertyPanel',
    // Without a page, or before the value is set, the button counts as not selected.
    isSelected: () => page?.get('propertyVisible') ?? false,
    visible: panels.has('frame.right'),
  }
  const panelTools = group([
    palette,
    component('CommentMenu', { intlId: 'menu.comment' }),
    {
      type: 'BUTTON',
      icon: 'history',
      intlId: 'noun.version.viewAllHistory',
      action: 'showHistoryVersion',
      visible: versionHistory,
    },
  ])
  const pageTools = group([component('LanguageSelector'), component('ToolBarModeSelector', { intlId: 'noun.toolbar' })])
  // Only a plain true shows the visitor; a missing setting hides it.
  const visitor = component('VisitorAvatar', { visible: app.appSetting.visitors === true })
  const name = group([component('DrawingName'), visitor, component('BatchState')])
  // Who or what comes and goes has room on its left.
  const people = group([component('CoeditPerson')])
  // Used in both forms, so these notices also reach tablets and telephones.
  const now = ['EditModeButton', 'Reconnect', 'BatchTrouble'].map((name) => component(name))
  const layers = component('LayerSelectorRead', {
    intlId: 'dialog.layerManage.dialogTitle',
    visible: () => bars.isReading,
  })
  const right = [people, group([...now, layers]), panelTools, pageTools, name]
  const padTools = group([
    component('LayerHelperMobile'),
    palette,
    {
      type: 'BUTTON',
      icon: 'settings',
      intlId: 'menu.settings',
      action: 'openPadSettings',
      // Telephones have room for one such button, which stands below.
      visible: panels.has('pad-setting-dialog') && !device.isPhone,
    },
    ...['HistoryVersionButton', 'ApprovalButton', 'CommentMenu'].map((name) => component(name)),
  ])
  const padState = group([...now, component('BatchState')])
  // A telephone has no room for long messages: there the tools go first.
  const touched = device.isPhone ? [padTools, padState] : [padState, padTools]
  return {
    type: 'LAYOUT',
    mode: 'between',
    children: [
      { type: 'LAYOUT', mode: 'left', children: left },
      { type: 'LAYOUT', mode: 'right', children: device.isPad || device.isPhone ? touched : right },
    ],
  }
}
