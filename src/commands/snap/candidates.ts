import { ObjectNameEnum } from '#common/objectTypes.ts'
import { boxesMeet, type DbEntity, type OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { isReference, SNAP_THRESHOLD } from '../selection/screenSize.ts'

/** An entity about the pointer. */
export interface NearModel {
  model: DbEntity
  /** Where the pointer touches it. */
  touched?: OsnapPoint
  /** The pointer is inside its box and away from the curve: at most its centre is near. */
  isAround?: boolean
  /** Who answers for its points: the parts that were hit, else the entity itself. */
  targets: readonly DbEntity[]
}

/** The guide of the 45° drawing aid is no target itself. */
const AUXILIARY_LINE = 'auxiliaryline45Deg'

/** Whether the entity is large enough on the screen to be meant. */
export function isAllowSnap(model: DbEntity, view: Bbox): boolean {
  if (model.isUnbounded || model.typeName === ObjectNameEnum.Point) return true
  const { minX, minY, maxX, maxY } = model.bbox()
  const width = maxX - minX
  const height = maxY - minY
  const ratio = width > height ? width / (view.maxX - view.minX) : height / (view.maxY - view.minY)
  return 100 * ratio > SNAP_THRESHOLD
}

/** The spatial index answers for the model; a sheet holds few entities of its own. */
export function entitiesIn(drawing: DbDrawing, box: Bbox): readonly DbEntity[] {
  const layout = drawing.activeLayout
  if (!layout || layout.activeViewport) return drawing.searchEntities(box)
  return layout.entities().filter((entity) => entity.isUnbounded || boxesMeet(entity.bbox(), box))
}

export interface SearchOptions {
  view: Bbox
  /** Previews that count as well. */
  extra: readonly DbEntity[]
  excluded: readonly DbEntity[]
}

/** The entities whose boxes come within `tol` of the pointer. */
export function filterSnapModels(drawing: DbDrawing, pos: Point, tol: number, options: SearchOptions): DbEntity[] {
  const { view, extra, excluded } = options
  const box = createByCenterAndDistance(pos, tol)
  const found: DbEntity[] = []
  const take = (entity: DbEntity) => {
    const { typeName } = entity
    if (typeName === ObjectNameEnum.Viewport || typeName === AUXILIARY_LINE) return
    if (entity.display && !entity.isDestroyed() && isAllowSnap(entity, view) && !excluded.includes(entity))
      found.push(entity)
  }
  entitiesIn(drawing, box).forEach(take)
  for (const entity of extra) if (entity.isUnbounded || boxesMeet(entity.bbox(), box)) take(entity)
  return found
}

const holdsParts = (entity: DbEntity) => isReference(entity) || entity.childEntities().length > 0

/** Asks each entity once whether the pointer touches it. */
export function getNearModels(models: readonly DbEntity[], pos: Point, tol: number, options = {}): NearModel[] {
  return models.map((model) => {
    const hits = model.getOsnapPoints(OsnapEnum.nearest, pos, tol, undefined, options)
    const [touched] = hits
    // Parts that the pointer doesn't touch have nothing near it either, and there may be thousands.
    if (!touched) return { model, targets: holdsParts(model) ? [] : [model], isAround: isDbCurve(model) }
    const parts = touched.nearModel && touched.grade !== 1 ? hits.flatMap(({ nearModel }) => nearModel ?? []) : []
    return { model, touched, targets: parts.length ? parts : [model] }
  })
}
