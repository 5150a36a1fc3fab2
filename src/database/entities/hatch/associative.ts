import { ObjectNameEnum } from '#common/objectTypes.ts'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { getChangedKeys } from '#database/core/objects/record.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import { type ContourMap, GeoHatch } from '#geometry/region/hatch.ts'
import { ptIsInEnclose } from '#geometry/region/inside.ts'
import type { ContourRecord } from '#geometry/region/search.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { isDbCurve } from '../base/curve.ts'
import type { DbHatch } from './hatch.ts'
import type { LoopRecord } from './loops.ts'

/** Hatches that follow the entities which bound them. */

export const isBoundarySource = (object: DbObject | undefined): object is DbEntity =>
  isDbCurve(object) || (object instanceof DbEntity && object.isLettering)

export interface AssociatedHatch {
  id: string
  entity: DbHatch
  /** A copy to show while the boundary is still being dragged. */
  preview: DbHatch
}

interface Match {
  assocIds: string[]
  path: LoopRecord[][]
}

export class AssociativeHatchHandler {
  readonly hatches: AssociatedHatch[] = []

  /** `ids` are those of the changed entities. */
  constructor(
    readonly drawing: DbDrawing,
    readonly ids: ReadonlySet<string>,
  ) {}

  /** The hatches that have to follow, each once. Those that changed themselves go their own way. */
  getAssocHatch(): AssociatedHatch[] {
    const known = new Set(this.hatches.map(({ entity }) => entity))
    const found = hatchesOf(this.drawing)
      .filter((hatch) => !known.has(hatch) && !this.ids.has(hatch.selId) && !this.ids.has(hatch.cid))
      .filter((hatch) => hatch.haveAssocObjById(this.ids) && hatch.isValidAssocObj())
      .map((entity): AssociatedHatch => {
        const { id: _id, cid: _cid, last_update: _stamp, ...attrs } = entity.attrs
        return { id: entity.selId, entity, preview: this.drawing.createPreviewEntity<DbHatch>(entity.typeName, attrs) }
      })
    this.hatches.push(...found)
    return found
  }

  getGeo(id: string): CurveRecord[] {
    const entity = this.drawing.getObject(id)
    return entity instanceof DbEntity && !entity.isDestroyed() ? entity.getHatchGeoObject() : []
  }

  getHatchAssocEntities(hatch: DbHatch): CurveRecord[] {
    return [...new Set(hatch.attrs.assocIds?.flat())].flatMap((id) => this.getGeo(id))
  }

  /** For every edge the entity that it comes from, loop by loop. */
  getContourAssocIds(
    contour: ContourRecord,
    holesByContour: ContourMap['treeInfo'],
    contours: readonly ContourRecord[],
  ): string[][] {
    const idsOf = ({ graph }: ContourRecord) =>
      graph.map((edge) => edge.modelId).filter((id) => isBoundarySource(this.drawing.getObject(id)))
    const holes = (holesByContour.get(contour.index) ?? []).flatMap((index) => {
      const hole = contours.find((c) => c.index === index)
      if (!hole) console.error('something error')
      return hole ? [idsOf(hole)] : []
    })
    return [idsOf(contour), ...holes]
  }

  compareAssocId(oldIds: readonly string[], newIds: readonly string[]): boolean {
    const known = new Set(oldIds)
    return newIds.some((id) => known.has(id))
  }

  /**
   * The new region that holds most of the old one: an outline that was moved across a pillar leaves several with the
   * same sides. Where none holds any of it, the one that has most of its sides in common, the nearest of equals.
   */
  private matchMinConInfo(found: ContourMap, oldIds: readonly string[], hatch: DbHatch): Match | undefined {
    const { minConInfo, maxConInfo, treeInfo } = found
    const old = new Set(oldIds)
    const oldBox = hatch.bbox()
    const candidates = minConInfo
      .map((contour) => ({ contour, assocIds: this.getContourAssocIds(contour, treeInfo, maxConInfo)[0] }))
      .filter(({ assocIds }) => this.compareAssocId(oldIds, assocIds))
    const samples = candidates.length > 1 ? pointsIn(hatch) : []
    const [best] = candidates
      .map(({ contour, assocIds }) => {
        const inner = (treeInfo.get(contour.index) ?? []).map((index) => maxConInfo[index])
        const isHeld = (p: Point) => ptIsInEnclose(p, contour) && !inner.some((hole) => ptIsInEnclose(p, hole))
        const common = new Set(assocIds.filter((id) => old.has(id))).size / new Set([...old, ...assocIds]).size
        const away = distance(centerPos(contour.bbox), centerPos(oldBox))
        return { contour, assocIds, held: samples.filter(isHeld).length, common, away }
      })
      .sort((a, b) => b.held - a.held || b.common - a.common || a.away - b.away)
    if (!best) return undefined
    const holes = treeInfo.get(best.contour.index) ?? []
    return { assocIds: best.assocIds, path: GeoHatch.graphToEntityEdge(best.contour.graph, holes, maxConInfo) }
  }

  /** Fits the hatch into its changed boundary; where none is closed any more, it stays as it is and follows no longer. */
  resetHatch(hatch: DbHatch): void {
    const { attrs } = hatch
    const [outer = [], ...holes] = attrs.assocIds ?? []
    const found = wasInPlace(hatch) && new GeoHatch().getContours(this.getHatchAssocEntities(hatch))
    const match = found && this.matchMinConInfo(found, outer, hatch)
    hatch.replaceAttrs(
      match
        ? { ...attrs, pathGraphics: JSON.stringify(match.path), assocIds: [match.assocIds, ...holes] }
        : { ...attrs, associative: false, assocIds: [] },
    )
    this.drawing.updateEntity(hatch)
  }
}

const SAMPLES = 24

/** Points spread evenly over the area of a hatch. */
function pointsIn(hatch: DbHatch): Point[] {
  const { minX, minY, maxX, maxY } = hatch.bbox()
  const at = (low: number, high: number, i: number) => low + ((high - low) * (i + 0.5)) / SAMPLES
  const points = Array.from({ length: SAMPLES * SAMPLES }, (_, i) => ({
    x: at(minX, maxX, i % SAMPLES),
    y: at(minY, maxY, Math.floor(i / SAMPLES)),
  }))
  return points.filter((p) => hatch.checkGeometryContainPoint(p))
}

function hatchesOf(drawing: DbDrawing): DbHatch[] {
  const onSheets = drawing.layouts.flatMap((layout) => layout.entities())
  const isHatch = (entity: DbEntity) => entity.typeName === ObjectNameEnum.Hatch && !entity.isDestroyed()
  return [...drawing.getModelsByTypeName(ObjectNameEnum.Hatch), ...onSheets.filter(isHatch)] as DbHatch[]
}

/** Whether the hatch lay in its boundary before that changed; one that was moved or copied away doesn't jump back. */
function wasInPlace(hatch: DbHatch): boolean {
  const [outer = []] = hatch.attrs.assocIds ?? []
  const [loop = []] = hatch.getNoSortHatchCons()
  return loop.every((curve, i) => {
    const source = hatch.drawing.getObject(outer[i])
    if (!isDbCurve(source)) return true
    const before = hatch.drawing.createTempEntity(source.typeName, source.originAttrs ?? source.attrs)
    const [middle] = curve.getMidPoints().length ? curve.getMidPoints() : curve.getTessellationPoints()
    return before.getNearest(middle, HATCH_TOL) !== undefined
  })
}

/** What leaves the shape as it is: looks, and who follows it. */
const besides = new Set([
  ...['layerId', 'color', 'lineType', 'lineTypeScale', 'lineWeight', 'opacity', 'visibility'],
  'reactorIds',
])

const hasNewShape = ({ originAttrs, attrs }: DbObject) =>
  !!originAttrs && getChangedKeys(originAttrs, attrs).some((key) => !besides.has(key))

/** Runs before every commit. */
export function followBoundaries(changes: PendingChanges): void {
  const hatches = hatchesOf(changes.drawing).filter(({ attrs }) => attrs.associative)
  if (!hatches.length) return
  const concerned = new Set(hatches.flatMap((hatch) => [hatch.selId, ...(hatch.attrs.assocIds?.flat() ?? [])]))
  const isConcerned = ({ selId, cid }: DbObject) => concerned.has(selId) || concerned.has(cid)
  const moved = [...changes.updateItems.values()].filter((object) => isConcerned(object) && hasNewShape(object))
  const gone = [...changes.destroyItems.values()].filter(isConcerned)
  const handler = new AssociativeHatchHandler(
    changes.drawing,
    new Set([...moved, ...gone].flatMap(({ selId, cid }) => [selId, cid])),
  )
  for (const { entity } of handler.getAssocHatch()) {
    handler.resetHatch(entity)
    changes.updateEntity(entity)
  }
}
