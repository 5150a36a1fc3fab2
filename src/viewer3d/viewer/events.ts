import { EventManager } from '#common/events.ts'
import type { Point3 } from '#common/protocol/solids.ts'
import type { MeshData } from '../model/meshData.ts'
import type { TreeNode } from './structureStore.ts'

/** What the parts of the viewer tell each other. Events whose name begins with "notice" ask a panel to read its tool anew. */
export interface ViewerEvents {
  /** A model is in the scene. */
  afterInitModel: undefined
  /** The model group got or lost a reference object. */
  changeOriginGroup: undefined
  /** A tool needs measuring records. */
  loadMeasureData: undefined
  /** Measuring records came after the model. */
  noticeMeasureData: undefined
  /** A tool needs the exact sections. */
  loadProfileData: undefined
  noticeUpdateProfileDlg: undefined
  noticeUpdateHideFaceDlg: undefined
  noticeUpdateReferenceCSDlg: undefined
  noticeUpdateReferenceCSManageDlg: undefined
  noticeUpdateReferenceObjDlg: undefined
  noticeUpdateReferenceObjManageDlg: undefined
  noticeUpdateStructureTreeDlg: undefined
  updateMeasureResTableData: undefined
  /** Projections are awaited, or there. */
  waitProjData: boolean
  updateSelObjNum: number
  newWindowOpen: TreeNode
  /** The model's world stands elsewhere, or is turned another way. */
  executeAdjustWCS: undefined
  /** All parts were shown; what the chosen display leaves out goes again. */
  recoverCurMode: undefined
  /** Compared models stand in other coordinate systems, and have to be compared anew. */
  needRecompare: undefined
  updateReferenceCSInfo: { name: string; location: Point3; axis: Point3; refDirection: Point3 }[]
  emitClickCanvas: TreeNode | undefined
  emitClickTreeNode: TreeNode
  updateMeshDataMap: ReadonlyMap<string, MeshData>
  /** The memory of all windows is counted anew. */
  onMemoryFree: undefined
}

export type ViewerEventName = keyof ViewerEvents
type Payload<N extends ViewerEventName> = ViewerEvents[N] extends undefined ? [] : [payload: ViewerEvents[N]]

export class ViewerEventBus {
  private readonly events = new Map<ViewerEventName, EventManager<any>>()

  /** The event of a name, for `useEvent` and its kin. */
  of<N extends ViewerEventName>(name: N): EventManager<Payload<N>> {
    let event = this.events.get(name)
    if (!event) this.events.set(name, (event = new EventManager(name)))
    return event
  }

  emit<N extends ViewerEventName>(name: N, ...payload: Payload<N>): void {
    this.of(name).dispatch(...payload)
  }

  /** Returns the function that takes the listener off again. */
  on<N extends ViewerEventName>(name: N, listener: (...payload: Payload<N>) => void): () => void {
    return this.of(name).addEventListener(listener)
  }
}
