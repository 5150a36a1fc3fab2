import {
  DoubleSide,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  OrthographicCamera,
  Raycaster,
  Scene,
  Vector2,
  WebGLRenderer,
} from 'three'
import { Disposers } from '#common/disposers.ts'
import { cubeColor } from '../../model/colors.ts'
import type { CameraStep } from '../basicSceneView.ts'
import { materialsOf } from '../materials.ts'
import type { SceneView } from '../sceneView.ts'
import { CUBELen, createArrow, createAxes, createCube, initTexts } from './shapes.ts'
import {
  CORNERS,
  FACES,
  type Sight,
  sightOf,
  stepTo,
  type TurnName,
  TURNS,
  turnedBy,
  turnSight,
  type ViewName,
} from './views.ts'

/** The side of the widget, in pixels. */
const SCENElen = 150
const cameraLen = 5 * CUBELen
/** What lies round the cube has room as well. */
const HALF_VIEW = 2.25 * CUBELen

const viewNames = new Set<string>([...FACES, ...CORNERS])
const turnNames = new Set<string>(TURNS)

/** A cube in the corner that turns with the model. A click on it turns the model. */
export class HandleBall {
  readonly scene = new Scene()
  readonly camera = new OrthographicCamera(-HALF_VIEW, HALF_VIEW, HALF_VIEW, -HALF_VIEW, 1, 2 * cameraLen)
  /** Where the camera of the model goes next, a step for each frame. */
  process: CameraStep[] = []
  /** While there are steps. */
  isOn = false
  private readonly renderer: WebGLRenderer
  private readonly whiteMaterial = new MeshBasicMaterial({ color: cubeColor.face })
  private readonly grayMaterial = new MeshBasicMaterial({ color: cubeColor.back })
  private readonly blueMaterial = new MeshBasicMaterial({ color: cubeColor.lit, side: DoubleSide })
  private readonly blackMaterial = new MeshBasicMaterial({ color: cubeColor.arrow, side: DoubleSide })
  /** Arrows, which always face the user. */
  private readonly rotater: readonly Mesh[]
  /** What lights up. */
  private INTERSECTED?: Mesh
  private readonly raycaster = new Raycaster()
  private readonly disposers = new Disposers()
  private isOld = true
  /** Where in the widget the right button took hold of it. */
  private grip?: { x: number; y: number }

  constructor(
    private readonly view: SceneView,
    private readonly container: HTMLElement,
  ) {
    this.renderer = new WebGLRenderer({ antialias: true, alpha: true })
    this.renderer.setSize(SCENElen, SCENElen)
    container.append(this.renderer.domElement)
    this.rotater = TURNS.map((name) => createArrow(name, this.blackMaterial))
    this.scene.add(...createCube(this.whiteMaterial, this.grayMaterial), ...initTexts(), createAxes(), ...this.rotater)
    this.initEvent()
  }

  private initEvent(): void {
    const { domElement } = this.renderer
    const listen = <K extends keyof HTMLElementEventMap>(
      name: K,
      listener: (event: HTMLElementEventMap[K]) => void,
    ) => {
      domElement.addEventListener(name, listener)
      this.disposers.add(() => domElement.removeEventListener(name, listener))
    }
    listen('contextmenu', (event) => event.preventDefault())
    listen('pointermove', (event) => (this.grip ? this.drag(event) : this.highLight(this.find(event))))
    listen('pointerleave', () => this.highLight())
    listen('pointerdown', (event) => {
      if (event.button !== 2) return
      this.grip = { x: event.offsetX, y: event.offsetY }
      domElement.setPointerCapture(event.pointerId)
    })
    listen('pointerup', (event) => {
      const wasDragged = Boolean(this.grip)
      this.grip = undefined
      if (wasDragged || event.button !== 0) return
      const name = this.find(event)?.name
      this.highLight()
      if (name) this.click(name)
    })
    domElement.addEventListener('webglcontextrestored', () => {
      this.isOld = true
    })
    const follow = () => this.resetSize()
    globalThis.addEventListener('resize', follow)
    this.disposers.add(() => globalThis.removeEventListener('resize', follow))
  }

  private find({ offsetX, offsetY }: PointerEvent): Mesh | undefined {
    const place = new Vector2((2 * offsetX) / SCENElen - 1, 1 - (2 * offsetY) / SCENElen)
    this.raycaster.setFromCamera(place, this.camera)
    const hits = this.raycaster.intersectObjects(this.scene.children, false)
    return hits.find(({ object }) => object.name)?.object as Mesh | undefined
  }

  private highLight(mesh?: Mesh): void {
    if (mesh === this.INTERSECTED) return
    if (this.INTERSECTED) this.INTERSECTED.material = this.ownMaterial(this.INTERSECTED)
    if (mesh) mesh.material = this.blueMaterial
    this.INTERSECTED = mesh
    this.renderer.domElement.style.cursor = mesh ? 'pointer' : ''
    this.isOld = true
  }

  private ownMaterial({ name }: Object3D): Material {
    if (turnNames.has(name)) return this.blackMaterial
    return viewNames.has(name) ? this.whiteMaterial : this.grayMaterial
  }

  private click(name: string): void {
    if (turnNames.has(name)) this.clickAngle(name as TurnName)
    // The back of a face stands for its view.
    else this.changeViewAngle(name.replace(/^B/, '') as ViewName)
  }

  /** Turns the model to one of its 14 views and shows it whole. */
  changeViewAngle(name: ViewName): void {
    this.turnTo(sightOf(name))
  }

  /** From where the camera of the model looks, as the axes of its world tell it. */
  private get sight(): Sight {
    const { camera, controls, worldTurn } = this.view
    const direction = camera.position.clone().sub(controls.target).normalize()
    return turnedBy({ direction, up: camera.up.clone().normalize() }, worldTurn.clone().invert())
  }

  private clickAngle(name: TurnName): void {
    this.turnTo(turnSight(this.sight, name))
  }

  private turnTo(sight: Sight): void {
    this.process = [stepTo(this.view, turnedBy(sight, this.view.worldTurn))]
    this.isOn = true
  }

  off(): void {
    this.isOn = false
  }

  /** Called for each frame: takes the next step, and follows the camera of the model. */
  update(): void {
    const step = this.process.shift()
    if (step) this.view.moveTo(step)
    if (!this.process.length) this.off()
    const { camera } = this
    const { direction, up } = this.sight
    direction.setLength(cameraLen)
    this.keepSharp()
    if (direction.distanceToSquared(camera.position) > 1e-6 || up.distanceToSquared(camera.up) > 1e-12)
      this.isOld = true
    if (!this.isOld) return
    camera.position.copy(direction)
    camera.up.copy(up)
    camera.lookAt(0, 0, 0)
    camera.updateMatrixWorld()
    for (const arrow of this.rotater) arrow.quaternion.copy(camera.quaternion)
    this.render()
  }

  /** The window may have moved to another screen. */
  private keepSharp(): void {
    const sharpness = globalThis.devicePixelRatio || 1
    if (this.renderer.getPixelRatio() === sharpness) return
    this.renderer.setPixelRatio(sharpness)
    this.isOld = true
  }

  private render(): void {
    this.renderer.render(this.scene, this.camera)
    this.isOld = false
  }

  private drag({ clientX, clientY }: PointerEvent): void {
    const { left, top } = this.room
    const { x, y } = this.grip as { x: number; y: number }
    this.moveTo(clientX - left - x, clientY - top - y)
  }

  /** What the widget may move in. */
  private get room(): DOMRect {
    return (this.container.offsetParent ?? document.body).getBoundingClientRect()
  }

  private moveTo(x: number, y: number): void {
    const { width, height } = this.room
    const within = (value: number, size: number) => Math.max(0, Math.min(size - SCENElen, value))
    const [left, top] = [within(x, width), within(y, height)]
    Object.assign(this.container.style, { left: `${left}px`, top: `${top}px`, right: 'auto' })
  }

  /** Brings the widget back when the window has become too small for its place. */
  resetSize(): void {
    if (this.container.style.left) this.moveTo(this.container.offsetLeft, this.container.offsetTop)
  }

  dispose(): void {
    this.disposers.clear()
    for (const object of this.scene.children) {
      if (object instanceof Mesh) object.geometry.dispose()
      for (const material of materialsOf(object)) material.dispose()
    }
    this.renderer.dispose()
    this.renderer.forceContextLoss()
    this.renderer.domElement.remove()
  }
}
