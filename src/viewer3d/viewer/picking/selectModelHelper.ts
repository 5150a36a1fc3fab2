import { Raycaster, Vector2, type Vector3 } from 'three'
import { highLightColor } from '../../model/colors.ts'
import { isEdgeKind, isFaceKind, isPointKind, type PickKind, SOLID_TYPE } from '../../model/kinds.ts'
import type { ModelObject } from '../../model/meshData.ts'
import type { ViewerEventBus } from '../events.ts'
import type { SceneView } from '../sceneView.ts'
import type { StructureStore } from '../structureStore.ts'
import { pickByRay } from './pickByRay.ts'

export type PointerPlace = Pick<MouseEvent, 'clientX' | 'clientY'>

export interface Picked {
  /** The face, edge or part under the pointer, with `point` where it was hit. */
  intersectObj?: ModelObject
}

/** What the bar lets the pointer pick at all. */
export interface Capture {
  face: boolean
  edge: boolean
  point: boolean
}

/** Turns the pointer into picks: what lies under it lights up, and a click keeps it lit. */
export class SelectModelHelper {
  readonly selectSet = new Set<string>()
  hoverObj?: ModelObject
  capture?: Capture
  /** Nobody measures: a click only marks a part. */
  viewOnly = true
  private kinds: readonly PickKind[] = []
  private readonly raycaster = new Raycaster()

  constructor(
    readonly sceneView: SceneView,
    private readonly events: ViewerEventBus,
    private readonly tree: StructureStore,
  ) {}

  /** The kinds that may be picked, as tools set them and as far as the bar allows them. */
  get selectType(): readonly PickKind[] {
    const { capture } = this
    if (!capture) return this.kinds
    return this.kinds.filter((kind) => {
      if (isFaceKind(kind)) return capture.face
      if (isEdgeKind(kind)) return capture.edge
      return !isPointKind(kind) || capture.point
    })
  }
  set selectType(kinds: readonly PickKind[]) {
    this.kinds = kinds
  }

  get getCapture(): Capture | undefined {
    return this.capture
  }

  /** The pointer from -1 to 1, upwards. */
  getMousePos({ clientX, clientY }: PointerPlace): Vector2 {
    const { left, top } = this.sceneView.canvas?.getBoundingClientRect() ?? { left: 0, top: 0 }
    const { width, height } = this.sceneView
    return new Vector2((2 * (clientX - left)) / width - 1, 1 - (2 * (clientY - top)) / height)
  }

  getIntersect(event: PointerPlace): Picked {
    this.raycaster.setFromCamera(this.getMousePos(event), this.sceneView.camera)
    const hit = pickByRay(this.sceneView, this.raycaster.ray, this.selectType.some(isEdgeKind))
    if (!hit) return {}
    hit.object.point = hit.point
    return { intersectObj: hit.object }
  }

  /** Whether the object itself lights up, or a point of it. */
  getObjIntersect(obj?: ModelObject): { highlight: boolean; displayPointPos?: Vector3 } {
    const { selectType } = this
    return { highlight: Boolean(obj) && (!selectType.length || selectType.includes(obj?.specificType ?? '')) }
  }

  isAllowClick(obj?: ModelObject): boolean {
    if (!obj) return false
    const { selectType } = this
    return selectType.includes(obj.specificType ?? '') || (selectType.includes(SOLID_TYPE) && Boolean(obj.solidId))
  }

  onMouseMove(event: PointerPlace): void {
    if (!this.selectType.length) return
    const { intersectObj } = this.getIntersect(event)
    if (intersectObj === this.hoverObj) return
    this.removeHover()
    if (!this.isAllowClick(intersectObj) || !intersectObj) return
    this.hoverObj = intersectObj
    if (!this.selectSet.has(intersectObj.occId ?? '')) this.sceneView.highLight(intersectObj, highLightColor.hover)
  }

  onMouseDown(event: PointerPlace & { button: number }): void {
    if (event.button !== 0 || !this.selectType.length) return
    const obj = this.hoverObj
    if (!obj || !this.isAllowClick(obj)) {
      if (this.viewOnly) this.removeSelectSet()
      return
    }
    if (this.selectType.includes(SOLID_TYPE) && obj.solidId) {
      const isSelected = this.selectSet.delete(obj.solidId)
      if (!isSelected || !this.viewOnly) this.selectSet.add(obj.solidId)
      this.setColorOftSolid(obj.solidId, this.selectSet.has(obj.solidId) ? highLightColor.click : null)
    } else if (obj.occId) {
      this.selectSet.add(obj.occId)
      this.sceneView.highLight(obj, highLightColor.click)
    }
    this.events.emit('emitClickCanvas', this.tree.getTreeNodeMap.get(obj.solidId ?? ''))
  }

  removeHover(): void {
    const obj = this.hoverObj
    this.hoverObj = undefined
    if (obj && !this.selectSet.has(obj.occId ?? '')) this.sceneView.removeHighLight(obj)
  }

  /** Without a colour the part gets its own back. */
  setColorOftSolid(solidId: string, color: string | null = null): void {
    this.sceneView.setBatchedMeshColor(solidId, color)
  }

  deleteSelected(id: string): void {
    if (!this.selectSet.delete(id)) return
    this.setColorOftSolid(id)
    const mesh = this.sceneView.findMesh(id)
    if (mesh) this.sceneView.removeHighLight(mesh)
  }

  removeSelectSet(): void {
    for (const id of [...this.selectSet]) this.deleteSelected(id)
  }

  /** Lights up again what is selected. */
  restoreClick(): void {
    for (const id of this.selectSet) {
      const mesh = this.sceneView.findMesh(id)
      if (mesh) this.sceneView.highLight(mesh, highLightColor.click)
      else this.setColorOftSolid(id, highLightColor.click)
    }
  }
}
