/*
 * Keeps a face as a list of points and draws it as a closed outline. The points are worked out
 * from the attributes and cached; box, tessellation and drawing build on them, while a
 * transformation returns changed attributes. `removeDupFace` thins out a list of faces, comparing
 * boxes first and points after.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { EntityAttrs } from '#database/core/objects/entity.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { bboxContain, countPointsBbox } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { Testify } from '#geometry/base/testify.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { drawnPoints, transformedPoints } from '../base/drawnPoints.ts'
import { DbMovable } from '../base/movable.ts'

const POINTS = ['points[]']

export interface FaceAttrs extends EntityAttrs {
  points?: Point[]
}

/** A face from a three-dimensional drawing: its outline is shown, and it goes along when what is around it is moved. */
export class DbFace extends DbMovable<FaceAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Face
  static override readonly drawingAttributeName: string = 'faces'

  get points(): Point[] {
    return this.getCache<Point[]>('points') ?? (this.setCache('points', drawnPoints(this.attrs, POINTS)) as Point[])
  }
  protected override transformed(tf: MatrixRecord): Partial<FaceAttrs> {
    return transformedPoints(this.attrs, POINTS, tf)
  }
  /**
   * Repeats the first point to close the outline; without points the list stays empty, or it would
   * hold undefined.
   */
  override getTessellationPoints(): Point[] {
    const { points } = this
    return points.length ? [...points, points[0]] : []
  }
  override calculateBbox(): Bbox {
    return countPointsBbox(this.points)
  }

  override get lineTypeName(): string {
    return LINE_TYPE.default
  }
  /**
   * The empty setter is needed beside the getter, since assigning to an accessor without one
   * throws in strict code.
   */
  override set lineTypeName(_name: string | undefined) {}

  override draw(renderer: EntityRenderer, _options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const run = this.getTessellationPoints()
    const look = this.getDrawStyle(style)
    // Draws side by side: `slice(1)` shifts the list by one, so `run[i]` is the point before
    // `end`.
    return renderer.drawSubGeometries(run.slice(1).map((end, i) => renderer.drawPoints([run[i], end], look)))
  }
}

/** The faces, sorted by their boxes, without those that repeat another one. */
export function removeDupFace(faces: DbFace[]): DbFace[] {
  // Reorders the caller's array itself. Of boxes with the same left edge the wider comes first, so
  // it is the one tested as container.
  faces.sort((a, b) => {
    const [p, q] = [a.bbox(), b.bbox()]
    return Testify.dcmp(p.minX - q.minX) || Testify.dcmp(q.maxX - p.maxX)
  })
  const repeated = new Set<DbFace>()
  faces.forEach((face, i) => {
    if (repeated.has(face)) return
    const box = face.bbox()
    for (let j = i + 1; j < faces.length; j++) {
      const other = faces[j]
      // Boxes are in order of their left edges, so those after this one start beyond `box` too.
      if (Testify.dcmp(other.bbox().minX - box.maxX) > 0) break
      if (bboxContain(box, other.bbox()) && GeoPoint.pointArrayEqual(other.points, face.points)) repeated.add(other)
    }
  })
  return faces.filter((face) => !repeated.has(face))
}

export const isDbFace = (object: unknown): object is DbFace => object instanceof DbFace
