import type { GradientRecord } from '#database/core/renderer.ts'
import type { Bbox, Point } from '#geometry/types.ts'
import { bboxOfPoints } from '../clip.ts'
import { colorRgb, rgbArrToString } from '../color.ts'
import { type Area, triangulate } from '../hatch.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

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

export interface Gradient {
  record: GradientRecord
  bbox: Bbox
}

export class MeshGeometry extends LeafGeometry {
  readonly rank = Rank.area
  private triangles?: number[]

  constructor(
    look: Look,
    public area: Area,
    public gradient?: Gradient,
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return this.gradient ? GEOMETRY_TYPE.textureMesh : GEOMETRY_TYPE.mesh
  }

  setPosition(points: Point[]): void {
    this.setArea({ ...this.area, points })
  }

  /** The numbers of the points at which holes begin. */
  setHoles(holes: number[]): void {
    this.setArea({ ...this.area, holes })
  }

  private setArea(area: Area): void {
    this.area = area
    this.triangles = undefined
  }

  override setColor(color: string | GradientRecord, originColor?: string): void {
    this.gradient = undefined
    if (typeof color === 'string') super.setColor(color, originColor)
    else this.setGradientColor(color)
  }

  /** Its colours run over the box and are shown as they are, whatever the background. */
  setGradientColor(record: GradientRecord, bbox = bboxOfPoints(this.area.points)): void {
    const [first = '#ffffff'] = record.colors
    super.setColor(rgbArrToString(colorRgb(first)))
    this.gradient = record.colors.length > 1 ? { record, bbox } : undefined
  }

  build(target: PieceTarget, at: Placement): void {
    const { points } = this.area
    const shape = target.shape.begin(this.gradient ? 'gradient' : 'area')
    if (points.length > 2 && points.every((p) => Number.isFinite(p.x + p.y))) {
      this.triangles ??= triangulate(this.area)
      const { gradient } = this
      const kind = gradient ? Math.max(0, gradientKinds.indexOf(gradient.record.type.toUpperCase())) : 0
      const colors = gradient ? (kind << 24) | target.ramp(gradient.record.colors) : 0
      for (const point of points) {
        const p = place(point, at)
        const v = shape.vertex(p.x, p.y)
        if (!gradient) continue
        // Place in the box of the gradient, from -1 to 1.
        const { minX, minY, maxX, maxY } = gradient.bbox
        shape.extraFloats[3 * v] = (2 * (point.x - minX)) / (maxX - minX || 1) - 1
        shape.extraFloats[3 * v + 1] = (2 * (point.y - minY)) / (maxY - minY || 1) - 1
        shape.extra[3 * v + 2] = colors
      }
      for (let i = 0; i < this.triangles.length; i += 3)
        shape.triangle(this.triangles[i], this.triangles[i + 1], this.triangles[i + 2])
    }
    target.add(clipped(shape, at, target), this)
  }
}
