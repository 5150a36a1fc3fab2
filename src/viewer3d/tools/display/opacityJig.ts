/*
 * Makes parts translucent, and opaque again, by setting the alpha of their faces and lines
 * together. A change in the panel goes through updateAttr and can reach the whole model, while a
 * click in the model or its tree goes through toggle and reaches only what was clicked. No list of
 * translucent parts is kept: both ways read the present alpha from the scene.
 */
import { SOLID_TYPE } from '../../model/kinds.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { TreeNode } from '../../viewer/structureStore.ts'
import { leavesOf } from '../structure/treeNodes.ts'

export interface OpacityAttr {
  /** Nothing is translucent, everything, or what is clicked in the model or in its tree. */
  opacityMode: 'opaque' | 'all' | 'picked'
  /** From 0 to 1. */
  opacity: number
}

/** Lets one look through parts. */
export class OpacityJig extends BaseJig {
  override dlgAttr: OpacityAttr = { opacityMode: 'picked', opacity: 0.5 }

  override takePointer(): void {
    this.selectJig.selectType = [SOLID_TYPE]
  }

  override updateAttr(attr: Partial<OpacityAttr>): void {
    // Must be read before the base class takes in the new values, as it is what marks the parts to
    // change: from 0.5 to 0.3, those at exactly 0.5 follow.
    const before = this.dlgAttr.opacity
    super.updateAttr(attr)
    const { opacityMode, opacity } = this.dlgAttr
    const all = [...this.sceneView.meshDataMap.keys()]
    if (attr.opacityMode === 'opaque') this.setOpacity(all, 1)
    else if (opacityMode === 'all') this.setOpacity(all, opacity)
    // What is translucent already follows the new value.
    else
      this.setOpacity(
        all.filter((id) => this.sceneView.getBatchedMeshAlpha(id) === before),
        opacity,
      )
  }

  private setOpacity(ids: readonly string[], opacity: number): void {
    for (const id of ids) {
      this.sceneView.setBatchedMeshAlpha(id, opacity)
      this.sceneView.setBatchedLineAlpha(id, opacity)
    }
  }

  private toggle(ids: readonly string[]): void {
    if (this.dlgAttr.opacityMode !== 'picked') return
    // One opaque part is enough to make the whole group translucent; only when none is at 1 do all
    // return to 1.
    const isOpaque = ids.some((id) => this.sceneView.getBatchedMeshAlpha(id) === 1)
    this.setOpacity(ids, isOpaque ? this.dlgAttr.opacity : 1)
  }

  /** A click in the tree of parts. */
  changeOpacityByTS(node: TreeNode): void {
    this.toggle(leavesOf(node))
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0) return
    const { solidId } = this.selectJig.getIntersect(event).intersectObj ?? {}
    this.selectJig.removeSelectSet()
    if (solidId) this.toggle([solidId])
  }

  override clearJig(): void {
    this.selectJig.removeHover()
  }
}
