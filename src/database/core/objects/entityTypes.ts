import type { Point, SnapResult } from '#geometry/base/types.ts'
import type { DbEntity } from './entity.ts'
import type { IconKind, VertexEditorType } from './enums.ts'
import type { DbLayer } from '../tables/layer.ts'
import type { ObjectAttrs } from './record.ts'

export interface EntityAttrs extends ObjectAttrs {
  layerId?: string
  /** Palette index as text, "#rrggbb", a name, "ByLayer" or "ByBlock"; absent means by layer. */
  color?: string
  lineType?: string
  /** Hundredths of a millimetre; -1 by layer, -2 by block, -3 default. */
  lineWeight?: number
  lineTypeScale?: number
  /** Transparency in percent: -1 by layer, -2 by block, 0 to 90; 100 hides the entity. */
  opacity?: number
  visibility?: boolean
  reactorIds?: string[]
}

/** What a block entity hands to its children before it draws them. */
export interface ParentStyle {
  layer?: DbLayer
  color?: string
  lineType?: string
  lineWeight?: number
  /** Of generated content, which has no dashes of its own. */
  lineTypeScale?: number
  opacity?: number
  [key: string]: unknown
}

export interface GripPoint extends Point {
  type?: IconKind
  /** Degrees. */
  rotate?: number
  /** The size of a frame, which grows with the drawing. */
  scaleX?: number
  scaleY?: number
  /** Handed back to the entity when the grip is dragged. */
  kind?: string
  /** Acts when it is clicked; nothing is dragged. */
  clickable?: boolean
}

export interface CommandGripPoint extends GripPoint {
  point: Point
  /** The command that it starts. */
  action?: string
}

export interface SelectPoint {
  index: number
  point: Point
}

/** A candidate of an object snap: `minDist` is its distance from the pointer, for feet on straight lines `length`. */
export interface OsnapPoint extends Partial<SnapResult> {
  snapPos: Point
  length?: number
  /** The tracked point from which an extension runs. */
  startPos?: Point
  /** Of an extension: the kind of segment, and the segment itself. */
  type?: string
  dataItem?: unknown
  /** The child of a composite entity that was hit. */
  nearModel?: DbEntity
  /** 1 wins over all other candidates, -1 gives way to Ortho. */
  grade?: number
}

/** A part of an exploded entity that is no object yet. */
export interface ExplodedPart {
  typeName: string
  attributes: EntityAttrs
}

export interface VertexEditorEntry {
  name: string
  type: keyof typeof VertexEditorType
}

/** What the geometry kernel needs to know of an entity; `Geo…` objects of subsystem geometry fulfil it. */
export interface Geometry {
  readonly geoType: number
  intersectWith(other: Geometry, options?: IntersectOptions): Point[]
}

export interface IntersectOptions {
  extended?: boolean
  [key: string]: unknown
}
