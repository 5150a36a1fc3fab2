import type { LayerStandard } from '#common/protocol/standards.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { DbDrawing } from './drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { LineTypeRecord } from '../objects/renderer.ts'
import type { DbLayer, LayerAttrs } from '../tables/layer.ts'

export interface SystemVariable {
  lineFileType?: string
  angleUnits?: number
  anglePrecision?: number
  angleDir?: number
  angleBase?: number
  linearUnits?: number
  linearPrecision?: number
  insertUnits?: number
  drawingRatio?: number
  ltscale?: number
  lineWeightScale?: number
  lwdisplay?: boolean
  pointStyle?: string
  pointType?: number
  pointSize?: number
  selectorRectSize?: number
  capturePointScale?: number
  [key: string]: unknown
}

export interface DrawingAttrs extends ObjectAttrs {
  name?: string
  version?: string
  revision?: number
  lastUpdate?: string
  systemVariable?: SystemVariable
  fontPath?: string
  template?: string
  /** The layer standard of the drawing. */
  standardLayer?: { id?: string }
  activeId?: string
  status?: string
}

/** The classes of a program, or those that a test needs. */
export interface ClassRegistry {
  create(typeName: string, attrs: ObjectAttrs, drawing: unknown): object
  isRegisteredClass(typeName: string): boolean
  isCustomClass(typeName: string): boolean
  getBaseCustomClass(typeName: string): { typeName: string } | undefined
  /** Fetches classes of disciplines that are not there yet. */
  need?(typeNames: ReadonlySet<string>): Promise<void> | undefined
  readonly drawingNameMap: Iterable<[typeName: string, key: string]>
}

/** What the higher layers hand in when they make a drawing. */
export interface DrawingOptions {
  /** Where the browser reads a picture that the server keeps. */
  pictureAddress?(path: string): string
  classes?: ClassRegistry
  /** What features add to the line types that come with the program. */
  lineTypes?: ReadonlyMap<string, LineTypeRecord>
  /** Keeps previews from one start of the program to the next. */
  store?: KeyValueStore
  createFontStore?(drawing: DbDrawing): unknown
  getDrawingDataById?(id: string): Promise<unknown>
  getDrawingInfoById?(id: string, versionId?: string): Promise<unknown>
  createStandardStyles?(styles: DbObject[]): void
  initSymbols?(drawing: DbDrawing, data: unknown, symbolIds?: string[]): Promise<void>
  defaultTextStyleAttrs?(): ObjectAttrs
  standardTableStyleAttrs?(): ObjectAttrs
  [key: string]: unknown
}

export interface LayerStandards {
  current?: LayerStandard
  findLayerIdByFunction?: FindLayerByFunction
  /** Disciplines with a standard of their own, by the `subType` of the commands that draw for them. */
  disciplines?: Map<string, { findLayerIdByFunction: FindLayerByFunction }>
}

/**
 * The layer for what a tool draws, made in the transaction when the drawing lacks it. `origin` is the discipline on
 * whose behalf it is asked for.
 */
export type FindLayerByFunction = (
  functionKey: string,
  drawing: DbDrawing,
  transaction: { readonly drawing: DbDrawing; newLayer(attrs: LayerAttrs): DbLayer | null },
  origin?: string,
) => string | undefined

/** Paper space as the core sees it. */
export interface LayoutLike extends DbObject {
  entities(): DbEntity[]
  activeViewport?: (DbObject & { frozenLayerIdSet?: ReadonlySet<string> }) | null
  viewports: DbObject[]
}

export interface ExternalReferences {
  externalReferenceDrawing: ReadonlyMap<string, DbDrawing>
  [key: string]: any
}

/** A commit before it leaves, as those see it who add to it. */
export interface PendingChanges {
  readonly drawing: DbDrawing
  readonly createItems: ReadonlyMap<string, DbObject>
  readonly updateItems: ReadonlyMap<string, DbObject>
  readonly destroyItems: ReadonlyMap<string, DbObject>
  /** Of what a pass has divided or joined to another one: those that go on for it. */
  readonly heirs: Map<DbObject, Set<DbObject>>
  /** Where a step meets others' work: an object as the person had it before him after the step. */
  readonly recalled?: (object: DbObject) => ObjectAttrs | undefined
  /** Whether a step that waits is done once more, since others were first. */
  readonly isAgain?: boolean
  /** What a pass has only put right counts as what the person did. */
  putRight?(object: DbObject): void
  /** False for what the program does by itself. */
  readonly isStep?: boolean
  newEntityByDbModel<T extends DbObject>(entity: T): T
  newLayer(attrs: LayerAttrs): DbLayer | null
  /** As it will be after the step. */
  searchEntities(box: Bbox, parentId?: string): DbEntity[]
  updateEntity(entity: DbObject): void
  destroyEntity(entity: DbObject): void
}
