import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { type CheckChange, type ColorChange, ComparedParts, colorMap } from '../../viewer/compare/comparedParts.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { DisplaySetting } from '../../viewer/viewerStore.ts'
import { ComparedModels } from '../display/comparedModels.ts'
import type { DisplayModeJig } from '../display/displayModeJig.ts'

const { OVERLAPPINGDISPLAY, SEPARATEDISPLAY, WIREFRAME, WIREFRAMECOLORING, WIREFRAMEHIDE } = DISPLAYFUNCID

export interface DisplaySettings {
  /** How the two models stand to each other, and what of them is seen. */
  settingMode: DISPLAYFUNCID
  wireframeMode: DISPLAYFUNCID
  /** Of what both have. */
  setting1: DisplaySetting
  /** Of what differs. */
  setting2: DisplaySetting
}

export type DisplayMessage = Partial<
  Pick<DisplaySettings, 'settingMode' | 'wireframeMode'> & {
    checkChange: CheckChange
    colorChange: ColorChange
    cancel: boolean
  }
>

const edgesAlone: ReadonlySet<DISPLAYFUNCID> = new Set([WIREFRAME, WIREFRAMEHIDE])

const arrangements: ReadonlySet<DISPLAYFUNCID> = new Set([
  SEPARATEDISPLAY,
  OVERLAPPINGDISPLAY,
  DISPLAYFUNCID.DIFFERENCEINTERSECTION,
  DISPLAYFUNCID.DIFFERENCE1_2,
  DISPLAYFUNCID.DIFFERENCE2_1,
])

/** Colours, arrangement and visibility of two models that are compared. */
export class DisplaySettingJig extends BaseJig {
  override dlgAttr: DisplaySettings = {
    settingMode: SEPARATEDISPLAY,
    wireframeMode: WIREFRAMECOLORING,
    setting1: colorMap.sameSetting,
    setting2: colorMap.diffSetting,
  }
  private parts?: ComparedParts

  private get display(): DisplayModeJig {
    return this.view.JigManager.createJig<DisplayModeJig>(JIGID.DISPLAY)
  }

  private endModes?: () => void

  override init(): void {
    // Other tools choose an arrangement too: what is cut open lies on top of each other.
    this.endModes = this.view.viewerStore.showModeChanged.addEventListener((mode) => {
      if (!mode || !arrangements.has(mode) || mode === this.dlgAttr.settingMode) return
      this.dlgAttr = { ...this.dlgAttr, settingMode: mode }
      queueMicrotask(() => this.apply())
    })
  }

  override destroyJig(): void {
    this.endModes?.()
  }

  /** Both models are there. */
  start(): void {
    const { host, sceneView } = this.view
    const sides = host.compare?.sides
    if (!sides) return
    this.parts = new ComparedParts(sceneView, sides)
    this.display.compared = new ComparedModels(sceneView, sides.left, sides.right)
    this.apply()
    sceneView.showAll()
  }

  override prepare(): void {
    const { settingMode, wireframeMode, setting1, setting2 } = this.dlgAttr
    this.view.viewerStore.preDisplaySetting = { settingMode, wireframeMode, setting1, setting2 }
  }

  override updateAttr({ checkChange, colorChange, cancel, ...modes }: DisplayMessage): void {
    const before = this.dlgAttr
    this.dlgAttr = { ...before, ...modes }
    if (cancel) this.dlgAttr = { ...before, ...this.view.viewerStore.preDisplaySetting }
    if (checkChange) {
      const { order, comparison, check } = checkChange
      this.changeSetting(comparison, order === 'l' ? { checkBox1: check } : { checkBox2: check })
      // Shared parts that are seen again would hide the edges behind them.
      if (comparison === 'same' && this.dlgAttr.wireframeMode === WIREFRAMEHIDE) this.dlgAttr.wireframeMode = WIREFRAME
    }
    if (colorChange) {
      const { order, comparison, color } = colorChange
      this.changeSetting(comparison, order === 'l' ? { color1: color } : { color2: color })
    }
    this.apply()
    if (this.dlgAttr.settingMode !== before.settingMode) this.sceneView.fit(this.sceneView.shownBoxes)
  }

  private changeSetting(comparison: string, change: Partial<DisplaySetting>): void {
    const name = comparison === 'diff' ? 'setting2' : 'setting1'
    this.dlgAttr[name] = { ...this.dlgAttr[name], ...change }
  }

  private apply(): void {
    const { display, dlgAttr, parts } = this
    const { settingMode, wireframeMode, setting1, setting2 } = dlgAttr
    if (!parts) return
    display.changeDisplayMode(wireframeMode, true)
    display.changeDisplayMode(settingMode, true)
    parts.initMeshColor(setting1, setting2)
    parts.initMeshVisible(setting1, setting2)
    if (edgesAlone.has(wireframeMode)) parts.setHLRAlpha()
    else parts.setShared(settingMode === OVERLAPPINGDISPLAY)
    this.sceneView.isRender = true
  }
}
