import type { EventManager } from '#common/events.ts'
import type { DbIcon } from '#database/core/objects/icon.ts'
import type { EntityRenderer, RenderGeometry } from '#database/core/objects/renderer.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import type { Prospect } from './meshes/meshTree.ts'

/**
 * What a view needs to put entities on the screen. `drawingCanvas.ts` makes one:
 *
 *     const canvas = createDrawingCanvas(element, { backgroundColor: '#212830' })
 *     const [grid, model] = canvas.stage.batchCreateContainer(2)
 *     const [preview] = canvas.stage.batchCreateContainer(1, RenderLevel.top)
 *     const geometry = entity.draw(canvas.renderer, options)
 *     model.addGeometryToCache(geometry, entity.order)   // for each entity of a slice
 *     model.pushCacheToContainer()                       // once a slice
 *     canvas.setTransform(matrix)
 *     canvas.render()                                    // once a frame; does nothing when nothing changed
 */

/** The `id` of a geometry that a drawing operation answered; entities remember it as `geoId`. */
export type GeometryId = RenderGeometry['id']
/** Containers take either; their own identifier stands for all that they hold. */
export type GeometryKey = RenderGeometry | GeometryId

export interface CanvasOptions {
  /** Size in screen pixels; by default the laid-out size of the element. */
  width?: number
  height?: number
  /** Device pixels per screen pixel; by default that of the window. */
  resolution?: number
  backgroundColor?: string
  glyphs?: GlyphSource
}

export interface DrawingCanvas {
  readonly element: HTMLCanvasElement
  /** What entities draw with. Its colours follow the background of this canvas. */
  readonly renderer: EntityRenderer
  /** Outlines of letters; until there are some, texts aren't shown. Set it again when a font has arrived. */
  glyphs: GlyphSource | undefined
  readonly width: number
  readonly height: number
  readonly resolution: number
  /** Writing it adapts everything that is shown; entities needn't be drawn again. */
  backgroundColor: string

  readonly stage: ContainerStage
  /**
   * What the picture is made of, from bottom to top. Without it every container is shown once under the view's
   * transform. A layout gives one layer for each viewport and then its paper.
   */
  setLayers(layers: CanvasLayer[] | undefined): void

  /** From drawing units to screen pixels (y downwards). Costs the same however much is drawn. */
  setTransform(matrix: MatrixRecord): void
  readonly transform: Readonly<MatrixRecord>

  /** True while `render` has something to do: a change, a picture that arrived, letters still being built. */
  readonly dirty: boolean
  /**
   * Draws what changed since the last call, and answers whether anything did. Call it once in every frame. While the view
   * moves, missing letters wait; with `isStill` they come at once as far as there is time.
   */
  render(isStill?: boolean): boolean
  /** For frames with nothing else to do: gets ready for what may be drawn next. Answers whether it did anything. */
  prepare(): boolean
  /** While a long list is being drawn: what is there goes to the graphics memory, so that the picture needn't wait for it. */
  sendAhead(): void
  /** Completes when the graphics processor has done all that it was told. What asks it for an answer before holds up the page. */
  whenPainted(): Promise<void>

  /**
   * Shows geometries a second time, moved by `matrix` (in drawing units), without drawing them anew: for previews of
   * whole selections that follow the pointer. The same geometries again only move; others take their place; without
   * any it ends.
   */
  showTransformed(container: GpuContainer, ids?: Iterable<GeometryId>, matrix?: MatrixRecord): void

  /** What the canvas shows there, four bytes a pixel, rows from top to bottom. In screen pixels. */
  readPixels(x: number, y: number, width: number, height: number): Uint8Array
  /** A picture of geometries that needn't be in any container, as a data address. */
  toImage(geometries: RenderGeometry[], options: ImageExport): string

  resize(width: number, height: number, resolution?: number): void
  /** The graphics context went away (true) or is back (false). Everything shown comes back by itself. */
  readonly contextLost: EventManager<[lost: boolean]>
  /** Gives the graphics context back. The element can't get another one. */
  dispose(): void
}

export const RenderLevel = {
  /** Drawn into the picture that is kept between frames. */
  middle: 'middle',
  /** Drawn over it all. For what changes all the time: previews, grips, marks, the cursor. */
  top: 'top',
} as const
export type RenderLevel = (typeof RenderLevel)[keyof typeof RenderLevel]

export interface ContainerStage {
  /** Makes containers, by default of the middle level. In each level the later ones lie above the earlier ones. */
  batchCreateContainer(num: number, level?: RenderLevel): GpuContainer[]
}

export interface CanvasLayer {
  containers: GpuContainer[]
  /** Applied before the view's transform: from model space to the paper. */
  matrix?: MatrixRecord
  /** Nothing is shown outside this polygon, which is in the units of the view. */
  border?: Point[]
  /** Shows only what lies at these places in the draw order: from the first up to, without, the second. */
  orders?: { from?: number; to?: number }
  /** Left out in this layer only, such as entities on layers that are frozen in a viewport. */
  hidden?: GeometryHiding
}

/** Layers with the same key hide the same. A new key tells the canvas to ask again. */
export interface GeometryHiding {
  key: string
  ids(): Iterable<GeometryId>
}

export interface ImageExport {
  width: number
  height: number
  /** What is shown of the drawing; by default everything, with a small margin. */
  bbox?: Bbox
  /** Where texts are: what stands for them until they are drawn is lower than their letters. */
  letters?: Bbox
  /** Transparent when absent. */
  backgroundColor?: string
  /** "image/png" by default. */
  type?: string
}

/** Holds the geometry of many entities in few meshes, yet every one can be coloured, hidden or removed alone. */
export interface GpuContainer {
  readonly id: string
  visible: boolean
  /** How much of the background is mixed into all that it shows, from 0 to 1. */
  fade: number
  /** What is still to come while a long list is being drawn. */
  prospect?: Prospect
  /** From drawing units to screen pixels. */
  getStageTransform(): Readonly<MatrixRecord>

  /** Queues a geometry. What has the higher `order` lies above; without one it lies above all that is there. */
  addGeometryToCache(geometry: RenderGeometry, order?: number): void
  /** Shows all that is queued. */
  /** With the flag nothing stands in for letters and hatch lines where they can't be told apart. */
  pushCacheToContainer(tempPush?: boolean): void
  hasGeometry(id: GeometryId | undefined): boolean
  /** What stands for it in all operations, or nothing when it isn't here. */
  getGeometry(id: GeometryId | undefined): RenderGeometry | undefined
  /** Makes a geometry known that is queued later. */
  setGeometry(geometry: RenderGeometry): void
  /** What draws the parts of a geometry. */
  getContainer(id: GeometryId | undefined): GpuContainer | undefined
  removeGeometry(geometry: GeometryKey): void
  /** Shows geometries elsewhere without drawing them anew. Answers those with which that can't be done. */
  moveGeometries(ids: readonly GeometryId[], offset: Point): GeometryId[]
  removeGeometries(geometries: Iterable<GeometryKey>): void
  clear(): void

  /** Shows it in this colour (as stored; it is fitted to the background) until `initGeometry`. */
  setGeometryColor(geometry: GeometryKey, color: string, opacity?: number): void
  /** Leaves parts alone that were queued by themselves. Answers whether the geometry is here. */
  setGeometrySelfColor(geometry: GeometryKey, color: string, opacity?: number): boolean
  /** Without a colour everything keeps its own. */
  setMeshContainerColor(target: GeometryKey, color: string | undefined, opacity: number): void
  /** Back to what everything has of its own. Answers whether the target is here. */
  initMeshContainerColor(target: GeometryKey): boolean
  /** Transparency in percent until `initGeometry`; with `own` it stays. The colour stays as it is shown now. */
  setGeometryOpacity(geometry: GeometryKey, opacity: number, own?: boolean): void
  /** The same in another colour; that lasts until `initGeometry` in any case. */
  setMeshUniformColor(geometry: GeometryKey, color: string | undefined, opacity: number, own?: boolean): boolean
  /** What the lines of the first hatch in it have of their own; nothing where there is no hatch. */
  getHatchContainerColor(target: GeometryKey): { color: string; opacity: number } | undefined
  /** Back to its own colours and transparency. */
  initGeometry(geometry: GeometryKey): void
  /** Palette colours are shown as they are seen on this background; what was coloured for the moment stays. */
  adaptiveBackgroundColor(geometry: GeometryKey, background: string): void
  /** Leaves colour and transparency alone. */
  setGeometryVisible(geometry: GeometryKey, visible: boolean): void
  setGeometryOrder(geometry: GeometryKey, order: number): void
  /** Of many at once, which costs hardly more than one. */
  setGeometryOrders(orders: readonly (readonly [GeometryKey, number])[]): void
  /** Box in drawing units. */
  getGeometryBbox(geometry: GeometryKey): Bbox | undefined

  /** Shows a mark and writes its `meshId`; nothing for one that is shown already. */
  addIcon(icon: DbIcon, geometry: RenderGeometry | undefined): GeometryId | undefined
  removeIcon(icon: DbIcon): void
  /** For one that is shown. */
  moveIcon(icon: DbIcon, to: Point): void
  zoomIcon(): void
  setAllIconVisible(visible: boolean): void

  /** Line weights in drawing units instead of screen pixels, `scale` units a pixel of weight; for print previews. */
  setMeshFixedLineWeight(scale: number | undefined): void
}

export interface GlyphSource {
  /** Nothing while the font isn't there. Each step of fineness cuts curves into twice as many pieces. */
  getGlyph(character: string, font: GlyphFont, fineness?: number): GlyphShape | undefined
}

export interface GlyphFont {
  fontFamily: string
  bold?: boolean
  italic?: boolean
}

/** For letters of height 1, origin on the base line, y up. */
export interface GlyphShape {
  advance: number
  /** Filled areas: an outer ring, then the rings of holes, which start at the points numbered in `holes`. */
  areas?: { points: Point[]; holes?: number[] }[]
  /** Letters of stroke fonts. */
  strokes?: Point[][]
}
