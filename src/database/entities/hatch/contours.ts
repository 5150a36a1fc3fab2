import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, HATCH_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'
import { countBboxMaxLength, isIntersected } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { isEdgeDup } from '#geometry/region/coincident.ts'
import { type CurveRecord, getPointEdgeRelateShip } from '#geometry/region/graph.ts'
import { type FoundRegion, GeoHatch, getAllModelsHatch } from '#geometry/region/hatch.ts'
import { getDiffPaths, mergeHatchConLines } from '#geometry/region/merge.ts'
import { curveOfRecord, edgeRecord } from '#geometry/region/record.ts'
import type { ContourRecord } from '#geometry/region/search.ts'
import { simpleCurves, trackOf } from '#geometry/region/track.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { DbCurve } from '../base/curve.ts'
import { type HatchRegion, type LoopRecord, loopsOf, pointInside, ringOf, toCurves } from './loops.ts'

/** Hatches as boundaries again: comparing, correcting, cutting them. */

/** What these functions ask of a hatch. */
export interface HatchLike extends DbEntity {
  readonly attrs: EntityAttrs & { pathGraphics?: string }
  getGraphics(): HatchRegion[]
  checkGeometryContainPoint(p: Point): boolean
}

/** The curves round the areas and holes of a hatch, without those too short to matter. */
export const getHatchContoursAndHolesItem = (hatch: HatchLike, tol: number = DEFAULT_TOL): CurveRecord[] =>
  loopsOf(hatch.getGraphics())
    .flat()
    .flatMap((curve) => curve.hatchGeo().map((geo) => ({ id: curve.cid, geo })))
    .filter(({ geo }) => countBboxMaxLength(geo.bbox()) >= tol)

const curvesOf = (loop: readonly LoopRecord[]): GeoCurve[] => loop.flatMap((record) => curveOfRecord(record) ?? [])

export function compareEntityAttributes(edge1: LoopRecord, edge2: LoopRecord, tol: number = HATCH_TOL): boolean {
  const [[a], [b]] = [edge1, edge2].map((edge) => curvesOf([edge]).flatMap(simpleCurves))
  return edge1.typeName === edge2.typeName && a !== undefined && b !== undefined && isEdgeDup(a, b, tol)
}

/** Whether two lists of loops are as many and their outer loops run along each other, however each is cut in pieces. */
export function compareHatchCon(
  loopsA: readonly LoopRecord[][],
  loopsB: readonly LoopRecord[][],
  tol: number = HATCH_TOL,
): boolean {
  const [a, b] = [loopsA, loopsB].map(([outer = []]) => curvesOf(outer))
  const isOn = (first: GeoCurve[], second: GeoCurve[]) => !getDiffPaths(first, second, false, tol).paths.length
  return loopsA.length === loopsB.length && isOn(a, b) && isOn(b, a)
}

type Found = Pick<ContourRecord, 'graph'> & { area?: number }

export function compareConGraph(a: Found, b: Found, tol: number = HATCH_TOL): boolean {
  const [sides, others] = [a, b].map(({ graph }) => graph.map((edge) => edge.splitgeo))
  return (
    sides.length === others.length &&
    numberEqual(a.area ?? 0, b.area ?? 0, tol) &&
    sides.every((side) => others.some((other) => isEdgeDup(side, other, tol)))
  )
}

/** Whether a curve of the first list crosses one of the second. Very small ones are left out. */
export function getEdgeInterSection(curves1: readonly DbCurve[], curves2: readonly DbCurve[]): boolean {
  const outline = (curve: DbCurve): GeoCurve =>
    curve.typeName === ObjectNameEnum.Spline
      ? GeoPolyline.fromPoints(curve.getTessellationPoints(), true)
      : (curve.toGeo() as GeoCurve)
  const others = curves2.map((curve) => ({ geo: outline(curve), box: curve.bbox() }))
  return curves1.some((curve) => {
    const box = curve.bbox()
    const near = others.filter((other) => isIntersected(box, other.box) && areComparable(box, other.box))
    return near.length > 0 && near.some((other) => outline(curve).intersectWith(other.geo).length > 0)
  })
}

function areComparable(a: Bbox, b: Bbox): boolean {
  const [small, large] = [countBboxMaxLength(a), countBboxMaxLength(b)].sort((x, y) => x - y)
  return small >= 0.01 * large
}

/** A loop with its box. */
export interface LoopArea {
  area: DbCurve[]
  bbox: Bbox
}

/** Whether the loops of a hatch cross each other, as they may after a grip was dragged; only small hatches are asked. */
export function isSepcialConFunction(groups: readonly (readonly LoopArea[])[]): boolean {
  const [loops] = groups
  if (groups.length !== 1 || loops.length < 2 || loops.length > 5) return false
  const curves = loops.flatMap(({ area }) => area)
  const splines = curves.filter(({ typeName }) => typeName === ObjectNameEnum.Spline).length
  if (splines >= 3 || splines >= 0.8 * curves.length) return false
  return loops.some((a, i) =>
    loops.slice(i + 1).some((b) => isIntersected(a.bbox, b.bbox) && getEdgeInterSection(a.area, b.area)),
  )
}

/** The loops of a found region as a hatch keeps them: where only a cutter ended, a side goes on. */
const loopRecords = ({ contoursSplitGeo }: FoundRegion): LoopRecord[][] =>
  contoursSplitGeo.map((loop) => mergeHatchConLines(loop).map(edgeRecord))

/** A point of a found region, beside its outer loop. */
const pointOf = ({ contoursSplitGeo: [outer] }: FoundRegion): Point =>
  pointInside(
    ringOf(
      outer.map((geo) => {
        const track = trackOf(geo)
        return Array.from({ length: 9 }, (_, i) => track.pointAt(track.from + (i * (track.to - track.from)) / 8))
      }),
    ),
  )

/** The areas of loops that cross each other: what lies in an odd number of them is filled. */
export function modifyCorrectGraphics(regions: HatchRegion[], drawing: DbDrawing): HatchRegion[] {
  const loops = loopsOf(regions)
  const rings = loops.map((loop) => ringOf(loop.map((curve) => curve.getTessellationPoints())))
  const found = getAllModelsHatch([loops.flat().flatMap((curve) => curve.getHatchGeoObject())])
  const filled = found.filter((region) => {
    const p = pointOf(region)
    return rings.filter((ring) => pointInPolygon(p, ring)).length % 2 === 1
  })
  if (!filled.length) return regions
  return filled.map((region) => {
    const [models, ...holes] = toCurves(drawing, loopRecords(region))
    return { models, holes }
  })
}

export interface HatchDescription {
  type: string
  attrs: EntityAttrs
}

/** What is left of a hatch without the areas that it shares with another one. */
export function subOtherHatch(hatch: HatchLike, other: HatchLike, tol: number = HATCH_TOL): HatchDescription[] {
  const records = [hatch, other].flatMap((one) => getHatchContoursAndHolesItem(one, tol))
  const { id: _id, cid: _cid, ...attrs } = hatch.attrs
  return getAllModelsHatch([records])
    .filter((region) => {
      const p = pointOf(region)
      return hatch.checkGeometryContainPoint(p) && !other.checkGeometryContainPoint(p)
    })
    .map((region) => ({
      type: ObjectNameEnum.Hatch,
      attrs: { ...attrs, assocIds: [], associative: false, pathGraphics: JSON.stringify(loopRecords(region)) },
    }))
}

/** The part of a hatch under the pointer that the cutting entities leave. */
export function createTrimPreviewHatch(
  hatch: HatchLike,
  cuts: ReadonlyMap<string, unknown> | Record<string, unknown>,
  mousePos: Point,
  drawing: DbDrawing,
): DbEntity | undefined {
  if (!hatch.checkGeometryContainPoint(mousePos)) return undefined
  const view = drawing.bbox()
  const cutters = [...(cuts instanceof Map ? cuts.keys() : Object.keys(cuts))]
    .map((id) => drawing.getObject(id))
    .filter((object) => object instanceof DbEntity)
  const records = [
    ...cutters.flatMap((entity) => entity.getHatchGeoObject(view)),
    ...loopsOf(hatch.getGraphics()).flatMap((loop) => loop.flatMap((curve) => curve.getHatchGeoObject())),
  ]
  const found = GeoHatch.searchContourByPos(getPointEdgeRelateShip(records), mousePos, view, false)
  if (!found) return undefined
  const { id: _id, cid: _cid, ...attrs } = hatch.attrs
  const loops = GeoHatch.graphToEntityEdge(found.graph, found.holes, found.conInfo)
  return drawing.createPreviewEntity(ObjectNameEnum.Hatch, {
    ...attrs,
    associative: false,
    assocIds: [],
    pathGraphics: JSON.stringify(loops),
  })
}
