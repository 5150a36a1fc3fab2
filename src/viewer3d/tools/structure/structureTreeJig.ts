/*
 * Turns messages from the tree panel into marks, visibility, opacity and camera moves in the
 * model. `updateAttr` picks the handler, and a node acts on the model through its leaves, as
 * `leavesOf` lists them. The marks live in the `selectSet` of `selectJig`, which other tools
 * change too, so the remembered node is checked against that set whenever it is read.
 */
import { highLightColor } from '../../model/colors.ts'
import { JIGID } from '../../model/ids.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { TreeNode } from '../../viewer/structureStore.ts'
import { leavesOf } from './treeNodes.ts'

export type TreeOperation =
  | 'nodeMouseenter'
  | 'nodeMouseleave'
  | 'handleNdoeClick'
  | 'cancelNodeHighLight'
  | 'changeNodeOpacity'
  | 'enlargePart'
  | 'newWindowOpen'
  | 'handleChangeVisible'
  | 'isolate'
  | 'showAll'
  | 'restore'

export interface TreeMessage {
  operationType: TreeOperation
  /**
   * May be missing for `cancelNodeHighLight` and `showAll`; the other operations do nothing
   * without it.
   */
  node?: TreeNode
  /**
   * Read for `handleChangeVisible`: true shows the node, false or missing hides it.
   */
  selected?: boolean
}

/** Takes clicks in the tree while it is open. */
interface OpacityJig extends BaseJig {
  changeOpacityByTS(node: TreeNode): void
}

const TRANSLUCENT = 0.5

/** Does in the model what the user does in the tree of its parts. */
export class StructureTreeJig extends BaseJig {
  /**
   * May be out of date; `clickNode` tells whether it still holds.
   */
  private clicked?: TreeNode

  /** The node clicked last, as long as its parts are lit. */
  get clickNode(): TreeNode | undefined {
    const { clicked } = this
    // One leaf unmarked elsewhere is enough to drop the node, while further marked parts don't
    // matter.
    return clicked && leavesOf(clicked).every((id) => this.selectJig.selectSet.has(id)) ? clicked : undefined
  }

  override getAttr() {
    const { structureStore, viewerStore } = this.view
    // For a clicked group, `selected` is its own id followed by the marked parts. A clicked leaf
    // would appear twice, and the Set keeps it once.
    return {
      structureTreeData: structureStore.getStructureTreeData,
      hiddenSolid: viewerStore.getVisibleHelper.hiddenSolid,
      /** Keys of nodes whose parts are lit. */
      selected: [...new Set([this.clickNode?.occId, ...this.selectJig.selectSet])].filter((id) => id !== undefined),
      clickNode: this.clickNode,
    }
  }

  override updateAttr({ operationType, node, selected }: Partial<TreeMessage>): void {
    const helper = this.view.viewerStore.getVisibleHelper
    if (operationType === 'cancelNodeHighLight') this.cancelNodeHighLight()
    else if (operationType === 'showAll') helper.restoreVisible()
    if (!node) return
    if (operationType === 'nodeMouseenter') this.nodeMouseenter(node)
    else if (operationType === 'nodeMouseleave') this.nodeMouseleave(node)
    else if (operationType === 'handleNdoeClick') this.handleNdoeClick(node)
    else if (operationType === 'changeNodeOpacity') this.changeNodeOpacity(node)
    else if (operationType === 'enlargePart') this.enlargePart(node)
    else if (operationType === 'newWindowOpen') this.view.events.emit('newWindowOpen', node)
    else if (operationType === 'handleChangeVisible') this.changeNodeVisible(node, Boolean(selected))
    else if (operationType === 'isolate') helper.hideAllExclude(leavesOf(node))
    else if (operationType === 'restore') {
      // The 1 has to be given, or opaque parts would turn translucent here.
      this.changeNodeVisible(node, true)
      this.changeNodeOpacity(node, 1)
    }
  }

  nodeMouseenter(node: TreeNode): void {
    // The clicked node keeps its click colour under the pointer.
    if (node === this.clickNode) return
    for (const id of leavesOf(node)) this.selectJig.setColorOftSolid(id, highLightColor.hover)
  }

  /** What was clicked before is lit again. */
  nodeMouseleave(node: TreeNode): void {
    // Asks the shared selection and not the clicked node, so parts marked in some other way get
    // their colour back too.
    for (const id of leavesOf(node))
      this.selectJig.setColorOftSolid(id, this.selectJig.selectSet.has(id) ? highLightColor.click : null)
  }

  handleNdoeClick(node: TreeNode): void {
    const opacityJig = this.view.JigManager.getJig<OpacityJig>(JIGID.OPACITY)
    // While the opacity dialog is open, a click goes to its tool and the marks stay as they are.
    if (opacityJig && this.view.JigDlgManager.getDlgController(JIGID.OPACITY).value) {
      opacityJig.changeOpacityByTS(node)
      return
    }
    // Has to come before the loop, since it would also empty what the loop adds.
    this.selectJig.removeSelectSet()
    for (const id of leavesOf(node)) {
      this.selectJig.selectSet.add(id)
      this.selectJig.setColorOftSolid(id, highLightColor.click)
    }
    this.clicked = node
  }

  cancelNodeHighLight(): void {
    // If the marks have changed elsewhere, `clickNode` is undefined and they are left alone.
    for (const id of this.clickNode ? leavesOf(this.clickNode) : []) this.selectJig.deleteSelected(id)
    this.clicked = undefined
  }

  /** One step that can be taken back, however many parts there are. */
  changeNodeVisible(node: TreeNode, visible: boolean): void {
    const helper = this.view.viewerStore.getVisibleHelper
    if (visible) helper.show(leavesOf(node))
    else helper.hide(leavesOf(node))
  }

  /** Without an opacity each part changes between opaque and translucent. */
  changeNodeOpacity(node: TreeNode, opacity?: number): void {
    // In a comparison, `restore` therefore just makes the parts visible.
    if (this.isCompare) return
    for (const id of leavesOf(node)) {
      // Decided leaf by leaf: alphas of 1 and 0.5 in one group become 0.5 and 1.
      const alpha = opacity ?? (this.sceneView.getBatchedMeshAlpha(id) === 1 ? TRANSLUCENT : 1)
      this.sceneView.setBatchedMeshAlpha(id, alpha)
      this.sceneView.setBatchedLineAlpha(id, alpha)
    }
  }

  /** Lets a part fill the picture. */
  enlargePart(node: TreeNode): void {
    this.sceneView.fit(leavesOf(node).map((id) => this.sceneView.boxOf(id)))
    this.sceneView.isRender = true
  }

  override clearJig(): void {
    this.cancelNodeHighLight()
  }
}
