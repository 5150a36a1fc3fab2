import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { type CanvasSize, scaleOf, visibleBox } from './camera.ts'
import type { SeenRegion, LevelOfDetail } from './levelOfDetail.ts'
import type { SheetViewports } from './sheetViewports.ts'

/** Milliseconds of standing still after which curves are made smooth, and how long a frame may spend on it. */
const REST_TIME = 150
const SHARPEN_TIME = 8

/** Rows and columns in which a region is searched: each search is short, however much there is to see. */
const PARTS = 8

/** What lies in a region, searched for as it is asked for. What reaches into several parts comes several times. */
function* piecemeal(drawing: DbDrawing, { minX, minY, maxX, maxY }: Bbox): Generator<DbEntity> {
  const width = (maxX - minX) / PARTS
  const height = (maxY - minY) / PARTS
  for (let part = 0; part < PARTS * PARTS; part++) {
    const x = minX + width * (part % PARTS)
    const y = minY + height * Math.floor(part / PARTS)
    yield* drawing.searchEntities({ minX: x, minY: y, maxX: x + width, maxY: y + height })
  }
}

interface MovingView {
  readonly drawing: DbDrawing
  readonly canvasSize: CanvasSize
  readonly viewBbox: Bbox
  readonly sheet: SheetViewports
  readonly scene: { readonly levelOfDetail: LevelOfDetail }
  getTransform(): Matrix
}

/** What can wait until the user has found the place that he was looking for. */
export class IdleWork {
  movedAt = 0
  isRested = true

  constructor(private readonly view: MovingView) {}

  moved(): void {
    this.movedAt = performance.now()
    this.isRested = false
  }

  /** For frames with nothing else to do; answers whether there is more. */
  work(): boolean {
    const { levelOfDetail } = this.view.scene
    if (!this.isRested && performance.now() - this.movedAt > REST_TIME) {
      this.isRested = true
      levelOfDetail.look(this.seen())
    }
    return levelOfDetail.run(SHARPEN_TIME)
  }

  private seen(): SeenRegion[] {
    const { drawing, sheet, viewBbox, canvasSize } = this.view
    const transform = this.view.getTransform()
    const scale = scaleOf(transform)
    const { activeLayout } = drawing
    if (!activeLayout) return this.model(scale, viewBbox)
    const paper = visibleBox(transform, canvasSize)
    const windows = sheet.findNeedRenderViewports(paper).flatMap((viewport) => {
      const region = sheet.regionOf(viewport, paper)
      return region ? this.model(scale * scaleOf(sheet.getCurrentMatrix(viewport)), region) : []
    })
    return [...windows, { scale, entities: activeLayout.entities() }]
  }

  private model(scale: number, region: Bbox): SeenRegion[] {
    const { drawing, scene } = this.view
    return scene.levelOfDetail.isCoarse(scale) ? [{ scale, entities: piecemeal(drawing, region) }] : []
  }
}
