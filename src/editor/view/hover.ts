/*
 * Finds the entity under the pointer and highlights it after a short delay. Pointer moves only
 * store the latest event and request a frame; the frame picks a target, and a change of target
 * restores the old entity, schedules the colour of the new one and tells the listeners.
 * Separately, a border can be drawn around the selection in the scene's preview container, where
 * its id is kept so that it can be taken out again.
 */
import { EventManager } from '#common/events.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox, mergeBboxArray, rectToBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import type { GeometryId } from '#render/canvas.ts'
import { scaleOf } from './camera.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'

/**
 * Milliseconds an entity must stay the target before it is coloured, so sweeping across a crowded
 * drawing doesn't light up everything on the way.
 */
const HOVER_DELAY = 50

export interface HoverSetting {
  /** No highlight without one. */
  modelHighlightColor?: string
  /** No border without one. */
  modelBorderColor?: string
  showBorderWithSelectedEntities: boolean
  /**
   * A selection of exactly this many still gets its border.
   */
  showBorderEntitiesLimit: number
  scaleModelBoundingBox: number
}

/**
 * Only some entities have these methods, so each call must allow for their absence.
 */
type WithChildren = DbEntity & { getChildrenSize?(): number; isIntersectedWithForHover?(pos: Point): boolean }

/** Shows what a click would pick. */
export class HoverModelHelper {
  /** Where more entities than this lie under the pointer, none of them can be meant. */
  readonly MAX_ENTITIES_LENGTH = 2000
  readonly MAX_CHILD_ENTITIES_LENGTH = 4000
  readonly events = { hoverEntity: new EventManager<[DbEntity | undefined]>() }
  readonly setting: HoverSetting = {
    modelHighlightColor: DEFAULT_COLOR.previewColor,
    showBorderWithSelectedEntities: false,
    showBorderEntitiesLimit: Number.POSITIVE_INFINITY,
    scaleModelBoundingBox: 1.05,
  }
  /** Pixels. */
  borderWidth = 5
  private hovered?: DbEntity
  private timer?: ReturnType<typeof setTimeout>
  private frame?: number
  private latest?: PointerEvent
  private borderId?: GeometryId

  constructor(readonly drawingView: GpuDrawingView) {
    this.setupEventListeners()
  }

  private setupEventListeners(): void {
    const { events } = this.drawingView
    events.onMouseMove.addEventListener((event) => this.follow(event))
    events.onMouseLeave.addEventListener(() => this.end())
  }

  /** Until the pointer moves again. */
  end(): void {
    this.setHovered(undefined)
  }

  /** Looks once in a frame, however fast the pointer moves. */
  private follow(latest: PointerEvent): void {
    this.latest = latest
    // While a command runs nothing lights up, and the next frame has other work.
    if (this.frame !== undefined || (!this.hovered && this.drawingView.editor.hasActiveCmd)) return
    // An entity that is still lit gets its frame even while a command runs, because that frame is
    // what takes the highlight away.
    this.frame = requestAnimationFrame(() => {
      this.frame = undefined
      // The frame uses the newest event, not the one that requested it.
      const event = this.latest ?? latest
      const { drawingView: view } = this
      // Asked again here, since a command or a drag may have begun after the frame was requested.
      const busy = view.editor.hasActiveCmd || view.middleEntered || view.leftEntered || view.isRendering
      const isOutside = !view.sheetWork.isInReach(view.getOriginPosByEvent(event))
      const touch = event.pointerType === 'touch'
      this.setHovered(
        busy || touch || isOutside ? undefined : this.getTargetEntity(view.getPosInViewportByEvent(event), false),
      )
    })
  }

  private setHovered(target: DbEntity | undefined): void {
    // Moving within the same entity ends here, so it doesn't restart the delay: the colour comes
    // 50 milliseconds after entering, not after the pointer rests.
    if (target === this.hovered) return
    const previous = this.hovered
    this.hovered = target
    this.updateModelRenderColor(target, previous)
    this.events.hoverEntity.dispatch(target)
  }

  /**
   * The previous entity is restored at once, while the new one waits for the timer. Without a
   * colour neither happens, though listeners still hear of the new target.
   */
  updateModelRenderColor(target?: DbEntity, previous?: DbEntity, color = this.setting.modelHighlightColor): void {
    if (!color) return
    const { drawing } = this.drawingView
    // Selected entities are left alone, so hovering doesn't replace the look of the selection;
    // destroyed ones can't be recoloured.
    const plain = (entity?: DbEntity): entity is DbEntity =>
      entity !== undefined && !entity.isDestroyed() && !drawing.selectSet.has(entity)
    if (plain(previous) && previous.display) drawing.events.onResetSelect.dispatch([previous])
    clearTimeout(this.timer)
    this.timer = setTimeout(() => {
      // Checked when the timer fires, because the target may have been selected or destroyed
      // during the delay.
      if (plain(target)) this.drawingView.onSetModelRenderColor(target, color)
    }, HOVER_DELAY)
  }

  /**
   * Hovering passes false and searches the small pick box around the pointer; by default the
   * search accepts a border around entities as well.
   */
  getTargetEntity(pos: Point, withBorder = true): DbEntity | undefined {
    const view = this.drawingView
    const select = view.getSelectUtil()
    const transform = view.getTransformInActiveViewport()
    let target: WithChildren | undefined
    if (withBorder) {
      // Turns pixels into drawing units, so the border feels equally wide at every zoom: 5 pixels
      // at scale 2 are 2.5 units.
      const width = this.borderWidth / scaleOf(transform)
      target = select.getEntityWithBorder(pos, { width, scale: this.setting.scaleModelBoundingBox })
    } else {
      const hit = rectToBbox(view.getSelectRect(pos, transform))
      if (view.drawing.searchEntities(hit).length > this.MAX_ENTITIES_LENGTH) return undefined
      // An entity that can't tell its number of children counts as having none.
      const tooLarge = (entity: WithChildren) => (entity.getChildrenSize?.() ?? 0) > this.MAX_CHILD_ENTITIES_LENGTH
      target = select.setFetchEntitiesMode('filtered').getEntityByPos(pos, transform, [], [], tooLarge)
    }
    // Only an explicit false rejects the target; an entity without this method gives undefined and
    // is kept.
    if (target?.isIntersectedWithForHover?.(pos) === false) return undefined
    return target
  }

  handleSelectedBorder(): void {
    // Comes before the checks, so that a selection that no longer qualifies also loses its old
    // border.
    this.clearHoverBorder()
    const { modelBorderColor: color, showBorderWithSelectedEntities, showBorderEntitiesLimit } = this.setting
    const selected = this.drawingView.drawing.selectSet.data
    if (!color || !showBorderWithSelectedEntities || !selected.length || selected.length > showBorderEntitiesLimit)
      return
    const margin = this.borderWidth / scaleOf(this.drawingView.getTransformInActiveViewport())
    this.updateSelectedEntitiesBorder(selected, margin, color)
  }

  private updateSelectedEntitiesBorder(selected: DbEntity[], margin: number, color: string): void {
    const box = expandBbox(mergeBboxArray(selected.map((e) => e.bbox())), margin)
    // The first corner is repeated at the end to close the outline.
    const corners = [
      { x: box.minX, y: box.minY },
      { x: box.maxX, y: box.minY },
      { x: box.maxX, y: box.maxY },
      { x: box.minX, y: box.maxY },
      { x: box.minX, y: box.minY },
    ]
    const { canvas, scene } = this.drawingView
    const border = canvas.renderer.drawPoints(corners, { color })
    scene.previewContainer.addGeometryToCache(border)
    scene.previewContainer.pushCacheToContainer()
    this.borderId = border.id
  }

  clearHoverBorder(): void {
    // Removes just this one geometry, as the preview container belongs to the scene and can hold
    // others.
    if (this.borderId !== undefined) this.drawingView.scene.previewContainer.removeGeometry(this.borderId)
    this.borderId = undefined
  }

  /**
   * Keeps a pending timer or frame from reaching into the view after it is gone; the view calls
   * this before it disposes of its canvas.
   */
  dispose(): void {
    clearTimeout(this.timer)
    if (this.frame !== undefined) cancelAnimationFrame(this.frame)
  }
}
