/*
 * Fills an area with one colour or with a gradient. The triangles are worked out at the first need
 * and kept until the area is replaced, so that repeated builds in different placements only place
 * the points anew. A gradient adds to each vertex its place in the gradient box and a word that
 * names the kind and the colours.
 */
import type { GradientRecord } from '#database/core/objects/renderer.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { bboxOfPoints } from '../clip.ts'
import { colorRgb, rgbArrToString } from '../color.ts'
import type { Area } from '../lines/hatch.ts'
import type { Shape } from '../meshes/mesh.ts'
import { triangulate } from '../meshes/triangulate.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/**
 * The index in this list is the number written into the vertices, so the order matters.
 */
const gradientKinds = [
  'LINEAR',
  'CYLINDER',
  'INVCYLINDER',
  'SPHERICAL',
  'INVSPHERICAL',
  'HEMISPHERICAL',
  'INVHEMISPHERICAL',
  'CURVED',
  'INVCURVED',
]

export class MeshGeometry extends LeafGeometry {
  readonly rank = Rank.area
  private triangles?: readonly number[]

  constructor(
    look: Look,
    public area: Area,
    public gradientColor?: GradientRecord,
    /** Over it the colours run. */
    public gradientBox?: Bbox,
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return this.gradientColor ? GEOMETRY_TYPE.textureMesh : GEOMETRY_TYPE.mesh
  }

  setPosition(points: Point[]): void {
    this.setArea({ ...this.area, points })
  }

  /** The numbers of the points at which holes begin. */
  setHoles(holes: number[]): void {
    this.setArea({ ...this.area, holes })
  }

  private setArea(area: Area): void {
    // Changes of points or holes have to come through here: writing `area` directly would keep
    // triangles that index the old points.
    this.area = area
    this.triangles = undefined
  }

  removeAttr(): void {
    this.setArea({ points: [], holes: [] })
  }

  /** Answers its triangles. Each insertion of a block needs them again. */
  initGeometry(): readonly number[] {
    this.triangles ??= triangulate(this.area)
    return this.triangles
  }

  override setColor(color: string | GradientRecord, originColor?: string): void {
    // A plain colour ends a gradient. A record sets its own again in `setGradientColor`.
    this.gradientColor = undefined
    if (typeof color === 'string') super.setColor(color, originColor)
    else this.setGradientColor(color)
  }

  /** Its colours run over the box and are shown as they are, whatever the background. */
  setGradientColor(record: GradientRecord, bbox = bboxOfPoints(this.area.points)): void {
    const [first = '#ffffff'] = record.colors
    // The call goes to `super`, as the override above would drop the gradient. The first colour
    // serves as the plain one, white if the list is empty, and a list of fewer than two colours
    // leaves no gradient at all.
    super.setColor(rgbArrToString(colorRgb(first)))
    this.gradientColor = record.colors.length > 1 ? record : undefined
    this.gradientBox = bbox
  }

  build(target: PieceTarget, at: Placement): void {
    const { points } = this.area
    const shape = target.shape.begin(this.gradientColor ? 'gradient' : 'area')
    // The sum is finite only if both coordinates are. Otherwise, or with fewer than three points,
    // the shape stays empty but is still added below.
    if (points.length > 2 && points.every((p) => Number.isFinite(p.x + p.y))) {
      const triangles = this.initGeometry()
      for (const point of points) {
        const p = place(point, at)
        shape.vertex(p.x, p.y)
      }
      // Values are written by point number, so this must come before clipping, while vertices and
      // points still match.
      this.addGradient(shape, target)
      for (let i = 0; i < triangles.length; i += 3) shape.triangle(triangles[i], triangles[i + 1], triangles[i + 2])
    }
    target.add(clipped(shape, at, target), this)
  }

  private addGradient({ extra, extraFloats }: Shape, target: PieceTarget): void {
    const { gradientColor, gradientBox } = this
    if (!gradientColor || !gradientBox) return
    // An unknown type gives -1 and falls back to 0, the linear kind.
    const kind = Math.max(0, gradientKinds.indexOf(gradientColor.type.toUpperCase()))
    // The kind takes the top byte and the ramp number the lower 24 bits: CYLINDER with ramp 5
    // gives 16777216 + 5.
    const colors = (kind << 24) | target.ramp(gradientColor.colors)
    const { minX, minY, maxX, maxY } = gradientBox
    this.area.points.forEach(({ x, y }, i) => {
      // Place in the box, from -1 to 1.
      extraFloats[3 * i] = (2 * (x - minX)) / (maxX - minX || 1) - 1
      extraFloats[3 * i + 1] = (2 * (y - minY)) / (maxY - minY || 1) - 1
      extra[3 * i + 2] = colors
    })
  }
}
