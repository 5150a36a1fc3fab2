/*
 * Shows the containers of a stage on one WebGL 2 canvas in two parts: a kept picture of the lower
 * levels in a target of its own, and what lies over it, drawn straight onto the canvas. Setters
 * draw nothing themselves; they raise flags, and the next `render` reads these and the containers'
 * own changes to choose between nothing, a quick redraw of plain meshes and a full frame. A full
 * frame lists what is visible, builds details, renews the kept picture as far as needed, copies it
 * to the canvas and adds the rest. Details are built in short slices over several frames. When the
 * context is lost, drawing stops until a new painter is made for the restored one.
 */
import { UserError } from '#common/program/notify.ts'
import { EventManager } from '#common/events.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import { ColorBook, DashBook, GradientBook } from './meshes/lookBooks.ts'
import {
  type CanvasLayer,
  type CanvasOptions,
  type DrawingCanvas,
  type GeometryId,
  type GlyphSource,
  type GpuContainer,
  type ImageExport,
  RenderLevel,
} from './canvas.ts'
import { bboxUnion } from './clip.ts'
import { PieceContainer } from './meshes/container.ts'
import { contextSettings } from './contextSettings.ts'
import type { Store } from './meshes/pieceSet.ts'
import { GlyphBook } from './letters/letters.ts'
import { Shape } from './meshes/mesh.ts'
import { MeshList } from './meshes/meshTree.ts'
import { MovingGeometries } from './meshes/moving.ts'
import { PieceTable } from './meshes/pieces.ts'
import { GpuRenderer } from './renderer.ts'
import { createDrawList, type DrawList } from './scene/drawList.ts'
import { type Camera, Painter, Pass } from './scene/painter.ts'
import { PictureStore } from './scene/pictures.ts'
import type { PreparedCanvas } from './scene/programs.ts'
import type { Target } from './scene/target.ts'
import { changedPixels, pixelsInside, ScenePainter, seenBbox, type Shown } from './scenePainter.ts'
import { GpuStage } from './stage.ts'

const DEFAULT_BACKGROUND = '#212830'
/** Letters and hatch lines are built this long in one frame, in milliseconds. */
const REFINE_TIME = 8
/** The same for a picture of another place that somebody is waiting for. */
const FIRST_REFINE_TIME = 40
/** While there is more to build, the picture is renewed this often. */
const REFINE_INTERVAL = 100
/** Between two looks whether the graphics processor has finished, in milliseconds. */
const LOOK_INTERVAL = 50

const IDENTITY: MatrixRecord = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }
/** From the unit square of a picture to clip space. */
const WHOLE_CANVAS: MatrixRecord = { a: 2, b: 0, c: 0, d: 2, tx: -1, ty: -1 }

/** Throws where the browser has no WebGL 2. */
export function createDrawingCanvas(element: HTMLCanvasElement, options?: CanvasOptions): DrawingCanvas {
  return new GpuCanvas(element, options)
}

class GpuCanvas implements DrawingCanvas {
  readonly renderer: GpuRenderer
  readonly contextLost = new EventManager<[lost: boolean]>('contextLost')
  /**
   * Width and height are in CSS pixels; `resolution` is the number of device pixels to each of
   * them.
   */
  width: number
  height: number
  resolution: number
  /** Of the element, in device pixels. */
  private pixels = { width: 0, height: 0 }
  readonly stage: GpuStage
  private readonly store: Store
  /**
   * Undefined shows the stage's containers once each, without border or matrix of their own.
   */
  private layers?: CanvasLayer[]
  /** All that the last frame showed, if that was nothing but whole meshes; the lists are made when the view moves on. */
  private plain?: { containers: readonly PieceContainer[]; lists?: readonly DrawList[]; version: number }
  private painter: Painter
  private readonly pictures: PictureStore
  private scenePainter: ScenePainter
  /**
   * Holds everything below the top level. It is undefined before the first frame and after a loss
   * of the context, and `draw` then makes a new one.
   */
  private kept?: Target
  private moving?: MovingGeometries
  private background: string

  /** The kept picture shows another place, or other things altogether. */
  private moved = true
  /** What lies over the kept picture changed. */
  private overChanged = true
  /** Details may be missing. */
  private coarse = true
  private refinedAt = 0
  /**
   * Set between loss and restoration of the context, and for good by `dispose`.
   */
  private lost = false

  constructor(
    readonly element: HTMLCanvasElement,
    options: CanvasOptions = {},
  ) {
    const { width, height, resolution, backgroundColor = DEFAULT_BACKGROUND, glyphs } = options
    // A width or height of 0 counts as not given, so the element's own size is taken.
    this.width = width || element.clientWidth || element.width
    this.height = height || element.clientHeight || element.height
    this.resolution = resolution ?? (window.devicePixelRatio || 1)
    this.background = backgroundColor
    this.renderer = new GpuRenderer(backgroundColor)
    this.store = {
      table: new PieceTable(),
      meshes: new MeshList(),
      colors: new ColorBook(backgroundColor),
      dashes: new DashBook(),
      gradients: new GradientBook(),
      shape: new Shape(),
      spare: new Shape(),
      glyphs: new GlyphBook(this.renderer),
      transform: IDENTITY,
      version: 0,
    }
    // The order matters from here on: the stage needs the store, the element gets its size before
    // its context is made, and the pictures and the scene painter need the painter.
    this.stage = new GpuStage(this.store)
    this.fitElement()
    this.painter = this.createPainter()
    this.pictures = new PictureStore(this.painter, () => this.renew())
    this.scenePainter = new ScenePainter(this.painter, this.store, this.pictures)
    // Looks up the painter at the time of the call, so that after a restoration the new one is
    // told and not the one of the lost context.
    this.store.meshes.onDrop = (mesh) => this.painter.memory.drop(mesh)
    // Goes through the setter, which needs both the renderer and the stage.
    this.glyphs = glyphs
    element.addEventListener('webglcontextlost', this.onLost)
    element.addEventListener('webglcontextrestored', this.onRestored)
  }

  private createPainter(): Painter {
    // For the same element the browser hands out the same context again, so this serves the first
    // start as well as a restoration. The answer is null without WebGL 2, or when the element
    // already has a context of another kind.
    const gl = this.element.getContext('webgl2', contextSettings)
    if (!gl) throw new UserError('tips.noGraphics')
    const canvas: PreparedCanvas = this.element
    const { programs } = canvas
    // They don't outlive their context.
    delete canvas.programs
    return new Painter(gl, programs)
  }

  private readonly onLost = (event: Event) => {
    // Without this the browser never gives the context back.
    event.preventDefault()
    this.lost = true
    // Not disposed, as its textures went with the context. It has to be cleared, because the quick
    // way in `render` asks for a kept picture but not whether the context is lost.
    this.kept = undefined
    this.moving = undefined
    this.contextLost.dispatch(true)
  }

  private readonly onRestored = () => {
    // The painter comes first, since the other two draw through it. `lost` is cleared before the
    // event goes out, so listeners can already draw. Geometries being moved were dropped with the
    // context and come back with the next call of `showTransformed`.
    this.painter = this.createPainter()
    this.pictures.setPainter(this.painter)
    this.scenePainter = new ScenePainter(this.painter, this.store, this.pictures)
    this.lost = false
    this.renew()
    this.contextLost.dispatch(false)
  }

  /** The next frame starts from nothing. */
  private renew(): void {
    this.moved = true
    // Otherwise `render` could take the quick way and repeat the containers of an earlier frame.
    this.plain = undefined
  }

  private fitElement(): void {
    const { element, width, height, resolution } = this
    const box = element.getBoundingClientRect()
    // The browser puts both edges on whole pixels. Stretched by a single one, the picture would be blurred.
    const pixelsOf = (from: number, shown: number, size: number) => {
      // The size is a rounded one.
      const to = from + (Math.abs(shown - size) < 1 ? shown : size)
      // Rounds the edges and not the size, so equal sizes can differ by a pixel: at resolution
      // 1.5, a width of 101 gives 152 - 0 = 152 from left 0, but 153 - 2 = 151 from left 1. At
      // least one pixel is left, even for an element without size.
      return Math.max(1, Math.round(to * resolution) - Math.round(from * resolution))
    }
    this.pixels = { width: pixelsOf(box.left, box.width, width), height: pixelsOf(box.top, box.height, height) }
    // Setting the size of a canvas empties it, even if the numbers stay the same, so a full frame
    // has to follow.
    Object.assign(element, this.pixels)
  }

  resize(width: number, height: number, resolution = this.resolution): void {
    if (width === this.width && height === this.height && resolution === this.resolution) return
    Object.assign(this, { width, height, resolution })
    this.fitElement()
    // Must follow `fitElement`, which gives the element its new size.
    this.painter.measureCanvas()
    this.renew()
  }

  get glyphs(): GlyphSource | undefined {
    return this.renderer.glyphs
  }

  set glyphs(source: GlyphSource | undefined) {
    this.renderer.glyphs = source
    // The letters already built came from the source before.
    for (const container of this.stage.containers) container.rebuildLetters()
  }

  get backgroundColor(): string {
    return this.background
  }

  set backgroundColor(color: string) {
    if (color === this.background) return
    this.background = color
    this.renderer.backgroundColor = color
    this.store.colors.setBackground(color)
    // Colours are fitted to the background, so the containers need the new one too, and not just
    // the area that is cleared.
    for (const container of this.stage.containers) container.adaptiveBackgroundColor(container, color)
    this.renew()
  }

  setLayers(layers: CanvasLayer[] | undefined): void {
    this.layers = layers
    // With the context lost there is nothing to forget: `onRestored` makes a new painter.
    if (!this.lost) this.painter.forgetHidings()
    this.renew()
  }

  get transform(): Readonly<MatrixRecord> {
    return this.store.transform
  }

  setTransform({ a, b, c, d, tx, ty }: MatrixRecord): void {
    const old = this.transform
    // An equal matrix must not count as a move, which would have the whole kept picture drawn
    // again.
    if (old.a === a && old.b === b && old.c === c && old.d === d && old.tx === tx && old.ty === ty) return
    // `plain` is left as it is: a move on its own is just what the quick way in `render` is for.
    this.store.transform = { a, b, c, d, tx, ty }
    this.moved = true
  }

  showTransformed(container: GpuContainer, ids?: Iterable<GeometryId>, matrix: MatrixRecord = IDENTITY): void {
    // Set even when nothing is to be shown any more, because what the last frame showed has to go.
    this.overChanged = true
    const list = ids ? (Array.isArray(ids) ? (ids as GeometryId[]) : [...ids]) : []
    if (this.lost) return
    // During a drag the same geometries come with a new matrix each time; exchanging the matrix
    // saves building them again. Without ids the list is empty, which ends the showing.
    if (this.moving?.isFor(container as PieceContainer, list)) {
      this.moving.matrix = matrix
      return
    }
    this.moving?.dispose()
    this.moving = list.length
      ? new MovingGeometries(this.painter, container as PieceContainer, list, this.store, matrix)
      : undefined
  }

  // ----- frames -----

  get dirty(): boolean {
    // `coarse` keeps this true while details may be missing, so that a caller who draws while
    // dirty gets them built even if nothing else happens.
    return !this.lost && (this.moved || this.overChanged || this.coarse || this.hasChanged())
  }

  private hasChanged(): boolean {
    return this.stage.containers.some((container) => container.isChanged)
  }

  render(isStill = false): boolean {
    // The quick way holds for a move alone: nothing over the picture changed and the store has the
    // version the last full frame saw. It skips building details, so `coarse` sends a later call
    // the long way.
    const { plain, kept } = this
    if (plain && kept && this.moved && !this.overChanged && plain.version === this.store.version) {
      this.drawPlain(kept, plain)
      this.coarse = true
      return true
    }
    if (!this.dirty) return false
    // Another place or new content may need letters and lines that haven't been built yet.
    if (this.moved || this.stage.isChanged(RenderLevel.middle)) this.coarse = true
    // While the view moves, letters that are missing can wait.
    const canRefine = this.coarse && (isStill || !this.moved)
    // Building happens inside this expression. A view at rest gets 8 ms, and the answer decides
    // whether the result is shown yet. After a jump that is already still it gets 40 ms, and the
    // picture is drawn whatever the answer, because the old one shows the wrong place.
    const isReady =
      !canRefine || this.progressiveRenderHatch(this.moved ? FIRST_REFINE_TIME : REFINE_TIME) || this.moved
    const isUrgent = this.moved || this.overChanged || this.stage.isChanged(RenderLevel.top)
    // With nothing urgent, finished pieces wait in their containers until the refresh interval is
    // over; `coarse` is still set then, so the canvas stays dirty and a later call shows them.
    if (!isUrgent && !(isReady && this.hasChanged())) return false
    this.draw()
    return true
  }

  prepare(): boolean {
    return !this.lost && this.painter.programs.prepare()
  }

  sendAhead(): void {
    if (this.lost) return
    // The memory is asked for each mesh ahead of the frame that draws it, and the answer is
    // dropped: the call is made for its effect. The flush then hands the commands to the graphics
    // processor without waiting for them.
    for (const container of this.stage.containers)
      if (container.isChanged) for (const mesh of container.drawnMeshes()) this.painter.memory.of(mesh)
    this.painter.gl.flush()
  }
  async whenPainted(): Promise<void> {
    const { painter } = this
    // Marks belong to the painter that set them. If the context is lost or replaced, waiting ends
    // normally instead of going on for ever.
    const isThere = () => !this.lost && painter === this.painter
    // While one waits, more may be drawn.
    for (let looks = 0; looks !== 1 && isThere(); ) {
      // Done once a mark is reached at the very first look. If one takes three looks, about 150
      // ms, other frames may have been queued meanwhile, so a new mark is set and the wait starts
      // over.
      const end = painter.mark()
      looks = 0
      do {
        await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL))
        looks++
      } while (isThere() && !painter.hasReached(end))
    }
  }

  /** Builds lines of hatches and letters for a while; answers false while it is too early to show them. */
  private progressiveRenderHatch(time = REFINE_TIME): boolean {
    const now = performance.now()
    const missing = this.refine(this.scene().kept, now + time)
    // With the last renewal at 1000 and more to build, a call at 1060 answers false and one at
    // 1100 answers true. Once all is built the answer is true without regard to the interval.
    if (missing && now - this.refinedAt < REFINE_INTERVAL) return false
    this.refinedAt = now
    this.coarse = missing
    return true
  }

  /** Answers whether there is more to build. */
  private refine(items: readonly Shown[], deadline: number): boolean {
    // Stops at the first item that isn't finished, so those above it wait for a later call. All
    // items share one deadline.
    return items.some((item) => item.container.hasDetails && setGeometryEffect(item, deadline))
  }

  /** What is shown, from bottom to top, and how: in the kept picture, and over it. */
  private scene(): { kept: Shown[]; over: Shown[] } {
    const scene = { kept: [] as Shown[], over: [] as Shown[] }
    const whole = this.cameraOf(this.transform)
    const plain: CanvasLayer = { containers: this.stage.containers }
    for (const { containers, matrix, border, orders, hidden } of this.layers ?? [plain]) {
      // Borders are measured with the camera of the whole view and not with that of the layer: a
      // layer's own matrix moves its content but not its border.
      const layerCamera = matrix ? this.cameraOf(Matrix.create(this.transform).append(matrix)) : whole
      const inside = border && pixelsInside(border, whole)
      // A border wholly outside the canvas leaves nothing of its layer to draw.
      if (inside && !(inside.width > 0 && inside.height > 0)) continue
      const view = seenBbox(layerCamera, inside)
      const frame = border && { polygon: border, camera: whole }
      for (const container of containers as PieceContainer[]) {
        // A container that has just been emptied stays in the list while its change is pending;
        // otherwise `drawKept` wouldn't notice, and its old content would remain in the kept
        // picture.
        if (!container.visible || (container.isEmpty && !container.isChanged)) continue
        const camera = orders ? { ...layerCamera, levels: container.levelsOf(orders) } : layerCamera
        const list = container.level === RenderLevel.top ? scene.over : scene.kept
        list.push({ container, camera, view, border: frame, hidden })
      }
    }
    return scene
  }

  private cameraOf(matrix: MatrixRecord): Camera {
    const { width, height } = this.pixels
    const { resolution } = this
    // Leads from drawing units to device pixels: a view scaled by 2 at resolution 1.5 gives 3
    // pixels a unit.
    return { matrix: Matrix.create(matrix).scale(resolution), width, height, resolution, weight: resolution }
  }

  private draw(): void {
    const { painter, pixels, store } = this
    // What was just hidden isn't in the scene any more, but still in the kept picture.
    this.moved ||= this.stage.containers.some(({ visible, isChanged }) => !visible && isChanged)
    const { kept, over } = this.scene()
    // What lies over the picture is built without a time limit, so it doesn't appear bit by bit.
    this.refine(over, Number.POSITIVE_INFINITY)
    this.cutRays(kept)
    this.cutRays(over)
    // Comes after building and cutting, so that the painter gets the store as they leave it.
    painter.sync(store)
    // Without a kept picture the width is undefined and differs too, so the first frame also
    // passes here. A new target is blank, hence `moved`: a region alone wouldn't fill it.
    if (this.kept?.width !== pixels.width || this.kept.height !== pixels.height) {
      this.kept?.dispose()
      this.kept = painter.createTarget(pixels.width, pixels.height)
      this.moved = true
    }
    this.drawKept(this.kept, kept)
    // Leaves the canvas bound, and what follows is painted on it and not into the kept picture.
    // The order gives the layering: kept picture, moving geometries, top level.
    this.showKept(this.kept)
    if (this.moving) this.drawMoving(this.moving)
    this.scenePainter.drawAll(over)
    for (const container of this.stage.containers) container.shownVersion = container.version
    // Anything over the picture rules out the quick way, which draws nothing but the kept part.
    this.plain = over.length || this.moving ? undefined : this.plainScene(kept)
    this.moved = false
    this.overChanged = false
  }

  private showKept({ texture }: Target): void {
    this.painter.bind(undefined)
    this.painter.drawSheet(texture, WHOLE_CANVAS, false)
  }

  private plainScene(kept: readonly Shown[]): GpuCanvas['plain'] {
    const isPlain = ({ matrix, border, orders, hidden }: CanvasLayer) => !(matrix || border || orders || hidden)
    if (this.layers && !this.layers.every(isPlain)) return undefined
    const containers = kept.map(({ container }) => container)
    // The version is noted with the containers, and once the store has another one, `render` no
    // longer uses them.
    return containers.every((container) => container.isPlain) ? { containers, version: this.store.version } : undefined
  }

  /**
   * While the view moves over plain meshes, most of a frame would go into looking for what else there might be: between
   * two frames the processor's caches are lost.
   */
  private drawPlain(target: Target, plain: NonNullable<GpuCanvas['plain']>): void {
    const { painter } = this
    // Made at the first step of a movement and used again for the following ones, so that later
    // steps don't go through the meshes.
    plain.lists ??= plain.containers.map((container) => createDrawList(painter.gl, [...container.drawnMeshes()]))
    const camera = this.cameraOf(this.transform)
    const view = seenBbox(camera)
    painter.bind(target)
    painter.clear(this.background)
    for (const list of plain.lists) {
      // Each container starts with fresh depth, so it covers those before it whatever depth they
      // left.
      painter.clearDepth()
      painter.begin(camera, Pass.opaque)
      painter.drawList(list, view)
    }
    target.resolve()
    this.showKept(target)
    this.moved = false
  }

  private drawMoving(moving: MovingGeometries): void {
    const camera = this.cameraOf(this.transform)
    // What a command shows stays within the viewport in which it works.
    const isWorkedIn = ({ containers }: CanvasLayer) =>
      (containers as PieceContainer[]).some(({ level }) => level === RenderLevel.top)
    const border = this.layers?.find((layer) => layer.border && isWorkedIn(layer))?.border
    const inside = border && pixelsInside(border, camera)
    // Without a border the geometries are drawn uncut; with one that lies outside the canvas, not
    // at all.
    if (!inside || (inside.width > 0 && inside.height > 0)) moving.draw(camera, inside)
  }

  private cutRays(scene: readonly Shown[]): void {
    if (!scene.some(({ container }) => container.hasRays)) return
    // A container may be seen in several places.
    const views = new Map<PieceContainer, Bbox>()
    // Each container is cut once, to a box around all its views: seen from x 0 to 10 in one layer
    // and 40 to 50 in another, it is cut to 0 to 50, which serves both.
    for (const { container, view } of scene)
      if (container.hasRays) views.set(container, bboxUnion(views.get(container) ?? view, view))
    for (const [container, view] of views) container.cutRays(view)
  }

  /** Draws as little as possible: nothing, what came in, the region that changed, or everything. */
  private drawKept(target: Target, scene: readonly Shown[]): void {
    const { painter, scenePainter } = this
    const changed = this.moved ? [] : scene.filter(({ container }) => container.isChanged)
    // The kept picture still holds, and `draw` just copies it to the canvas again.
    if (!this.moved && !changed.length) return
    painter.bind(target)
    if (this.moved || changed.some(({ container }) => container.changes.all)) {
      painter.clear(this.background)
      scenePainter.drawAll(scene)
      target.resolve()
    } else {
      // Just the pixels of the changed containers are cleared and drawn again, but with the whole
      // scene, since others may lie below or above them there.
      const region = changedPixels(changed, target)
      // New pieces can be painted onto the old picture if nothing lies above them, so the one
      // changed item has to be the topmost that isn't empty. A container shown in two layers gives
      // two items and fails this test, as the second place has to be drawn too.
      const top = scene.findLast(({ container }) => !container.isEmpty)
      const isAddition =
        !top?.border && !top?.hidden && changed.every((item) => item === top && item.container.changes.isAddition)
      painter.limit(region)
      if (isAddition && top) scenePainter.drawChanges(top)
      else {
        painter.clear(this.background)
        scenePainter.drawAll(scene, region)
      }
      target.resolve(region)
      // The limit must be lifted, or it would also cut what is drawn onto the canvas next.
      painter.limit(undefined)
    }
    // Comes last, because the choice above depends on the changes still being noted.
    for (const { container } of scene) container.drawn()
  }

  // ----- pictures of the picture -----

  readPixels(x: number, y: number, width: number, height: number): Uint8Array {
    // The result has one pixel for each CSS pixel, in rows from top to bottom. It stays all zero
    // while the context is lost.
    const result = new Uint8Array(4 * width * height)
    if (this.lost) return result
    // What the canvas showed is gone once the page has taken it.
    this.overChanged = true
    this.draw()
    const { gl } = this.painter
    const r = this.resolution
    const [w, h] = [Math.ceil(width * r), Math.ceil(height * r)]
    const bytes = new Uint8Array(4 * w * h)
    // WebGL counts rows from the bottom: on a canvas 300 pixels high at resolution 1, y 10 and
    // height 20 give 300 - 10 - 20 = 270. Pixels beyond the canvas stay zero.
    gl.readPixels(Math.round(x * r), this.pixels.height - Math.round(y * r) - h, w, h, gl.RGBA, gl.UNSIGNED_BYTE, bytes)
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
        // Takes a single device pixel without averaging: at resolution 2, column 3 comes from
        // device column 6. Row 0 comes from the last row read, which is the top one.
        const from = 4 * ((h - 1 - Math.floor(row * r)) * w + Math.floor(column * r))
        result.set(bytes.subarray(from, from + 4), 4 * (row * width + column))
      }
    }
    return result
  }

  toImage(geometries: RenderGeometry[], options: ImageExport): string {
    const { width, height, backgroundColor, type = 'image/png' } = options
    const sheet = document.createElement('canvas')
    sheet.width = width
    sheet.height = height
    if (this.lost) return sheet.toDataURL(type)
    // Uses the canvas's store but is never put on the stage, so no frame shows it. It has to be
    // cleared and disposed of here.
    const container = new PieceContainer(this.store)
    for (const geometry of geometries) container.addGeometryToCache(geometry)
    container.pushCacheToContainer()
    // Fits the colours to the background of the image, which may differ from that of the canvas.
    if (backgroundColor) container.adaptiveBackgroundColor(container, backgroundColor)
    const whole = () => (options.letters ? bboxUnion(container.bbox(), options.letters) : container.bbox())
    const matrix = fittingMatrix(options.bbox ?? whole(), width, height)
    const camera = { matrix, width, height, resolution: 1, weight: 1 }
    const view = seenBbox(camera)
    // Without a deadline, since there is no later frame that could add details.
    setGeometryEffect({ container, camera, view })
    container.cutRays(view)
    const target = this.painter.createTarget(width, height)
    this.painter.sync(this.store)
    this.painter.bind(target)
    this.painter.clear(backgroundColor)
    this.scenePainter.drawContainer(container, camera, view)
    target.resolve()
    const bytes = target.read(0, 0, width, height)
    target.dispose()
    container.clear()
    container.dispose()
    sheet.getContext('2d')?.putImageData(upright(bytes, width, height), 0, 0)
    return sheet.toDataURL(type)
  }

  dispose(): void {
    // The listeners go first, so that giving up the context below isn't reported as a loss, and no
    // restoration can start the drawing again.
    this.element.removeEventListener('webglcontextlost', this.onLost)
    this.element.removeEventListener('webglcontextrestored', this.onRestored)
    this.lost = true
    // Browsers keep few contexts and take them back late.
    this.painter.gl.getExtension('WEBGL_lose_context')?.loseContext()
    this.contextLost.removeAllEventListener()
    this.stage.destroy()
    this.renderer.clearAllExtract()
  }
}

/** The view reaches beyond the picture. */
function setGeometryEffect({ container, camera, view }: Shown, deadline?: number): boolean {
  // Takes the resolution out again, so sizes are in CSS pixels: 3 device pixels a unit at
  // resolution 1.5 make 2, and a view of 100 by 50 units is passed on as 200 by 100.
  const scale = Matrix.calcScaleValue(camera.matrix) / camera.resolution
  const [width, height] = [view.maxX - view.minX, view.maxY - view.minY]
  return container.setGeometryEffectWhenTransform(view, scale * width, scale * height, deadline)
}

/** Shows a box as large as it fits, y up, with a small margin. */
function fittingMatrix(box: Bbox, width: number, height: number): Matrix {
  const w = box.maxX - box.minX
  const h = box.maxY - box.minY
  // A box of 200 by 100 in an image of 400 by 400 gives 0.98 * min(2, 4) = 1.96, so it is 392
  // pixels wide with 4 left on each side. A side without length sets no limit; if both have none,
  // as with a single point, the scale would be infinite and 1 is used.
  const scale =
    0.98 * Math.min(w > 0 ? width / w : Number.POSITIVE_INFINITY, h > 0 ? height / h : Number.POSITIVE_INFINITY)
  const factor = Number.isFinite(scale) ? scale : 1
  // Moves the middle of the box to the origin, scales with y turned over, as image rows run
  // downwards, and then moves it to the middle of the image.
  return new Matrix()
    .translate(-(box.minX + box.maxX) / 2, -(box.minY + box.maxY) / 2)
    .scale(factor, -factor)
    .translate(width / 2, height / 2)
}

/** Rows from top to bottom, and colours that aren't multiplied by their alpha. */
function upright(bytes: Uint8Array, width: number, height: number): ImageData {
  const image = new ImageData(width, height)
  for (let row = 0; row < height; row++) {
    // With 3 rows, row 0 of the image comes from row 2 of the bytes, which start at the bottom.
    const from = 4 * width * (height - 1 - row)
    const to = 4 * width * row
    for (let i = 0; i < 4 * width; i += 4) {
      const alpha = bytes[from + i + 3]
      // A stored 40 with alpha 200 becomes 255 * 40 / 200 = 51. Full transparency has no colour to
      // recover, and 0 avoids dividing by it.
      for (let k = 0; k < 3; k++) image.data[to + i + k] = alpha ? (255 * bytes[from + i + k]) / alpha : 0
      image.data[to + i + 3] = alpha
    }
  }
  return image
}
