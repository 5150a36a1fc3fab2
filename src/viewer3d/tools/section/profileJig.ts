import { Euler, MathUtils, Plane, Quaternion, Vector3 } from 'three'
import { Disposers } from '#common/disposers.ts'
import type { StructureNode } from '#common/protocol/models.ts'
import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { POINT_TYPE } from '../../model/kinds.ts'
import { FARTHEST, isPlace } from '../../model/limits.ts'
import type { FaceMesh, StructureMeshData } from '../../model/meshData.ts'
import { createFace, removeMark } from '../../viewer/drawnMarks.ts'
import type { SectionJig } from '../../viewer/fileView.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import { MoveHandle } from '../handle/moveHandle.ts'
import { SectionFaces } from './sectionFaces.ts'

export type PlaneType = 'yz' | 'xz' | 'xy' | 'select_plane'

export interface PosAndAngle {
  xOffset: number
  yOffset: number
  zOffset: number
  /** Degrees, one turn after the other about x, y and z. */
  xAngle: number
  yAngle: number
  zAngle: number
}

/** What the panel sends. */
export interface ProfileMessage {
  plane: PlaneType
  /** Turns the cut round. */
  negate: boolean
  posAndAngle: Partial<PosAndAngle>
  /** Moves the plane along its normal. */
  normalOffset: number
  canSelectPoint: boolean
  displayCover: boolean
  showPlane: boolean
  showController: boolean
  /** Whether the cut can be measured. */
  profileControl: boolean
}

interface DisplayJig extends BaseJig {
  changeDisplayMode(mode: string): void
}

const normals = { yz: new Vector3(1, 0, 0), xz: new Vector3(0, 1, 0), xy: new Vector3(0, 0, 1) }
const Z = new Vector3(0, 0, 1)

const SECTION_COLOR = '#F0B457'
const PLANE_COLOR = '#08E3CF'

/** A cut never lies exactly in the picked face: the two would flicker. */
const ASIDE = 1e-3
/** Where something stands on that face, the cut lies so much below it: the graphics card knows no more digits. */
const BELOW = 1e-2

/** Milliseconds after the last change before the cut is measured anew. */
const REST = 150

/** About the axes of the model, first x and last z: in any other order one of the angles would turn the plane in itself. */
const IN_TURN = 'ZYX'

/** Radians. */
const SAME_TURN = 1e-6

const round = (value: number) => Math.round(value * 100) / 100 + 0

/** Cuts the model open with a plane. What lies on the side of its normal stays. */
export class ProfileJig extends BaseJig implements SectionJig {
  /** Raised whenever the plane or the model changes, so that late answers are known. */
  id = 0
  planeType?: PlaneType
  /** Waits for a flat face. */
  canSelectPlane = false
  isNegate = false
  plane?: Plane
  profileMeshData?: StructureMeshData
  override dlgAttr = {
    displayCover: true,
    profileControl: true,
    profileMeshColor: SECTION_COLOR,
    showPlane: false,
    showController: true,
  }
  /** Where the plane stands; its normal is the z axis. It stays when the panel is closed. */
  private readonly position = new Vector3()
  private readonly quaternion = new Quaternion()
  private readonly angles = new Euler(0, 0, 0, IN_TURN)
  private selConstant?: number
  /** The part whose face was picked. */
  private selPart?: string
  private isPickingPoint = false
  private planeMesh?: FaceMesh
  private handle?: MoveHandle
  private faces?: SectionFaces
  /** Some of the cut wasn't found, and stays painted. */
  private hasGaps = false
  private readonly disposers = new Disposers()

  override prepare(): void {
    if (this.canSelectPlane) this.changeBasePlane('select_plane')
    else if (this.planeType) this.initProfile()
    else this.changeBasePlane('yz')
  }

  override updateAttr(attr: Partial<ProfileMessage>): void {
    const { plane, negate, posAndAngle, normalOffset, canSelectPoint, ...looks } = attr
    Object.assign(this.dlgAttr, looks)
    if (plane) this.changeBasePlane(plane)
    if (negate !== undefined && negate !== this.isNegate) this.negateProfile()
    if (posAndAngle) this.setPosAndAngle(posAndAngle)
    if (normalOffset !== undefined) this.moveAlongNormal(normalOffset)
    if (canSelectPoint !== undefined) this.canSelectPoint = canSelectPoint
    if (looks.profileControl !== undefined) this.changed()
    this.updateLooks()
  }

  override getAttr() {
    const posAndAngle = this.plane && this.getPosAndAngle()
    const { xOffset = 0, yOffset = 0, zOffset = 0 } = posAndAngle ?? {}
    return {
      ...this.dlgAttr,
      negate: this.isNegate,
      plane: this.planeType,
      posAndAngle,
      farthest: FARTHEST + this.sceneView.origin.length(),
      normalOffset: this.getNormalOffsetFromOffset(xOffset, yOffset, zOffset),
      canSelectPlane: this.canSelectPlane,
      canSelectPoint: this.canSelectPoint,
    }
  }

  /** Starts a cut through the middle of the model, or waits for a face. */
  changeBasePlane(type: PlaneType, clear = true): void {
    if (clear) this.recoveryOfProfile()
    this.planeType = type
    this.selConstant = undefined
    this.canSelectPlane = type === 'select_plane'
    this.isPickingPoint = false
    this.layTogether()
    this.updatePicks()
    if (type === 'select_plane') {
      this.view.events.emit('noticeUpdateProfileDlg')
      return
    }
    const normal = normals[type]
    // Whoever opens a model wants to look into it.
    const { camera, controls } = this.sceneView
    this.isNegate = camera.position.clone().sub(controls.target).dot(normal) > 0
    this.stand(this.sceneView.box.getCenter(new Vector3()), this.isNegate ? normal.clone().negate() : normal)
    this.initProfile()
  }

  private stand(position: Vector3, normal: Vector3): void {
    this.position.copy(position)
    this.quaternion.setFromUnitVectors(Z, normal)
  }

  /** Compared models are cut where they lie on top of each other. */
  private layTogether(): void {
    const { sceneView, view, isCompare } = this
    if (!isCompare) return
    const before = sceneView.box.clone()
    const display = view.JigManager.createJig<DisplayJig>(JIGID.DISPLAY)
    display.changeDisplayMode(DISPLAYFUNCID.KEEPTHEORIGINAL)
    display.changeDisplayMode(DISPLAYFUNCID.OVERLAPPINGDISPLAY)
    sceneView.updateBoundingBox()
    if (!sceneView.box.equals(before)) sceneView.fit(sceneView.shownBoxes)
  }

  private initProfile(): void {
    const { sceneView, view } = this
    if (sceneView.box.isEmpty()) return
    this.layTogether()
    this.plane = new Plane()
    const side = 1.2 * sceneView.box.getSize(new Vector3()).length()
    this.planeMesh = createFace({ color: PLANE_COLOR, opacity: 0.3, box: { x: side, y: side } })
    // Behind the faces of the cut.
    Object.assign(this.planeMesh.material, {
      depthWrite: false,
      polygonOffset: true,
      polygonOffsetFactor: 2,
      polygonOffsetUnits: 4,
    })
    sceneView.addToScene(this.planeMesh)
    this.handle = new MoveHandle(view, {
      tool: this,
      onStart: () => this.changed(),
      onMove: () => this.followHandle(),
      onEnd: () => this.rest(),
    })
    const changed = () => this.changed()
    this.disposers
      .add(sceneView.onVisibilityChanged.addEventListener(changed))
      .add(sceneView.onPlaceChanged.addEventListener(changed))
      .add(view.events.on('afterInitModel', changed))
    sceneView.cutOpen([this.plane])
    sceneView.closedCuts.color = this.dlgAttr.profileMeshColor
    this.update()
    this.updateLooks()
    this.rest()
    view.events.emit('noticeUpdateProfileDlg')
  }

  /** Brings everything to where the plane stands. */
  private update(): void {
    const { plane, planeMesh, handle, position, quaternion } = this
    if (!plane || !planeMesh) return
    plane.setFromNormalAndCoplanarPoint(Z.clone().applyQuaternion(quaternion), position)
    if (this.selConstant !== undefined && Math.abs(Math.abs(plane.constant) - Math.abs(this.selConstant)) < ASIDE)
      plane.constant += this.isBuiltOn(plane) ? -BELOW : ASIDE
    else if (this.touches(plane)) plane.constant -= this.aside
    planeMesh.position.copy(position)
    planeMesh.quaternion.copy(quaternion)
    if (!handle?.isDragged) handle?.place(position, quaternion)
    this.sceneView.isRender = true
  }

  /** Whether other parts stand on the picked face. Beyond it the cut would leave a slice of each. */
  private isBuiltOn(plane: Plane): boolean {
    const point = new Vector3()
    return [...this.sceneView.meshDataMap.values()].some((part) => {
      if (part.id === this.selPart || part.box.isEmpty() || !part.visible) return false
      if (!plane.intersectsBox(part.box)) return false
      let [begins, goesOn] = [false, false]
      for (const { geometry } of part.mergedMeshes) {
        const points = geometry.getAttribute('position')
        for (let i = 0; i < points.count && !(begins && goesOn); i++) {
          const height = -plane.distanceToPoint(point.fromBufferAttribute(points, i).applyMatrix4(part.place))
          if (height > ASIDE) goesOn = true
          else if (height > -ASIDE) begins = true
        }
      }
      return begins && goesOn
    })
  }

  /** Less than one sees, also of a small model. */
  private get aside(): number {
    return Math.min(ASIDE, 1e-5 * this.sceneView.box.getSize(new Vector3()).length())
  }

  /** Whether a part ends where the plane is. */
  private touches(plane: Plane): boolean {
    const [center, half] = [new Vector3(), new Vector3()]
    const [x, y, z] = plane.normal.toArray().map(Math.abs)
    return this.sceneView.partBoxes.some((box) => {
      box.getSize(half).multiplyScalar(0.5)
      const reach = half.x * x + half.y * y + half.z * z
      return Math.abs(Math.abs(plane.distanceToPoint(box.getCenter(center))) - reach) < this.aside / 2
    })
  }

  private updateLooks(): void {
    const { dlgAttr, sceneView, planeMesh, faces, hasGaps } = this
    if (planeMesh) planeMesh.visible = dlgAttr.showPlane
    this.handle?.show(dlgAttr.showController && Boolean(this.plane))
    if (faces) faces.group.visible = dlgAttr.displayCover
    sceneView.closedCuts.isOn = Boolean(this.plane) && dlgAttr.displayCover && (!faces || hasGaps)
    sceneView.isRender = true
  }

  private followHandle(): void {
    if (!this.handle) return
    this.position.copy(this.handle.position)
    this.quaternion.copy(this.handle.quaternion)
    this.update()
    this.view.events.emit('noticeUpdateProfileDlg')
  }

  /** What was measured of the cut counts no more. */
  private changed(): void {
    this.id++
    this.clearProfileData()
    if (this.plane && !this.handle?.isDragged) this.rest()
  }

  /** The plane stands still: once everything else does too, the cut is measured. */
  private rest(): void {
    const timer = setTimeout(() => this.view.events.emit('loadProfileData'), REST)
    this.disposers.override('rest', () => clearTimeout(timer))
  }

  private moved(): void {
    this.update()
    this.changed()
    this.view.events.emit('noticeUpdateProfileDlg')
  }

  negateProfile(): void {
    if (!this.plane) return
    this.isNegate = !this.isNegate
    this.quaternion.multiply(new Quaternion(1, 0, 0, 0))
    this.moved()
  }

  /**
   * As they were typed, while the plane stands so: where it looks along an axis, many angles say the same, and those
   * worked out of its place would be others than the ones that somebody is typing.
   */
  private get turn(): Euler {
    const { angles, quaternion } = this
    if (new Quaternion().setFromEuler(angles).angleTo(quaternion) > SAME_TURN) angles.setFromQuaternion(quaternion)
    return angles
  }

  /** In the model's own coordinates. */
  private get ownPosition(): Vector3 {
    return this.position.clone().add(this.sceneView.origin)
  }

  getPosAndAngle(): PosAndAngle {
    const { x, y, z } = this.turn
    const [xAngle, yAngle, zAngle] = [x, y, z].map((angle) => round(MathUtils.radToDeg(angle)))
    const [xOffset, yOffset, zOffset] = this.ownPosition.toArray().map(round)
    return { xOffset, yOffset, zOffset, xAngle, yAngle, zAngle }
  }

  /** What isn't given stays as it is, with all its digits. */
  setPosAndAngle({ xOffset, yOffset, zOffset, xAngle, yAngle, zAngle }: Partial<PosAndAngle>): void {
    const { ownPosition: now, turn } = this
    const place = new Vector3(xOffset ?? now.x, yOffset ?? now.y, zOffset ?? now.z).sub(this.sceneView.origin)
    const radians = (angle: number | undefined, now: number) => (angle === undefined ? now : MathUtils.degToRad(angle))
    const [x, y, z] = [radians(xAngle, turn.x), radians(yAngle, turn.y), radians(zAngle, turn.z)]
    if (!this.plane || !isPlace([...place, x, y, z])) return
    this.position.copy(place)
    this.quaternion.setFromEuler(this.angles.set(x, y, z))
    this.moved()
  }

  private moveAlongNormal(normalOffset: number): void {
    if (!this.plane) return
    const { normal } = this.plane
    const way = -normalOffset - this.ownPosition.dot(normal)
    if (!isPlace([way])) return
    this.position.addScaledVector(normal, way)
    this.moved()
  }

  /** How far the plane lies from the origin, against its normal. */
  getNormalOffsetFromOffset(x: number, y: number, z: number): number {
    return this.plane ? round(-new Vector3(x, y, z).dot(this.plane.normal)) : 0
  }

  /** While it is true, a click on a point of the model brings the plane there. */
  get canSelectPoint(): boolean {
    return this.isPickingPoint
  }
  set canSelectPoint(canSelect: boolean) {
    this.isPickingPoint = canSelect && !this.canSelectPlane
    if (this.isPickingPoint) this.view.events.emit('loadMeasureData')
    this.updatePicks()
  }

  override takePointer(): void {
    this.updatePicks()
  }

  private updatePicks(): void {
    this.selectJig.removeHover()
    // A file has no corners that one could mean, so any place on it will do.
    const points = this.view.viewerStore.modelFaceNum ? [POINT_TYPE.POINT] : Object.values(POINT_TYPE)
    this.selectJig.selectType = this.canSelectPlane ? ['plane'] : this.isPickingPoint ? points : []
    this.view.viewerStore.setMouseTip(this.canSelectPlane ? 'message.mouseTip12' : undefined)
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0 || this.handle?.grasp(event)) return
    const { canSelectPlane, selectJig } = this
    if (!canSelectPlane && !this.canSelectPoint) return
    const { intersectObj, face } = selectJig.getIntersect(event)
    const { displayPointPos } = selectJig.getObjIntersect(intersectObj)
    selectJig.removeSelectSet()
    if (canSelectPlane) this.selectPlane(intersectObj as FaceMesh | undefined, face?.normal)
    else if (displayPointPos) {
      this.position.copy(displayPointPos)
      this.selConstant = undefined
      this.canSelectPoint = false
      this.moved()
    }
  }

  /** The body behind the face stays; dragged inwards, the plane cuts it open. */
  private selectPlane(object?: FaceMesh, normal?: Vector3): void {
    const isFlat = object?.specificType === 'plane' || this.view.viewerStore.modelFaceNum === 0
    if (!object?.point || !normal || !isFlat) return
    this.canSelectPlane = false
    this.isNegate = false
    this.stand(object.point, normal.clone().negate())
    this.selConstant = normal.dot(object.point)
    this.selPart = object.solidId
    this.updatePicks()
    this.initProfile()
  }

  override _onMouseMove(event: PointerEvent): void {
    this.handle?.drag(event)
  }

  override _onMouseUp(): void {
    this.handle?.release()
  }

  /** The plane as the host's sections expect it. */
  getClipPlane(): Plane {
    return this.plane?.clone() ?? new Plane()
  }

  /** Shows what the host has found: faces that can be measured, in place of the painted cut. */
  loadProfile(structure: StructureNode, hasGaps = false): void {
    if (!this.plane) return
    this.clearProfileData()
    this.hasGaps = hasGaps
    this.faces = new SectionFaces(structure, this.view.pickNumbers, this.dlgAttr.profileMeshColor)
    this.profileMeshData = this.faces.data
    this.sceneView.addToScene(this.faces.group)
    const find = (id: string) => this.profileMeshData?.topoMeshes.get(id)
    this.sceneView.meshFinders.add(find)
    this.disposers.override('finder', () => this.sceneView.meshFinders.delete(find))
    this.updateLooks()
  }

  clearProfileData(): void {
    if (!this.faces) return
    for (const id of this.faces.data.topoMeshes.keys()) this.selectJig.deleteSelected(id)
    this.disposers.dispose('finder')
    this.faces.dispose()
    this.faces = this.profileMeshData = undefined
    this.updateLooks()
  }

  /** Makes the model whole again. */
  recoveryOfProfile(): void {
    this.id++
    this.clearProfileData()
    this.disposers.clear()
    this.plane = undefined
    if (this.planeMesh) removeMark(this.sceneView, this.planeMesh)
    this.handle?.dispose()
    this.planeMesh = this.handle = undefined
    this.sceneView.cutOpen([])
    this.updateLooks()
  }

  /** The model is whole while the panel is closed. Opened again, it is cut where it was. */
  override clearJig(): void {
    this.isPickingPoint = false
    this.selectJig.removeHover()
    this.view.viewerStore.setMouseTip()
    this.recoveryOfProfile()
  }

  override destroyJig(): void {
    this.clearJig()
  }
}
