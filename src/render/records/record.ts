import type { BlockTransform } from '#database/core/objects/renderer.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { DashPolylineGeometry } from '../geometry/dashPolylineGeometry.ts'
import { GEOMETRY_TYPE } from '../geometry/geometryType.ts'
import type { LeafGeometry } from '../geometry/gpuGeometry.ts'
import { HatchPatternGeometry } from '../geometry/hatchPatternGeometry.ts'
import { IconGeometry } from '../geometry/iconGeometry.ts'
import { ImageGeometry } from '../geometry/imageGeometry.ts'
import { LineGeometry, SolidLineGeometry } from '../geometry/lineGeometry.ts'
import { MeshGeometry } from '../geometry/meshGeometry.ts'
import { NormalLineGeometry } from '../geometry/normalLineGeometry.ts'
import { PointGeometry } from '../geometry/pointGeometry.ts'
import { PolylineGeometry } from '../geometry/polylineGeometry.ts'
import type { Look } from '../geometry/target.ts'
import { TextGeometry } from '../geometry/textGeometry.ts'

/** a, b, c, d, tx, ty. */
export type SixNumbers = ReturnType<Matrix['toArray']>

/** The region to which something is cut. */
export interface MaskRecord {
  points: Point[]
  holes: Point[][]
}

/** A geometry as plain data, from which a later visit to the drawing makes it again. */
export interface GeometryRecord {
  /** The kind of geometry; a "container" groups others. */
  type: string
  isEntity?: boolean
  displayInTopLevel?: boolean
  look?: Look
  /** What the kind of geometry holds besides. */
  rest?: unknown[]
  /** Parts of a group, or what stands beside the content of a block. */
  children?: GeometryRecord[]
  transform?: SixNumbers
  mask?: MaskRecord
  extractId?: string
  blockTransform?: BlockTransform
  boundary?: Point[]
}

/** What an entity looks like, or something that the looks of many need. */
export interface CacheItem {
  id: string
  geos: GeometryRecord[]
  bbox: Bbox
  order?: number
  /** "expire": gone or being drawn anew. "passing": shown until the drawing is there, and then drawn in any case. */
  status?: 'expire' | 'passing'
}

export const CONTAINER = 'container'

export interface LeafKind {
  type: string
  make: new (look: Look, ...rest: any[]) => LeafGeometry
  rest(geometry: LeafGeometry): unknown[]
}

const leaf = <T extends LeafGeometry, A extends unknown[]>(
  type: string,
  make: new (look: any, ...rest: A) => T,
  rest: (geometry: T) => [...A],
) => ({ type, make, rest }) as unknown as LeafKind

const leaves = [
  leaf(GEOMETRY_TYPE.line, NormalLineGeometry, (g) => [g.runs]),
  leaf('polyline', PolylineGeometry, (g) => [g.items, g.closed, g.scale]),
  leaf(GEOMETRY_TYPE.dashPolyline, DashPolylineGeometry, (g) => [g.items, g.closed, g.scale]),
  leaf(GEOMETRY_TYPE.mesh, MeshGeometry, (g) => [g.area, g.gradientColor, g.gradientBox]),
  leaf(GEOMETRY_TYPE.point, PointGeometry, (g) => [g.point, g.pointSize]),
  // Comes back as the next one, which has no gaps either without a line type.
  leaf(GEOMETRY_TYPE.xLine, SolidLineGeometry, (g) => [g.base, g.dir, g.both]),
  leaf(GEOMETRY_TYPE.xLine, LineGeometry, (g) => [g.base, g.dir, g.both]),
  leaf(GEOMETRY_TYPE.patternMesh, HatchPatternGeometry, (g) => [g.patterns, g.loops]),
  leaf(GEOMETRY_TYPE.text, TextGeometry, (g) => [g.runs]),
  leaf(GEOMETRY_TYPE.image, ImageGeometry, (g) => [g.frame, g.source]),
  leaf(GEOMETRY_TYPE.icon, IconGeometry, (g) => [g.position, g.triangles]),
]
export const kindOf = new Map<unknown, LeafKind>(leaves.map((kind) => [kind.make, kind]))
export const kindNamed = new Map(leaves.map((kind) => [kind.type, kind]))
