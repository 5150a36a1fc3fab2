import { EventManager } from '#common/events.ts'
import type { RenderGeometry } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/types.ts'
import { ColorBook, DashBook } from './books.ts'
import type {
  CanvasLayer,
  CanvasOptions,
  ContainerOptions,
  DrawingCanvas,
  GeometryHiding,
  GeometryId,
  GlyphSource,
  GpuContainer,
  ImageExport,
} from './canvas.ts'
import { NO_BBOX } from './changes.ts'
import { bboxOfPoints, bboxThrough, bboxUnion } from './clip.ts'
import { PieceContainer, type Store } from './container.ts'
import { GlyphBook } from './letters.ts'
import { Shape } from './mesh.ts'
import { MeshList } from './meshTree.ts'
import { MovingGeometries } from './moving.ts'
import { LEVELS, MAX_REACH, PieceTable } from './pieces.ts'
import { GpuRenderer } from './renderer.ts'
import { type Camera, drawnKinds, Painter, Pass, type PixelRect } from './scene/painter.ts'
import { PictureStore } from './scene/pictures.ts'
import type { Target } from './scene/target.ts'
import { fittingMatrix, seenBbox } from './view.ts'

const DEFAULT_BACKGROUND = '#212830'
/** Letters and hatch lines are built this long in one frame, in milliseconds. */
const REFINE_TIME = 8
/** While there is more to build, the picture is renewed this often. */
const REFINE_INTERVAL = 100
/** With more translucent runs than this each mesh is drawn in one go, whatever lies above. */
const MAX_SORTED_RUNS = 5000
/** Details out of view are let go when all meshes together hold more vertices than this. */
const MAX_DETAIL_VERTICES = 6_000_000

const IDENTITY: MatrixRecord = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }

/** Throws where the browser has no WebGL 2. */
export function createDrawingCanvas(element: HTMLCanvasElement, options?: CanvasOptions): DrawingCanvas {
  return new GpuCanvas(element, options)
}

/** Lines reach a little beyond their ends. */
const EDGE = 2

/** The device pixels in which anything changed. */
function changedPixels(items: Shown[], { width, height }: Target): PixelRect {
  let box: Readonly<Bbox> = NO_BBOX
  for (const { container, camera } of items) {
    const { region, reach } = container.changes
    if (region.minX > region.maxX) continue
    const { minX, minY, maxX, maxY } = bboxThrough(region, camera.matrix)
    const edge = EDGE + reach * camera.weight
    box = bboxUnion(box, { minX: minX - edge, minY: minY - edge, maxX: maxX + edge, maxY: maxY + edge })
  }
  const x = Math.max(0, Math.min(Math.floor(box.minX), width))
  const y = Math.max(0, Math.min(Math.floor(box.minY), height))
  return {
    x,
    y,
    width: Math.max(0, Math.min(Math.ceil(box.maxX), width) - x),
    height: Math.max(0, Math.min(Math.ceil(box.maxY), height) - y),
  }
}

/** What is drawn into some pixels. Wide lines that end outside may reach in. */
function bboxOfPixels({ matrix, weight }: Camera, { x, y, width, height }: PixelRect): Bbox {
  const edge = EDGE + MAX_REACH * weight
  const back = Matrix.create(matrix).inverse()
  return bboxThrough({ minX: x - edge, minY: y - edge, maxX: x + width + edge, maxY: y + height + edge }, back)
}

/** A container as one layer shows it. */
interface Shown {
  container: PieceContainer
  camera: Camera
  isOver: boolean
  border?: readonly Point[]
  hidden?: GeometryHiding
}

class GpuCanvas implements DrawingCanvas {
  readonly renderer: GpuRenderer
  readonly contextLost = new EventManager<[lost: boolean]>('contextLost')
  width: number
  height: number
  resolution: number
  private readonly store: Store
  private readonly containers: { container: PieceContainer; over: boolean }[] = []
  private layers?: CanvasLayer[]
  private matrix: MatrixRecord = IDENTITY
  private painter: Painter
  private readonly pictures: PictureStore
  private readonly frame: PieceContainer
  private kept?: Target
  private moving?: MovingGeometries
  private source?: GlyphSource
  private background: string

  /** The kept picture shows another place, or other things altogether. */
  private moved = true
  /** What lies over the kept picture changed. */
  private overChanged = true
  /** Details may be missing. */
  private coarse = true
  private refinedAt = 0
  private readonly seenVersions = new Map<PieceContainer, number>()
  private lost = false
  private lastContainer = 0

  constructor(
    readonly element: HTMLCanvasElement,
    options: CanvasOptions = {},
  ) {
    const { width, height, resolution, backgroundColor = DEFAULT_BACKGROUND, glyphs } = options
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
      shape: new Shape(),
      spare: new Shape(),
      drawIcon: (icon) => this.renderer.drawIconGeometry(icon),
    }
    this.frame = new PieceContainer('frame', this.store)
    this.fitElement()
    this.painter = this.createPainter()
    this.pictures = new PictureStore(this.painter, () => {
      this.moved = true
    })
    this.store.meshes.onDrop = (mesh) => this.painter.drop(mesh)
    this.glyphs = glyphs
    element.addEventListener('webglcontextlost', this.onLost)
    element.addEventListener('webglcontextrestored', this.onRestored)
  }

  private createPainter(): Painter {
    const gl = this.element.getContext('webgl2', {
      alpha: false,
      antialias: true,
      depth: true,
      stencil: false,
      powerPreference: 'high-performance',
    })
    if (!gl) throw new Error('This browser has no WebGL 2')
    return new Painter(gl)
  }

  private readonly onLost = (event: Event) => {
    // Without this the browser never gives the context back.
    event.preventDefault()
    this.lost = true
    this.kept = undefined
    this.moving = undefined
    this.contextLost.dispatch(true)
  }

  private readonly onRestored = () => {
    this.painter = this.createPainter()
    this.pictures.setPainter(this.painter)
    this.lost = false
    this.moved = true
    this.contextLost.dispatch(false)
  }

  private fitElement(): void {
    const { element, width, height, resolution } = this
    element.width = Math.max(1, Math.round(width * resolution))
    element.height = Math.max(1, Math.round(height * resolution))
  }

  resize(width: number, height: number, resolution = this.resolution): void {
    if (width === this.width && height === this.height && resolution === this.resolution) return
    Object.assign(this, { width, height, resolution })
    this.fitElement()
    this.moved = true
  }

  get glyphs(): GlyphSource | undefined {
    return this.source
  }

  set glyphs(source: GlyphSource | undefined) {
    this.source = source
    this.store.glyphs = source && new GlyphBook(source)
    for (const { container } of this.containers) container.rebuildLetters()
  }

  get backgroundColor(): string {
    return this.background
  }

  set backgroundColor(color: string) {
    if (color === this.background) return
    this.background = color
    this.renderer.backgroundColor = color
    this.store.colors.setBackground(color)
    for (const { container } of this.containers) container.adaptColors()
    this.moved = true
  }

  createContainer({ over = false }: ContainerOptions = {}): GpuContainer {
    const container = new PieceContainer(`container${++this.lastContainer}`, this.store)
    this.containers.push({ container, over })
    return container
  }

  setLayers(layers: CanvasLayer[] | undefined): void {
    this.layers = layers
    if (!this.lost) this.painter.forgetHidings()
    this.moved = true
  }

  get transform(): Readonly<MatrixRecord> {
    return this.matrix
  }

  setTransform({ a, b, c, d, tx, ty }: MatrixRecord): void {
    const old = this.matrix
    if (old.a === a && old.b === b && old.c === c && old.d === d && old.tx === tx && old.ty === ty) return
    this.matrix = { a, b, c, d, tx, ty }
    this.moved = true
  }

  showTransformed(container: GpuContainer, ids?: Iterable<GeometryId>, matrix: MatrixRecord = IDENTITY): void {
    this.overChanged = true
    const list = ids ? (Array.isArray(ids) ? (ids as GeometryId[]) : [...ids]) : []
    if (this.lost) return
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
    return !this.lost && (this.moved || this.overChanged || this.coarse || this.hasChanges())
  }

  private hasChanges(): boolean {
    return this.containers.some(({ container }) => container.version !== this.seenVersions.get(container))
  }

  render(): boolean {
    if (!this.dirty || this.element.width * this.element.height === 0) return false
    if (this.moved || this.hasChanges()) this.coarse = true
    // While the view moves, letters that are missing can wait.
    const isReady = this.moved || !this.coarse || this.refineKept()
    if (!this.moved && !this.overChanged && !(isReady && this.hasChanges())) return !isReady
    this.draw()
    return true
  }

  /** Builds details for a while; answers false while it is too early to show them. */
  private refineKept(): boolean {
    const now = performance.now()
    const missing = this.refine(false, now + REFINE_TIME)
    if (missing && now - this.refinedAt < REFINE_INTERVAL) return false
    this.refinedAt = now
    this.coarse = missing
    return true
  }

  private refine(over: boolean, deadline: number): boolean {
    let missing = false
    for (const { container, camera, isOver } of this.scene()) {
      if (isOver !== over || missing) continue
      const view = seenBbox(camera.matrix, camera.width, camera.height)
      if (this.store.meshes.vertexCount > MAX_DETAIL_VERTICES) container.forgetDetails(view)
      missing = container.refine(view, Matrix.calcScaleValue(camera.matrix) / this.resolution, deadline)
    }
    return missing
  }

  /** What is shown, from bottom to top, and how. */
  private *scene(): Generator<Shown> {
    const known = new Map(this.containers.map(({ container, over }) => [container, over]))
    const layers = this.layers ?? [{ containers: [...known.keys()] }]
    for (const { containers, matrix, border, hidden } of layers) {
      const own = matrix ? Matrix.create(this.matrix).append(matrix) : Matrix.create(this.matrix)
      const camera = this.cameraOf(own)
      for (const container of containers as PieceContainer[]) {
        const isOver = known.get(container)
        if (container.visible && isOver !== undefined) yield { container, camera, isOver, border, hidden }
      }
    }
  }

  private cameraOf(matrix: MatrixRecord): Camera {
    const { width, height } = this.element
    const { resolution } = this
    return { matrix: Matrix.create(matrix).scale(resolution), width, height, resolution, weight: resolution }
  }

  private draw(): void {
    const { painter, element } = this
    this.refine(true, Number.POSITIVE_INFINITY)
    const scene = [...this.scene()]
    const kept = scene.filter((item) => !item.isOver)
    for (const { container, camera } of scene) container.cutRays(seenBbox(camera.matrix, camera.width, camera.height))
    painter.sync(this.store.table, this.store.dashes)
    if (this.kept?.width !== element.width || this.kept.height !== element.height) {
      this.kept?.dispose()
      this.kept = painter.createTarget(element.width, element.height)
      this.moved = true
    }
    this.drawKept(this.kept, kept)
    painter.bind(undefined)
    painter.drawSheet(this.kept.texture, { a: 2, b: 0, c: 0, d: 2, tx: -1, ty: -1 }, false)
    this.moving?.draw(this.cameraOf(this.matrix))
    for (const item of scene) if (item.isOver) this.drawShown(item)
    for (const { container } of this.containers) this.seenVersions.set(container, container.version)
    this.moved = false
    this.overChanged = false
  }

  private drawKept(target: Target, scene: Shown[]): void {
    const { painter } = this
    const changed = scene.filter(({ container }) => container.version !== this.seenVersions.get(container))
    if (!this.moved && !changed.length) return
    const top = scene.findLast(({ container }) => !container.isEmpty)
    const isAddition =
      !top?.border && !top?.hidden && changed.every((item) => item === top && item.container.changes.isAddition)
    const region =
      this.moved || changed.some(({ container }) => container.changes.all) ? undefined : changedPixels(changed, target)
    painter.bind(target)
    painter.limit(region)
    if (isAddition && region && top) this.addToPicture(top.container, top.camera)
    else {
      painter.clear(this.background)
      for (const item of scene) this.drawShown(item, region)
    }
    for (const { container } of scene) container.drawn()
    target.resolve(region)
    painter.limit(undefined)
  }

  /** Each container lies above all that was drawn before. */
  private drawShown({ container, camera, border, hidden }: Shown, region?: PixelRect): void {
    if (container.isEmpty) return
    const { painter } = this
    painter.clearDepth()
    if (border) this.drawFrame(border)
    if (hidden)
      painter.hide(`${hidden.key} ${container.id}`, container.version, this.store.table, () =>
        container.pieces(hidden.ids()),
      )
    this.drawContainer(container, camera, region)
    if (hidden) painter.hideNothing()
  }

  /** Keeps everything outside the border from being drawn: the depth there is that of something on top of it all. */
  private drawFrame(border: readonly Point[]): void {
    const { painter, frame } = this
    const { table, dashes } = this.store
    const camera = this.cameraOf(this.matrix)
    const { minX, minY, maxX, maxY } = bboxUnion(
      seenBbox(camera.matrix, camera.width, camera.height),
      bboxOfPoints(border),
    )
    const [w, h] = [maxX - minX, maxY - minY]
    const outside = [
      { x: minX - w, y: minY - h },
      { x: maxX + w, y: minY - h },
      { x: maxX + w, y: maxY + h },
      { x: minX - w, y: maxY + h },
    ]
    frame.clear()
    frame.addGeometryToCache(this.renderer.drawMeshPoints([...outside, ...border], '#ffffff', { holes: [4] }))
    frame.pushCacheToContainer()
    for (const piece of frame.pieces()) table.setLevel(piece, LEVELS - 1)
    painter.sync(table, dashes)
    painter.drawUnseen(() => this.drawContainer(frame, camera))
  }

  private drawContainer(container: PieceContainer, camera: Camera, region?: PixelRect): void {
    const { painter } = this
    const view = region ? bboxOfPixels(camera, region) : seenBbox(camera.matrix, camera.width, camera.height)
    const own = this.weighted(container, camera)
    painter.begin(own, Pass.opaque)
    for (const kind of drawnKinds)
      for (const mesh of container.meshesIn(kind, view)) painter.draw(mesh, 0, mesh.indexCount)
    this.drawBlended(container, own, view, Number.NEGATIVE_INFINITY)
  }

  private weighted(container: PieceContainer, camera: Camera): Camera {
    return { ...camera, weight: container.weightAt(Matrix.calcScaleValue(camera.matrix), camera.resolution) }
  }

  private drawBlended(container: PieceContainer, camera: Camera, view: Bbox, above: number): void {
    if (!container.blended.size) return
    const { painter } = this
    const runs = container.blendedRuns()
    if (runs.length > MAX_SORTED_RUNS) {
      painter.begin(camera, Pass.blended)
      for (const kind of drawnKinds)
        for (const mesh of container.meshesIn(kind, view)) painter.draw(mesh, 0, mesh.indexCount)
      return
    }
    painter.begin(camera, Pass.sorted)
    for (const { mesh, start, count, level, picture } of runs) {
      if (level <= above) continue
      if (mesh.kind === 'picture') {
        const texture = picture && this.pictures.textureOf(picture)
        if (!texture) continue
        painter.bindPicture(texture)
      }
      painter.draw(mesh, start, count)
    }
  }

  /** Draws what came in or changed its colour since the last frame, and nothing else. */
  private addToPicture(container: PieceContainer, camera: Camera): void {
    const { painter } = this
    const { table, meshes } = this.store
    const view = seenBbox(camera.matrix, camera.width, camera.height)
    const own = this.weighted(container, camera)
    painter.begin(own, Pass.opaque)
    for (const kind of drawnKinds)
      for (const mesh of container.meshesIn(kind, view)) painter.draw(mesh, mesh.drawn, mesh.indexCount - mesh.drawn)
    for (const piece of container.changes.recolored) {
      const mesh = table.count[piece] ? meshes.get(table.mesh[piece]) : undefined
      if (mesh) painter.draw(mesh, table.start[piece], table.count[piece])
    }
    this.drawBlended(container, own, view, container.changes.blendedTop)
  }

  // ----- pictures of the picture -----

  readPixels(x: number, y: number, width: number, height: number): Uint8Array {
    const result = new Uint8Array(4 * width * height)
    if (this.lost) return result
    // What the canvas showed is gone once the page has taken it.
    this.overChanged = true
    this.draw()
    const { gl } = this.painter
    const r = this.resolution
    const [w, h] = [Math.ceil(width * r), Math.ceil(height * r)]
    const bytes = new Uint8Array(4 * w * h)
    gl.readPixels(
      Math.round(x * r),
      this.element.height - Math.round(y * r) - h,
      w,
      h,
      gl.RGBA,
      gl.UNSIGNED_BYTE,
      bytes,
    )
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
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
    const { colors, table, dashes } = this.store
    if (backgroundColor) colors.setBackground(backgroundColor)
    const container = new PieceContainer('image', this.store)
    for (const geometry of geometries) container.addGeometryToCache(geometry)
    container.pushCacheToContainer()
    const matrix = fittingMatrix(options.bbox ?? container.bbox(), width, height)
    const view = seenBbox(matrix, width, height)
    container.refine(view, Matrix.calcScaleValue(matrix), Number.POSITIVE_INFINITY)
    container.cutRays(view)
    const target = this.painter.createTarget(width, height)
    this.painter.sync(table, dashes)
    this.painter.bind(target)
    this.painter.clear(backgroundColor)
    this.drawContainer(container, { matrix, width, height, resolution: 1, weight: 1 })
    target.resolve()
    const bytes = target.read(0, 0, width, height)
    target.dispose()
    container.clear()
    if (backgroundColor) colors.setBackground(this.background)
    sheet.getContext('2d')?.putImageData(upright(bytes, width, height), 0, 0)
    return sheet.toDataURL(type)
  }

  dispose(): void {
    this.element.removeEventListener('webglcontextlost', this.onLost)
    this.element.removeEventListener('webglcontextrestored', this.onRestored)
    this.lost = true
    // Browsers keep few contexts and take them back late.
    this.painter.gl.getExtension('WEBGL_lose_context')?.loseContext()
    this.contextLost.removeAllEventListener()
  }
}

/** Rows from top to bottom, and colours that aren't multiplied by their alpha. */
function upright(bytes: Uint8Array, width: number, height: number): ImageData {
  const image = new ImageData(width, height)
  for (let row = 0; row < height; row++) {
    const from = 4 * width * (height - 1 - row)
    const to = 4 * width * row
    for (let i = 0; i < 4 * width; i += 4) {
      const alpha = bytes[from + i + 3]
      for (let k = 0; k < 3; k++) image.data[to + i + k] = alpha ? (255 * bytes[from + i + k]) / alpha : 0
      image.data[to + i + 3] = alpha
    }
  }
  return image
}
