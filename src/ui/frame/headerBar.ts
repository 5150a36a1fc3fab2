import type { BarItem } from '#common/program/bars.ts'
import type { BarState } from '../bars/barState.ts'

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
  const inEditMode = () => !bars.isReading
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
  const always = group([
    component('LanguageSelector'),
    component('VisitorAvatar', { visible: app.appSetting.visitors === true }),
  ])
  // What comes and goes or grows moves nothing that one presses: there is room on its left.
  const people = group([component('CoeditPerson')])
  const name = group(['DrawingName', 'Reconnect', 'BatchState'].map((name) => component(name)))
  const ofMode = group([
    component('EditModeButton'),
    component('LayerSelectorRead', { intlId: 'dialog.layerManage.dialogTitle', visible: () => bars.isReading }),
    component('ToolBarModeSelector', { intlId: 'noun.toolbar', visible: inEditMode }),
  ])
  const right = [people, name, ofMode, panelTools, always]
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
  const padState = group(['EditModeButton', 'Reconnect', 'BatchState'].map((name) => component(name)))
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
