import { tell } from '#common/program/notify.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'

export const VISIBLEFUNCID = { HIDE: 'hide', ISOLATE: 'isolate', SHOWALL: 'showAll' } as const

/** Hides and shows the parts that are marked in the model. */
export class VisibleJig extends BaseJig {
  override updateAttr({ operationId }: JigAttr): void {
    const helper = this.view.viewerStore.getVisibleHelper
    if (operationId === VISIBLEFUNCID.SHOWALL) {
      helper.restoreVisible()
      return
    }
    const marked = [...this.selectJig.selectSet].filter((id) => this.sceneView.meshDataMap.has(id))
    if (!marked.length) {
      tell('viewer3d.visible.nothing', {}, 'info')
      return
    }
    // What is hidden can't be seen to be marked; the tree of parts reads both at once.
    this.selectJig.removeSelectSet()
    if (operationId === VISIBLEFUNCID.ISOLATE) helper.hideAllExclude(marked)
    else helper.hide(marked)
  }
}
