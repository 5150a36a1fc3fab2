import {
  AmbientLight,
  Box3,
  Color,
  DirectionalLight,
  type Group,
  type Object3D,
  OrthographicCamera,
  type Plane,
  Scene,
  SpotLight,
  Vector3,
  WebGLRenderer,
} from 'three'
import { EventManager } from '#common/events.ts'
import type { ModelObject } from '../model/meshData.ts'
import { fitBox, fitBoxes } from './camera/fitBox.ts'
import { TrackballControls } from './camera/trackballControls.ts'
import type { Surface } from './host.ts'
import { LitObjects, rootOf } from './litObjects.ts'
import { type FilePlace, parseGlb, parseObj, parseStl } from './loading/meshFiles.ts'
import { materialsOf } from './materials.ts'
import { clipWithinFaces } from './passes/exactClipping.ts'
import { KeptPicture } from './passes/keptPicture.ts'

/** Where the camera stands; what is missing stays as it is. */
export interface CameraStep {
  pos?: Vector3
  up?: Vector3
  tg?: Vector3
  zoom?: number
}

const SMALL_MODEL = 500
const BACKGROUND = '#F4F6F8'

/** Seen from the front, from above and from the right. */
export const FIRST_DIRECTION = new Vector3(1, -1, 1).normalize()
export const FIRST_UP = new Vector3(-1, 1, 2).normalize()

const move = new Vector3()
const sight = new Vector3()
const seen = new Box3()

/**
 * One scene on a canvas, with its camera, lights and the group of the model. Nothing is drawn unless somebody asks:
 * `isRender` for a new picture, `isRenderMarks` for what lies over it.
 */
export class BasicSceneView {
  readonly canvas?: HTMLCanvasElement
  /** The model. What is added here is part of the picture, and is hidden by what stands before it. */
  readonly scene = new Scene()
  /** Drawn over the finished picture at each frame: what lights up, marks, links and handles. Costs next to nothing. */
  readonly marks = new Scene()
  readonly camera = new OrthographicCamera(-1, 1, 1, -1, 0, 1000) as OrthographicCamera & { originZoom: number }
  readonly controls: TrackballControls
  renderer?: WebGLRenderer

  readonly ambientLight = new AmbientLight(new Color().setRGB(0.4, 0.4, 0.4), Math.PI)
  readonly spotLight = new SpotLight(0xffffff, 0.5 * Math.PI, 0, Math.PI / 18, 0, 0)
  readonly directionalLight = new DirectionalLight(0xffffff, 0.5 * Math.PI)

  /** Round the model as it stands now. */
  readonly box = new Box3()
  /** Round what tools have put beside the model and the camera has to see as well. */
  readonly surroundings = new Box3()
  /** Round the model as it was added. */
  readonly fixedBox = new Box3()
  /** Where the scene has its origin, in the model's own coordinates. Added to each place that is shown or typed. */
  readonly origin = new Vector3()
  group?: Group
  groupChildrenCopy: Object3D[] = []
  /** Models in the system's own form are drawn in batches; files as they are. */
  isNeedBatch = true
  isRender = false
  isRenderMarks = false
  /** The view that `restoreCamera` goes back to. */
  process?: CameraStep

  /** After the wheel, a pinch or a fit. */
  readonly onZoom = new EventManager<[zoom: number]>()
  /** Before a frame is drawn. */
  readonly onFrame = new EventManager()
  readonly onModelAdded = new EventManager<[group: Group]>()

  width = 0
  height = 0
  /** Why there are no pictures though there is a canvas. */
  readonly failure?: unknown
  private readonly picture = new KeptPicture()
  protected readonly lit = new LitObjects(this.marks, this.picture, (model) => this.planesOf(model))
  private lastZoom = 0

  constructor(protected readonly surface: Surface) {
    this.canvas = surface.canvas
    try {
      if (surface.canvas) this.renderer = createRenderer(surface.canvas)
    } catch (error) {
      this.failure = error
    }
    this.canvas?.addEventListener('webglcontextrestored', this.onRestored)
    this.camera.position.copy(FIRST_DIRECTION).multiplyScalar(SMALL_MODEL)
    this.camera.up.copy(FIRST_UP)
    this.camera.lookAt(0, 0, 0)
    this.controls = new TrackballControls(this.camera, surface.canvas)
    this.controls.box = this.box
    this.controls.addEventListener('change', () => this.cameraMoved())
    this.resetSize()
  }

  /** The graphics processor was taken away for a while, such as by a dozen other windows, and has forgotten everything. */
  private readonly onRestored = (): void => {
    this.picture.forget()
    this.renderer?.setClearColor(BACKGROUND)
    this.isRender = true
  }

  private cameraMoved(): void {
    this.isRender = true
    this.updateCameraBox()
    if (this.camera.zoom === this.lastZoom) return
    this.lastZoom = this.camera.zoom
    this.onZoom.dispatch(this.camera.zoom)
  }

  /** Shows a group of objects as the model, and nothing else. */
  async addModel(group: Group): Promise<void> {
    this.scene.clear()
    this.group = group
    this.groupChildrenCopy = [...group.children]
    this.scene.add(group)
    group.updateMatrixWorld(true)
    this.updateBoundingBox()
    this.fixedBox.copy(this.box)
    this.initLight()
    this.updateLight(this.fixedBox)
    this.adapt(this.fixedBox, this.partBoxes)
    this.isRender = true
    this.onModelAdded.dispatch(group)
  }

  async loadGlb(bytes: ArrayBuffer): Promise<void> {
    await this.addFile((place) => parseGlb(bytes, place))
  }

  async loadOBJ(file: Blob): Promise<void> {
    await this.addFile((place) => parseObj(file, place))
  }

  async loadSTL(file: Blob): Promise<void> {
    await this.addFile((place) => parseStl(file, place))
  }

  private async addFile(parse: (place: FilePlace) => Promise<Group>): Promise<void> {
    this.isNeedBatch = false
    const place: FilePlace = { origin: undefined }
    const group = await parse(place)
    this.origin.copy(place.origin ?? new Vector3())
    await this.addModel(group)
  }

  /** What has to fit into the picture. Together they are smaller than the box round all. */
  get partBoxes(): readonly Box3[] {
    return [this.box]
  }

  /** Of these, what the user sees. */
  get shownBoxes(): readonly Box3[] {
    return this.partBoxes
  }

  updateBoundingBox(): void {
    this.box.makeEmpty()
    if (this.group) this.box.expandByObject(this.group, true)
  }

  initLight(): void {
    this.scene.add(this.ambientLight, this.spotLight, this.spotLight.target)
    this.scene.add(this.directionalLight, this.directionalLight.target)
  }

  updateLight(box: Box3): void {
    const size = box.isEmpty() ? move.set(0, 0, 0) : box.getSize(move)
    const far = Math.max(SMALL_MODEL, Math.ceil(Math.max(size.x, size.y, size.z)))
    // Models may stand anywhere, and light comes from beside them.
    const center = box.isEmpty() ? new Vector3() : box.getCenter(new Vector3())
    this.spotLight.position.set(4 * far, 4 * far, far).add(center)
    this.directionalLight.position.set(-10 * far, -10 * far, far).add(center)
    for (const { target } of [this.spotLight, this.directionalLight]) {
      target.position.copy(center)
      target.updateMatrixWorld()
    }
  }

  /** Shows boxes whole, as they are first seen: from the front, from above and from the right. */
  adapt(box: Box3, parts: readonly Box3[] = [box]): void {
    const reference = this.camera.clone()
    reference.position.copy(FIRST_DIRECTION)
    reference.up.copy(FIRST_UP)
    reference.lookAt(0, 0, 0)
    const { zoom: fitting, center } = fitBoxes(reference, parts)
    this.camera.zoom = this.camera.originZoom = fitting
    if (center) this.controls.target.copy(center)
    this.camera.position.copy(this.controls.target).add(FIRST_DIRECTION)
    this.camera.up.copy(FIRST_UP)
    this.updateCameraBox()
    const { position, up, zoom } = this.camera
    this.process = { pos: position.clone(), up: up.clone(), tg: this.controls.target.clone(), zoom }
    this.controls.zoomMin = zoom / 7
    this.controls.update()
  }

  /** Brings boxes into the middle, seen from where the camera stands. */
  fit(boxes: Box3 | readonly Box3[], share?: number): void {
    this.controls.target.add(fitBox(this.camera, boxes, share))
    this.updateCameraBox()
    this.controls.update()
  }

  /** Keeps the model within the depth that the camera sees. */
  updateCameraBox(): void {
    const { camera, controls } = this
    const box = seen.copy(this.box).union(this.surroundings)
    if (!box.isEmpty()) {
      sight.subVectors(camera.position, controls.target).normalize()
      const way = move.subVectors(box.getCenter(move), controls.target).dot(sight)
      controls.target.addScaledVector(sight, way)
      let radius = Math.max(1, box.getSize(move).length() / 2)
      if (camera.zoom > 0 && camera.zoom < 1) radius /= camera.zoom
      camera.position.copy(controls.target).addScaledVector(sight, radius * Math.sqrt(3))
      camera.far = Math.max(camera.far, 3 * radius + 1)
    }
    camera.lookAt(controls.target)
    camera.updateProjectionMatrix()
    camera.updateMatrixWorld()
  }

  restoreCamera(): void {
    if (this.process) this.moveTo(this.process)
  }

  moveTo({ pos, up, tg, zoom }: CameraStep): void {
    if (pos) this.camera.position.copy(pos)
    if (up) this.camera.up.copy(up)
    if (tg) this.controls.target.copy(tg)
    if (zoom) this.camera.zoom = zoom
    this.updateCameraBox()
    this.controls.update()
    this.isRender = true
  }

  /**
   * The point of the model's space that lies under a place on the canvas, given in pixels such as "120px", in the
   * plane that the camera looks at.
   */
  unProjectionFromScreen({ x, y }: { x: string; y: string }): Vector3 | undefined {
    const [left, top] = [x, y].map(Number.parseFloat)
    if (!Number.isFinite(left + top) || !this.width || !this.height) return undefined
    this.camera.updateMatrixWorld()
    const depth = move.copy(this.controls.target).project(this.camera).z
    return new Vector3((2 * left) / this.width - 1, 1 - (2 * top) / this.height, depth).unproject(this.camera)
  }

  /** Follows the size of the canvas. */
  resetSize(): void {
    const width = this.canvas?.clientWidth ?? this.surface.width
    const height = this.canvas?.clientHeight ?? this.surface.height
    const sharpness = globalThis.devicePixelRatio || 1
    const isSharp = !this.renderer || this.renderer.getPixelRatio() === sharpness
    if (!width || !height || (width === this.width && height === this.height && isSharp)) return
    this.width = width
    this.height = height
    Object.assign(this.camera, { left: -width / 2, right: width / 2, top: height / 2, bottom: -height / 2 })
    this.camera.updateProjectionMatrix()
    this.renderer?.setPixelRatio(sharpness)
    this.renderer?.setSize(width, height, false)
    // Nothing is drawn while a model comes in, and a new canvas is black.
    this.renderer?.clear()
    if (this.canvas) this.controls.handleResize()
    else Object.assign(this.controls.screen, { left: 0, top: 0, width, height })
    this.isRender = true
  }

  /** Draws what somebody asked for. A picture that stays the same is kept, and only the marks are drawn anew. */
  render(): void {
    const { renderer } = this
    this.onFrame.dispatch()
    if (renderer) {
      if (this.isRender || !this.picture.isThere(renderer)) {
        this.drawModel(renderer)
        this.picture.keep(renderer)
      } else this.picture.show(renderer)
      renderer.autoClear = false
      renderer.clear(false, true, true)
      renderer.render(this.marks, this.camera)
      renderer.autoClear = true
    }
    this.isRender = this.isRenderMarks = false
  }

  protected drawModel(renderer: WebGLRenderer): void {
    renderer.render(this.scene, this.camera)
  }

  /** Adds something to the picture itself. */
  addToScene(object: Object3D): void {
    this.scene.add(object)
    this.isRender = true
  }

  removeFromScene(object: Object3D): void {
    const isMark = rootOf(object) === this.marks
    object.removeFromParent()
    if (isMark) this.isRenderMarks = true
    else this.isRender = true
  }

  /** Adds something that is drawn over the finished picture. */
  addMark(object: Object3D): void {
    this.marks.add(object)
    this.isRenderMarks = true
  }

  /** Lights up a face, edge or other object in this colour, over the finished picture. */
  highLight(model: ModelObject, color: string): void {
    this.lit.light(model, [model], color)
    this.isRenderMarks = true
  }

  removeHighLight(model: ModelObject): void {
    this.putOut(model)
  }

  protected putOut(key: unknown): void {
    if (!this.lit.has(key)) return
    this.lit.putOut(key)
    this.isRenderMarks = true
  }

  /** What cuts an object open. */
  protected planesOf(model: ModelObject): Plane[] | null {
    return firstMaterial(model)?.clippingPlanes ?? null
  }

  /** Puts back what the model group held when the model was added, opaque, and cut by the same planes. */
  restoreModel(): void {
    if (!this.group) return
    const cut = firstMaterial(this.group.children[0])?.clippingPlanes ?? null
    this.group.clear()
    for (const child of this.groupChildrenCopy) {
      this.group.add(child)
      for (const material of materialsOf(child))
        Object.assign(material, { opacity: 1, transparent: false, clippingPlanes: cut, needsUpdate: true })
    }
    this.isRender = true
  }

  disposeScene(): void {
    for (const object of [...this.scene.children, ...this.marks.children]) this.doDispose(object)
    this.canvas?.removeEventListener('webglcontextrestored', this.onRestored)
    this.groupChildrenCopy = []
    this.group = undefined
    this.scene.clear()
    this.marks.clear()
    this.picture.dispose()
    this.renderer?.dispose()
    this.renderer?.forceContextLoss()
    this.renderer = undefined
    if (this.canvas) this.controls.dispose()
  }

  doDispose(object: Object3D): void {
    for (const child of [...object.children]) this.doDispose(child)
    if ('geometry' in object) (object.geometry as { dispose(): void }).dispose()
    for (const material of materialsOf(object)) material.dispose()
    object.removeFromParent()
    this.isRender = true
  }
}

function createRenderer(canvas: HTMLCanvasElement): WebGLRenderer {
  clipWithinFaces()
  // Cuts are closed with the stencil.
  const renderer = new WebGLRenderer({ canvas, antialias: true, stencil: true })
  renderer.localClippingEnabled = true
  renderer.setClearColor(BACKGROUND)
  return renderer
}

const firstMaterial = (object?: Object3D) => materialsOf(object)[0]
