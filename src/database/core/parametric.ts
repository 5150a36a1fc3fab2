import type { MatrixRecord, Point } from '#geometry/types.ts'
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
  updateCustomedProps(recipe: Recipe<P & object>): void
  /** Asks for the stored content to be built anew at the next commit. */
  needUpdateAnonymous: boolean
  extract(): BlockDefinition | undefined
  setExtract(definition: BlockDefinition | undefined): void
  /** The content placed in the drawing, then the object's own children. */
  entities(): DbEntity[]
  getAllEntities(): DbEntity[]
  addChildEntities(list: DbEntity[]): void
  getTransformMatrix(): MatrixRecord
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
  getDefaultLayer?(): Partial<EntityAttrs> & { name: string }
  getLayerName?(): string
  explodeModel?(): DbEntity[]
  getEditEntityAttrs?(): { updateAttrs: Record<string, unknown>; dlgKey: string }
  editEntityByUIParams?(params: Record<string, unknown>): void
  editableInOwnDialog?(): boolean
  toPreview?(width: number, height: number): string
}

export const isParametric = (entity: unknown): entity is ParametricEntity =>
  typeof (entity as ParametricEntity)?.updateCustomedProps === 'function' &&
  typeof (entity as ParametricEntity).extract === 'function'

/** Entities whose definition may be a generated, anonymous one. */
export const ownsBlock = (entity: unknown): entity is DbEntity & { extract(): BlockDefinition | undefined } =>
  typeof (entity as ParametricEntity)?.extract === 'function'
