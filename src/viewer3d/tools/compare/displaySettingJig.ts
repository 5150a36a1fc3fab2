/*
 * Keeps the chosen arrangement, direction, look, colours and visibility of two compared models in
 * dlgAttr and carries them out. start builds the parts and the models once both sides exist; until
 * then apply returns at once. Panel messages come in through updateAttr, choices of other tools
 * through showModeChanged, and both end in apply, which redoes the whole state. As apply sets
 * visibility anew, parts hidden by hand have to be collected beforehand and handed to it.
 */
import { Matrix4 } from 'three'
import { Disposers } from '#common/disposers.ts'
import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { type CheckChange, type ColorChange, ComparedParts, colorMap } from '../../viewer/compare/comparedParts.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { DisplaySetting } from '../../viewer/viewerStore.ts'
import { ComparedModels } from '../display/comparedModels.ts'
import type { DisplayModeJig } from '../display/displayModeJig.ts'

const {
  AUTOADJUST,
  KEEPTHEORIGINAL,
  OVERLAPPINGDISPLAY,
  SEPARATEDISPLAY,
  WIREFRAME,
  WIREFRAMECOLORING,
  WIREFRAMEHIDE,
} = DISPLAYFUNCID

export interface DisplaySettings {
  /** How the two models stand to each other, and what of them is seen. */
  settingMode: DISPLAYFUNCID
  /** Whether the second one is turned like the first. */
  direction: DISPLAYFUNCID
  wireframeMode: DISPLAYFUNCID
  /** Of what both have. */
  setting1: DisplaySetting
  /** Of what differs. */
  setting2: DisplaySetting
}

/**
 * The modes are spread over dlgAttr as they are, so a mode sent as undefined would overwrite the
 * stored one. The other three are acted on and not stored.
 */
export type DisplayMessage = Partial<
  Pick<DisplaySettings, 'settingMode' | 'direction' | 'wireframeMode'> & {
    checkChange: CheckChange
    colorChange: ColorChange
    cancel: boolean
  }
>

const edgesAlone: ReadonlySet<DISPLAYFUNCID> = new Set([WIREFRAME, WIREFRAMEHIDE])

/**
 * The listener in init takes only these as settingMode; a look such as WIREFRAME is passed over.
 */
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
    direction: KEEPTHEORIGINAL,
    wireframeMode: WIREFRAMECOLORING,
    setting1: colorMap.sameSetting,
    setting2: colorMap.diffSetting,
  }
  private parts?: ComparedParts

  /**
   * start puts the compared models on this jig and apply expects them there, so createJig has to
   * give the same jig for the same id.
   */
  private get display(): DisplayModeJig {
    return this.view.JigManager.createJig<DisplayModeJig>(JIGID.DISPLAY)
  }

  private readonly disposers = new Disposers()

  override init(): void {
    const { events, viewerStore } = this.view
    this.disposers.add(events.on('recoverCurMode', () => this.apply()))
    // Other tools choose an arrangement too: what is cut open lies on top of each other.
    const end = viewerStore.showModeChanged.addEventListener((mode) => {
      const name = mode === AUTOADJUST || mode === KEEPTHEORIGINAL ? 'direction' : 'settingMode'
      if (!mode || mode === this.dlgAttr[name] || (name === 'settingMode' && !arrangements.has(mode))) return
      // Read before dlgAttr changes, because hiddenByHand judges by the old arrangement. apply
      // itself makes DisplayModeJig dispatch the direction again; that equals dlgAttr by then and
      // ends at the check above.
      const hidden = this.hiddenByHand
      this.dlgAttr = { ...this.dlgAttr, [name]: mode }
      queueMicrotask(() => {
        this.apply(hidden)
        events.emit('updateMeshDataMap', this.sceneView.meshDataMap)
      })
    })
    this.disposers.add(end)
  }

  override destroyJig(): void {
    this.disposers.clear()
  }

  /** Both models are there. */
  start(hidden: readonly string[] = []): void {
    const { host, sceneView, viewerStore } = this.view
    const { compareMatrix: places, compareOffset } = viewerStore
    const sides = host.compare?.sides
    if (!sides) return
    this.parts = new ComparedParts(sceneView, sides)
    this.display.compared = new ComparedModels(sceneView, sides.left, sides.right, {
      systems: places && [places.matrix1, places.matrix2],
      // Zero unless the models stand side by side. With the first from x 0 to 100 and the second
      // from 20 to 70, it is 100 - 20 + 0.1 * 150 = 95, which leaves a gap of 15.
      onOffset: (offset) => {
        compareOffset.value = offset
      },
    })
    this.apply(hidden)
    sceneView.showAll()
  }

  /** The models have got other coordinate systems, and are laid on each other by them. */
  compareAgain(): void {
    const { host, viewerStore, events } = this.view
    const { matrix1 = new Matrix4(), matrix2 = new Matrix4() } = viewerStore.compareMatrix ?? {}
    // Taken before start replaces the parts and the compared models that it is worked out from.
    const hidden = this.hiddenByHand
    host.compare?.again?.([matrix1, matrix2])
    this.dlgAttr = { ...this.dlgAttr, direction: KEEPTHEORIGINAL }
    this.start(hidden)
    events.emit('updateMeshDataMap', this.sceneView.meshDataMap)
  }

  override prepare(): void {
    // A shallow copy is enough for cancel, since changeSetting replaces the settings objects and
    // doesn't write into them.
    this.view.viewerStore.preDisplaySetting = { ...this.dlgAttr }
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
    const { settingMode, direction } = this.dlgAttr
    // What somebody has hidden stays so, until another arrangement or its own set is chosen.
    const { getVisibleHelper: helper } = this.view.viewerStore
    // The set that was just ticked must follow its box, so its parts are dropped from the hidden
    // ones.
    const chosen = new Set(checkChange && this.parts?.idsOf(checkChange))
    const hidden = settingMode === before.settingMode && !cancel ? helper.hiddenSolid : []
    this.apply(hidden.filter((id) => !chosen.has(id)))
    // A new colour or a ticked box leaves the camera alone.
    if (settingMode !== before.settingMode || direction !== before.direction)
      this.sceneView.fit(this.sceneView.shownBoxes)
    if (cancel) this.view.JigDlgManager.closeDlg(JIGID.DISPLAYSETTING)
  }

  /** What is hidden although the arrangement and its set show it. */
  private get hiddenByHand(): string[] {
    // Under DIFFERENCE1_2 a hidden shared part isn't listed, as that arrangement leaves it out
    // anyway. Without compared models the list is empty.
    const { settingMode, setting1, setting2 } = this.dlgAttr
    const shown = this.display.compared?.shownIn(settingMode)
    const off = new Set(this.parts?.switchedOff(setting1, setting2))
    return this.view.viewerStore.getVisibleHelper.hiddenSolid.filter((id) => shown?.has(id) && !off.has(id))
  }

  private changeSetting(comparison: string, change: Partial<DisplaySetting>): void {
    const name = comparison === 'diff' ? 'setting2' : 'setting1'
    // A new object each time, because the first settings are the shared ones of colorMap.
    this.dlgAttr[name] = { ...this.dlgAttr[name], ...change }
  }

  private apply(hidden: readonly string[] = []): void {
    const { display, dlgAttr, parts } = this
    const { settingMode, direction, wireframeMode, setting1, setting2 } = dlgAttr
    if (!parts) return
    // The order counts: the look comes first and the arrangement last, so that showMode ends as
    // the arrangement and the offset is measured on parts that are already turned.
    display.changeDisplayMode(wireframeMode, true)
    const similarDirMatrixMap = direction === AUTOADJUST ? this.view.host.compare?.getSimilarDirs?.() : undefined
    display.updateAttr({ similarDirMatrixMap, operationId: direction })
    display.changeDisplayMode(settingMode, true)
    parts.initMeshColor(setting1, setting2)
    parts.initMeshVisible(setting1, setting2)
    if (edgesAlone.has(wireframeMode)) parts.setHLRAlpha()
    else parts.setShared(settingMode === OVERLAPPINGDISPLAY)
    // Last, because both the arrangement and the ticked sets have just set visibility.
    for (const id of hidden) this.sceneView.setBatchedMeshVisible(id, false)
    this.sceneView.isRender = true
    this.view.events.emit('noticeUpdateStructureTreeDlg')
  }
}
