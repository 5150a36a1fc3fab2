import { type Matrix4, type Object3D, Raycaster, Vector2, type Vector3 } from 'three'
import { highLightColor } from '../../model/colors.ts'
import {
  isEdgeKind,
  isFaceKind,
  isPointKind,
  kindName,
  type PickKind,
  POINT_TYPE,
  SOLID_TYPE,
} from '../../model/kinds.ts'
import type { FaceMesh, MeshData, ModelObject } from '../../model/meshData.ts'
import type { ViewerEventBus } from '../events.ts'
import { rootOf } from '../litObjects.ts'
import { createSpritePoint, type PointSprite } from '../pointSprite.ts'
import type { SceneView } from '../sceneView.ts'
import type { StructureStore } from '../structureStore.ts'
import { candidatePoints, centerOf, isClosed } from './candidatePoints.ts'
import { exactHit, pickByRay } from './exactHit.ts'
import { GPUPicker } from './gpuPicker.ts'
import type { Pickable } from './pickable.ts'
import { type ClientPoint, SelectionBox } from './selectionBox.ts'

export type PointerPlace = Pick<MouseEvent, 'clientX' | 'clientY'>

export interface Picked {
  /** The face, edge or part under the pointer, with `point` where it was hit. */
  intersectObj?: ModelObject
  /** Of a face; its normal is that of the world. */
  face?: { normal: Vector3 }
}

/** What the bar lets the pointer pick at all. */
export interface Capture {
  face: boolean
  edge: boolean
  point: boolean
}

/** How near a point the pointer has to come, in pixels. */
const SNAP_PIXELS = 20

/** Between the two presses of the middle button, in milliseconds. */
const DOUBLE_PRESS = 400

/** The letters at the axes of a handle. */
const axisNames: readonly unknown[] = ['X', 'Y', 'Z']

/** A part by its key, or a single face or edge. */
interface Target {
  id: string
  object?: ModelObject
}

/** Turns the pointer into picks: what lies under it lights up, and a click keeps it lit. */
export class SelectModelHelper {
  /** Keys of parts, faces and edges. */
  readonly selectSet = new Set<string>()
  /** What a click would take. */
  hoverObj?: ModelObject
  /** Marks the point that a click would take. */
  hoverPoint?: PointSprite
  capture?: Capture
  /** No tool listens to the pointer: a click marks a part, or takes the mark away. */
  viewOnly = true
  private kinds: readonly PickKind[] = []
  private readonly raycaster = new Raycaster()
  private readonly picker: GPUPicker
  private lit?: Target
  /** Of the face or edge that was looked at last. */
  private candidates?: { object: ModelObject; place: Matrix4; points: readonly Vector3[] }
  private lastWheelPress = Number.NEGATIVE_INFINITY

  constructor(
    readonly sceneView: SceneView,
    private readonly events: ViewerEventBus,
    private readonly tree: StructureStore,
  ) {
    this.picker = new GPUPicker(sceneView)
  }

  /** The kinds that may be picked, as tools set them and as far as the bar allows them. Who only looks picks parts. */
  get selectType(): readonly PickKind[] {
    const { capture, kinds } = this
    if (!kinds.length) return this.viewOnly ? [SOLID_TYPE] : kinds
    if (!capture) return kinds
    return kinds.filter((kind) => {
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

  /** What lies under the pointer; of a face and its edge the one that may be picked. */
  getIntersect(event: PointerPlace): Picked {
    const mouse = this.getMousePos(event)
    const handle = this.getMovePartIntersect(mouse)
    if (handle) return { intersectObj: handle }
    const { sceneView } = this
    this.raycaster.setFromCamera(mouse, sceneView.camera)
    const { ray } = this.raycaster
    const withEdges = this.selectType.some((kind) => isEdgeKind(kind) || isPointKind(kind))
    const found = sceneView.renderer
      ? this.picker.pick(((mouse.x + 1) / 2) * sceneView.width, ((1 - mouse.y) / 2) * sceneView.height, withEdges)
      : pickByRay(sceneView, ray, withEdges)
    const wanted = found.find((pickable) => this.isWanted(pickable)) ?? found.at(-1)
    // At a border the picture and the ray may differ by a part of a pixel.
    const hit = wanted && (exactHit(sceneView, wanted, ray) ?? this.exactByRay(withEdges))
    if (!hit) return {}
    hit.object.point = hit.point
    return { intersectObj: hit.object, face: hit.normal && { normal: hit.normal } }
  }

  private exactByRay(withEdges: boolean) {
    const [found] = pickByRay(this.sceneView, this.raycaster.ray, withEdges)
    return found && exactHit(this.sceneView, found, this.raycaster.ray)
  }

  private isWanted({ record, object }: Pickable): boolean {
    const { selectType } = this
    if (selectType.some((kind) => kind === SOLID_TYPE || isPointKind(kind))) return true
    const kind = record
      ? kindName(this.sceneView.measureDataMap.get(record.id)?.type, record.isEdge)
      : object?.specificType
    return selectType.includes(kind ?? '') || (kind === 'circle' && selectType.includes('circle1'))
  }

  /** The part of a handle that lies under the pointer, from -1 to 1. Its letters can't be grasped. */
  getMovePartIntersect(mouse: Vector2): ModelObject | undefined {
    const { movePartMesh, camera } = this.sceneView
    if (!movePartMesh?.visible || !movePartMesh.parent) return undefined
    this.raycaster.setFromCamera(mouse, camera)
    movePartMesh.updateWorldMatrix(true, true)
    const hits = this.raycaster.intersectObject(movePartMesh)
    const isLetter = (object: Object3D) => axisNames.includes((object as Object3D & { text?: unknown }).text)
    return hits.find(({ object }) => object.visible && !isLetter(object))?.object as FaceMesh | undefined
  }

  /** Whether the object itself lights up, or which point of it is meant. */
  getObjIntersect(obj?: ModelObject): { highlight: boolean; displayPointPos?: Vector3 } {
    if (!obj) return { highlight: false }
    const { selectType } = this
    const displayPointPos = this.getAdsorptionPoint(obj, !selectType.includes('circle'))
    if (displayPointPos) return { highlight: false, displayPointPos }
    const kind = obj.specificType ?? ''
    const isWholeCircle = kind === 'circle' && selectType.includes('circle1') && 'isLine' in obj && isClosed(obj)
    return { highlight: !selectType.length || selectType.includes(kind) || isWholeCircle }
  }

  /** The point of an object that the pointer means. Where circles can't be picked, one means its middle. */
  private getAdsorptionPoint(obj: ModelObject, circleIsCenter: boolean): Vector3 | undefined {
    const { selectType, sceneView } = this
    if (selectType.includes(POINT_TYPE.POINT)) {
      const point = this.nearest(obj.point, this.candidatesOf(obj))
      if (point) return point
      if (circleIsCenter && 'isLine' in obj && isClosed(obj)) {
        const center = centerOf(sceneView, obj.occId ?? '', sceneView.meshDataMap.get(obj.solidId ?? ''))
        if (center) return center
      }
    }
    return selectType.includes(POINT_TYPE.ARBITRARYPOINT) ? obj.point?.clone() : undefined
  }

  private candidatesOf(object: ModelObject): readonly Vector3[] {
    const { candidates } = this
    if (candidates?.object === object && candidates.place.equals(object.matrixWorld)) return candidates.points
    const points = candidatePoints(this.sceneView, object)
    this.candidates = { object, place: object.matrixWorld.clone(), points }
    return points
  }

  private nearest(hit: Vector3 | undefined, points: readonly Vector3[]): Vector3 | undefined {
    const range = SNAP_PIXELS / (this.sceneView.camera.zoom || 1)
    let best: Vector3 | undefined
    for (const point of points) {
      const distance = hit?.distanceTo(point) ?? Infinity
      if (distance <= range && distance < (best && hit ? hit.distanceTo(best) : Infinity)) best = point
    }
    return best?.clone()
  }

  /** Marks the nearest of these points within reach, and gives it. */
  adsorptionPoint(intersect: { point: Vector3 }, pointList: readonly Vector3[]): Vector3 | undefined {
    const point = this.nearest(intersect.point, pointList)
    this.showPoint(point)
    return point
  }

  private showPoint(point?: Vector3): void {
    const { sceneView, hoverPoint } = this
    if (!point) this.clearHoverPoint()
    else if (!hoverPoint) this.hoverPoint = createSpritePoint(sceneView, point)
    else if (!hoverPoint.position.equals(point)) {
      hoverPoint.position.copy(point)
      sceneView.isRenderMarks = true
    }
  }

  clearHoverPoint(): void {
    if (!this.hoverPoint) return
    this.sceneView.removeFromScene(this.hoverPoint)
    this.hoverPoint.material.map?.dispose()
    this.hoverPoint.material.dispose()
    this.hoverPoint = undefined
  }

  isAllowClick(obj?: ModelObject): boolean {
    if (!obj) return false
    if (this.hoverPoint) return true
    const { selectType } = this
    const { specificType, solidId } = obj
    return (
      (selectType.includes(SOLID_TYPE) && Boolean(solidId)) ||
      (selectType.includes(POINT_TYPE.ARBITRARYPOINT) && Boolean(specificType)) ||
      this.getObjIntersect(obj).highlight
    )
  }

  onMouseMove(event: PointerPlace): void {
    // A handle can be grasped whatever may be picked.
    if (!this.selectType.length && !this.getMovePartIntersect(this.getMousePos(event))) {
      this.removeHover()
      return
    }
    const { intersectObj } = this.getIntersect(event)
    const { highlight, displayPointPos } = this.getObjIntersect(intersectObj)
    this.showPoint(displayPointPos)
    const isHandle = Boolean(intersectObj) && rootOf(intersectObj as ModelObject) === this.sceneView.marks
    this.hoverObj = isHandle || this.isAllowClick(intersectObj) ? intersectObj : undefined
    this.light(this.hoverObj && this.targetOf(this.hoverObj, highlight || isHandle))
  }

  /** What lights up for an object: the whole part, where parts are picked. */
  private targetOf(obj: ModelObject, highlight: boolean): Target | undefined {
    if (this.selectType.includes(SOLID_TYPE) && obj.solidId) return { id: obj.solidId }
    return highlight ? { id: obj.occId ?? obj.uuid, object: obj } : undefined
  }

  private light(target?: Target): void {
    const { lit, selectSet } = this
    if (target?.id === lit?.id && target?.object === lit?.object) return
    if (lit && !selectSet.has(lit.id)) this.paint(lit)
    if (target && !selectSet.has(target.id)) this.paint(target, highLightColor.hover)
    this.lit = target
  }

  private paint({ id, object }: Target, color?: string): void {
    if (!object) this.setColorOftSolid(id, color)
    else if (color) this.sceneView.highLight(object, color)
    else this.sceneView.removeHighLight(object)
  }

  onMouseDown(event: PointerPlace & { button: number }): void {
    if (event.button === 1) this.dbClickListener()
    if (event.button !== 0 || !this.selectType.length) return
    const obj = this.hoverObj
    if (!obj || !this.isAllowClick(obj)) {
      if (!this.viewOnly) return
      this.removeSelectSet()
      this.events.emit('emitClickCanvas', undefined)
      return
    }
    if (this.selectType.includes(SOLID_TYPE) && obj.solidId) {
      if (this.viewOnly && this.selectSet.has(obj.solidId)) this.deleteSelected(obj.solidId)
      else this.select({ id: obj.solidId })
    } else if (!this.hoverPoint && obj.occId) this.select({ id: obj.occId, object: obj })
    this.events.emit('emitClickCanvas', this.tree.getTreeNodeMap.get(obj.solidId ?? ''))
  }

  private select(target: Target): void {
    this.selectSet.add(target.id)
    this.paint(target, highLightColor.click)
  }

  /** The second press of the middle button within a moment shows all that is visible. */
  dbClickListener(): void {
    const now = performance.now()
    const isSecond = now - this.lastWheelPress < DOUBLE_PRESS
    this.lastWheelPress = isSecond ? Number.NEGATIVE_INFINITY : now
    if (!isSecond) return
    this.sceneView.fit(this.sceneView.shownBoxes)
    this.sceneView.isRender = true
  }

  /**
   * The parts that a rectangle on the screen takes: dragged to the right those that lie in it whole, to the left all
   * that it touches. Those that nobody sees there count only when they are asked for. Corners as the pointer reports them.
   */
  boxSelect(start: ClientPoint, end: ClientPoint, withHidden = false): string[] {
    const { sceneView } = this
    const seen = withHidden || !sceneView.renderer ? undefined : this.partsIn(start, end)
    const box = new SelectionBox(sceneView)
    const isWindow = end.x > start.x
    return [...sceneView.meshDataMap.values()].flatMap((part) => {
      if (!part.visible || seen?.has(part) === false) return []
      const taken = box.select(start, end, part.mergedMeshes).length
      return taken && (!isWindow || taken === part.mergedMeshes.length) ? [part.id] : []
    })
  }

  /** What shows itself in a rectangle. */
  private partsIn(start: ClientPoint, end: ClientPoint): Set<MeshData | undefined> {
    const { canvas, meshDataMap } = this.sceneView
    const { left, top } = canvas?.getBoundingClientRect() ?? { left: 0, top: 0 }
    const corner = { x: Math.min(start.x, end.x) - left, y: Math.min(start.y, end.y) - top }
    const found = this.picker.boxPick(corner, Math.abs(end.x - start.x), Math.abs(end.y - start.y))
    return new Set([...found].map(({ part, object }) => part ?? meshDataMap.get(object?.solidId ?? '')))
  }

  removeHover(): void {
    this.light()
    this.clearHoverPoint()
    this.hoverObj = undefined
  }

  /** Lights up a part; without a colour it looks like itself again. Gives what it consists of. */
  setColorOftSolid(solidId: string, color: string | null = null): readonly ModelObject[] {
    this.sceneView.lightPart(solidId, color)
    return this.sceneView.meshDataMap.get(solidId)?.mergedMeshes ?? []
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
      const object = this.sceneView.meshDataMap.has(id) ? undefined : this.sceneView.findMesh(id)
      this.paint({ id, object }, highLightColor.click)
    }
  }

  dispose(): void {
    this.picker.dispose()
  }
}
