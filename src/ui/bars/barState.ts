import { createContext, useCallback, useContext, useState } from 'react'
import {
  type BarEditor,
  type BarItem,
  checkBarItem,
  checkLeftBarSelected,
  formatBarConfig,
  getBooleanResult,
} from '#common/program/bars.ts'
import { type Device, readDevice } from '#common/page/device.ts'
import { EventManager } from '#common/events.ts'
import { readLocal } from '#common/page/storage.ts'
import { codesOf } from '#commands/input/hotKeySetting.ts'
import { GroupPickMode, GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { BarHook, VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import type { StoredSetting } from '#editor/settings/systemSetting.ts'
import { useEvent, useEventValue } from '../kit/context.ts'
import type { PageState } from '../kit/state/pageState.ts'
import { copyOf, defaultLeftBarData, defaultRightBarData, defaultTopBarData, formatLeftBarSimples } from './leftBar.ts'
import { headerButtonClick, padButtonClick } from './press.ts'
import { chooseFace, initData, type RibbonTab } from './ribbon.ts'

/** What the bars of a page show: it changes with the editor, its commands and its settings, never with the pointer. */
export class BarState {
  readonly changed = new EventManager()
  /** Other tools are there now, or other settings. */
  readonly built = new EventManager()
  tabs: readonly RibbonTab[] = []
  /** The chosen tab of the ribbon. */
  active = 'home'
  /** Comes back when a drawing that is only read has no such tab. */
  private wanted = 'home'
  /** The tabs stay, and the drawing has the room of the tools. */
  isFolded = false
  /** The left bar: what the chosen tab holds. */
  columns: readonly BarItem[] = []
  /** The right bar, where the user wants one beside the left one. */
  rightColumns: readonly BarItem[] = []
  private end?: () => void
  private isConfigured = false
  private readonly leftDefault: readonly BarItem[]
  private readonly rightDefault: readonly BarItem[]
  private readonly topDefault: BarItem[]

  constructor(
    readonly app: VelmoraApp,
    readonly page?: PageState,
    readonly device: Device = readDevice(),
  ) {
    const { events, menus, registries } = app
    this.leftDefault = defaultLeftBarData(registries.tools)
    this.rightDefault = defaultRightBarData(registries.tools)
    this.topDefault = defaultTopBarData(registries.tools)
    events.activeEditorChanged.addEventListener(() => this.followEditor())
    events.activeLayoutChanged.addEventListener(() => this.build())
    menus.changed.addEventListener(() => this.build())
    const tell = () => this.changed.dispatch()
    events.editorSystemSettingChanged.addEventListener(({ settingType = SettingType.basicSystem }) => {
      // Drafting aids change all the time, and which tools there are doesn't depend on them.
      if (settingType === SettingType.basicSystem) this.build()
      else tell()
    })
    const { activeCmdChanged, historyChanged, drawingRenderCompleted, hotKeyChanged } = events
    for (const event of [activeCmdChanged, historyChanged, drawingRenderCompleted, hotKeyChanged])
      event.addEventListener(tell)
    page?.changed.addEventListener(tell)
    this.followEditor()
  }

  get editor(): VelmoraEditor2d | undefined {
    return this.app.editor
  }
  get isReading(): boolean {
    return (this.editor?.drawingMode ?? this.app.editorMode) === DrawingMode.read
  }
  /** Without a ribbon; before there is a drawing, as the last one was shown. */
  get isSimple(): boolean {
    const { editor } = this
    const setting = editor?.drawing.finished ? editor.systemSetting : readLocal<StoredSetting>('editorSettings', {})
    return setting.basicSystemSetting?.regular?.isSimpleMode === true
  }

  get history() {
    return this.editor?.drawing.operationHistory
  }
  get topBar(): BarItem[] {
    return this.app.menus.topBarData ?? this.topDefault
  }

  /** What may stand in the bars. Until a drawing has said what it allows, that is what its mode does. */
  get gate(): BarEditor {
    const { editor, app } = this
    if (editor && this.isConfigured) return editor
    return { isAllowedCmd: (cmd) => !this.isReading || app.registries.commands.get(cmd)?.read === true }
  }

  /** The chosen tab of the left bar, or the first one when the user has hidden that. */
  get discipline(): string | undefined {
    const { useds, selected } = this.app.getPluginModulesInfo()
    return useds.includes(selected) ? selected : useds[0]
  }

  private followEditor(): void {
    this.end?.()
    const { editor } = this
    this.isConfigured = editor?.drawing.finished ?? false
    this.end = editor?.authorizationSetting.configChanged?.addEventListener(() => {
      this.isConfigured = true
      this.build()
    })
    this.build()
  }

  private build(): void {
    const { app, editor, gate, isReading } = this
    const tabs = initData(app.registries.tools, {
      editor: gate,
      text: (id) => app.intl.formatMessage({ id }),
      lock: isReading,
      newIndex: editor?.drawing.activeLayoutIndex,
    })
    app.events.ribbonMounted.dispatch(tabs)
    this.tabs = tabs
    if (tabs.some(({ key }) => key === this.wanted)) this.active = this.wanted
    else if (!tabs.some(({ key }) => key === this.active)) this.active = tabs[0]?.key ?? ''
    const { leftBarConfigGroup, rightBarData, enableRightBarSetting } = app.menus
    const group = leftBarConfigGroup.find(({ key }) => key === this.discipline)
    const right = rightBarData ?? this.rightDefault
    const left = group?.simples ?? group?.children ?? this.leftDefault
    this.columns = formatLeftBarSimples(gate, isReading ? right : left)
    this.rightColumns = enableRightBarSetting && !isReading ? formatLeftBarSimples(gate, right) : []
    this.built.dispatch()
    this.changed.dispatch()
  }

  choose(tab: string): void {
    this.active = tab
    this.wanted = tab
    this.isFolded = false
    this.changed.dispatch()
  }

  fold(): void {
    this.isFolded = true
    this.changed.dispatch()
  }

  /** In the ribbon, where what was pressed becomes the face of its group. */
  press = (item: BarItem): void => {
    this.tabs = chooseFace(this.tabs, item)
    const { isPad, isPhone } = this.device
    if (isPad || isPhone) padButtonClick(this.app, item)
    else headerButtonClick(this.app, item)
    this.changed.dispatch()
  }

  isOn(item: BarItem): boolean {
    const { editor } = this
    if (getBooleanResult(item.isSelected) || checkLeftBarSelected(item, editor?.activeCmdSpec)) return true
    const { snapDisplayMode, pickMode } = editor?.systemSetting.groupSetting ?? {}
    const cmd = typeof item.action === 'object' ? item.action.cmd : ''
    return (
      (cmd === 'groupBorder' && snapDisplayMode === GroupSnapDisplayMode.CenterSnapAndBorder) ||
      (cmd === 'pickMode' && pickMode === GroupPickMode.Group)
    )
  }

  isDisabled(item: BarItem): boolean {
    const { action, disabled } = item
    if (action === 'undo') return !this.history?.canUndo
    if (action === 'redo') return !this.history?.canRedo
    return getBooleanResult(disabled) === true || !checkBarItem(item, this.gate)
  }

  /** What the user types for it. */
  shortNameOf({ action }: BarItem): string {
    const cmd = typeof action === 'object' ? action.cmd : action
    const entry = this.editor?.hotKeySetting.list.find(({ commandName }) => commandName === cmd)
    return (entry && !entry.disabled && codesOf(entry)[0]) || ''
  }
}

/** A bar as whoever embeds the page wants it, and as the editor allows it. */
export function prepareBar(bars: BarState, config: BarItem, hook?: BarHook): BarItem {
  const { app, gate, editor } = bars
  const wanted = hook ? (hook(copyOf(config), editor?.drawingMode ?? app.editorMode) as BarItem) : config
  const isKnown = ({ action }: BarItem) =>
    typeof action !== 'string' || app.registries.actions.has(action) || app.pluginTriggerActionMap.has(action)
  return formatBarConfig(wanted, gate, isKnown)
}

export const BarContext = createContext<BarState | undefined>(undefined)

export function useBars(): BarState {
  const bars = useContext(BarContext)
  if (!bars) throw new Error('This component belongs inside the frame of the editor')
  return bars
}

/** A value that changes with the bars; it stays the same until then. */
export function useBarValue<T>(read: (bars: BarState) => T): T {
  const bars = useBars()
  return useEventValue(bars.changed, () => read(bars))
}

/** A configuration as it is drawn, made anew when the bars are. */
export function useBarConfig(
  make: (bars: BarState) => BarItem,
  hookOf: (app: VelmoraApp) => BarHook | undefined,
): BarItem {
  const bars = useBars()
  const prepare = useCallback(() => prepareBar(bars, make(bars), hookOf(bars.app)), [bars, make, hookOf])
  const [config, setConfig] = useState(prepare)
  useEvent(
    bars.built,
    useCallback(() => setConfig(prepare()), [prepare]),
  )
  return config
}
