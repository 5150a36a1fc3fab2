/** The forms in which bodies in space travel: exact faces and edges, and beside them their triangles. All in millimetres. */

export interface Point2 {
  x: number
  y: number
}

export interface Point3 extends Point2 {
  z: number
}

/** "i" and "e", internal and external, are read but never written. */
export type Orient = '+' | '-' | 'i' | 'e'

/** One of the numbered things of a description. `index` is its number within its own list and may be 0. */
export interface TopologyItem {
  index: number
  type: string
  [attribute: string]: unknown
}

/** Where the exact course of an edge is found; curves and surfaces are named by their `index`. */
export interface EdgeRepresentation {
  curve3d?: number
  curve2d?: number
  curve2d1?: number
  surface?: number
  surface1?: number
  /** The stretch of the curve that the edge covers, in the curve's own parameter. */
  min?: number
  max?: number
}

export type ShapeKind = 'vertex' | 'edge' | 'wire' | 'face' | 'shell' | 'solid' | 'compSolid' | 'compound'

/**
 * A vertex, edge, wire … of a body. The attributes named here are those that our own server writes; each kind has
 * only its own, and others may stand beside them.
 */
export interface ShapeItem extends TopologyItem {
  type: ShapeKind | (string & {})
  id?: string
  occId?: string
  /** Shapes by their `index`, each listed before this one. A closed edge names its vertex twice. */
  subShapes?: number[]
  /** One for each sub-shape. The edges of a wire run so that its face lies on their left, seen from outside the body. */
  subShapeOrients?: Orient[]

  /** Vertex. */
  pnt?: Point3
  tolerance?: number

  /** Edge. */
  geometry?: EdgeRepresentation[]
  length?: number
  isSewnEdge?: boolean
  isSmoothEdge?: boolean

  /** Face: the `index` of its surface, and "-" when the body lies on the side to which the surface's normal points. */
  surface?: number
  orient?: Orient
  /** The `id` of the wire round the face. */
  outerWire?: string
  /** For each wire some of the face's normals along it, pointing out of the body. */
  normals?: Point3[][]
  area?: number
  totalArea?: number
  /** Of a flat face the centroid of its outline, of a cylinder or cone the middle of its axis, else the surface's centre. */
  center?: Point3
  /** Of a cylinder or cone, along its axis. */
  height?: number

  /** Solid, and a compound that groups solids to a sub-assembly. */
  name?: string
  volume?: number
  /** "#RRGGBB" */
  color?: string
  /** A body that is placed again: the `id` of the solid that it repeats, and what moves that one here (as a list of columns). */
  copyOf?: string
  matrix?: number[][]
}

/** The exact description of a model. The last compound in `shapes` holds everything. */
export interface TopologyData {
  curve2ds: TopologyItem[]
  curve3ds: TopologyItem[]
  surfaces: TopologyItem[]
  shapes: ShapeItem[]
}

/** How many of the point numbers that follow one another belong to an edge or a face, named by its `id`. */
export interface TriangulationRun {
  id: string
  count: number
}

export interface TriangulationData {
  /** x, y, z, x, y, z … */
  points: number[]
  /** Numbers of points: three for each triangle of a face, two for each piece of an edge, in the order in which they follow. */
  triangles: number[]
  /** For each point the direction out of the body, so that round faces can be shown smooth. */
  normals?: number[]
}

/** Triangles and polylines of one solid. */
export interface SolidTriangulation {
  /** Moves all points to their place in the model: four columns of four numbers. */
  matrix?: number[][]
  edges: TriangulationRun[]
  /** Only the first entry is used; it holds all edges. */
  edgeTriangulations: TriangulationData[]
  /** Groups of faces, each with its entry in `triangulations`. */
  faces: TriangulationRun[][]
  triangulations: TriangulationData[]
}

/** A measure that is shown beside the model, between two points; `offset` leads from them to its line. */
export interface SolidDimension {
  text: string
  from: Point3
  to: Point3
  offset: Point3
}

export interface SolidModel {
  /** As a user reads it. */
  name: string
  topology: TopologyData
  /** By the `id` of the solid. */
  triangulations: Record<string, SolidTriangulation>
  dimensions?: SolidDimension[]
}
