/** Models in space as they travel between server and viewer. Lengths in millimetres, angles in degrees. */

import { type ById, forEditors, forReaders } from './endpoints.ts'
import type { Point3, SolidDimension, TriangulationRun } from './solids.ts'

/** Three point numbers for each triangle of a face, two for each segment of an edge. */
export interface Triangulation {
  /** x, y, z, x, y, z … */
  points: ArrayLike<number>
  triangles: ArrayLike<number>
  normals?: ArrayLike<number>
}

/** What measuring knows of a face, edge or solid without looking at triangles. A record with a `volume` is a solid's. */
export interface MeasureData {
  /** Key of a face or an edge. */
  occId?: string
  /** Key of a solid. */
  solidId?: string
  /** Kind code of a face (`FACE_KINDS`) or an edge (`EDGE_KINDS`). */
  type?: number
  /** Centre or ends, direction and the numbers of the kind, in one list. */
  vertices?: number[]
  loc?: Point3
  center?: Point3
  vDir?: Point3
  vxDir?: Point3
  vyDir?: Point3
  length?: number
  outerGirth?: number
  innerGirth?: number
  totalArea?: number
  volume?: number
  radius?: number
  height?: number
  /** In radians. */
  SemiAngle?: number
  rx?: number
  ry?: number
  majorRadius?: number
  minorRadius?: number
  focal?: Point3
  startVertex?: Point3
  endVertex?: Point3
  bBox?: { width: number; height: number }
}

/** An assembly, a part of it, or the same part placed again. Faces and edges may stand below it with their measures. */
export interface StructureNode extends Omit<MeasureData, 'type' | 'solidId'> {
  /** "tCompound", "tCompSolid", "tSolid", "tShell"; of faces and edges their kind of surface or curve. */
  type: string
  id: string
  /** Its number in the exact description of the model. */
  index?: number
  name?: string
  refName?: string
  /** The `id` of the node whose triangles this one shows at another place. */
  refId?: string
  /** Names of the part files that hold the triangles; the first one counts. */
  references?: string[]
  /** Four columns of four numbers. */
  matrix?: number[][]
  /** Six or eight hexadecimal digits; "0" is the default colour. */
  color?: string
  /** For each entry of `triangulations` its faces, in order. */
  faces?: TriangulationRun[][]
  triangulations?: Triangulation[]
  edges?: TriangulationRun[]
  /** Only the first entry is used; it holds all edges. */
  edgeTriangulations?: Triangulation[]
  subShapes?: StructureNode[]
  /** Of the root alone. */
  version?: number
}

/** How much of everything one copy of a separately stored part brings. */
export interface SplitFile {
  name: string
  /** The name to show. */
  orgName?: string
  faceCount: number
  faceVertexCount: number
  faceIndexCount: number
  edgeCount: number
  edgeVertexCount: number
  edgeIndexCount: number
}

/** A model in the system's own form. */
export interface NativeContent {
  structure: StructureNode
  faces?: MeasureData[]
  edges?: MeasureData[]
  solids?: MeasureData[]
  measureData?: Record<string, MeasureData>
  /** By part file name; the entry "name-1" belongs to the coarse form. */
  splitFiles?: Record<string, SplitFile>
  /** Names of the archives that hold part files and their measures. */
  zip?: string[]
  /** For each archive the part files in it, ending in ".stp". */
  levelData?: string[][]
  dimensions?: SolidDimension[]
}

export type ModelKind = 'glb' | 'obj' | 'stl' | 'solid' | 'tiles'

export interface ModelInfo {
  id: string
  name: string
  kind: ModelKind
  /** Of the content, in bytes. */
  size: number
  /** Measures are asked for on their own. */
  measurementUrl?: string
  /** The model comes as a tile set. */
  lodUrl?: string
}

/** `disabled` holds whether the object is visible: stored records depend on it. */
interface ReferenceRecord {
  id?: string
  name: string
  drawingId: string
  disabled: boolean
}

/** A reference point, axis or plane. */
export interface ReferenceObjData extends ReferenceRecord {
  /** 1 point, 2 axis, 3 plane. */
  referenceType: 1 | 2 | 3
  referenceData: {
    passType: string
    offset: Point3
    rotate: Point3
    /** Sixteen numbers, column by column. */
    matrix: number[]
    originPoints: Point3[]
  }
}

/** A coordinate system of the user. */
export interface ReferenceCSData extends ReferenceRecord {
  ucsType: number
  /** The one in use. */
  applied: boolean
  ucsData: {
    passType: string
    originPos: Point3
    offset: Point3
    rotate: Point3
    directional: string
    project: string
    objectCorrdinateVDir: { p1: Point3; p2: Point3 }[]
    matrix: number[]
  }
}

/** The page that shows a model; `compare` names a second one, `part` a single part of the first. */
export const modelAddress = (model: string, more: { compare?: string; part?: string } = {}): string =>
  `/viewer.html?${new URLSearchParams({ model, ...more })}`

const MODELS = 'uie/api/v1.0/models'
const ofModel = { kind: 'model' } as const

type Result<T> = { answer: { result: T } }
type ByName = { path: { id: string; name: string } }
type ByRecord = { path: { id: string; record: string } }
/** The page that asks. All others that show the model are told. */
type FromPage = { query: { sessionId?: string } }

/** The notice that somebody has changed reference objects or coordinate systems of a model. */
export const REFERENCES_CHANGED = 'reference'

export const modelEndpoints = {
  model: forReaders<ById & Result<ModelInfo>>('GET', `${MODELS}/:id`, 'path.id', ofModel),
  /** The file as it is, or a `SolidModel`. */
  modelContent: forReaders<ById>('GET', `${MODELS}/:id/content`, 'path.id', ofModel),
  /** Of a model in tiles: the tile set or one of its tiles, and archives with what is asked for later. */
  modelTile: forReaders<ByName>('GET', `${MODELS}/:id/tiles/:name`, 'path.id', ofModel),
  modelArchive: forReaders<ByName>('GET', `${MODELS}/:id/archives/:name`, 'path.id', ofModel),

  referenceObjects: forReaders<ById & Result<ReferenceObjData[]>>(
    'GET',
    `${MODELS}/:id/reference-objects`,
    'path.id',
    ofModel,
  ),
  /** Answers the identifier of the new record. */
  addReferenceObject: forEditors<FromPage & ById & { body: ReferenceObjData } & Result<string>>(
    'POST',
    `${MODELS}/:id/reference-objects`,
    'path.id',
    ofModel,
  ),
  changeReferenceObject: forEditors<FromPage & ByRecord & { body: ReferenceObjData } & Result<true>>(
    'PUT',
    `${MODELS}/:id/reference-objects/:record`,
    'path.id',
    ofModel,
  ),
  deleteReferenceObject: forEditors<FromPage & ByRecord & Result<true>>(
    'DELETE',
    `${MODELS}/:id/reference-objects/:record`,
    'path.id',
    ofModel,
  ),

  coordinateSystems: forReaders<ById & Result<ReferenceCSData[]>>(
    'GET',
    `${MODELS}/:id/coordinate-systems`,
    'path.id',
    ofModel,
  ),
  /** One that is applied takes this from all others. */
  addCoordinateSystem: forEditors<FromPage & ById & { body: ReferenceCSData } & Result<string>>(
    'POST',
    `${MODELS}/:id/coordinate-systems`,
    'path.id',
    ofModel,
  ),
  changeCoordinateSystem: forEditors<FromPage & ByRecord & { body: ReferenceCSData } & Result<true>>(
    'PUT',
    `${MODELS}/:id/coordinate-systems/:record`,
    'path.id',
    ofModel,
  ),
  deleteCoordinateSystem: forEditors<FromPage & ByRecord & Result<true>>(
    'DELETE',
    `${MODELS}/:id/coordinate-systems/:record`,
    'path.id',
    ofModel,
  ),
}
