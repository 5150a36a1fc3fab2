import {
  type BufferGeometry,
  CircleGeometry,
  type ColorRepresentation,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  Plane,
  Quaternion,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three'
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js'
import { Disposers } from '#common/disposers.ts'
import type { ModelObject } from '../../model/meshData.ts'
import { keepScreenSize } from '../../viewer/camera/fitBox.ts'
import type { FileView } from '../../viewer/fileView.ts'
import type { BaseJig } from '../../viewer/frame/baseJig.ts'
import { materialsOf } from '../../viewer/materials.ts'
import type { PointerPlace } from '../../viewer/picking/selectModelHelper.ts'
import { pointFacing, rayAt } from './ray.ts'

/** Pixels. */
const LENGTH = 90
const RING = 62
const THIN = 2.5
/** How far beside a thin part the pointer may be and still grasp it. */
const REACH = 6

const X = new Vector3(1, 0, 0)
const Y = new Vector3(0, 1, 0)
const Z = new Vector3(0, 0, 1)

/** What moves, with its direction. */
const axes = { xAxis: X, yAxis: Y, zAxis: Z } as const

/** What turns, with the axes of its ring; the last one is what it turns about. The names are older than their meaning. */
const rings = { rotateX: [X, Y, Z], rotateY: [Y, Z, X], rotateZ: [Z, X, Y] } as const

const colorOf = new Map<Vector3, ColorRepresentation>([
  [X, '#E5484D'],
  [Y, '#30A46C'],
  [Z, '#3E63DD'],
])

export type HandlePart = 'origin' | keyof typeof axes | keyof typeof rings

export interface HandleListeners {
  /** The tool that it belongs to: while another one has the pointer, the handle stays out of sight. */
  tool?: BaseJig
  onStart?(part: HandlePart): void
  /** The handle stands where the pointer has brought it. */
  onMove(part: HandlePart): void
  onEnd?(part: HandlePart): void
}

interface Drag {
  part: HandlePart
  /** Of the handle when it was grasped. */
  position: Vector3
  quaternion: Quaternion
  /** Where the pointer was then: a point in space, or an angle on the ring. */
  point?: Vector3
  angle: number
  /** The ring as it was then. */
  ring?: Matrix4
}

/** Seen this nearly from its edge, a ring or an axis says nothing about where the pointer is. */
const EDGE_ON = 0.02

/**
 * A handle that moves and turns something: a ball for every direction, three axes, and three arcs. It lies over the
 * model, keeps its size on the screen, and is grasped before what lies behind it. A tool hands it the pointer:
 *
 *     _onMouseDown(event) { if (!this.handle.grasp(event)) … }
 *     _onMouseMove(event) { this.handle.drag(event) }
 *     _onMouseUp() { this.handle.release() }
 */
export class MoveHandle extends Group {
  private held?: Drag
  /** The angle that was swept, while something turns. */
  private readonly sector = new Mesh<BufferGeometry, MeshBasicMaterial>(
    new CircleGeometry(),
    new MeshBasicMaterial({ color: '#F5A623', opacity: 0.4, transparent: true, depthTest: false, side: DoubleSide }),
  )

  private isWanted = true
  private readonly disposers = new Disposers()

  constructor(
    private readonly view: FileView,
    private readonly listeners: HandleListeners,
  ) {
    super()
    this.name = 'goMovePart'
    this.add(part('origin', new SphereGeometry(7, 16, 12), '#F5A623'))
    for (const [name, axis] of Object.entries(axes)) {
      const shaft = new CylinderGeometry(THIN, THIN, LENGTH - 14, 8).translate(0, LENGTH / 2, 0)
      const head = new ConeGeometry(3 * THIN, 20, 16).translate(0, LENGTH, 0)
      const reach = new CylinderGeometry(REACH, REACH, LENGTH, 8).translate(0, LENGTH / 2 + 10, 0)
      this.add(turned(part(name, mergeGeometries([shaft, head]), colorOf.get(axis), reach), Y, axis))
    }
    const frames = Object.entries(rings).map(([name, [across, up, about]]) => {
      const [thin, reach] = [THIN, REACH].map((radius) => new TorusGeometry(RING, radius, 8, 24, Math.PI / 2))
      const arc = part(name, thin, colorOf.get(about), reach)
      const frame = new Object3D()
      for (const object of [arc, frame])
        object.quaternion.setFromRotationMatrix(new Matrix4().makeBasis(across, up, about))
      this.add(arc)
      return frame
    })
    this.add(...frames)
    this.sector.raycast = () => {}
    this.sector.renderOrder = 4
    view.sceneView.addMark(this)
    this.followTool()
    // A tool that is being closed has the pointer until the next frame.
    this.disposers.add(view.sceneView.onFrame.addEventListener(() => this.followTool())).add(
      view.JigDlgManager.curActiveDlgId.changed.addEventListener(() => {
        view.sceneView.isRenderMarks = true
      }),
    )
  }

  /** It keeps its size on the screen. */
  override updateMatrix(): void {
    keepScreenSize(this, this.view.sceneView.camera.zoom)
    super.updateMatrix()
  }

  /** Only what is shown can be grasped. */
  show(visible: boolean): void {
    this.isWanted = visible
    this.followTool()
    this.view.sceneView.isRenderMarks = true
  }

  private followTool(): void {
    const { sceneView, JigManager } = this.view
    const { tool } = this.listeners
    this.visible = this.isWanted && (!tool || JigManager.current === tool)
    if (this.visible) sceneView.movePartMesh = this
    else {
      this.release()
      if (sceneView.movePartMesh === this) sceneView.movePartMesh = undefined
    }
  }

  place(position: Vector3, quaternion: Quaternion): void {
    this.position.copy(position)
    this.quaternion.copy(quaternion)
    this.updateMatrixWorld(true)
    this.view.sceneView.isRenderMarks = true
  }

  get isDragged(): boolean {
    return Boolean(this.held)
  }

  /** The part of the handle under the pointer, if it is one of this handle. */
  partAt(place: PointerPlace): HandlePart | undefined {
    const { sceneView, selectJig } = this.view
    this.followTool()
    if (sceneView.movePartMesh !== this) return undefined
    return selectJig.getMovePartIntersect(selectJig.getMousePos(place))?.name as HandlePart | undefined
  }

  /** Takes hold of what lies under the pointer. Says whether there was something. */
  grasp(event: PointerPlace & { button: number; pointerId?: number }): boolean {
    const name = event.button === 0 ? this.partAt(event) : undefined
    if (!name) return false
    const drag: Drag = { part: name, position: this.position.clone(), quaternion: this.quaternion.clone(), angle: 0 }
    if (name in rings) {
      const frame = this.children[7 + Object.keys(rings).indexOf(name)]
      // Without the size on the screen, which may change meanwhile.
      drag.ring = new Matrix4().compose(drag.position, drag.quaternion.clone().multiply(frame.quaternion), UNIT)
      const angle = this.angleAt(event, drag.ring)
      if (angle === undefined) return false
      drag.angle = angle
    } else if (!(drag.point = this.pointAt(event, drag))) return false
    this.held = drag
    this.view.sceneView.controls.enabled = false
    // A pointer that leaves the canvas still holds on.
    if (event.pointerId !== undefined) this.view.sceneView.canvas?.setPointerCapture(event.pointerId)
    this.listeners.onStart?.(name)
    return true
  }

  /** Follows the pointer. Says whether something is held. */
  drag(event: PointerPlace & { buttons?: number }): boolean {
    const drag = this.held
    if (!drag) return false
    // Released where nobody heard of it.
    if (event.buttons === 0) {
      this.release()
      return false
    }
    if (drag.ring) this.turn(event, drag, drag.ring)
    else {
      const point = this.pointAt(event, drag)
      if (point && drag.point) this.position.copy(drag.position).add(point.sub(drag.point))
    }
    this.updateMatrixWorld(true)
    this.view.sceneView.isRenderMarks = true
    this.listeners.onMove(drag.part)
    return true
  }

  private turn(event: PointerPlace, { part, quaternion, angle }: Drag, ring: Matrix4): void {
    const now = this.angleAt(event, ring)
    if (now === undefined) return
    let swept = (now - angle) % (2 * Math.PI)
    if (swept > Math.PI) swept -= 2 * Math.PI
    if (swept < -Math.PI) swept += 2 * Math.PI
    const about = rings[part as keyof typeof rings][2]
    this.quaternion.copy(quaternion).multiply(new Quaternion().setFromAxisAngle(about, swept))
    this.sector.geometry.dispose()
    // Drawn in the ring, which has turned along.
    this.sector.geometry = new CircleGeometry(RING, 48, angle - swept, swept)
    this.children[7 + Object.keys(rings).indexOf(part)].add(this.sector)
  }

  /** Lets go. */
  release(): void {
    const drag = this.held
    if (!drag) return
    this.held = undefined
    this.sector.removeFromParent()
    this.view.sceneView.controls.enabled = true
    this.view.sceneView.isRenderMarks = true
    this.listeners.onEnd?.(drag.part)
  }

  /** The point of space that the pointer means: on the grasped axis, or as far away as the handle. */
  private pointAt(place: PointerPlace, { part, position, quaternion }: Drag): Vector3 | undefined {
    if (part === 'origin') return pointFacing(this.view, place, position)
    const ray = rayAt(this.view, place)
    const axis = axes[part as keyof typeof axes].clone().applyQuaternion(quaternion)
    // The plane through the axis that looks at the viewer.
    const normal = ray.direction.clone().addScaledVector(axis, -axis.dot(ray.direction))
    if (normal.length() < EDGE_ON) return undefined
    const plane = new Plane().setFromNormalAndCoplanarPoint(normal.normalize(), position)
    const point = ray.ptIntersectPlane(plane, new Vector3())
    return position.clone().addScaledVector(axis, point.sub(position).dot(axis))
  }

  private angleAt(place: PointerPlace, ring: Matrix4): number | undefined {
    const ray = rayAt(this.view, place)
    const normal = new Vector3().setFromMatrixColumn(ring, 2)
    if (Math.abs(normal.dot(ray.direction)) < EDGE_ON) return undefined
    const plane = new Plane().setFromNormalAndCoplanarPoint(normal, new Vector3().setFromMatrixPosition(ring))
    const { x, y } = ray.ptIntersectPlane(plane, new Vector3()).applyMatrix4(ring.clone().invert())
    return Math.atan2(y, x)
  }

  override dispose(): void {
    this.disposers.clear()
    this.show(false)
    const { sceneView } = this.view
    for (const object of [...this.children, this.sector]) {
      sceneView.removeHighLight(object as ModelObject)
      ;(object as Mesh).geometry?.dispose()
      for (const material of materialsOf(object)) material.dispose()
    }
    sceneView.removeFromScene(this)
    super.dispose()
  }
}

const UNIT = new Vector3(1, 1, 1)

/** Seen as its geometry, and grasped as `reach`. */
function part(name: string, geometry: BufferGeometry, color?: ColorRepresentation, reach = geometry): Mesh {
  const mesh = new Mesh(geometry, new MeshBasicMaterial({ color, depthTest: false, transparent: true }))
  mesh.raycast = (...ray) => {
    mesh.geometry = reach
    Mesh.prototype.raycast.apply(mesh, ray)
    mesh.geometry = geometry
  }
  mesh.name = name
  mesh.renderOrder = name === 'origin' ? 5 : 4
  return mesh
}

function turned<T extends Object3D>(object: T, from: Vector3, to: Vector3): T {
  object.quaternion.setFromUnitVectors(from, to)
  return object
}
