/*
 * Collects snap points of entities around a position, also where the entities are shown through a
 * matrix. For blocks and viewports, the position, the start point and the tolerance are first
 * carried back into the content's coordinates; the common search runs there, and `carried` brings
 * its results forward again. Where a matrix distorts and the kind of point doesn't survive that,
 * entities already placed are searched instead.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { boxesMeet, type DbEntity, type OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { createByCenterAndDistance, expandBbox, isPointInBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, SnapResult } from '#geometry/base/types.ts'
import { distance, transform } from '#geometry/base/vec.ts'
import { similarityOf } from '../base/motions.ts'
import { type ContentOwner, contentOf, isEndless, isField } from './content.ts'
import { cloneBlockEntities, placedEntities } from './copies.ts'

const ORIGIN: Point = { x: 0, y: 0 }
/** More candidates than these can't be told apart on the screen. */
const ENOUGH_NEAREST = 10
/** Longer lists are searched by area, although an arc's centre may lie outside its box. */
const MANY_ENTITIES = 2000
const MANY_IN_MODEL = 100_000

/** One result for each point, with its distance from the target. */
export const pointsToMinDistRes = (points: readonly Point[], target: Point = ORIGIN): SnapResult[] =>
  points.map((p) => ({ snapPos: p, minDist: distance(p, target) }))

export function getExtractEntitiesOsnapPoints(
  entities: Iterable<DbEntity>,
  mode: OsnapKind,
  pos: Point,
  tol: number,
  startPos?: Point,
): OsnapPoint[] {
  const isNearest = mode === OsnapEnum.nearest
  const around = createByCenterAndDistance(pos, tol)
  const found: OsnapPoint[] = []
  for (const entity of entities) {
    if (!entity.display) continue
    // A nearest point lies on the entity, so a box that misses the area around `pos` rules it out.
    // Endless entities skip this test.
    if (isNearest && !isEndless(entity) && !boxesMeet(entity.bbox(), around)) continue
    for (const result of entity.getOsnapPoints(mode, pos, tol, startPos)) {
      if (!result) continue
      // A result that already names an entity keeps it. Otherwise this one is named only if it is
      // strictly within `tol`; a missing distance counts as infinite.
      const isNear = isNearest && !result.nearModel && (result.minDist ?? Infinity) < tol
      found.push(isNear ? { ...result, nearModel: entity } : result)
    }
    // The count is checked between entities, so one entity's results are never cut: 9 found and 4
    // more give 13.
    if (isNearest && found.length > ENOUGH_NEAREST) break
  }
  return found
}

/** Kinds whose points stay what they are under any matrix. The foot of a perpendicular doesn't. */
const affine = new Set<OsnapKind>([
  OsnapEnum.point,
  OsnapEnum.end,
  OsnapEnum.mid,
  OsnapEnum.center,
  OsnapEnum.geoCenter,
  OsnapEnum.insert,
])

/** Snap points of block content under a matrix; `scale` is the factor by which it lengthens. */
export function getBlockEntitiesOsnapPoints(
  block: ContentOwner,
  tf: MatrixRecord,
  scale: number,
  mode: OsnapKind,
  pos: Point,
  tol: number,
  startPos?: Point,
): OsnapPoint[] {
  const content = contentOf(block)
  return content.enter<OsnapPoint[]>([], () => {
    const inverse = Matrix.create(tf).inverse()
    const near = () =>
      content.near(transformBbox(createByCenterAndDistance(pos, tol), inverse)).filter((entity) => !isField(entity))
    // Under uneven scales a right angle in the block is none in the drawing, so such kinds are
    // sought on placed entities, with `pos` and `tol` as they came.
    if (!affine.has(mode) && !similarityOf(tf))
      return getExtractEntitiesOsnapPoints(placedEntities(near(), tf), mode, pos, tol, startPos)
    const all = block.entities()
    const candidates = all.length > MANY_ENTITIES ? near() : all.filter((entity) => !isField(entity))
    const start = startPos && transform(startPos, inverse)
    // With a scale of 2, a tolerance of 10 in the drawing is 5 in the block, and a distance of 3
    // found there becomes 6 again in `carried`.
    const found = getExtractEntitiesOsnapPoints(candidates, mode, transform(pos, inverse), tol / scale, start)
    const place = (entity: DbEntity) => content.placedOnce(entity, tf, () => cloneBlockEntities(entity, false, tf))
    const placed = found.map((result) => carried(result, tf, scale, place))
    // One factor can't convert distances when the matrix stretches directions differently, so they
    // are measured anew between the carried point and `pos`.
    return similarityOf(tf) ? placed : placed.map((p) => ({ ...p, minDist: distance(p.snapPos, pos) }))
  })
}

/**
 * Brings a result from the content's coordinates into those of the drawing: points by the matrix,
 * lengths by the factor, and the near entity as a placed copy. Parts that the result lacks are
 * passed over, so a missing distance doesn't become NaN.
 */
export function carried(
  result: OsnapPoint,
  tf: MatrixRecord,
  scale: number,
  place = (entity: DbEntity) => cloneBlockEntities(entity, false, tf),
): OsnapPoint {
  const { snapPos, minDist, length, startPos, nearModel } = result
  return {
    ...result,
    snapPos: transform(snapPos, tf),
    ...(minDist === undefined ? {} : { minDist: minDist * scale }),
    ...(length === undefined ? {} : { length: length * scale }),
    ...(startPos && { startPos: transform(startPos, tf) }),
    ...(nearModel && { nearModel: place(nearModel) }),
  }
}

/** Snap points of the model as a viewport shows it: `tf` leads from the model to the paper, `curve` is the outline. */
export function getViewPortEntitiesOsnapPoints(
  drawing: DbDrawing,
  tf: MatrixRecord,
  curve: DbEntity,
  mode: OsnapKind,
  pos: Point,
  tol: number,
  startPos?: Point,
): OsnapPoint[] {
  const inverse = Matrix.create(tf).inverse()
  const outline = curve.bbox()
  // `pos` and the outline are both on the paper, so this is settled before anything in the model
  // is looked at.
  if (!isPointInBbox(expandBbox(outline, tol), pos)) return []
  const all = drawing.entities()
  // A large model is searched only under the outline, which has to be carried back from the paper
  // first.
  const candidates =
    all.length > MANY_IN_MODEL
      ? drawing.searchEntities(transformBbox(outline, inverse))
      : all.filter(({ typeName }) => typeName !== ObjectNameEnum.Viewport)
  const scale = Matrix.calcScaleValue(tf)
  const found = getExtractEntitiesOsnapPoints(
    candidates,
    mode,
    transform(pos, inverse),
    tol / scale,
    startPos && transform(startPos, inverse),
  ).map((result) => carried(result, tf, scale))
  // Only for a `Rect` is the box taken for the outline itself, so only there are points beyond it
  // dropped.
  return curve.typeName === ObjectNameEnum.Rect ? found.filter(({ snapPos }) => isPointInBbox(outline, snapPos)) : found
}
