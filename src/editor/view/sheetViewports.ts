import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbViewport, type ViewportAttrs } from '#database/entities/viewport/viewport.ts'
import { bboxToRect, getIntersection, isIntersected, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import type { CanvasLayer } from '#render/canvas.ts'
import { scaleOf } from './camera.ts'
import type { EntityScene } from './entityScene.ts'
import type { LocalViewport, LocalViewports } from './localViewports.ts'

type View = Pick<ViewportAttrs, 'center' | 'innerCenter' | 'customScale' | 'twistAngle'>

/** Viewports that take up less of what is seen show no details. */
const SMALLEST_SHARE = 0.05

/** What decides how the model is seen; a stored view of one window holds as long as this stays the same. */
const basisOf = ({ center, innerCenter, customScale, twistAngle }: View): string =>
  [center.x, center.y, innerCenter.x, innerCenter.y, customScale, twistAngle].join()

interface Inside {
  viewport: DbViewport
  basis: string
  matrix: Matrix
}

/** Read in every frame: a viewport gets its place only when it is committed. */
const between = (below?: DbViewport, above?: DbViewport): CanvasLayer['orders'] => ({
  get from() {
    return below?.order
  },
  get to() {
    return above?.order
  },
})

/** The windows of the shown sheet onto the model, and how the model is seen through them. */
export class SheetViewports {
  /** The view in the active viewport. It belongs to this window until the viewport is left. */
  private inside?: Inside

  constructor(private readonly drawing: DbDrawing) {}

  /** The viewport in which the user works. */
  get active(): DbViewport | undefined {
    return (this.drawing.activeLayout?.activeViewport as DbViewport | null | undefined) ?? undefined
  }

  /** Those that show the model, from bottom to top. */
  get shown(): DbViewport[] {
    const viewports = (this.drawing.activeLayout?.viewports ?? []) as DbViewport[]
    return viewports
      .filter((viewport) => viewport.attrs.show && viewport.display && viewport.isLinkModelView())
      .sort((a, b) => a.order - b.order)
  }

  /** From the model to the paper, as it is shown now. */
  getCurrentMatrix(viewport: DbViewport): Matrix {
    if (viewport !== this.active) return viewport.getTransformMatrix()
    const { inside } = this
    const isKnown = inside?.viewport === viewport && inside.basis === basisOf(viewport.attrs)
    return (isKnown ? inside : this.setViewPortMatrix(viewport)).matrix.clone()
  }
  /** Whatever was seen through the viewport: from now on it is what its attributes say. */
  private setViewPortMatrix(viewport: DbViewport): Inside {
    return this.addViewportData(viewport, viewport.getTransformMatrix())
  }
  private addViewportData(viewport: DbViewport, matrix: Matrix): Inside {
    this.inside = { viewport, basis: basisOf(viewport.attrs), matrix }
    return this.inside
  }

  get activeMatrix(): Matrix | undefined {
    return this.active && this.getCurrentMatrix(this.active)
  }
  set activeMatrix(matrix: Matrix) {
    if (this.active) this.addViewportData(this.active, matrix.clone())
  }

  /** How the active viewport was last seen on this machine, unless it has changed since. */
  setViewportData(viewport: DbViewport, { matrix, basis }: LocalViewport): void {
    if (matrix && viewport === this.active && basis === basisOf(viewport.attrs))
      this.activeMatrix = Matrix.create(matrix)
  }
  /** Remembers on this machine what is seen through the active viewport. */
  syncViewports(local: LocalViewports): void {
    const { active, inside } = this
    if (active?.id && inside?.viewport === active)
      local.setViewport({ matrix: inside.matrix, basis: inside.basis }, active.id)
  }

  /** The attributes that show the model as the matrix does. */
  attrsFor(viewport: DbViewport, matrix: MatrixRecord): Partial<ViewportAttrs> {
    const customScale = scaleOf(matrix)
    const { height } = bboxToRect(viewport.bbox())
    return {
      innerCenter: viewport.calcInnerCenter(matrix, customScale),
      innerHeight: height / customScale,
      customScale,
      standardScale: customScale,
    }
  }

  /** What has to be stored of the view in the active viewport; nothing when it was left as it is. */
  get changed(): Partial<ViewportAttrs> | undefined {
    const { active, activeMatrix } = this
    if (!active || !activeMatrix) return undefined
    const stored = active.getTransformMatrix()
    const isSame = (['a', 'b', 'c', 'd', 'tx', 'ty'] as const).every(
      (key) => Math.abs(stored[key] - activeMatrix[key]) < 1e-9 * (1 + Math.abs(stored[key])),
    )
    return isSame ? undefined : this.attrsFor(active, activeMatrix)
  }

  /** The topmost viewport at a point of the paper; where several lie, `preferred` if it is among them. */
  at(point: Point, preferred?: DbViewport): DbViewport | undefined {
    const found = this.shown.filter((viewport) => pointInPolygon(point, viewport.getTessellationPoints()))
    return preferred && found.includes(preferred) ? preferred : found.at(-1)
  }

  /** The part of the model that is seen through a viewport. */
  regionOf(viewport: DbViewport, paper: Bbox): Bbox | undefined {
    const box = viewport.bbox()
    if (!isIntersected(box, paper)) return undefined
    return transformBbox(getIntersection(box, paper) ?? box, this.getCurrentMatrix(viewport).inverse())
  }

  /** A rectangle of the model on the paper. */
  toPaper(rect: Rect, matrix: MatrixRecord): Rect {
    const { x, y, width, height } = rect
    return bboxToRect(transformBbox({ minX: x, minY: y - height, maxX: x + width, maxY: y }, matrix))
  }

  /** Those through which enough is seen that details matter. */
  findNeedRenderViewports(paper: Bbox): DbViewport[] {
    const least = SMALLEST_SHARE * (paper.maxX - paper.minX)
    return this.shown.filter((viewport) => {
      const box = viewport.bbox()
      return isIntersected(box, paper) && Math.max(box.maxX - box.minX, box.maxY - box.minY) > least
    })
  }

  /** What a viewport with this border stores to show a rectangle of the model, turned as it is, in its middle. */
  fit(model: Rect, border: Rect, twistAngle: number): Partial<ViewportAttrs> {
    const seen = this.toPaper(model, new Matrix().rotate(twistAngle))
    const { center, innerCenter, innerHeight, customScale, width, height } =
      DbViewport.getViewportAttrsByModelRectAndBorderRect(seen, border)
    return { center, innerCenter, innerHeight, customScale, standardScale: customScale, width, height }
  }

  /**
   * What lies on the paper, and among it the model through each viewport, as high as the viewport itself. What a command
   * shows belongs to where it works.
   */
  renderVisibleViewports(scene: EntityScene): CanvasLayer[] {
    const { active } = this
    const layers: CanvasLayer[] = active ? [] : [{ containers: [scene.getGridParentContainer()] }]
    const paper = [scene.sheetContainer]
    let below: DbViewport | undefined
    for (const viewport of this.shown) {
      layers.push({ containers: paper, orders: between(below, viewport) }, this.renderViewport(viewport, scene))
      below = viewport
    }
    layers.push({ containers: paper, orders: between(below) })
    if (scene.isSheetEdited) layers.push({ containers: [scene.editedContainer] })
    if (!active) layers.push({ containers: scene.workContainers })
    return layers
  }

  /** The model through one viewport. */
  private renderViewport(viewport: DbViewport, scene: EntityScene): CanvasLayer {
    const layer: CanvasLayer = {
      containers: scene.modelContainers,
      matrix: this.getCurrentMatrix(viewport),
      border: viewport.getTessellationPoints(),
    }
    this.setModelStageItemsVisible(layer, viewport, scene)
    return layer
  }

  /** Previews and marks show where the user works, and layers that are frozen in a viewport don't show there. */
  private setModelStageItemsVisible(layer: CanvasLayer, viewport: DbViewport, scene: EntityScene): void {
    const { modelContainer } = scene
    if (viewport === this.active)
      layer.containers = [scene.getGridParentContainer(), ...scene.modelContainers, ...scene.workContainers]
    const key = viewport.getFrozeLayerKey()
    const idsOf = (entity: DbEntity) => scene.getModelsGeos(modelContainer, entity)
    if (key) layer.hidden = { key, ids: () => viewport.getFrozenEntities().flatMap(idsOf) }
  }
}
