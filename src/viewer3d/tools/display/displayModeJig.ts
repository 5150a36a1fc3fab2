import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'

const { COLORING, OPACITY, WIREFRAMECOLORING } = DISPLAYFUNCID

/** What opens a panel, and changes nothing by itself. */
const panels: Readonly<Record<string, JIGID>> = {
  [DISPLAYFUNCID.DISPLAYSETTING]: JIGID.DISPLAYSETTING,
  [DISPLAYFUNCID.CHECKDIEFFRENCES]: JIGID.CHECKDIEFFRENCES,
  [DISPLAYFUNCID.PROJECTION]: JIGID.PROJECTION,
  [DISPLAYFUNCID.HIDEFACE]: JIGID.HIDEFACE,
}

/** How the model is drawn. */
export class DisplayModeJig extends BaseJig {
  showMode?: DISPLAYFUNCID

  override init(): void {
    // Another model is drawn in the same way.
    this.view.events.on('afterInitModel', () => this.apply())
  }

  override updateAttr({ operationId, forceUp }: JigAttr): void {
    if (operationId) this.changeDisplayMode(operationId, Boolean(forceUp))
  }

  changeDisplayMode(showMode: DISPLAYFUNCID, forceUp = false): void {
    const { JigDlgManager, viewerStore } = this.view
    if (panels[showMode]) {
      JigDlgManager.openDlg(panels[showMode])
      return
    }
    if (showMode === OPACITY) JigDlgManager.openDlg(JIGID.OPACITY)
    if (showMode === this.showMode && !forceUp) return
    this.showMode = showMode
    viewerStore.setShowMode(showMode)
    this.apply()
  }

  private apply(): void {
    const { showMode = WIREFRAMECOLORING, sceneView } = this
    sceneView.hiddenLines.setMode(showMode)
    sceneView.setEdgesVisible(showMode !== COLORING)
  }
}
