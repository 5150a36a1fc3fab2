import { EventManager } from '#common/events.ts'
import { getTypeCode } from '#common/ids.ts'
import { equal } from '#common/objects.ts'
import { getTypeName, ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { nextFrame, nextTurn } from '#common/slices.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'
import { bboxContain, bboxToRect, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { GeometryId } from '#render/canvas.ts'
import { drawingKeys, SystemSetting } from '../../settings/systemSetting.ts'
import type { GpuDrawingView } from '../../view/gpuDrawingView.ts'
import { type LocalViewport, LocalViewports } from '../../view/localViewports.ts'

/** Drawings with fewer records are there so soon that showing a part of them first would only hold them up. */
const MIN_RECORDS = 30_000
/** Milliseconds of drawing at a time. */
const SLICE = 40
/** Each new part draws the whole picture again, so the next one waits until there are as many times more records. */
const GROWTH = 10
/** Milliseconds between two pauses for the browser. */
const PAUSE = 16

/** These need nothing but their own record, a layer and a line type. */
const plain = new Set<string | undefined>([
  ObjectNameEnum.Line,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.Rect,
  ObjectNameEnum.Polygon,
])

const isHidden = () => globalThis.document?.visibilityState === 'hidden'

interface OpeningEditor {
  readonly drawing: DbDrawing
  readonly drawingView: GpuDrawingView
  readonly systemSetting: SystemSetting
  readonly destroyed: boolean
  readMatrix(view: LocalViewport): void
}

/**
 * Draws what it can of a drawing whose records are still coming in. It builds the entities in a drawing of its own;
 * what looks the same in the finished one stays on the canvas.
 */
export class FirstPicture {
  private sketch?: DbDrawing
  private readonly drawn = new Map<DbEntity, GeometryId>()
  private next = 0
  private options?: RenderOptions
  private readonly boxes: Bbox[] = []
  private drawnAt = 0
  private isShowing = false
  private pausedAt = 0
  private readonly last?: LocalViewport
  private readonly isWanted: boolean

  constructor(
    private readonly editor: OpeningEditor,
    drawingId: string,
    /** Runs when there is something to see. */
    private readonly shown: () => void,
    private readonly least = MIN_RECORDS,
  ) {
    const local = new LocalViewports(drawingId)
    this.last = local.currentViewport()
    // Sheets show the model in their own ways, and hidden pages show nothing.
    this.isWanted = !local.activeId && !isHidden()
  }

  /** For the stream of records, which makes room for the browser as long as a part isn't on the screen yet. */
  async take(records: readonly ObjectAttrs[]): Promise<void> {
    if (records.length < this.least) return
    const now = performance.now()
    if (this.isShowing && !isHidden()) {
      if (now - this.pausedAt < PAUSE) return
      await nextTurn()
      this.pausedAt = performance.now()
    } else if (this.isWanted && !this.editor.destroyed && records.length >= GROWTH * this.drawnAt) {
      this.drawnAt = records.length
      await this.drawNext(records, now)
    }
  }

  /** Drawing, filling the meshes and taking the cover away each get a task of their own. */
  private async drawNext(records: readonly ObjectAttrs[], now: number): Promise<void> {
    const { drawingView: view } = this.editor
    const { scene } = view
    const before = this.drawn.size
    this.options = scene.levelOfDetail.watch(scene.getRenderOption())
    while (this.next < records.length && performance.now() - now < SLICE) this.read(records[this.next++])
    if (this.drawn.size === before) return
    await nextTurn()
    if (this.editor.destroyed) return
    this.look(before === 0)
    view.changed(() => scene.modelContainer.pushCacheToContainer())
    if (!before) {
      await nextTurn()
      this.shown()
    }
    this.isShowing = true
    // The first frame draws it, and it is on the screen with the second.
    void nextFrame()
      .then(nextFrame)
      .then(() => {
        this.isShowing = false
      })
  }

  private read(record: ObjectAttrs): void {
    const code = getTypeCode(record.id)
    if (code === TypeEnum.drawing) this.begin(record)
    const { sketch } = this
    // Records with a client identifier, or in the short form of old drawings, are still rewritten.
    if (!sketch || record.cid !== undefined || record.byteMessage) return
    if (code === TypeEnum.layer) sketch.mergeLayers([record as LayerAttrs])
    else if (code === TypeEnum.lineType) sketch.loadLineTypes(record)
    else if (record.parent_id === sketch.id && sketch.layerMap.has(record.layerId)) this.draw(record, getTypeName(code))
  }

  private begin(record: ObjectAttrs): void {
    const { drawing, systemSetting } = this.editor
    const { classes, lineTypes } = drawing.options
    const sketch = new DbDrawing({ id: record.id, systemVariable: record.systemVariable }, null, { classes, lineTypes })
    const host = { drawing: sketch, events: { systemSettingChanged: new EventManager<[any]>() } }
    new SystemSetting(host, systemSetting._customDefaultBasicSystemSetting).mount(sketch)
    this.sketch = sketch
  }

  private draw(record: ObjectAttrs, typeName?: string): void {
    const { sketch, options } = this
    if (!typeName || !plain.has(typeName) || !sketch || !options) return
    const { scene } = this.editor.drawingView
    try {
      const entity = sketch.dataStore.createNormalObject(typeName, record) as DbEntity
      if (!entity.display) return
      scene.levelOfDetail.asked = false
      const geometry = scene.drawEntity(entity, options)
      // Curves are cut for the scale of the finished picture, which nobody knows yet.
      if (scene.levelOfDetail.asked) return
      this.boxes.push(entity.bbox())
      scene.modelContainer.addGeometryToCache(geometry, entity.order)
      this.drawn.set(entity, geometry.id)
    } catch {
      // It is reported when the drawing is there.
    }
  }

  /** The last view, or everything that is there so far. */
  private look(isFirst: boolean): void {
    const { editor, boxes, last } = this
    const { drawingView: view } = editor
    if (last?.matrix) {
      if (isFirst) editor.readMatrix(last)
      return
    }
    const box = mergeBboxArray(boxes.splice(0))
    boxes.push(box)
    if (isFirst || !bboxContain(view.viewBbox, box)) view.zoomByModelRect(bboxToRect(box))
  }

  /** The drawing is there. Whatever looks different in it is drawn anew. */
  settle(): void {
    const { sketch, drawn } = this
    const { drawing, drawingView: view } = this.editor
    if (!drawn.size || !sketch) return
    const isSame = drawingKeys.every((key) => sketch.systemVariable[key] === drawing.systemVariable[key])
    const kept = new Map<string, GeometryId>()
    const others: GeometryId[] = []
    for (const [{ id = '', attrs, order }, geometry] of drawn) {
      const entity = drawing.getObject(id)
      const isKept =
        isSame &&
        entity instanceof DbEntity &&
        (entity.attrs === attrs || equal(entity.attrs, attrs)) &&
        entity.order === order
      if (isKept) kept.set(id, geometry)
      else others.push(geometry)
    }
    view.scene.modelContainer.removeGeometries(others)
    drawing.cacheGeoIdMap = kept
  }

  clear(): void {
    if (this.drawn.size) this.editor.drawingView.changed(() => this.editor.drawingView.scene.modelContainer.clear())
  }
}
