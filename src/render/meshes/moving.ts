import { bboxContain } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { GeometryId } from '../canvas.ts'
import { bboxOfPoints } from '../clip.ts'
import type { PieceContainer } from './container.ts'
import type { Store } from './pieceSet.ts'
import type { Mesh } from './mesh.ts'
import { type Camera, type MeshPart, type Painter, Pass, type PixelRect } from '../scene/painter.ts'
import type { Target } from '../scene/target.ts'

/** Up to this many indices are drawn again in every frame; more are drawn once into a picture that is moved about. */
const DRAWN_AGAIN = 20_000
/** How far beyond the canvas such a picture reaches, as a share of its size. */
const MARGIN = 0.25
/** Zoomed by more than this it is drawn anew. */
const MAX_STRETCH = 1.4

/** Geometries shown a second time, somewhere else. */
export class MovingGeometries {
  private readonly parts: { mesh: Mesh; part: MeshPart }[] = []
  private readonly bbox: Bbox
  private readonly count: number = 0
  private readonly version: number
  private picture?: { target: Target; camera: MatrixRecord; covered: Bbox }

  constructor(
    private readonly painter: Painter,
    private readonly container: PieceContainer,
    private readonly ids: readonly GeometryId[],
    store: Store,
    public matrix: MatrixRecord,
  ) {
    this.version = container.version
    const { table, meshes } = store
    const pieces = new Map<number, number[]>()
    for (const piece of container.pieces(ids)) {
      if (!table.count[piece] || table.isHidden(piece)) continue
      const list = pieces.get(table.mesh[piece])
      if (list) list.push(piece)
      else pieces.set(table.mesh[piece], [piece])
    }
    const corners: Point[] = []
    for (const [id, list] of pieces) {
      const mesh = meshes.get(id)
      // Pictures would need a texture each; their frame says enough while they move.
      if (mesh.kind === 'picture') continue
      const size = list.reduce((sum, piece) => sum + table.count[piece], 0)
      const indices = mesh.large ? new Uint32Array(size) : new Uint16Array(size)
      let at = 0
      for (const piece of list) {
        const start = table.start[piece]
        indices.set(mesh.indices.subarray(start, start + table.count[piece]), at)
        at += table.count[piece]
      }
      this.parts.push({ mesh, part: painter.memory.createPart(mesh, indices) })
      this.count += size
      const { minX, minY, maxX, maxY } = mesh.bbox
      corners.push({ x: minX, y: minY }, { x: maxX, y: maxY })
    }
    this.bbox = bboxOfPoints(corners)
  }

  /** Whether it still shows these, as they are. */
  isFor(container: PieceContainer, ids: readonly GeometryId[]): boolean {
    if (container !== this.container || container.version !== this.version) return false
    return ids === this.ids || (ids.length === this.ids.length && ids.every((id, i) => id === this.ids[i]))
  }

  /** With a limit nothing is shown outside these pixels. */
  draw(camera: Camera, limit?: PixelRect): void {
    const moved = { ...camera, matrix: Matrix.create(camera.matrix).append(this.matrix) }
    if (this.count <= DRAWN_AGAIN) {
      this.painter.clearDepth()
      this.painter.limit(limit)
      this.drawParts(moved)
      this.painter.limit(undefined)
      return
    }
    const { target, camera: old } = this.pictureFor(moved)
    // From the unit square of the picture over its pixels and the drawing to the pixels of now, then to clip space.
    const sheet = new Matrix(target.width, 0, 0, -target.height, 0, target.height)
      .prepend(Matrix.create(old).inverse())
      .prepend(moved.matrix)
      .scale(2 / camera.width, -2 / camera.height)
      .translate(-1, 1)
    this.painter.limit(limit)
    this.painter.drawSheet(target.texture, sheet, true)
    this.painter.limit(undefined)
  }

  private drawParts(camera: Camera): void {
    this.painter.begin(camera, Pass.all)
    for (const { mesh, part } of this.parts) this.painter.drawPart(mesh, part)
  }

  private pictureFor(camera: Camera): NonNullable<MovingGeometries['picture']> {
    const { width, height, matrix } = camera
    const back = Matrix.create(matrix).inverse()
    const boxOf = (dx: number, dy: number) =>
      bboxOfPoints(
        [
          { x: -dx, y: -dy },
          { x: width + dx, y: -dy },
          { x: width + dx, y: height + dy },
          { x: -dx, y: height + dy },
        ].map((p) => transform(p, back)),
      )
    const needed = overlap(boxOf(0, 0), this.bbox)
    if (this.picture) {
      const stretch = Matrix.calcScaleValue(matrix) / Matrix.calcScaleValue(this.picture.camera)
      const isSharp = stretch < MAX_STRETCH && stretch > 1 / MAX_STRETCH
      if (isSharp && bboxContain(this.picture.covered, needed)) return this.picture
      this.picture.target.dispose()
    }
    const covered = overlap(boxOf(MARGIN * width, MARGIN * height), this.bbox)
    const pixels = bboxOfPoints(
      [
        { x: covered.minX, y: covered.minY },
        { x: covered.maxX, y: covered.minY },
        { x: covered.maxX, y: covered.maxY },
        { x: covered.minX, y: covered.maxY },
      ].map((p) => transform(p, matrix)),
    )
    // Room for the width of lines at the edge.
    const edge = 8
    const x = Math.floor(pixels.minX) - edge
    const y = Math.floor(pixels.minY) - edge
    const size = (from: number, to: number, most: number) =>
      Math.max(1, Math.min(Math.ceil(to) + edge - from, 2 * most))
    const target = this.painter.createTarget(size(x, pixels.maxX, width), size(y, pixels.maxY, height))
    const own = Matrix.create(matrix).translate(-x, -y)
    this.painter.bind(target)
    this.painter.clear(undefined)
    this.drawParts({ ...camera, matrix: own, width: target.width, height: target.height })
    target.finish()
    this.painter.bind(undefined)
    this.picture = { target, camera: own, covered }
    return this.picture
  }

  dispose(): void {
    for (const { part } of this.parts) this.painter.memory.dropPart(part)
    this.picture?.target.dispose()
  }
}

/** Where two boxes overlap; a box without extent when they don't. */
function overlap(a: Bbox, b: Bbox): Bbox {
  const minX = Math.max(a.minX, b.minX)
  const minY = Math.max(a.minY, b.minY)
  return { minX, minY, maxX: Math.max(minX, Math.min(a.maxX, b.maxX)), maxY: Math.max(minY, Math.min(a.maxY, b.maxY)) }
}
