import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'
import type { ComparedModels } from './comparedModels.ts'

const { AUTOADJUST, COLORING, KEEPTHEORIGINAL, OPACITY, WIREFRAME, WIREFRAMECOLORING, WIREFRAMEHIDE } = DISPLAYFUNCID

/** What opens a panel, and changes nothing by itself. */
const panels: Readonly<Record<string, JIGID>> = {
  [DISPLAYFUNCID.DISPLAYSETTING]: JIGID.DISPLAYSETTING,
  [DISPLAYFUNCID.CHECKDIEFFRENCES]: JIGID.CHECKDIEFFRENCES,
  [DISPLAYFUNCID.PROJECTION]: JIGID.PROJECTION,
  [DISPLAYFUNCID.HIDEFACE]: JIGID.HIDEFACE,
}

/** How one model is drawn. In a comparison they go along with what is shown of both. */
const looks: ReadonlySet<string> = new Set([COLORING, WIREFRAMECOLORING, WIREFRAME, WIREFRAMEHIDE, OPACITY])

/** How the model is drawn, and how two that are compared stand to each other. */
export class DisplayModeJig extends BaseJig {
  showMode?: DISPLAYFUNCID
  /** Set by whoever compares. */
  compared?: ComparedModels
  /** As the model came, until somebody chooses. */
  private look?: DISPLAYFUNCID

  override init(): void {
    // Another model is drawn in the same way.
    this.view.events.on('afterInitModel', () => this.draw())
  }

  override updateAttr({ similarDirMatrixMap, operationId, forceUp }: JigAttr): void {
    if (similarDirMatrixMap && this.compared) this.compared.similarDirMatrixMap = similarDirMatrixMap
    if (operationId) this.changeDisplayMode(operationId, Boolean(forceUp))
  }

  changeDisplayMode(showMode: DISPLAYFUNCID, forceUp = false): void {
    const { JigDlgManager, viewerStore } = this.view
    if (panels[showMode]) {
      JigDlgManager.openDlg(panels[showMode])
      return
    }
    if (showMode === AUTOADJUST || showMode === KEEPTHEORIGINAL) {
      if (!this.compared?.changeModelDir(showMode)) return
      this.compared.changeModelPosition(this.showMode ?? '')
      viewerStore.showModeChanged.dispatch(showMode)
      return
    }
    if (showMode === OPACITY) JigDlgManager.openDlg(JIGID.OPACITY)
    if (showMode === this.showMode && !forceUp) return
    this.showMode = showMode
    viewerStore.setShowMode(showMode)
    if (looks.has(showMode)) {
      this.look = showMode
      this.draw()
    } else this.compared?.show(showMode)
  }

  private draw(): void {
    if (!this.look) return
    this.sceneView.hiddenLines.setMode(this.look)
    this.sceneView.setEdgesVisible(this.look !== COLORING)
  }
}
