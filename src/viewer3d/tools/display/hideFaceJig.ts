import { FACE_KINDS } from '../../model/kinds.ts'
import { Command } from '../../viewer/commandManager.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'

/** Hides single faces that are clicked, to look behind them. */
export class HideFaceJig extends BaseJig {
  /** In the order in which they were hidden. */
  private selectList: readonly string[] = []

  override takePointer(): void {
    this.selectJig.selectType = FACE_KINDS
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0) return
    const { occId } = this.selectJig.getIntersect(event).intersectObj ?? {}
    this.selectJig.removeSelectSet()
    // What a tool shows beside the model isn't a face of it.
    if (occId && this.sceneView.findRecord(occId)) this.hideItem(occId)
  }

  hideItem(id: string): void {
    if (!this.selectList.includes(id)) this.change([...this.selectList, id])
  }

  override updateAttr({ clear }: JigAttr): void {
    if (clear && this.selectList.length) this.change([])
  }

  reveal(): void {
    this.setHidden([])
  }

  /** One step that can be taken back. */
  private change(after: readonly string[]): void {
    const before = this.selectList
    this.view.viewerStore.getCommandManager.execute(
      new Command({ executeFn: () => this.setHidden(after), undoFn: () => this.setHidden(before) }),
    )
  }

  private setHidden(ids: readonly string[]): void {
    for (const id of this.selectList) if (!ids.includes(id)) this.sceneView.setSingleMeshVisible(id, true)
    for (const id of ids) this.sceneView.setSingleMeshVisible(id, false)
    this.selectList = ids
    this.selectJig.removeHover()
    this.view.events.emit('noticeUpdateHideFaceDlg')
  }

  override getAttr() {
    return { selectObjNum: this.selectList.length }
  }

  /** What is hidden stays so while the panel is closed. */
  override clearJig(): void {
    this.selectJig.removeHover()
  }

  override destroyJig(): void {
    this.clearJig()
    this.reveal()
  }
}
