import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { DbLayout } from '#database/entities/layout/layout.ts'
import { atUsualScale } from '#database/entities/viewport/fit.ts'
import { DbViewport, isDbViewport, type ViewportAttrs } from '#database/entities/viewport/viewport.ts'
import { bboxToRect } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import type { GeometryId } from '#render/canvas.ts'
import { getEntityByPos } from '../contextMenu/trigger.ts'
import { scaleOf } from './camera.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'

/** The name of the step in the history, also for the viewports of old drawings. */
const UPDATE_VIEWPORT = 'UpdateViewport'
const ACTIVE_COLOR = '#00ff00'

/** Working on a sheet: going into a viewport and out of it, its scale, the mark of its coordinate system. */
export class SheetWork {
  private ucsIcon?: { id: GeometryId; viewport: DbViewport }
  /** Whether the last press went into a viewport, and the one before it. */
  private entered = { last: false, before: false }

  constructor(private readonly view: GpuDrawingView) {}

  private get drawing() {
    return this.view.drawing
  }
  private get layout(): DbLayout | undefined {
    return this.drawing.activeLayout as DbLayout | undefined
  }
  get canChange(): boolean {
    return this.drawing.mode !== DrawingMode.read && !this.drawing.lock
  }

  // ----- in and out -----

  /** From now on the user works in the model, through this viewport. */
  enter(viewport: DbViewport): void {
    const { layout } = this
    if (!layout || viewport === layout.activeViewport) return
    this.leave()
    this.drawing.selectSet.reset()
    layout.activeViewport = viewport
    this.begin(viewport)
  }

  private begin(viewport: DbViewport): void {
    this.drawing.events.onChangeActiveViewport.dispatch(viewport)
    this.setActiveLayoutTransform(true, viewport)
    this.mark([viewport as DbEntity])
  }

  /** Whatever else coloured the border of the active viewport, its own mark returns when that ends. */
  mark(restored: readonly DbEntity[]): void {
    const active = this.view.sheet.active as DbEntity | undefined
    if (active && restored.includes(active)) this.view.onSetModelRenderColor(active, ACTIVE_COLOR)
  }

  /** Back to the paper. How the model was last seen stays. */
  leave(): void {
    const { layout } = this
    const viewport = this.view.sheet.active
    if (!layout || !viewport) return
    const { changed } = this.view.sheet
    this.drawing.selectSet.reset()
    layout.activeViewport = null
    this.setActiveLayoutTransform(false, viewport)
    this.view.onInitModelRenderColor([viewport as DbEntity])
    if (changed && this.canChange && !viewport.attrs.locked) this.store(viewport, changed)
  }

  /** While another sheet or the model is shown, the viewport rests. */
  hide(): void {
    const { layout } = this
    const { active } = this.view.sheet
    if (!layout || !active) return
    this.leave()
    layout.activeViewport = active
    layout.hideViewport()
  }

  /** Goes on in the viewport that was active when the sheet was left. */
  reActivate(): void {
    const { layout } = this
    const viewport = layout?.getHiddenViewport()
    layout?.reActiveViewport()
    if (viewport && this.view.sheet.active === viewport) this.begin(viewport)
  }

  /** From now on grid, previews and marks are seen through the viewport, or they lie on the paper again. */
  private setActiveLayoutTransform(needSet: boolean, viewport: DbViewport): void {
    this.controlModelViewPortCoordinate(needSet, viewport)
    this.view.spaceChanged()
  }

  /** Through a viewport one can pick what it shows. */
  isInReach(pixel: Point): boolean {
    const { sheet } = this.view
    return !sheet.active || sheet.at(this.view.pointInCanvas(pixel), sheet.active) === sheet.active
  }

  /** Clicking another viewport goes there, and outside all of them nothing can be picked. True when that is all. */
  press(pixel: Point): boolean {
    const isElsewhere = !this.isInReach(pixel)
    const viewport = isElsewhere ? this.view.sheet.at(this.view.pointInCanvas(pixel)) : undefined
    this.entered = { last: viewport !== undefined, before: this.entered.last }
    if (viewport) this.enter(viewport)
    return isElsewhere
  }

  /** A double click goes into a viewport, and on the paper out of it again. True when that is all. */
  doublePress(pixel: Point): boolean {
    const { sheet, editor } = this.view
    const viewport = this.layout && sheet.at(this.view.pointInCanvas(pixel), sheet.active)
    if (!this.layout) return false
    if (viewport === sheet.active) {
      if (!viewport || !this.entered.before) return false
      // The first press has gone there already; the second one wasn't meant for what lies under it.
      editor.idlePointer.cancel()
      this.drawing.selectSet.reset()
      return true
    }
    // A title block, or a note, lies over viewports and is edited like anything else.
    const shown = sheet.active ? undefined : getEntityByPos(pixel, this.view.editor)
    if (shown && !isDbViewport(shown)) return false
    if (viewport) this.enter(viewport)
    else this.leave()
    return true
  }

  // ----- what is stored -----

  store(viewport: DbViewport, attrs: Partial<ViewportAttrs>): void {
    const transaction = new BatchRequestTransaction(this.drawing, this.view, [viewport as DbObject])
    viewport.updateAttrs((draft) => {
      Object.assign(draft, attrs)
    })
    transaction.updateEntity(viewport as DbObject)
    transaction.commit(UPDATE_VIEWPORT).catch((error) => console.warn(error))
    this.afterUpdateViewport([viewport])
  }

  changeScale(viewport: DbViewport, scale: number): void {
    if (!(scale > 0) || !this.canChange) return
    const matrix = this.view.sheet.getCurrentMatrix(viewport)
    // What is in the middle of the window stays there.
    const innerCenter = viewport.calcInnerCenter(matrix, scaleOf(matrix))
    const innerHeight = bboxToRect(viewport.bbox()).height / scale
    this.store(viewport, { innerCenter, innerHeight, customScale: scale, standardScale: scale })
  }

  /** A locked viewport keeps its view, whoever zooms. */
  setLocked(viewport: DbViewport, locked: boolean): void {
    if (this.canChange)
      this.store(viewport, { ...(viewport === this.view.sheet.active && this.view.sheet.changed), locked })
  }

  /** A sheet without viewports gets one that shows the whole model. */
  async newActiveViewport(): Promise<void> {
    const { drawing, view, layout } = this
    if (!layout || !this.canChange || layout.viewports.length) return
    const rect = DbViewport.getDefaultBorderRect()
    const transaction = new BatchRequestTransaction(drawing, view)
    const paper = layout.createViewport()
    const twistAngle = -view.zoom.modelTwist
    const isTurned = twistAngle !== 0 && drawing.entities().length > 0
    const parent_id = layout.selId
    transaction.newEntity(ObjectNameEnum.Viewport, { ...paper.toJSON(), id: undefined, cid: undefined, parent_id })
    const fitted = {
      ...DbViewport.getDefaultViewportAttrs(drawing, { type: ObjectNameEnum.Rect, attrs: rect }, rect),
      ...(isTurned && view.sheet.fit(bboxToRect(drawing.bbox()), rect, twistAngle)),
    }
    transaction.newEntity(ObjectNameEnum.Viewport, {
      ...fitted,
      ...atUsualScale(fitted),
      parent_id,
      ucs: drawing.viewports[0]?.attrs.ucs,
      twistAngle,
      customedProps: {
        frozenLayerIds: drawing.layers.filter((layer) => layer.attrs.vpFrozen).map((layer) => layer.selId),
      },
    })
    // Looking at a sheet is nothing to take back. What it brings belongs to the step that made the sheet.
    transaction.isStep = false
    const committed = transaction.commit()
    this.view.zoomExtent()
    const made = await committed
    const isMaking = ({ action, payload }: Patch) => action === 'create' && payload.id === layout.id
    const step = drawing.operationHistory.actions.findLast(({ redoPatches }) => redoPatches.some(isMaking))
    if (!made || !step) return
    step.undoPatches.unshift(...made.undoPatches)
    step.redoPatches.push(...made.redoPatches)
  }

  // ----- the mark of the coordinate system -----

  controlModelViewPortCoordinate(visible: boolean, given?: DbViewport): void {
    const viewport = given ?? (this.drawing.viewports[0] as DbViewport | undefined)
    const { iconContainer } = this.view.scene
    if (this.ucsIcon) iconContainer.removeGeometry(this.ucsIcon.id)
    this.ucsIcon = undefined
    const ucs = visible ? viewport?.getCurrentUcs() : undefined
    if (viewport && ucs) {
      const icon = viewport.drawUcs(this.view.canvas.renderer, ucs)
      iconContainer.addGeometryToCache(icon)
      iconContainer.pushCacheToContainer()
      this.ucsIcon = { id: icon.id, viewport }
    }
    this.view.rerender()
  }

  /** The model shows axes once its view is stored, whoever did that, or once the user has axes of his own. */
  showModelAxes(): void {
    const { drawing, layout, view } = this
    const own = !layout && view.coordinate.currentUCS ? drawing.getCurrentViewPort() : undefined
    this.controlModelViewPortCoordinate(!layout, own as DbViewport | undefined)
  }
  followModelView(): void {
    const [stored] = this.drawing.viewports
    if (stored && !this.layout && this.ucsIcon?.viewport !== stored) this.showModelAxes()
  }

  /** Viewports are windows: what changes of them changes what is seen through them. */
  follow(changed: readonly DbEntity[]): void {
    const viewports = changed.filter((entity) => entity.status === 'normal').filter(isDbViewport)
    if (viewports.length) this.afterUpdateViewport(viewports)
  }

  afterUpdateViewport(viewports: readonly DbViewport[]): void {
    const shown = this.ucsIcon?.viewport
    if (shown && viewports.includes(shown)) {
      if (this.layout && shown.isDestroyed()) this.onDestroyViewport(shown)
      else this.controlModelViewPortCoordinate(true, shown)
    }
    const { active } = this.view.sheet
    if (active && viewports.includes(active)) {
      this.view.scene.setColor(active as DbEntity, ACTIVE_COLOR)
      this.view.updateCursor()
    }
    this.view.markViewportDirty()
  }

  /** Somebody erased the viewport in which the user works: that is on the paper now. */
  private onDestroyViewport(viewport: DbViewport): void {
    this.drawing.selectSet.reset()
    this.setActiveLayoutTransform(false, viewport)
  }
}
