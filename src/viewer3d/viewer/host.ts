import type { Matrix4, Plane, Vector3 } from 'three'
import type {
  MeasureData,
  ModelInfo,
  NativeContent,
  ReferenceCSData,
  ReferenceObjData,
  StructureNode,
} from '#common/protocol/models.ts'
import type { SolidDimension } from '#common/protocol/solids.ts'

/** What a model consists of: a file as it is, or content in the system's own form. */
export type ModelContent = Partial<NativeContent> & {
  glbData?: ArrayBuffer
  objData?: Blob
  stlData?: Blob
  /** Where the content has its origin, if it was brought near from far away. */
  origin?: Vector3
}

export interface DownloadProgress {
  /** Bytes. */
  total: number
  loaded: number
  /** Milliseconds. */
  timeStamp: number
}

interface Answer<T> {
  data: { result: T; error?: unknown }
}

/** The server's side of the viewer. */
export interface ViewerApi {
  /** An archive of the model, by its name. */
  getBin(name: string): Promise<ArrayBuffer>
  /** A tile of the model, or its tile set. */
  getTile?(name: string): Promise<ArrayBuffer>
  getReferenceObjData(drawingId: string): Promise<Answer<ReferenceObjData[]>>
  addReferenceObjData(record: ReferenceObjData): Promise<Answer<string>>
  updateReferenceObjData(record: ReferenceObjData): Promise<Answer<unknown>>
  delReferenceObjData(id: string): Promise<Answer<unknown>>
  getReferenceCSData(drawingId: string): Promise<Answer<ReferenceCSData[]>>
  addReferenceCSData(record: ReferenceCSData): Promise<Answer<string>>
  updateReferenceCSData(record: ReferenceCSData): Promise<Answer<unknown>>
  delReferenceCSData(id: string): Promise<Answer<unknown>>
}

/** Polylines as lists of numbers (x, y, x, y, …) in the plane of the view. */
export interface ProjectedView {
  visible: number[][]
  hidden: number[][]
}

/** Where a drawn view is seen from. */
export interface ViewPlacement {
  loc: { x: number; y: number; z: number }
  vDir: { x: number; y: number; z: number }
  vxDir: { x: number; y: number; z: number }
}

export interface CompareSide {
  filename: string
  type: string
  information?: Record<string, unknown>
}

export interface CompareBox {
  box?: { min: { x: number; y: number; z: number }; max: { x: number; y: number; z: number } }
  /** Outer girth. */
  length?: number
  volume?: number
}

export interface CompareList {
  boxInfo: { leftBox: CompareBox; rightBox: CompareBox }
  lSolidInfo: CompareSide
  rSolidInfo: CompareSide
}

/** Keys of the parts of one of two models: those that the other one has too, and those that differ. */
export interface ComparedSide {
  same: readonly string[]
  diff: readonly string[]
}

export interface ComparedNames {
  leftName: string
  rightName: string
}

export interface Comparison extends ComparedNames {
  /** There once the content is. */
  sides?: { left: ComparedSide; right: ComparedSide }
  /** Where each of them has its origin, in its own coordinates. */
  origins?: readonly Vector3[]
  /** Compares anew, as if the models stood in these coordinate systems of their own. Changes `sides`. */
  again?(systems: readonly [Matrix4, Matrix4]): void
  /** How the parts of the second model are turned to stand like the first: sixteen numbers by the key of a part. */
  getSimilarDirs?(): Record<string, number[]>
}

/** Whoever shows a viewer feeds it. The viewer itself never asks a server for a model. */
export interface ViewerHost {
  getContent(): Promise<ModelContent | undefined>
  fileInfo: ModelInfo
  fileIds?: readonly string[]
  viewerApi: ViewerApi
  /** Read every half second while a model is loading. */
  downloadProgress?: DownloadProgress
  /** Percent; 0 begins anew. */
  setFileProgress?(percent: number): void
  configs?: { showProjection?: boolean; showTree?: boolean }
  /** The exact section of one file. */
  getProfile?(fileId: string, plane: Plane): Promise<{ structure?: StructureNode; hasGaps?: boolean } | undefined>
  getMeasurementData?(): Promise<Record<string, MeasureData>>
  /** `result` is the JSON text of a list of `ProjectedView`, one for each placement. */
  getProjectionApi?(solids: readonly number[], placements: readonly ViewPlacement[]): Promise<{ result: string }>
  getCompareListApi?(): Promise<CompareList | undefined>
  getDimensions?(): readonly SolidDimension[] | undefined
  /** Given, the viewer compares two models. */
  compare?: Comparison
  /** Calls back when somebody else has changed reference objects. Returns the function that ends it. */
  onReferencesChanged?(changed: () => void): () => void
  isMobile?: boolean
}

/** Where a viewer shows itself. Without a canvas everything works but pictures. Sizes in logical pixels. */
export interface Surface {
  width: number
  height: number
  canvas?: HTMLCanvasElement
  /** Holds the cube that turns the view. */
  viewCube?: HTMLElement
}
