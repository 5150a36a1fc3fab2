import { Disposers } from '#common/disposers.ts'
import { EventManager } from '#common/events.ts'
import type { Host } from '#common/feature.ts'
import { tell } from '#common/program/notify.ts'
import { ownTouches } from '#common/page/touches.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { DbIcon } from '#database/core/objects/icon.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import type { DrawingCanvas, GpuContainer } from '#render/canvas.ts'
import type { DrawingEditor } from '../editor/drawingEditor.ts'
import type { EditorServices } from '../ports.ts'
import { type CanvasSize, scaleOf, visibleBox } from './camera.ts'
import { cursorLook, DrawnCursor } from './cursor.ts'
import { FrameMeter } from './debug.ts'
import { EntityLists } from './entityLists.ts'
import { changeRenderObjToArr, EntityScene, getRenderPrecisionLevel, type Space } from './entityScene.ts'
import { flashEntityColor, type FlashOptions } from './flash.ts'
import { followDrawing } from './followDrawing.ts'
import { FrameLoop } from './frameLoop.ts'
import { GenericDrawingView, type PointerLike } from './genericDrawingView.ts'
import { HoverModelHelper } from './hover.ts'
import { IdleWork } from './idleWork.ts'
import { SheetViewports } from './sheetViewports.ts'
import { SheetWork } from './sheetWork.ts'
import { ViewInput } from './viewInput.ts'
import { ViewZoom } from './viewZoom.ts'

export interface ViewOptions {
  element: HTMLCanvasElement
  drawing: DbDrawing
  editor: DrawingEditor
  services: Pick<EditorServices, 'createSelect' | 'createSnap' | 'createCoordinate'>
  createCanvas(element: HTMLCanvasElement): DrawingCanvas
  /** A view that nobody works in has no cursor and takes no input. */
  interactive?: boolean
}

/** A view without extent could never be left again. */
const canBeLeft = (m: Matrix) => Number.isFinite(m.a + m.b + m.c + m.d + m.tx + m.ty) && scaleOf(m) > 0
const isTurned = (before: Matrix, after: Matrix) => after.a * before.b !== after.b * before.a

/** Showing what is there so far takes longer than drawing some more, so it isn't done more often than this. Milliseconds. */
const UNFINISHED_TIME = 1000

/** Milliseconds after which a view isn't being moved any more. */
const STILL_TIME = 100

/** One drawing on one canvas: what is shown of it, where, and what pointer and keys do there. */
export class GpuDrawingView extends GenericDrawingView {
  readonly editor: DrawingEditor
  readonly drawing: DbDrawing
  readonly canvasElement: HTMLCanvasElement
  readonly canvas: DrawingCanvas
  readonly scene: EntityScene
  readonly sheet: SheetViewports
  readonly sheetWork: SheetWork
  readonly zoom: ViewZoom
  readonly cursor: DrawnCursor
  readonly snapUtil: Host<'snap'>
  readonly coordinate: Host<'coordinate'>
  readonly hover?: HoverModelHelper
  readonly viewEvents = {
    canvasTransformChanged: new EventManager<[MatrixRecord]>(),
    /** The pointer stands for another point than that under the mouse, or no longer does. */
    pointerHeld: new EventManager<[Point]>(),
    /** The user works elsewhere: in the model, on another sheet, in a viewport or on the paper around it. */
    spaceChanged: new EventManager(),
    /** Where the canvas lies or how large it is has changed. */
    resized: new EventManager<[CanvasSize]>(),
  }

  protected readonly services: ViewOptions['services']
  private readonly loop: FrameLoop
  /** When a part of a picture that is still being drawn was shown last. */
  private shownAt = 0
  private transformations = 0
  private readonly input?: ViewInput
  private readonly disposers = new Disposers()
  protected transform = new Matrix()
  private place?: DOMRect
  private visible?: Bbox
  protected readonly lists: EntityLists
  private readonly rest: IdleWork
  private meter?: FrameMeter

  constructor({ element, drawing, editor, services, createCanvas, interactive = true }: ViewOptions) {
    super()
    this.canvasElement = element
    this.drawing = drawing
    this.editor = editor
    this.services = services
    this.canvas = this.initGpuApplication(element, createCanvas)
    this.sheet = new SheetViewports(drawing)
    this.sheetWork = new SheetWork(this)
    drawing.viewBox = () => this.viewBbox
    this.lists = new EntityLists(drawing, () => this.viewBbox)
    this.scene = new EntityScene(this.canvas, drawing, (space) => ({
      ...this.canvasSize,
      scale: this.scaleIn(space),
      gridIsShow: editor.systemSetting?.snapSetting.grid.isShow,
      backgroundColor: this.canvas.backgroundColor,
      viewBbox: this.viewBbox,
    }))
    this.rest = new IdleWork(this)
    this.zoom = new ViewZoom(this)
    this.cursor = new DrawnCursor(() => cursorLook(this))
    this.snapUtil = services.createSnap(this) as Host<'snap'>
    this.coordinate = services.createCoordinate(this) as Host<'coordinate'>
    for (const end of followDrawing(this)) this.disposers.add(end)
    if (interactive) {
      this.cursor.createPreviewApplication(element)
      this.input = new ViewInput(this)
      this.hover = new HoverModelHelper(this)
      this.listen()
    }
    this.loop = new FrameLoop(() => this.tick())
  }

  /** The scene on a canvas. Its frames come from the loop of the view. */
  private initGpuApplication(element: HTMLCanvasElement, create: ViewOptions['createCanvas']): DrawingCanvas {
    const canvas = create(element)
    this.disposers.add(
      canvas.contextLost.addEventListener((lost) => {
        if (lost) tell('tips.graphicsLost', {}, 'warning')
        else this.loop.wake()
      }),
    )
    return canvas
  }

  private get page(): Window {
    return this.canvasElement.ownerDocument.defaultView as Window
  }

  private listen(): void {
    const { canvasElement: element, page } = this
    this.disposers.add(ownTouches(element))
    this.delegateEvents(element, (event) => this.input?.fingers.take(event) === true)
    this.delegatePageEvents(page)
    this.bindEvent(element, 'pointercancel', () => this.input?.release())
    this.bindEvent(page, 'blur', () => this.input?.release())
    const observer = new ResizeObserver(() => this.onResize())
    observer.observe(element.parentElement ?? element)
    this.disposers.add(() => observer.disconnect())
  }

  // ----- frames -----

  private tick(): boolean | 'now' {
    // The page was zoomed, or moved to a screen of another scaling, which nobody announces.
    if (this.canvas.resolution !== this.page.devicePixelRatio) this.onResize()
    const { scene } = this
    const since = Math.max(this.shownAt, scene.renderingSince)
    const isSoon = performance.now() - since < UNFINISHED_TIME || scene.renderingRest < UNFINISHED_TIME
    if (scene.isRendering && this.rest.movedAt <= since && isSoon) {
      scene.progressiveRender()
      this.canvas.sendAhead()
      return scene.isRendering ? 'now' : true
    }
    const drew = this.meter ? this.meter.measure(() => this.rerenderImpl()) : this.rerenderImpl()
    if (scene.isRendering) {
      this.shownAt = performance.now()
      scene.tellProgress()
      return 'now'
    }
    // While the view moves, what is missing in its picture can wait.
    if (drew) return this.rest.isRested && this.canvas.dirty
    if (this.canvas.dirty || this.rest.work()) return true
    // Until then the first part of the picture would wait for programs that it doesn't need.
    return this.drawing.finished && this.canvas.prepare()
  }

  /** Brings the canvas up to date, and answers whether anything was drawn. */
  rerenderImpl(): boolean {
    const grid = this.editor.systemSetting?.snapSetting.grid
    if (!grid?.isShow) this.scene.grid.remove()
    else this.scene.grid.update(this.viewBbox, scaleOf(this.getTransformInActiveViewport()), grid)
    // A finished picture costs nothing: there would be nothing to measure.
    if (this.meter) this.markViewportDirty()
    return this.canvas.render(this.standsFor > STILL_TIME)
  }

  /** Changes what is on the canvas, and shows it in the next frame. */
  changed(run: () => void): void {
    run()
    this.loop?.wake()
  }

  /** The canvas knows what changed; this makes sure that the next frame comes. */
  rerender(_full?: boolean): void {
    this.loop.wake()
  }

  get isRendering(): boolean {
    return this.scene.isRendering
  }

  /** Shows what frames cost, and logs what the next full redraw does. */
  set debug(on: boolean) {
    if (on === this.scene.debug) return
    this.scene.debug = on
    this.meter?.dispose()
    this.meter = on ? new FrameMeter(this.canvasElement.parentElement ?? this.canvasElement) : undefined
    this.rerender()
  }

  /** How finely curves are drawn. */
  getRenderPrecisionLevel(): PrecisionLevel {
    return getRenderPrecisionLevel(this.drawing.entities().length)
  }

  removeGrid(): void {
    this.scene.grid.remove()
  }

  get inPreview(): boolean {
    return this.scene.inPreview
  }

  set inPreview(value: boolean) {
    this.scene.inPreview = value
  }

  get backgroundColor(): string {
    return this.canvas.backgroundColor
  }

  set backgroundColor(color: string) {
    if (color === this.canvas.backgroundColor) return
    this.canvas.backgroundColor = color
    this.editor.inputViewController.setAsBackgroundColor(color)
    this.updateCursorColor()
    this.loop.wake()
  }

  /** Takes the size of the place where the canvas lies. */
  onResize(): void {
    const { canvasElement: element } = this
    const { clientWidth, clientHeight } = element.parentElement ?? element
    this.resizeTo(clientWidth, clientHeight)
  }

  resizeTo(width: number, height: number): void {
    const { width: oldWidth, height: oldHeight } = this.canvas
    this.place = undefined
    if (!width || !height) return
    this.canvas.resize(width, height, this.page.devicePixelRatio)
    if (width === oldWidth && height === oldHeight) return
    // What was in the middle stays there.
    this.setViewTransform(this.getTransform().translate((width - oldWidth) / 2, (height - oldHeight) / 2))
    this.cursor.refresh()
    this.pageEvents.onResize.dispatch()
    this.viewEvents.resized.dispatch({ width, height })
  }

  // ----- where things are -----

  get canvasSize(): CanvasSize {
    return { width: this.canvas.width, height: this.canvas.height }
  }

  /** From the model, or from the paper of the sheet that is shown. The caller may change it. */
  getTransform(): Matrix {
    return this.transform.clone()
  }

  /**
   * What zooming and panning change: how the active viewport shows the model, else the transform of the view. With
   * `ignoreLocked` a locked viewport doesn't count.
   */
  getWorkingTransform(ignoreLocked = false): Matrix {
    return this.getActiveViewportTransform(ignoreLocked) ?? this.getTransform()
  }
  getActiveViewportTransform(ignoreLocked = false): Matrix | undefined {
    const { active, activeMatrix } = this.sheet
    return ignoreLocked && active?.attrs.locked ? undefined : activeMatrix
  }

  /** A place on the canvas in the units to which the working transform leads. */
  toWorkingFrame(pixel: Point): Point {
    return this.getActiveViewportTransform(true) ? this.pointInCanvas(pixel) : pixel
  }

  /** Writes the working transform. */
  setTransform(matrix: MatrixRecord, ignoreLocked = false): void {
    const next = Matrix.create(matrix)
    const before = this.getActiveViewportTransform(ignoreLocked)
    if (!before) {
      this.setViewTransform(next)
      return
    }
    if (!canBeLeft(next)) return
    this.sheet.activeMatrix = next
    this.markViewportDirty()
    this.moved(before, next)
  }

  /** Whatever the user works in, this moves the model or the sheet as a whole. */
  setViewTransform(next: Matrix): void {
    if (!canBeLeft(next)) return
    const before = this.transform
    this.transform = next
    this.canvas.setTransform(next)
    this.moved(before, next)
  }

  private moved(before: Matrix, matrix: Matrix): void {
    this.updateViewBbox()
    this.zoomCustomCursor(isTurned(before, matrix))
    this.rest.moved()
    this.loop?.wake()
    this.viewEvents.canvasTransformChanged.dispatch(matrix)
  }

  /** Milliseconds since the view moved. */
  get standsFor(): number {
    return performance.now() - this.rest.movedAt
  }
  /** Milliseconds since the pointer or the view moved. */
  get restsFor(): number {
    return performance.now() - Math.max(this.rest.movedAt, this.cachedMouseEvent?.timeStamp ?? 0)
  }

  /** Another part of the drawing is seen: what is known of the old one is worked out anew when somebody asks. */
  updateViewBbox(): void {
    this.visible = undefined
    this.lists.clear()
  }

  /** What is seen of the space in which the user works. */
  get viewBbox(): Bbox {
    if (!this.visible) {
      const seen = visibleBox(this.transform, this.canvasSize)
      const { active } = this.sheet
      this.visible = (active && this.sheet.regionOf(active, seen)) ?? seen
    }
    return this.visible
  }

  /** From the model to the paper; nothing while no viewport of a sheet is active. */
  getActiveViewportMatrix(): Matrix | undefined {
    return this.sheet.activeMatrix
  }

  /** From the space in which the user works to the canvas. */
  getTransformInActiveViewport(): Matrix {
    const transform = this.getTransform()
    const { activeMatrix } = this.sheet
    return activeMatrix ? transform.append(activeMatrix) : transform
  }

  /** Pixels per unit; the model may be seen through several viewports, and the largest scale counts. */
  private scaleIn(space: Space): number {
    const scale = scaleOf(this.transform)
    if (space === 'sheet' || !this.drawing.activeLayout) return scale
    const factors = this.sheet.shown.map((viewport) => scaleOf(this.sheet.getCurrentMatrix(viewport)))
    return scale * (factors.length ? Math.max(...factors) : 1)
  }

  // ----- sheets -----

  spaceChanged(): void {
    this.scene.grid.remove()
    this.updateViewBbox()
    this.snapUtil.cleanupAllSnapStatus()
    this.editor.idlePointer.cancel()
    this.cursor.refresh()
    this.markViewportDirty()
    this.viewEvents.spaceChanged.dispatch()
  }

  /** Something about the viewports of the sheet is different. */
  markViewportDirty(): void {
    const { scene, sheet } = this
    this.canvas.setLayers(this.drawing.activeLayout ? sheet.renderVisibleViewports(scene) : scene.modelLayers)
    this.loop?.wake()
  }

  // ----- points -----

  getOriginPosByEvent(event: PointerLike): Point {
    // Asking the page for the place of an element is dear, and it rarely changes.
    this.place ??= this.canvasElement.getBoundingClientRect()
    return { x: event.clientX - this.place.left, y: event.clientY - this.place.top }
  }

  /** A point of the model or of the paper, whichever is shown. */
  pointInCanvas(pixel: Point): Point {
    return this.getTransform().inverse().apply(pixel)
  }

  /** Where a point of the user's work is on the canvas. */
  pointInPage(point: Point): Point {
    return this.getTransformInActiveViewport().apply(point)
  }

  getPosByEvent(event: PointerLike): Point {
    return this.pointInCanvas(this.getOriginPosByEvent(event))
  }

  getPosInViewportByEvent(event: PointerLike): Point {
    return this.getTransformInActiveViewport().inverse().apply(this.getOriginPosByEvent(event))
  }

  get currentPos(): Point | undefined {
    return this.cachedMouseEvent && this.getPosByEvent(this.cachedMouseEvent)
  }

  // ----- entities on the canvas -----

  /** These changed on the canvas; without any there is nothing to show. */
  setRenderDirty(entities?: DbEntity | DbEntity[]): void {
    if (entities && changeRenderObjToArr(entities).length) this.loop?.wake()
  }

  onAddEntity(entities: DbEntity | DbEntity[]): void {
    this.lists.clear()
    this.scene.onAddEntity(entities)
    this.sheetWork.follow(changeRenderObjToArr(entities))
    this.setRenderDirty(entities)
  }
  onUpdateEntity(entities: DbEntity | DbEntity[], container?: GpuContainer, offset?: Point): void {
    this.lists.clear()
    this.scene.onUpdateEntity(entities, container, offset)
    this.sheetWork.follow(changeRenderObjToArr(entities))
    this.setRenderDirty(entities)
  }
  onDestroyEntity(entities: DbEntity | DbEntity[], container?: GpuContainer): void {
    this.lists.clear()
    this.scene.onDestroyEntity(entities, container)
    this.sheetWork.follow(changeRenderObjToArr(entities))
    this.setRenderDirty(entities)
  }
  /** Draws everything anew, a slice in each frame. */
  onRerenderEntity(entities: DbEntity[]): void {
    this.changed(() => this.scene.onRerenderEntity(entities))
  }
  onRerenderAssistantEntityIfSelected(entities: DbEntity | DbEntity[]): void {
    this.changed(() => this.scene.assistants.refresh(changeRenderObjToArr(entities)))
  }
  /** Shows everything but the block that is edited in place paler. */
  dim(share: number): void {
    this.changed(() => this.scene.dim(share))
    // The edited block lies on a sheet or in the model.
    this.markViewportDirty()
  }
  onSetModelRenderColor(entities: DbEntity | DbEntity[], color: string): void {
    this.changed(() => this.scene.setColor(entities, color))
  }
  onInitModelRenderColor(entities: DbEntity[]): void {
    this.changed(() => this.scene.restore(entities))
  }
  onSetModelRenderOpacity(entities: DbEntity | DbEntity[], opacity: number): void {
    this.changed(() => this.scene.setOpacity(entities, opacity))
  }
  showTransformed(entities: DbEntity[], matrix: MatrixRecord | null): void {
    const transformation = ++this.transformations
    const { longSteps } = this.drawing
    // Until a long step has moved them, they are seen where they will be.
    if (!matrix && longSteps.isBusy) {
      void longSteps.whenOver().then(() => {
        if (this.transformations === transformation) this.showTransformed([], null)
      })
      return
    }
    const { activeMatrix } = this.sheet
    const onPaper = matrix && activeMatrix ? Matrix.create(matrix).prepend(activeMatrix) : matrix
    this.changed(() => this.scene.showTransformed(entities, onPaper))
  }
  renderOtherDrawingEntities(entities: DbEntity[], transform?: MatrixRecord, temp?: boolean, color?: string): void {
    this.changed(() => this.scene.renderOtherDrawingEntities(entities, transform, temp, color))
  }
  drawEntity(entity: DbEntity): RenderGeometry {
    return this.scene.drawEntity(entity)
  }
  flashEntityColor(entity: DbEntity, options?: FlashOptions): () => void {
    return flashEntityColor(this, entity, options)
  }
  /** Fits an entity's colours to the background; what is marked stays marked. */
  onGeometryTransformColorChanged(entity: DbEntity): void {
    this.changed(() => this.scene.onGeometryTransformColorChanged(entity))
  }
  onUpdateIcon(icon: DbIcon, options: { color?: string; reset?: boolean }): void {
    this.changed(() => this.scene.onUpdateIcon(icon, options))
  }
  zoomIcon(): void {
    this.changed(() => this.scene.iconContainer.zoomIcon())
  }

  modelsToImage(
    entities: DbEntity[],
    width: number,
    height: number,
    type?: string,
    bbox?: Bbox,
    backgroundColor?: string,
  ): string {
    const geometries = entities.map((entity) => this.scene.drawEntity(entity))
    const texts = entities.flatMap((entity) => [entity, ...entity.childEntities()]).filter((one) => one.isText)
    const letters = texts.length ? mergeBboxArray(texts.map((text) => text.bbox())) : undefined
    return this.canvas.toImage(geometries, { width, height, type, bbox, letters, backgroundColor })
  }

  onKeyEsc(): void {
    this.input?.onKeyEsc()
  }

  destroy(): void {
    this.loop.stop()
    this.unDelegateEvents(this.canvasElement)
    this.unDelegatePageEvents(this.page)
    this.disposers.clear()
    this.debug = false
    this.hover?.dispose()
    this.cursor.removeTopGpuApp()
    this.canvas.dispose()
  }
}
