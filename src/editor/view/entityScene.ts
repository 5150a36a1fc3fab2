import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { EventManager } from '#common/events.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing, LayoutLike } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { DbIcon } from '#database/core/objects/icon.ts'
import type { RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import {
  type CanvasLayer,
  type DrawingCanvas,
  type GeometryId,
  type GpuContainer,
  RenderLevel,
} from '#render/canvas.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { SelectionAssistants } from './assistants.ts'
import { DrawTimes, drawDebugText } from './debug.ts'
import { ViewGrid } from './grid.ts'
import { RenderJob } from './renderJob.ts'
import { LevelOfDetail } from './levelOfDetail.ts'

export const changeRenderObjToArr = <T>(value: T | T[]): T[] => (Array.isArray(value) ? value : [value])

const precisionLevels: [below: number, level: PrecisionLevel][] = [
  [200, PrecisionLevel.high],
  [1000, PrecisionLevel.middle],
  [10_000, PrecisionLevel.lower],
  [100_000, PrecisionLevel.veryLow],
]

/** How finely curves are cut into segments: the more there are, the coarser. */
export function getRenderPrecisionLevel(entityCount: number): PrecisionLevel {
  return precisionLevels.find(([below]) => entityCount < below)?.[1] ?? PrecisionLevel.superLow
}

type Definition = DbEntity & { getUseSelfBlocks?(): DbEntity[] }

/** Where something is drawn: the model and the sheet have scales of their own. */
export type Space = 'model' | 'sheet'
type ReadOptions = (space: Space) => Omit<RenderOptions, 'precisionLevel'>
interface Look {
  color?: string
  opacity?: number
}

/** So many entities tell where a drawing has how much. */
const SAMPLE = 1000

function placesOf(entities: readonly DbEntity[]): Point[] {
  const places: Point[] = []
  const step = Math.max(1, Math.floor(entities.length / SAMPLE))
  for (let i = 0; i < entities.length; i += step) {
    if (!entities[i].display) continue
    const { minX, minY, maxX, maxY } = entities[i].bbox()
    const place = { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
    if (Number.isFinite(place.x) && Number.isFinite(place.y)) places.push(place)
  }
  return places
}

/** More than this are shown slice by slice, so that the page goes on answering. */
const AT_ONCE = 300
/** Milliseconds of drawing them at a time, and so many between two looks at the clock. */
const LATE_SLICE = 30
const LATE_STEP = 16

/** Which entities are on the canvas, and where: each container holds one kind that changes in its own rhythm. */
export class EntityScene {
  /** Stored entities of the model: the picture that is kept between frames. Sheets show it through their viewports. */
  readonly modelContainer: GpuContainer
  /** Those of the sheet that is shown. */
  readonly sheetContainer: GpuContainer
  /** The entities of a block that is edited in place, over all that is dimmed meanwhile. */
  readonly editedContainer: GpuContainer
  /** What a command shows while it runs. */
  readonly previewContainer: GpuContainer
  readonly tempContainer: GpuContainer
  /** Grips, snap marks and coordinate systems. */
  readonly iconContainer: GpuContainer
  readonly grid: ViewGrid
  private readonly containers: GpuContainer[]
  /** The sheet whose entities are drawn. */
  private sheet?: LayoutLike
  private isModelDrawn = false
  /** Colours and transparency that entities have for the moment. */
  private readonly looks = new Map<DbEntity, Look>()
  readonly levelOfDetail: LevelOfDetail
  private job?: RenderJob<DbEntity>
  /** What has changed in such numbers that it comes slice by slice. */
  private late?: { entities: DbEntity[]; next: number; startedAt: number; pushing: number }
  private times?: DrawTimes
  private failed = false
  private moving?: { entities: DbEntity[]; ids: GeometryId[] }
  /** Entities whose size was worked out for the scale at which they were drawn. */
  readonly screenSized = new Set<DbEntity>()
  /** What commands show, and nobody says goodbye to by itself. */
  private readonly previewed = new Map<GpuContainer, Set<DbEntity>>()
  /** Entities that were drawn while a command was changing them. */
  private readonly drawnEarly = new Set<DbEntity>()
  readonly assistants: SelectionAssistants
  debug = false
  /** At which scale the picture was drawn that a drawing brings along. */
  keptScale = 0
  readonly renderCompleted = new EventManager()
  /** The share of a full redraw that is on the screen. */
  readonly renderProgress = new EventManager<[share: number]>()
  /** An off-screen view loads a drawing only to compare it. */
  inPreview = false

  constructor(
    private readonly canvas: DrawingCanvas,
    private readonly drawing: DbDrawing,
    private readonly readOptions: ReadOptions,
  ) {
    const { renderer, stage } = canvas
    const [grid, model, sheet, edited] = stage.batchCreateContainer(4)
    const [preview, temp, icons] = stage.batchCreateContainer(3, RenderLevel.top)
    this.grid = new ViewGrid(grid, renderer)
    this.modelContainer = model
    this.sheetContainer = sheet
    this.editedContainer = edited
    this.previewContainer = preview
    this.tempContainer = temp
    this.iconContainer = icons
    this.containers = [model, sheet, edited, preview, temp]
    this.assistants = new SelectionAssistants(drawing, this)
    this.levelOfDetail = new LevelOfDetail({
      draw: (entity) => this.drawAnew(entity),
      replace: (drawn) => this.replaceGeometries(drawn),
    })
  }

  /** Everything but the sheet. */
  get modelLayers(): CanvasLayer[] {
    return [{ containers: [this.getGridParentContainer(), ...this.modelContainers, ...this.workContainers] }]
  }
  get modelContainers(): GpuContainer[] {
    return this.isSheetEdited ? [this.modelContainer] : [this.modelContainer, this.editedContainer]
  }
  /** Whether a block is edited in place that is inserted on a sheet. */
  get isSheetEdited(): boolean {
    const { space } = this.drawing.blockEditing
    return space !== undefined && space !== this.drawing
  }
  /** Shows everything but the block that is edited in place paler; with 0 as it is. */
  dim(share: number): void {
    for (const container of [this.modelContainer, this.sheetContainer]) container.fade = share
  }
  /** What a command shows, and marks. */
  get workContainers(): GpuContainer[] {
    return [this.previewContainer, this.tempContainer, this.iconContainer]
  }
  getGridParentContainer(): GpuContainer {
    return this.grid.container
  }

  /** The stored entities of the space in which the user works. */
  get container(): GpuContainer {
    return this.isInModel ? this.modelContainer : this.sheetContainer
  }

  get isRendering(): boolean {
    return this.isRedrawing || this.late !== undefined
  }
  /** Whether everything is drawn anew. */
  get isRedrawing(): boolean {
    return this.job !== undefined
  }
  /** When the work began that is under way. */
  get renderingSince(): number {
    return (this.job ?? this.late)?.startedAt ?? 0
  }
  /** Milliseconds that it will probably take still. */
  get renderingRest(): number {
    const { job, late } = this
    if (job || !late) return job?.rest ?? 0
    return ((performance.now() - late.startedAt) * (late.entities.length - late.next)) / Math.max(1, late.next)
  }
  /** What has been drawn so far of a full redraw is on the screen. */
  tellProgress(): void {
    if (this.job) this.renderProgress.dispatch(this.job.share)
  }

  getRenderOption(space: Space = 'model'): RenderOptions {
    return { ...this.readOptions(space), precisionLevel: getRenderPrecisionLevel(this.drawing.entities().length) }
  }
  /** One record for each space, made when it is first wanted. */
  private renderOptions(): (target: GpuContainer) => RenderOptions {
    const known: Partial<Record<Space, RenderOptions>> = {}
    return (target) => {
      const space = this.spaceIn(target)
      known[space] ??= this.levelOfDetail.watch(this.getRenderOption(space))
      return known[space]
    }
  }
  private spaceIn(target: GpuContainer): Space {
    return this.modelContainers.includes(target) || (target !== this.sheetContainer && this.isInModel)
      ? 'model'
      : 'sheet'
  }
  /** Whether the user works in the model, directly or through a viewport. */
  private get isInModel(): boolean {
    return !this.drawing.activeLayout || this.drawing.isActiveViewPort
  }

  // ----- where an entity is shown -----

  /** None for an entity of a sheet that isn't shown. */
  getParentContainer(entity: DbEntity): GpuContainer | undefined {
    const parentId = entity.attrs.parent_id
    if (parentId?.startsWith('3:') && parentId !== this.drawing.id) {
      const [reference] = (entity.parent as Definition | undefined)?.getUseSelfBlocks?.() ?? []
      if (reference) return this.getParentContainer(reference)
    }
    if (entity.status !== 'normal') return entity.status === 'custom' ? this.tempContainer : this.previewContainer
    if (this.drawing.isEntityInEditingBlock(entity)) return this.editedContainer
    if (!parentId || parentId === this.drawing.id) return this.modelContainer
    const owner = this.drawing.getEntityParent(entity)
    if (owner === this.drawing) return this.modelContainer
    return owner === this.sheet ? this.sheetContainer : undefined
  }

  /** An entity may have changed its status since it was drawn. */
  private findContainer(entity: DbEntity): GpuContainer | undefined {
    const expected = this.getParentContainer(entity)
    if (expected && this.getModelsGeos(expected, entity).length) return expected
    return this.containers.find((c) => this.getModelsGeos(c, entity).length)
  }

  getModelsGeos(container: GpuContainer, entity: DbEntity): GeometryId[] {
    if (container.hasGeometry(entity.geoId)) return [entity.geoId as GeometryId]
    return entity.extractGeoIds ? [...entity.extractGeoIds].filter((id) => container.hasGeometry(id)) : []
  }

  // ----- drawing -----

  drawEntity(entity: DbEntity, options = this.getRenderOption()): RenderGeometry {
    const { renderer } = this.canvas
    const drawn = entity.draw(renderer, options)
    const label = this.debug && drawDebugText(entity, renderer, options)
    return label ? renderer.drawSubGeometries([drawn, label]) : drawn
  }

  /** Draws the entity and queues it in its container; hidden ones stay away until they are shown again. */
  private createGeometry(entity: DbEntity, container: GpuContainer, options: RenderOptions): void {
    if (!entity.display || entity.isDestroyed()) return
    const start = this.times && performance.now()
    this.levelOfDetail.asked = false
    let geometry: RenderGeometry
    try {
      geometry = this.drawEntity(entity, options)
    } catch (error) {
      // One broken record must not hide the rest of the drawing.
      console.error(`${entity.typeName} ${entity.selId} could not be drawn`, error)
      this.failed = true
      return
    }
    if (start !== undefined) this.times?.add(entity.typeName, performance.now() - start)
    this.place(entity, geometry, container)
    if (entity.status !== 'normal') {
      const shown = this.previewed.get(container) ?? new Set()
      this.previewed.set(container, shown.add(entity))
    }
    if (entity.drawScale !== undefined) this.screenSized.add(entity)
    if (this.levelOfDetail.asked) this.levelOfDetail.drawn(entity, options.scale)
  }

  private place(entity: DbEntity, geometry: RenderGeometry, container: GpuContainer): void {
    entity.geoId = geometry.id
    if (entity.isChanged) this.drawnEarly.add(entity)
    else if (this.drawnEarly.size) this.drawnEarly.delete(entity)
    const { order } = entity
    container.addGeometryToCache(geometry, order === Number.MAX_VALUE ? undefined : order)
  }

  /** What was drawn before it had a number lies above everything, also above what comes later. */
  sortIn(objects: readonly DbObject[]): void {
    const byContainer = new Map<GpuContainer, [GeometryId, number][]>()
    for (const entity of objects) {
      if (!(entity instanceof DbEntity) || entity.geoId === undefined) continue
      const container = this.getParentContainer(entity)
      if (!container?.hasGeometry(entity.geoId)) continue
      const place: [GeometryId, number] = [entity.geoId as GeometryId, entity.order]
      const list = byContainer.get(container)
      if (list) list.push(place)
      else byContainer.set(container, [place])
    }
    for (const [container, orders] of byContainer) container.setGeometryOrders(orders)
  }

  /** What shows the entity. It is drawn when there is nothing yet, and seen once its container is pushed. */
  createEntityGeometryIfNotExists(
    entity: DbEntity,
    container = this.getParentContainer(entity),
  ): RenderGeometry | undefined {
    if (container && !container.hasGeometry(entity.geoId))
      this.createGeometry(entity, container, this.renderOptions()(container))
    return container?.getGeometry(entity.geoId)
  }

  onAddEntity(added: DbEntity | DbEntity[]): void {
    this.show(changeRenderObjToArr(added))
  }

  /** With an offset when the entities were only moved by so much. */
  onUpdateEntity(updated: DbEntity | DbEntity[], container?: GpuContainer, offset?: Point): void {
    const { selectSet } = this.drawing
    if (!container && !Array.isArray(updated) && this.redrawPreview(updated)) return
    const entities = changeRenderObjToArr(updated)
    const anew = offset ? this.move(entities, offset) : entities
    if (anew.length) {
      this.onDestroyEntity(anew, container)
      this.show(anew, container)
    }
    const selected = entities.filter((e) => selectSet.has(e))
    for (const entity of selected)
      if (this.looks.get(entity)?.color !== DEFAULT_COLOR.selectColor || selectSet.hasGripPoint(entity))
        selectSet.rerender(entity)
    if (selected.length) this.assistants.refresh(selected)
  }

  /** What a command shows changes at every move of the pointer, and nothing else depends on it. */
  private redrawPreview(entity: DbEntity): boolean {
    if (entity.status === 'normal' || this.drawing.selectSet.has(entity)) return false
    const target = this.getParentContainer(entity)
    const { geoId } = entity
    if (geoId === undefined || !target?.hasGeometry(geoId)) return false
    target.removeGeometries([geoId])
    entity.geoId = undefined
    this.forgetDrawn(entity)
    this.createGeometry(entity, target, this.levelOfDetail.watch(this.getRenderOption(this.spaceIn(target))))
    target.pushCacheToContainer()
    return true
  }

  private forgetDrawn(entity: DbEntity): void {
    if (entity.status !== 'normal') for (const shown of this.previewed.values()) shown.delete(entity)
    this.screenSized.delete(entity)
    this.looks.delete(entity)
    this.levelOfDetail.forget(entity)
  }

  /** Moves what is on the screen. Answers the entities that have to be drawn anew. */
  private move(entities: readonly DbEntity[], offset: Point): DbEntity[] {
    const anew: DbEntity[] = []
    const byContainer = new Map<GpuContainer, DbEntity[]>()
    for (const entity of entities) {
      const container = this.getParentContainer(entity)
      if (!container || !this.isFresh(entity, container)) {
        anew.push(entity)
        continue
      }
      const list = byContainer.get(container)
      if (list) list.push(entity)
      else byContainer.set(container, [entity])
    }
    for (const [container, list] of byContainer) {
      const ids = list.map((entity) => entity.geoId as GeometryId)
      const left = new Set(container.moveGeometries(ids, offset))
      for (const entity of list)
        if (left.has(entity.geoId as GeometryId)) anew.push(entity)
        else this.forgetLook(entity)
    }
    return anew
  }

  /** Whether the container shows the entity as it was before its last step. */
  private isFresh(entity: DbEntity, container: GpuContainer): boolean {
    return (
      !this.debug &&
      container.hasGeometry(entity.geoId) &&
      !this.screenSized.has(entity) &&
      !this.drawnEarly.has(entity)
    )
  }

  /** As if it had been drawn anew, but what is selected stays marked. */
  private forgetLook(entity: DbEntity): void {
    const look = this.looks.get(entity)
    if (!look) return
    const isMarked = look.color === DEFAULT_COLOR.selectColor && look.opacity === undefined
    if (isMarked && this.drawing.selectSet.has(entity)) return
    this.forGeometries(entity, (container, id) => {
      container.initGeometry(id)
      container.setGeometryVisible(id, true)
    })
    this.looks.delete(entity)
  }

  private show(entities: DbEntity[], container?: GpuContainer): void {
    // Beside what still comes they may show something of it, or look for it.
    const isLong = entities.length > AT_ONCE || this.late !== undefined || this.drawing.dataStore.isBehind
    if (isLong && entities[0]?.status === 'normal' && !container && !this.inPreview) this.showInSlices(entities)
    else this.showNow(entities, container)
  }

  private showInSlices(entities: readonly DbEntity[]): void {
    const { late } = this
    // The few may have been on the screen already.
    if (late && entities.length <= AT_ONCE) late.entities.splice(late.next, 0, ...entities)
    else if (late) for (const entity of entities) late.entities.push(entity)
    else this.late = { entities: [...entities], next: 0, startedAt: performance.now(), pushing: 0 }
  }

  private showLate(): void {
    const { late } = this
    const start = performance.now()
    // Some show what lies beside them: nobody should have all measured at once for the first of them.
    if (!late || !this.drawing.dataStore.measure(LATE_SLICE)) return
    const { entities } = late
    // What was drawn is sorted in among all others, which takes its time also when it is little.
    const end = start + Math.max(LATE_SLICE, late.pushing / 2)
    const from = late.next
    const optionsOf = this.renderOptions()
    const touched = new Set<GpuContainer>()
    do {
      const next = Math.min(late.next + LATE_STEP, entities.length)
      while (late.next < next) this.draw(entities[late.next++], optionsOf, touched)
    } while (late.next < entities.length && performance.now() < end)
    const drawn = performance.now()
    for (const one of touched) one.pushCacheToContainer()
    late.pushing = performance.now() - drawn
    if (this.looks.size) for (let i = from; i < late.next; i++) this.lookAgain(entities[i])
    if (late.next === entities.length) this.late = undefined
  }

  private showNow(entities: readonly DbEntity[], container?: GpuContainer): void {
    const optionsOf = this.renderOptions()
    const touched = new Set<GpuContainer>()
    for (const entity of entities) this.draw(entity, optionsOf, touched, container)
    for (const one of touched) one.pushCacheToContainer()
  }

  private draw(
    entity: DbEntity,
    optionsOf: (target: GpuContainer) => RenderOptions,
    touched: Set<GpuContainer>,
    target = this.getParentContainer(entity),
  ): void {
    if (!target || target.hasGeometry(entity.geoId)) return
    this.createGeometry(entity, target, optionsOf(target))
    touched.add(target)
  }

  /** One call for each container, however many entities go. */
  onDestroyEntity(gone: DbEntity | DbEntity[], container?: GpuContainer): void {
    const byContainer = new Map<GpuContainer, GeometryId[]>()
    for (const entity of changeRenderObjToArr(gone)) {
      if (entity.typeName === ObjectNameEnum.Extract) this.canvas.renderer.destroyExtract(entity.selId)
      const target = container ?? this.findContainer(entity)
      if (!target) continue
      const ids = this.getModelsGeos(target, entity)
      const list = byContainer.get(target)
      if (list) list.push(...ids)
      else byContainer.set(target, ids)
      if (ids.length) entity.geoId = undefined
      this.forgetDrawn(entity)
    }
    for (const [target, ids] of byContainer) if (ids.length) target.removeGeometries(ids)
  }

  private spaceOf(entity: DbEntity): Space {
    return this.sheet && this.drawing.getEntityParent(entity) === this.sheet ? 'sheet' : 'model'
  }
  /** Pixels per unit at which the entity would be drawn now. */
  scaleFor(entity: DbEntity): number {
    return this.readOptions(this.spaceOf(entity)).scale
  }

  private drawAnew(entity: DbEntity): RenderGeometry {
    const options = this.getRenderOption(this.spaceOf(entity))
    const geometry = this.drawEntity(entity, this.levelOfDetail.watch(options))
    if (this.levelOfDetail.asked) this.levelOfDetail.drawn(entity, options.scale)
    return geometry
  }

  /** New geometries of entities that stay as they are and look as they did. */
  private replaceGeometries(drawn: Map<DbEntity, RenderGeometry>): void {
    const touched = new Set<GpuContainer>()
    this.moving = undefined
    for (const [entity, geometry] of drawn) {
      const target = this.findContainer(entity)
      if (!target) continue
      target.removeGeometries(this.getModelsGeos(target, entity))
      this.place(entity, geometry, target)
      touched.add(target)
    }
    for (const one of touched) one.pushCacheToContainer()
    for (const entity of drawn.keys()) this.lookAgain(entity)
  }

  /** It was drawn anew, and looks as it did. */
  private lookAgain(entity: DbEntity): void {
    const { color, opacity } = this.looks.get(entity) ?? {}
    if (color !== undefined) this.setColor(entity, color)
    if (opacity !== undefined) this.setOpacity(entity, opacity)
  }

  // ----- the whole drawing -----

  /** Starts drawing everything anew; the frames that follow go on with it. */
  onRerenderEntity(entities: DbEntity[]): void {
    const { drawing } = this
    const { activeLayout } = drawing
    // Turning to another sheet changes nothing of the model that it shows.
    const isSwitch = activeLayout !== undefined && activeLayout !== this.sheet && this.isModelDrawn
    const list = activeLayout && !isSwitch ? [...drawing.entities(), ...entities] : entities
    const kept = isSwitch ? undefined : drawing.cacheGeoIdMap
    this.sheet = activeLayout
    this.sheetContainer.clear()
    if (!isSwitch) {
      if (!kept) for (const container of this.modelContainers) container.clear()
      this.isModelDrawn = true
      this.screenSized.clear()
      this.looks.clear()
      this.levelOfDetail.reset(kept ? this.keptScale : this.getRenderOption().scale)
    }
    const optionsOf = this.renderOptions()
    const touched = new Set<GpuContainer>()
    this.failed = false
    this.times = this.debug ? new DrawTimes() : undefined
    this.job = new RenderJob(
      list,
      (entity) => {
        const target = this.getParentContainer(entity)
        if (!target || target.hasGeometry(entity.geoId) || (kept?.size && this.adopt(entity, target, kept))) return
        this.createGeometry(entity, target, optionsOf(target))
        touched.add(target)
      },
      (share, before) => {
        const start = performance.now()
        for (const one of touched) {
          one.prospect = { before, share, places: () => placesOf(list) }
          one.pushCacheToContainer()
          one.prospect = undefined
        }
        touched.clear()
        this.times?.pushed(performance.now() - start)
      },
    )
    if (!this.inPreview) this.progressiveRender()
  }

  /** The picture that the drawing brought along shows the entity already. */
  private adopt(entity: DbEntity, target: GpuContainer, kept: Map<string, GeometryId>): boolean {
    const id = entity.display ? kept.get(entity.id ?? '') : undefined
    if (target !== this.modelContainer || !target.hasGeometry(id)) return false
    entity.geoId = id
    // Nearly all others come after the last of them, and needn't be looked for.
    kept.delete(entity.id ?? '')
    return true
  }

  /** Draws the next slice. */
  progressiveRender(): void {
    const { job } = this
    if (!job) this.showLate()
    if (!job || this.inPreview) return
    if (job.run()) return
    if (this.job === job) this.job = undefined
    this.times?.markRenderPerformance()
    this.times = undefined
    if (this.failed) this.drawing.events.drawingRenderError.dispatch()
    this.drawing.events.onStopRender.dispatch()
    this.renderCompleted.dispatch()
  }

  clearPreview(kind: 'preview' | 'temp'): void {
    const container = kind === 'temp' ? this.tempContainer : this.previewContainer
    container.clear()
    for (const entity of this.previewed.get(container) ?? []) {
      // It may have become part of the drawing.
      if (entity.status === 'normal') continue
      this.forgetDrawn(entity)
      this.drawnEarly.delete(entity)
    }
    this.previewed.delete(container)
    if (kind === 'preview') this.assistants.showAgain()
  }

  renderOtherDrawingEntities(entities: DbEntity[], transform?: MatrixRecord, temp = false, color?: string): void {
    const target = temp ? this.tempContainer : this.previewContainer
    const options = this.getRenderOption()
    const { renderer } = this.canvas
    const identity = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }
    const geometries = entities.map((entity) => {
      const drawn = entity.draw(renderer, options)
      return transform ? renderer.useGeometry(drawn, transform, identity) : drawn
    })
    for (const geometry of geometries) target.addGeometryToCache(geometry)
    target.pushCacheToContainer()
    if (color) for (const { id } of geometries) target.setGeometryColor(id, color)
  }

  // ----- how entities look for the moment -----

  private forGeometries(entities: DbEntity | DbEntity[], run: (container: GpuContainer, id: GeometryId) => void): void {
    for (const entity of changeRenderObjToArr(entities)) {
      const container = this.findContainer(entity)
      if (container) for (const id of this.getModelsGeos(container, entity)) run(container, id)
    }
  }

  private note(entities: DbEntity | DbEntity[], look: Look): void {
    for (const entity of changeRenderObjToArr(entities)) this.looks.set(entity, { ...this.looks.get(entity), ...look })
  }

  setColor(entities: DbEntity | DbEntity[], color: string): void {
    this.note(entities, { color })
    this.forGeometries(entities, (container, id) => container.setGeometryColor(id, color))
  }

  showSelected(entities: DbEntity | DbEntity[]): void {
    this.setColor(entities, DEFAULT_COLOR.selectColor)
  }

  restore(entities: DbEntity | DbEntity[]): void {
    for (const entity of changeRenderObjToArr(entities)) this.looks.delete(entity)
    this.forGeometries(entities, (container, id) => container.initGeometry(id))
  }

  onGeometryTransformColorChanged(entity: DbEntity): void {
    const { backgroundColor } = this.canvas
    this.forGeometries(entity, (container, id) => container.adaptiveBackgroundColor(id, backgroundColor))
  }

  setOpacity(entities: DbEntity | DbEntity[], opacity: number): void {
    this.note(entities, { opacity: opacity > 0 ? opacity : undefined })
    this.forGeometries(entities, (container, id) => {
      // Fully hidden is not the same as transparent: what lies behind must show.
      container.setGeometryVisible(id, opacity < 100)
      if (opacity > 0 && opacity < 100) container.setGeometryOpacity(id, opacity)
    })
  }

  showTransformed(entities: DbEntity[], matrix: MatrixRecord | null): void {
    if (!matrix || !entities.length) {
      this.moving = undefined
      this.canvas.showTransformed(this.container)
      return
    }
    // Every move of the pointer comes with the same list, which may be long.
    if (this.moving?.entities !== entities)
      this.moving = { entities, ids: entities.flatMap((entity) => this.getModelsGeos(this.container, entity)) }
    this.canvas.showTransformed(this.container, this.moving.ids, matrix)
  }

  addIcons(icons: DbIcon[]): void {
    for (const icon of icons) this.iconContainer.addIcon(icon, this.canvas.renderer.drawIconGeometry(icon))
  }

  /** The snap mark follows the pointer. It isn't shown yet when one like it stood where it was. */
  moveIcon(icon: DbIcon, to: Point): void {
    this.iconContainer.moveIcon(icon, to)
    if (icon.meshId === undefined) this.addIcons([icon])
  }

  /** Shows a mark in another colour, or in its own again. */
  onUpdateIcon({ meshId }: DbIcon, { color, reset }: { color?: string; reset?: boolean }): void {
    if (meshId === undefined) return
    if (color) this.iconContainer.setMeshContainerColor(meshId, color, 0)
    if (reset) this.iconContainer.initMeshContainerColor(meshId)
  }

  removeIcons(icons: DbIcon[]): void {
    for (const icon of icons) this.iconContainer.removeIcon(icon)
  }
}
