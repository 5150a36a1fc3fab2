import { boxesMeet, transformBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { GeometryHiding } from './canvas.ts'
import { NO_BBOX } from './meshes/changes.ts'
import { bboxOfPoints, bboxUnion } from './clip.ts'
import { PieceContainer } from './meshes/container.ts'
import type { Store } from './meshes/pieceSet.ts'
import { MeshGeometry } from './geometry/meshGeometry.ts'
import { MAX_REACH } from './meshes/pieces.ts'
import { type Camera, type Painter, Pass, type PixelRect } from './scene/painter.ts'
import type { PictureStore } from './scene/pictures.ts'
import type { Target } from './scene/target.ts'

/** With more translucent runs than this each mesh is drawn in one go, whatever lies above. */
const MAX_SORTED_RUNS = 5000
/** Lines reach a little beyond their ends, in pixels. */
const EDGE = 2

/** A container as one layer shows it. */
export interface Shown {
  container: PieceContainer
  camera: Camera
  /** What of the drawing the camera shows. */
  view: Bbox
  /** In the units of the view, which this camera shows. */
  border?: { polygon: readonly Point[]; camera: Camera }
  hidden?: GeometryHiding
}

/** Draws containers with all that lies between them and the graphics processor: order, translucency, borders. */
export class ScenePainter {
  private readonly frame: PieceContainer

  constructor(
    readonly painter: Painter,
    private readonly store: Store,
    private readonly pictures: PictureStore,
  ) {
    this.frame = new PieceContainer(store)
  }

  /** Draws everything, or what reaches into a region. Each container lies above all that was drawn before. */
  drawAll(items: readonly Shown[], region?: PixelRect): void {
    const { painter } = this
    for (const { container, camera, view, border, hidden } of items) {
      const { levels } = camera
      if (container.isEmpty || (levels && levels[0] >= levels[1])) continue
      painter.clearDepth()
      if (border) this.drawFrame(border)
      if (hidden) {
        const pieces = () => container.pieces(hidden.ids())
        painter.hide(`${hidden.key} ${container.id}`, container.version, this.store.table, pieces)
      }
      this.drawContainer(container, camera, region ? seenBbox(camera, region) : view)
      if (hidden) painter.hideNothing()
      if (border) painter.openAll()
    }
  }

  /** Keeps everything outside the border from being drawn. */
  private drawFrame({ polygon, camera }: NonNullable<Shown['border']>): void {
    const { painter, frame, store } = this
    const view = seenBbox(camera)
    const { minX, minY, maxX, maxY } = bboxUnion(view, bboxOfPoints(polygon))
    const outside = [
      { x: minX, y: minY },
      { x: maxX, y: minY },
      { x: maxX, y: maxY },
      { x: minX, y: maxY },
    ]
    frame.clear()
    const area = { points: [...outside, ...polygon], holes: [outside.length] }
    frame.addGeometryToCache(new MeshGeometry({ color: '#ffffff' }, area))
    frame.pushCacheToContainer()
    painter.sync(store)
    painter.close(() => this.drawContainer(frame, camera, view))
  }

  drawContainer(container: PieceContainer, camera: Camera, view: Bbox): void {
    const { painter } = this
    const own = weighted(container, camera)
    painter.begin(own, Pass.opaque)
    this.drawMeshes(container, view)
    this.drawBlended(container, own, view, Number.NEGATIVE_INFINITY)
  }

  /** What isn't in the kept picture. */
  private drawNew(container: PieceContainer, view: Bbox): void {
    for (const mesh of container.drawnMeshes())
      if (boxesMeet(mesh.bbox, view)) this.painter.draw(mesh, mesh.drawn, mesh.indexCount - mesh.drawn)
  }

  private drawMeshes(container: PieceContainer, view: Bbox): void {
    for (const mesh of container.drawnMeshes())
      if (boxesMeet(mesh.bbox, view)) this.painter.draw(mesh, 0, mesh.indexCount)
  }

  /** Draws what came in or changed its colour since the last frame, and nothing else. */
  drawChanges({ container, camera, view }: Shown): void {
    const { painter } = this
    const { table, meshes } = this.store
    const { changes } = container
    const own = weighted(container, camera)
    painter.begin(own, Pass.opaque)
    this.drawNew(container, view)
    for (const piece of changes.recolored)
      if (table.count[piece]) painter.draw(meshes.get(table.mesh[piece]), table.start[piece], table.count[piece])
    this.drawBlended(container, own, view, changes.blendedTop)
  }

  /** Translucent things and pictures above a level, from bottom to top. */
  private drawBlended(container: PieceContainer, camera: Camera, view: Bbox, above: number): void {
    if (!container.blended.size) return
    const { painter } = this
    const runs = container.blendedRuns()
    if (runs.length > MAX_SORTED_RUNS) {
      painter.begin(camera, Pass.blended)
      this.drawMeshes(container, view)
      return
    }
    painter.begin(camera, Pass.sorted)
    for (const { mesh, start, count, level, picture } of runs) {
      if (level <= above) continue
      if (mesh.kind === 'picture') {
        const texture = picture && this.pictures.getTexture(picture)
        if (!texture) continue
        painter.bindPicture(texture)
      }
      painter.draw(mesh, start, count)
    }
  }
}

const weighted = (container: PieceContainer, camera: Camera): Camera => {
  const weight = container.weightAt(camera)
  const { fade } = container
  return weight === camera.weight && !fade ? camera : { ...camera, weight, fade }
}

/** What reaches into the picture, or into some of its pixels: wide lines and marks that lie beside it do too. */
export function seenBbox(camera: Camera, region?: PixelRect): Bbox {
  const { a, b, c, d, tx, ty } = camera.matrix
  const { width, height } = region ?? camera
  const edge = EDGE + MAX_REACH * camera.weight
  const det = a * d - b * c
  const px = (region?.x ?? 0) + width / 2 - tx
  const py = (region?.y ?? 0) + height / 2 - ty
  const x = (d * px - c * py) / det
  const y = (a * py - b * px) / det
  const [w, h] = [width / 2 + edge, height / 2 + edge]
  const dx = (Math.abs(d) * w + Math.abs(c) * h) / Math.abs(det)
  const dy = (Math.abs(b) * w + Math.abs(a) * h) / Math.abs(det)
  return { minX: x - dx, minY: y - dy, maxX: x + dx, maxY: y + dy }
}

/** The part of the picture that lies within a border; without extent when none does. */
export function pixelsInside(border: readonly Point[], { matrix, width, height }: Camera): PixelRect {
  const { minX, minY, maxX, maxY } = transformBbox(bboxOfPoints(border), matrix)
  const [x, y] = [Math.max(0, minX), Math.max(0, minY)]
  return { x, y, width: Math.min(width, maxX) - x, height: Math.min(height, maxY) - y }
}

/** The pixels in which anything changed. */
export function changedPixels(items: readonly Shown[], { width, height }: Target): PixelRect {
  let box: Readonly<Bbox> = NO_BBOX
  for (const { container, camera } of items) {
    const { region, reach } = container.changes
    if (region.minX > region.maxX) continue
    const { minX, minY, maxX, maxY } = transformBbox(region, camera.matrix)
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
