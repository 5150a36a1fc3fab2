import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import type { DbEntity, EntityAttrs, GripPoint } from './entity.ts'
import type { DbObject } from './object.ts'
import type { Recipe } from './record.ts'

/** The record of an entity that a parametric object builds: its type and its attributes in the object's own frame. */
export type TemplateRecord = EntityAttrs & {
  typeName: string
  customType?: string
  customedProps?: Record<string, unknown>
}

export interface BlockDefinition extends DbObject {
  entities(): DbEntity[]
  setChildEntities(list: DbEntity[]): void
}

/** What every object that generates its own block gives, whatever its parameters. The base class fulfils it. */
export interface ParametricEntity<P = Record<string, any>> extends DbEntity {
  readonly customedProps: P
  updateCustomedProps(recipe: Recipe<P & object>, skipNotifyChanged?: boolean): void
  /**
   * Whether the stored content no longer fits the parameters. It follows changes by itself; set it when the content
   * depends on something else that changed. The transaction that renews the content sets it back.
   */
  needUpdateAnonymous: boolean
  /** The content follows neighbours as well, which a step may go on changing until its commit: only then it is built. */
  readonly dependsOnNeighbours?: boolean
  /** It is divided, and made one with others of its kind, where they meet. */
  readonly joinsOthers?: boolean
  /** The stored block, or the one generated just now; fails when the object names one that doesn't exist. */
  extract(): BlockDefinition | undefined
  setExtract(definition: BlockDefinition | undefined): void
  /** The content placed in the drawing as the parameters have it now, then the object's own children. */
  entities(): DbEntity[]
  getAllEntities(): DbEntity[]
  addChildEntities(list: DbEntity[]): void
  getTransformMatrix(): MatrixRecord
  /** New content for the block, as the parameters have it now. */
  getAnonymousBlockEntities(definition?: BlockDefinition): DbEntity[]
  deleteAnonymousBlock(): void
  clearExtractCaches(): void
  onAttrsChangedGeometry(): void
  drawingRatioChange(ratio: number): void
}

/** What a single object adds. The geometry behind the first is a pure function of the parameters. */
export interface ParametricObject<P = Record<string, any>> {
  buildTemplateEntitiesAttributes(customedProps: P): TemplateRecord[]
  getRelativeGripPoints(): GripPoint[]
  moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity?: DbEntity): void
  getDefaultLayer?(): (Partial<EntityAttrs> & { name: string }) | undefined
  getLayerName?(): string | undefined
  explodeModel?(): DbEntity[]
  getEditEntityAttrs?(): EditEntityAttrs
  editEntityByUIParams?(params: Record<string, any>): void
  editableInOwnDialog?(): boolean
  toPreview?(width?: number, height?: number, isUpdate?: boolean): string
}

/** What the command that edits any object in its dialog starts from. */
export interface EditEntityAttrs {
  /** A command of the object's own that takes the place of the general one. */
  cmdKey?: string
  dlgKey?: string
  updateAttrs?: Record<string, unknown>
  [key: string]: unknown
}

export const isParametric = (entity: unknown): entity is ParametricEntity =>
  typeof (entity as ParametricEntity)?.updateCustomedProps === 'function' &&
  typeof (entity as ParametricEntity).extract === 'function'

/** Entities whose definition may be a generated, anonymous one. */
export const ownsBlock = (entity: unknown): entity is DbEntity & { extract(): BlockDefinition | undefined } =>
  typeof (entity as ParametricEntity)?.extract === 'function'

/** The definition that an entity shows; nothing when it shows none or names one that doesn't exist. */
export function definitionOf(entity: unknown): BlockDefinition | undefined {
  if (!ownsBlock(entity)) return undefined
  try {
    return entity.extract()
  } catch {
    return undefined
  }
}
