import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { EditEntityAttrs, ParametricEntity, TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { applyRecipe, type Recipe } from '#database/core/objects/record.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { pointsToMinDistRes } from './snap.ts'
import { drawnPoints, type PointPaths, stretchedPoints, transformedPoints } from '../base/drawnPoints.ts'
import { angleItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import { type BlockEntityAttrs, DbBaseBlockEntity } from './blockEntity.ts'
import { combined, atOrigin, type Placement } from './placement.ts'
import { cachedPreview, drawPreview } from './previewImage.ts'

export interface CustomAttrs<P extends object = Record<string, any>> extends BlockEntityAttrs {
  /** The type name of the object's class; the server keeps all of them as one type. */
  customType: string
  customedProps: P
}

export interface PropertyOptions {
  /** Position and rotation; objects that keep their place in their parameters leave them out. */
  withShapes?: boolean
}

/** Copies only what is missing: a drawing has thousands of such objects, and a copy takes its time. */
function withDefaults<P extends object>(given: Partial<P> | undefined, defaults: P): P {
  const filled = { ...defaults, ...given }
  for (const key in defaults)
    if (filled[key] === defaults[key] && typeof defaults[key] === 'object') filled[key] = structuredClone(defaults[key])
  return filled
}

/**
 * The base of every object that a discipline adds: walls, doors, pipes, ducts, stairs. A class gives its parameters and
 * what they look like; storing, drawing, picking and moving come with the base. `docs/parametric-objects.md` tells how.
 */
export class DbCustomBlockEntity<P extends object = Record<string, any>>
  extends DbBaseBlockEntity<CustomAttrs<P>>
  implements ParametricEntity<P>
{
  static override readonly typeName: string = ObjectNameEnum.CustomBlockEntity
  static override readonly drawingAttributeName: string = 'customBlockEntities'
  /** Parameters that a record may lack. */
  static readonly defaultProps: object = {}

  /**
   * Parameters that are points of the drawing, such as "points[]" or "texts[].position". An object with any stays at
   * the origin, and every movement writes them.
   */
  static readonly points: PointPaths = []

  declare previewImg?: string

  constructor(attrs: Partial<CustomAttrs<P>>, drawing: DbDrawing)
  constructor(attrs: Partial<CustomAttrs<P>>, typeName: string, drawing: DbDrawing)
  constructor(attrs: Partial<CustomAttrs<P>>, second: string | DbDrawing, third?: DbDrawing) {
    const isNamed = typeof second === 'string'
    super(
      (isNamed ? { ...attrs, customType: second } : attrs) as CustomAttrs<P>,
      (isNamed ? third : second) as DbDrawing,
    )
  }

  override beforeSetAttrs(record: CustomAttrs<P>): CustomAttrs<P> {
    const filled = super.beforeSetAttrs(record)
    const { typeName, defaultProps } = this.constructor as typeof DbCustomBlockEntity
    if (typeName !== ObjectNameEnum.CustomBlockEntity) filled.customType ??= typeName
    filled.customedProps = withDefaults(filled.customedProps, defaultProps as P)
    return filled
  }

  // ----- what a class gives -----

  /** The content in the object's own frame: a pure function of the parameters. */
  buildTemplateEntitiesAttributes(_customedProps: P): TemplateRecord[] {
    return []
  }
  /** Grips in the object's own frame. */
  getRelativeGripPoints(): GripPoint[] {
    return [{ x: 0, y: 0 }]
  }
  getEditEntityAttrs?(): EditEntityAttrs
  editEntityByUIParams?(params: Record<string, any>): void

  // ----- parameters -----

  get customedProps(): P {
    return this.attrs.customedProps
  }

  updateCustomedProps(recipe: Recipe<P>, skipNotifyChanged?: boolean): void {
    const next = applyRecipe(this.customedProps, recipe)
    if (next !== this.customedProps) this.replaceAttrs({ ...this.attrs, customedProps: next }, skipNotifyChanged)
  }

  protected override get generatesContent(): boolean {
    return this.buildTemplateEntitiesAttributes !== DbCustomBlockEntity.prototype.buildTemplateEntitiesAttributes
  }
  protected override getTemplateEntitiesAttributes(): TemplateRecord[] | undefined {
    return this.generatesContent ? this.buildTemplateEntitiesAttributes(this.customedProps) : undefined
  }

  // ----- frames and grips -----

  toDrawing(point: Point): Point {
    return transform(point, this.getTransformMatrix())
  }
  toOwnFrame(point: Point): Point {
    return transform(point, Matrix.create(this.getTransformMatrix()).inverse())
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    if (mode === OsnapEnum.insert) return pointsToMinDistRes([this.ownPlace.point], pos)
    return super.getOsnapPoints(mode, pos, tol, startPos)
  }
  override getGripPoints(): GripPoint[] {
    return this.getRelativeGripPoints().map((grip) => ({ ...grip, ...this.toDrawing(grip) }))
  }

  // ----- points that stand in the parameters -----

  private get pointPaths(): PointPaths {
    return (this.constructor as typeof DbCustomBlockEntity).points
  }

  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    const { pointPaths } = this
    if (!pointPaths.length) {
      super.writePlacement(place, tf, skipChangedKeys)
      return
    }
    // Others may have placed the block: what is seen is what is moved.
    const whole = combined(tf(), this.getTransformMatrix())
    const customedProps = transformedPoints(this.customedProps, pointPaths, whole)
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const { pointPaths } = this
    if (!pointPaths.length) return super.getSelectPoints(rect)
    return drawnPoints(this.customedProps, pointPaths).flatMap((own, index) => {
      const point = this.toDrawing(own)
      return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index, point }] : []
    })
  }

  override get hasStretchPoints(): boolean {
    return this.pointPaths.length > 0 || this.updateStretchModel !== DbCustomBlockEntity.prototype.updateStretchModel
  }
  /** The points at these places move, the others stay. */
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    const { pointPaths } = this
    if (!pointPaths.length) {
      super.updateStretchModel(points, offset, originEntity)
      return
    }
    const places = new Set(points.map(({ index }) => index))
    this.updateWholeProps(stretchedPoints(this.customedProps, pointPaths, places, offset))
  }
  private updateWholeProps(customedProps: P): void {
    this.replaceAttrs({ ...this.attrs, customedProps })
  }

  /** Points stay where they are, and what stands at them is built in its new size. */
  override drawingRatioChange(ratio: number): void {
    if (!this.pointPaths.length) super.drawingRatioChange(ratio)
    else if (ratio > 0) this.updateWholeProps({ ...this.customedProps, drawingRatio: ratio })
  }

  // ----- properties and pictures -----

  /**
   * Where the object is, and in degrees how it lies. Whose points are those of the drawing stays at the origin itself: it
   * is where its first grip is, and has no angle of its own.
   */
  protected get ownPlace(): { point: Point; rotate?: number } {
    const { position, rotate } = this.attrs
    if (!this.pointPaths.length) return { point: position, rotate }
    const [point = position] = this.getGripPoints()
    return { point }
  }
  override getPropertyByKey(key: string): unknown {
    if (key === 'position.x') return this.ownPlace.point.x
    if (key === 'position.y') return this.ownPlace.point.y
    return key === 'rotate' ? this.ownPlace.rotate : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { point, rotate = 0 } = this.ownPlace
    if (key === 'position.x') this.translate({ x: Number(value) - point.x, y: 0 })
    else if (key === 'position.y') this.translate({ x: 0, y: Number(value) - point.y })
    else if (key === 'rotate') this.rotate(toRadian(Number(value) - rotate), point)
    else super.setProperty(key, value)
  }

  /** A coordinate that is typed for the position does what dragging its grip does. False for other properties. */
  protected dragsPosition(key: string, value: unknown): boolean {
    const { x, y } = this.attrs.position
    if (key === 'position.x') this.moveGripPointsAt?.(0, { x: Number(value), y })
    else if (key === 'position.y') this.moveGripPointsAt?.(0, { x, y: Number(value) })
    else return false
    return true
  }

  override getProperty({ withShapes = true }: PropertyOptions = {}): PropertyGroup[] {
    const groups = super.getProperty()
    if (!withShapes) return groups
    return [
      ...groups,
      shapeGroup([
        ...pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true }),
        ...(this.ownPlace.rotate === undefined ? [] : [angleItem('rotate', 'word.turn', { reload: true })]),
      ]),
    ]
  }

  toPreview(width = 100, height = 100, isUpdate = false, color = '#ffffff'): string {
    return cachedPreview(this, isUpdate, () => {
      const { id: _id, cid: _cid, extractId, ...attrs } = this.attrs
      const record = { ...attrs, color, ...(this.isAnonymous() ? {} : { extractId }) }
      const copy: DbEntity = this._drawing.createPreviewEntity(this.typeName, record)
      copy.setChildEntities(this.childEntities().map((child) => child.clone()))
      return drawPreview(this._drawing, [copy], { width, height, background: '#000000' })
    })
  }
}

export const isDbCustomBlockEntity = (object: unknown): object is DbCustomBlockEntity =>
  object instanceof DbCustomBlockEntity
